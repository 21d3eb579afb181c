#pragma once
// Watches how far the player's car slides, and pays nitro for a drift: the longer, the more.
#include "driving/BaseCar.h"

float SlipAngle(const BaseCar::State& state);          // degrees between nose and course; 0 at a standstill
float SlidesFrom(float speedKPH);                      // the slip angle that makes a drift: 20 degrees when slow, 10 when fast

struct DriftData
{
    float totalPoints = 0, currentFramePoints = 0;     // nitro
    float currentFrameDriftTime = 0;                   // seconds
};

class DriftController : public Component
{
public:
    enum class DriftState { No, Drift, Change };       // Change: straight again, and may go on to the other side
    enum class DriftFailCause { HitCar, HitFence, Other };

    Signal<> DriftStartedEvent, Turn360CompletedEvent;
    Signal<const DriftData&> DriftProgressEvent;       // each frame that pays
    Signal<float, float> DriftCompletedEvent;          // nitro, seconds of sliding
    Signal<DriftFailCause> DriftFailedEvent;           // then nothing is completed

    float comboReadyTimeLimit = 2;                     // seconds on one side before a change of sides counts
    float driftNoDriftTimeLimit = 2;                   // seconds that a straightened drift waits for the other side
    float driftBeginPointsTimeLimit = 0;               // seconds before others see it as a drift
    float driftBeginVelocityLimit = 30;                // km/h

    bool isDrift() const { return m_drift; }

    void EnableDrift(float enableDelay);
    void DisableDrift(const Collision* collision);     // null: for another reason
    void DriftFail(const Collision* collision);

    void Watch(float delta);                           // one frame; Update does it

    void Awake() override;
    void OnEnable() override;
    void Update() override;
    void OnCollisionEnter(const Collision& collision) override;
    void OnCollisionExit(const Collision& collision) override;

    // Spare
    bool isFastDrift() const { return m_drift && m_car->curSpeedKPH() > 120; }
    bool isCombo() const { return m_combo; }           // changed sides in this frame
    int numCombo() const { return m_numCombo; }
    float driftAngle() const { return m_driftAng; }    // degrees, without sign
    float driftTime() const { return m_driftTime; }    // seconds
    float driftTimeSide() const { return m_driftTimeSide; }      // without the changes
    float currentReward() const { return m_driftNitroReward; }
    float currentFrameNitroBonus = 0;                  // all rewards since the last reset
    void ResetCurrentTickReward() { currentFrameNitroBonus = 0; }

private:
    void Begin();
    void End();
    void Slide(float delta, float slip, bool isForward);
    void WaitForOtherSide(float delta, float slip, bool isForward);
    void UpdateDriftReward();
    float Heading() const;                             // degrees
    void Forget();

    Ref<BaseCar> m_car;
    DriftState m_driftState = DriftState::No;
    bool m_drift = false, m_combo = false;
    float m_driftAng = 0;
    float m_noDriftTime = 0, m_driftTime = 0, m_driftTimeSide = 0;
    float m_driftTimeSidePrev = 0;                     // of that, already paid
    float m_driftNitroReward = 0;
    float m_prevSign = 0;                              // the side it slid to last: -1 or 1
    int m_numCombo = 0;
    float m_prevHeading = 0, m_oneSideDriftAngleDeg = 0;
    bool m_stopped = false;                            // skips the next frame
    bool m_driftEnabled = true;
    float m_enableDelay = -1;                          // seconds, -1: none
};
