/*
 * Tools that reshape a spline. Those that change local points end in Build, which has to run for
 * the rest of the spline to follow. Those that must work in the world copy m_worldPoints, change
 * the copy or the transform, and hand the points back through SetWorldPoints. CloseLoop and Smooth
 * instead write the tangents in m_localVelocities themselves, from points and distances that must
 * already be there.
 */
#include "track/road/TrackSpline.h"
#include "engine/physics/Physics.h"

void TrackSpline::SetClosed(bool closed)
{
    // Rebuilds only when the value really changes.
    if (std::exchange(m_closed, closed) != closed)
        Build();
}

void TrackSpline::CloseLoop()
{
    std::vector<Vector3>& points = m_localPoints;
    const size_t last = points.size() - 1;
    if (points.size() < 3)
        return;
    // Ends less than a metre apart become one point, so the loop has no gap.
    if (Distance(points.front(), points.back()) < 1)
        points.back() = points.front();
    // The last point may just have moved, so its distance is measured again.
    m_distances[last] = m_distances[last - 1] + Distance(points[last], points[last - 1]);
    const auto tangent = [](Vector3 before, Vector3 at, Vector3 after)
    {
        // Both directions count alike, however far the neighbours are. With one 10 behind on z and
        // one 3 to the side on x, the tangent points 45 degrees between them.
        return Normalize(Normalize(after - at) - Normalize(before - at));
    };
    m_localVelocities[last - 1] = tangent(points[last - 2], points[last - 1], points[last]);
    // Where the ends are joined, the point after the last is points[1], because points[0] is the
    // same place. For the same reason the first point looks back to last - 1, and both ends get
    // one tangent.
    m_localVelocities[last] = tangent(points[last - 1], points[last], points[1]);
    m_localVelocities[0] = tangent(points[last - 1], points[0], points[1]);
}

// Drawing a road

void TrackSpline::FlipX()
{
    for (Vector3& point : m_localPoints)
        point.x = -point.x;
    Build();
}

void TrackSpline::FlipZ(float zOrigin)
{
    // With an origin of 100, z = 30 becomes 70. The order of the points stays, so they now run the
    // other way along z.
    for (Vector3& point : m_localPoints)
        point.z = zOrigin - point.z;
    Build();
}

void TrackSpline::Reverse()
{
    std::ranges::reverse(m_localPoints);
    Build();
}

void TrackSpline::AlignZeroX()
{
    for (Vector3& point : m_localPoints)
        point.x = 0;
    Build();
}

void TrackSpline::AlignFirstX()
{
    for (Vector3& point : m_localPoints)
        point.x = m_localPoints.front().x;
    Build();
}

void TrackSpline::ShiftLeft()
{
    // A, B, C becomes B, C, A, and ShiftRight gives C, A, B. An empty list has no begin() + 1,
    // hence the check.
    if (!m_localPoints.empty())
        std::ranges::rotate(m_localPoints, m_localPoints.begin() + 1);
    Build();
}

void TrackSpline::ShiftRight()
{
    if (!m_localPoints.empty())
        std::ranges::rotate(m_localPoints, m_localPoints.end() - 1);
    Build();
}

// Each tangent becomes what its neighbours' would make of it.
void TrackSpline::Smooth()
{
    // A copy, so that each estimate uses the old tangents and not those already smoothed in this
    // pass.
    const std::vector<Vector3> before = m_localVelocities;
    const size_t n = before.size();
    if (n < 3)
        return;
    const auto estimate = [&](size_t at, size_t neighbour)     // from the chord between them and the tangent over there
    {
        const float length = m_distances[neighbour] - m_distances[at];
        // A chord slope of 1 and a neighbour's tangent of 0.5 give (3 - 0.5) / 2 = 1.25. Towards
        // an earlier neighbour both chord and length are negative, so the direction still comes
        // out forward.
        return (3.0f * (m_localPoints[neighbour] - m_localPoints[at]) / length - before[neighbour]) / 2.0f;
    };
    m_localVelocities.front() = estimate(0, 1);
    m_localVelocities.back() = estimate(n - 1, n - 2);
    for (size_t i = 1; i + 1 < n; ++i)
    {
        const float a = m_distances[i - 1], b = m_distances[i];
        m_localVelocities[i] = (estimate(i, i - 1) * b + estimate(i, i + 1) * a) / (a + b);
    }
    OnUpdateWorldTransform();
}

void TrackSpline::AlignZeroPivotOnly()
{
    // Copied before the transform moves, so that the spline keeps its place in the world while its
    // object goes to the parent's origin.
    const std::vector<Vector3> points = m_worldPoints;
    transform().SetLocalPosition({});
    SetWorldPoints(points);
}

void TrackSpline::ResetTransform()
{
    const std::vector<Vector3> points = m_worldPoints;
    transform().SetPosition({});
    transform().SetRotation({});
    transform().SetLocalScale({1, 1, 1});
    SetWorldPoints(points);
}

void TrackSpline::ResetScale()
{
    const Vector3 scale = transform().localScale();
    // The scale moves into the points before it is reset, so the spline keeps its size.
    for (Vector3& point : m_localPoints)
        point *= scale;
    transform().SetLocalScale({1, 1, 1});
    Build();
}

void TrackSpline::ResetY()
{
    std::vector<Vector3> points = m_worldPoints;
    for (Vector3& point : points)
        point.y = 0;
    SetWorldPoints(points);
}

void TrackSpline::ProjectToGround()
{
    std::vector<Vector3> points = m_worldPoints;
    // The ray starts 100 metres above the point and reaches 100 below it: for y = 20, from 120
    // down to -80. A point with nothing there keeps its height.
    for (Vector3& point : points)
        if (const RayHit hit = CastRay({point + 100.0f * Up, -Up, 200}); hit.collider)
            point = hit.point;
    SetWorldPoints(points);
}
