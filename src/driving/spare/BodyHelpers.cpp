/*
 * Smooths the sight of objects that move in fixed steps, and puts rigid bodies to sleep at their
 * start. Update shows a blend of the last two step poses, so the picture trails the simulation by
 * up to one step; FixedUpdate undoes the blend before the next step.
 */
#include "driving/spare/BodyHelpers.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"

DESCRIBE(InterpolatedTransform, BASE(Component));
TEMPLATE_COMPONENT(InterpolatedTransform);
DESCRIBE(RigidbodySleepOnAwake, BASE(Component));
TEMPLATE_COMPONENT(RigidbodySleepOnAwake);

void InterpolatedTransform::ForgetPreviousTransforms()
{
    // With both poses equal the blend stands still, so a jump is not drawn as a fast slide.
    m_older = m_newer = {transform().position(), transform().rotation()};
}

void InterpolatedTransform::KeepPoseOfStep()
{
    // The object is moved after FixedUpdate, so its new pose can only be read at the next call of
    // either update. Clearing the flag keeps a blended pose from being taken for a step's.
    if (std::exchange(m_hasStepped, false))
        m_older = std::exchange(m_newer, {transform().position(), transform().rotation()});
}

void InterpolatedTransform::FixedUpdate()
{
    KeepPoseOfStep();
    // Whatever moves the object next must start from its real pose, not from the blend last shown.
    transform().SetPose(m_newer.position, m_newer.rotation);
    m_stepTime = Time::Now();
    m_hasStepped = true;
}

void InterpolatedTransform::Update()
{
    KeepPoseOfStep();
    // Halfway through a step the share is 0.5, which shows the middle between the two poses.
    const float share = float(Time::Now() - m_stepTime) / Time::FixedStep;
    transform().SetPose(Lerp(m_older.position, m_newer.position, share), Slerp(m_older.rotation, m_newer.rotation, share));
}

void RigidbodySleepOnAwake::Start()
{
    if (RigidBody* body = Get<RigidBody>())
        body->Sleep();
}
