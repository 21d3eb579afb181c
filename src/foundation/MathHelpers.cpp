/*
 * Small numeric helpers: a unit conversion, rounding up to a multiple, the curvature of a sampled
 * curve and the vertical shift of an animation curve.
 */
#include "foundation/MathHelpers.h"
#include "engine/AnimationCurve.h"
#include "engine/Math.h"

float ConvertToMphIfNeeded(float speedInKmh, bool shouldConvertToMph)
{
    return shouldConvertToMph ? speedInKmh * 0.6213712f : speedInKmh;
}

int CeilingToNearestX(int value, int x)
{
    // 12 with x = 5 leaves 2 and becomes 12 + 5 - 2 = 15, while 15 leaves 0 and stays.
    const int rest = value % x;
    return rest == 0 ? value : value + x - rest;
}

float CeilingToNearestX(float value, int x)
{
    const float rest = std::fmod(value, float(x));
    return rest == 0 ? value : value - rest + float(x);
}

float FiniteCurvature::Curvature(const SmoothFunction& x, const SmoothFunction& y, const SmoothFunction& z, float t, float h)
{
    using D = FiniteDifferences;
    const Vector3 first(D::CDiff(x, t, h), D::CDiff(y, t, h), D::CDiff(z, t, h));
    const Vector3 second(D::Diff2(x, t, h), D::Diff2(y, t, h), D::Diff2(z, t, h));
    const float speed = Length(first);
    // Dividing by the cubed speed makes the result independent of how fast t runs along the curve;
    // a circle of radius 2 gives about 0.5.
    return Length(Cross(first, second)) / (speed * speed * speed);
}

AnimationCurve CurveExtensions::MoveValues(AnimationCurve curve, float delta)
{
    for (CurveKey& key : curve.keys)
        key = {key.time, key.value + delta};
    return curve;
}
