#include "data/spare/Records.h"
#include "data/records/StoryRecords.h"
#include "data/texts/LocDB.h"

DESCRIBE_ENUM(RewardType, None, OneStar, TwoStars, ThreeStars);
DESCRIBE_ENUM(BlockableGameFeatureType, None, Multiplayer, ClubContent, Trion, WorkshopVisual, WorkshopTuning, TimedEvents);
DESCRIBE_ENUM(TotalUpgradeLevel, Level0, Level1, Level2, Level3, Level4, Level5);

DESCRIBE(CountryPointStagesData, FIELD(country), FIELD(stagesNames));
DESCRIBE(LocalNotificationMetaVask, BASE(DbItem));
DESCRIBE(StageAndCarData, FIELD(stageType), FIELD(carClassAcceptance), FIELD(hardcodedCarId), FIELD(carTotalUpgradeLevel));
DESCRIBE(SpecialRaceStageInfo, FIELD(type), FIELD(id));
DESCRIBE(SpecialRaceMaxNumberOfAvailableRaces, FIELD(minLevel), FIELD(maxLevel), FIELD(raceChainId), FIELD(amount),
         FIELD(stagesInfo));
DESCRIBE(TimedEventRaceTricksMeta, FIELD(overtakePercentage), FIELD(driftPercentage), FIELD(cleanRidePercentage), FIELD(nitroPercentage));
DESCRIBE(ItemChance, FIELD(itemStringId), FIELD(count), FIELD(wins), FIELD(attempts));
DESCRIBE(PlayerCarAvailableUpgrade, FIELD(name), FIELD(maxLevel));
DESCRIBE(CarColorData, FIELD(id), FIELD(unlocked), FIELD(purchased));
DESCRIBE(MpStageStatistics, STORED_AS("DB.Meta.NonStatic.MpStageStatistics"), FIELD(stageId), FIELD(bestTime));

const StageDifficultyMeta* GetNormalDifficulty()
{
    return BaseModel::Get<StageDifficultyMeta>([](const auto& band) { return band.unifiedDifficulty == UnifiedDifficulty::Normal; });
}

void DropReward::Add(const DropReward& addedReward)
{
    const auto add = [](int& amount, int more)           // what is too large to count must not turn into a debt
    {
        using Int = std::numeric_limits<int>;
        amount = int(std::clamp<int64_t>(int64_t(amount) + more, Int::min(), Int::max()));
    };
    add(dropCoins.amount, addedReward.dropCoins.amount);
    add(dropGold.amount, addedReward.dropGold.amount);
    add(dropExperience.amount, addedReward.dropExperience.amount);
    for (const DropItem& added : std::vector<DropItem>(addedReward.dropItems.items))   // a copy: a reward may be added to itself
    {
        const auto same = std::ranges::find(dropItems.items, added.stringId, &DropItem::stringId);
        if (same == dropItems.items.end())
            dropItems.items.push_back(added);
        else
            add(same->count, added.count);
    }
}

bool GameStoryHintMeta::IsPassiveAppearMode() const
{
    return targetPlace == GameStoryHintAppearPlace::None && openCondition.place != GameStoryHintAppearPlace::None;
}

std::string PushNoteMetaVask::SafeGetTitleString() const
{
    return LocDB::Get(locTitleKey.starts_with('#') ? locTitleKey : "#locnot_default_title");
}

const IUpgrade* UpgradeDataVask::Get(UpgradeName kind, int id) const
{
    for (const IUpgrade* upgrade : Get(kind))
        if (upgrade && upgrade->id() == id)
            return upgrade;
    return nullptr;
}
