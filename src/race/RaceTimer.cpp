/*
 * Holds three separate clocks. The global RaceTimer is a countdown with a variable rate that tells
 * listeners about changes through events. RaceCountDown runs the start lights as a task, one check
 * per frame. Races::RaceTimer, a different class despite its name, takes time from each racer's
 * limit and ends the race for those who have run out.
 */
#include "race/RaceTimer.h"
#include "driving/RacerCar.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "race/RaceEvents.h"
#include "race/RaceManager.h"

// The countdown of a race

void RaceTimer::Start(bool countsDown)
{
    // Resets the rate but neither the seconds left nor the time spent. A countdown needs
    // currentCountdownTime set beforehand, or the first Update stops it at 0.
    m_isCounting = true;
    m_timeSpentK = 1;
    isCountdownEnabled = countsDown;
}

void RaceTimer::SetTimeK(float timeK, TimeSpeedReason reason)
{
    // The event is raised only when the rate really changes.
    if (std::exchange(m_timeSpentK, timeK) != timeK)
        GlobalEventSystem<GameTimeSpeedChangedEvent>::Raise({timeK, reason});
}

void RaceTimer::ChangeTimeInstant(float amountDelta, TimeChangeReason reason)
{
    // Nothing is clamped here; the next counting Update holds the value at 0 or above. Once the
    // countdown has run out, added time does not set it going again.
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
    // Listeners hear of it only when the shown tenth changes: from 5.04 to 5.02 both give 50 and
    // nothing is raised, but 4.98 gives 49.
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

// Ends a count still running, so two never advance the same timer, and resets the state before the
// new one reads it.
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
    // With three steps of one second, 0.2 drawn by chance and 1 extra, step 1 comes at 1 s, step 2
    // at 2 s, the last with CompleteEvent at 3.2 s, and StopEvent at 4.2 s. The loop goes on after
    // completion only to wait for that stop.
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

// Time limits

void Races::RaceTimer::Init(float timeLimit, float endRaceDelay)
{
    m_endRaceDelay = endRaceDelay;
    // Remembered apart, because the delay itself is counted down. With no delay, a limit of 0
    // means the racer has none.
    m_hasDelay = endRaceDelay > 0;
    m_isTimeOver = false;
    for (RacerCarRaceInfo& info : RaceGameCtx::instance->racers)
        if (!info.failed)
            info.timeLimit = timeLimit;
}

// Racers out of time are gathered anew each frame, and nobody is ended until the shared delay has
// run out too.
void Races::RaceTimer::Update(float delta)
{
    std::vector<Ref<RacerCar>> expired;
    bool isDelayRunning = false;
    for (RacerCarRaceInfo& info : RaceGameCtx::instance->racers)
    {
        if (info.failed || info.finished())
            continue;
        // Taken before the subtraction, so the delay starts one frame after a limit ends. With
        // 0.01 s left, a delta of 0.02 and a delay of 2, this frame only sets the limit to 0; the
        // next brings the delay to 1.98.
        const bool hadTime = info.timeLimit > 0;
        if (!hadTime && !m_hasDelay)
            continue;                                  // began without a limit
        if (hadTime)
            info.timeLimit = std::max(info.timeLimit - delta, 0.0f);
        if (info.timeLimit > 0)
            continue;
        m_isTimeOver = true;
        isDelayRunning |= !hadTime;
        expired.push_back(info.racerCar);
    }
    if (isDelayRunning)                                // once for all of them, or the last would get less
        m_endRaceDelay -= delta;
    if (m_endRaceDelay > 0)
        return;
    for (const Ref<RacerCar>& car : expired)           // all first: the player's end lets whoever still races finish
        RaceGameCtx::GetRaceInfo(*car)->failed = true;
    for (const Ref<RacerCar>& car : expired)
        m_manager.EndRaceForOneCar(*car);
}

float Races::RaceTimer::GetPlayerTimeLimit() const
{
    // A missing player gives 0, just as a limit that has run out does.
    const RacerCarRaceInfo* info = m_manager.GetPlayerCarRaceInfo();
    return info ? info->timeLimit : 0;
}
