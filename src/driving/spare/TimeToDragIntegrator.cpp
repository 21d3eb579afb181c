/*
 * Raises an event when the drags within a sliding stretch of time add up to enough movement.
 * Squares are summed one by one, so drags of 3 and 4 count as 25, not 49.
 */
#include "driving/spare/TimeToDragIntegrator.h"
#include "foundation/SafeCall.h"
#include "foundation/spare/Console.h"

void TimeToDragIntegrator::AddTimedDrag(float time, float sqrDrag)
{
    m_drags.push_back({time, sqrDrag});
    const auto sum = [this](float TimedDrag::*part)
    {
        float total = 0;
        for (const TimedDrag& drag : m_drags)
            total += drag.*part;
        return total;
    };
    // The oldest drags go first: with a limit of 0.5 s, three drags of 0.2 s lose one and keep 0.4
    // s.
    while (!m_drags.empty() && sum(&TimedDrag::time) > m_triggeringTimeThreshold)
        m_drags.pop_front();
    if (sum(&TimedDrag::sqrDrag) <= m_triggeringSqrDragDistanceThreshold)
        return;
    // Cleared before the event, so the next one needs new drags even if a handler throws.
    m_drags.clear();
    try
    {
        DragTriggerEvent.Raise();
    }
    catch (const std::exception& error)
    {
        Console::LogException(error);
    }
}
