// Vector arithmetic of the car dynamics. Functions are static so that other parts of the game may have their own.
#pragma once

#include "rezo/Rezo.h"
#include <cmath>

using Vec3 = RZ_Vec3;

constexpr float pi = 3.14159265f;
constexpr float degree = pi / 180;           // radians
// Multiply rad/s by this to get rpm, divide rpm by it to get rad/s: 1000 rpm / 9.549 is about
// 104.7 rad/s.
constexpr float rpmPerRadian = 30 / pi;      // rpm of 1 rad/s
constexpr float wattsPerHorsepower = 735.4987f;

static inline Vec3 operator+(const Vec3& a, const Vec3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
static inline Vec3 operator-(const Vec3& a, const Vec3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
static inline Vec3 operator-(const Vec3& a) { return {-a.x, -a.y, -a.z}; }
static inline Vec3 operator*(const Vec3& a, float k) { return {a.x * k, a.y * k, a.z * k}; }
static inline Vec3& operator+=(Vec3& a, const Vec3& b) { return a = a + b; }

static inline float Dot(const Vec3& a, const Vec3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

// The order matters, as swapping a and b flips the sign. Right cross up gives front: {1, 0, 0} and
// {0, 1, 0} make {0, 0, 1}.
static inline Vec3 Cross(const Vec3& a, const Vec3& b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

static inline float Length(const Vec3& a) { return std::sqrt(Dot(a, a)); }

static inline Vec3 Normalized(const Vec3& a, const Vec3& whenZero)
{
    const float length = Length(a);
    // Too short a vector has no usable direction, and dividing by its length could give infinity
    // or NaN. A NaN length fails the test too and yields whenZero, which is returned as it is, not
    // scaled to length 1.
    return length > 1e-6f ? a * (1 / length) : whenZero;
}

// One sum is enough, since NaN or infinity in a component carries through it, and opposite
// infinities add up to NaN.
static inline bool IsFinite(const Vec3& a) { return std::isfinite(a.x + a.y + a.z); }

// NaN fails both comparisons and comes back unchanged.
static inline float Clamp(float value, float low, float high) { return value < low ? low : value > high ? high : value; }
static inline float Clamp01(float value) { return Clamp(value, 0, 1); }
// The share is not clamped, so values outside 0..1 run past a or b.
static inline float Mix(float a, float b, float share) { return a + (b - a) * share; }

// Moves value towards target by at most step.
static inline float Approach(float value, float target, float step)
{
    // A step of 0.3 takes 0.9 to 1, not 1.2, when the target is 1. The step must not be negative,
    // or the bounds swap.
    return value + Clamp(target - value, -step, step);
}

// Turns by b, then by a.
static inline RZ_Quat Multiply(const RZ_Quat& a, const RZ_Quat& b)
{
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y,
            a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
            a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w,
            a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

// The axis must have length 1, or the result is no unit quaternion.
static inline RZ_Quat Rotation(const Vec3& axis, float angle)
{
    const float sine = std::sin(angle / 2);
    return {axis.x * sine, axis.y * sine, axis.z * sine, std::cos(angle / 2)};
}
