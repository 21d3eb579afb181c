#pragma once
// The other views of a race.
#include "render/BaseCamera.h"

// From the driver's head, which leans with the forces and looks where the car goes. The only view from inside.
class CockpitCamera : public BaseCamera
{
public:
    float height = 0.5f;                               // metres above the seat
    Vector3 eulerAngles;                               // of the head, degrees
    float velocityScale = 0.7f;
    Vector3 accelScale{1, 2.5f, 5};

    // Spare
    bool smoothen = false;
    float smoothSpeed = 0.5f;                          // 1/s

protected:
    void Follow(float delta) override;

private:
    void Lean(Vector3 acceleration, float delta);

    Vector3 m_headPosition, m_accelAccum, m_accelVelocity;
    bool m_isHeadPositionInited = false;
};

// Stands where the car has a place for it: on the bonnet or the bumper.
class StaticCamera : public BaseCamera
{
protected:
    void Follow(float) override { transform().SetPose(m_anchor->transform().position(), m_anchor->transform().rotation()); }
};

// From beside the road, always from the place nearest to the car, with a lens that reaches farther the farther it is.
class FollowCamera : public BaseCamera
{
public:
    float trackingPointUpdateRate = 0.5f;              // seconds
    float changeTrackingPointThreshold = 2;            // metres that another place must be nearer
    std::string trackingCameraPointTag;                // they come and go with the road, so it keeps looking for them

    void SetTrackPoints(std::vector<SceneObject*> points);
    void OnEnable() override;

protected:
    void Follow(float delta) override;

private:
    void UpdateTrackingPoint();
    void SetLens(float distance, float delta);

    std::vector<Ref<SceneObject>> m_trackingCameraPoints;
    Ref<SceneObject> m_point;                          // where it stands
    double m_nextLook = 0;
    float m_near = 0.3f, m_view = 50, m_nearVelocity = 0, m_viewVelocity = 0;
};
