// The kinds of notifications that guidance/Guidance.h declares.
#include "audio/Audio.h"
#include "campaign/model/CampaignModel.h"
#include "core/GameSpace.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "economy/RewardManager.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/PlainJson.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "guidance/Guidance.h"
#include "guidance/screens/UIWhatsNewContext.h"
#include "race/Race.h"
#include "race/RaceSummary.h"
#include "services/Statistics.h"
#include "services/WhatsNewManager.h"

// What is still to be paid is noted as it was earned: the next start may be on another server, whose tables pay something else.

template<class Row>
static std::string NoteReward(int id)
{
    constexpr size_t longest = 1000;                   // bytes; no honest server's row takes more
    const Row* row = BaseModel::GetById<Row>(id);
    const std::string note = row ? ToPlainJson(*row) : "";
    return note.size() > longest ? "" : note;
}

template<class Row>
static std::optional<Row> ReadReward(const std::string& note)
{
    Row row;
    return FromPlainJson(note, row) ? std::optional(std::move(row)) : std::nullopt;
}

// A new level

GameEvent_LevelUp::GameEvent_LevelUp(int level, std::string reward)
    : m_level(level), m_reward(reward.empty() ? NoteReward<PlayerLevelUpDropMetaVask>(level) : std::move(reward))
{
}

std::optional<GameEventSaveData> GameEvent_LevelUp::GetSaveData() const
{
    GameEventSaveData block = SaveAs(m_level);
    block.stringData1 = m_reward;
    return block;
}

int GameEvent_LevelUp::GetPriority() const
{
    return AddAmounts(EventPriority::LevelUp, m_level);
}

bool GameEvent_LevelUp::IsCanShowNow(const Place& place)
{
    m_isOverResult = place.screen == Screen::CountedResult;
    return m_isOverResult || place.IsOnMap();
}

bool GameEvent_LevelUp::StartShow(ContextOwner& screens)
{
    const bool offersGarage = !m_isOverResult;
    const auto reward = ReadReward<PlayerLevelUpDropMetaVask>(m_reward);
    return RewardScreens::GrantAndShowLevelUp(screens, m_level, offersGarage, {}, reward ? &reward->dropReward : nullptr) &&
           WatchTopScreen(screens);
}

// The end of a chapter

GameEvent_ChapterComplete::GameEvent_ChapterComplete(int chapterId, int stageId, bool highestPriority, std::string reward)
    : m_chapterId(chapterId), m_stageId(stageId), m_highestPriority(highestPriority),
      m_reward(reward.empty() ? NoteReward<ChapterRewardMeta>(chapterId) : std::move(reward))
{
}

std::optional<GameEventSaveData> GameEvent_ChapterComplete::GetSaveData() const
{
    GameEventSaveData block = SaveAs(m_chapterId, m_stageId);
    block.stringData1 = m_reward;
    return block;
}

bool GameEvent_ChapterComplete::IsNeedAddToQueue(const Queue& queue, Queue&) const
{
    return !FindFirstInQueue<GameEvent_ChapterComplete>(queue, [this](const auto& other) { return other.m_chapterId == m_chapterId; });
}

bool GameEvent_ChapterComplete::StartShow(ContextOwner& screens)
{
    const CampaignModel* campaign = ChapterManager::GetCampaign(CampaignsIds::ChapterIdToCampaignId(m_chapterId));
    if (!campaign)
        return false;
    const auto reward = ReadReward<ChapterRewardMeta>(m_reward);
    const bool isPaidNow = reward && campaign->IsChapterCompletedAndRewardNotClaimed(m_chapterId);
    if (isPaidNow)
        campaign->PayChapterReward(*reward, GameSpaceType::Main);
    ChapterManager::ClaimRewardForChapterAndClose(campaign->campaignId, m_chapterId, GameSpaceType::Main);
    if (!isPaidNow)
        return false;
    RewardScreens::ShowChapter(screens, *reward);
    return WatchTopScreen(screens);
}

// Drawings and parts

bool GameEvent_AutoSellCarParts::StartShow(ContextOwner& screens)
{
    const int sold = CarDrawingsAndPartsUtils::ConvertAllOwnedOrExtraDrawingsToCash();
    if (sold == 0)
        return false;
    const int coins = ClampAmount(int64_t(sold) * CarDrawingsAndPartsUtils::GetOwnedCarDrawingCompensation());
    const std::string message = FormatText(UIUtils::ConvertTagsToTextIcons(LocDB::Get("#ui_upgrades_auto_sale_owned_drawings")), sold,
                                           FormatCash(coins));
    return SetTargetView(UIModalWindowContext::ShowPreformattedMessage("#ui_warning", message, "#ui_ok"));
}

bool GameEvent_UpgradeComplete::IsNeedAddToQueue(const Queue& queue, Queue&) const
{
    return !dynamic_cast<GameEvent_UpgradeComplete*>(GameNotifyManager::currentEvent()) && NeedOnlyOneInstance(queue);
}

bool GameEvent_UpgradeComplete::StartShow(ContextOwner& screens)
{
    using enum CarUpgradeState;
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
    return WhatsNewManager::isActual() && (place.state == State::WorldMap || place.state == State::Garage);
}

bool GameEvent_WhatsNew::StartShow(ContextOwner& screens)
{
    return SetTargetView(&screens.Push<UIWhatsNewContext>());
}
