#include "timedevents/TimedEventTime.h"
#include "core/Countdown.h"

void TimedEventTime::SetWaitingTimeLeft(int64_t seconds)
{
    m_waitingTimeLeft = float(seconds);
    m_eventTimeLeft = -1;
}

void TimedEventTime::SetEventTimeLeft(int64_t seconds)
{
    m_waitingTimeLeft = -1;
    m_eventTimeLeft = float(seconds);
}

void TimedEventTime::SetEnabled(bool isEnabled)
{
    m_timersEnabled = isEnabled;
    if (isEnabled)
        m_rareUpdate.Reset(-1);                        // a screen that has just opened hears its times at once
}

void TimedEventTime::Update(float deltaTime)
{
    if (!m_timersEnabled || !m_rareUpdate.IsReady(deltaTime))
        return;
    CountOneSecondDown(m_waitingTimeLeft, WaitingTimeLeftEvent, WaitingTimeIsUpEvent);
    CountOneSecondDown(m_eventTimeLeft, EventTimeLeftEvent, EventTimeIsUpEvent);
    CountOneSecondDown(m_ticketsTimeLeft, TicketsTimeLeftEvent, TicketsTimeIsUpEvent);
    CountOneSecondDown(m_secondRacesRecoveryTimeLeft, SecondRacesRecoveryTimeLeftEvent, StagesSecondRacesRecoveryTimeIsUpEvent);
}
