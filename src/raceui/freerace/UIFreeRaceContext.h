#pragma once
// Over the display of a free race: its clock, the way to the next checkpoint, what one has paid, and more time for gold.
#include "economy/screens/items/DropRewardPanel.h"
#include "flow/ContextOwner.h"
#include "raceui/NonAllocCountdownTimer.h"
#include "raceui/PopupAnimators.h"

class FreeRace;
class Selectable;

class UIFreeRaceContext : public BaseContext
{
public:
    bool IsBlockingGoingBack(bool) override { return true; }
    bool TryGoBack() override;

private:
    void Awake() override;
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }

    void OnTimeChanged(float value, float maxValue);
    void UpdateStates(const FreeRace& race);
    void ShowTimeOver(const FreeRace& race);
    void HoldToBuy(Selectable& buy);
    void OnClickBuySeconds();
    void OnCheckPointReached(int number, bool wasReachedBefore);
    Task ShowReward(int number);

    Ref<Text> m_currentCheckpointsText{this, "currentCheckpointsText"}, m_totalCheckpointsText{this, "totalCheckpointsText"};
    Ref<Text> m_nextCaption{this, "nextCaption"}, m_nextDistanceText{this, "nextDistanceText"};
    Ref<NonAllocCountdownTimer> m_limitTimer{this, "limitTimer"};
    Ref<Image> m_limitImage{this, "limitImage"}, m_heldBar{this, "heldBar"};
    Ref<CheckPointReachedAnimator> m_checkPointReachedAnimator{this, "checkPointReached"};
    Ref<DropRewardPanel> m_checkpointRewardPanel{this, "checkpointReward"};
    Ref<SceneObject> m_timeOver{this, "timeOver"};
    Ref<TextBadge> m_additionalTimeBadge{this, "additionalTime"}, m_additionalTimeBuyBadge{this, "buyTime"};

    Color m_limitColorMin, m_limitColorMax;
    int m_shownDistance = -1;                          // tens of metres
    float m_timeOverFor = 0;                           // seconds of game time, so a pause holds the count as it holds the race
    float m_heldFor = 0;                               // the key or button that buys, in seconds
    Task m_reward;
    Subscriptions m_subscriptions;
};
