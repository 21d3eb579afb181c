/*
 * Moves a camera around a centre: turning by itself, following a finger or the right stick, or
 * going to a given view and holding it. Each frame Update takes the direction and elevation for
 * the current state from NextCoord, places the camera, and then lets WatchFingerAndStick choose
 * the state for the next frame. Timed states count m_partPassedOfStateTime from 0 to 1 in a task.
 * State changes go through SetState, which stops such tasks, so an old time-out cannot end a newer
 * state.
 */
#include "garage/workshop/CameraRotation.h"
#include "driving/input/InputUtils.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"

DESCRIBE(CameraRotation, FIELD(idleSecondsToFullCircle), FIELD(secondsToReturnToIdleFromFixedPosition),
         FIELD(secondsToReturnToIdleFromForcedRotation), FIELD(holdSecondsToFixPosition), FIELD(holdMovementToleranceDegrees),
         FIELD(horizontalSpeedSmoothingFactor01), FIELD(newForcedRotationSmoothFactor), FIELD(minElevationAngle),
         FIELD(maxElevationAngle), FIELD(rotationSensitivity), FIELD(rotationCenterUpOffset), FIELD(rotationOffset),
         FIELD(distanceFromCenterMin), FIELD(distanceFromCenterMax), FIELD(shouldCheckUi));
TEMPLATE_COMPONENT(CameraRotation);

static std::optional<Vector2> PushedRightStick()
{
    constexpr float deadZone = 0.2f;
    const Vector2 stick(Input::Value("<Gamepad>/rightStick/x"), Input::Value("<Gamepad>/rightStick/y"));
    // The length of both axes counts, so a push of 0.15 on each, about 0.21 together, is enough.
    return Length(stick) > deadZone ? std::optional(stick) : std::nullopt;
}

void CameraRotation::Awake()
{
    if (!Get<Camera>())
    {
        LogError("CameraRotation on the GO with no camera on it");
        return Destroy(*this);
    }
    const SceneObject* marker = FindObject("CarPositionMarker");
    // Without a marker the camera circles the point where it was placed itself.
    m_rotationCenter = marker ? marker->transform().position() : transform().position();
    const Vector3 way = GetRotationCenterWithOffset() - transform().position();
    // Read from the scene, so the movement starts from the placed position. A camera 3 above and 4
    // behind the centre gets direction 0 and an elevation of about 37 degrees.
    m_currentCoord = {std::atan2(way.x, way.z) * RadToDeg, std::atan2(-way.y, std::hypot(way.x, way.z)) * RadToDeg};
}

float CameraRotation::distanceFromCenter() const
{
    constexpr float fourByThree = 0.75f, sixteenByNine = 0.5625f;
    // 0 at 16:9 and 1 at 4:3. A 16:10 window has 0.625, which gives a third of the way from the
    // minimum to the maximum distance.
    const float squareness = (WindowSize().y / WindowSize().x - sixteenByNine) / (fourByThree - sixteenByNine);
    return distanceFromCenterMin + (distanceFromCenterMax - distanceFromCenterMin) * squareness;
}

void CameraRotation::SetDirectionAndElevation(float direction, float elevation)
{
    m_currentCoord = {direction, elevation};
    // The eye lies back from the centre against the line of sight. rotationOffset is added only to
    // the camera's own rotation, so it shifts the picture without moving the eye.
    const Vector3 eye = GetRotationCenterWithOffset() - Euler(elevation, direction, 0) * Forward * distanceFromCenter();
    transform().SetPose(eye, Euler(Vector3(elevation, direction, 0) + rotationOffset));
}

void CameraRotation::RotateToPosition(SphCoord targetCoord, float duration)
{
    m_target = targetCoord;
    // Idle turning lets the direction grow without limit. Brought into -180 to 180, 730 becomes
    // 10, and the camera does not unwind two full circles.
    m_start = {std::remainder(m_currentCoord.direction, 360.0f), m_currentCoord.elevation};
    SetStateWithTimeout(State::RotationToTargetPosition, duration, State::ForcedFixPosition);
}

void CameraRotation::SetState(State newState)
{
    // Done even if the state stays the same, so setting it again cancels its time-out.
    StopTasks();
    // The starting values below are taken only on entering a drag; repeating the state must not
    // move them while it runs.
    if (std::exchange(m_state, newState) == newState || newState != State::ForcedRotation)
        return;
    m_start = m_currentCoord;
    m_dragStart = Input::PointerPosition();
    m_drag = {};
}

void CameraRotation::SetStateWithTimeout(State newState, float timeout, State postNewState)
{
    // Without a positive time-out the state is skipped and the one after it starts at once.
    SetState(timeout > 0 ? newState : postNewState);
    if (timeout > 0)
        TransitionToStateAfter(timeout, postNewState);
}

Task CameraRotation::TransitionToStateAfter(float timeout, State newState)
{
    for (m_partPassedOfStateTime = 0; m_partPassedOfStateTime < 1; m_partPassedOfStateTime += Time::Delta() / timeout)
        co_await NextFrame();
    // The last frame drawn can fall short of part 1, so the target is set exactly here before the
    // state changes.
    if (m_state == State::RotationToTargetPosition)
        m_currentCoord = m_target;
    SetState(newState);
}

// It is placed also while it holds a view: the window may change, or the offset.
void CameraRotation::Update()
{
    // With no time passed the view is kept, because FollowDrag divides by the delta.
    const SphCoord next = Time::Delta() > 0 ? NextCoord(Time::Delta()) : m_currentCoord;
    SetDirectionAndElevation(next.direction, next.elevation);
    WatchFingerAndStick();
}

CameraRotation::SphCoord CameraRotation::NextCoord(float delta)
{
    // Twenty seconds for a circle make 18 degrees a second.
    const float idleSpeed = 360 / idleSecondsToFullCircle, part = m_partPassedOfStateTime;
    const auto turned = [&](float speed) { return SphCoord{m_currentCoord.direction + speed * delta, m_currentCoord.elevation}; };
    switch (m_state)
    {
    case State::Idle:                     return turned(idleSpeed);
    case State::ForcedRotation:           return FollowDrag(delta);
    // The small power makes most of the change come early: after 1% of the time the speed is
    // already 63% of the way from that of the drag to the idle one.
    case State::LerpFromForcedRotation:   return turned(Lerp(m_dragSpeed, idleSpeed, std::pow(part, 0.1f)));
    case State::RotationToTargetPosition: return {Lerp(m_start.direction, m_target.direction, part),
                                                  Lerp(m_start.elevation, m_target.elevation, part)};
    case State::ForcedFixPosition:        break;
    }
    return m_currentCoord;
}

CameraRotation::SphCoord CameraRotation::FollowDrag(float delta)
{
    const float elevationRange = rotationSensitivity * std::abs(maxElevationAngle - minElevationAngle);
    if (m_isDraggedByStick)
    {
        constexpr float sideways = 0.25f, upwards = 0.6f;              // screens a second, at full tilt
        const Vector2 stick = PushedRightStick().value_or(Vector2());
        m_drag.x += stick.x * sideways * delta;
        // Not added up as x is: the starting elevation follows the camera, so this is the step of
        // one frame.
        m_drag.y = stick.y * upwards * delta;
        m_start.elevation = m_currentCoord.elevation;                  // or a stick held at the limit would wind up
    }
    else
    {
        // Measured from where the drag began, as a share of the window, so the result does not
        // depend on its size in pixels.
        const Vector2 way = Input::PointerPosition() - m_dragStart;
        m_drag = {way.x / WindowSize().x, way.y / WindowSize().y};
    }
    // At a sensitivity of 1, a drag across the whole window asks for a full circle.
    const float wanted = m_start.direction + rotationSensitivity * m_drag.x * 360;
    const float direction = Lerp(m_currentCoord.direction, wanted, newForcedRotationSmoothFactor * delta);
    const float turn = direction - m_currentCoord.direction;
    // Smoothed over frames, because LerpFromForcedRotation starts from this speed when the finger
    // lets go.
    m_dragSpeed = Lerp(m_dragSpeed, turn / delta, horizontalSpeedSmoothingFactor01);
    // Any sideways turn above the tolerance starts the count again; a change of elevation does
    // not.
    m_dragHoldSeconds = std::abs(turn) <= holdMovementToleranceDegrees ? m_dragHoldSeconds + delta : 0;
    return {direction, std::clamp(m_start.elevation - elevationRange * m_drag.y, minElevationAngle, maxElevationAngle)};
}

void CameraRotation::WatchFingerAndStick()
{
    // A drag lasts as long as the finger or stick that began it. After a stick, or a finger that
    // held still long enough, the view stands for a while; any other release eases into idle
    // turning. Both end in Idle.
    if (m_state != State::ForcedRotation)
    {
        const bool isOnWidget = shouldCheckUi && InputUtils::IsTouch(FingerPhase::Began, true);
        const bool isTouched = InputUtils::IsTouch(FingerPhase::Began, false) && !isOnWidget;
        // A touch wins when both begin in the same frame.
        m_isDraggedByStick = !isTouched && PushedRightStick();
        // This interrupts any other state, a turn towards a target included, and stops its
        // time-out.
        if (isTouched || m_isDraggedByStick)
            SetState(State::ForcedRotation);
    }
    else if (m_isDraggedByStick ? PushedRightStick().has_value() : InputUtils::IsHasTouch())
        return;
    else if (m_isDraggedByStick || m_dragHoldSeconds >= holdSecondsToFixPosition)      // a stick cannot be let go at rest
        SetStateWithTimeout(State::ForcedFixPosition, secondsToReturnToIdleFromFixedPosition, State::Idle);
    else
        SetStateWithTimeout(State::LerpFromForcedRotation, secondsToReturnToIdleFromForcedRotation, State::Idle);
}
