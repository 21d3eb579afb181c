/*
 * Answers ray and sphere queries from the Bullet world. The broadphase tree names the bodies whose
 * boxes lie in the way, and a walk object then tests their parts one by one, keeping the nearest
 * hit as a fraction of the whole length, which later parts must beat. Only the result turns that
 * fraction into metres. Consecutive rays that fit in a small box share one tree query, while
 * others ask the tree alone.
 */
#include "engine/physics/World.h"
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

namespace
{
// Above the 1 at which a ray ends, so the first hit always lowers it. The tests cap it to 1 before
// they hand it to Bullet.
constexpr float nothing = 2;     // a fraction that no hit has

// The nearest front face of one mesh, in the mesh's axes.
struct MeshRay : btTriangleRaycastCallback
{
    btVector3 normal;
    int triangle = -1;

    MeshRay(const btVector3& from, const btVector3& to, float nearest) : btTriangleRaycastCallback(from, to, kF_FilterBackfaces)
    {
        // Triangles beyond what other parts have already given are rejected from the start.
        m_hitFraction = nearest;
    }
    btScalar reportHit(const btVector3& hitNormal, btScalar fraction, int, int index) override
    {
        normal = hitNormal;
        triangle = index;
        // The base class keeps this as its new limit, so the last triangle reported is the
        // nearest.
        return fraction;
    }
};

struct ConvexRay : btCollisionWorld::RayResultCallback
{
    btVector3 normal;

    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool) override
    {
        normal = result.m_hitNormalLocal;
        // Bullet leaves it to the callback to store the fraction. TestConvex reads it afterwards
        // to learn whether anything was hit.
        return m_closestHitFraction = result.m_hitFraction;
    }
};

// Each weight is the area of the triangle opposite its corner, as a share of the whole. With
// corners (0, 0, 0), (1, 0, 0), (0, 1, 0) and point (0.25, 0.5, 0) the result is (0.25, 0.25,
// 0.5). The corners must span an area, since it is the divisor.
Vector3 Barycentric(const std::array<Vector3, 3>& corners, Vector3 point)
{
    const Vector3 u = corners[1] - corners[0], v = corners[2] - corners[0], p = point - corners[0];
    const Vector3 normal = Cross(u, v);
    const float area = Dot(normal, normal);
    const float second = Dot(Cross(p, v), normal) / area, third = Dot(Cross(u, p), normal) / area;
    return {1 - second - third, second, third};
}

// Asks the world's tree for what lies along the ray, and each thing for its nearest hit.
struct RayWalk : btBroadphaseRayCallback
{
    const btVector3 from, to;
    const uint32_t layers;
    float nearest = nothing;
    btVector3 normal;            // world
    const PhysicsPart* part = nullptr;
    btTransform place;           // of the part that was hit
    int triangle = -1;

    explicit RayWalk(const Ray& ray)
        : from(ToBullet(ray.origin)), to(ToBullet(ray.origin + ray.direction * ray.distance)), layers(ray.layers)
    {
        for (int axis = 0; axis < 3; ++axis)
        {
            const float along = ray.direction[axis];
            // The tree's box test multiplies by the inverse. An axis the ray does not move along
            // gets a huge number in place of a division by zero.
            m_rayDirectionInverse[axis] = along == 0 ? float(BT_LARGE_FLOAT) : 1 / along;
            m_signs[axis] = along < 0;
        }
        // In metres, not a fraction, because the inverses come from a direction of length 1.
        m_lambda_max = ray.distance;
    }

    bool process(const btBroadphaseProxy* proxy) override
    {
        const auto& object = *static_cast<const btCollisionObject*>(proxy->m_clientObject);
        const auto& actor = *static_cast<const PhysicsActor*>(object.getUserPointer());
        // The actor's mask turns away a whole body early. Its parts may be on different layers, so
        // each is checked again below.
        if (actor.isTrigger || !(actor.layers & layers))
            return true;
        for (size_t i = 0; i < actor.parts.size(); ++i)
            if (layers & (1u << actor.parts[i].layer))
                Test(object, actor.parts[i], actor.PlaceOf(i));
        return true;
    }

    void Test(const btCollisionObject& object, const PhysicsPart& tested, const btTransform& where)
    {
        const float before = nearest;
        if (tested.shape->getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE)
            TestMesh(static_cast<btBvhTriangleMeshShape&>(*tested.shape), where);
        else
            TestConvex(object, *tested.shape, where);
        // A miss leaves the fraction untouched, so an exact comparison is enough. Part and place
        // change only together with a nearer hit.
        if (nearest == before)
            return;
        part = &tested;
        place = where;
    }

    void TestMesh(btBvhTriangleMeshShape& mesh, const btTransform& where)
    {
        // The ray goes into the mesh's axes instead of the mesh into the world's. Moving and
        // turning keep lengths, so the fraction holds in both, and only the normal has to be
        // turned back.
        MeshRay ray(where.invXform(from), where.invXform(to), std::min(nearest, 1.0f));
        mesh.performRaycast(&ray, ray.m_from, ray.m_to);
        if (ray.triangle < 0)
            return;
        nearest = ray.m_hitFraction;
        normal = where.getBasis() * ray.normal;
        triangle = ray.triangle;
    }

    void TestConvex(const btCollisionObject& object, const btCollisionShape& shape, const btTransform& where)
    {
        ConvexRay ray;
        ray.m_closestHitFraction = std::min(nearest, 1.0f);
        const btTransform start(btQuaternion::getIdentity(), from), end(btQuaternion::getIdentity(), to);
        // Takes the part's shape and place apart from the object, so one child of a compound is
        // tested and not the whole body.
        btCollisionWorld::rayTestSingle(start, end, const_cast<btCollisionObject*>(&object), &shape, where, ray);
        if (ray.m_closestHitFraction >= std::min(nearest, 1.0f))
            return;
        nearest = ray.m_closestHitFraction;
        normal = ray.normal;
        // Clears what a mesh further away may have left, or Result would look for a triangle in a
        // convex shape.
        triangle = -1;
    }

    RayHit Result(const Ray& ray) const
    {
        if (!part)
            return {};
        RayHit hit;
        // A fraction of 0.25 on a ray of 40 m is a hit at 10 m.
        hit.distance = nearest * ray.distance;
        hit.point = ray.origin + ray.direction * hit.distance;
        hit.normal = FromBullet(normal);
        hit.collider = part->collider->Id();
        hit.triangle = triangle;
        if (triangle >= 0)
            hit.barycentric = Barycentric(TriangleOf(*part->shape, triangle), FromBullet(place.invXform(ToBullet(hit.point))));
        return hit;
    }
};

RayHit Cast(btDiscreteDynamicsWorld& world, const Ray& ray)
{
    RayWalk walk(ray);
    world.getBroadphase()->rayTest(walk.from, walk.to, walk);
    return walk.Result(ray);
}

// Rays that follow each other and lie close together, like those of one car's wheels, ask the tree once for all of them.
struct RayBundle : btBroadphaseAabbCallback
{
    // Limits the diagonal of the shared box. A larger one would collect many bodies that none of
    // the rays comes near.
    static constexpr float widest = 8;   // metres

    btVector3 low, high;
    std::vector<const btBroadphaseProxy*> near;

    // Grows one box around both ends of each ray and stops before the ray that would make it too
    // wide. Rays 1 m straight down from x = 0, 3 and 8 give diagonals of 1, 3.2 and 8.1 m, so two
    // are taken. It returns 0 when the first ray is already too long.
    size_t Gather(std::span<const Ray> rays)     // how many of them, from the first on
    {
        low = high = ToBullet(rays[0].origin);
        size_t count = 0;
        for (; count < rays.size(); ++count)
        {
            btVector3 lower = low, higher = high;
            for (const Vector3& end : {rays[count].origin, rays[count].origin + rays[count].direction * rays[count].distance})
            {
                lower.setMin(ToBullet(end));
                higher.setMax(ToBullet(end));
            }
            if (!(lower.distance2(higher) < widest * widest))
                break;
            // Taken over only once the ray has been accepted, so a refused one does not widen the
            // box.
            low = lower;
            high = higher;
        }
        return count;
    }

    // Uses the box that the last Gather left, so it must be given just the rays which that call
    // counted.
    void Cast(btDiscreteDynamicsWorld& world, std::span<const Ray> rays, std::span<RayHit> hits)
    {
        near.clear();
        world.getBroadphase()->aabbTest(low, high, *this);
        for (size_t i = 0; i < rays.size(); ++i)
        {
            RayWalk walk(rays[i]);
            btVector3 lower = walk.from, higher = walk.from;
            lower.setMin(walk.to);
            higher.setMax(walk.to);
            for (const btBroadphaseProxy* proxy : near)
                if (TestAabbAgainstAabb2(lower, higher, proxy->m_aabbMin, proxy->m_aabbMax))
                    walk.process(proxy);
            hits[i] = walk.Result(rays[i]);
        }
    }

    bool process(const btBroadphaseProxy* proxy) override
    {
        near.push_back(proxy);
        return true;
    }
};

struct SphereWalk : btBroadphaseAabbCallback
{
    btSphereShape sphere;
    btTransform from, to;
    uint32_t layers;
    // The sweep's end. A hit must be strictly nearer to count, so 1 also stands for no hit, and
    // part tells the two apart.
    float nearest = 1;
    btVector3 normal, point;
    const PhysicsPart* part = nullptr;

    SphereWalk(const Ray& ray, float radius)
        : sphere(radius), from(btQuaternion::getIdentity(), ToBullet(ray.origin)),
          to(btQuaternion::getIdentity(), ToBullet(ray.origin + ray.direction * ray.distance)), layers(ray.layers)
    {
    }

    struct Sweep : btCollisionWorld::ConvexResultCallback
    {
        btVector3 normal, point;

        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool normalInWorld) override
        {
            const btMatrix3x3& turn = result.m_hitCollisionObject->getWorldTransform().getBasis();
            normal = normalInWorld ? result.m_hitNormalLocal : turn * result.m_hitNormalLocal;
            // Taken as a point in the world: CastSphere hands it out without a transform.
            point = result.m_hitPointLocal;
            return m_closestHitFraction = result.m_hitFraction;
        }
    };

    bool process(const btBroadphaseProxy* proxy) override
    {
        auto& object = *static_cast<btCollisionObject*>(proxy->m_clientObject);
        const auto& actor = *static_cast<const PhysicsActor*>(object.getUserPointer());
        if (actor.isTrigger)
            return true;
        for (size_t i = 0; i < actor.parts.size(); ++i)
        {
            const PhysicsPart& tested = actor.parts[i];
            if (!(layers & (1u << tested.layer)))
                continue;
            Sweep sweep;
            // Lets Bullet skip whatever lies behind the best hit so far.
            sweep.m_closestHitFraction = nearest;
            btCollisionWorld::objectQuerySingle(&sphere, from, to, &object, tested.shape.get(), actor.PlaceOf(i), sweep, 0);
            if (sweep.m_closestHitFraction >= nearest)
                continue;
            nearest = sweep.m_closestHitFraction;
            normal = sweep.normal;
            point = sweep.point;
            part = &tested;
        }
        return true;
    }
};
}

RayHit CastRay(const Ray& ray)
{
    RayHit hit;
    CastRays({&ray, 1}, {&hit, 1});
    return hit;
}

void CastRays(std::span<const Ray> rays, std::span<RayHit> hits)
{
    PhysicsWorld& physics = PhysicsWorld::Get();
    physics.Follow();
    btDiscreteDynamicsWorld* world = physics.Bullet();
    // Without a world each ray still gets an answer, an empty one. The hits must be at least as
    // many as the rays.
    if (!world)
        return (void)std::ranges::fill(hits.first(rays.size()), RayHit{});
    RayBundle bundle;
    for (size_t i = 0, count; i < rays.size(); i += count)
    {
        // A ray too long for a bundle counts as 0. It is raised to 1 so that the loop moves on and
        // the ray is cast alone.
        count = std::max<size_t>(bundle.Gather(rays.subspan(i)), 1);
        if (count > 1)
            bundle.Cast(*world, rays.subspan(i, count), hits.subspan(i, count));
        else
            hits[i] = Cast(*world, rays[i]);
    }
}

RayHit CastSphere(const Ray& ray, float radius)
{
    PhysicsWorld& physics = PhysicsWorld::Get();
    physics.Follow();
    if (!physics.Bullet())
        return {};
    SphereWalk walk(ray, radius);
    const btVector3 reach(radius, radius, radius);
    btVector3 low = walk.from.getOrigin(), high = low;
    low.setMin(walk.to.getOrigin());
    high.setMax(walk.to.getOrigin());
    // The line covers only the sphere's centre, so its box is widened by the radius on all sides.
    physics.Bullet()->getBroadphase()->aabbTest(low - reach, high + reach, walk);
    if (!walk.part)
        return {};
    // The distance is how far the centre travels, not how far away the touched point is: a sphere
    // of radius 0.5 dropped from 3 m above a floor gives 2.5.
    return {.point = FromBullet(walk.point),
            .normal = FromBullet(walk.normal),
            .distance = walk.nearest * ray.distance,
            .collider = walk.part->collider->Id()};
}
