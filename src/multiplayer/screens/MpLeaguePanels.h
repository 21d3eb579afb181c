#pragma once
// The card of a sub-league, and the bar that leads from one to the next.
#include "campaign/screens/StageWidgets.h"
#include "economy/screens/items/DropRewardPanel.h"
#include "flow/kit/Meters.h"
#include "multiplayer/RestMultiplayer.h"

using MpSubLeague = std::optional<RestMpSubLeagueConfig>;

// It shows as much as its layout has room for: all but the emblem may be left out.
class MpLeagueInfoPanel : public Component
{
public:
    bool showRatingRange = false;                      // "100 - 249" instead of "100"
    float selectedWidth = 200;                         // units, while it is the player's; 0: as wide as ever
    float rewardReceivedAlpha = 0.5f;

    void Link(const MpSubLeague& config, const RestMpLobbyProjection& player);         // none hides it
    bool IsIndex(int index) const { return m_index == index; }

private:
    void ShowReward(const RestMpSubLeagueConfig& config, bool isReceived);

    Ref<Image> m_iconImage{this, "leagueIcon"};
    Ref<Text> m_nameText{this, "leagueName?"}, m_ratingText{this, "leagueRating?"}, m_description{this, "leagueDescription?"};
    Ref<SceneObject> m_selectedPanel{this, "selectedPanel?"}, m_rewardReceivedPanel{this, "rewardReceived?"};
    Ref<UIProgressStateImage> m_progressStateImage{this, "progressState?"};
    Ref<SceneObject> m_rewardPanel{this, "entryReward?"};
    Ref<CanvasGroup> m_rewardReceivedCanvasGroup{this, "rewardGroup?"};
    std::optional<int> m_index;
    std::optional<float> m_width;                      // units, as the layout has it
};

class MpLeaguesProgressPanel : public Component
{
public:
    // `ratingChange` is that of a race: the bar shows the points won in green, and those lost in red.
    void Link(const RestMpLobbyProjection& projection, const MpSubLeague& current, const MpSubLeague& next, int ratingChange = 0);
    void LinkWithAnimation(const RestMpLobbyProjection& projection, const MpSubLeague& current, const MpSubLeague& next,
                           const RestMpFinishBattlePlayerInfo& player)
    {
        Link(projection, current, next, player.playerRatingDif);
    }

private:
    Ref<MpLeagueInfoPanel> m_currLeaguePanel{this, "currentLeague"}, m_nextLeaguePanel{this, "nextLeague"};
    Ref<Text> m_ratingText{this, "points"}, m_goal{this, "pointsToGo"};
    Ref<ProgressBar> m_bar{this, "ratingBar"};
};
