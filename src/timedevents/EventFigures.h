/*
 * Packs an event's id, money and progress into the record that the analytics take.
 */
#pragma once
#include "services/Analytics.h"
#include "timedevents/TimedEvent.h"

inline TimedEventFigures FiguresOf(const TimedEvent& event)            // for the analytics
{
    return {event.id, event.resources.soft, event.resources.hard, event.currentDay, event.currentDayStage, event.currentProgress};
}
