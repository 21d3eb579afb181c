#include "engine/physics/World.h"
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

// At 200 km/h a car is a metre inside a wall before a step ends, and would be thrown out anywhere. So whatever came in fast
// is put back to the surface, where the next step finds a clean contact. Its way along the surface stays.

namespace
{
constexpr float fast = 0.25f;        // metres in one step
constexpr float deep = 0.1f;         // metres; less than this the contacts deal with well
constexpr float left = 0.02f;        // metres that two bodies stay inside each other, so that more than a corner touches

bool ComesIn(const btVector3& motion, const btVector3& normal, float fraction)
{
    return -motion.dot(normal) * (1 - fraction) > deep;
}

// One convex part against a mesh. What the body slides along is passed over without a closer look: that is nearly everything.
struct MeshSweep : btTriangleConvexcastCallback
{
    const btVector3 motion;          // in the mesh's axes
    btVector3 face{0, 0, 0}, tested;

    MeshSweep(const btConvexShape& part, const btTransform& from, const btTransform& to, const btTransform& mesh)
        : btTriangleConvexcastCallback(&part, from, to, mesh, 0),
          motion(mesh.getBasis().transpose() * (to.getOrigin() - from.getOrigin()))
    {
        m_hitFraction = 1;
    }
    void processTriangle(btVector3* triangle, int part, int index) override
    {
        tested = (triangle[1] - triangle[0]).cross(triangle[2] - triangle[0]).safeNormalize();
        if (ComesIn(motion, tested, 0))
            btTriangleConvexcastCallback::processTriangle(triangle, part, index);
    }
    btScalar reportHit(const btVector3&, const btVector3&, btScalar fraction, int, int) override
    {
        if (fraction < m_hitFraction && ComesIn(motion, tested, fraction))
        {
            m_hitFraction = fraction;
            face = tested;
        }
        return m_hitFraction;
    }
};

struct ConvexSweep : btCollisionWorld::ConvexResultCallback
{
    btVector3 motion, normal;

    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool) override
    {
        if (ComesIn(motion, result.m_hitNormalLocal, result.m_hitFraction))
        {
            m_closestHitFraction = result.m_hitFraction;
            normal = result.m_hitNormalLocal;
        }
        return m_closestHitFraction;
    }
};

struct Hit
{
    float fraction = 1;              // of the way
    btVector3 normal;                // to who came
};

// `to` is where the part is now, `motion` how it came there as the other one sees it.
Hit Sweep(const btConvexShape& part, const btTransform& to, const btVector3& motion, btCollisionObject& other,
          btCollisionShape& shape, const btTransform& place)
{
    btTransform from = to;
    from.setOrigin(to.getOrigin() - motion);
    if (shape.getShapeType() != TRIANGLE_MESH_SHAPE_PROXYTYPE)
    {
        ConvexSweep sweep;
        sweep.motion = motion;
        btCollisionWorld::objectQuerySingle(&part, from, to, &other, &shape, place, sweep, 0);
        return {sweep.m_closestHitFraction, sweep.normal};
    }
    MeshSweep sweep(part, from, to, place);
    btVector3 low, high, lowBefore, highBefore;
    part.getAabb(place.inverseTimes(to), low, high);
    part.getAabb(place.inverseTimes(from), lowBefore, highBefore);
    low.setMin(lowBefore);
    high.setMax(highBefore);
    static_cast<btBvhTriangleMeshShape&>(shape).processAllTriangles(&sweep, low, high);
    return {sweep.m_hitFraction, place.getBasis() * sweep.face};
}

struct FirstImpact : btBroadphaseAabbCallback
{
    PhysicsActor& actor;
    PhysicsActor* other = nullptr;
    Hit hit;

    explicit FirstImpact(PhysicsActor& a) : actor(a) {}

    bool process(const btBroadphaseProxy* proxy) override
    {
        auto& object = *static_cast<btCollisionObject*>(proxy->m_clientObject);
        PhysicsActor& met = *static_cast<PhysicsActor*>(object.getUserPointer());
        const btVector3 motion = actor.motion - met.motion;
        if (&met == &actor || met.isTrigger || motion.length2() < fast * fast)
            return true;
        for (size_t i = 0; i < actor.parts.size(); ++i)
            for (size_t j = 0; j < met.parts.size(); ++j)
            {
                const PhysicsPart& ours = actor.parts[i];
                const PhysicsPart& theirs = met.parts[j];
                if (!PhysicsWorld::Get().LayersCollide(1u << ours.layer, 1u << theirs.layer))
                    continue;
                const auto& convex = static_cast<const btConvexShape&>(*ours.shape);
                const Hit found = Sweep(convex, actor.PlaceOf(i), motion, object, *theirs.shape, met.PlaceOf(j));
                if (found.fraction >= hit.fraction)
                    continue;
                hit = found;
                other = &met;
            }
        return true;
    }
};

void PutBack(PhysicsActor& actor, const btVector3& normal, float share)   // of its way towards the other
{
    const btVector3 back = normal * (-actor.motion.dot(normal) * share);
    btTransform place = actor.bullet->getWorldTransform();
    place.setOrigin(place.getOrigin() + back);
    actor.motion += back;
    actor.Body()->setCenterOfMassTransform(place);
}
}

bool PhysicsWorld::StopAtImpacts()
{
    // Who stays clear of all that is fixed can only meet the few who do not: asking them is quicker than asking the tree.
    std::vector<const btBroadphaseProxy*> roaming;
    for (PhysicsActor* actor : m_movers)
        if (actor->Body() && actor->body->touchesFixed())
            roaming.push_back(actor->bullet->getBroadphaseHandle());

    bool any = false;
    for (PhysicsActor* actor : m_movers)
    {
        if (!actor->IsPushed() || actor->motion.length2() < fast * fast)
            continue;
        btVector3 low, high;
        actor->compound->getAabb(actor->bullet->getWorldTransform(), low, high);
        const btVector3 reach = actor->motion.absolute();   // back to where it came from, and what came towards it
        FirstImpact impact(*actor);
        if (actor->body->touchesFixed())
            Bullet()->getBroadphase()->aabbTest(low - reach, high + reach, impact);
        else
            for (const btBroadphaseProxy* other : roaming)
                if (TestAabbAgainstAabb2(low - reach, high + reach, other->m_aabbMin, other->m_aabbMax))
                    impact.process(other);
        if (!impact.other)
            continue;
        any = true;
        const btVector3& normal = impact.hit.normal;
        const float way = -(actor->motion - impact.other->motion).dot(normal);
        const float share = 1 - impact.hit.fraction - (impact.other->body ? left / way : 0);
        PutBack(*actor, normal, share);
        if (impact.other->IsPushed())
            PutBack(*impact.other, normal, share);
    }
    return any;
}

// Left alone, the upper edges of two boxes take the whole blow, and both cars stand on end.
bool LevelContact(btManifoldPoint& point, void* a, void* b)
{
    constexpr float steepest = 0.7f;     // beyond that, one lies on the other
    const auto staysLevel = [](const btCollisionObject& object)
    {
        const RigidBody* body = static_cast<const PhysicsActor*>(object.getUserPointer())->body;
        return body && body->staysLevel;
    };
    const btCollisionObject &first = *static_cast<btCollisionObject*>(a), &second = *static_cast<btCollisionObject*>(b);
    btVector3& normal = point.m_normalWorldOnB;
    const bool isFirstLevel = staysLevel(first), isSecondLevel = staysLevel(second);
    if ((!isFirstLevel && !isSecondLevel) || std::abs(normal.y()) > steepest)
        return true;
    if (isFirstLevel)
        point.m_positionWorldOnA.setY(first.getWorldTransform().getOrigin().y());
    if (isSecondLevel)
        point.m_positionWorldOnB.setY(second.getWorldTransform().getOrigin().y());
    if (isFirstLevel && isSecondLevel)   // nor does one lift the other
        normal = btVector3(normal.x(), 0, normal.z()).normalized();
    return true;
}
