#pragma once
// The waits of the current event, in seconds. They run on the map and in the event, and each answer of the server sets them anew.
#include "core/Countdown.h"
#include "core/Waits.h"

class TimedEventTime
{
public:
    // Once a second while it runs, and once at its end.
    static inline Signal<int64_t> WaitingTimeLeftEvent, EventTimeLeftEvent, TicketsTimeLeftEvent, SecondRacesRecoveryTimeLeftEvent;
    static inline Signal<> WaitingTimeIsUpEvent, EventTimeIsUpEvent, TicketsTimeIsUpEvent, StagesSecondRacesRecoveryTimeIsUpEvent;

    float waitingTimeLeft() const { return m_waiting.secondsLeft(); }  // 0 or less: it does not run
    float eventTimeLeft() const { return m_event.secondsLeft(); }
    float ticketsTimeLeft() const { return m_tickets.secondsLeft(); }
    float secondRacesRecoveryTimeLeft() const { return m_secondRacesRecovery.secondsLeft(); }

    void SetWaitingTimeLeft(int64_t seconds);          // each of these two stops the other
    void SetEventTimeLeft(int64_t seconds);
    void SetTicketsTimeLeft(int64_t seconds) { m_tickets.Set(float(seconds)); }
    void SetEventSecondRacesRecoveryTimeLeft(int64_t seconds) { m_secondRacesRecovery.Set(float(seconds)); }

    void SetEnabled(bool isEnabled);
    void Update(float deltaTime);

private:
    bool m_timersEnabled = true;
    RareUpdate m_rareUpdate{RareUpdate::ONE_SECOND};
    Countdown m_waiting, m_event, m_tickets, m_secondRacesRecovery;
};
