/*
 * Asks the server for the outcome of the battle and fills the results screen from the answer.
 * Activation hides the results and sends the request; success shows the racers, the verdict, the
 * best time, the league progress and the reward, while failure opens a window that leads to a new
 * try or to the map. Much of what is shown comes from MultiplayerManager and not from the answer
 * itself, so it is read only after the answer has arrived.
 */
#include "multiplayer/screens/UIRaceResultsMultiplayer.h"
#include "campaign/Campaign.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "flow/GameUI.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "guidance/Guidance.h"
#include "multiplayer/MultiplayerManager.h"
#include "multiplayer/MultiplayerTime.h"
#include "multiplayer/screens/MpReply.h"
#include "race/Race.h"
#include "raceui/RaceTexts.h"

HANDLERS(UIRaceResultsMultiplayer, HANDLER(OnNextButton));

// Leaves for the map without queueing the event that OnNextButton adds.
static void CancelFinishRaceRequest()
{
    WorldMapRootState::OpenWorldMap();
}

void UIRaceResultsMultiplayer::OnActivate()
{
    m_results->SetActive(false);
    RequestFinishRaceResults();
}

Task UIRaceResultsMultiplayer::RequestFinishRaceResults()
{
    owner->Hide<UIModalWindowContext>();
    // Held until the coroutine ends, so the interface stays locked while the answer is on its way.
    const InterfaceLock lock = GameUI::LockWithUI();
    const MpReply<RestMpFinishBattleResult> reply;
    Service<MultiplayerManager>().GetFinishRaceResults(reply.OnSuccess(), reply.OnFailed());
    co_await reply.Arrival();
    if (reply.result())
        OnFinishRaceResultSuccess(*reply.result());
    else
        OnFinishRaceResultFailed(reply.error());
}

void UIRaceResultsMultiplayer::OnFinishRaceResultFailed(const ServerError& error)
{
    // An error with restError set can only be left for the map. Any other offers to send the
    // request again. Both windows close by their buttons alone, as the results behind them are
    // still hidden.
    if (error.restError)
        ShowMpFailure(error, CancelFinishRaceRequest).SetCancelableByButtonOnly(true);
    else
        GameErrors::ShowServerInternalError("#ui_retry", "#ui_quit", [this] { RequestFinishRaceResults(); }, CancelFinishRaceRequest)
            ->SetCancelableByButtonOnly(true);
}

void UIRaceResultsMultiplayer::OnFinishRaceResultSuccess(const RestMpFinishBattleResult& results)
{
    const MultiplayerManager& manager = Service<MultiplayerManager>();
    MpRacers racers;
    const RestMpFinishBattlePlayerInfo* player = nullptr;
    for (const RestMpFinishBattlePlayerInfo& racer : *results.raceResults)
    {
        racers.push_back(&racer);
        // The first racer marked as the player is kept. If none is marked the pointer stays null,
        // which ShowVerdict takes as not finished.
        player = !player && racer.isPlayer ? &racer : player;
    }
    m_results->SetActive(true);
    m_playersPanel->Link(racers);
    ShowVerdict(player, racers.size());
    ShowBestTime();

    // The tests for player and projection also guard the dereferences below. A qualification or a
    // season already over shows no movement in the leagues.
    const bool movesRating = !manager.isQualification() && player && manager.projection && !manager.time()->hasSeasonEnded();
    m_leaguesProgress->object().SetActive(movesRating);
    if (movesRating)
        m_leaguesProgress->LinkWithAnimation(*manager.projection, manager.leagueConfig, manager.leagueNextConfig, *player);

    const DropReward reward = manager.GetCurrentRaceReward().value_or(DropReward::Empty);
    m_reward->SetActive(!reward.IsEmpty());
    m_dropRewardPanel->Link(reward);
}

void UIRaceResultsMultiplayer::ShowVerdict(const RestMpFinishBattlePlayerInfo* player, size_t racersCount)
{
    const bool hasFinished = player && player->score > 0, isQualification = Service<MultiplayerManager>().isQualification();
    const bool isSeasonOver = Service<MultiplayerManager>().time()->hasSeasonEnded();
    // Place 0 stands for no place, either because he did not finish or because it was a
    // qualification. It can then neither read as a win nor bring up a cup. Place 2 gives
    // "#race_result_over" with a cup, place 4 the same without one.
    const int place = hasFinished && !isQualification ? player->racePosition : 0;
    m_raceName->SetText(RaceName());
    m_verdict->SetText(LocDB::Get(!hasFinished ? "#race_result_lost" : place == 1 ? "#race_result_won" : "#race_result_over"));
    const std::string why = WhyRaceIsLost();
    // The order matters: a missing finish outranks the end of the season, and that outranks the
    // qualification.
    m_remark->SetText(!hasFinished      ? (why.empty() ? "" : why + ". ") + LocDB::Get("#mp_result_not_finished")
                      : isSeasonOver    ? LocDB::Get("#mp_result_season_over")
                      : isQualification ? LocDB::Get("#mp_result_qualified")
                                        : FormatText(LocDB::Get("#mp_result_place"), place, racersCount));
    m_cup->SetCupBadgeBasedOnStoredData(place);
    m_cup->object().SetActive(place >= 1 && place <= 3);
}

void UIRaceResultsMultiplayer::ShowBestTime()
{
    const MultiplayerManager& manager = Service<MultiplayerManager>();
    m_newRecordBadge->SetActive(false);
    m_bestTimeBadge->SetActive(false);
    // Both badges were hidden above, so without a best time neither shows, and with one exactly
    // one does.
    if (const float best = manager.GetCurrentTrackBestTime(); best > 0)
        (manager.newBestTime ? m_newRecordBadge : m_bestTimeBadge)->Set(MultiplayerUtils::FormatRunTime(best));
}

// By way of the map, so that whatever else has come up is shown before the lobby opens again.
void UIRaceResultsMultiplayer::OnNextButton()
{
    // Queued before the map is opened, so that it is already waiting when the map comes up.
    GameNotifyManager::Add<GameEvent_ShowRaceChainWindow>(RaceContextData::lastStageId(), CampaignsIds::MULTIPLAYER);
    WorldMapRootState::OpenWorldMap();
}
