#pragma once
// Fingers on the world behind the interface, as the garage's camera needs them.
#include "engine/Signal.h"
#include "engine/input/Input.h"
#include <deque>

class SceneObject;

struct InputUtils
{
    static bool IsHasTouch() { return !Input::Fingers().empty(); }
    static bool IsTouch(FingerPhase phase, bool shouldCheckUi);                // with the check: on a widget
    static bool IsTouch(FingerPhase phase, const SceneObject* target);         // on that one
    static bool IsPointerOverUIObject();
    static bool IsPointerOverUIObject(const SceneObject* target);              // even if another one covers it
};

// Notices a finger that moves far in a short time, again and again.
class TimeToDragIntegrator
{
public:
    TimeToDragIntegrator(float triggeringTimeThreshold, float triggeringSqrDragDistanceThreshold)
        : m_triggeringTimeThreshold(triggeringTimeThreshold), m_triggeringSqrDragDistanceThreshold(triggeringSqrDragDistanceThreshold) {}

    Signal<> DragTriggerEvent;

    void AddTimedDrag(float time, float sqrDrag);      // seconds, and the distance in them, squared

private:
    struct TimedDrag { float time, sqrDrag; };

    std::deque<TimedDrag> m_drags;                     // the oldest first
    float m_triggeringTimeThreshold, m_triggeringSqrDragDistanceThreshold;
};
