#include "driving/ai/CarAutoPilot.h"
#include "core/Layers.h"
#include "data/tuning/GlobalParams.h"
#include "driving/BaseCar.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "engine/physics/Physics.h"
#include "race/Race.h"

static const GlobalParams::TrafficSpawnParams& Tuning()
{
    return GlobalParams::instance().trafficSpawnParams;
}

CarAutoPilot::CarAutoPilot(BaseCar& car)
    : m_car(car), m_additionalDistanceToBarrier(Random::RangeFloat(Tuning().minDistToNextCar, Tuning().maxDistToNextCar)),
      m_targetOffset(Random::RangeFloat(-Tuning().oneLaneTrafficSpread, Tuning().oneLaneTrafficSpread))
{
    m_collisionEnter = car.CollisionEnterEvent.Subscribe([this](const Collision& collision) { OnCollision(collision); });
}

void CarAutoPilot::SetEnabled(bool enabled)
{
    if (m_enabled == enabled)
        return;
    m_enabled = enabled;
    Reset();
}

void CarAutoPilot::Reset()
{
    m_updateTargetSampleCache.Reset();
    m_isLostControl = m_wasHit = false;
    FeelVerge(false);
    m_car.cachedRigidbody->SetTouchesFixed(!m_enabled);
    m_shockStateTimeOut = m_lostControlBlockedSteer = 0;
}

// To traffic the road is a plane. A car that was pushed off it must feel the ground that is drawn, or it would stand in a slope.
void CarAutoPilot::FeelVerge(bool isOnVerge)
{
    if (isOnVerge && !m_feelsVerge && m_car.car->GetRayTracer())
    {
        m_car.ResetToDefaultRayTracer();
        m_feelsVerge = true;
    }
    else if (!isOnVerge && std::exchange(m_feelsVerge, false))
        m_car.SetSimpleRayTracer();
}

void CarAutoPilot::Update(float step)
{
    if (!m_enabled)
        return;
    // Its springs keep it off the road and its lane off the rails: asking for each of sixty cars would be a quarter of a step.
    constexpr float wellInLane = 1.2f;                 // metres
    m_car.cachedRigidbody->SetTouchesFixed(m_wasHit || std::abs(m_car.positionOnTrack->laneEntry.acrossLane) > wellInLane);
    constexpr float besideLanes = 2.2f;                // metres from the middle of the nearest
    FeelVerge(std::abs(m_car.positionOnTrack->laneEntry.acrossLane) > besideLanes);

    float lookAhead = 0.5f;                            // seconds
    const bool isShocked = m_isLostControl && m_shockStateTimeOut > 0;
    if (isShocked)
    {
        m_shockStateTimeOut -= step;
        lookAhead = 0.01f;
    }
    const std::optional<Vector3> target = GetTargetPosition(m_car.state.speedMPS * lookAhead);
    if (!target)
        return NoPathEvent.Raise(m_car);

    float steer = -std::clamp(Dot(Normalize(*target - m_car.state.position), m_car.state.right), -1.0f, 1.0f);
    float brake = GetBrake();
    if (m_isLostControl && m_shockStateTimeOut <= 0)
    {
        brake = 1;
        if (m_lostControlBlockedSteer != 0)
            steer = m_lostControlBlockedSteer;
    }
    m_car.car->SetSteer(steer, false, step);
    m_car.car->SetBrake(brake);
    m_car.car->SetAccelerate(brake > 0.001f ? 0 : 1);
}

std::optional<Vector3> CarAutoPilot::GetTargetPosition(float ahead)
{
    const PositionOnTrack& place = *m_car.positionOnTrack;
    if (!place.valid)
        return {};
    const TrackLane* lane = place.laneEntry.lane;
    float along = place.laneEntry.alongLane + ahead;
    while (lane && along > lane->length())
    {
        along -= lane->length();
        lane = lane->next;
    }
    if (!lane)
        return {};
    Vector3 tangent;
    const Vector3 point = lane->spline->SamplePoint(along, m_updateTargetSampleCache, tangent);
    return point + Normalize(Cross(tangent, Up)) * m_targetOffset;
}

// Brakes

float CarAutoPilot::GetBrake() const
{
    return Clamp01(std::max({GetSpeedLimitBrake(), GetBarrierBrake(), GetPathBrake()}));
}

float CarAutoPilot::GetSpeedLimitBrake() const
{
    return targetSpeedMPS > 0 ? (m_car.state.speedMPS - targetSpeedMPS) * 0.1f : 0;
}

CarAutoPilot::Barrier CarAutoPilot::GetBarrier() const
{
    const LaneEntry& own = m_car.positionOnTrack->laneEntry;
    if (own.next)
        return {own.next->owner, own.next->alongLane - own.alongLane};
    const TrackLane* nextLane = own.lane ? own.lane->next.value : nullptr;
    if (nextLane && nextLane->firstEntry())
        return {nextLane->firstEntry()->owner, own.lane->length() - own.alongLane + nextLane->firstEntry()->alongLane};
    return {};
}

float CarAutoPilot::GetBarrierBrake() const
{
    const Barrier barrier = GetBarrier();
    if (!barrier.car)
        return 0;
    const BaseCar::State& own = m_car.state;
    const BaseCar::State& other = barrier.car->state;
    const float closing = Dot(own.front, own.velocity) + 0.5f * own.longAccel -
                          (0.5f * other.longAccel + std::max(Dot(own.front, other.velocity), 0.0f));
    const float gap = barrier.distance - 0.5f * closing - m_car.lengthFront() - barrier.car->lengthRear();
    return (m_additionalDistanceToBarrier + 0.5f * Square(std::max(closing, 0.0f)) - gap) * 0.1f;
}

float CarAutoPilot::GetPathBrake() const
{
    const PositionOnTrack& place = *m_car.positionOnTrack;
    const float speed = m_car.state.speedMPS;
    const bool isOffLine = std::abs(place.laneEntry.acrossLane + m_targetOffset) > settings.minLaneOffsetForLaneCorrection;
    if (!m_isLostControl && isOffLine && speed > CarUtils::KPH2MPS(settings.minSpeedForLaneCorrection))
        return 1;
    constexpr float slowestInBends = 5;                // m/s
    constexpr float sideAccel = 3.5f;                  // m/s², at which nobody spills his coffee
    const float bendSpeed = std::min(targetSpeedMPS, std::sqrt(sideAccel / std::max(std::abs(place.radiusInv), 1e-6f)));
    return (speed - std::max(bendSpeed, slowestInBends)) * 0.1f;
}

// Collisions

void CarAutoPilot::OnCollision(const Collision& collision)
{
    m_wasHit = true;
    m_car.cachedRigidbody->SetTouchesFixed(true);
    if (!m_enabled || m_isLostControl || collision.layer != LayerCars || !collision.object || !collision.object->Get<BaseCar>())
        return;
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    if (!player)
        return;
    const float aheadOfPlayer = m_car.positionOnTrack->distanceFromStart - player->baseCar->positionOnTrack->distanceFromStart;
    if (aheadOfPlayer <= settings.distToPlayerForCollisionHandle)
        LostControl(Length(collision.relativeVelocity));
}

void CarAutoPilot::LostControl(float relativeVelocity)
{
    m_isLostControl = true;
    if (relativeVelocity > settings.shockCollRelativeVelocity)
        m_shockStateTimeOut = settings.shockStateTime.GetRandom();
    if (Random::Value() < settings.collisionChanceToBlockSteering)
        m_lostControlBlockedSteer = Random::RangeFloat(-1, 1);
}
