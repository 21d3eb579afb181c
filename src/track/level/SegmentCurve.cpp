/*
 * Maps points of a straight road piece to where they lie once it is bent. The constructor reduces
 * the stage's radii and angles to a turn, a climb, a tilt or a flat cubic curve, and Move applies
 * the formula of that shape. FrameAt needs no formula of its own: it samples Move around a point
 * to learn how things there are turned.
 */
#include "track/level/SegmentCurve.h"
#include "data/records/StageRecords.h"
#include "track/level/CurveFunctions.h"

namespace LimitedTrack
{
SegmentCurve::SegmentCurve(SegmentType type, const TrackItemMetrics& piece, const StageMetaVask& stage,
                           const AdvancedTrackSegmentsParams& params, float tiltAngle)
    : m_shape(Info(type).shape), m_piece(piece)
{
    const SegmentTypeInfo& info = Info(type);
    const auto ofGrade = [&info](float first, float second, float third)
    {
        return info.grade == 1 ? first : info.grade == 2 ? second : third;
    };
    // No radius gives no angle. Move later keeps the piece's length and not the radius: 20 m on a
    // radius of 20 m turn by 45 degrees, an arc of 25.5 m radius.
    const auto angleOf = [&piece](float radius) { return radius > 0 ? std::atan2(piece.length, radius) : 0; };
    switch (m_shape)
    {
    case BendShape::Straight:
        m_tilt = tiltAngle * DegToRad;
        break;
    case BendShape::Hill:
        m_climb = angleOf(ofGrade(stage.verticalRadius, stage.verticalRadius2, 0)) * float(info.direction);
        break;
    case BendShape::Turn:
        m_turn = angleOf(ofGrade(stage.turn1Radius, stage.turn2Radius, stage.turn3Radius)) * -float(info.direction);
        break;
    case BendShape::ClimbingTurn:
        m_turn = angleOf(ofGrade(params.turn1Radius, params.turn2Radius, params.turn3Radius)) * -float(info.direction);
        // Metres gained, with the length taken along the slope: 100 m at 5 degrees rise 8.7 m. The
        // sign comes from the angle, not from the direction.
        m_climb =
            std::sin(ofGrade(params.raise1AngleDeg, params.raise2AngleDeg, params.raise3AngleDeg) * DegToRad) * piece.length;
        break;
    default:
        SetFlatCurve(info);
        m_tilt = CurvesFactory::ChooseBanking(type, params) * DegToRad * -float(info.direction);
    }
    // A hill or a plain turn sets just one of the two, and Move would divide by it if it were
    // zero.
    if (m_turn == 0 && m_climb == 0)           // the stage has no radius for it
        m_shape = BendShape::Straight;
}

// Scales four control points until the curve is as long as the piece. The last leg gives the final
// heading: for the quarter circle it points straight sideways, so a direction of 1 ends at -90
// degrees, to the right. A piece of 31.4 m is scaled by 20, the circle's radius in metres.
void SegmentCurve::SetFlatCurve(const SegmentTypeInfo& info)
{
    struct Flat
    {
        Vector2 points[4];
        float length;                          // of the curve through these points
    };
    static constexpr float arc = 0.5522848f;   // makes a quarter of a circle
    const Flat flat = m_shape == BendShape::G              ? Flat{{{0, 0}, {0, 7.9f}, {-1.4f, 9.4f}, {8.3f, 10.3f}}, 16.32f}
                      : m_shape == BendShape::E            ? Flat{{{0, 0}, {0, 2.9f}, {0.95f, 6}, {4.5f, 8}}, 9.67575f}
                      : m_shape == BendShape::AlmostDirect ? Flat{{{0, 0}, {0, 2.9f}, {0.95f, 6}, {2.9f, 8.23f}}, 8.9098f}
                                                           : Flat{{{0, 0}, {0, arc}, {1 - arc, 1}, {1, 1}}, Pi / 2};
    const float scale = m_piece.length / flat.length;
    for (int i = 0; i < 4; ++i)
        m_curve[i] = Vector2(flat.points[i].x * float(info.direction), flat.points[i].y) * scale;
    const Vector2 end = m_curve[3] - m_curve[2];
    m_turn = -std::atan2(end.x, end.y);
}

// The road leans into the bend about its outer edge. Beyond the roadside the ground stays as it is.
float SegmentCurve::Bank(Vector3 point, float t) const
{
    constexpr float roadside = 5;              // metres
    const float left = -m_piece.revLanesWidth - roadside, right = m_piece.fwdLanesWidth + roadside;
    if (point.x < left || point.x > right)
        return 0;
    const float tilt = m_tilt * (m_shape == BendShape::QuarterCircle ? BumpFunctions::ExpBumb(t) : BumpFunctions::SinBumb(t));
    // The edge towards which the road tilts keeps its height and the rest is lifted. With 4 m of
    // lanes on either side the edges lie at 9 m, so at 5 degrees the middle rises by 0.79 m.
    return std::tan(tilt) * (point.x - (tilt > 0 ? left : right));
}

Vector3 SegmentCurve::MoveOnFlatCurve(Vector3 point) const
{
    const float t = point.z / m_piece.length, s = 1 - t;
    const Vector2* p = m_curve;
    const Vector2 middle = p[0] * (s * s * s) + p[1] * (3 * s * s * t) + p[2] * (3 * s * t * t) + p[3] * (t * t * t);
    const Vector2 ahead = Normalize((p[1] - p[0]) * (s * s) + (p[2] - p[1]) * (2 * s * t) + (p[3] - p[2]) * (t * t));
    return {middle.x + point.x * ahead.y, point.y + Bank(point, t), middle.y - point.x * ahead.x};
}

Vector3 SegmentCurve::Move(Vector3 point) const
{
    const float t = point.z / m_piece.length;
    if (m_shape == BendShape::Straight)
    {
        const float tilt = m_tilt * t;
        return {point.x * std::cos(tilt) - point.y * std::sin(tilt), point.x * std::sin(tilt) + point.y * std::cos(tilt),
                point.z};
    }
    if (m_shape == BendShape::Hill)
    {
        // For a descent the radius is negative, which puts the centre below the road and lets one
        // formula serve both ways.
        const float radius = m_piece.length / m_climb, angle = t * m_climb;
        return {point.x, radius - (radius - point.y) * std::cos(angle), (radius - point.y) * std::sin(angle)};
    }
    if (m_shape != BendShape::Turn && m_shape != BendShape::ClimbingTurn)
        return MoveOnFlatCurve(point);
    const float radius = m_piece.length / m_turn, angle = t * m_turn;
    const float height = m_climb * BumpFunctions::ExpBumb(std::clamp(t, 0.0f, 1.0f) / 2);
    return {(radius + point.x) * std::cos(angle) - radius, point.y + height, (radius + point.x) * std::sin(angle)};
}

// Takes directions from the difference between two moved points, so Move must also accept points 5
// cm outside the piece. The columns are right, up, ahead and place; right is derived again from
// the other two, which keeps the frame square where the bend shears the piece.
Matrix4 SegmentCurve::FrameAt(Vector3 point) const
{
    constexpr float step = 0.05f;              // metres
    const Vector3 place = Move(point);
    const Vector3 ahead = Normalize(Move(point + Forward * step) - Move(point - Forward * step));
    const Vector3 right = Normalize(Move(point + Right * step) - Move(point - Right * step));
    const Vector3 up = Normalize(Cross(ahead, right));
    return {Vector4(Cross(up, ahead), 0), Vector4(up, 0), Vector4(ahead, 0), Vector4(place, 1)};
}
}
