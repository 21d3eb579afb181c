#pragma once
// A countdown that can be won or lost, and start lights.
#include "core/DynamicModel.h"
#include "core/GlobalEventSystem.h"
#include "engine/Signal.h"
#include "engine/Task.h"

enum class TimeSpeedReason : int { PoliceChasing, PoliceBreakAway };
enum class TimeChangeReason : int { Checkpoint };

struct GameTimeChangedEvent { float amountSec; TimeChangeReason reason; };
struct GameTimeSpeedChangedEvent { float newTimeScale; TimeSpeedReason reason; };

// A countdown that can run faster or slower and be given time: a model for DynamicModelManager::AddRaceModel.
// It stands until it is started.
class RaceTimer : public DynamicModel
{
public:
    Signal<RaceTimer&> timerUpdatedEvent;              // the countdown shows other tenths of a second
    float currentCountdownTime = 0;                    // seconds left
    bool isCountdownEnabled = false;
    float realRaceTimeSpent = 0;                       // seconds, whatever the rate

    void StartCountdown() { Start(true); }
    void StartInifinityTime() { Start(false); }        // only counts what is spent
    void PauseCountdown() { m_isCounting = false; }
    float timeK() const { return m_timeSpentK; }       // the rate of the countdown
    void SetTimeK(float timeK, TimeSpeedReason reason);
    void ChangeTimeInstant(float amountDelta, TimeChangeReason reason);

    void Update(float delta) override;

private:
    void Start(bool countsDown);

    bool m_isCounting = false;
    float m_timeSpentK = 1;
};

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
