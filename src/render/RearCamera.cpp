#include "render/RearCamera.h"
#include "core/FloatingOrigin.h"
#include "engine/Optimizations.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"

void RearCamera::SetEffectIsOn(bool on)
{
    m_effectIsOn = on;
    m_curDist = WantedDistance();
}

void RearCamera::OnEnable()
{
    BaseCamera::OnEnable();
    m_firstUpdate = true;
    m_curDist = WantedDistance();
}

void RearCamera::OnDisable()
{
    BaseCamera::OnDisable();
    if (m_camera)
        m_camera->transform().SetLocalPose({}, {});
}

void RearCamera::Follow(float delta)
{
    const Transform& focus = m_anchor->transform();
    const Vector3 velocity = m_target->velocity();
    const float speed = Length(velocity);
    constexpr float jump = 3;                                       // metres; a car that is put back on the road makes one
    const Vector3 place = focus.position() + FloatingOrigin::floatingOffset();
    m_firstUpdate |= Distance(place, m_oldPlace) > jump + 2 * speed * delta;
    m_oldPlace = place;
    if (m_firstUpdate)
    {
        m_oldVelocity = velocity;
        m_acceleration = m_push = m_pushVelocity = {};
        m_forward = focus.forward();
        inertia.Reset(velocity);
    }
    ModifyFocusPoint(focus, velocity, delta);
    const Vector3 offset = focusPointOffset + m_focusDelta + m_focusShift;
    const Vector3 focusPoint = focus.position() + focus.right() * offset.x + Up * offset.y + focus.forward() * offset.z;

    const float wanted = WantedDistance();
    const float acceleration = Dot(MeasureAcceleration(velocity, delta), focus.forward());
    const float pulled = std::clamp(wanted + acceleration * 0.08f * zoom, minDistance, maxDistance);
    m_curDist += (pulled - m_curDist) * std::min(2 * delta, 1.0f);
    const float wantedHeight = m_curDist > 0 ? std::clamp(height * wanted / m_curDist, minHeight, maxHeight) : height;
    m_curHeight += (wantedHeight - m_curHeight) * 0.9f;

    const Vector3 forward = WantedForward(focus, velocity);
    m_forward = m_firstUpdate ? forward : Slerp(LookRotation(m_forward), LookRotation(forward), alignSpeed * delta) * Forward;
    m_firstUpdate = false;

    const Vector3 up = Cross(m_forward, Normalize(Cross(Up, m_forward)));
    Vector3 position = focusPoint - m_forward * m_curDist + up * m_curHeight;
    if (detectCollision)
    {
        m_push = SmoothDamp(m_push, DetectCollision(focusPoint, position, speed), m_pushVelocity, 0.1f, delta);
        position += m_push;
    }
    transform().SetPose(position, LookRotation(focusPoint - position));
    if (effectIsOnLocal() && m_camera)
        inertia.Update(m_camera->transform(), velocity, m_target->angularVelocity(), delta);
}

Vector3 RearCamera::MeasureAcceleration(Vector3 velocity, float delta)
{
    if (delta > 0)
        m_acceleration += ((velocity - m_oldVelocity) / delta - m_acceleration) * std::min(20 * delta, 1.0f);
    m_oldVelocity = velocity;
    return m_acceleration;
}

Vector3 RearCamera::WantedForward(const Transform& focus, Vector3 velocity) const
{
    Vector3 level = focus.DirectionFromWorld(ClampLength(velocity, 10));
    level.y = 0;
    const float stiffness = effectIsOnLocal() ? rotationStiffness : 0.1f;
    Vector3 forward = focus.DirectionToWorld(level) * Length(velocity) * 0.01f + focus.forward() * stiffness;
    Optimizations::FastNormalizeSafe(forward);
    return Length(forward) > 0.5f ? forward : m_forward;           // backing up, the two may cancel out
}

Vector3 RearCamera::DetectCollision(Vector3 focus, Vector3 position, float speed) const
{
    const float radius = std::clamp(speed * 0.05f, 0.5f, 0.9f);
    const Vector3 back = Normalize(position - focus);
    const float reach = Distance(position, focus) - 2 * radius;
    if (reach <= 0)
        return {};
    const RayHit hit = CastSphere({focus + back * radius, back, reach, collisionLayers}, radius);
    const float inside = radius - Dot(position - hit.point, hit.normal);
    if (!hit.collider || inside <= 0)
        return {};
    const Vector3 pushed = position + Normalize(hit.normal) * inside;
    const Vector3 pivot{focus.x, position.y - 0.2f, focus.z};
    const float left = Distance(pushed, pivot);
    return left < minDistance ? pivot + (pushed - pivot) * (minDistance / (left + 0.001f)) - position : pushed - position;
}

void RearCamera::ModifyFocusPoint(const Transform& focus, Vector3 velocity, float delta)
{
    if (!effectIsOnLocal() || !canTwitch)
    {
        m_focusDelta = m_focusShift = {};
        return;
    }
    Twitch(focus, Length(velocity), delta);
    LookInto(focus, Length(velocity), delta);
}

void RearCamera::Twitch(const Transform& focus, float speed, float delta)
{
    Vector3 jump;
    if (startVel > 0 && speed > startVel && Time::Now() > m_nextTwitch)
    {
        const float share = startVel == endVel ? 1 : InverseLerp(startVel, endVel, speed);
        const float up = m_random.Next(1, 10) % 2 ? -1 : 1, right = m_random.Next(1, 10) % 2 ? -1 : 1;
        m_twitchTime = Lerp(lFreq_0, lFreq_1, share);
        m_nextTwitch = Time::Now() + m_twitchTime;
        const Vector3 direction = Normalize(focus.up() * (1 - lfXYRatio) * up + focus.right() * lfXYRatio * right);
        jump = direction * Lerp(lfAmplitude_0, lfAmplitude_1, share);
    }
    m_focusDelta = SmoothDamp(m_focusDelta, jump, m_focusDeltaVelocity, m_twitchTime, delta);
}

void RearCamera::LookInto(const Transform& focus, float speed, float delta)
{
    const auto level = [](Vector3 v) { return Normalize({v.x, 0, v.z}); };
    float turn = 0, side = 0;
    if (speed > startVel)
    {
        const float sine = Cross(level(focus.forward()), level(transform().forward())).y;
        turn = std::abs(sine) * Clamp01(speed * 0.036f);
        side = Sign(sine);
    }
    m_focusShift.x = Lerp(m_focusShift.x, side * turn * focusShiftAmpl.x, 2 * delta);
    m_focusShift.y = Lerp(m_focusShift.y, turn * focusShiftAmpl.y, 2 * delta);
    m_focusShift.z = SmoothDamp(m_focusShift.z, turn * focusShiftAmpl.z, m_focusShiftVelocity, 1, delta);
}

void RearCameraInertia::Reset(Vector3 velocity)
{
    m_oldVelocity = velocity;
    m_deviation = {};
}

void RearCameraInertia::Update(Transform& head, Vector3 velocity, Vector3 angularVelocity, float delta)
{
    const Vector3 change = glm::clamp(head.DirectionFromWorld(velocity - m_oldVelocity) * accelScale, accelMin, accelMax);
    m_oldVelocity = velocity;
    const Vector3 torque = Cross(change, head.DirectionFromWorld(Up));
    const Vector3 tilt = glm::clamp(Vector3(torque.x, torque.y, angularVelocity.z) * rotorScale, -rotorClamp, rotorClamp);
    const Vector3 angles = EulerAngles(head.localRotation());
    Vector3 turned;
    for (int i = 0; i < 3; ++i)
    {
        m_deviation[i] = Lerp(m_deviation[i], -change[i], motionInertiaSpeed[i] * delta);
        turned[i] = LerpAngle(angles[i], tilt[i], rotorInertiaSpeed[i] * delta);
    }
    head.SetLocalPose(m_deviation, Euler(turned));
}
