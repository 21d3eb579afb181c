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
    m_headPosition += m_accelAccum * accelScale * Vector3(0.001f, -0.001f, -0.001f);
}

void FollowCamera::OnEnable()
{
    BaseCamera::OnEnable();
    m_curPntIndex = -1;
    m_nextLook = 0;
    if (m_trackingCameraPoints.empty() && !trackingCameraPointTag.empty())
        SetTrackPoints(FindObjectsByTag(trackingCameraPointTag));
}

void FollowCamera::SetTrackPoints(std::vector<SceneObject*> points)
{
    std::ranges::sort(points, {}, &SceneObject::name);
    m_trackingCameraPoints.assign(points.begin(), points.end());
}

void FollowCamera::UpdateTrackingPoint()
{
    const Vector3 car = m_target->transform().position();
    const auto squareTo = [&](int i)
    {
        const Vector3 way = m_trackingCameraPoints[size_t(i)]->transform().position() - car;
        return Dot(way, way);
    };
    float bound = m_curPntIndex < 0 ? INFINITY : squareTo(m_curPntIndex) - Square(changeTrackingPointThreshold);
    int nearest = -1;
    for (int i = 0; i < int(m_trackingCameraPoints.size()); ++i)
        if (const float square = squareTo(i); square < bound)
        {
            nearest = i;
            bound = square;
        }
    if (nearest < 0)
        return;
    m_curPntIndex = nearest;
    transform().SetPosition(m_trackingCameraPoints[size_t(nearest)]->transform().position());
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
    const Vector3 toCar = m_anchor->transform().position() - transform().position();
    transform().SetRotation(LookRotation(toCar));
    SetLens(Length(toCar), delta);
}

void FollowCamera::SetLens(float distance, float delta)
{
    const bool isFar = distance > 10;
    const float view = isFar ? std::max(std::atan(6 / distance) * RadToDeg, 2.0f) : 50;
    const float near = isFar ? 20 / view + 0.3f : 0.3f;
    nearClipPlaneOverride = m_near = SmoothDamp(m_near, near, m_nearVelocity, 0.5f, delta);
    fieldOfViewOverride = m_view = SmoothDamp(m_view, view, m_viewVelocity, 0.5f, delta);
    OverrideCamera();
}
