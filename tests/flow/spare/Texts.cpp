/*
 * Compares the texts and numbers that UIUtils makes with fixed ones, picked where signs, padding,
 * limits and rounding matter.
 */
#include "flow/UIUtils.h"
#include <doctest/doctest.h>

TEST_CASE("how differences, countdowns and shares are written")
{
    struct Case
    {
        std::string written;
        const char* expected;
    };
    // A split is the first time less the second. The timer caps 120 at 99:0, ToStringByThousands
    // parts off just the last three digits and pads to three, and CalcPercent rounds 33.3 up to 34
    // and stops at 100.
    for (const Case& c : {
             Case{UIUtils::FormatSplit(62.25f, 60.0f), "+00:02.250"},
             Case{UIUtils::FormatSplit(60.0f, 62.25f), "-00:02.250"},
             Case{UIUtils::FormatSplit(60.0f, {}), "--:--.---"},
             Case{UIUtils::GetTimerValueFromSeconds(12.3f), "12:2"},
             Case{UIUtils::GetTimerValueFromSeconds(7.46f), "07:4"},
             Case{UIUtils::GetTimerValueFromSeconds(120), "99:0"},
             Case{UIUtils::FormatTime(1, 22, 103), "01:22:03"},
             Case{UIUtils::ToStringByThousands(1234567), "1234 567"},
             Case{UIUtils::ToStringByThousands(7), "007"},
             Case{UIUtils::MoneyToString(1234567), "1 234 567"},
             Case{std::to_string(UIUtils::CalcPercent(1, 3)), "34"},
             Case{std::to_string(UIUtils::CalcPercent(3, 2)), "100"},
         })
        CHECK(c.written == c.expected);
    // 4.56 is rounded to 4.6, while 4.25, exactly half-way, goes down to 4.2.
    CHECK(UIUtils::GetIntegerAndFractionalPartsOfRating(4.56f) == std::pair(4, 6));
    CHECK(UIUtils::GetIntegerAndFractionalPartsOfRating(4.25f) == std::pair(4, 2));
}
