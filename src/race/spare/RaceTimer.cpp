#include "race/spare/RaceTimer.h"
#include "engine/Random.h"
#include "engine/Time.h"

// The countdown of a race

void RaceTimer::Start(bool countsDown)
{
    m_isCounting = true;
    m_timeSpentK = 1;
    isCountdownEnabled = countsDown;
}

void RaceTimer::SetTimeK(float timeK, TimeSpeedReason reason)
{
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
    m_isCounting = currentCountdownTime > 0;
    if (int(currentCountdownTime * 10) != tenths)
        timerUpdatedEvent.Raise(*this);
}

// Start lights

RaceCountDown::RaceCountDown(int maxSteps, float stepTime, float randomStartRangeTime, float extraStopTime)
    : maxSteps(maxSteps), m_completeTime(float(maxSteps) * stepTime + Random::RangeFloat(0, randomStartRangeTime)),
      m_stopTime(m_completeTime + extraStopTime)
{
}

void RaceCountDown::Start()
{
    StopTasks();
    started = true;
    completed = false;
    step = 0;
    timer = 0;
    Count(*this, this);
}

void RaceCountDown::Stop()
{
    StopTasks();
    started = false;
}

Task RaceCountDown::Count(TaskOwner&, RaceCountDown* countDown)
{
    RaceCountDown& lights = *countDown;
    while (!lights.completed || lights.timer < lights.m_stopTime)
    {
        co_await NextFrame();
        lights.timer += Time::Delta();
        if (lights.completed)
            continue;
        if (lights.timer >= lights.m_completeTime)
        {
            lights.completed = true;
            lights.StepChangedEvent.Raise(lights.step = lights.maxSteps, lights.maxSteps);
            lights.CompleteEvent.Raise();
        }
        else if (lights.step < lights.maxSteps - 1 && lights.timer >= float(lights.step + 1))
            lights.StepChangedEvent.Raise(++lights.step, lights.maxSteps);
    }
    lights.StopEvent.Raise();
}
