#pragma once
// The waits of the current event, in seconds. They run on the map and in the event, and each answer of the server sets them anew.
#include "core/TimeController.h"
#include "engine/Signal.h"

class TimedEventTime
{
public:
    // Once a second while it runs, and once at its end.
    static inline Signal<int64_t> WaitingTimeLeftEvent, EventTimeLeftEvent, TicketsTimeLeftEvent, SecondRacesRecoveryTimeLeftEvent;
    static inline Signal<> WaitingTimeIsUpEvent, EventTimeIsUpEvent, TicketsTimeIsUpEvent, StagesSecondRacesRecoveryTimeIsUpEvent;

    float waitingTimeLeft() const { return m_waitingTimeLeft; }        // 0 or less: it does not run
    float eventTimeLeft() const { return m_eventTimeLeft; }
    float ticketsTimeLeft() const { return m_ticketsTimeLeft; }
    float secondRacesRecoveryTimeLeft() const { return m_secondRacesRecoveryTimeLeft; }

    void SetWaitingTimeLeft(int64_t seconds);          // each of these two stops the other
    void SetEventTimeLeft(int64_t seconds);
    void SetTicketsTimeLeft(int64_t seconds) { m_ticketsTimeLeft = float(seconds); }
    void SetEventSecondRacesRecoveryTimeLeft(int64_t seconds) { m_secondRacesRecoveryTimeLeft = float(seconds); }

    void SetEnabled(bool isEnabled);
    void Update(float deltaTime);

private:
    bool m_timersEnabled = true;
    RareUpdate m_rareUpdate{RareUpdate::ONE_SECOND};
    float m_waitingTimeLeft = -1, m_eventTimeLeft = -1, m_ticketsTimeLeft = -1, m_secondRacesRecoveryTimeLeft = -1;
};
