/*
 * Fades a value over time, multiplies and applies flat matrices, and takes medians over the last
 * values, beside a few single calculations. The fade is driven from outside: a Set call fixes the
 * target and the time left, and TimePass uses that time up. Both medians keep their values in a
 * ring, whose next slot holds the oldest one once it is full.
 */
#include "foundation/spare/Values.h"
#include "engine/AnimationCurve.h"
#include <numeric>

float GetLastKeyTime(const AnimationCurve& curve)
{
    if (curve.keys.empty())
        throw std::out_of_range("The curve has no keys");
    return curve.LastTime();
}

float GetRatioByCurrentMinMax(float current, float min, float max)
{
    // The bounds may be reversed but must differ: from 10 to 0, a current of 2.5 gives 0.75.
    return Clamp01((current - min) / (max - min));
}

int GreatestCommonDivisor(const std::vector<int>& numbers)
{
    return std::accumulate(numbers.begin() + 1, numbers.end(), numbers.at(0), std::gcd<int, int>);
}

// EnvelopeF

void EnvelopeF::Set(float value)
{
    m_value = m_desired = value;
    m_left = 0;
}

void EnvelopeF::Set(float value, float speed)
{
    if (speed <= 0)
        return Set(value);
    m_desired = value;
    // Starts from the present value, even in the middle of a fade: from 2 to 8 at speed 3 leaves 2
    // seconds.
    m_left = std::abs(value - m_value) / speed;
    m_speed = Sign(value - m_value) * speed;
}

void EnvelopeF::SetWithTime(float value, float time)
{
    if (time <= 0)
        return Set(value);
    m_desired = value;
    m_left = time;
    m_speed = (value - m_value) / time;
}

void EnvelopeF::FinishNow()
{
    m_left = 0;
    m_value = m_desired;
}

bool EnvelopeF::TimePass(float seconds)
{
    // Holds for one step only, the one that ends the fade; the result is false then, as it is when
    // nothing fades.
    m_justFinished = false;
    if (!IsFading())
        return false;
    if (seconds < m_left)
    {
        m_overFade = 0;
        m_left -= seconds;
        m_value += m_speed * seconds;
        return true;
    }
    m_overFade = seconds - m_left;
    FinishNow();
    m_justFinished = true;
    return false;
}

// Matrix2x2

Matrix2x2 Matrix2x2::GetRotationMatrix(float degrees)
{
    const float c = std::cos(degrees * DegToRad), s = std::sin(degrees * DegToRad);
    // Turns (1, 0) to (0, -1) at 90 degrees.
    return {c, s, -s, c};
}

Matrix2x2 Matrix2x2::GetSkewMatrix(float xDegrees, float yDegrees)
{
    return {1, std::tan(xDegrees * DegToRad), std::tan(yDegrees * DegToRad), 1};
}

Vector2 Matrix2x2::Transform(Vector2 p, float translateX, float translateY) const
{
    return {p.x * m00 + p.y * m01 + translateX, p.x * m10 + p.y * m11 + translateY};
}

Matrix2x2 Matrix2x2::operator*(const Matrix2x2& o) const
{
    // The right matrix is applied first when the product transforms a point.
    return {m00 * o.m00 + m01 * o.m10, m00 * o.m01 + m01 * o.m11, m10 * o.m00 + m11 * o.m10, m10 * o.m01 + m11 * o.m11};
}

// Medians. The windows are a few values long, so looking through them beats clever bookkeeping.

float MedianFilter::Process(float value)
{
    m_values[m_next] = value;
    m_next = (m_next + 1) % m_values.size();
    // nth_element reorders, and the ring must stay in order of arrival. An even window gives the
    // upper of the middle two.
    std::vector<float> sorted = m_values;
    const auto middle = sorted.begin() + ptrdiff_t(sorted.size() / 2);
    std::nth_element(sorted.begin(), middle, sorted.end());
    return *middle;
}

void Mediator::Insert(float value)
{
    if (m_values.size() < m_window)
        m_values.push_back(value);
    else
    {
        // The oldest value leaves the sorted list before its slot is overwritten, as it is looked
        // up by what the slot holds.
        m_sorted.erase(std::lower_bound(m_sorted.begin(), m_sorted.end(), m_values[m_next]));
        m_values[m_next] = value;
        m_next = (m_next + 1) % m_window;
    }
    m_sorted.insert(std::upper_bound(m_sorted.begin(), m_sorted.end(), value), value);
}

float Mediator::GetMedian() const
{
    const size_t count = m_sorted.size();
    if (count == 0)
        return 0;
    const float upper = m_sorted[count / 2];
    return count % 2 ? upper : (m_sorted[count / 2 - 1] + upper) / 2;
}
