#include "track/road/TrackSpline.h"

void TrackSpline::SetClosed(bool closed)
{
    if (std::exchange(m_closed, closed) != closed)
        Build();
}

void TrackSpline::CloseLoop()
{
    std::vector<Vector3>& points = m_localPoints;
    const size_t last = points.size() - 1;
    if (points.size() < 3)
        return;
    if (Distance(points.front(), points.back()) < 1)
        points.back() = points.front();
    m_distances[last] = m_distances[last - 1] + Distance(points[last], points[last - 1]);
    const auto tangent = [](Vector3 before, Vector3 at, Vector3 after)
    {
        return Normalize(Normalize(after - at) - Normalize(before - at));
    };
    m_localVelocities[last - 1] = tangent(points[last - 2], points[last - 1], points[last]);
    m_localVelocities[last] = tangent(points[last - 1], points[last], points[1]);
    m_localVelocities[0] = tangent(points[last - 1], points[0], points[1]);
}
