/*
 * Keeps one record for each usable free race, joining its table entry, its stage and the player's
 * saved progress, and answers for purchases, results and rewards. Awake builds the records once;
 * Load only refreshes their values, at the start and when a profile from the server is applied.
 * Purchases and better results change the record first and then reach the save data through
 * SaveFreeRace. Rewards are judged against progressValue, so they must be asked for before
 * SaveResult raises it.
 */
#include "campaign/SideModesSaveData.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "engine/Log.h"
#include "foundation/Lists.h"
#include "foundation/Numbers.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "race/RaceEvents.h"

// One of them

FreeRaceInfo::FreeRaceInfo(const FreeRaceMetaVask& race, const StageMetaVask& stage)
    : raceMeta(race), m_stage(stage), m_checkPoints(race.checkPoints)
{
    // Numbers the record's own copy of the checkpoints by their order in the table, from 1; the
    // table stays untouched.
    for (int number = 0; CheckPointInfo& checkPoint : m_checkPoints)
        checkPoint.number = ++number;
}

std::string FreeRaceInfo::GetName() const
{
    return LocDB::Get("#ui_free_race_name_" + stringId());
}

std::shared_ptr<StageMetaWrapper> FreeRaceInfo::CreateRaceMetaWrapper() const
{
    const auto race = std::make_shared<StageMetaWrapper>(m_stage, RaceType::FreeRace);
    // A bare pointer to this record, which therefore has to outlive the wrapper.
    race->freeRaceInfo = this;
    return race;
}

const CheckPointInfo* FreeRaceInfo::GetCheckPoint(int number) const
{
    // The range is checked first, so the clamping in GetNearestCheckPoint changes nothing here.
    return number >= 1 && number <= progressMax() ? &GetNearestCheckPoint(number) : nullptr;
}

const CheckPointInfo& FreeRaceInfo::GetNearestCheckPoint(int number) const
{
    // With 5 checkpoints, 0 gives the first and 6 gives the fifth, at index 4. The clamp needs at
    // least one checkpoint, which Awake ensures by leaving out races that have none.
    return m_checkPoints[size_t(std::clamp(number, 1, progressMax()) - 1)];
}

std::string FreeRaceInfo::FormatDistance(float metres, std::string_view decimals)
{
    return FormatNumber(metres / 1000, 7, decimals, SpacingFormatProvider::GetCurrentLocalizedNumberFormat());
}

std::string FreeRaceInfo::DistanceUnit()
{
    return LocDB::Get("#units_kilometers");
}

// All of them

static void SaveFreeRace(const FreeRaceInfo& race)
{
    // A copy of the saved entry, or a fresh one if the race has none yet; it counts only once
    // SetPrefs has it.
    FreeRacePrefs prefs = Record<FreeRaceSaveData>().savedData[race.order()];
    prefs.order = race.order();
    prefs.isPurchased = race.isPurchased;
    // If 7 is saved and the table now has 5 checkpoints, Load shows 5, but the 7 survives here.
    prefs.lastRewardedCheckpoint = std::max(prefs.lastRewardedCheckpoint, race.progressValue);         // may lie beyond those of this table
    Record<FreeRaceSaveData>().SetPrefs(prefs);
}

void FreeRaceManager::Awake()
{
    for (const FreeRaceMetaVask& race : BaseModel::QueryAll<FreeRaceMetaVask>())
        if (const StageMetaVask* stage = GetStageMeta(race.order); stage && !race.checkPoints.empty())
            m_infos.push_back(std::make_shared<FreeRaceInfo>(race, *stage));
        else
            LogError(fmt::format("The free race {} is left out: it needs a stage and a checkpoint", race.stringId));
    // Subscribed once, while the records themselves stay; only their values are read again.
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { Load(); });
    Load();
}

// Into the records that are there, since cards and descriptors point to them.
void FreeRaceManager::Load()
{
    const std::map<int, FreeRacePrefs>& saved = Record<FreeRaceSaveData>().savedData;
    for (const std::shared_ptr<FreeRaceInfo>& race : m_infos)
    {
        const FreeRacePrefs prefs = saved.contains(race->order()) ? saved.at(race->order()) : FreeRacePrefs();
        race->isPurchased = prefs.isPurchased;
        // The table may have fewer checkpoints than the save remembers, and progressMax() must
        // remain the upper bound.
        race->progressValue = std::clamp(prefs.lastRewardedCheckpoint, 0, race->progressMax());
        race->isNewRecord = false;
    }
}

FreeRaceInfo* FreeRaceManager::Find(int order)
{
    const auto& races = Service<FreeRaceManager>().m_infos;
    const auto found = std::ranges::find(races, order, &FreeRaceInfo::order);
    // Null for an order that is unknown or was left out in Awake.
    return found == races.end() ? nullptr : found->get();
}

std::vector<const FreeRaceInfo*> FreeRaceManager::GetFreeRaceInfos()
{
    return Map(Service<FreeRaceManager>().m_infos, [](const auto& race) -> const FreeRaceInfo* { return race.get(); });
}

const StageMetaVask* FreeRaceManager::GetStageMeta(int order)
{
    // Free races have no stage id of their own in the table: it is put together from the order and
    // the campaign id for free races.
    return StageUtils::GetStageMeta(OrderAndRaceChainIdToStageId(order, CampaignsIds::FREE));
}

bool FreeRaceManager::showGhost()
{
    return Record<FreeRaceSaveData>().showGhost;
}

void FreeRaceManager::SetShowGhost(bool show)
{
    // Saves only if the setting really changes.
    if (std::exchange(Record<FreeRaceSaveData>().showGhost, show) != show)
        Record<FreeRaceSaveData>().Save();
}

// Buying one

FreeRaceRefusal FreeRaceManager::CheckBuy(const FreeRaceInfo& race)
{
    const IGameMoney& wallet = MoneyManager::main();
    // Open covers a race that is free, already bought, or has been driven as far as a checkpoint.
    if (!race.IsLocked())
        return FreeRaceRefusal::Open;
    if (race.raceMeta.costType == CostType::Soft)
        return wallet.IsEnoughSoft(race.raceMeta.costValue) ? FreeRaceRefusal::None : FreeRaceRefusal::NotEnoughSoft;
    if (race.raceMeta.costType == CostType::Gold)
        return wallet.IsEnoughHard(race.raceMeta.costValue) ? FreeRaceRefusal::None : FreeRaceRefusal::NotEnoughHard;
    // Any price that is neither soft money nor gold cannot be paid from the wallet.
    return FreeRaceRefusal::OnlyInStore;
}

FreeRaceRefusal FreeRaceManager::Buy(const FreeRaceInfo& race)
{
    // Everything is checked before money is taken, so a refusal leaves both wallet and race as
    // they were.
    if (const FreeRaceRefusal refusal = CheckBuy(race); refusal != FreeRaceRefusal::None)
        return refusal;
    MoneyManager::main().Sub(race.raceMeta.costType, race.raceMeta.costValue);
    Purchase(race);
    return FreeRaceRefusal::None;
}

bool FreeRaceManager::Purchase(const FreeRaceInfo& race)
{
    // The flag is set on the manager's record, found by order, but saved from the argument. So
    // race must be one of the manager's own records, not a copy. A second purchase changes nothing
    // and returns false.
    if (std::exchange(Find(race.order())->isPurchased, true))
        return false;
    SaveFreeRace(race);
    return true;
}

bool FreeRaceManager::Purchase(const std::string& storeItemId)
{
    // Only races sold for real money are compared, so a store id on another race has no effect.
    // False means either that no race has this id or that it was bought before.
    for (const FreeRaceInfo* race : GetFreeRaceInfos())
        if (race->raceMeta.costType == CostType::RealMoney && race->raceMeta.storeItemId == storeItemId)
            return Purchase(*race);
    return false;
}

// Results

void FreeRaceManager::SaveResult(int order, int checkPointsCount)
{
    FreeRaceInfo* race = Find(order);
    // Progress never falls: after 4 checkpoints, a run with 3 or 4 changes nothing, not even
    // isNewRecord.
    if (!race || checkPointsCount <= race->progressValue)
        return;
    race->progressValue = checkPointsCount;
    // Stays set until ClearNewRecord or Load takes it back, and is not saved.
    race->isNewRecord = true;
    SaveFreeRace(*race);
}

void FreeRaceManager::ClearNewRecord(int order)
{
    if (FreeRaceInfo* race = Find(order))
        race->isNewRecord = false;
}

void FreeRaceManager::OnFreeRaceEnd(const std::string& raceId, int buyAttempts, bool isWin)
{
    GlobalEventSystem<FreeRaceEndedEvent>::Raise({raceId, buyAttempts, isWin});
}

// Rewards

std::optional<DropReward> FreeRaceManager::GetNextCheckPointDropRewardOrNull(int order)
{
    const FreeRaceInfo* race = Find(order);
    // With progress 2 this is checkpoint 3; after the finish there is none, and the result is
    // empty. The reward comes straight from the table, without a farming ratio.
    const CheckPointInfo* next = race ? race->GetCheckPoint(race->progressValue + 1) : nullptr;
    return next ? std::optional(next->reward) : std::nullopt;
}

DropReward FreeRaceManager::GetCheckpointDropReward(int order, int number)
{
    const FreeRaceInfo* race = Find(order);
    if (!race)
        return {};
    const auto& ratios = GlobalParams::instance().stageFarmingRewardRatio;
    // Compares with the progress before this run. Once SaveResult has raised it, a newly reached
    // checkpoint would be paid as a repeated one.
    const bool isRepeated = race->IsCheckpointRewarded(number);
    DropReward reward = race->GetNearestCheckPoint(number).reward;
    reward.SetFarmingRatio(isRepeated ? ratios.freeRaceSecond : ratios.freeRaceFirstSuccessful);
    if (isRepeated)
    {
        // A repeated checkpoint gives neither items nor experience again, only what the ratio for
        // repeats leaves of the rest.
        reward.dropItems = {};
        reward.SetExperience(0);
    }
    return reward;
}

// Lists the rewards of checkpoints 1 to count without crediting anything. With progress 3 and
// count 5, the first three are paid as repeats and 4 and 5 as new. A count beyond the finish is
// cut, and an unknown race gives an empty list.
std::vector<DropReward> FreeRaceManager::GiveRewardsFor(int order, int count)
{
    std::vector<DropReward> rewards;
    if (const FreeRaceInfo* race = Find(order))
        for (int number = 1; number <= std::min(count, race->progressMax()); ++number)
            rewards.push_back(GetCheckpointDropReward(order, number));
    return rewards;
}

DropReward FreeRaceManager::GetSummOfDropReward(const std::vector<DropReward>& rewards)
{
    DropReward sum;
    // Adds the actual amounts, so rewards with different farming ratios can be mixed. Items are
    // left out of the sum; GetGachaRewards collects those.
    for (const DropReward& reward : rewards)
        sum.Init(AddAmounts(sum.actualCoins(), reward.actualCoins()), AddAmounts(sum.actualGold(), reward.actualGold()),
                 AddAmounts(sum.actualExperience(), reward.actualExperience()));
    return sum;
}

DropReward FreeRaceManager::GetDropRewardSummary(int order, int count, bool isWin)
{
    // After a win count is ignored, and the full rewards are summed instead.
    return GetSummOfDropReward(isWin ? GetFullRewards(order) : GiveRewardsFor(order, count));
}

InventoryItems FreeRaceManager::GetGachaRewards(int order, int count)
{
    // Built from the same list as the summary of a run that was not won, so repeated checkpoints
    // add no items.
    return InventoryUtils::ExtractInventoryItems(GiveRewardsFor(order, count));
}
