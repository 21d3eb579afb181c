#pragma once
// Numbers, vectors and rotations. Left-handed: x right, y up, z forward; metres, seconds, degrees.
// Positive yaw turns right, positive pitch points the nose down, positive roll lifts the right side.
#include <algorithm>
#include <cmath>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

// A vector starts as zero, a quaternion and a matrix as "no change" (GLM_FORCE_CTOR_INIT is set for the whole build).
using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;   // constructor order is w, x, y, z; better use Euler() or AngleAxis()
using Matrix4 = glm::mat4;      // stored by columns, acts on column vectors

inline constexpr float Pi = 3.14159265f;
inline constexpr float DegToRad = Pi / 180;
inline constexpr float RadToDeg = 180 / Pi;

inline constexpr Vector3 Right{1, 0, 0};
inline constexpr Vector3 Up{0, 1, 0};
inline constexpr Vector3 Forward{0, 0, 1};

struct Color
{
    float r = 1, g = 1, b = 1, a = 1;

    bool operator==(const Color&) const = default;
};

struct Rect   // x, y is the lower left corner
{
    float x = 0, y = 0, width = 0, height = 0;

    float XMax() const { return x + width; }
    float YMax() const { return y + height; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    bool Contains(Vector2 p) const { return p.x >= x && p.x < XMax() && p.y >= y && p.y < YMax(); }
    bool operator==(const Rect&) const = default;
};

struct Bounds
{
    Vector3 center, extents;   // extents are half sizes

    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    void Add(Vector3 point);
    void Add(const Bounds& other);
};

// Numbers

inline float Clamp01(float value) { return std::clamp(value, 0.0f, 1.0f); }
inline float Sign(float value) { return value >= 0 ? 1.0f : -1.0f; }   // 0 counts as positive
inline float Square(float value) { return value * value; }

inline float LerpUnclamped(float a, float b, float t) { return a + (b - a) * t; }
inline float Lerp(float a, float b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }
inline float InverseLerp(float a, float b, float value) { return a == b ? 0 : Clamp01((value - a) / (b - a)); }
inline float MoveTowards(float from, float to, float most) { return std::abs(to - from) <= most ? to : from + Sign(to - from) * most; }

float Repeat(float value, float length);                      // in [0, length)
float DeltaAngle(float from, float to);                       // the short way, -180 to 180
float LerpAngle(float from, float to, float t);               // the short way
float SmoothStep(float from, float to, float t);
float SmoothNoise(float x, float y);                          // gradient noise, 0 to 1, smooth and repeatable

// The critically damped spring: never overshoots, however fast the target moves.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float step, float maxSpeed = 1e30f);
Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float step, float maxSpeed = 1e30f);

// Vectors

inline float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
inline Vector3 Cross(Vector3 a, Vector3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
inline float Length(Vector3 v) { return std::sqrt(Dot(v, v)); }
inline float Length(Vector2 v) { return std::sqrt(Dot(v, v)); }
inline float Distance(Vector3 a, Vector3 b) { return Length(a - b); }
inline float Distance(Vector2 a, Vector2 b) { return Length(a - b); }
inline Vector3 Normalize(Vector3 v)                           // zero when v is nearly zero
{
    const float length = Length(v);
    return length > 1e-5f ? v / length : Vector3{};
}
Vector2 Normalize(Vector2 v);
Vector3 ClampLength(Vector3 v, float most);
float Angle(Vector3 a, Vector3 b);                            // 0 to 180 degrees

inline Vector2 LerpUnclamped(Vector2 a, Vector2 b, float t) { return a + (b - a) * t; }
inline Vector3 LerpUnclamped(Vector3 a, Vector3 b, float t) { return a + (b - a) * t; }
inline Vector2 Lerp(Vector2 a, Vector2 b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }
inline Vector3 Lerp(Vector3 a, Vector3 b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }
Color LerpUnclamped(Color a, Color b, float t);
inline Color Lerp(Color a, Color b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }

// Rotations

Quaternion Euler(float pitch, float yaw, float roll);         // degrees about x, y, z; applies z, then x, then y
inline Quaternion Euler(Vector3 degrees) { return Euler(degrees.x, degrees.y, degrees.z); }
Vector3 EulerAngles(Quaternion rotation);                     // 0 to 360 each
Quaternion AngleAxis(float degrees, Vector3 axis);
Quaternion LookRotation(Vector3 forward, Vector3 up = Up);
Quaternion FromToRotation(Vector3 from, Vector3 to);
inline Quaternion Inverse(Quaternion q) { return {q.w, -q.x, -q.y, -q.z}; }   // q has length 1
Quaternion Slerp(Quaternion a, Quaternion b, float t);        // clamped, the short way
float Angle(Quaternion a, Quaternion b);

// Matrices

Matrix4 Pose(Vector3 position, Quaternion rotation, Vector3 scale = {1, 1, 1});   // T x R x S
Matrix4 InverseOf(const Matrix4& matrix);
inline Vector3 TransformPoint(const Matrix4& m, Vector3 p) { return Vector3(m * Vector4(p, 1)); }
inline Vector3 TransformDirection(const Matrix4& m, Vector3 d) { return Vector3(m * Vector4(d, 0)); }
