/*
 * Feeds timed drags to the integrator and counts its events.
 */
#include "driving/spare/TimeToDragIntegrator.h"
#include <doctest/doctest.h>

TEST_CASE("a finger that keeps moving quickly is noticed")
{
    TimeToDragIntegrator drags(0.5f, 100);
    int noticed = 0;
    drags.DragTriggerEvent.Add([&noticed] { ++noticed; });
    // 40 + 40 stays under 100, 40 + 70 passes it; the next 40 begins anew.
    const struct { float sqrDrag; int noticed; } cases[] = {{40, 0}, {40, 0}, {40, 0}, {70, 1}, {40, 1}, {70, 2}};   // every 0.2 s
    for (const auto& c : cases)
    {
        drags.AddTimedDrag(0.2f, c.sqrDrag);
        CHECK(noticed == c.noticed);
    }
}
