/*
 * Keeps the reward of the race being set up in one field, m_current, and scales a copy of it once
 * the result is known. SetRaceReward has to run before GetRewardByResult, which reads whatever was
 * saved last. Checkpoint rewards of free races come straight from FreeRaceManager and bypass that
 * field. Paying out is a separate step: AddReward and GrantLevelReward pass money and items on to
 * the money manager and the inventory.
 */
#include "economy/RewardManager.h"
#include "campaign/Campaign.h"
#include "core/Service.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/ExperienceSaveData.h"
#include "economy/player/PlayerManager.h"
#include "persistence/Persistence.h"
#include "race/Race.h"
#include "services/Statistics.h"
#include "timedevents/TimedEvents.h"

void RewardManager::SaveReward(const DropReward& reward)
{
    if (RewardManager* manager = DependencyInjector::Resolve<RewardManager>())     // a race may be set up outside the game
        manager->m_current = reward;
}

void RewardManager::SetRaceReward(const StageMetaVask& stage)
{
    // Timed events are recognised by the campaign of the race chain and asked first, so their own
    // reward wins even if the stage has a special subtype.
    if (CampaignsIds::ChapterIdToCampaignIdFast(stage.raceChainId) == CampaignsIds::TIMED_EVENT_ID_BASE)
        return SaveReward(TimedEvents::GetStageReward(stage.id()));
    if (stage.raceSubType == SpecialRaceSubType::None)
        return SetRaceReward(stage.id());
    const SpecialRaceDropMetaVask* drop = GetSpecialRaceReward(stage.raceSubType);
    // The successful tries are counted at set-up, before the coming race can add to them. Without
    // a matching row an empty reward is saved.
    SaveReward(!drop ? DropReward() : Statistics::GetNumberOfStageSuccessfulTries(stage.id()) > 0 ? drop->rewardSecond : drop->reward);
}

void RewardManager::SetRaceReward(int stageId)
{
    const StageDropMetaVask* drop = BaseModel::GetById<StageDropMetaVask>(stageId);
    // A missing row still overwrites m_current, otherwise the reward of the previous race would be
    // paid for this one.
    SaveReward(drop ? drop->reward : DropReward());
}

DropReward RewardManager::GetRewardByResult(bool isWin, RaceType raceType, bool isFirstSuccessfulTry, int campaignId)
{
    if (!isWin && CampaignsIds::IsFreeRace(campaignId))
        return {};
    const GlobalParams& params = GlobalParams::instance();
    // A copy, so m_current keeps its unscaled amounts and a second call does not scale them twice.
    DropReward reward = Service<RewardManager>().m_current;
    reward.SetFirstTry(isFirstSuccessfulTry);
    // A special race that is not a first successful try goes the soft-only way. A loss there
    // multiplies two ratios: a replay ratio of 0.5 and a lose ratio of 0.2 give 0.1.
    if (RaceTypeTraits::IsRaceSpecial(raceType) && !isFirstSuccessfulTry)
        reward.SetSoftRewardOnly(params.specialRacesParams.replayRewardRatio * (isWin ? 1 : params.stageFarmingRewardRatio.customStageLose));
    else
        reward.SetFarmingRatio(GetFarmingRatio(raceType, isWin, isFirstSuccessfulTry));
    return reward;
}

float RewardManager::GetFarmingRatio(RaceType raceType, bool isWin, bool isFirstSuccessfulTry)
{
    const auto& ratios = GlobalParams::instance().stageFarmingRewardRatio;
    // Tested first, so a loss has the same ratio for every race type, whatever
    // isFirstSuccessfulTry says.
    if (!isWin)
        return ratios.customStageLose;
    if (raceType == RaceType::FreeRace)
        return isFirstSuccessfulTry ? ratios.freeRaceFirstSuccessful : ratios.freeRaceSecond;
    if (raceType == RaceType::TimedEvent)
        return isFirstSuccessfulTry ? ratios.timedEventFirstSuccessful : ratios.timedEventSecond;
    return isFirstSuccessfulTry ? ratios.customFirstSuccessful : ratios.customSecond;
}

const ChapterRewardMeta* RewardManager::GetChapterReward(int chapterId)
{
    return BaseModel::GetById<ChapterRewardMeta>(chapterId);
}

const SpecialRaceDropMetaVask* RewardManager::GetSpecialRaceReward(SpecialRaceSubType subType)
{
    return BaseModel::Get<SpecialRaceDropMetaVask>([subType](const SpecialRaceDropMetaVask& row)
    {
        return row.subType == subType && ChapterManager::IsStoryIn(row.chapterId);
    });
}

DropReward RewardManager::GetFreeRaceCheckPointReward(int order, int checkPointNumber)
{
    return FreeRaceManager::GetCheckpointDropReward(order, checkPointNumber);
}

std::optional<DropReward> RewardManager::GetFreeRaceNextRewardOrNull(int order)
{
    return FreeRaceManager::GetNextCheckPointDropRewardOrNull(order);
}

DropReward RewardManager::GetFreeRaceRewardByResult(bool isWin, bool, int order, int checkPointsCount)
{
    return FreeRaceManager::GetDropRewardSummary(order, checkPointsCount, isWin);
}

void RewardManager::AddReward(const DropReward& reward)
{
    MoneyManager::main().AddSoft(reward.actualCoins());
    MoneyManager::main().AddHard(reward.actualGold());
    // Experience is passed on only when positive, while coins and gold go to the money manager
    // even when they are zero.
    if (reward.actualExperience() > 0)
        Service<PlayerManager>().AddExperience(reward.actualExperience());
    AddInventoryItems(reward);
}

void RewardManager::AddInventoryItems(const DropReward& reward)
{
    if (const InventoryItems items = reward.GetInventoryItems(false); !items.empty())
        Service<Inventory>().AddItems(items);
}

const DropReward* RewardManager::GrantLevelReward(int level, InventoryItems* generatedItems)
{
    auto& experience = Record<ExperienceSaveData>();
    if (experience.IsLevelRewarded(level))
        return nullptr;
    // Marked before the row is looked up, so a level without a row is used up as well, and a
    // second call stops at the check above.
    experience.SetLevelRewarded(level);
    const auto* row = BaseModel::GetById<PlayerLevelUpDropMetaVask>(level);
    if (!row)
        return nullptr;
    // Points into the table row, so the caller must not free it. Unlike AddReward, this path
    // passes no experience on.
    const DropReward* reward = &row->dropReward;
    MoneyManager::main().AddSoft(reward->actualCoins());
    MoneyManager::main().AddHard(reward->actualGold());
    const InventoryItems items = reward->GetInventoryItems(false);
    // The items are generated once and copied for the inventory, so generatedItems reports the
    // same draw without sharing its objects.
    Service<Inventory>().AddItems(InventoryUtils::Copy(items));
    if (generatedItems)
        *generatedItems = items;
    Service<FuelService>().RestoreFullFuel();
    return reward;
}
