#pragma once
// What stands between a car and the driving AI: tells the AI about the car, and turns its answers into pedals and steering.
#include "engine/Signal.h"
#include "rezoai/RezoAI.h"
#include "track/road/TrackSpline.h"
#include <optional>

class BaseCar;

int NextAgentUid();                                    // from 1, never used again

// Asks the driving AI to take a car somewhere.
class IExternalTargetInputProvider
{
public:
    virtual ~IExternalTargetInputProvider() = default;
    virtual bool HasTargetInput() = 0;
    virtual RezoAIApi::CarTargetInput GetTargetInput() = 0;
};

class RezoAICarAgent
{
public:
    explicit RezoAICarAgent(BaseCar& car);

    const int uid = NextAgentUid();
    std::optional<float> forceSteer, forceBrake, forceAccel;   // instead of what the AI wants
    float maxThrottle = 1;                             // 0 to 1
    bool lockToForward = false;                        // stays where it is across the road
    bool onlySteering = false;                         // the pedals belong to somebody else
    float extSpeedLimitMPS = 0;                        // 0: none

    bool enabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    RezoAIApi::CarType aiType() const { return m_aiType; }
    void SetAIType(RezoAIApi::CarType type);           // always begins anew
    void Reset();

    float skill() const { return m_skill; }            // 0 to 1: in traffic, and more so in bends
    void SetSkill(float skill);
    float maxSideVel() const { return m_maxSideVel; }  // m/s
    void SetExtBrake(float brake) { m_extBrake = Clamp01(brake); }

    // Lives as long as it is set here.
    void SetTargetInputProvider(IExternalTargetInputProvider* provider) { m_targetInputProvider = provider; }
    bool hasTargetInput() const { return m_targetInputProvider && m_targetInputProvider->HasTargetInput(); }
    RezoAIApi::CarTargetInput GetTargetInput() const;

    RezoAIApi::CarInput GetInput() const;
    void ApplyOutput(const RezoAIApi::CarOutput& output);

    // The driver's hands shake, weaker and weaker.
    void AddSteerNoise(float duration, float strength, float roughness);
    void UpdateSteerNoise(float delta);

private:
    bool FindTarget(const RezoAIApi::CarOutput& output, Vector3& target);
    float GetSteer(Vector3 target) const;
    void ApplyCheats(const RezoAIApi::CarOutput& output);

    BaseCar& m_car;
    IExternalTargetInputProvider* m_targetInputProvider = nullptr;
    RezoAIApi::CarType m_aiType = RezoAIApi::CarType::Traffic;
    bool m_enabled = false;
    float m_skill = 1;
    float m_maxSideAccel, m_maxSideVel, m_maxAccelFront, m_maxAccelBrake;
    float m_extBrake = 0;
    float m_throttle = 1;                              // of the driver, before maxThrottle
    TrackSpline::SampleCache m_targetSampleCache;

    struct SteerNoise
    {
        float value = 0;
        float left = 0;                                // seconds
        float strength = 0, decay = 0;                 // decay: of the strength, in a second
        float roughness = 0, x = 0;
    };
    SteerNoise m_steerNoise;

    double m_lastCollisionTime = -1e9;                 // with a car, seconds
    Subscription m_collisionEnter, m_collisionStay;
};
