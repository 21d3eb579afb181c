/*
 * The screen keeps no state of its own between calls: what it shows is passed from the server's
 * answer through its methods or read from the manager.
 */
#pragma once
// After a battle. The run goes to the server, which says who has won, how the ratings have moved and what it pays.
#include "flow/ContextOwner.h"
#include "multiplayer/screens/MpLeaguePanels.h"
#include "multiplayer/screens/MpPlayerRows.h"

struct ServerError;

class UIRaceResultsMultiplayer : public BaseContext
{
public:
    // Going back is handed to the leave button, so both ways out behave alike.
    bool TryGoBack() override { return m_leave->PressByBack(); }

private:
    DESCRIBED;
    void OnActivate() override;
    // Also run again from the failure window when he chooses to retry.
    Task RequestFinishRaceResults();
    void OnFinishRaceResultSuccess(const RestMpFinishBattleResult& results);
    void OnFinishRaceResultFailed(const ServerError& error);
    // The player may be null, when the answer marks no racer as him; this counts as not finished.
    void ShowVerdict(const RestMpFinishBattlePlayerInfo* player, size_t racersCount);
    void ShowBestTime();
    void OnNextButton();

    Ref<SceneObject> m_results{this, "results"}, m_reward{this, "reward"};
    Ref<Text> m_raceName{this, "race"}, m_verdict{this, "verdict"}, m_remark{this, "remark"};
    Ref<RaceChainCupBadgeImage> m_cup{this, "cup"};
    Ref<MpRacersPanel> m_playersPanel{this, "racers"};
    Ref<MpLeaguesProgressPanel> m_leaguesProgress{this, "leaguesProgress"};
    Ref<DropRewardPanel> m_dropRewardPanel{this, "rewardTiles"};
    Ref<Button> m_leave{this, "leave"};
    Ref<TextBadge> m_bestTimeBadge{this, "bestTime"}, m_newRecordBadge{this, "newRecord"};
};
