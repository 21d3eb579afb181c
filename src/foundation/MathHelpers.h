#pragma once
#include <functional>

struct AnimationCurve;

float ConvertToMphIfNeeded(float speedInKmh, bool shouldConvertToMph);
int CeilingToNearestX(int value, int x);
float CeilingToNearestX(float value, int x);

template<class T>
struct ValueChangeConstraints                            // how game data lets a value rise and fall
{
    T addValueStep{}, subValueStep{}, minValue{}, maxValue{};
};

// Derivatives and curvature of a curve that is only known by its points, t in 0 to 1, with steps of h.
using SmoothFunction = std::function<float(float t)>;

struct FiniteDifferences
{
    static float CDiff(const SmoothFunction& f, float t, float h) { return (f(t + h / 2) - f(t - h / 2)) / h; }
    static float Diff2(const SmoothFunction& f, float t, float h) { return (f(t + h) - 2 * f(t) + f(t - h)) / (h * h); }

    // Spare: spare/MathHelpers.cpp
    static float RDiff(const SmoothFunction& f, float t, float h) { return (f(t + h) - f(t)) / h; }
    static float LDiff(const SmoothFunction& f, float t, float h) { return (f(t) - f(t - h)) / h; }
    static float UnitDiff(const SmoothFunction& f, float t, float h);      // never asks outside 0 to 1
};

struct FiniteCurvature
{
    static float Curvature(const SmoothFunction& x, const SmoothFunction& y, const SmoothFunction& z, float t, float h);

    // Spare: spare/MathHelpers.cpp
    static float UnitLengthXZ(const SmoothFunction& x, const SmoothFunction& z, float dl, float dh);
    static float CurvatureXZ(const SmoothFunction& x, const SmoothFunction& z, float t, float h);   // signed
};

struct CurveExtensions
{
    static AnimationCurve MoveValues(AnimationCurve curve, float delta);   // its keys lose their slopes
};
