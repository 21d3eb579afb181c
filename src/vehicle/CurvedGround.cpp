#include "vehicle/CurvedGround.h"

// The cubic curve from a to b that leaves and arrives at right angles to the normals.
static Vector3 Curve(Vector3 a, Vector3 b, Vector3 normalA, Vector3 normalB, float t)
{
    const Vector3 nearA = (2.0f * a + b - Dot(b - a, normalA) * normalA) / 3.0f;
    const Vector3 nearB = (2.0f * b + a - Dot(a - b, normalB) * normalB) / 3.0f;
    const float s = 1 - t;
    return s * s * s * a + 3 * s * s * t * nearA + 3 * s * t * t * nearB + t * t * t * b;
}

static GroundPoint Between(const GroundPoint& a, const GroundPoint& b, float t)
{
    const Vector3 normal = Normalize(Curve(a.normal, b.normal, a.normal, b.normal, t));
    return {Curve(a.point, b.point, a.normal, b.normal, t), normal == Vector3{} ? Up : normal};
}

GroundPoint CurvedPoint(const GroundPoint& a, const GroundPoint& b, const GroundPoint& c, Vector3 barycentric)
{
    const float towardsB = std::max(barycentric.y, 0.0f), towardsC = std::max(barycentric.z, 0.0f);   // rays hit edges a little outside
    const float away = towardsB + towardsC;
    if (away < 1e-6f)
        return a;
    return Between(a, Between(b, c, towardsC / away), std::min(away, 1.0f));
}
