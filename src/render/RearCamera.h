#pragma once
// The usual view of a race: from behind the car, looking where it goes rather than where it points. While effects are on
// it gives way when the car speeds up, shivers with the speed and looks into a drift.
#include "engine/Random.h"
#include "render/BaseCamera.h"

// Moves the camera's head against every change of velocity, as the neck of a passenger does.
struct RearCameraInertia
{
    Vector3 accelScale{1, 1, 1}, accelMin{-0.3f, -0.5f, -1}, accelMax{0.3f, 0.5f, 1};
    Vector3 rotorScale{1, 1, 1}, rotorClamp{3, 5, 1};              // degrees
    Vector3 motionInertiaSpeed{0.5f, 0.5f, 2}, rotorInertiaSpeed{3, 3, 3};   // 1/s

    void Reset(Vector3 velocity);
    void Update(Transform& head, Vector3 velocity, Vector3 angularVelocity, float delta);

private:
    Vector3 m_oldVelocity, m_deviation;
};

class RearCamera : public BaseCamera
{
public:
    float distance = 7, minDistance = 2, maxDistance = 12;         // metres behind the focus point
    float height = 1.5f, minHeight = 1.2f, maxHeight = 1.7f;       // above it
    float alignSpeed = 3;                                          // 1/s, towards where it wants to look
    float rotationStiffness = 0.1f;                                // weight of the car's nose against its velocity
    float zoom = 1;                                                // how far it falls behind when the car speeds up
    Vector3 focusPointOffset;                                      // right, up, forward
    bool detectCollision = false;
    uint32_t collisionLayers = 0;

    bool allowEffects = false;
    float distanceShift = -0.5f;                                   // with effects
    RearCameraInertia inertia;
    bool canTwitch = true;
    float startVel = 10, endVel = 60;                              // m/s: the twitch grows between them
    float lFreq_0 = 0.1f, lFreq_1 = 0.05f;                         // seconds between two
    float lfAmplitude_0 = 0.02f, lfAmplitude_1 = 0.05f;            // metres
    float lfXYRatio = 0;                                           // 0 up and down, 1 sideways
    Vector3 focusShiftAmpl{0, -0.1f, 3};                           // metres, in a full drift

    void SetEffectIsOn(bool on);
    bool effectIsOnLocal() const { return m_effectIsOn && allowEffects; }

    void OnEnable() override;
    void OnDisable() override;

protected:
    void Follow(float delta) override;

private:
    bool HasCarJumped(const Transform& focus, float speed, float delta);
    void StartAnew(const Transform& focus, Vector3 velocity);
    void ModifyFocusPoint(const Transform& focus, Vector3 velocity, float delta);
    void Twitch(const Transform& focus, float speed, float delta);
    void LookInto(const Transform& focus, float speed, float delta);
    float WantedDistance() const { return distance + (effectIsOnLocal() ? distanceShift : 0); }
    Vector3 MeasureAcceleration(Vector3 velocity, float delta);
    void FallBehind(float acceleration, float delta);              // m/s² along its nose
    Vector3 WantedForward(const Transform& focus, Vector3 velocity) const;
    Vector3 DetectCollision(Vector3 focus, Vector3 position, float speed) const;   // how far to push the camera

    bool m_effectIsOn = false, m_firstUpdate = true;
    Vector3 m_forward, m_oldPlace, m_oldNose, m_oldVelocity, m_acceleration;
    float m_curDist = 0, m_curHeight = 0;
    Vector3 m_push, m_pushVelocity;
    Vector3 m_focusDelta, m_focusDeltaVelocity, m_focusShift;
    float m_focusShiftVelocity = 0, m_twitchTime = 0.08f;
    double m_nextTwitch = 0;
    RandomSequence m_random{1};
};
