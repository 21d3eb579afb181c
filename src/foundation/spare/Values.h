#pragma once
// Values that fade, stay in bounds or follow a median, and flat matrices.
#include "engine/Math.h"
#include <fmt/format.h>
#include <stdexcept>
#include <string>
#include <vector>

struct AnimationCurve;

float GetLastKeyTime(const AnimationCurve& curve);                         // throws without keys
float GetRatioByCurrentMinMax(float current, float min, float max);        // 0 to 1
int GreatestCommonDivisor(const std::vector<int>& numbers);                // not of an empty list
inline float Remap(float value, float from1, float to1, float from2, float to2)
{
    return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
}

// A value that fades to its target in a straight line.
class EnvelopeF
{
public:
    explicit EnvelopeF(float value = 0) : m_value(value), m_desired(value) {}

    float Get() const { return m_value; }
    float GetOverFade() const { return m_overFade; }     // seconds by which the last step passed the end
    bool IsFading() const { return m_left > 0; }
    bool JustFinished() const { return m_justFinished; }

    void Set(float value);                               // jumps
    void Set(float value, float speed);                  // units a second; jumps when not above 0
    void SetWithTime(float value, float time);           // seconds
    void FinishNow();
    bool TimePass(float seconds);                        // true while it is still fading

private:
    float m_value = 0, m_speed = 0, m_desired = 0;
    float m_left = 0, m_overFade = 0;
    bool m_justFinished = false;
};

// Holds a value between two bounds: a strong one refuses what is outside, a weak one takes the nearest bound.
template<class T>
class BoundedValue
{
public:
    BoundedValue(T lower, T upper) : min(std::min(lower, upper)), max(upper) {}
    virtual ~BoundedValue() = default;

    const T min, max;
    const T& value() const { return m_val; }
    void SetValue(const T& value) { m_val = BoundedAssign(value); }

protected:
    virtual T BoundedAssign(const T& value) = 0;
    T m_val{};
};

template<class T>
class StrongBoundedValue : public BoundedValue<T>
{
public:
    StrongBoundedValue(T lower, T upper, T value) : BoundedValue<T>(lower, upper) { this->SetValue(value); }

protected:
    virtual std::string OverflowMessage(const T&) const { return fmt::format("Value bounds [{}, {}] exceeded!", this->min, this->max); }
    T BoundedAssign(const T& value) override
    {
        if (value < this->min || this->max < value)
            throw std::overflow_error(OverflowMessage(value));
        return value;
    }
};

template<class T>
class WeakBoundedValue : public BoundedValue<T>
{
public:
    WeakBoundedValue(T lower, T upper, T value) : BoundedValue<T>(lower, upper) { this->SetValue(value); }

protected:
    T BoundedAssign(const T& value) override { return value > this->max ? this->max : value < this->min ? this->min : value; }
};

struct Matrix2x2
{
    float m00 = 0, m01 = 0, m10 = 0, m11 = 0;

    static Matrix2x2 GetRotationMatrix(float degrees);
    static Matrix2x2 GetScaleMatrix(float x, float y) { return {x, 0, 0, y}; }
    static Matrix2x2 GetSkewMatrix(float xDegrees, float yDegrees);
    Vector2 Transform(Vector2 p, float translateX = 0, float translateY = 0) const;
    Matrix2x2 operator*(const Matrix2x2& other) const;
};

// The median of the last values. The window of a MedianFilter starts full of zeros, that of a Mediator starts empty.
class MedianFilter
{
public:
    explicit MedianFilter(int window) : m_values(size_t(window)) {}
    float Process(float value);

private:
    std::vector<float> m_values;
    size_t m_next = 0;
};

class Mediator
{
public:
    explicit Mediator(int window) : m_window(size_t(window)) {}
    void Insert(float value);
    float GetMedian() const;                             // the mean of the middle two when their number is even

private:
    size_t m_window, m_next = 0;
    std::vector<float> m_values;                         // as they came, a ring once it is full
    std::vector<float> m_sorted;
};
