/*
 * Turns colliders into Bullet shapes and places them relative to the object that carries the body.
 * MakePart takes the scale out of the transform, MakeShape picks a shape by the collider's real
 * type, and the part gets its layer, volume and place. Triangle meshes go through SharedMeshShape,
 * which hands out an existing shape when contents, scale and layer are equal. TriangleOf and
 * EdgesOf later cast such a shape back to read its corners and edge data.
 */
#include "engine/physics/Shapes.h"
#include "engine/Log.h"
#include "engine/render/Mesh.h"
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

namespace
{
struct Triangles                     // Bullet only points to them
{
    // The vectors are declared before the arrays, which take their addresses and sizes, and must
    // not be resized afterwards.
    std::vector<Vector3> positions;
    std::vector<uint32_t> indices;
    btTriangleIndexVertexArray arrays;

    Triangles(std::vector<Vector3> points, std::vector<uint32_t> corners)
        : positions(std::move(points)), indices(std::move(corners)),
          arrays(int(indices.size() / 3), reinterpret_cast<int*>(indices.data()), 3 * sizeof(uint32_t), int(positions.size()),
                 &positions.data()->x, sizeof(Vector3))
    {
    }
};

// Joins the submeshes, so triangle numbers run on across them: after a submesh of 6 indices,
// triangle 2 is the first of the next.
std::vector<uint32_t> IndicesOf(const Mesh& mesh)
{
    std::vector<uint32_t> indices;
    for (const auto& subMesh : mesh.subMeshes)
        indices.insert(indices.end(), subMesh.begin(), subMesh.end());
    return indices;
}

std::vector<Vector3> Scaled(std::vector<Vector3> points, const glm::mat3& scale)
{
    for (Vector3& point : points)
        point = scale * point;
    return points;
}

std::vector<uint32_t> FrontOutside(std::vector<uint32_t> indices, const glm::mat3& scale)
{
    // A mirroring scale turns the winding round; swapping two corners, 0 1 2 into 1 0 2, turns it
    // back. The length must be a multiple of three, which IsSound checks.
    if (glm::determinant(scale) < 0)   // mirrored
        for (size_t i = 0; i < indices.size(); i += 3)
            std::swap(indices[i], indices[i + 1]);
    return indices;
}

// Triangles is the first base, so its arrays are ready when the constructor of the Bullet base
// builds its tree from them.
class MeshShape : private Triangles, public btBvhTriangleMeshShape
{
public:
    // Bases are initialised before members, so FrontOutside copies the indices before the move
    // into m_sourceIndices empties them.
    MeshShape(const Mesh& mesh, std::vector<uint32_t> indices, const glm::mat3& scale, int layer)
        : Triangles(Scaled(mesh.positions, scale), FrontOutside(indices, scale)), btBvhTriangleMeshShape(&arrays, true),
          m_sourcePositions(mesh.positions), m_sourceIndices(std::move(indices)), m_scale(scale)
    {
        setMargin(0);
        setUserIndex(layer);
    }

    bool IsMadeFrom(const Mesh& mesh, const std::vector<uint32_t>& sourceIndices, const glm::mat3& scale, int layer) const
    {
        // The cheap comparisons come first. Comparing the matrices exactly works because ScaleOf
        // has rounded them.
        return getUserIndex() == layer && m_scale == scale && m_sourceIndices == sourceIndices &&
               m_sourcePositions == mesh.positions;
    }

    std::array<Vector3, 3> Triangle(int i) const
    {
        // Triangle 4 starts at index 12. A number past the end throws; the corners are the scaled
        // ones.
        const uint32_t* corner = &indices.at(size_t(i) * 3);
        return {positions[corner[0]], positions[corner[1]], positions[corner[2]]};
    }

    const btTriangleInfoMap& Edges()     // worked out for the first who touches it: nobody ever does with most of a road
    {
        // btGenerateInternalEdgeInfo also hangs the map on the shape, so the test fails from the
        // second call on.
        if (!getTriangleInfoMap())
            btGenerateInternalEdgeInfo(this, &m_edges);
        return m_edges;
    }

private:
    // Unscaled and unswapped, as the mesh gave them, for IsMadeFrom to compare.
    std::vector<Vector3> m_sourcePositions;
    std::vector<uint32_t> m_sourceIndices;
    glm::mat3 m_scale;
    btTriangleInfoMap m_edges;
};

// Equal road pieces share one shape. Contents are compared, since a mesh may have been changed or its address used again.
std::shared_ptr<btCollisionShape> SharedMeshShape(const Mesh& mesh, const glm::mat3& scale, int layer)
{
    // Weak, so the list keeps no shape alive. Expired entries go first, which is why lock below
    // can't give null.
    static std::vector<std::weak_ptr<MeshShape>> known;
    std::erase_if(known, [](const auto& shape) { return shape.expired(); });
    std::vector<uint32_t> indices = IndicesOf(mesh);
    for (const auto& candidate : known)
        if (auto shape = candidate.lock(); shape->IsMadeFrom(mesh, indices, scale, layer))
            return shape;
    auto shape = std::make_shared<MeshShape>(mesh, std::move(indices), scale, layer);
    known.push_back(shape);
    return shape;
}

bool IsSound(const Mesh& mesh, const SceneObject& object)
{
    if (mesh.positions.empty())
        return false;
    size_t corners = 0;
    for (const auto& subMesh : mesh.subMeshes)
    {
        corners += subMesh.size();
        if (subMesh.size() % 3 != 0 || std::ranges::any_of(subMesh, [&](uint32_t i) { return i >= mesh.positions.size(); }))
        {
            LogError("The mesh '" + mesh.name + "' of '" + object.name + "' has wrong indices: nothing can collide with it");
            return false;
        }
    }
    // Points without a triangle give no shape, not even a hull.
    return corners > 0;
}

std::shared_ptr<btCollisionShape> HullOf(const Mesh& mesh, const glm::mat3& scale)
{
    auto hull = std::make_shared<btConvexHullShape>();
    // False spares working out the bounding box anew after each point.
    for (const Vector3& point : mesh.positions)
        hull->addPoint(ToBullet(scale * point), false);
    hull->optimizeConvexHull();      // most points of a mesh lie inside
    hull->setMargin(0.01f);          // Bullet puts it around the hull
    return hull;
}

std::shared_ptr<btCollisionShape> CapsuleOf(const CapsuleCollider& capsule, Vector3 scale)
{
    const int axis = std::clamp(capsule.axis, 0, 2);
    // The round part can't become oval, so the larger scale of the two other axes counts.
    const float radius = capsule.radius * std::max(scale[(axis + 1) % 3], scale[(axis + 2) % 3]);
    // The height includes both caps: height 2 and radius 0.5 leave 1 straight, height 1 leaves 0,
    // a ball.
    const float straight = std::max(capsule.height * scale[axis] - 2 * radius, 0.0f);
    if (axis == 0)
        return std::make_shared<btCapsuleShapeX>(radius, straight);
    if (axis == 2)
        return std::make_shared<btCapsuleShapeZ>(radius, straight);
    return std::make_shared<btCapsuleShape>(radius, straight);
}

std::shared_ptr<btCollisionShape> MakeShape(const Collider& collider, const glm::mat3& scale, int layer, bool belowBody)
{
    // Column lengths are positive, so mirroring and shear are lost to boxes, spheres and capsules;
    // only meshes get the whole matrix.
    const Vector3 size{glm::length(scale[0]), glm::length(scale[1]), glm::length(scale[2])};
    if (auto* box = dynamic_cast<const BoxCollider*>(&collider))
        return std::make_shared<btBoxShape>(ToBullet(glm::abs(box->size) * size * 0.5f));
    if (auto* sphere = dynamic_cast<const SphereCollider*>(&collider))
        return std::make_shared<btSphereShape>(sphere->radius * std::max({size.x, size.y, size.z}));
    if (auto* capsule = dynamic_cast<const CapsuleCollider*>(&collider))
        return CapsuleOf(*capsule, size);
    auto* mesh = dynamic_cast<const MeshCollider*>(&collider);
    if (!mesh || !mesh->mesh || !IsSound(*mesh->mesh, collider.object()))
        return nullptr;
    // Bullet's triangle meshes are for things that stand still, so below a body even a concave
    // mesh becomes a hull.
    return mesh->convex || belowBody ? HullOf(*mesh->mesh, scale) : SharedMeshShape(*mesh->mesh, scale, layer);
}

float VolumeOf(const btCollisionShape& shape)
{
    btVector3 low, high;
    shape.getAabb(btTransform::getIdentity(), low, high);
    const btVector3 size = high - low;
    return size.x() * size.y() * size.z();   // of its box: near enough to share out a body's weight
}

// Scale, and whatever else remains of the object's matrix without its rotation. Rounded, so that turned copies are equal.
glm::mat3 ScaleOf(const Transform& transform)
{
    // The world matrix is rotation times scale, and a rotation's transpose is its inverse, which
    // leaves the scale.
    const glm::mat3 scale = glm::transpose(glm::mat3(transform.rotation())) * glm::mat3(transform.ToWorld());
    // Four decimals: 1.00003 becomes 1.
    constexpr float steps = 10'000;
    glm::mat3 rounded;
    for (int column = 0; column < 3; ++column)
        rounded[column] = glm::round(scale[column] * steps) / steps;
    return rounded;
}
}

std::optional<PhysicsPart> MakePart(Collider& collider, const SceneObject& carrier, bool belowBody)
{
    const Transform& transform = collider.transform();
    const int layer = collider.object().layer();
    PhysicsPart part{&collider, layer, MakeShape(collider, ScaleOf(transform), layer, belowBody)};
    if (!part.shape)
        return {};
    // Mesh shapes have this index already, and a shared one was matched by layer, so setting it
    // again changes nothing for the others.
    part.shape->setUserIndex(layer);
    part.volume = VolumeOf(*part.shape);
    const btTransform inWorld(ToBullet(transform.rotation()), ToBullet(transform.PointToWorld(collider.center)));
    const btTransform carrierInWorld(ToBullet(carrier.transform().rotation()), ToBullet(carrier.transform().position()));
    // A child's place is its pose seen from the carrier: unrotated, at x 12 with the carrier at
    // 10, it is 2.
    part.place = &carrier == &collider.object()
        ? btTransform(btQuaternion::getIdentity(), ToBullet(ScaleOf(transform) * collider.center))   // exact, wherever it stands
        : carrierInWorld.inverse() * inWorld;
    return part;
}

std::array<Vector3, 3> TriangleOf(const btCollisionShape& meshShape, int triangle)
{
    // The cast is unchecked: only shapes from SharedMeshShape may come here, not hulls or boxes.
    return static_cast<const MeshShape&>(meshShape).Triangle(triangle);
}

const btTriangleInfoMap& EdgesOf(btCollisionShape& meshShape)
{
    return static_cast<MeshShape&>(meshShape).Edges();
}
