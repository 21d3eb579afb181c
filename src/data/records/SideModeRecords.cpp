/*
 * Lists the stored fields of special races, free races and free ride, each on top of those of
 * DbItem. There is no logic here: nested checkpoints and rivals rely on the descriptions in
 * StageRecords.cpp and RivalRecords.cpp.
 */
#include "data/records/SideModeRecords.h"

DESCRIBE(SpecialRaceMetaVask, BASE(DbItem), FIELD(name), FIELD(subType), FIELD(ratingDeltaMin),
         FIELD(ratingDeltaMax));
DESCRIBE(SpecialRaceDropMetaVask, BASE(DbItem), FIELD(name), FIELD(subType), FIELD(chapterId), FIELD(reward),
         FIELD(rewardSecond));
DESCRIBE(FreeRaceMetaVask, BASE(DbItem), FIELD(stringId), FIELD(order), FIELD(costType), FIELD(costValue),
         FIELD(storeItemId), FIELD(checkPoints));
DESCRIBE(FreeRideMetaVask, BASE(DbItem), FIELD(stringId), FIELD(costType), FIELD(costValue), FIELD(stageId),
         FIELD(storeItemId));
// These members are capitalised in the struct too, and the spelling here has to match it.
DESCRIBE(FreeRideRivalsDifficultyMeta, BASE(DbItem), FIELD(Difficulty), FIELD(chapterId), FIELD(MarkerColor),
         FIELD(BetMultiplier), FIELD(BetAmount), FIELD(RatingDeltaMax), FIELD(RatingDeltaMin), FIELD(RivalsData));
