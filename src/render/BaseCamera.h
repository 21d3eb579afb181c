#pragma once
// The views of a race. All of them stand on one rig and move it; the engine's camera hangs below. One is on at a time.
#include "engine/render/Camera.h"
#include "vehicle/Car.h"

class BaseCamera : public Component
{
public:
    using ICameraProxy = Camera;                                   // what films for them

    float fieldOfViewOverride = 0, nearClipPlaneOverride = 0;      // while it is on; 0: the camera's own
    std::string anchorTag;                                         // the part of the car it goes by; empty: the car itself

    void SetCamera(ICameraProxy* camera);
    void SetTarget(Car* target);

    void OnEnable() override { OverrideCamera(); }
    void OnDisable() override { ResetCamera(); }
    void LateUpdate() override;

protected:
    virtual void Follow(float delta) = 0;                          // every frame, with a target
    void OverrideCamera();
    void ResetCamera();

    Ref<Camera> m_camera;
    Ref<Car> m_target;
    Ref<SceneObject> m_anchor;

private:
    float m_initialFieldOfView = 60, m_initialNearClipPlane = 0.01f;
};
