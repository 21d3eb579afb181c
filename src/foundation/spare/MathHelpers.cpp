/*
 * Estimates slopes, length and curvature of curves given as functions, from samples a small step
 * apart.
 */
#include "foundation/MathHelpers.h"
#include "engine/Math.h"

float FiniteDifferences::UnitDiff(const SmoothFunction& f, float t, float h)
{
    // RDiff serves the start and LDiff the end of the range from 0 to 1: with h = 0.1, t below 0.2
    // and t from about 0.8.
    if (t < 2 * h)
        return RDiff(f, t, h);
    return t + 2 * h < 1 ? CDiff(f, t, h) : LDiff(f, t, h);
}

float FiniteCurvature::UnitLengthXZ(const SmoothFunction& x, const SmoothFunction& z, float dl, float dh)
{
    float length = 0;
    for (float t = 0; t < 1 + dl / 2; t += dl)
        length += Length(Vector2(FiniteDifferences::UnitDiff(x, t, dh), FiniteDifferences::UnitDiff(z, t, dh))) * dl;
    return length;
}

float FiniteCurvature::CurvatureXZ(const SmoothFunction& x, const SmoothFunction& z, float t, float h)
{
    const float dx = FiniteDifferences::CDiff(x, t, h), dz = FiniteDifferences::CDiff(z, t, h);
    const float ddx = FiniteDifferences::Diff2(x, t, h), ddz = FiniteDifferences::Diff2(z, t, h);
    // Signed by the turning direction; a circle of radius 2 gives 4 / 8, so 0.5 or -0.5.
    return (dx * ddz - dz * ddx) / std::pow(dx * dx + dz * dz, 1.5f);
}
