#pragma once
#include "engine/Signal.h"
#include "engine/Task.h"

// A start by lights: one more each second, and the last after a wait that nobody can learn.
class RaceCountDown : TaskOwner
{
public:
    Signal<int, int> StepChangedEvent;                 // step, maxSteps
    Signal<> CompleteEvent;                            // go
    Signal<> StopEvent;                                // the lights may leave
    const int maxSteps;
    int step = 0;
    bool started = false, completed = false;
    float timer = 0;                                   // seconds since Start

    RaceCountDown(int maxSteps, float stepTime, float randomStartRangeTime, float extraStopTime);  // seconds

    void Start();                                      // from the beginning
    void Stop();
    float timeToComplete() const { return timer - m_completeTime; }    // negative until then

private:
    static Task Count(TaskOwner&, RaceCountDown* countDown);

    float m_completeTime, m_stopTime;
};
