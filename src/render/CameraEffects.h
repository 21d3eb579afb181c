#pragma once
// What happens to the view after a race camera has set it. They stand on the rig behind the cameras, in this order.
#include "engine/Object.h"

class BaseCamera;
class RacerCar;

// Moves the view by noise; how fast is in steps of the noise a second.
struct Shake
{
    float x = 0, y = 0;

    void Apply(Transform& view, float strength, float speed, float delta);
};

// Speed widens the view; burning nitro widens it more and makes it tremble.
class CameraNitroZoom : public Component
{
public:
    float speedZoom = 13;                              // degrees more at the higher of these speeds
    float speedZoomFrom = 50, speedZoomFull = 260;     // km/h

    void Awake() override;
    void LateUpdate() override;

private:
    void OnCameraActivated(BaseCamera& camera);
    void OnCameraTargetChanged();

    Ref<RacerCar> m_car;
    float m_zoomOutSmoothTime = 2, m_zoomInSmoothTime = 0.5f, m_maxZoom = 2, m_shakeStrength = 1;
    float m_initialFieldOfView = 60, m_curZoom = 0, m_zoomCurVel = 0;
    float m_speedZoom = 0, m_speedZoomVel = 0;
    Shake m_shake;
    Subscription m_activated, m_targetChanged;
};

// A collision shakes it, less with every frame.
class ShakeCamera : public Component
{
public:
    void Awake() override;
    void LateUpdate() override;

    // Spare
    void SetShake(float strength) { m_strength = strength; }

private:
    float m_strength = 0;
    Shake m_shake;
    Subscription m_hit;
};

// Leans with the device in the player's hands, if he likes that.
class TiltHorizon : public Component
{
public:
    float smooth = 0.1f;                               // seconds
    float linearity = 0.6f;

    void AddToIgnoreTiltParent(SceneObject& target);   // it rides on the rig, and stays level

    void LateUpdate() override;

private:
    Ref<SceneObject> m_noTilt;
    float m_currentTilt = 0, m_tiltVelocity = 0;
};
