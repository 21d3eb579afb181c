/*
 * Takes rays from wheels to the ground and the answers back to the car dynamics.
 * RayTraceBatcher::Add collects rays and wheels side by side, so that slot i of rays, results and
 * wheels belongs to one wheel; Complete has a tracer fill the results and hands them over.
 * DefaultRayTracer casts the batch, adds the kind of ground and, on smoothed meshes, lets
 * SmoothHit move the point onto the curve.
 */
#include "vehicle/RayTracing.h"
#include "core/Layers.h"
#include "engine/render/Mesh.h"
#include "vehicle/Car.h"
#include "vehicle/CurvedGround.h"
#include "vehicle/Surfaces.h"

static void SmoothHit(const REZOSurface& surface, const RayHit& hit, RaycastResult& result)
{
    const Mesh& mesh = *surface.Get<MeshCollider>()->mesh;
    const std::vector<Vector3>& normals = surface.smoothNormals();
    // With parts of 300 and 600 indices, triangle 150 begins at 450, which is past the first part:
    // less 300 it is index 150 of the second.
    size_t first = size_t(hit.triangle) * 3, part = 0;
    while (first >= mesh.subMeshes[part].size())             // triangles are numbered through all parts of the mesh
        first -= mesh.subMeshes[part++].size();
    const auto corner = [&](size_t i)
    {
        const uint32_t point = mesh.subMeshes[part][first + i];
        return GroundPoint{mesh.positions[point], normals[point]};
    };
    const GroundPoint smooth = CurvedPoint(corner(0), corner(1), corner(2), hit.barycentric);
    result.target = surface.transform().PointToWorld(smooth.point);
    result.normal = surface.transform().DirectionToWorld(smooth.normal);
}

void DefaultRayTracer::BatchedRayTrace(std::span<const Ray> rays, std::span<RaycastResult> results)
{
    // m_hits holds 512, so a call may bring no more rays than RayTraceBatcher::Capacity.
    CastRays(rays, m_hits);
    for (size_t i = 0; i < rays.size(); ++i)
    {
        const RayHit& hit = m_hits[i];
        // Written whole, so nothing of an earlier batch stays: without a known surface the
        // material is null and the number -1.
        results[i] = {.target = hit.point, .normal = hit.normal, .hasHit = hit.collider != 0};
        const Collider* collider = Collider::ById(hit.collider);
        const REZOSurface* surface = collider ? collider->Get<REZOSurface>() : nullptr;
        if (!surface || !surface->GetTemplate())
            continue;
        results[i].material = surface->GetTemplate()->native;
        results[i].userData = surface->templateIndex();
        if (hit.triangle >= 0 && !surface->smoothNormals().empty())
            SmoothHit(*surface, hit, results[i]);
    }
}

void RayTraceBatcher::Add(const Car& car, IRayTracer& tracer)
{
    for (int i = 0; i < WheelIndex::Count; ++i)
    {
        RezoWheel* wheel = car.GetWheel(i).GetNative();
        RZ_Vec3 origin, direction;
        Ray& ray = m_rays[m_length];
        if (!RZ_WheelGetRayTraceInfo(wheel, origin, direction, ray.distance))
            continue;
        ray.origin = FromRezo(origin);
        ray.direction = FromRezo(direction);
        ray.layers = car.rayTracerMask() & ~MaskOf(LayerGhosts);
        m_wheels[m_length] = wheel;
        // A full batch goes out at once, which sets m_length back to 0 before the next wheel needs
        // a slot.
        if (++m_length == Capacity)
            Complete(tracer);
    }
}

void RayTraceBatcher::Complete(IRayTracer& tracer)
{
    if (m_length == 0)
        return;
    tracer.BatchedRayTrace({m_rays.data(), m_length}, {m_results.data(), m_length});
    for (size_t i = 0; i < m_length; ++i)
    {
        const RaycastResult& result = m_results[i];
        const RayTraceInfo ground{.target = ToRezo(result.target), .normal = ToRezo(result.normal), .material = result.material, .userdata = result.userData};
        RZ_WheelSetRayTraceRes(m_wheels[i], !result.hasHit, ground);
    }
    m_length = 0;
}
