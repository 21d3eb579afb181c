/*
 * Places the camera for two views of a race. The cockpit view takes the tilt of the head from the
 * lean that the last call left, then sets the head back over the seat and lets Lean push it anew,
 * so leans never pile up. The trackside view looks for a nearer point at intervals, but stands on
 * its point and turns to the car in each call; the distance found there sets the lens.
 */
#include "render/CockpitCamera.h"
#include "engine/Scene.h"
#include "engine/Time.h"

void CockpitCamera::Follow(float delta)
{
    const Transform& car = m_target->transform();
    const Vector3 seat = m_anchor->transform().localPosition();
    if (!m_isHeadPositionInited)
        m_headPosition = seat;
    m_isHeadPositionInited = true;

    const Vector3 leaned = m_headPosition - seat + Up * height;
    const Vector3 headUp = Normalize({-leaned.x, leaned.y, leaned.z / 2});
    Vector3 going = car.DirectionFromWorld(m_target->velocity());
    going.z = std::max(going.z, 0.0f);
    // Both halves meet at speed 10: 5 pulls the gaze forward with 0.5, 10 with 1, and more adds
    // nothing.
    going = Dot(going, going) > 100 ? Normalize(going) : going * 0.1f;
    Vector3 looks = Forward + going * velocityScale;
    looks = Normalize(looks - headUp * Dot(looks, headUp));

    m_headPosition = seat + Up * height;
    Lean({m_target->sideAccel(), m_target->vertAccel(), m_target->longAccel()}, delta);
    transform().SetPose(car.PointToWorld(m_headPosition), car.rotation() * LookRotation(looks, headUp) * Euler(eulerAngles));
}

void CockpitCamera::Lean(Vector3 acceleration, float delta)
{
    if (delta <= 0)
        return;
    m_accelAccum = smoothen ? Lerp(m_accelAccum, acceleration, smoothSpeed * delta)
                            : SmoothDamp(m_accelAccum, acceleration, m_accelVelocity, 0.08f, delta);
    // With the default scale a sideways 10 moves the head 1 cm, and a forward 10 moves it 5 cm
    // back: 10 * 5 * -0.001.
    m_headPosition += m_accelAccum * accelScale * Vector3(0.001f, -0.001f, -0.001f);
}

void FollowCamera::OnEnable()
{
    BaseCamera::OnEnable();
    m_point = nullptr;
    m_nextLook = 0;
}

void FollowCamera::SetTrackPoints(std::vector<SceneObject*> points)
{
    std::ranges::sort(points, {}, &SceneObject::name);
    m_trackingCameraPoints.assign(points.begin(), points.end());
}

void FollowCamera::UpdateTrackingPoint()
{
    if (!trackingCameraPointTag.empty())
        SetTrackPoints(FindObjectsByTag(trackingCameraPointTag));
    const auto squareTo = [car = m_target->transform().position()](const Ref<SceneObject>& point)
    {
        const bool isThere = point && point->activeInHierarchy();
        return isThere ? Square(Distance(point->transform().position(), car)) : INFINITY;
    };
    const auto nearest = std::ranges::min_element(m_trackingCameraPoints, {}, squareTo);
    // A point that is gone or switched off counts as infinitely far, so any live one replaces it.
    // If none is live, infinity is not below infinity and m_point stays.
    if (nearest == m_trackingCameraPoints.end() || squareTo(*nearest) >= squareTo(m_point) - Square(changeTrackingPointThreshold))
        return;
    m_point = *nearest;
    m_near = 0.3f;
    m_view = 50;
}

void FollowCamera::Follow(float delta)
{
    if (Time::Now() >= m_nextLook)
    {
        UpdateTrackingPoint();
        m_nextLook = Time::Now() + trackingPointUpdateRate;
    }
    if (m_point)                                       // in every frame: shakes move the rig, and the world shifts under it
        transform().SetPosition(m_point->transform().position());
    const Vector3 toCar = m_anchor->transform().position() - transform().position();
    transform().SetRotation(LookRotation(toCar));
    SetLens(Length(toCar), delta);
}

void FollowCamera::SetLens(float distance, float delta)
{
    const bool isFar = distance > 10;
    // At 100 m this gives 3.4 degrees and a near plane at 6.1 m. The floor of 2 degrees keeps the
    // near plane within 10.3 m.
    const float view = isFar ? std::max(std::atan(6 / distance) * RadToDeg, 2.0f) : 50;
    const float near = isFar ? 20 / view + 0.3f : 0.3f;
    nearClipPlaneOverride = m_near = SmoothDamp(m_near, near, m_nearVelocity, 0.5f, delta);
    fieldOfViewOverride = m_view = SmoothDamp(m_view, view, m_viewVelocity, 0.5f, delta);
    OverrideCamera();
}
