/*
 * Keeps a smooth curve through a row of points and tells where it is at a distance, which place on
 * it is nearest, and how fast its bends can be driven. New points go through Build, which works
 * out chord lengths and tangents in local space, and on to OnUpdateWorldTransform for the world
 * copies. Sampling makes a cubic of one segment and keeps it in the caller's cache until m_version
 * moves on. Projecting leaves the tangents out and measures against the straight chords, on the
 * same scale of distance.
 */
#include "track/road/TrackSpline.h"
#include <array>

namespace
{
constexpr int maxPoints = 256;                 // that GetMaxSpeed looks at

float SquaredLength(Vector3 v)
{
    return Dot(v, v);
}
}

void TrackSpline::SetLocalPoints(std::span<const Vector3> points)
{
    // One point has no chord to take a tangent from. Checked before the assignment, so the old
    // line outlives the exception. No points at all pass and leave a length of 0.
    if (points.size() == 1)
        throw std::logic_error("A road spline needs at least two points: " + object().name);
    m_localPoints.assign(points.begin(), points.end());
    Build();
}

void TrackSpline::SetWorldPoints(std::span<const Vector3> points)
{
    const Matrix4 toLocal = InverseOf(transform().ToWorld());
    std::vector<Vector3> local;
    for (const Vector3& point : points)
        local.push_back(TransformPoint(toLocal, point));
    SetLocalPoints(local);
}

void TrackSpline::Build()
{
    const size_t n = m_localPoints.size();
    const std::vector<Vector3>& points = m_localPoints;
    std::vector<Vector3>& tangents = m_localVelocities;
    tangents.assign(n, {});
    m_distances.assign(n, 0);
    for (size_t i = 1; i < n; ++i)
        m_distances[i] = m_distances[i - 1] + Distance(points[i], points[i - 1]);

    const auto between = [&](Vector3 before, Vector3 at, Vector3 after)
    {
        // Both chords are brought to length 1 first, so a long neighbour does not outweigh a short
        // one: a chord along x followed by one along z gives (0.71, 0, 0.71), however long they
        // are.
        return Normalize(Normalize(after - at) - Normalize(before - at));
    };
    for (size_t i = 1; i + 1 < n; ++i)
        tangents[i] = between(points[i - 1], points[i], points[i + 1]);
    if (n == 2)
        tangents[0] = tangents[1] = Normalize(points[1] - points[0]);
    else if (n > 2)
    {
        // Evenly round, as the next piece of a bend goes on: else a driver saw a sharper one at each joint, and braked.
        const auto mirrored = [](Vector3 tangent, Vector3 chord) { return 2 * Dot(tangent, chord) * chord - tangent; };
        // Flips the inner tangent about the end chord, which must have length 1 for this: chord
        // (1, 0, 0) and tangent (0.8, 0, 0.6) give (0.8, 0, -0.6). The loop above has to be done
        // by now.
        tangents.front() = mirrored(tangents[1], Normalize(points[1] - points[0]));
        tangents.back() = mirrored(tangents[n - 2], Normalize(points[n - 1] - points[n - 2]));
    }
    if (m_closed)
        CloseLoop();
    OnUpdateWorldTransform();
}

void TrackSpline::OnUpdateWorldTransform()
{
    const Matrix4& toWorld = transform().ToWorld();
    const size_t n = m_localPoints.size();
    m_worldPoints.resize(n);
    m_worldVelocities.resize(n);
    for (size_t i = 0; i < n; ++i)
    {
        m_worldPoints[i] = TransformPoint(toWorld, m_localPoints[i]);
        m_worldVelocities[i] = TransformDirection(toWorld, m_localVelocities[i]);
    }
    ++m_version;
}

void TrackSpline::OnChangeWorldOrigin(Vector3 offset)
{
    // A shift changes no direction and no length, so tangents and distances stay. Cached
    // coefficients do hold a world point, hence the new version.
    for (Vector3& point : m_worldPoints)
        point -= offset;
    ++m_version;
}

// Sampling

int TrackSpline::SegmentAt(float distance) const
{
    // Leaving the first and last entries out of the search keeps the result on a real segment,
    // even off the line. With distances 0, 10 and 25, both -5 and 10 give 1, and both 12 and 40
    // give 2. Needs two points or more.
    const auto first = m_distances.begin() + 1;
    return int(std::lower_bound(first, m_distances.end() - 1, distance) - m_distances.begin());
}

void TrackSpline::Fill(SampleCache& cache, int index) const
{
    const size_t end = size_t(index);
    const float length = m_distances[end] - m_distances[end - 1];
    const Vector3 p0 = m_worldPoints[end - 1], p1 = m_worldPoints[end];
    // Tangents are per metre, but t crosses the whole segment from 0 to 1, so they are stretched
    // by its length. The cubic then leaves p0 along v0 and reaches p1 along v1, and neighbours
    // join without a kink.
    const Vector3 v0 = m_worldVelocities[end - 1] * length, v1 = m_worldVelocities[end] * length;
    cache.spline = this;
    cache.version = m_version;
    cache.index = index;
    cache.c0 = p0;
    cache.c1 = v0;
    cache.c2 = 3.0f * p1 - 3.0f * p0 - 2.0f * v0 - v1;
    cache.c3 = 2.0f * p0 - 2.0f * p1 + v0 + v1;
    cache.dInv = 1 / length;
}

void TrackSpline::FindSegment(float distance, SampleCache& cache) const
{
    const int index = SegmentAt(distance);
    if (cache.spline != this || cache.version != m_version || cache.index != index)
        Fill(cache, index);
}

Vector3 TrackSpline::SamplePoint(float distance, SampleCache& cache, Vector3& vel, Vector3& acc) const
{
    FindSegment(distance, cache);
    // The segment starts one point before its index: with distances 0, 10 and 25, a distance of 16
    // gives (16 - 10) / 15 = 0.4.
    const float t = (distance - m_distances[size_t(cache.index) - 1]) * cache.dInv;
    vel = cache.c1 + t * (2.0f * cache.c2 + t * 3.0f * cache.c3);
    acc = 2.0f * cache.c2 + 6.0f * t * cache.c3;
    return cache.c0 + t * (cache.c1 + t * (cache.c2 + t * cache.c3));
}

Vector3 TrackSpline::SamplePoint(float distance, SampleCache& cache, Vector3& vel) const
{
    Vector3 acc;
    return SamplePoint(distance, cache, vel, acc);
}

Vector3 TrackSpline::SamplePoint(float distance, SampleCache& cache) const
{
    Vector3 vel;
    return SamplePoint(distance, cache, vel);
}

Vector3 TrackSpline::SamplePoint(float distance) const
{
    SampleCache cache;
    return SamplePoint(distance, cache);
}

// Projecting

void TrackSpline::Measure(Vector3 point, float sqrAcross, ProjectedPoint& result) const
{
    // Counted by its start point here, while SampleCache counts by the end point.
    const size_t segment = size_t(result.segment);
    const Vector3 a = m_worldPoints[segment], b = m_worldPoints[segment + 1];
    result.direction = b - a;
    result.position = a + (b - a) * result.t;
    result.along = m_distances[segment] + (m_distances[segment + 1] - m_distances[segment]) * result.t;
    // With a at the origin, b at (0, 0, 10) and the point at (-2, 0, 3) this is 3 * 0 + 2 * 10 =
    // 20, so left.
    const bool isLeft = (point.z - a.z) * (b.x - a.x) - (point.x - a.x) * (b.z - a.z) > 0;   // seen from above
    result.across = isLeft ? -std::sqrt(sqrAcross) : std::sqrt(sqrAcross);
}

TrackSpline::ProjectedPoint TrackSpline::ProjectPoint(Vector3 point) const
{
    ProjectedPoint result;
    float best = std::numeric_limits<float>::max();            // squared distance; of equally near ones the first wins
    const int last = pointCount() - 1;
    for (int k = 0; k < last; ++k)
    {
        const Vector3 a = m_worldPoints[size_t(k)], ab = m_worldPoints[size_t(k) + 1] - a;
        const float t = Dot(point - a, ab) / SquaredLength(ab);
        // Put this way round, it also skips a t that is no number, from a chord without length.
        if (!(t >= 0 && t <= 1))
            continue;
        const float distance = SquaredLength(a + ab * t - point);
        if (distance < best)
        {
            best = distance;
            result.segment = k;
            result.t = t;
        }
    }
    // Outside a bend a point may have no foot on either chord, and the corner between them is
    // nearest. A corner counts as the end of the segment before it, except the first, which has
    // none.
    for (int k = 0; k <= last; ++k)                            // then the corners
    {
        const float distance = SquaredLength(m_worldPoints[size_t(k)] - point);
        if (distance >= best)
            continue;
        best = distance;
        result.segment = std::max(k - 1, 0);
        result.t = k == 0 ? 0.0f : 1.0f;
        if (k == 0)
            result.projection = Projection::Before;
        else if (k == last)
            result.projection = Projection::After;
    }
    Measure(point, best, result);
    return result;
}

// Guesses the segment by the chord, and walks from there for as long as the line comes nearer.
TrackSpline::ProjectedPoint TrackSpline::ProjectPointOnArc(Vector3 point) const
{
    const Vector3* points = m_worldPoints.data();
    const int last = pointCount() - 2;
    const auto shareOf = [point](Vector3 from, Vector3 to)
    {
        const Vector3 way = to - from;
        return Dot(point - from, way) / SquaredLength(way);
    };
    struct Foot
    {
        int segment;
        float t, sqrAcross;
    };
    const auto footOn = [&](int k)
    {
        const float t = shareOf(points[k], points[k + 1]);
        return Foot{k, t, SquaredLength(points[k] + (points[k + 1] - points[k]) * Clamp01(t) - point)};
    };
    // The share of the way from first to last point, times the number of segments: 0.6 of 8
    // segments is 4.8, so the walk starts on segment 4.
    const float guess = shareOf(points[0], points[last + 1]);
    Foot foot = footOn(guess > 0 ? int(std::min(guess * float(last + 1), float(last))) : 0);   // 0 also for what is no number
    const int step = foot.t < 0.5f ? -1 : 1;
    while (foot.segment + step >= 0 && foot.segment + step <= last)
    {
        const Foot next = footOn(foot.segment + step);
        if (!(next.sqrAcross < foot.sqrAcross))
            break;
        foot = next;
    }
    ProjectedPoint result{.segment = foot.segment, .t = Clamp01(foot.t)};
    if (foot.segment == 0 && foot.t < 0)
        result.projection = Projection::Before;
    else if (foot.segment == last && foot.t > 1)
        result.projection = Projection::After;
    Measure(point, foot.sqrAcross, result);
    return result;
}

TrackSpline::ProjectedPoint TrackSpline::ProjectPointOnSegment(Vector3 point, int segment) const
{
    const Vector3 a = m_worldPoints[size_t(segment)], ab = m_worldPoints[size_t(segment) + 1] - a;
    const float t = Dot(point - a, ab) / SquaredLength(ab);
    ProjectedPoint result;
    result.segment = segment;
    result.t = Clamp01(t);
    result.projection = t < 0 ? Projection::Before : t > 1 ? Projection::After : Projection::Inside;
    Measure(point, SquaredLength(a + ab * result.t - point), result);
    return result;
}

TrackSpline::ProjectedPoint TrackSpline::ProjectPointContinuously(Vector3 point, int& segment) const
{
    if (segment >= 0 && segment + 1 < pointCount())
    {
        // As long as the foot stays within the remembered segment, no other is looked at, even if
        // one is nearer.
        const ProjectedPoint here = ProjectPointOnSegment(point, segment);
        if (here.projection == Projection::Inside)
            return here;
    }
    const ProjectedPoint anywhere = ProjectPoint(point);
    segment = anywhere.segment;
    return anywhere;
}

// Curvature

// As it is seen from above: nobody has to brake for a crest.
float TrackSpline::CalcCurvature(Vector3 vel, Vector3 acc)
{
    const float flat = vel.x * vel.x + vel.z * vel.z;
    // Speed cubed over the cross product: vel (0, 0, 10) and acc (5, 0, 0) give 1000 / 50 = 20 m.
    // The segment's length cancels out, so values by t will do.
    return flat * std::sqrt(flat) / (vel.z * acc.x - vel.x * acc.z);
}

int TrackSpline::Traverse(float stepLength, int stepCount, float distance, std::span<float> radii) const
{
    SampleCache segment;
    Vector3 vel, acc;                          // stepped from place to place instead of worked out anew
    int index = SegmentAt(distance);
    for (int i = 0; i < stepCount; ++i, distance += stepLength)
    {
        if (distance > length())
            return i;
        while (m_distances[size_t(index)] < distance)
            ++index;
        if (index != segment.index)
        {
            Fill(segment, index);
            // Each segment has its own cubic, so both are sampled afresh here. That also ends the
            // small error of stepping: acc changes evenly and stays exact, but vel is only
            // approximated.
            SamplePoint(distance, segment, vel, acc);
        }
        const float step = stepLength * segment.dInv;
        acc += 6.0f * step * segment.c3;
        vel += step * acc;
        radii[size_t(i)] = std::abs(CalcCurvature(vel, acc));
    }
    return stepCount;
}

float TrackSpline::GetMaxSpeed(float startDistance, float speed, float sideAccel, float brakeAccel, float minStepLength) const
{
    const float lookAhead = speed * speed / (2 * brakeAccel);
    int count = 2;
    // At 30 m/s and a braking of 10 the look-ahead is 45 m; steps of 5 m give 9 + 2 = 11 places,
    // 4.5 m apart. Capped before the conversion, as a tiny step could overflow an int.
    if (minStepLength < lookAhead)
        count = int(std::min(lookAhead / minStepLength, float(maxPoints))) + 2;
    count = std::min(count, maxPoints);
    const float step = lookAhead / float(count - 1);
    std::array<float, maxPoints> radii;
    count = Traverse(step, count, startDistance, radii);

    // Backwards from the far end. Grip is shared between cornering and braking.
    float allowed = 1000;
    for (int j = count - 1; j > 0; --j)
    {
        const float here = std::min(allowed, std::sqrt(radii[size_t(j)] * sideAccel));
        const float radius = (radii[size_t(j) - 1] + radii[size_t(j)]) / 2;
        // sideAccel is the whole grip here, and brakeAccel only sets how far to look. The limit
        // keeps the root below from going negative.
        const float cornering = std::min(sideAccel, here * here / radius);
        const float braking = std::sqrt(sideAccel * sideAccel - cornering * cornering);
        // From 20 m/s at the far end of a 4.5 m step, with 8 m/s² left for braking: the root of
        // 400 + 72, or 21.7 m/s.
        allowed = std::sqrt(here * here + 2 * step * braking);
    }
    // Still 1000, in effect no limit, if the line ended before a second radius.
    return allowed;
}
