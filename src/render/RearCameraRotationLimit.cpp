/*
 * Keeps the rear view within a limited angle to the road's direction, however the car is turned,
 * and then keeps the camera clear of the roadside and the road's surface. LateUpdate measures the
 * view's yaw against the road, lets LimitedAngle decide on the allowed one and swings the camera
 * round the car to it. The two landscape steps follow in a fixed order, since the first moves the
 * camera and the second must test where it ends up. The limit, the last angle and a running change
 * of sides are carried from frame to frame.
 */
#include "render/RearCameraRotationLimit.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "engine/Optimizations.h"
#include "engine/Time.h"
#include "race/Race.h"
#include "render/CameraSwitch.h"
#include "render/RearCamera.h"

namespace
{
// Degrees, with 0 along +z and 90 along +x. Height plays no part.
float YawOf(Vector3 direction)
{
    return std::atan2(direction.x, direction.z) * RadToDeg;
}
}

void RearCameraRotationLimit::LateUpdate()
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    // A view that stands on the car turns with it: swung around, it would end in the body.
    const RearCamera* rear = dynamic_cast<const RearCamera*>(Get<CameraSwitch>()->currentCamera());
    if (!rear || !player || !player->isActiveAndEnabled() || CarUtils::IsControlledByAI(*player->baseCar))
        return;
    const BaseCar& car = *player->baseCar;
    const PositionOnTrack& road = *car.positionOnTrack;
    if (!road.valid)
        return;

    const float roadYaw = YawOf(road.basisFront);
    const float across = DeltaAngle(roadYaw, YawOf(transform().forward()));
    const float limited = LimitedAngle(across, car.car->gear() < 0);
    // Compared as directions, because LimitedAngle may answer beyond 180: 190 for a view at -170
    // is the same direction, and nothing has to move.
    if (std::abs(DeltaAngle(across, limited)) > 0.01f)
    {
        const Vector3 toCamera = transform().position() - car.state.position;
        const Vector3 back = Euler(0, roadYaw + limited + 180, 0) * Forward * Length(toCamera);
        const Vector3 looks = EulerAngles(transform().rotation());
        // Only the yaw changes: the camera keeps its height above the car, its pitch and its roll.
        transform().SetPose(car.state.position + Vector3(back.x, toCamera.y, back.z), Euler(looks.x, roadYaw + limited, looks.z));
    }
    // Kept even when nothing moved, as the next frame needs to know on which side the view was.
    m_prevAngle = limited;

    const Camera* camera = object().GetInChildren<Camera>();
    if (!landscapeTestEnabled || !camera)
        return;
    PullOverRoad(road, car.state.position, *camera, rear->distance);
    LiftOutOfRoad(road, *camera);
}

float RearCameraRotationLimit::LimitedAngle(float across, bool isReversing)
{
    constexpr float hold = 45;                         // degrees beyond straight back before the view changes sides
    constexpr float noLimit = 180 + hold;
    // The limit opens to 225 in reverse and closes again afterwards, each in rotateAroundTime, so
    // the view does not snap. As the angle is never carried past 225, that holds nothing back.
    const float change = (noLimit - angle) / rotateAroundTime * Time::Delta();
    m_limit = std::max(angle, MoveTowards(m_limit, isReversing ? noLimit : angle, change));
    // Near straight back the sign flips between 180 and -180. The angle is counted on from the old
    // side instead: after 170, a view at -170 becomes 190, and with a limit of 60 it stays at 60.
    // Only from -135 on does it count as the other side.
    if (across * (m_rotateAround ? m_turnTo : m_prevAngle) < 0 && std::abs(across) > 180 - hold)
        across += across < 0 ? 360 : -360;
    const float limited = std::clamp(across, -m_limit, m_limit);
    const bool jumped = limited != across && limited * m_prevAngle < 0;        // from one limit to the other
    // With that limit, a view that gets from 60 to -134 would jump to -60 in one frame. It is
    // swung across over rotateAroundTime instead.
    if (!m_rotateAround && jumped)
    {
        m_rotateAround = true;
        m_turnStart = Time::Now();
        m_turnFrom = m_prevAngle;
        m_turnTo = limited;
    }
    if (!m_rotateAround)
        return limited;
    const float done = float(Time::Now() - m_turnStart) / rotateAroundTime;
    const float turned = SmoothStep(m_turnFrom, m_turnTo, done);
    // The swing ends early once it meets the angle that the rear camera has by itself, which then
    // takes over without a jump.
    const bool caughtUp = m_turnTo >= 0 ? across <= turned : across >= turned;                     // by the rear camera itself
    m_rotateAround = done < 1 && !caughtUp;
    return m_rotateAround ? turned : limited;
}

void RearCameraRotationLimit::PullOverRoad(const PositionOnTrack& road, Vector3 car, const Camera& camera, float rearDistance)
{
    const Vector3 forward = transform().forward();
    if (!road.trackItem || std::abs(Dot(road.basisRight, forward)) <= 30 * DegToRad)
        return;
    // Upright planes along both edges of the road, moved outwards by roadsideOffset. The distances
    // to them are measured along the view.
    const Vector3 edge = road.basisRight * (road.trackItem->GetRoadWidth() / 2 + roadsideOffset);
    float right = 0, left = 0;
    Optimizations::FastRaycast(road.basisRight, road.basisOrigin + edge, transform().position(), forward, right);
    Optimizations::FastRaycast(road.basisRight, road.basisOrigin - edge, transform().position(), forward, left);
    // Only from beside the road to a car that is on it, and the less the nearer the car is to the edge: a car that has left
    // the road keeps its camera.
    const float ahead = std::min(right, left), pull = std::min(ahead - camera.nearPlane, rearDistance - ahead);
    // With a rear distance of 7 and a near plane of 0.3, an edge 2 ahead gives min(1.7, 5) = 1.7,
    // and one 6 ahead gives min(5.7, 1) = 1. An edge behind the camera gives less than 0, so
    // nothing is done.
    if (pull <= 0)
        return;
    // Straight towards the car, and round it: so it keeps its place in the picture.
    const Quaternion pitch = AngleAxis(positionFixAngleDeg * Clamp01(2 * pull / rearDistance), transform().right());
    // The pull is largest midway, at (7 - 0.3) / 2 = 3.35, so the camera never comes closer than
    // about half its way to the car.
    const Vector3 toCamera = (transform().position() - car) * (1 - pull / rearDistance);
    transform().SetPose(car + pitch * toCamera, pitch * transform().rotation());
}

void RearCameraRotationLimit::LiftOutOfRoad(const PositionOnTrack& road, const Camera& camera)
{
    const float aside = std::abs(Dot(road.basisRight, transform().position() - road.basisOrigin));
    if (road.trackItem && aside > road.trackItem->GetRoadWidth() / 2 + roadsideOffset)             // a banked road would lift it sky-high
        return;
    const float halfHeight = camera.nearPlane * std::tan(camera.fieldOfView / 2 * DegToRad);
    // The middle of the near plane's lower edge, the part of the picture that would cut into the
    // road first.
    const Vector3 bottom = transform().position() + transform().forward() * camera.nearPlane - transform().up() * halfHeight;
    const Vector3 side = transform().right() * halfHeight * camera.Aspect();
    // How deep the lower of the two bottom corners lies under the road's plane. The absolute value
    // picks that corner whichever way the camera leans, and lifting by this depth puts it exactly
    // on the plane.
    const float depth = Dot(road.basisNormal, road.basisOrigin - bottom) + std::abs(Dot(road.basisNormal, side));
    if (depth > 0)
        transform().SetPosition(transform().position() + road.basisNormal * depth);
}
