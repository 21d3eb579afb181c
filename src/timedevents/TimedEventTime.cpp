/*
 * Counts four waits down in one common beat of a second and raises their signals; a negative value
 * stops a wait.
 */
#include "timedevents/TimedEventTime.h"

void TimedEventTime::SetWaitingTimeLeft(int64_t seconds)
{
    m_waiting.Set(float(seconds));
    m_event.Set(-1);
}

void TimedEventTime::SetEventTimeLeft(int64_t seconds)
{
    m_waiting.Set(-1);
    m_event.Set(float(seconds));
}

void TimedEventTime::SetEnabled(bool isEnabled)
{
    m_timersEnabled = isEnabled;
    if (isEnabled)
        m_rareUpdate.Reset(-1);                        // a screen that has just opened hears its times at once
}

void TimedEventTime::Update(float deltaTime)
{
    // While disabled, the elapsed time is not passed on to m_rareUpdate, so the waits stand still
    // and do not catch up later.
    if (!m_timersEnabled || !m_rareUpdate.IsReady(deltaTime))
        return;
    m_waiting.CountOneSecondDown(WaitingTimeLeftEvent, WaitingTimeIsUpEvent);
    m_event.CountOneSecondDown(EventTimeLeftEvent, EventTimeIsUpEvent);
    m_tickets.CountOneSecondDown(TicketsTimeLeftEvent, TicketsTimeIsUpEvent);
    m_secondRacesRecovery.CountOneSecondDown(SecondRacesRecoveryTimeLeftEvent, StagesSecondRacesRecoveryTimeIsUpEvent);
}
