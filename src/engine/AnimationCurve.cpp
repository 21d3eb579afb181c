/*
 * Evaluates a curve through keys and builds straight ones. Evaluate first brings a time outside
 * the keys back between them with Wrapped, then finds the keys on either side and blends them with
 * Hermite. The keys must be in order of time, because the search is binary.
 */
#include "engine/AnimationCurve.h"
#include "engine/Describe.h"
#include "engine/Math.h"

DESCRIBE_ENUM(CurveWrap, Hold, Loop, PingPong);
DESCRIBE(CurveKey, FIELD(time), FIELD(value), FIELD(inTangent), FIELD(outTangent));
DESCRIBE(AnimationCurve, FIELD(keys), FIELD(preWrap), FIELD(postWrap));

static float Wrapped(float time, float first, float last, CurveWrap wrap)
{
    const float length = last - first;
    if (wrap == CurveWrap::Hold || length <= 0)
        return std::clamp(time, first, last);
    if (wrap == CurveWrap::Loop)
        return first + Repeat(time - first, length);
    const float there = Repeat(time - first, 2 * length);
    // With a length of 4, a distance of 5 lies on the way back and becomes 8 - 5 = 3.
    return first + (there > length ? 2 * length - there : there);
}

AnimationCurve AnimationCurve::Linear(float timeStart, float valueStart, float timeEnd, float valueEnd)
{
    const float slope = timeEnd == timeStart ? 0 : (valueEnd - valueStart) / (timeEnd - timeStart);
    AnimationCurve curve;
    curve.keys = {{timeStart, valueStart, slope, slope}, {timeEnd, valueEnd, slope, slope}};
    return curve;
}

float AnimationCurve::Evaluate(float time) const
{
    if (keys.empty())
        return 0;
    const float first = keys.front().time, last = keys.back().time;
    if (time < first || time > last)
        time = Wrapped(time, first, last, time < first ? preWrap : postWrap);
    // This is the first key later than `time`, so of several keys at one time the last counts, and
    // `step` below is above zero.
    const auto next = std::ranges::upper_bound(keys, time, {}, &CurveKey::time);
    if (next == keys.end())
        return keys.back().value;
    if (next == keys.begin())
        return keys.front().value;
    const CurveKey& from = next[-1];
    const float step = next->time - from.time;
    // Tangents are per unit of time, but Hermite wants them per unit of t: across a step of 2, a
    // tangent of 2 becomes 4.
    return Hermite(from.value, from.outTangent * step, next->value, next->inTangent * step, (time - from.time) / step);
}
