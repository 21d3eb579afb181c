#pragma once
// The garage's camera. It circles the car by itself and follows a drag; the right stick stands in for the finger.
// Let go in motion it coasts, let go at rest it holds the view for a while, and then it circles again.
#include "engine/Object.h"

class CameraRotation : public Component
{
public:
    enum class State { Idle, ForcedRotation, LerpFromForcedRotation, ForcedFixPosition, RotationToTargetPosition };

    struct SphCoord                                    // where the camera looks, in degrees
    {
        float direction = 0;                           // not wrapped
        float elevation = 0;                           // above 0: down on the car
    };

    float idleSecondsToFullCircle = 60;
    float secondsToReturnToIdleFromFixedPosition = 15;
    float secondsToReturnToIdleFromForcedRotation = 3;
    float holdSecondsToFixPosition = 0.1f;             // a drag that was still for so long holds the view
    float holdMovementToleranceDegrees = 1;            // a frame; less counts as still
    float horizontalSpeedSmoothingFactor01 = 0.7f;
    float newForcedRotationSmoothFactor = 10;          // how quickly the view follows the finger, 1/s
    float minElevationAngle = 4, maxElevationAngle = 70;
    float rotationSensitivity = 1.5f;                  // turns for a drag across the screen
    float rotationCenterUpOffset = 0;                  // metres
    Vector3 rotationOffset;                            // degrees by which it looks past the centre
    float distanceFromCenterMin = 7, distanceFromCenterMax = 10;       // metres, on a screen of 16:9 and of 4:3
    bool shouldCheckUi = false;                        // a drag that begins on a widget is not for the camera

    void RotateToPosition(SphCoord targetCoord, float duration);       // and holds that view until the next drag
    void Stop() { SetState(State::ForcedFixPosition); }
    void SetState(State newState);
    void SetStateWithTimeout(State newState, float timeout, State postNewState);
    void SetDirectionAndElevation(float direction, float elevation);

    State state() const { return m_state; }
    SphCoord GetCurrentDirectionAndElevation() const { return m_currentCoord; }
    Vector3 GetRotationCenterWithOffset() const { return m_rotationCenter + Up * rotationCenterUpOffset; }
    float distanceFromCenter() const;

    void Awake() override;
    void OnEnable() override { SetState(State::Idle); }
    void Update() override;

private:
    Task TransitionToStateAfter(float timeout, State newState);
    SphCoord NextCoord(float delta);
    SphCoord FollowDrag(float delta);
    void WatchFingerAndStick();

    State m_state = State::Idle;
    float m_partPassedOfStateTime = 0;
    Vector3 m_rotationCenter;
    SphCoord m_currentCoord;
    SphCoord m_start, m_target;                        // of a drag or a journey; of a journey

    bool m_isDraggedByStick = false;
    Vector2 m_dragStart;                               // pixels
    Vector2 m_drag;                                    // since it began, in widths and heights of the screen
    float m_dragSpeed = 0;                             // degrees a second
    float m_dragHoldSeconds = 0;
};
