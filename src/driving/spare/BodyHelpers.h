#pragma once
// Small components for anything that moves in fixed steps.
#include "engine/Object.h"

// Shows an object between its poses of the last two steps. It must come before whatever moves the object. A RigidBody needs
// none: it has `interpolate`.
class InterpolatedTransform : public Component
{
public:
    void ForgetPreviousTransforms();           // after a jump

    void OnEnable() override { ForgetPreviousTransforms(); }
    void FixedUpdate() override;
    void Update() override;

private:
    struct TransformData
    {
        Vector3 position;
        Quaternion rotation;
    };
    void KeepPoseOfStep();

    TransformData m_older, m_newer;
    double m_stepTime = 0;                     // seconds
    bool m_hasStepped = false;                 // the object stands where a step left it, and that pose is not kept yet
};

class RigidbodySleepOnAwake : public Component
{
public:
    void Start() override;
};
