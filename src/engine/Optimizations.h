#pragma once
// Geometry for code that runs many times a frame: inline, with one division, and no more care than it says.
#include "engine/Math.h"
#include <array>

class Camera;

struct Plane                                       // p lies on it when Dot(normal, p) + distance is 0
{
    Vector3 normal;
    float distance = 0;
};

using FrustumPlanes = std::array<Plane, 6>;        // left, right, bottom, top, near, far; all look inwards

struct Optimizations
{
    static constexpr float tiny = 1e-4f;

    static void FastNormalizeSafe(Vector3& v)                              // leaves a tiny one as it is
    {
        if (const float length = Length(v); length > tiny)
            v *= 1 / length;
    }

    static Plane BuildPlane(Vector3 normal, float distance) { return {normal, distance}; }
    static Plane BuildPlane(Vector3 normal, Vector3 point) { return {normal, -Dot(normal, point)}; }
    static void NormalizePlane(Plane& plane)
    {
        const float scale = 1 / Length(plane.normal);
        plane = {plane.normal * scale, plane.distance * scale};
    }

    // Whether the plane lies ahead. The distance is negative when it lies behind, and 0 when the ray runs along it.
    static bool FastRaycast(const Plane& plane, Vector3 origin, Vector3 direction, float& distance)
    {
        const float slope = Dot(direction, plane.normal);
        distance = std::abs(slope) < tiny ? 0 : (-Dot(origin, plane.normal) - plane.distance) / slope;
        return distance > 0;
    }
    static bool FastRaycast(Vector3 normal, Vector3 point, Vector3 origin, Vector3 direction, float& distance)
    {
        return FastRaycast(BuildPlane(normal, point), origin, direction, distance);
    }

    static void CalculateFrustumPlanes(FrustumPlanes& planes, const Camera& camera);
    static void CalculateFrustumPlanes(FrustumPlanes& planes, const Matrix4& viewProjection);

    // May say yes to a box that passes just outside a corner, never no to one that is seen.
    static bool Touches(const FrustumPlanes& planes, const Bounds& box)
    {
        for (const Plane& plane : planes)
            if (Dot(plane.normal, box.center) + Dot(glm::abs(plane.normal), box.extents) + plane.distance < 0)
                return false;
        return true;
    }

    // Spare
    static void FastNormalize(Vector3& v) { v *= 1 / Length(v); }          // never of zero
};
