/*
 * Describes the fields of rewards, containers, player levels and VIP deliveries, so that the table
 * reader and the reference check can walk them. Types with BASE(DbItem) also carry the m_id by
 * which their table indexes them.
 */
#include "data/RewardRecords.h"

DESCRIBE(DropCoins, FIELD(amount));
DESCRIBE(DropGold, FIELD(amount));
DESCRIBE(DropExperience, FIELD(amount));
// References.cpp looks for "DropItem" and "stringId" by these names, so a rename has to be made
// there too.
DESCRIBE(DropItem, FIELD(stringId), FIELD(count));
DESCRIBE(DropItems, FIELD(items));
DESCRIBE(DropReward, FIELD(dropGold), FIELD(dropCoins), FIELD(dropExperience), FIELD(dropItems));

DESCRIBE_ENUM(DB::ContainerType, None, Paper, Wooden, Rare, Silver, Gold, Unique, Silver2, Gold2, New10Wooden,
              New11Silver, New12Gold, New13Unique);

DESCRIBE(GeneratorCell, FIELD(items));
DESCRIBE(ContainerMetaVask, BASE(DbItem), FIELD(stringId), FIELD(name), FIELD(description), FIELD(isVisible),
         FIELD(type), FIELD(cellGenerators));
DESCRIBE(ItemChance, FIELD(itemStringId), FIELD(count), FIELD(wins), FIELD(attempts));
DESCRIBE(PlayerLevelMetaVask, BASE(DbItem), FIELD(name), FIELD(requiredExp));
DESCRIBE(PlayerLevelUpDropMetaVask, BASE(DbItem), FIELD(name), FIELD(dropReward));

DESCRIBE_ENUM(VIPReasonForAdding, Removed_BuyForScores, DriftSeconds, FirstRealBuy, ChaptersComplete, WinsSpecRaces,
              WinsSpecRacesNoBoosters, WinsSpecRacesFirstAttempt, BuyForHard, BuyForReal);

// `level` and `shopItemId` are checked as ids of other tables, under this record's name.
DESCRIBE(VIPDeliveryMetaVask, BASE(DbItem), FIELD(level), FIELD(durationDays), FIELD(durationSeconds),
         FIELD(permanent), FIELD(reason), FIELD(price), FIELD(shopItemId));
// The car id is checked as a number, the preset by its name.
DESCRIBE(GameStoryReward, FIELD(hard), FIELD(soft), FIELD(experience), FIELD(hiddenUnlockCarId),
         FIELD(carPresetName));
