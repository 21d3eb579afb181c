/*
 * Counts the time of a race and, if asked, a countdown whose rate can change. Start leaves the
 * time left as it is, so that must be set separately.
 */
#include "race/RaceTimer.h"

void RaceTimer::Start(bool countsDown)
{
    m_isCounting = true;
    m_timeSpentK = 1;
    isCountdownEnabled = countsDown;
}

void RaceTimer::SetTimeK(float timeK, TimeSpeedReason reason)
{
    // Setting the same rate again raises no event.
    if (std::exchange(m_timeSpentK, timeK) != timeK)
        GlobalEventSystem<GameTimeSpeedChangedEvent>::Raise({timeK, reason});
}

void RaceTimer::ChangeTimeInstant(float amountDelta, TimeChangeReason reason)
{
    currentCountdownTime += amountDelta;
    GlobalEventSystem<GameTimeChangedEvent>::Raise({amountDelta, reason});
}

void RaceTimer::Update(float delta)
{
    if (delta == 0 || !m_isCounting)
        return;
    realRaceTimeSpent += delta;
    if (!isCountdownEnabled)
        return;
    const int tenths = int(currentCountdownTime * 10);
    currentCountdownTime = std::max(currentCountdownTime - m_timeSpentK * delta, 0.0f);
    // At zero the time spent stops too, and time added later does not set the timer going again.
    m_isCounting = currentCountdownTime > 0;
    if (int(currentCountdownTime * 10) != tenths)
        timerUpdatedEvent.Raise(*this);
}
