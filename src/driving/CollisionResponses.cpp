/*
 * Sorts contacts into ground, walls, rails and traffic, and lets a car react to them. One
 * component turns the relative speed into sparks and camera shake, one corrects the car's own spin
 * and climb after the physics has answered the hit, and one pushes the traffic car that was hit.
 * They share no state and meet only in the collision data and the car. Most reactions depend on
 * the layer, so an object on the wrong layer gets the wrong one or none.
 */
#include "driving/CollisionResponses.h"
#include "core/Layers.h"
#include "driving/CarUtils.h"
#include "driving/CopCar.h"
#include "driving/DrivingEvents.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Effects.h"

DESCRIBE(CarCollideEffects, FIELD(exclude), FIELD(minRelativeVelocity), FIELD(maxRelativeVelocity));
TEMPLATE_COMPONENT(CarCollideEffects);
DESCRIBE(CarCollisionStabilizer, FIELD(stablizeFactor), FIELD(mostYawFromCars));
TEMPLATE_COMPONENT(CarCollisionStabilizer);

bool IsGround(const Collision& hit)
{
    constexpr float steepest = 0.85f;                  // the normal's height at 32 degrees; what a car bumps on in driving stays below 22
    // One steep point is enough to make the whole contact a wall, even if the others lie flat. A
    // road contact without points counts as ground.
    return hit.layer == LayerRoad && std::ranges::none_of(hit.points, [](const ContactPoint& at) { return at.normal.y < steepest; });
}

bool IsCrash(const BaseCar& car, const Collision& hit)
{
    constexpr float speedLost = 2.5f;                  // m/s
    // Impulse divided by mass is the change of speed, so a car of 1200 kg crashes above 3000 N·s.
    return !IsGround(hit) && Length(hit.impulse) > speedLost * car.cachedRigidbody->mass;
}

// Sparks and shaking

bool CarCollideEffects::OnEnableHandler()
{
    SceneObject& sparks = NewObject("collision sparks", &object());
    m_sparks = sparks.Add<ParticleSystem>();
    m_sparks->materials = {std::make_shared<Material>("Glow", RenderQueue::Transparent)};
    // One system serves all contacts and is moved from point to point; sparks already flying must
    // not move along with it.
    m_sparks->worldSpace = true;
    m_sparks->playsAtOnce = false;
    // Nothing flows by itself: sparks come only from the Emit calls for each contact.
    m_sparks->rate = 0;
    m_sparks->lifetime = {0.2f, 0.6f};
    m_sparks->speed = {5, 11};
    m_sparks->size = {0.03f, 0.05f};
    m_sparks->gravity = 9.81f;
    m_sparks->stretch = 0.04f;
    m_sparks->color = {1, 0.72f, 0.3f};
    return true;
}

void CarCollideEffects::OnDisableHandler()
{
    if (m_sparks)
        Destroy(m_sparks->object());
}

float CarCollideEffects::GetGainFactor(const SceneObject& other) const
{
    // The first match wins, in the order in which the factors were set. Setting a second factor
    // for the same component therefore changes nothing.
    for (const GainFactor& factor : m_gainFactors)
        if (factor.applies(other))
            return factor.value;
    return 1;
}

void CarCollideEffects::OnContact(const Collision& collision, bool isHit)
{
    constexpr float triflingMass = 30;                 // kg
    constexpr float crashVelocityFactor = 0.08f, heavyCrashThreshold = 0.8f;
    // Things without a body, such as walls, are never trifling, whatever mass is reported.
    const bool isTrifling = collision.body && collision.mass < triflingMass;
    // The mask has one bit per layer: 8 excludes layer 3. Light things are shown when hit but not
    // while they are dragged along. Later code relies on there being an object and at least one
    // point.
    if (!isEnabled() || !collision.object || (exclude >> collision.layer & 1) || collision.points.empty() || (!isHit && isTrifling))
        return;
    const float gain = GetGainFactor(*collision.object);
    const float speed = gain * Length(collision.relativeVelocity);
    // Keeps the division below from zero, and lets a gain of 0 silence a kind of car completely.
    if (speed <= 0)
        return;
    const Vector3 direction = collision.relativeVelocity / speed;      // shorter with a gain, so that no such hit is a heavy crash
    // With the default limits and no gain, 19 m/s gives half the force: (19 - 8) / 22. Each
    // contact point emits its own sparks, so a broad contact shows more.
    if (speed > minRelativeVelocity)
        for (const ContactPoint& contact : collision.points)
            EmitSparks(contact.point, direction, Dot(direction, contact.normal), gain * InverseLerp(minRelativeVelocity, maxRelativeVelocity, speed));
    if (!isHit)
        return;
    // A glancing hit still counts 0.7, which stays below the heavy threshold at any speed.
    const float straight = std::clamp(std::abs(Dot(direction, collision.points[0].normal)), 0.7f, 1.0f);
    // The speed part is full from about 4.2 m/s. Head-on at 3 m/s gives 0.72 and a shake of about
    // 0.022; at 5 m/s it gives 1, is heavy and shakes with 0.06.
    const float crash = Clamp01(speed * crashVelocityFactor * 3) * straight;
    if (crash > 0.01f)
        GlobalEventSystem<CameraShakeCauseHappenedEvent>::Raise({.strength = crash * (crash > heavyCrashThreshold && !isTrifling ? 0.06f : 0.03f)});
}

void CarCollideEffects::EmitSparks(Vector3 point, Vector3 direction, float spherical, float force)
{
    m_sparks->object().transform().SetPose(point, LookRotation(direction));
    // A graze sprays a narrow jet of few sparks, a square hit a wide burst of many. With 0.5 for
    // both values it is 27.5 * 0.5, rounded to 14 sparks.
    m_sparks->spread = Lerp(20, 180, spherical);
    m_sparks->Emit(int(std::nearbyint(Lerp(5, 50, spherical) * force)));
}

// Along rails and other cars

void CarCollisionStabilizer::OnCollisionEnter(const Collision& collision)
{
    // The spin from before the hit, which OnCollisionStay pulls back to; it must be stored before
    // anything here corrects the body.
    m_lastAngleVelocity = Get<BaseCar>()->state.angularVelocity;
    LimitYaw(collision);
    StayLow(collision);
}

void CarCollisionStabilizer::OnCollisionStay(const Collision& collision)
{
    LimitYaw(collision);
    StayLow(collision);
    BaseCar& car = *Get<BaseCar>();
    // Only a rail that pushes against the car's front, and so slows it, is answered.
    if (stablizeFactor <= 0 || collision.layer != LayerRails || Dot(car.state.front, collision.impulse) >= 0)
        return;
    // At 0.8 a fifth of the new spin gets through: from 0 remembered and 1 rad/s now comes 0.2.
    // The result is the next step's reference, so the car can still turn slowly while it scrapes.
    m_lastAngleVelocity = Lerp(car.state.angularVelocity, m_lastAngleVelocity, stablizeFactor);
    car.cachedRigidbody->SetAngularVelocity(m_lastAngleVelocity);
    // The state is a copy of the body's spin, and the next call reads it; both have to agree.
    car.state.angularVelocity = m_lastAngleVelocity;
}

// Who runs into a hillside at speed is stopped by it, not thrown over it.
void CarCollisionStabilizer::StayLow(const Collision& collision)
{
    constexpr float mostRise = 2.5f;                   // m/s
    // Left over is the road layer's steep part, the hillsides.
    if (collision.layer != LayerRoad || IsGround(collision))
        return;
    RigidBody& body = *Get<BaseCar>()->cachedRigidbody;
    const Vector3 velocity = body.velocity();
    // Only the climb is cut, for instance from 6 to 2.5 m/s; the speed across the ground and any
    // fall stay.
    if (velocity.y > mostRise)
        body.SetVelocity({velocity.x, mostRise, velocity.z});
}

void CarCollisionStabilizer::LimitYaw(const Collision& collision)
{
    if (collision.layer != LayerTraffic || (collision.object && collision.object->GetInParents<CopCar>()))     // a ram may spin him
        return;
    const BaseCar& car = *Get<BaseCar>();
    const Vector3 up = car.state.up, spin = car.cachedRigidbody->angularVelocity();
    const float most = std::max(mostYawFromCars, std::abs(Dot(car.state.angularVelocity, up)));      // what it had before stays
    const float yaw = Dot(spin, up);
    // Removes just the excess around the car's up axis and keeps its direction: a yaw of -2 with a
    // limit of 0.5 becomes -0.5. Roll and pitch are untouched.
    if (std::abs(yaw) > most)
        car.cachedRigidbody->SetAngularVelocity(spin - up * (yaw - Sign(yaw) * most));
}

// Traffic

// Null for all that is none.
static BaseCar* TrafficCarIn(const Collision& collision)
{
    // A car returned from here comes with at least one contact point, so the callers may use the
    // first one unchecked.
    BaseCar* car = collision.object && collision.layer == LayerTraffic && !collision.points.empty() ? collision.object->Get<BaseCar>() : nullptr;
    return car && !car->object().Get<CopCar>() ? car : nullptr;
}

void PlayerCarCollisionHandler::OnCollisionEnter(const Collision& collision)
{
    const BaseCar* other = TrafficCarIn(collision);
    if (!other)
        return;
    const Vector3 hit = collision.points[0].point;
    // Without any wheel object the push starts at the hit itself.
    Vector3 center = hit;                              // the wheel nearest to the hit
    float nearest = std::numeric_limits<float>::max();
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
        if (const SceneObject* wheel = other->car->GetWheelObject(i))
            if (const float distance = Distance(wheel->transform().position(), hit); distance < nearest)
            {
                nearest = distance;
                center = wheel->transform().position();
            }
    // An impulse of 4000 N·s makes 12000 N, which over a step of 0.02 s is 240 N·s.
    const float force = 3 * Length(collision.impulse);             // N, for one step
    other->cachedRigidbody->AddExplosion(force * Time::FixedStep, center, 1, 0.5f);
}

// What has nearly stopped him slides aside while he pushes on. It is pushed a little towards the hit, so that its corner turns away too.
void PlayerCarCollisionHandler::OnCollisionStay(const Collision& collision)
{
    constexpr float fastest = 40, accel = 45;          // km/h, m/s²: far more than braked tyres hold
    constexpr float towardsHit = 0.2f;
    const BaseCar* other = TrafficCarIn(collision);
    const BaseCar& own = *Get<BaseCar>();
    if (!other || own.curSpeedKPH() > fastest || own.car->accelerate() < 0.5f)
        return;
    // The side is judged by where the other will be in one second. If it is 0.5 m to the left but
    // moves right at 2 m/s, it is pushed right, the way it is already going.
    const Vector3 aside = own.state.right * Sign(Dot(other->state.position + other->state.velocity - own.state.position, own.state.right));
    RigidBody& body = *other->cachedRigidbody;
    const Vector3 middle = body.WorldCenterOfMass(), hit = collision.points[0].point;
    // Multiplied by the mass, so that light and heavy cars gain the same speed, 0.9 m/s in a step
    // of 0.02 s. The point stays at the height of the centre of mass, which avoids tipping the car
    // over.
    body.AddImpulseAt(aside * accel * Time::FixedStep * body.mass, Lerp(middle, {hit.x, middle.y, hit.z}, towardsHit));
}
