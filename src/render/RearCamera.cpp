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
    m_firstUpdate |= HasCarJumped(focus, speed, delta);
    if (m_firstUpdate)
        StartAnew(focus, velocity);

    ModifyFocusPoint(focus, velocity, delta);
    const Vector3 offset = focusPointOffset + m_focusDelta + m_focusShift;
    const Vector3 focusPoint = focus.position() + focus.right() * offset.x + Up * offset.y + focus.forward() * offset.z;
    FallBehind(Dot(MeasureAcceleration(velocity, delta), focus.forward()), delta);
    const Vector3 forward = WantedForward(focus, velocity);
    m_forward = m_firstUpdate ? forward : Slerp(LookRotation(m_forward), LookRotation(forward), alignSpeed * delta) * Forward;
    m_firstUpdate = false;

    const Vector3 up = Cross(m_forward, Normalize(Cross(Up, m_forward)));
    Vector3 position = focusPoint - m_forward * m_curDist + up * m_curHeight;
    if (detectCollision)
    {
        constexpr float pushTime = 0.1f;                            // seconds
        m_push = SmoothDamp(m_push, DetectCollision(focusPoint, position, speed), m_pushVelocity, pushTime, delta);
        position += m_push;
    }
    transform().SetPose(position, LookRotation(focusPoint - position));
    if (effectIsOnLocal() && m_camera)
        inertia.Update(m_camera->transform(), velocity, m_target->angularVelocity(), delta);
}

// As one does that is put back on the road, a long way off or turned on the spot. The origin of the world may move under it meanwhile.
bool RearCamera::HasCarJumped(const Transform& focus, float speed, float delta)
{
    constexpr float jump = 3;                                       // metres beyond twice the way of a frame
    constexpr float turn = 30, fastestSpin = 720;                   // degrees; a second
    const Vector3 place = focus.position() + FloatingOrigin::floatingOffset();
    const Vector3 before = std::exchange(m_oldPlace, place);
    const Vector3 nose = focus.forward(), noseBefore = std::exchange(m_oldNose, nose);
    return Distance(place, before) > jump + 2 * speed * delta || Angle(nose, noseBefore) > turn + fastestSpin * delta;
}

void RearCamera::StartAnew(const Transform& focus, Vector3 velocity)
{
    m_oldVelocity = velocity;
    m_acceleration = m_push = m_pushVelocity = m_focusShift = {};
    m_focusShiftVelocity = 0;
    m_forward = focus.forward();
    inertia.Reset(velocity);
}

Vector3 RearCamera::MeasureAcceleration(Vector3 velocity, float delta)
{
    constexpr float smoothing = 20;                                 // 1/s
    if (delta > 0)
        m_acceleration += ((velocity - m_oldVelocity) / delta - m_acceleration) * std::min(smoothing * delta, 1.0f);
    m_oldVelocity = velocity;
    return m_acceleration;
}

// A car that speeds up gets away from the camera, one that brakes comes closer. From farther off it is seen from lower down.
void RearCamera::FallBehind(float acceleration, float delta)
{
    constexpr float lag = 0.08f;                                    // metres for each m/s²
    constexpr float distanceSpeed = 2;                              // 1/s
    constexpr float heightStep = 0.9f;                              // of what is left to the wanted height, each frame
    const float usual = WantedDistance();
    const float wanted = std::clamp(usual + acceleration * lag * zoom, minDistance, maxDistance);
    m_curDist += (wanted - m_curDist) * std::min(distanceSpeed * delta, 1.0f);
    const float wantedHeight = m_curDist > 0 ? std::clamp(height * usual / m_curDist, minHeight, maxHeight) : height;
    m_curHeight += (wantedHeight - m_curHeight) * heightStep;
}

// Between where the car goes and where its nose points: at rest only the nose counts, at speed almost only the way. Backwards
// the way counts only in a spin: who reverses, or is thrown back by a wall, goes on looking over his bonnet.
Vector3 RearCamera::WantedForward(const Transform& focus, Vector3 velocity) const
{
    constexpr float squareUpTo = 10;                                // m/s: so far the way's weight grows with the speed's square
    constexpr float weightOfWay = 0.01f;
    constexpr float plainStiffness = 0.1f;                          // without effects
    constexpr float fastestRebound = 6, slowestSpin = 15;           // m/s
    Vector3 way = focus.DirectionFromWorld(ClampLength(velocity, squareUpTo));
    way.y = 0;
    if (way.z < 0)
        way.z *= m_target->gear() < 0 ? 0 : InverseLerp(fastestRebound, slowestSpin, Length(velocity));
    const float stiffness = effectIsOnLocal() ? rotationStiffness : plainStiffness;
    Vector3 forward = focus.DirectionToWorld(way) * Length(velocity) * weightOfWay + focus.forward() * stiffness;
    Optimizations::FastNormalizeSafe(forward);
    return Length(forward) > 0.5f ? forward : m_forward;           // backing up, the two may cancel out
}

// Sends a ball from the focus point back to the camera. What it hits pushes the camera away, but not into the car.
Vector3 RearCamera::DetectCollision(Vector3 focus, Vector3 position, float speed) const
{
    const float radius = std::clamp(speed * 0.05f, 0.5f, 0.9f);    // metres: the faster, the more room
    const Vector3 back = Normalize(position - focus);
    const float reach = Distance(position, focus) - 2 * radius;
    if (reach <= 0)
        return {};
    const RayHit hit = CastSphere({focus + back * radius, back, reach, collisionLayers}, radius);
    const float inside = radius - Dot(position - hit.point, hit.normal);
    if (!hit.collider || inside <= 0)
        return {};
    const Vector3 pushed = position + Normalize(hit.normal) * inside;
    const Vector3 overCar{focus.x, position.y - 0.2f, focus.z};    // almost as high as the camera
    const float left = Distance(pushed, overCar);
    constexpr float neverZero = 0.001f;
    return left < minDistance ? overCar + (pushed - overCar) * (minDistance / (left + neverZero)) - position : pushed - position;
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
    Vector3 jump;                                                   // for one frame, and then it settles back
    if (startVel > 0 && speed > startVel && Time::Now() > m_nextTwitch)
    {
        const float share = startVel == endVel ? 1 : InverseLerp(startVel, endVel, speed);
        const auto anySign = [this] { return m_random.Next(1, 10) % 2 ? -1.0f : 1.0f; };
        const float up = anySign(), right = anySign();
        m_twitchTime = Lerp(lFreq_0, lFreq_1, share);
        m_nextTwitch = Time::Now() + m_twitchTime;
        const Vector3 direction = Normalize(focus.up() * (1 - lfXYRatio) * up + focus.right() * lfXYRatio * right);
        jump = direction * Lerp(lfAmplitude_0, lfAmplitude_1, share);
    }
    m_focusDelta = SmoothDamp(m_focusDelta, jump, m_focusDeltaVelocity, m_twitchTime, delta);
}

void RearCamera::LookInto(const Transform& focus, float speed, float delta)
{
    constexpr float shareOfSpeed = 0.036f;                          // whole from 100 km/h on
    constexpr float shiftSpeed = 2;                                 // 1/s, aside and up
    constexpr float forwardTime = 1;                                // seconds
    const auto level = [](Vector3 v) { return Normalize({v.x, 0, v.z}); };
    float drift = 0, side = 0;                                      // 0 to 1: how far the nose points out of the view
    if (speed > startVel)
    {
        const float sine = Cross(level(focus.forward()), level(transform().forward())).y;
        drift = std::abs(sine) * Clamp01(speed * shareOfSpeed);
        side = Sign(sine);
    }
    m_focusShift.x = Lerp(m_focusShift.x, side * drift * focusShiftAmpl.x, shiftSpeed * delta);
    m_focusShift.y = Lerp(m_focusShift.y, drift * focusShiftAmpl.y, shiftSpeed * delta);
    m_focusShift.z = SmoothDamp(m_focusShift.z, drift * focusShiftAmpl.z, m_focusShiftVelocity, forwardTime, delta);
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
