#pragma once
// A smooth curve through keys, as designers draw it. Stored as
// {"keys":[{"time":0,"value":1,"inTangent":0,"outTangent":0}],"preWrap":"Hold","postWrap":"Loop"}.
#include <vector>

enum class CurveWrap
{
    Hold,         // the value of the last key goes on
    Loop,
    PingPong,     // there and back again
};

struct CurveKey
{
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;         // slope before and after the key
};

class AnimationCurve
{
public:
    std::vector<CurveKey> keys;                  // in order of time
    CurveWrap preWrap = CurveWrap::Hold, postWrap = CurveWrap::Hold;

    static AnimationCurve Linear(float timeStart, float valueStart, float timeEnd, float valueEnd);
    float Evaluate(float time) const;            // 0 without keys
    float LastTime() const { return keys.empty() ? 0 : keys.back().time; }
};

// Between two values with a slope at each end; t from 0 to 1, slopes per unit of t.
template<class T>
T Hermite(T from, T fromSlope, T to, T toSlope, float t)
{
    const float t2 = t * t, t3 = t2 * t;
    return from * (2 * t3 - 3 * t2 + 1) + fromSlope * (t3 - 2 * t2 + t) + to * (3 * t2 - 2 * t3) + toSlope * (t3 - t2);
}
