/*
 * Supplies field descriptions for the spare record types, small queries over stages, rivals,
 * upgrades and rewards, and texts for the log. The queries read the tables through BaseModel at
 * each call and keep no results. DropReward::Add is the one method here that changes a record: it
 * merges another reward into its own.
 */
#include "data/spare/Records.h"
#include "data/records/StoryRecords.h"
#include "data/records/TimedEventRecords.h"
#include "data/texts/LocDB.h"
#include "engine/PlainJson.h"
#include <fmt/format.h>

// The names repeat the enums of Records.h, and a value added there has to be added here as well.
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

bool IsLastStageInRaceChain(const StageMetaVask& stage)
{
    // Just a strictly greater order counts against the stage, so it does not rule itself out, and
    // two stages that share the highest order are both last. With orders 1, 2 and 3 in a chain,
    // only 3 passes.
    return std::ranges::none_of(BaseModel::QueryAll<StageMetaVask>(), [&stage](const StageMetaVask& other)
    {
        return other.raceChainId == stage.raceChainId && other.order > stage.order;
    });
}

std::vector<const StageMetaVask*> RaceChainMetaVask::stages() const
{
    std::vector<const StageMetaVask*> own;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
        if (stage.raceChainId == id())
            own.push_back(&stage);
    // The stable sort leaves stages of equal order as the table has them, so the sequence is the
    // same at each call.
    std::ranges::stable_sort(own, {}, &StageMetaVask::order);
    return own;
}

std::vector<const RivalsBehaviourModelMeta*> ForceRivalsBehaviourModelMeta::GetRivals() const
{
    // Holds one entry for each reference, in the same order and with repeats kept, so an index
    // here fits the rivals list too.
    std::vector<const RivalsBehaviourModelMeta*> models;
    for (const RivalsBehaviourModelMetaTableRef& rival : rivals)
        models.push_back(rival.Get());
    return models;
}

void DropReward::Add(const DropReward& addedReward)
{
    const auto add = [](int& amount, int more)           // what is too large to count must not turn into a debt
    {
        using Int = std::numeric_limits<int>;
        // The sum is made in 64 bits because an int would overflow before the clamp could act:
        // 2147483000 + 1000 becomes 2147483647.
        amount = int(std::clamp<int64_t>(int64_t(amount) + more, Int::min(), Int::max()));
    };
    add(dropCoins.amount, addedReward.dropCoins.amount);
    add(dropGold.amount, addedReward.dropGold.amount);
    add(dropExperience.amount, addedReward.dropExperience.amount);
    for (const DropItem& added : std::vector<DropItem>(addedReward.dropItems.items))   // a copy: a reward may be added to itself
    {
        // Looked up afresh for each added item, so two entries with one stringId in the added
        // reward also end up as one: counts 2 and 3 on top of 4 make 9.
        const auto same = std::ranges::find(dropItems.items, added.stringId, &DropItem::stringId);
        if (same == dropItems.items.end())
            dropItems.items.push_back(added);
        else
            add(same->count, added.count);
    }
}

bool GameStoryHintMeta::IsPassiveAppearMode() const
{
    // A hint is passive when it points at no place of its own while its opening condition does
    // name one.
    return targetPlace == GameStoryHintAppearPlace::None && openCondition.place != GameStoryHintAppearPlace::None;
}

std::string PushNoteMetaVask::SafeGetTitleString() const
{
    // A title counts as a key just when it starts with '#'. An empty one or plain text gives the
    // default title.
    return LocDB::Get(locTitleKey.starts_with('#') ? locTitleKey : "#locnot_default_title");
}

const IUpgrade* UpgradeDataVask::Get(UpgradeName kind, int id) const
{
    // Searches the upgrades of one kind and passes over null entries, so a list with gaps does no
    // harm. The first with the id wins.
    for (const IUpgrade* upgrade : Get(kind))
        if (upgrade && upgrade->id() == id)
            return upgrade;
    return nullptr;
}

// For the log

std::string StageUnlockData::ToString() const
{
    return fmt::format("[StageUnlockData: raceChainId = {}, stageId={}]", raceChainId, stageId());
}

std::string DropItem::ToString() const
{
    return fmt::format("DropItem:stringId:'{}', Count {}", stringId, count);
}

std::string ItemChance::ToString() const
{
    return fmt::format("ItemChance: {}: count {}, wins {}, attempts {}, chance {}%", itemStringId, count, wins, attempts, chancePercent());
}

std::string TimedEventMeta::ToString() const
{
    return "TimedEventMeta: " + ToPlainJson(*this);
}
