/*
 * Passes component callbacks and the free functions on to the one PhysicsWorld, which holds the
 * simulation's state, so nothing is kept here. Enabling a collider adds it there and disabling
 * removes it, and the bounds are asked back from the actor that its shape became part of.
 */
#include "engine/physics/Physics.h"
#include "engine/Template.h"
#include "engine/physics/World.h"
#include "engine/render/Mesh.h"

DESCRIBE(Collider, FIELD(isTrigger), FIELD(friction), FIELD(bounciness), FIELD(center));
DESCRIBE(BoxCollider, BASE(Collider), FIELD(size));
DESCRIBE(SphereCollider, BASE(Collider), FIELD(radius));
DESCRIBE(CapsuleCollider, BASE(Collider), FIELD(radius), FIELD(height), FIELD(axis));
DESCRIBE(MeshCollider, BASE(Collider), FIELD(mesh), FIELD(convex));
DESCRIBE(RigidBody, FIELD(mass), FIELD(drag), FIELD(angularDrag), FIELD(useGravity), FIELD(isKinematic), FIELD(interpolate),
         FIELD(maxAngularVelocity));
TEMPLATE_COMPONENT(BoxCollider);
TEMPLATE_COMPONENT(SphereCollider);
TEMPLATE_COMPONENT(CapsuleCollider);
TEMPLATE_COMPONENT(MeshCollider);
TEMPLATE_COMPONENT(RigidBody);

Collider* Collider::ById(int id)
{
    return PhysicsWorld::Get().ColliderById(id);
}

// Half the box goes into the second value: corners (1, 0, 0) and (3, 2, 2) give centre (2, 1, 1)
// and extents (1, 1, 1). A collider that has no actor or part yet gives an empty box at its
// centre.
Bounds Collider::WorldBounds() const
{
    const PhysicsActor* actor = PhysicsWorld::Get().ActorOf(*this);
    if (!actor)
        return {transform().PointToWorld(center), {}};
    for (size_t i = 0; i < actor->parts.size(); ++i)
    {
        if (actor->parts[i].collider != this)
            continue;
        const btTransform& place = actor->bullet->getWorldTransform();
        btVector3 low, high;
        // A child of a compound is placed relative to the body, so both transforms are needed.
        // Without a compound the body's place is the shape's own.
        actor->parts[i].shape->getAabb(actor->compound ? place * actor->compound->getChildTransform(int(i)) : place, low, high);
        return {FromBullet((low + high) / 2), FromBullet((high - low) / 2)};
    }
    return {transform().PointToWorld(center), {}};
}

void Collider::OnEnable()
{
    PhysicsWorld::Get().Add(*this);
}

void Collider::OnDisable()
{
    PhysicsWorld::Get().Remove(*this);
}

void Collider::Changed()
{
    PhysicsWorld::Get().Change(*this);
}

void SetGravity(Vector3 gravity)
{
    PhysicsWorld::Get().gravity = gravity;
}

void SetLayersCollide(int a, int b, bool collide)
{
    PhysicsWorld::Get().SetLayersCollide(a, b, collide);
}

void ShiftWorld(Vector3 offset)
{
    PhysicsWorld::Get().Shift(offset);
}

void EndInterpolation()
{
    PhysicsWorld::Get().ShowBodies(1);
}

void StepPhysics()
{
    PhysicsWorld::Get().Step();
}

void InterpolateBodies()
{
    PhysicsWorld::Get().ShowBetweenSteps();
}
