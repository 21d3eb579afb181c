#pragma once
#include "core/DynamicModel.h"
#include "core/GlobalEventSystem.h"
#include "engine/Signal.h"

enum class TimeSpeedReason : int { PoliceChasing, PoliceBreakAway };
enum class TimeChangeReason : int { Checkpoint };

struct GameTimeChangedEvent { float amountSec; TimeChangeReason reason; };
struct GameTimeSpeedChangedEvent { float newTimeScale; TimeSpeedReason reason; };

// A countdown that can run faster or slower and be given time. Each race has one, but none starts it today: so it stands, and
// what it does lies in spare/.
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
