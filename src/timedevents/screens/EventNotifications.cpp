/*
 * Decides when three notices of a timed event may show and what each then does. IsCanShowNow tests
 * the place: the invitation needs the world map, the other two need the event's own map or
 * screens. StartShow then acts: two of them push a screen and link it, while the third has the
 * open event map show a day.
 */
#include "timedevents/screens/EventNotifications.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/screens/EventCalendarScreens.h"
#include "timedevents/screens/EventRewardScreens.h"

static bool IsEventWaiting()
{
    const TimedEventPtr event = TimedEventManager::currentEventData();
    return event && event->IsState(TimedEventEventState::WAITING);
}

// The event's state is entered before its map is up, and may hand over to the first entry or the end instead.
static bool IsWithinEvent(const GameNotifyEvent::Place& place)
{
    const bool isOnItsScreen = dynamic_cast<UITimedEventInfoContext*>(place.topContext) != nullptr;
    return (place.state == GameNotifyEvent::State::TimedEvent && isOnItsScreen) || place.screen == GameNotifyEvent::Screen::TimedEventMap;
}

bool GameEvent_TimedEventEnterBanner::IsNeedAddToQueue(const Queue&, Queue&) const
{
    return IsEventWaiting();
}

bool GameEvent_TimedEventEnterBanner::IsCanShowNow(const Place& place)
{
    return m_delay.HasHeld(place.state == State::WorldMap && place.screen == Screen::WorldMap);
}

bool GameEvent_TimedEventEnterBanner::StartShow(ContextOwner& screens)
{
    // Tested a second time, because the event may have started or gone since the banner was
    // queued.
    if (!IsEventWaiting())
        return false;
    screens.Push<UITimedEventEnterBannerContext>().Link(TimedEventManager::currentEventData());
    return WatchTopScreen(screens);
}

bool GameEvent_TimedEventDayComplete::IsCanShowNow(const Place& place)
{
    return IsWithinEvent(place);
}

bool GameEvent_TimedEventDayComplete::StartShow(ContextOwner& screens)
{
    screens.Push<UITimedEventDayCompleteContext>().Link(m_eventData, m_dayNumber, m_reward);
    return WatchTopScreen(screens);
}

void GameEvent_TimedEventOpenDay::QueueAlone(int dayNumber, int stageNumber)
{
    // Cleared before the new one is added; in the other order the new one would be cleared as
    // well.
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_TimedEventOpenDay));
    GameNotifyManager::Add<GameEvent_TimedEventOpenDay>(dayNumber, stageNumber);
}

bool GameEvent_TimedEventOpenDay::IsCanShowNow(const Place& place)
{
    return IsWithinEvent(place);
}

bool GameEvent_TimedEventOpenDay::StartShow(ContextOwner& screens)
{
    // Nothing is pushed here: the map must already be among the screens. Without it no day opens,
    // and null is passed on as the target.
    UITimedEventContext* map = screens.Get<UITimedEventContext>();
    if (map)
        map->Open(m_dayNumber, m_stageNumber);
    return SetTargetView(map);
}
