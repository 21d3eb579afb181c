#include "data/texts/LocDB.h"
#include "flow/UIUtils.h"
#include <doctest/doctest.h>

TEST_CASE("how numbers and times are written")
{
    struct Case
    {
        std::string written;
        const char* expected;
    };
    for (const Case& c : {
             Case{UIUtils::IntToStringNonAlloc(999), "999"},
             Case{UIUtils::IntToStringNonAlloc(1000), "1000+"},
             Case{UIUtils::IntToStringNonAlloc(-1), "1000+"},
             Case{UIUtils::ToStringByThousands(1234), "1 234"},
             Case{UIUtils::ToStringByThousands(7), "007"},
             Case{UIUtils::TimeToString(3725, true), "01:02:05"},
             Case{UIUtils::TimeToString(3725, false), "02:05"},
             Case{UIUtils::TimeToString(360000, true), "100:00:00"},
             Case{UIUtils::FormatTime(75.5f), "01:15.500"},
             Case{UIUtils::FormatTime(1, 22, 103), "01:22:03"},
             Case{UIUtils::MoneyToString(1234567), "1 234 567"},
             Case{UIUtils::FormatTime({}), "--:--.---"},
             Case{UIUtils::FormatSplit(62.25f, 60.0f), "+00:02.250"},
             Case{UIUtils::FormatSplit(60.0f, 62.25f), "-00:02.250"},
             Case{UIUtils::FormatSplit(60.0f, {}), "--:--.---"},
             Case{UIUtils::GetTimerValueFromSeconds(12.3f), "12:2"},
             Case{UIUtils::GetTimerValueFromSeconds(7.46f), "07:4"},
             Case{UIUtils::GetTimerValueFromSeconds(120), "99:0"},
             Case{UIUtils::RaceTimeString(83.47f), "1:23,4"},
             Case{std::to_string(UIUtils::CalcPercent(1, 3)), "34"},
             Case{std::to_string(UIUtils::CalcPercent(3, 2)), "100"},
             Case{UIUtils::ConvertTagsToTextIcons("$gold {gold} $star"), "<sprite name=\"gold\"> <sprite name=\"gold\"> <sprite name=\"star\">"},
             Case{UIUtils::FormatTimeWithLetters(-75), "-1m 15s"},
         })
        CHECK(c.written == c.expected);
}

TEST_CASE("ratings and colours")
{
    CHECK(UIUtils::GetIntegerAndFractionalPartsOfRating(4.56f) == std::pair(4, 6));
    CHECK(UIUtils::GetIntegerAndFractionalPartsOfRating(4.25f) == std::pair(4, 2));
    CHECK(UIUtils::HexToColor("F2564B00") == UIUtils::notEnoughMoneyColor);
}
