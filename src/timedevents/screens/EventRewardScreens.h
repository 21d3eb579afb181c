#pragma once
// What the event pays: the prizes that it promises, and the notice of a day that is won.
#include "economy/screens/items/DropRewardPanel.h"
#include "timedevents/screens/UITimedEventContext.h"

class TimedEventDropRewardPanel : public DropRewardPanel               // the car's drawings stand apart from the other items
{
public:
    using DropRewardPanel::Link;
    void Link(const RestReward* reward);               // null: nothing

private:
    Ref<TextBadge> m_carDrawingsBadge{this, "carDrawingsBadge?"};
};

// What the player takes home who gets as far as one day. Style "eventRewardCard".
class TimedEventRewardCardTemplate : public Component
{
public:
    void Link(const TimedEventRewardDays& rewardInfo, int contentId, int currentDay, int carId);

private:
    Ref<Image> m_coverSmallImage{this, "coverSmallImage"};
    Ref<CarHardcodedImage> m_car{this, "prize"};
    Ref<TextBadge> m_carNameBadge{this, "carNameBadge"};
    Ref<TextBadge> m_stateCompleted{this, "stateCompleted"}, m_stateActive{this, "stateActive"}, m_stateLocked{this, "stateLocked"};
    Ref<TimedEventDropRewardPanel> m_dropRewardPanel{this, "dropRewardPanel"};
};

class UITimedEventRewardContext : public UITimedEventDaysContext
{
public:
    void Link(TimedEventPtr timedEvent, bool showNextButton);          // either button goes back; only the word differs
    void UpdateState() override;

private:
    bool showTopPanel() const override { return false; }

    Ref<SceneObject> m_nextButton{this, "nextButton"}, m_backButton{this, "backButton"};
    Ref<SceneObject> m_rewardCards{this, "rewardCards"};
};

class UITimedEventDayCompleteContext : public UITimedEventInfoContext
{
public:
    void Link(TimedEventPtr eventData, int dayNumber, const DropReward& reward);
    bool IsBlockingGoingBack(bool) override { return true; }

private:
    DESCRIBED;
    bool showTopPanel() const override { return false; }
    void OnOkButton();

    Ref<ItemsViewer> m_rewardItems{this, "rewardItems"};
    Ref<Text> m_titleText{this, "titleText"}, m_story{this, "dayStory"};
    Ref<TextBadge> m_softBadge{this, "softBadge"}, m_hardBadge{this, "hardBadge"};
};

class UITimedEventRewardingContext : public BaseContext                // for a chapter of an event's campaign
{
public:
    void Link(int carId, const DropReward& dropReward);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    bool IsBlockingGoingBack(bool) override { return true; }

private:
    DESCRIBED;
    void Close() { owner->Hide(*this); }

    Ref<CarHardcodedImage> m_rewardCarImage{this, "rewardCarImage"};
    Ref<DropRewardPanel> m_dropRewardPanel{this, "dropRewardPanel"};
    Ref<Image> m_characterAvatar{this, "characterAvatar"};
};
