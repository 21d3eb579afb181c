/*
 * Bends a straight piece by a height profile: points are lifted, and normals are turned to stand
 * on the slope.
 */
#include "track/spare/SlopeTransform.h"

namespace LimitedTrack
{
Vector3 CurvesTransformHelper::Rotate(Vector3 v, int from, int to, float angle)
{
    // Both values are read before either is written, since the second result needs the old first
    // one.
    const float a = v[from], b = v[to], sine = std::sin(angle), cosine = std::cos(angle);
    v[from] = a * cosine - b * sine;
    v[to] = a * sine + b * cosine;
    return v;
}

float CurvesTransformHelper::CalcHeightTransformNormalRotation(const SmoothFunction& height, float t, float length)
{
    // Dividing by the length turns rise per share into rise per metre. A rise of 5 per share over
    // 100 metres is a slope of 0.05, about -2.9 degrees.
    return -std::atan(FiniteDifferences::UnitDiff(height, t, 0.001f) / length);
}

void SlopeTransform::Transform(float length, Vector3& point, Vector3& normal) const
{
    const float t = point.z / length;
    const SmoothFunction height = [this](float at) { return HeightAt(at); };
    point.y += height(t);
    normal = CurvesTransformHelper::RotateYZ(normal, CurvesTransformHelper::CalcHeightTransformNormalRotation(height, t, length));
}
}
