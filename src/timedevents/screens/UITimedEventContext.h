#pragma once
// The event's map: a card for each of its days, and the car that waits at their end.
#include "campaign/screens/CampaignViews.h"
#include "timedevents/screens/UITimedEventInfoContext.h"

class UITimedEventDayTemplate : public UICampaignChapterCardTemplateBase       // style "eventDayCard"
{
public:
    void Link(const TimedEventDay& day, TimedEventPtr timedEvent);     // a day of that event
    void UpdateState() override;
    void UpdateTimer();
    int dayNumber() const { return m_day ? m_day->meta->number : -1; }
    SceneObject& button() const { return *m_openButton; }

    void OnClickButton() override;
    void OnSelect(int scrollToStageNumber);            // nothing for a day that is locked
    void OnLockedTimerSkipButton();

private:
    bool IsOpen() const;
    void SkipLockedTimer();

    Ref<TextBadge> m_dayNumberBadge{this, "dayNumberBadge"};
    Ref<TextBadge> m_stateLockedByDay{this, "stateLockedByDay"}, m_stateLockedByTimer{this, "stateLockedByTimer"};
    Ref<PriceButton> m_skipLockedTimerBadge{this, "skipLockedTimer"};
    Ref<Image> m_dayCover{this, "dayCover"};
    Ref<Text> m_stagesWon{this, "stagesWon"};
    Ref<SceneObject> m_openButton{this, "openDay"};
    TimedEventPtr m_timedEvent;
    const TimedEventDay* m_day = nullptr;
};

// A screen with the cards of all days.
class UITimedEventDaysContext : public UITimedEventInfoContext, public ICampaignViewProvider
{
public:
    void UpdateState() override;
    void Fill() override;

protected:
    void OnActivate() override;
    UITimedEventDayTemplate* FindCard(int dayNumber) const;

    Ref<UICampaignChaptersView> m_view{this, "view"};

private:
    std::vector<Ref<UITimedEventDayTemplate>> m_cards;
};

class UITimedEventContext : public UITimedEventDaysContext
{
public:
    void Open(int dayNumber, int stageNumber);         // closes what lies above the map; below 1: at no stage in particular
    void ContinueCampaign(bool openDayForce);          // to the current stage, unless its day is yet to be begun

    void Fill() override;
    bool TryGoBack() override;

private:
    void OnActivate() override;

    int m_scrolledToDay = -1;                          // an update of the event leaves the focus where it is
};

bool TryLeaveEventMap();                               // for the world map; false: the player is not on the event's map
