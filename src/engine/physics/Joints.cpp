#include "engine/physics/World.h"
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

// Road and rails are made of triangles and pieces. Left alone, a body that slides over them catches on every joint.

static const Collider& PartAt(const PhysicsActor& actor, int index)
{
    const size_t part = actor.compound && size_t(index) < actor.parts.size() ? size_t(index) : 0;
    return *actor.parts[part].collider;
}

static bool IsNearBorder(const btTriangleShape& triangle, const btTriangleInfo* edges, const btVector3& point)
{
    constexpr float near = 0.1f;             // metres, as Bullet has it for inner edges
    const float none = SIMD_2_PI;            // the angle to a neighbour that the mesh does not have
    const float angles[] = {edges ? edges->m_edgeV0V1Angle : none, edges ? edges->m_edgeV1V2Angle : none,
                            edges ? edges->m_edgeV2V0Angle : none};
    for (int i = 0; i < 3; ++i)
    {
        const btVector3& from = triangle.m_vertices1[i];
        const btVector3 along = triangle.m_vertices1[(i + 1) % 3] - from;
        const float t = std::clamp((point - from).dot(along) / std::max(along.length2(), 1e-12f), 0.0f, 1.0f);
        if (angles[i] >= none && point.distance2(from + along * t) < near * near)
            return true;
    }
    return false;
}

static void SetDepth(btManifoldPoint& point, float distance, const btTransform& ground)
{
    point.m_distance1 = distance;
    point.m_positionWorldOnB = point.m_positionWorldOnA - point.m_normalWorldOnB * distance;
    point.m_localPointB = ground.invXform(point.m_positionWorldOnB);
}

// Only the front of a triangle is solid. Who is mostly in front of it is pushed back there, however deep, and who is
// behind it goes free.
static void PushToFront(btManifoldPoint& point, const btCollisionObjectWrapper& body, const btVector3& face,
                        const btTransform& ground)
{
    const btVector3 onGround = point.m_positionWorldOnB;
    if ((body.getWorldTransform().getOrigin() - onGround).dot(face) < 0)
        return SetDepth(point, 1, ground);   // so far apart that Bullet drops the point
    const auto& shape = static_cast<const btConvexShape&>(*body.getCollisionShape());
    const btVector3 deepest = shape.localGetSupportingVertex(body.getWorldTransform().getBasis().transpose() * -face);
    point.m_positionWorldOnA = body.getWorldTransform() * deepest;
    point.m_localPointA = body.getCollisionObject()->getWorldTransform().invXform(point.m_positionWorldOnA);
    point.m_normalWorldOnB = face;
    SetDepth(point, (point.m_positionWorldOnA - onGround).dot(face), ground);
}

// Inside a mesh Bullet knows how its triangles meet. At its border another piece goes on, so there the contact acts as on
// the flat.
static void SmoothJoint(btManifoldPoint& point, const btCollisionObjectWrapper& body, const btCollisionObjectWrapper& ground,
                        int part, int index)
{
    const auto& triangle = static_cast<const btTriangleShape&>(*ground.getCollisionShape());
    btVector3 face;
    triangle.calcNormal(face);
    face = ground.getWorldTransform().getBasis() * face;
    if (point.m_normalWorldOnB.dot(face) < 0)
        return PushToFront(point, body, face, ground.getWorldTransform());

    const btVector3 normal = point.m_normalWorldOnB, onGround = point.m_positionWorldOnB;
    const btTriangleInfoMap& edges = EdgesOf(const_cast<btCollisionShape&>(*ground.getCollisionObject()->getCollisionShape()));
    btAdjustInternalEdgeContacts(point, &ground, &body, part, index);
    if (IsNearBorder(triangle, edges.find(btHashInt(index)), point.m_localPointB))
        point.m_normalWorldOnB = face;
    // The depth was measured along the old normal, often across the joint: as it stands it would lift the body.
    if (point.m_normalWorldOnB != normal)
        SetDepth(point, (point.m_positionWorldOnA - onGround).dot(point.m_normalWorldOnB), ground.getWorldTransform());
}

bool ShapeContact(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int indexA,
                  const btCollisionObjectWrapper* b, int partB, int indexB)
{
    const Collider& first = PartAt(*static_cast<PhysicsActor*>(a->getCollisionObject()->getUserPointer()), indexA);
    const Collider& second = PartAt(*static_cast<PhysicsActor*>(b->getCollisionObject()->getUserPointer()), indexB);
    point.m_combinedFriction = (first.friction + second.friction) / 2;
    point.m_combinedRestitution = (first.bounciness + second.bounciness) / 2;
    if (b->getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE)   // Bullet puts the mesh second
        SmoothJoint(point, *a, *b, partB, indexB);
    return true;
}
