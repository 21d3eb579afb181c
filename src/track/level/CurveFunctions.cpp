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
    return std::abs(u) < 1 ? std::exp(1 - 1 / (1 - u * u)) : 0;
}

float CurvesFactory::ChooseBanking(SegmentType type, const AdvancedTrackSegmentsParams& params)
{
    if (!IsFixedTurnCurve(type))
        return 0;
    return Info(type).grade == 1 ? params.banking1AngleDeg : params.banking2AngleDeg;
}

Vector3 CurvesTransformHelper::Rotate(Vector3 v, int from, int to, float angle)
{
    const float a = v[from], b = v[to], sine = std::sin(angle), cosine = std::cos(angle);
    v[from] = a * cosine - b * sine;
    v[to] = a * sine + b * cosine;
    return v;
}

float CurvesTransformHelper::CalcHeightTransformNormalRotation(const SmoothFunction& height, float t, float length)
{
    return -std::atan(FiniteDifferences::UnitDiff(height, t, 0.001f) / length);
}

void SlopeTransform::Transform(float length, Vector3& point, Vector3& normal) const
{
    const float t = point.z / length;
    const SmoothFunction height = [this](float at) { return HeightAt(at); };
    point.y += height(t);
    normal = CurvesTransformHelper::RotateYZ(normal, CurvesTransformHelper::CalcHeightTransformNormalRotation(height, t, length));
}

// Measures

constexpr float measureStep = 0.01f;           // of a piece's length

CurveMeasures::CurveMeasures(const SegmentCurve& curve) : m_curve(curve)
{
    constexpr float step = 0.5f;               // metres
    for (float z = 0; z < curve.length() + step / 2; z += step)
    {
        const float curvature = GetCurvature(z);
        m_leastCurvature = std::min(m_leastCurvature, curvature);
        m_mostCurvature = std::max(m_mostCurvature, curvature);
        m_mostCurvatureXZ = std::max(m_mostCurvatureXZ, std::abs(GetCurvatureXZ(z)));
    }
}

SmoothFunction CurveMeasures::Along(int axis) const
{
    return [this, axis](float t) { return m_curve.Move({0, 0, t * m_curve.length()})[axis]; };
}

float CurveMeasures::GetUnitLengthXZ() const
{
    return FiniteCurvature::UnitLengthXZ(Along(0), Along(2), 0.001f, measureStep) / m_curve.length();
}

float CurveMeasures::GetConnectionAngleXZ(float stepBack) const
{
    const Vector4 ahead = m_curve.FrameAt({0, 0, m_curve.length() - stepBack})[2];
    return std::abs(std::atan2(ahead.x, ahead.z)) * RadToDeg;
}

float CurveMeasures::GetCurvature(float z) const
{
    return FiniteCurvature::Curvature(Along(0), Along(1), Along(2), z / m_curve.length(), measureStep);
}

float CurveMeasures::GetCurvatureXZ(float z) const
{
    return FiniteCurvature::CurvatureXZ(Along(0), Along(2), z / m_curve.length(), measureStep);
}

static float ShareOfMost(float value, float most)
{
    return most > 0 ? value / std::max(most, std::abs(value)) : 0;
}

float CurveMeasures::GetNormalizedCurvature(float z) const
{
    return ShareOfMost(GetCurvature(z), m_mostCurvature);
}

float CurveMeasures::GetNormalizedCurvatureXZ(float z) const
{
    return ShareOfMost(GetCurvatureXZ(z), m_mostCurvatureXZ);
}

bool CurveMeasures::IsConstantCurvature() const
{
    return m_leastCurvature >= 0.95f * m_mostCurvature;        // differences of floats are no finer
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
        budget -= Lerp(finest, widest, measures.GetNormalizedCurvature(z));
        if (budget > 0)
            continue;
        points.push_back(at(z));
        budget = widest;
    }
    points.push_back(at(curve.length()));
    if (old.front().z > old.back().z)
        std::ranges::reverse(points);
    if (points.size() > old.size())
        spline.SetLocalPoints(points);
}
}
