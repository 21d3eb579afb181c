// The kinds of notifications that guidance/Guidance.h declares.
#include "audio/Audio.h"
#include "campaign/model/CampaignModel.h"
#include "core/GameSpace.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "economy/RewardManager.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "guidance/Guidance.h"
#include "guidance/screens/UIWhatsNewContext.h"
#include "race/Race.h"
#include "race/RaceSummary.h"
#include "services/Statistics.h"
#include "services/WhatsNewManager.h"

// A new level

int GameEvent_LevelUp::GetPriority() const
{
    // Of several level-ups that wait, the lowest is shown first: level 5 gets a smaller number
    // than level 6, and the queue sorts upwards.
    return AddAmounts(EventPriority::LevelUp, m_level);
}

bool GameEvent_LevelUp::IsCanShowNow(const Place& place)
{
    // Kept for StartShow, which offers the garage only on the map and not over a race result. The
    // answer must therefore be fresh, and TryShowNextEvent asks right before it starts the event.
    m_isOverResult = place.screen == Screen::CountedResult;
    return m_isOverResult || place.IsOnMap();
}

bool GameEvent_LevelUp::StartShow(ContextOwner& screens)
{
    const bool offersGarage = !m_isOverResult;
    return RewardScreens::GrantAndShowLevelUp(screens, m_level, offersGarage) && WatchTopScreen(screens);
}

// The end of a chapter

bool GameEvent_ChapterComplete::IsNeedAddToQueue(const Queue& queue, Queue&) const
{
    // A second event for the same chapter is refused, while one for another chapter may wait
    // beside it.
    return !FindFirstInQueue<GameEvent_ChapterComplete>(queue, [this](const auto& other) { return other.m_chapterId == m_chapterId; });
}

bool GameEvent_ChapterComplete::StartShow(ContextOwner& screens)
{
    const CampaignModel* campaign = ChapterManager::GetCampaign(CampaignsIds::ChapterIdToCampaignId(m_chapterId));
    if (!campaign || !campaign->IsChapterCompleted(m_chapterId))       // it was over by another server's tables
        return false;
    // This and the experience below must be read before the claim, which changes both. Afterwards
    // nothing would tell whether the reward was paid by this call or long ago.
    const bool isPaidNow = campaign->IsChapterCompletedAndRewardNotClaimed(m_chapterId);
    const PlayerManager& player = Service<PlayerManager>();
    const int experience = player.GetCurrentExperience();
    ChapterManager::ClaimRewardForChapterAndClose(campaign->campaignId, m_chapterId, GameSpaceType::Main);
    const ChapterRewardMeta* row = RewardManager::GetChapterReward(m_chapterId);
    // A chapter whose reward was claimed earlier ends here without a screen, and the manager goes
    // on to the next event.
    if (!row || !isPaidNow)
        return false;
    ChapterRewardMeta reward = *row;
    // Changes a copy, so the table's row stays as it is. The screen shows what was really gained:
    // with 950 before the claim and 1000 after it, that is 50, even if the row promises 200.
    reward.dropReward.SetExperience(player.GetCurrentExperience() - experience);       // at the top level there is no more to get
    RewardScreens::ShowChapter(screens, reward);
    return WatchTopScreen(screens);
}

// Drawings and parts

// Where he raced, he is still to be shown the prize that the drawings came with.
bool GameEvent_AutoSellCarParts::IsCanShowNow(const Place& place)
{
    return place.IsOnMap() && !GameNotifyManager::ContansEvent<GameEvent_ShowRaceChainWindow>();
}

bool GameEvent_AutoSellCarParts::StartShow(ContextOwner& screens)
{
    // The conversion happens here, before any message, which only reports it. With nothing
    // converted there is nothing to tell, and false lets the manager release the event.
    const int sold = CarDrawingsAndPartsUtils::ConvertAllOwnedOrExtraDrawingsToCash();
    if (sold == 0)
        return false;
    // Widened to 64 bits before the multiplication and clamped after it, since the product may not
    // fit an int: 50,000 drawings at 50,000 each make 2,500,000,000.
    const int coins = ClampAmount(int64_t(sold) * CarDrawingsAndPartsUtils::GetOwnedCarDrawingCompensation());
    const std::string message = FormatText(UIUtils::ConvertTagsToTextIcons(LocDB::Get("#ui_upgrades_auto_sale_owned_drawings")), sold,
                                           FormatCash(coins));
    return SetTargetView(UIModalWindowContext::ShowPreformattedMessage("#ui_warning", message, "#ui_ok"));
}

bool GameEvent_UpgradeComplete::IsNeedAddToQueue(const Queue& queue, Queue&) const
{
    // The event on screen is no longer in the queue, so it has to be asked about separately, or a
    // second one could line up behind it.
    return !dynamic_cast<GameEvent_UpgradeComplete*>(GameNotifyManager::currentEvent()) && NeedOnlyOneInstance(queue);
}

bool GameEvent_UpgradeComplete::StartShow(ContextOwner& screens)
{
    using enum CarUpgradeState;
    // Checked again at the time of showing, because the upgrades may have changed state while the
    // event waited.
    if (!Service<UpgradeService>().HasAnyUpgradesInState(UpgradeService::ALL_CARS, {Processed, InProcess}))
        return false;
    UpgradeScreens::ShowMechanics(screens);
    return WatchTopScreen(screens);
}

// Back to the chapter

std::string GameEvent_ShowRaceChainWindow::ToString() const
{
    return fmt::format("[GameEvent_ShowRaceChainWindow] completed stageId: {} campaign: {}", m_completedStageId, m_campaignId);
}

bool GameEvent_ShowRaceChainWindow::IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const
{
    return NeedOnlyMe<GameEvent_ShowRaceChainWindow>(queue, listToRemove);
}

bool GameEvent_ShowRaceChainWindow::StartShow(ContextOwner& screens)
{
    // RaceSummary::current may be null, which counts as no win. The sound belongs to the first win
    // of a stage: with one successful try it plays, from the second on it does not. A completed
    // stage of -1 selects the sound for a chapter.
    const bool isBackFromWin = RaceSummary::current && RaceSummary::current->isCompletionSuccessful;
    if (isBackFromWin && Statistics::GetNumberOfStageSuccessfulTries(RaceContextData::lastStageId()) == 1)     // it has opened something
        SoundFxManager::PlayUI(m_completedStageId == -1 ? SoundFxType::ChaperDone : SoundFxType::UnlockStage);
    CampaignsManager::OpenCampaignRaceChain(screens, m_completedStageId, m_campaignId, m_openStageForRace);
    return true;                                       // and done at once: it has no view of its own
}

// What is new

bool GameEvent_WhatsNew::IsNeedAddToQueue(const Queue& queue, Queue&) const
{
    return WhatsNewManager::isActual() && !dynamic_cast<GameEvent_WhatsNew*>(GameNotifyManager::currentEvent()) &&
           NeedOnlyOneInstance(queue);
}

bool GameEvent_WhatsNew::IsCanShowNow(const Place& place)
{
    // Asked again, as the news may no longer be current after a wait. Both states mean an
    // uncovered map or garage; with another screen on top the state would be WorldMapWithContext
    // or GarageWithContext.
    return WhatsNewManager::isActual() && (place.state == State::WorldMap || place.state == State::Garage);
}

bool GameEvent_WhatsNew::StartShow(ContextOwner& screens)
{
    return SetTargetView(&screens.Push<UIWhatsNewContext>());
}
