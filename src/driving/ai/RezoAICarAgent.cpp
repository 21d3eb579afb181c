/*
 * Describes a car to the driving AI in road coordinates and turns the answer into steering,
 * throttle and brake. GetInput supplies the state and the limits that SetSkill derived;
 * ApplyOutput weighs the AI's wish against the road, the queue ahead and the forced values, then
 * finds a target point and steers at it. Steering noise is advanced separately by UpdateSteerNoise
 * and only added in GetSteer. ApplyOutput counts in fixed steps, so it belongs in the physics
 * step.
 */
#include "driving/BaseCar.h"
#include "core/Layers.h"
#include "driving/CarUtils.h"
#include "driving/RacerCar.h"
#include "driving/ai/QueueSpeed.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "race/Race.h"
#include "track/Track.h"

using RezoAIApi::CarType;

static constexpr float gravity = 9.81f;                // m/s²

// Who has no skill at all dares to use this share of his tyres' grip, and after braking takes so many seconds to full throttle.
static constexpr float clumsyGrip = 0.45f, slowestFoot = 2;

int NextAgentUid()
{
    static int last = 0;
    return ++last;
}

RezoAICarAgent::RezoAICarAgent(BaseCar& car) : m_car(car)
{
    // Fills the four limits, which have no initial values of their own.
    SetSkill(1);
    const auto remember = [this](const Collision& collision)
    {
        if (collision.layer == LayerCars)
            m_lastCollisionTime = Time::Now();
    };
    m_collisionEnter = car.CollisionEnterEvent.Subscribe(remember);
    // Lasting contact renews the time too, so the calm in ApplyCheats counts from the end of the
    // touch.
    m_collisionStay = car.CollisionStayEvent.Subscribe(remember);
}

void RezoAICarAgent::SetSkill(float skill)
{
    m_skill = Clamp01(skill);
    // Full skill gives 0.8 g sideways, 3.9 m/s of side speed, 0.5 g forward and 1.5 g braking; no
    // skill gives 0.5 g, 2.9 m/s, 0.3 g and 0.5 g.
    m_maxSideAccel = (0.3f * m_skill + 0.5f) * gravity;
    m_maxSideVel = (0.1f * m_skill + 0.3f) * gravity;
    m_maxAccelFront = (0.2f * m_skill + 0.3f) * gravity;
    m_maxAccelBrake = (m_skill + 0.5f) * gravity;
}

void RezoAICarAgent::SetEnabled(bool enabled)
{
    if (m_enabled == enabled)
        return;
    m_enabled = enabled;
    Reset();
}

void RezoAICarAgent::SetAIType(CarType type)
{
    m_aiType = type;
    Reset();
}

void RezoAICarAgent::Reset()
{
    m_targetSampleCache.Reset();
    m_steerNoise = {};
    if (m_aiType == CarType::Player)
        RezoAI_SetParamInt(int(RezoAIApi::ParamInt::PlayerAIOn), m_enabled);
}

// To the AI

RezoAIApi::CarTargetInput RezoAICarAgent::GetTargetInput() const
{
    return m_targetInputProvider ? m_targetInputProvider->GetTargetInput() : RezoAIApi::CarTargetInput();
}

RezoAIApi::CarInput RezoAICarAgent::GetInput() const
{
    const PositionOnTrack& place = *m_car.positionOnTrack;
    const BaseCar::State& state = m_car.state;
    // Accelerations are measured along the car's own axes, so they change sign for a car that
    // faces against the road.
    const float sense = place.isInOppositeWay() ? -1.0f : 1.0f;
    // A car that stands across the road takes more of its width.
    const float halfWidth = m_car.widthHalf() * std::abs(Dot(state.front, place.basisFront)) +
                            m_car.lengthHalf() * std::abs(Dot(place.basisFront, state.right));
    return {
        .posX = place.pos2dX,
        .posZ = place.pos2dZ,
        .halfWidth = halfWidth,
        .halfHeight = m_car.lengthHalf(),
        .speedZ = place.speed2dZ,
        .speedX = place.speed2dX,
        .accelZ = state.longAccel * sense,
        .accelX = state.sideAccel * sense,
        .type = m_aiType,
        .uid = uid,
        .maxAccelFront = m_maxAccelFront,
        .maxAccelBrake = m_maxAccelBrake,
        .maxSideVel = m_maxSideVel,
        .maxSideAccel = m_maxSideAccel,
        .rInv = place.radiusInv,
    };
}

// From the AI

void RezoAICarAgent::ApplyOutput(const RezoAIApi::CarOutput& output)
{
    if (!m_enabled)
        return;
    const float speed = m_car.state.speedMPS;
    // The share of grip runs from 0.45 without skill to 1 with full skill.
    float speedLimit = CarUtils::GetRoadSpeedLimit(m_car, Lerp(clumsyGrip, 1, m_skill));
    if (extSpeedLimitMPS > 0)
        speedLimit = std::min(speedLimit, extSpeedLimitMPS);
    const float queueSpeed = m_aiType != CarType::Cop ? GetQueueSpeed(m_car) : CarUtils::NoSpeedLimit;      // the police ram
    constexpr float room = 6;                          // m/s that a queue still allows: nobody rolls towards it from afar
    const bool races = m_car.cachedRivalCar || m_car.cachedPlayerCar;
    const bool keepsOn = (races && queueSpeed > speed + room) || (m_car.cachedRivalCar && m_car.cachedRivalCar->haste > 0.5f);
    // The AI's own wish brakes gently, 0.1 at most: -0.5 gives 0.075, -2 is cut to 0.1. Racers
    // ignore it while the queue leaves them room or their haste is high; the limits below still
    // hold.
    const float wantedBrake = output.accelZ < 0 && !keepsOn ? std::min(-0.15f * output.accelZ, 0.1f) : 0.0f;
    // Only a throttle forced to exactly 0 counts; an empty optional does not equal 0.
    const float hold = forceAccel == 0.0f && speed < 2 ? 1.0f : 0.0f;          // who rolls out does not roll back down a slope
    // The strongest demand wins, and terms below their limit are negative and drop out. Being 4
    // m/s too fast for the queue brakes fully, for the road only 0.4.
    const float brake = std::max({wantedBrake, m_extBrake, hold, (speed - speedLimit) * 0.1f, (speed - queueSpeed) * 0.25f});
    // At full skill the ramp would take no time; one step as the minimum avoids a division by
    // zero.
    const float timeToFull = std::max(slowestFoot * (1 - m_skill), Time::FixedStep);
    // Throttle goes already above 0.01 of brake, but the brake is pressed only from 0.05: at 0.3
    // m/s over the road limit (0.03) the car just coasts.
    m_throttle = brake > 0.01f ? 0 : std::min(m_throttle + Time::FixedStep / timeToFull, 1.0f);

    Vector3 target;
    if (!FindTarget(output, target))
        return;
    const float steer = GetSteer(target);
    ApplyCheats(output);

    constexpr float standsBelow = 0.1f;                // m/s
    // Steering follows the direction of travel, which means nothing at a standstill.
    const bool moves = speed >= standsBelow;
    Car& car = *m_car.car;
    car.SetSteer(forceSteer.value_or(moves ? steer : 0), moves, Time::FixedStep);
    if (onlySteering)
        return;
    car.SetBrake(forceBrake.value_or(brake < 0.05f ? 0 : std::min(brake, 1.0f)));
    car.SetAccelerate(forceAccel.value_or(std::min(m_throttle, maxThrottle)));
}

// In the world. False where there is no road.
bool RezoAICarAgent::FindTarget(const RezoAIApi::CarOutput& output, Vector3& target)
{
    const PositionOnTrack& place = *m_car.positionOnTrack;
    const IBaseTrack* track = CurrentTrack();
    // The AI answers relative to the car, so its own place on the road is added.
    const float along = place.pos2dZ + output.targetPosZ;
    const float across = place.pos2dX + (lockToForward ? 0 : output.targetPosX);
    const TrackItem* item = track ? BaseTrackExtensions::GetNearestTrackItem(*track, along) : nullptr;
    if (!item)
        return false;
    const RoadFrame road = item->GetBasisVectors(along - item->distanceFromStart, m_targetSampleCache);
    target = road.origin + road.right * across;
    return true;
}

// Steers by the sine of the angle between the direction of travel, turned on by 0.1 s of the
// present rotation, and the direction to the target. Looking ahead damps the swing past the
// target.
float RezoAICarAgent::GetSteer(Vector3 target) const
{
    constexpr float ahead = 0.1f;                      // seconds that the car goes on turning
    const auto flat = [](Vector3 v) { return Normalize({v.x, 0, v.z}); };
    const BaseCar::State& state = m_car.state;
    const Vector3 wanted = flat(target - state.position);
    const Vector3 heading = AngleAxis(state.angularVelocity.y * RadToDeg * ahead, Up) * flat(state.velocity);
    const float turn = heading.x * wanted.z - heading.z * wanted.x;
    // Grows evenly up to 30 km/h and then stays: 3.25 at 15 km/h, 6.5 from 30.
    const float gain = 6.5f * std::min(m_car.curSpeedKPH(), 30.0f) / 30;
    // Steer is a share of the full lock, so a car with a smaller lock needs a larger share for the
    // same wheel angle: a lock of 25 doubles it.
    const float lockGain = 50 / m_car.car->GetCarDesc().frontSuspension.frontLock;
    return std::clamp(turn * gain * lockGain + m_steerNoise.value, -1.0f, 1.0f);
}

// Above 50 km/h the car is pushed to the side speed that the AI wants: steering alone would change lanes too late.
void RezoAICarAgent::ApplyCheats(const RezoAIApi::CarOutput& output)
{
    constexpr double calmAfterCollision = 3;           // seconds
    // The push would work against a forced steer or a locked lane, and would cancel the sideways
    // knock of a collision.
    if (forceSteer || lockToForward || Time::Now() - m_lastCollisionTime < calmAfterCollision)
        return;
    const PositionOnTrack& place = *m_car.positionOnTrack;
    const float share = InverseLerp(50, 100, m_car.curSpeedKPH());
    // Each call closes part of the difference: at 75 km/h the share is 0.5, so 3.5 percent of it.
    if (share > 0.01f)
        m_car.cachedRigidbody->AddVelocity(place.basisRight * (share * (output.targetSpeedX - place.speed2dX) * 0.07f));
}

// Steering noise

void RezoAICarAgent::AddSteerNoise(float duration, float strength, float roughness)
{
    m_steerNoise = {};
    // A duration near 0 only clears the old noise, which also keeps the division sound. Strength
    // 0.4 over 2 s decays by 0.2 a second, so both run out together.
    if (duration > 1e-5f)
        m_steerNoise = {.left = duration, .strength = strength, .decay = strength / duration, .roughness = roughness};
}

void RezoAICarAgent::UpdateSteerNoise(float delta)
{
    SteerNoise& noise = m_steerNoise;
    if (noise.left <= 0)
    {
        // GetSteer keeps adding the last value, so it has to be cleared when the time is up.
        noise.value = 0;
        return;
    }
    noise.x += delta * noise.roughness;
    // Moves noise from 0 to 1 onto -1 to 1, so the shaking pulls to both sides.
    noise.value = (2 * SmoothNoise(noise.x, noise.x) - 1) * noise.strength;
    noise.left -= delta;
    noise.strength -= delta * noise.decay;
}
