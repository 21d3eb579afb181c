/*
 * Answers small questions about the pointer, curves and the severity of log lines.
 */
#include "foundation/EngineExtensions.h"
#include "engine/input/Input.h"
#include <algorithm>

Vector2 GetFirstTouchOrMousePosition()
{
    return Input::PointerPosition();
}

float GetLastKeyTime(const AnimationCurve& curve)
{
    if (curve.keys.empty())
        throw std::out_of_range("The curve has no keys");
    return curve.LastTime();
}

AnimationCurve CurveExtensions::MoveValues(AnimationCurve curve, float delta)
{
    for (CurveKey& key : curve.keys)
        key = {key.time, key.value + delta};
    return curve;
}

bool IsPassedThrough(LogType base, std::optional<LogType> other)
{
    // The enum's own values do not follow severity, so places in this table are compared: a base
    // of Warning lets Log and Warning through, but not Error.
    constexpr LogType bySeverity[] = {LogType::Log, LogType::Warning, LogType::Error, LogType::Assert, LogType::Exception};
    return other && std::ranges::find(bySeverity, *other) <= std::ranges::find(bySeverity, base);
}
