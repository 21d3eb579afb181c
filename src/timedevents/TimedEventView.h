#pragma once
// What the event's rules and states need of its screens.
#include "timedevents/TimedEvent.h"

class ContextOwner;
class TimedEventStageMetaWrapper;
struct TimedEventConversion;

struct TimedEventView
{
    // Notifications
    static void QueueEnterBanner(const TimedEventPtr& event);
    static void RemoveEnterBanners();
    static void QueueDayComplete(const TimedEventPtr& event, int dayNumber, const DropReward& reward);     // in place of one that waits
    static void RemoveDayNotices();                    // those that wait for the event's map: the event is over

    // In place of the world map's screens, where they are shown
    static void ShowEventMap(ContextOwner& screens, const TimedEventPtr& event);
    static void ShowEntry(ContextOwner& screens, const TimedEventPtr& event);

    static void ShowGarage(ContextOwner& screens, int carId);          // the car's parts, and the event's own screen over them
    static void ShowEnded(ContextOwner& screens, const TimedEventPtr& event, const DropReward& reward, const TimedEventConversion& money);
    static void ShowRacePreview(ContextOwner& screens, std::shared_ptr<TimedEventStageMetaWrapper> race);      // in place of the day
    static void ShowRaceResult(ContextOwner& screens);
    static void ContinueCampaign(ContextOwner& screens);               // the event's map goes on to the current stage
    static void ClearTimedEventUI(ContextOwner& screens);              // removes all screens of the event

    // Spare: screens/spare/TimedEventView.cpp
    static void Exit();                                // leaves the event's map
};
