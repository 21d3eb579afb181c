#pragma once
// What the lobby's buttons open: the ratings, the rewards, and the seasons that are over.
#include "flow/ContextOwner.h"
#include "flow/kit/TabBar.h"
#include "multiplayer/screens/MpLeaguePanels.h"
#include "multiplayer/screens/MpPlayerRows.h"
#include "multiplayer/screens/MpSeasonPanels.h"

// It covers the lobby and the top bar, and has the season and a way back in their place.
class MpSeasonScreen : public BaseContext
{
public:
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnBackButton() { Back(); }

    Ref<MpSeasonInfoPanel> m_seasonInfoPanel{this, "season"};
};

// Each choice of a tab asks the server anew.
class UIMultiplayerRatingsContext : public MpSeasonScreen
{
public:
    void ShowCurrent() { ShowTab(0); }                 // those around the player
    void ShowTop() { ShowTab(1); }

private:
    DESCRIBED;
    void ShowTab(int index);
    void Reload() { ShowTab(m_tabs->selected()); }
    Task Load(bool top);

    Ref<TabBar> m_tabs{this, "tabs"};
    Ref<MpLeagueInfoPanel> m_leagueInfoPanel{this, "league"};
    Ref<SceneObject> m_topCard{this, "topCard"};
    Ref<MpLeaderboardPanel> m_leaderboardPanel{this, "leaderboard"};
};

class MpTopRewardInfoPanel : public Component
{
public:
    void Link(const RestMpTopRewardConfig& config);

private:
    Ref<Text> m_nameText{this, "topName"};
    Ref<Image> m_cup{this, "topCup"};
    Ref<DropRewardPanel> m_rewardPanel{this, "topReward"};
};

class UIMultiplayerRewardsContext : public MpSeasonScreen
{
public:
    bool ratingAscending = true;                       // the best places stand last

    void ShowLeagues() { ShowTab(0); }                 // what each pays on entry
    void ShowTop() { ShowTab(1); }                     // what the best get at the season's end

private:
    DESCRIBED;
    void ShowTab(int index);
    void FillLeagues();
    void FillTop();

    Ref<TabBar> m_tabs{this, "tabs"};
    Ref<ItemList> m_contentLeagues{this, "leagues"}, m_contentTop{this, "topRewards"};
    Ref<Text> m_explanation{this, "explanation"};
};

class MpSeasonHistoryInfoPanel : public Component
{
public:
    void Link(const RestMpSeasonHistory& past);

private:
    Ref<MpSeasonInfoPanel> m_seasonInfoPanel{this, "pastSeason"};
    Ref<MpLeaderboardPanel> m_leaderboardPanel{this, "winners"};
};

class UIMultiplayerChronologyContext : public MpSeasonScreen
{
public:
    void Link(std::span<const RestMpSeasonHistory> seasons);

private:
    Ref<ItemList> m_seasons{this, "seasons"};
};
