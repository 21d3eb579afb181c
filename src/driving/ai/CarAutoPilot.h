#pragma once
// Drives traffic: along its lane, behind the car ahead. A hit near the player takes it out of control.
#include "engine/Signal.h"
#include "track/road/TrackSpline.h"
#include "track/traffic/TrafficData.h"
#include <optional>

class BaseCar;
struct Collision;

class CarAutoPilot
{
public:
    static inline AutoPilotSettings settings;          // of all traffic cars; a race takes them from its TrafficData

    explicit CarAutoPilot(BaseCar& car);

    Signal<BaseCar&> NoPathEvent;                      // its lane ends: somebody should take it off the road
    float targetSpeedMPS = -1;                         // -1: not set yet

    bool enabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    void Reset();
    void Update(float step);
    bool isLostControl() const { return m_isLostControl; }
    void LostControl(float relativeVelocity);          // m/s
    float GetBrake() const;

private:
    struct Barrier                                     // the car ahead in the lane
    {
        const BaseCar* car = nullptr;
        float distance = 0;                            // from origin to origin, metres
    };
    std::optional<Vector3> GetTargetPosition(float ahead);
    Barrier GetBarrier() const;
    float GetBarrierBrake() const;
    float GetSpeedLimitBrake() const;
    float GetPathBrake() const;
    void FeelVerge(bool isOnVerge);
    void OnCollision(const Collision& collision);

    BaseCar& m_car;
    bool m_enabled = false, m_isLostControl = false;
    bool m_wasHit = false;                             // by anybody, however far from the player
    bool m_feelsVerge = false;                         // its wheels have left the plane of the road for the real ground
    const float m_additionalDistanceToBarrier, m_targetOffset;     // metres
    float m_shockStateTimeOut = 0;                     // seconds
    float m_lostControlBlockedSteer = 0;               // 0: not blocked
    TrackSpline::SampleCache m_updateTargetSampleCache;
    Subscription m_collisionEnter;
};
