/*
 * Gives bump shapes and banking for road pieces, and measures how sharply a piece bends along its
 * length. The measures scan the curve once for its sharpest place, and the tessellator uses each
 * place's share of that to set points closer where the bend is tighter.
 */
#include "track/level/CurveFunctions.h"
#include "data/records/StageRecords.h"

namespace LimitedTrack
{
float BumpFunctions::SinBumb(float t)
{
    return t > 0 && t < 1 ? Square(std::sin(t * Pi)) : 0;
}

float BumpFunctions::ExpBumb(float t)
{
    const float u = 2 * t - 1;
    // At t = 0.25, u is -0.5 and the result some 0.72; the check keeps the divisor from 0 at both
    // ends.
    return std::abs(u) < 1 ? std::exp(1 - 1 / (1 - u * u)) : 0;
}

float CurvesFactory::ChooseBanking(SegmentType type, const AdvancedTrackSegmentsParams& params)
{
    if (!IsFixedTurnCurve(type))
        return 0;
    return Info(type).grade == 1 ? params.banking1AngleDeg : params.banking2AngleDeg;
}

// Measures

CurveMeasures::CurveMeasures(const SegmentCurve& curve) : m_curve(curve)
{
    for (float z = 0; z < curve.length() + sampleStep / 2; z += sampleStep)
        m_mostCurvature = std::max(m_mostCurvature, GetCurvature(z));
}

SmoothFunction CurveMeasures::Along(int axis) const
{
    // The function holds this object, so it must not outlive it.
    return [this, axis](float t) { return m_curve.Move({0, 0, t * m_curve.length()})[axis]; };
}

float CurveMeasures::GetCurvature(float z) const
{
    return FiniteCurvature::Curvature(Along(0), Along(1), Along(2), z / m_curve.length(), measureStep);
}

float CurveMeasures::GetNormalizedCurvature(float z) const
{
    const float curvature = GetCurvature(z);
    // A place between two samples may be sharper than the greatest one found, hence the larger
    // divisor: the share stays within 1.
    return m_mostCurvature > 0 ? curvature / std::max(m_mostCurvature, curvature) : 0;
}

void SplinePointsTessellator::Tessellate(SegmentType type, TrackSpline& spline, const SegmentCurve& curve)
{
    constexpr float finest = 3, widest = 30;   // metres
    const std::vector<Vector3>& old = spline.localPoints();
    if (!CurvesFactory::IsAdvancedCurve(type) || old.size() < 2)
        return;
    const CurveMeasures measures(curve);
    const auto at = [&old](float z) { return Vector3(old.front().x, old.front().y, z); };
    std::vector<Vector3> points{at(0)};
    float budget = widest - finest;
    for (float z = finest; z < curve.length() - 2 * finest; z += finest)
    {
        // After a point the budget is 30. A straight step costs 3, so ten steps pass; half the
        // greatest curvature costs 16.5, so two do; the sharpest costs 30, so each step sets a
        // point.
        budget -= Lerp(finest, widest, measures.GetNormalizedCurvature(z));
        if (budget > 0)
            continue;
        points.push_back(at(z));
        budget = widest;
    }
    points.push_back(at(curve.length()));
    // The points were made from z = 0 upwards; a line that ran the other way keeps its direction.
    if (old.front().z > old.back().z)
        std::ranges::reverse(points);
    if (points.size() > old.size())
        spline.SetLocalPoints(points);
}
}
