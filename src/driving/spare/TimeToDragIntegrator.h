#pragma once
#include "engine/Signal.h"
#include <deque>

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
