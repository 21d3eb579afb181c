/*
 * Declares the events that announce league news and the two screens that the reward events open.
 * The common base answers when an event may be shown, and StartShow of each derived class does the
 * showing. An event owns its data by value, because it is shown, and in two cases saved, some time
 * after it was made. A screen is pushed first and linked right after, and it closes by asking its
 * owner to hide it.
 */
#pragma once
// The league's good news, and the screens that tell it. What they show has been paid already.
#include "data/records/RewardRecords.h"
#include "economy/screens/items/DropRewardPanel.h"
#include "economy/screens/items/RewardLight.h"
#include "flow/ContextOwner.h"
#include "flow/GameNotifyEvent.h"
#include "multiplayer/screens/MpSeasonPanels.h"

class MultiplayerNotifyEvent : public GameNotifyEvent  // waits for the map or the lobby
{
public:
    // The two reward events share this value; the car class event moves away from it.
    int GetPriority() const override { return EventPriority::MultiplayerEvent; }
    bool IsCanShowNow(const Place& place) override;
};

// The index picks the name, texts and pictures of the league, while the reward travels separately
// and is not looked up again when the event is shown.
class GameEvent_MultiplayerLeagueUp : public MultiplayerNotifyEvent
{
public:
    GameEvent_MultiplayerLeagueUp(int subLeagueIndex, DropReward reward) : m_subLeagueIndex(subLeagueIndex), m_reward(std::move(reward)) {}

    std::string ToString() const override;
    std::optional<GameEventSaveData> GetSaveData() const override;
    bool StartShow(ContextOwner& screens) override;

private:
    int m_subLeagueIndex;
    DropReward m_reward;
};

class GameEvent_MultiplayerSeasonReward : public MultiplayerNotifyEvent
{
public:
    // Takes the whole record, since the screen needs the season and the player's final place
    // besides the reward itself.
    explicit GameEvent_MultiplayerSeasonReward(RestMpSeasonReward reward) : m_seasonRewardInfo(std::move(reward)) {}

    std::string ToString() const override;
    std::optional<GameEventSaveData> GetSaveData() const override;
    bool StartShow(ContextOwner& screens) override;

private:
    RestMpSeasonReward m_seasonRewardInfo;
};

// Unlike its siblings it does not override GetSaveData: all it holds is a function. The class is
// compared when the event is shown, so a better car chosen meanwhile makes StartShow return false.
class GameEvent_MultiplayerCarClass : public MultiplayerNotifyEvent    // his new league allows faster cars than he drives
{
public:
    explicit GameEvent_MultiplayerCarClass(std::function<void()> okCallback) : m_okCallback(std::move(okCallback)) {}

    int GetPriority() const override { return EventPriority::MultiplayerEvent + 10; }
    bool StartShow(ContextOwner& screens) override;

private:
    std::function<void()> m_okCallback;
};

class UIMultiplayerLeagueUpContext : public BaseContext
{
public:
    void Link(const DropReward& reward, int subLeagueIndex);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }

private:
    DESCRIBED;
    // Bound through HANDLERS in the source file, so a rename has to be made in both places.
    void OnOkButton() { owner->Hide(*this); }

    Ref<Text> m_leagueName{this, "leagueName"}, m_description{this, "leagueDescription"};
    Ref<Image> m_leagueBigIcon{this, "leagueIcon"}, m_background{this, "leagueBackground"};
    Ref<DropRewardPanel> m_rewardPanel{this, "reward"};
    Ref<RewardLight> m_light{this, "light"};
};

// The season, then his place in it, then what that pays. Only its button closes it.
class UIMultiplayerRewardingContext : public BaseContext
{
public:
    void Link(const RestMpSeasonReward& reward);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }
    // Holds during the fades too, when the button is still hidden, so Animate has to reach its end
    // before the player can leave.
    bool IsBlockingGoingBack(bool) override { return true; }

private:
    DESCRIBED;
    void OnActivate() override;
    Task Animate();
    void OkButton() { owner->Hide(*this); }

    Ref<MpSeasonInfoPanel> m_seasonInfoPanel{this, "season"};
    Ref<DropRewardPanel> m_rewardPanel{this, "reward"};
    Ref<Text> m_playerNicknameText{this, "playerName"}, m_playerPositionText{this, "finalPosition"};
    Ref<Text> m_playerRatingText{this, "finalRating"};
    Ref<CanvasGroup> m_firstGroup{this, "firstGroup"}, m_secondGroup{this, "secondGroup"}, m_thirdGroup{this, "thirdGroup"};
    Ref<SceneObject> m_buttonsPanel{this, "buttons"};
    Ref<RewardLight> m_light{this, "light"};
};
