/*
 * Intersects rays with the plane of the position's current road basis instead of asking physics.
 */
#include "track/SimpleCarRayTracer.h"
#include "track/PositionOnTrack.h"

void SimpleCarRayTracer::BatchedRayTrace(std::span<const Ray> rays, std::span<RaycastResult> results)
{
    const Vector3 normal = m_position.basisNormal;
    for (size_t i = 0; i < rays.size(); ++i)
    {
        const float facing = Dot(normal, rays[i].direction);
        // A ray parallel to the plane gets distance 0, which counts as a miss, like a plane behind
        // its start.
        const float distance = std::abs(facing) < 1e-4f ? 0 : Dot(normal, m_position.basisOrigin - rays[i].origin) / facing;
        results[i] = {};
        if (distance > 0)
            results[i] = {.target = rays[i].origin + rays[i].direction * distance, .normal = normal, .hasHit = true};
    }
}
