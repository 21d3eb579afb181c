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

struct CurvesFactory
{
    static bool IsFixedTurnCurve(SegmentType type) { return type >= SegmentType::CL1 && type <= SegmentType::IR2; }
    static bool IsAdvancedCurve(SegmentType type) { return type >= SegmentType::CL1 && type <= SegmentType::UR3; }
    static float ChooseBanking(SegmentType type, const AdvancedTrackSegmentsParams& params);       // degrees
};

// The middle of a bent piece. `z` is metres along the straight piece; a curvature is 1 / radius in metres.
class CurveMeasures
{
public:
    explicit CurveMeasures(const SegmentCurve& curve);         // which must outlive it

    float GetCurvature(float z) const;
    float GetNormalizedCurvature(float z) const;               // as a share of the greatest

    // Spare
    float GetBendDirection() const { return m_curve.turnAngleDeg() >= 0 ? -1 : 1; }    // -1 is left
    float GetUnitLengthXZ() const;                             // seen from above, as a share of the straight piece
    float GetConnectionAngleXZ(float stepBack) const;          // degrees turned up to so many metres before the end, unsigned
    float GetCurvatureXZ(float z) const;                       // seen from above; positive to the left
    float GetNormalizedCurvatureXZ(float z) const;
    bool IsConstantCurvature() const;

private:
    SmoothFunction Along(int axis) const;

    static constexpr float sampleStep = 0.5f;                  // metres
    static constexpr float measureStep = 0.01f;                // of a piece's length
    const SegmentCurve& m_curve;
    float m_mostCurvature = 0;
};

struct SplinePointsTessellator
{
    // Gives a straight line enough points to be bent: one every 30 m where it stays straight, every 3 m in the sharpest
    // stretch. A line that has more already keeps them.
    static void Tessellate(SegmentType type, TrackSpline& spline, const SegmentCurve& curve);
};
}
