/*
 * Does the longer maths of the engine: growing boxes, wrapping angles, smooth noise, damped
 * springs, rotations and matrices. No function keeps state between calls; a spring's velocity
 * belongs to the caller, who hands the same variable back at each step. Angles come and go in
 * degrees and become radians only around the trigonometry. Vectors too short to have a direction
 * normalise to zero, and LookRotation and FromToRotation test for that zero to choose a fallback.
 */
#include "engine/Math.h"
#include "engine/Describe.h"
#include <cstdint>

DESCRIBE(Vector2, FIELD(x), FIELD(y));
DESCRIBE(Vector3, FIELD(x), FIELD(y), FIELD(z));
DESCRIBE(Vector4, FIELD(x), FIELD(y), FIELD(z), FIELD(w));
DESCRIBE(Quaternion, FIELD(x), FIELD(y), FIELD(z), FIELD(w));
DESCRIBE(Color, FIELD(r), FIELD(g), FIELD(b), FIELD(a));
DESCRIBE(Rect, FIELD(x), FIELD(y), FIELD(width), FIELD(height));
DESCRIBE(Bounds, FIELD(center), FIELD(extents));

void Bounds::Add(Vector3 point)
{
    Add(Bounds{point, {}});
}

void Bounds::Add(const Bounds& other)
{
    // Works on corners, then goes back to centre and half sizes: a box from 0 to 2 joined with a
    // point at 4 gives low 0 and high 4, so centre 2 and extents 2.
    const Vector3 low = glm::min(Min(), other.Min());
    const Vector3 high = glm::max(Max(), other.Max());
    center = (low + high) * 0.5f;
    extents = (high - low) * 0.5f;
}

float Repeat(float value, float length)
{
    // floor rounds down, so negative values wrap too: -30 with length 360 gives -30 + 360 = 330.
    // The clamp holds back rounding errors at the ends.
    return std::clamp(value - std::floor(value / length) * length, 0.0f, length);
}

float DeltaAngle(float from, float to)
{
    // From 350 to 10 the difference -340 wraps to 20; from 10 to 350 it wraps to 340, which
    // becomes -20.
    const float delta = Repeat(to - from, 360);
    return delta > 180 ? delta - 360 : delta;
}

float LerpAngle(float from, float to, float t)
{
    return from + DeltaAngle(from, to) * Clamp01(t);
}

float SmoothStep(float from, float to, float t)
{
    t = Clamp01(t);
    return LerpUnclamped(from, to, t * t * (3 - 2 * t));
}

namespace
{
// A slope for each corner of the unit grid, chosen by hashing the corner.
float CornerSlope(int x, int y, float dx, float dy)
{
    uint32_t hash = uint32_t(x) * 0x9E3779B1u ^ uint32_t(y) * 0x85EBCA77u;
    hash ^= hash >> 15;
    hash *= 0x2C1B3C6Du;
    hash ^= hash >> 12;
    constexpr float d = 0.70710678f;
    constexpr float slopes[8][2] = {{1, 0}, {d, d}, {0, 1}, {-d, d}, {-1, 0}, {-d, -d}, {0, -1}, {d, -d}};
    const float* slope = slopes[hash & 7];
    return slope[0] * dx + slope[1] * dy;
}

// Its first and second derivatives are 0 at t = 0 and t = 1, so neighbouring cells meet without a
// crease.
float Fade(float t)
{
    return t * t * t * (t * (t * 6 - 15) + 10);
}
}

float SmoothNoise(float x, float y)
{
    const float left = std::floor(x), low = std::floor(y);
    const int ix = int(left), iy = int(low);
    const float dx = x - left, dy = y - low;
    const float u = Fade(dx), v = Fade(dy);
    const float bottom = LerpUnclamped(CornerSlope(ix, iy, dx, dy), CornerSlope(ix + 1, iy, dx - 1, dy), u);
    const float top = LerpUnclamped(CornerSlope(ix, iy + 1, dx, dy - 1), CornerSlope(ix + 1, iy + 1, dx - 1, dy - 1), u);
    // Unit slopes that all point at the middle of a cell give about 0.7071 there; the factor turns
    // that into 0.5, so the result fills 0 to 1.
    return Clamp01(0.5f + LerpUnclamped(bottom, top, v) * 0.70710678f);
}

// How much of `change` is left after a step, on a spring that never swings past its rest.
template<class Value>
static Value PullBack(Value change, Value& velocity, float smoothTime, float step)
{
    // With smoothTime 0.5, step 0.1, change 1 and no velocity: omega is 4, x 0.4, decay 0.670 and
    // pull 0.4, so velocity becomes -1.07 and 0.938 of the change is left.
    const float omega = 2 / smoothTime;
    const float x = omega * step;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);   // close to exp(-x)
    const Value pull = (velocity + omega * change) * step;
    velocity = (velocity - omega * pull) * decay;
    return (change + pull) * decay;
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float step, float maxSpeed)
{
    if (step <= 0)
        return current;
    smoothTime = std::max(0.0001f, smoothTime);
    const float most = maxSpeed * smoothTime;
    // A shortened change makes the spring aim at a nearer point, current - change, which limits
    // the speed.
    const float change = std::clamp(current - target, -most, most);
    const float result = current - change + PullBack(change, velocity, smoothTime, step);
    if ((target > current) != (result > target))
        return result;
    velocity = 0;                                  // it would pass the target: stop there
    return target;
}

Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float step, float maxSpeed)
{
    if (step <= 0)
        return current;
    smoothTime = std::max(0.0001f, smoothTime);
    const Vector3 change = ClampLength(current - target, maxSpeed * smoothTime);
    const Vector3 result = current - change + PullBack(change, velocity, smoothTime, step);
    if (Dot(target - current, result - target) <= 0)
        return result;
    velocity = {};
    return target;
}

Vector2 Normalize(Vector2 v)
{
    const float length = Length(v);
    return length > 1e-5f ? v / length : Vector2{};
}

Vector3 ClampLength(Vector3 v, float most)
{
    const float length = Length(v);
    return length > most ? v / length * most : v;
}

float Angle(Vector3 a, Vector3 b)
{
    const float lengths = std::sqrt(Dot(a, a) * Dot(b, b));
    // Rounding can push the cosine just past 1, where acos gives NaN.
    return lengths < 1e-15f ? 0 : std::acos(std::clamp(Dot(a, b) / lengths, -1.0f, 1.0f)) * RadToDeg;
}

Color LerpUnclamped(Color a, Color b, float t)
{
    return {LerpUnclamped(a.r, b.r, t), LerpUnclamped(a.g, b.g, t), LerpUnclamped(a.b, b.b, t), LerpUnclamped(a.a, b.a, t)};
}

Quaternion AngleAxis(float degrees, Vector3 axis)
{
    axis = Normalize(axis);
    const float half = degrees * DegToRad / 2;
    const float s = std::sin(half);
    return {std::cos(half), axis.x * s, axis.y * s, axis.z * s};
}

Quaternion Euler(float pitch, float yaw, float roll)
{
    return AngleAxis(yaw, Up) * AngleAxis(pitch, Right) * AngleAxis(roll, Forward);
}

Vector3 EulerAngles(Quaternion q)
{
    // Undoes the order used in Euler, so the two must change together. Pitch is found within -90
    // to 90: Euler(120, 0, 0) comes back as 60, 180, 180.
    const Vector3 right = q * Right, up = q * Up, forward = q * Forward;
    const float pitch = std::asin(std::clamp(-forward.y, -1.0f, 1.0f)) * RadToDeg;
    float yaw, roll;
    if (std::abs(forward.y) < 0.99999f)
    {
        yaw = std::atan2(forward.x, forward.z) * RadToDeg;
        roll = std::atan2(right.y, up.y) * RadToDeg;
    }
    else   // looking straight up or down: yaw and roll are one turn, call it yaw
    {
        yaw = std::atan2(-right.z, right.x) * RadToDeg;
        roll = 0;
    }
    return {Repeat(pitch, 360), Repeat(yaw, 360), Repeat(roll, 360)};
}

Quaternion LookRotation(Vector3 forward, Vector3 up)
{
    forward = Normalize(forward);
    if (forward == Vector3{})
        return {};
    Vector3 right = Normalize(Cross(up, forward));
    if (right == Vector3{})   // looking along up
        return FromToRotation(Forward, forward);
    return Quaternion(glm::mat3(right, Cross(forward, right), forward));
}

Quaternion FromToRotation(Vector3 from, Vector3 to)
{
    const float angle = Angle(from, to);
    Vector3 axis = Normalize(Cross(from, to));
    // Parallel or opposite vectors have no usable cross product, yet a half turn needs an axis:
    // take one at right angles to from, using whichever of Up and Right is not close to it.
    if (axis == Vector3{})
        axis = Normalize(Cross(from, std::abs(Normalize(from).y) < 0.9f ? Up : Right));
    return AngleAxis(angle, axis);
}

Quaternion Slerp(Quaternion a, Quaternion b, float t)
{
    return glm::slerp(a, b, Clamp01(t));
}

float Angle(Quaternion a, Quaternion b)
{
    // q and -q are the same rotation, hence the abs.
    return 2 * std::acos(std::min(std::abs(glm::dot(a, b)), 1.0f)) * RadToDeg;
}

Matrix4 Pose(Vector3 position, Quaternion rotation, Vector3 scale)
{
    const glm::mat3 turn(rotation);
    return {Vector4(turn[0] * scale.x, 0), Vector4(turn[1] * scale.y, 0), Vector4(turn[2] * scale.z, 0), Vector4(position, 1)};
}

Matrix4 InverseOf(const Matrix4& matrix)
{
    return glm::inverse(matrix);
}
