/*
 * Computes the bend of a road piece with numbers alone, without touching the scene. BentCurve's
 * constructor walks the curve in short steps and stores a position and direction for each. PlaceOf
 * then finds the step that carries a point, draws distant land together through LandRoom::Fit and
 * fades out the roll.
 */
#include "track/road/Bending.h"

float ShareOfTurn(float t, float sharpness)
{
    // This polynomial is flat at both ends, and sharpness blends from t towards it. At t = 0.25 it
    // is 0.10, so a sharpness of 0.5 gives 0.18.
    const float smooth = t * t * t * (t * (6 * t - 15) + 10);
    return sharpness * (smooth - t) + t;
}

// Squeezes the strip from roadside to reach into the room interpolated at that share. With a reach
// of 117 m and room for 67 m, a point at 67 m comes to 17 + 50 * 50 / 100 = 42 m. A list that is
// not empty needs at least two entries.
float LandRoom::Fit(float across, float share) const
{
    constexpr float roadside = 17;             // metres from the middle: the road, its rails and posts stay as they are
    const float away = std::abs(across);
    if (sides.empty() || away <= roadside)
        return across;
    const float place = Clamp01(share) * float(sides.size() - 1);
    const size_t index = std::min(size_t(place), sides.size() - 2);
    const auto roomAt = [&](const Sides& here) { return across < 0 ? here.left : here.right; };
    const float room = Lerp(roomAt(sides[index]), roomAt(sides[index + 1]), place - float(index));
    return Sign(across) * (roadside + (away - roadside) * (room - roadside) / (reach - roadside));
}

namespace
{
float Blend(float a, float b, float t, float sharpness)
{
    return a + (b - a) * ShareOfTurn(t, sharpness);
}

Vector3 ForwardOf(Vector3 direction)
{
    return Euler(direction) * Forward;
}
}

BentCurve::BentCurve(const CurveEnd& start, const CurveShape& shape, float length, const BendSettings& settings)
    : m_start(start), m_length(length), m_settings(settings)
{
    const float step = settings.segmentLength;
    const int count = std::max(int(std::ceil(length / step)), 1);
    // The turn is added to the heading at the start, while pitch and roll are final values
    // whatever the start has.
    const Vector3 target(shape.angles.x, start.direction.y + shape.angles.y, shape.angles.z);
    m_segments.resize(size_t(count));
    m_segments[0] = {start.position, start.direction};
    for (int i = 1; i < count; ++i)
    {
        Segment& before = m_segments[size_t(i) - 1];
        Segment& segment = m_segments[size_t(i)];
        const float t = float(i) / float(count);
        segment.position = before.position + ForwardOf(before.direction) * step;
        segment.direction = {Blend(start.direction.x, target.x, t, shape.sharpness),
                             Blend(start.direction.y, target.y, t, shape.sharpness),
                             Blend(start.direction.z, target.z, t, 1)};
        // Needs the direction that follows, so the last segment keeps a zero delta and runs
        // straight.
        before.directionDelta = segment.direction - before.direction;
    }

    const int whole = int(length / step);
    const Segment last = SegmentAt(whole);
    const float rest = length - step * float(whole);
    m_end = {last.position + ForwardOf(last.direction) * rest, last.direction + last.directionDelta * (rest / step)};
}

Segment BentCurve::SegmentAt(int index) const
{
    const int beyond = index - int(m_segments.size()) + 1;
    if (beyond <= 0)
        return m_segments[size_t(index)];
    Segment last = m_segments.back();
    last.position += ForwardOf(last.direction) * (float(beyond) * m_settings.segmentLength);
    return last;
}

BentCurve::Place BentCurve::PlaceOf(Vector3 straight) const
{
    const float step = m_settings.segmentLength;
    const int index = std::max(int(std::floor(straight.z / step)), 0);
    const float along = straight.z - step * float(index);
    Segment segment = SegmentAt(index);
    segment.direction += segment.directionDelta * (along / step);

    const float across = m_settings.room.Fit(straight.x, straight.z / m_length);
    // With the range 20 to 25 m, a point at 22 m keeps 60 percent of the roll and one at 25 m
    // none. An empty range cuts it off without a division.
    const float fade = m_settings.unbankRange.max - m_settings.unbankRange.min;
    const float away = std::abs(across) - m_settings.unbankRange.min;
    if (away > 0)
        segment.direction.z *= away < fade ? 1 - away / fade : 0;
    return {segment.GetTM(), {across, straight.y, along}};
}
