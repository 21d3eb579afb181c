#pragma once
// Functions of a share t of a road piece, and what bends a straight piece by its heights alone.
#include "track/level/CurveFunctions.h"

namespace LimitedTrack
{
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
}
