/*
 * Runs the start lights as a task that goes on frame by frame. Start resets the state and launches
 * Count, which raises the steps, then go, then the end of the lights.
 */
#include "race/spare/RaceCountDown.h"
#include "engine/Random.h"
#include "engine/Time.h"

RaceCountDown::RaceCountDown(int maxSteps, float stepTime, float randomStartRangeTime, float extraStopTime)
    : maxSteps(maxSteps), m_completeTime(float(maxSteps) * stepTime + Random::RangeFloat(0, randomStartRangeTime)),
      m_stopTime(m_completeTime + extraStopTime)
{
}

void RaceCountDown::Start()
{
    // Ends a Count that still runs, or two would advance the same timer.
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
        // With maxSteps 3, stepTime 1 and a random wait of 1.4, the steps come at 1 and 2 s, the
        // last one together with go at 4.4 s.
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
