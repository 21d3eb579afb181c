/*
 * Checks how numbers, times, cash and picture tags are written, one call and its expected string
 * to a row, and how a colour is read from hexadecimal digits.
 */
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include <doctest/doctest.h>

TEST_CASE("how numbers and times are written")
{
    struct Case
    {
        std::string written;
        const char* expected;
    };
    for (const Case& c : {
             // 999 is still written out, while 1000 and -1 both give "1000+". 3725 s are 1 h 2 min
             // 5 s; without hours the hour is dropped, not added to the minutes. RaceTimeString
             // cuts the tenths: 83.47 ends in 4, not 5.
             Case{UIUtils::IntToStringNonAlloc(999), "999"},
             Case{UIUtils::IntToStringNonAlloc(1000), "1000+"},
             Case{UIUtils::IntToStringNonAlloc(-1), "1000+"},
             Case{UIUtils::TimeToString(3725, true), "01:02:05"},
             Case{UIUtils::TimeToString(3725, false), "02:05"},
             Case{UIUtils::TimeToString(360000, true), "100:00:00"},
             Case{UIUtils::FormatTime(75.5f), "01:15.500"},
             Case{FormatCash(1234567), "1 234 567"},
             Case{UIUtils::FormatTime({}), "--:--.---"},
             Case{UIUtils::RaceTimeString(83.47f), "1:23,4"},
             Case{UIUtils::ConvertTagsToTextIcons("$gold {gold} $star"), "<sprite name=\"gold\"> <sprite name=\"gold\"> <sprite name=\"star\">"},
             Case{UIUtils::FormatTimeWithLetters(-75), "-1m 15s"},
         })
        CHECK(c.written == c.expected);
}

TEST_CASE("a colour is read from its hexadecimal form")
{
    CHECK(UIUtils::HexToColor("F2564B00") == UIUtils::notEnoughMoneyColor);
}
