/*
 * Checks the bounds between the levels: 0.33 is still Low, 0.335 Middle and 0.67 High, while
 * values outside 0 to 1 count as Middle.
 */
#include "services/spare/DeviceUtils.h"
#include <doctest/doctest.h>

TEST_CASE("how fast a machine counts as")
{
    using enum DeviceLevel;
    for (const auto& [performance, level] : {std::pair(0.0f, Low), {0.33f, Low}, {0.335f, Middle}, {0.665f, Middle}, {0.67f, High},
                                             {1.0f, High}, {1.2f, Middle}, {-0.1f, Middle}})
        CHECK(DeviceUtils::LevelOf(performance) == level);
}
