#pragma once
// What shapes of road pieces are made of, and what can be measured on them.
#include "foundation/MathHelpers.h"
#include "track/level/SegmentCurve.h"

namespace LimitedTrack
{
struct BumpFunctions                           // from 0 to 1 and back to 0 over t from 0 to 1, flat at both ends
{
    static float SinBumb(float t);
    static float ExpBumb(float t);
};

struct BasicFunctions
{
    static float Zero(float) { return 0; }
    static float Identity(float t) { return t; }
    static SmoothFunction Scale(float factor, SmoothFunction f = Identity) { return [=](float t) { return factor * f(t); }; }
    static SmoothFunction Negate(SmoothFunction f) { return Scale(-1, std::move(f)); }
    static SmoothFunction Pow(float power, SmoothFunction f) { return [=](float t) { return std::pow(f(t), power); }; }
    static SmoothFunction Square(SmoothFunction f) { return Pow(2, std::move(f)); }
    static SmoothFunction Cube(SmoothFunction f) { return Pow(3, std::move(f)); }
};

struct CurvesFactory
{
    static bool IsFixedTurnCurve(SegmentType type) { return type >= SegmentType::CL1 && type <= SegmentType::IR2; }
    static bool IsAdvancedCurve(SegmentType type) { return type >= SegmentType::CL1 && type <= SegmentType::UR3; }
    static float ChooseBanking(SegmentType type, const AdvancedTrackSegmentsParams& params);       // degrees
};

// Angles are radians. A rotation turns the first axis of its name towards the second.
struct CurvesTransformHelper
{
    static float AvgCurvatureRadius(float length) { return 2 * length / Pi; }          // of a quarter circle so long
    static float FlatDistanceXZ(Vector3 a, Vector3 b) { return std::hypot(a.x - b.x, a.z - b.z); }
    static Vector3 RotateXY(Vector3 v, float angle) { return Rotate(v, 0, 1, angle); }
    static Vector3 RotateXZ(Vector3 v, float angle) { return Rotate(v, 0, 2, angle); }
    static Vector3 RotateYZ(Vector3 v, float angle) { return Rotate(v, 1, 2, angle); }

    // The angle for RotateYZ that stands a normal on a profile of heights, at the share t of a piece of that length.
    static float CalcHeightTransformNormalRotation(const SmoothFunction& height, float t, float length);

private:
    static Vector3 Rotate(Vector3 v, int from, int to, float angle);
};

// Lifts a piece of that length by `signedHeight` metres from its start to its end; both stay level.
struct SlopeTransform
{
    float signedHeight = 0;

    float HeightAt(float t) const { return signedHeight * Square(BumpFunctions::SinBumb(t / 2)); }
    void Transform(float length, Vector3& point, Vector3& normal) const;
};

// The middle of a bent piece. `z` is metres along the straight piece; a curvature is 1 / radius in metres.
class CurveMeasures
{
public:
    explicit CurveMeasures(const SegmentCurve& curve);         // which must outlive it

    float GetBendDirection() const { return m_curve.turnAngleDeg() >= 0 ? -1 : 1; }    // -1 is left
    float GetUnitLengthXZ() const;                             // seen from above, as a share of the straight piece
    float GetConnectionAngleXZ(float stepBack) const;          // degrees turned up to so many metres before the end, unsigned
    float GetCurvature(float z) const;
    float GetCurvatureXZ(float z) const;                       // seen from above; positive to the left
    float GetNormalizedCurvature(float z) const;               // as a share of the greatest
    float GetNormalizedCurvatureXZ(float z) const;
    bool IsConstantCurvature() const;

private:
    SmoothFunction Along(int axis) const;

    const SegmentCurve& m_curve;
    float m_leastCurvature = std::numeric_limits<float>::max(), m_mostCurvature = 0, m_mostCurvatureXZ = 0;
};

struct SplinePointsTessellator
{
    // Gives a straight line enough points to be bent: one every 30 m where it stays straight, every 3 m in the sharpest
    // stretch. A line that has more already keeps them.
    static void Tessellate(SegmentType type, TrackSpline& spline, const SegmentCurve& curve);
};
}
