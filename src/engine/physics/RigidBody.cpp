/*
 * Carries the component's getters, pushes and moves over to its Bullet body, which is looked up
 * through the world on each call and not kept here. While there is no actor, getters fall back to
 * the component's fields, its transform or zero, and pushes do nothing. Velocities and impulses
 * wake the body, but only if they change something, so repeating the same call does not keep it
 * from sleeping.
 */
#include "engine/physics/World.h"
#include "engine/Time.h"

static btRigidBody* BulletOf(const RigidBody& body)   // null while it is disabled
{
    const PhysicsActor* actor = PhysicsWorld::Get().ActorOf(body);
    return actor ? actor->Body() : nullptr;
}

// Also null for an actor that is not pushed, which makes the setters and impulses below do nothing
// for it.
static btRigidBody* PushedBulletOf(const RigidBody& body)
{
    PhysicsActor* actor = PhysicsWorld::Get().ActorOf(body);
    return actor && actor->IsPushed() ? actor->Body() : nullptr;
}

void RigidBody::OnEnable()
{
    PhysicsWorld::Get().Add(*this);
}

void RigidBody::OnDisable()
{
    PhysicsWorld::Get().Remove(*this);
}

void RigidBody::SetCenterOfMass(Vector3 local)
{
    // An unset centre equals no vector, so even a first call with zero is stored and passed on.
    if (m_centerOfMass == local)
        return;
    m_centerOfMass = local;
    PhysicsWorld::Get().Change(*this);
}

void RigidBody::SetTouchesFixed(bool touches)
{
    if (std::exchange(m_touchesFixed, touches) != touches)
        PhysicsWorld::Get().Change(*this);
}

void RigidBody::SetInertia(Vector3 diagonal)
{
    m_inertia = diagonal;
}

Vector3 RigidBody::CenterOfMass() const
{
    const PhysicsActor* actor = PhysicsWorld::Get().ActorOf(*this);
    return actor ? actor->centerOfMass : m_centerOfMass.value_or(Vector3{});
}

Vector3 RigidBody::Inertia() const
{
    if (m_inertia)
        return *m_inertia;
    const PhysicsActor* actor = PhysicsWorld::Get().ActorOf(*this);
    // The actor keeps inertia for one kilogram: 0.5 at a mass of 4 gives 2. A change of mass
    // therefore shows at once.
    return actor ? actor->inertia * mass : Vector3{};
}

Vector3 RigidBody::WorldCenterOfMass() const
{
    return position() + rotation() * CenterOfMass();
}

Vector3 RigidBody::velocity() const
{
    const btRigidBody* bullet = BulletOf(*this);
    return bullet ? FromBullet(bullet->getLinearVelocity()) : Vector3{};
}

Vector3 RigidBody::angularVelocity() const
{
    const btRigidBody* bullet = BulletOf(*this);
    return bullet ? FromBullet(bullet->getAngularVelocity()) : Vector3{};
}

Vector3 RigidBody::VelocityAt(Vector3 worldPoint) const
{
    // Turning adds to the motion of the centre. At rest but spinning with (0, 2, 0), a point 3 m
    // along x moves with (0, 0, -6).
    return velocity() + Cross(angularVelocity(), worldPoint - WorldCenterOfMass());
}

void RigidBody::SetVelocity(Vector3 velocity)
{
    btRigidBody* bullet = PushedBulletOf(*this);
    if (!bullet || FromBullet(bullet->getLinearVelocity()) == velocity)   // a sleeping body may be told to stand still
        return;
    bullet->setLinearVelocity(ToBullet(velocity));
    bullet->activate();
}

void RigidBody::SetAngularVelocity(Vector3 velocity)
{
    btRigidBody* bullet = PushedBulletOf(*this);
    // Limited before the comparison, so asking again for more than the maximum does not wake the
    // body.
    velocity = ClampLength(velocity, maxAngularVelocity);
    if (!bullet || FromBullet(bullet->getAngularVelocity()) == velocity)
        return;
    bullet->setAngularVelocity(ToBullet(velocity));
    bullet->activate();
}

void RigidBody::AddImpulse(Vector3 impulse)
{
    btRigidBody* bullet = PushedBulletOf(*this);
    if (!bullet || impulse == Vector3{})
        return;
    bullet->applyCentralImpulse(ToBullet(impulse));
    bullet->activate();
}

// Split into a push at the centre and a turn about it. A push in line with the centre has no
// turning part.
void RigidBody::AddImpulseAt(Vector3 impulse, Vector3 worldPoint)
{
    AddImpulse(impulse);
    AddAngularImpulse(Cross(worldPoint - WorldCenterOfMass(), impulse));
}

void RigidBody::AddAngularImpulse(Vector3 impulse)
{
    btRigidBody* bullet = PushedBulletOf(*this);
    if (!bullet || impulse == Vector3{})
        return;
    bullet->applyTorqueImpulse(ToBullet(impulse));
    bullet->activate();
}

void RigidBody::AddVelocity(Vector3 change)
{
    SetVelocity(velocity() + change);
}

// Strength falls evenly with the distance to the nearest point of the body's box: an impulse of
// 100 with radius 10 gives 60 at 4 m.
void RigidBody::AddExplosion(float impulse, Vector3 center, float radius, float upwards)
{
    const btRigidBody* bullet = PushedBulletOf(*this);
    if (!bullet)
        return;
    btVector3 low, high;                                // the body's box, in its own axes
    bullet->getCollisionShape()->getAabb(btTransform::getIdentity(), low, high);
    // Clamping the centre to the box, in the body's axes, gives the nearest point. A centre inside
    // stays as it is, at distance 0.
    btVector3 nearest = bullet->getWorldTransform().invXform(ToBullet(center));
    nearest.setMax(low);
    nearest.setMin(high);
    const Vector3 point = FromBullet(bullet->getWorldTransform() * nearest);
    const float distance = Distance(point, center);
    if (distance >= radius)
        return;
    // Lowered for the direction alone. The distance above is still measured from the true centre.
    const Vector3 from = center - Up * upwards;
    Vector3 direction = Normalize(point - from);
    if (direction == Vector3{})                         // it went off inside
        direction = Normalize(WorldCenterOfMass() - from);
    // At the centre of mass there is no arm, so a body that stays level is shoved without being
    // turned.
    AddImpulseAt(direction * impulse * (1 - distance / radius), staysLevel ? WorldCenterOfMass() : point);
}

Vector3 RigidBody::position() const
{
    const PhysicsActor* actor = PhysicsWorld::Get().ActorOf(*this);
    return actor ? actor->now.position : transform().position();
}

Quaternion RigidBody::rotation() const
{
    const PhysicsActor* actor = PhysicsWorld::Get().ActorOf(*this);
    return actor ? actor->now.rotation : transform().rotation();
}

void RigidBody::MoveTo(Vector3 position, Quaternion rotation)
{
    if (PhysicsActor* actor = PhysicsWorld::Get().ActorOf(*this))
    {
        actor->target = PhysicsPose{position, rotation};
        // Forced, because Bullet otherwise leaves kinematic bodies as they are.
        actor->bullet->activate(true);
    }
    else
        transform().SetPose(position, rotation);
}

void RigidBody::Sleep()
{
    btRigidBody* bullet = PushedBulletOf(*this);
    if (!bullet)
        return;
    // Stopped first, or the body would go on with its old speed once something wakes it.
    bullet->setLinearVelocity({0, 0, 0});
    bullet->setAngularVelocity({0, 0, 0});
    // Forced, as the plain setter does not override a body that was told never to sleep.
    bullet->forceActivationState(ISLAND_SLEEPING);
}

bool RigidBody::IsSleeping() const
{
    const btRigidBody* bullet = BulletOf(*this);
    // A disabled body counts as not sleeping.
    return bullet && !bullet->isActive();
}
