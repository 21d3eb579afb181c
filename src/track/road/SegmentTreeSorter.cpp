/*
 * Reorders the triangles of soft-edged trees by their distance from where the segment stands,
 * farthest first. Renderers without a mesh or with hard edges are passed over. The others get a
 * sorted copy, so whoever else uses the old mesh still finds it unchanged. Each submesh is sorted
 * by itself, as it has its own index list.
 */
#include "track/road/SegmentTreeSorter.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"

static void SortFarthestFirst(std::vector<uint32_t>& indices, const std::vector<Vector3>& points, const Matrix4& toWorld,
                              Vector3 eye)
{
    struct Triangle
    {
        float distance;
        std::array<uint32_t, 3> corners;
    };
    std::vector<Triangle> triangles;
    for (size_t i = 0; i + 2 < indices.size(); i += 3)
    {
        const uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        // Measured from the triangle's centre in world space, since the eye is given there too.
        triangles.push_back({Distance(TransformPoint(toWorld, (points[a] + points[b] + points[c]) / 3.0f), eye), {a, b, c}});
    }
    std::ranges::stable_sort(triangles, std::greater(), &Triangle::distance);
    indices.clear();
    for (const Triangle& triangle : triangles)
        indices.insert(indices.end(), triangle.corners.begin(), triangle.corners.end());
}

static bool HasHardEdges(const MeshRenderer& renderer)          // then it is drawn together with all that have its mesh
{
    constexpr int firstSorted = 2500;
    const auto isHard = [](const std::shared_ptr<const Material>& material) { return material && material->renderQueue < firstSorted; };
    // A single soft or missing material is enough to have the whole mesh sorted, and so is an
    // empty list.
    return !renderer.materials.empty() && std::ranges::all_of(renderer.materials, isHard);
}

void SegmentTreeSorter::SortMeshForSegment(const SceneObject& segment, SceneObject& trees)
{
    for (MeshRenderer* renderer : trees.GetAllInChildren<MeshRenderer>(true))
    {
        if (!renderer->mesh || HasHardEdges(*renderer))
            continue;
        const auto sorted = std::make_shared<Mesh>(*renderer->mesh);
        for (std::vector<uint32_t>& indices : sorted->subMeshes)
            SortFarthestFirst(indices, sorted->positions, renderer->transform().ToWorld(), segment.transform().position());
        sorted->Changed();
        renderer->mesh = sorted;
    }
}
