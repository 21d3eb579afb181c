#pragma once
// How the world map tells of timed events: their card, the calendar behind it, and the poster that invites to a new one.
#include "garage/screens/CarWidgets.h"
#include "timedevents/screens/EventWidgets.h"

class UITimedEventActivityTemplate : public Component  // an event of the calendar
{
public:
    TimedEventIconType imageType = TimedEventIconType::Cover;

    void Link(const TimedEventActivity& activity, std::string_view title);     // one without an id changes nothing

private:
    Ref<TextBadge> m_titleBadge{this, "titleBadge"}, m_nameBadge{this, "nameBadge"};
    Ref<TextBadge> m_periodActivityBadge{this, "periodActivityBadge"};
    Ref<Image> m_image{this, "image"};
};

class UITimedEventCurrentPanel : public Component      // where the player stands in his event
{
public:
    void Link(const TimedEventWrapper& wrapper);

private:
    void OnDisable() override { m_clock.End(); }
    void FollowClock(Signal<int64_t>& clock, float secondsLeft, TextBadge& badge);

    Ref<Image> m_eventCoverImage{this, "eventCoverImage"};
    Ref<CarHardcodedImage> m_car{this, "eventCar"};
    Ref<Text> m_eventNameText{this, "eventNameText"};
    Ref<SceneObject> m_stateAvailable{this, "stateAvailable"}, m_stateWaiting{this, "stateWaiting"};
    Ref<SceneObject> m_stateStarted{this, "stateStarted"}, m_stateEnded{this, "stateEnded"};
    Ref<TextBadge> m_timeLeftWaitingBadge{this, "timeLeftWaitingBadge"}, m_timeLeftStartedBadge{this, "timeLeftStartedBadge"};
    Ref<TextBadge> m_periodActivityBadge{this, "periodActivityBadge"};
    Ref<TextBadge> m_ticketsBadge{this, "ticketsBadge"}, m_progressBadge{this, "progressBadge"};
    Subscription m_clock;
};

class UITimedEventButton : public Component            // style "eventMapCard"
{
public:
    void UpdateState();
    void OnEnterButton();

private:
    void OnEnable() override;
    void OnDisable() override { m_eventUpdated.End(); }
    void Update() override;

    Ref<UITimedEventCurrentPanel> m_currentPanel{this, "currentPanel"};
    Ref<UITimedEventActivityTemplate> m_activityPanel{this, "activityPanel"};
    Ref<TextBadge> m_lockedBadge{this, "lockedBadge"};
    Ref<SceneObject> m_note{this, "note"}, m_stateOffline{this, "stateOffline"};           // in the same place
    Subscription m_eventUpdated;
};

class UITimedEventActivityContext : public BaseContext // the last event, the present one and the next
{
public:
    void Link(const TimedEventWrapper& wrapper);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }

private:
    DESCRIBED;
    void OnCurrentButton();
    void OnBackButton() { Back(); }

    Ref<SceneObject> m_noEventsPanel{this, "noEventsPanel"}, m_takePart{this, "takePart"};
    Ref<UITimedEventActivityTemplate> m_currentCard{this, "currentCard"}, m_prevCard{this, "prevCard"}, m_nextCard{this, "nextCard"};
    bool m_hasEvent = false;
};

class UITimedEventEnterBannerContext : public BaseContext              // it closes when the event no longer waits
{
public:
    void Link(const TimedEventPtr& eventData);

    // In front of the map's top bar, like every window.
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }
    void OnTimeChanged(int64_t seconds);
    void Close() { owner->Hide(*this); }

    void OnEnterButton();
    void OnCancelButton() { Close(); }

    Ref<Image> m_coverImage{this, "coverImage"};
    Ref<CarHardcodedImage> m_car{this, "eventCar"};
    Ref<Text> m_nameText{this, "nameText"}, m_carNameText{this, "carNameText"}, m_timeLeftText{this, "timeLeftText"};
    Subscriptions m_subscriptions;
};
