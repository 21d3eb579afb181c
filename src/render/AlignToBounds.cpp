/*
 * Fits the smallest rectangle around a box as seen along a direction, then places an object or an
 * orthographic camera by it. Align moves the eight corners into axes that look along the
 * direction, takes the depth range from their z, and outlines their x and y as a convex hull. Each
 * edge of that hull is tried as a side of the rectangle, and the roll of the best one goes into
 * the rotation. AlignObject and AlignCamera both start from this result, and nothing is kept
 * between calls.
 */
#include "render/AlignToBounds.h"
#include "engine/render/Camera.h"
#include <span>

namespace
{
constexpr size_t PointsCount = 8;
using Corners = std::array<Vector3, PointsCount>;

struct Outline                                     // counter-clockwise; the last point is the first again
{
    std::array<Vector2, PointsCount * 2> points;
    size_t count = 0;
};

Corners Fill8PointsArray(const Bounds& bounds, const Matrix4& toView)
{
    Corners corners;
    for (size_t i = 0; i < PointsCount; ++i)
    {
        // The three lowest bits of i pick the sides: 5 is binary 101, so +x, -y, +z.
        const Vector3 side(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1);
        corners[i] = TransformPoint(toView, bounds.center + bounds.extents * side);
    }
    return corners;
}

bool TurnsLeft(Vector2 o, Vector2 a, Vector2 b)
{
    // For (0, 0), (1, 0), (1, 1) this is 1, a left turn. Equal points or points on one line give 0
    // and count as none.
    return (a.x - o.x) * (b.y - o.y) - (a.y - o.y) * (b.x - o.x) > 0;
}

// Goes along the lower side from left to right, and along the upper one back.
Outline ConvexHull2D(Corners corners)
{
    std::ranges::sort(corners, {}, [](Vector3 corner) { return std::pair(corner.x, corner.y); });
    Outline hull;
    const auto add = [&hull](Vector2 point, size_t kept)
    {
        // Drops points that would make a dent or lie on a straight line or on each other. `kept`
        // protects the first point on the way out, and the finished lower side on the way back.
        while (hull.count > kept && !TurnsLeft(hull.points[hull.count - 2], hull.points[hull.count - 1], point))
            --hull.count;
        hull.points[hull.count++] = point;
    };
    for (const Vector3& corner : corners)
        add(Vector2(corner), 1);
    const size_t lower = hull.count;
    // The last corner already ends the lower side, so this starts at the one before it. It ends at
    // corner 0, which closes the outline.
    for (size_t i = PointsCount - 1; i-- > 0;)
        add(Vector2(corners[i]), lower);
    return hull;
}

Vector2 SizeOfTurned(const Outline& hull, float radians)
{
    const float c = std::cos(radians), s = std::sin(radians);
    Vector2 low(INFINITY), high(-INFINITY);
    for (const Vector2& point : std::span(hull.points).first(hull.count))
    {
        const Vector2 turned(c * point.x - s * point.y, s * point.x + c * point.y);
        low = glm::min(low, turned);
        high = glm::max(high, turned);
    }
    return high - low;
}

// The smallest rectangle has one side on an edge of the outline. Returns the radians by which that must turn to fit it.
float FindMinimalArea(const Outline& hull, Vector2& size)
{
    constexpr float clearlyLess = 0.9999f;         // or rounding would choose among equal ones
    float best = 0;
    size = SizeOfTurned(hull, 0);
    for (size_t i = 1; i < hull.count; ++i)
    {
        const Vector2 edge = hull.points[i] - hull.points[i - 1];
        // The minus lays the edge along x: an edge (1, 1) stands at 45 degrees, so the outline is
        // turned by -45.
        const float angle = -std::atan2(edge.y, edge.x);
        if (const Vector2 other = SizeOfTurned(hull, angle); other.x * other.y < size.x * size.y * clearlyLess)
        {
            size = other;
            best = angle;
        }
    }
    return best;
}
}

AlignToBounds::AlignParams AlignToBounds::Align(Vector3 lookDirection, const Bounds& bounds,
                                                const std::optional<Matrix4>& boundsMatrix)
{
    const Matrix4 toWorld = boundsMatrix.value_or(Matrix4(1));
    const Vector3 center = TransformPoint(toWorld, bounds.center);
    const Quaternion look = LookRotation(lookDirection);
    // Corners go from the box's axes to the world, then into view axes that start in its middle.
    const Corners corners = Fill8PointsArray(bounds, InverseOf(Pose(center, look)) * toWorld);
    const auto [nearest, farthest] = std::ranges::minmax(corners, {}, [](Vector3 corner) { return corner.z; });
    Vector2 size;
    const float angle = FindMinimalArea(ConvexHull2D(corners), size);
    // The outline was turned by this angle, so the view has to roll the opposite way to see the
    // same: hence -Forward.
    return {center, look * AngleAxis(angle * RadToDeg, -Forward), size.x, size.y, nearest.z, farthest.z};
}

void AlignToBounds::AlignObject(Transform& object, Vector3 lookDirection, const Bounds& bounds,
                                const std::optional<Matrix4>& boundsMatrix)
{
    const AlignParams fit = Align(lookDirection, bounds, boundsMatrix);
    object.SetPose(fit.position, fit.rotation);
    object.SetLocalScale({fit.width, fit.height, fit.maxZ - fit.minZ});
}

void AlignToBounds::AlignCamera(Camera& orthoCamera, Vector3 lookDirection, const Bounds& bounds, float backShift,
                                const std::optional<Matrix4>& boundsMatrix)
{
    if (orthoCamera.orthographicSize <= 0)
        return;
    constexpr float thinnest = 0.01f;              // metres; a camera without a size would be a perspective one
    const AlignParams fit = Align(lookDirection, bounds, boundsMatrix);
    const Vector2 size = glm::max(Vector2(fit.width, fit.height), thinnest);
    orthoCamera.orthographicSize = size.y / 2;
    orthoCamera.SetAspect(size.x / size.y);
    orthoCamera.nearPlane = 0;
    orthoCamera.farPlane = fit.maxZ - fit.minZ + backShift;
    Transform& place = orthoCamera.transform();
    // With lookDirection of length 1, a box from -2 to 2 and a backShift of 1, the camera stands 3
    // m before the middle, and its far plane of 5 m just reaches the farthest corner.
    place.SetPosition(fit.position + lookDirection * (fit.minZ - backShift));
    // Upside down it sees the same rectangle. Looking the other way is half a turn too, but does not.
    const bool isUpsideDown = std::abs(Angle(place.rotation(), fit.rotation) - 180) <= 0.1f &&
                              Angle(place.forward(), lookDirection) <= 0.1f;
    if (!isUpsideDown)
        place.SetRotation(fit.rotation);
}
