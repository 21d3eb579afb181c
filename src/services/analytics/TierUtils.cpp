/*
 * Turns a number into the text of the tier it lies in. Each kind of figure has a table of groups;
 * the first group that holds the value is cut into tiers by Convert, and TierText writes the
 * bounds. These texts are what reports group by, so changing a table also changes how new values
 * compare with those sent before.
 */
#include "services/analytics/TierUtils.h"
#include <fmt/format.h>
#include <limits>
#include <ranges>

namespace
{
// Marks a group without an upper bound. TierText compares with it exactly and then writes
// "100000+" instead of a range.
constexpr float openEnd = std::numeric_limits<float>::max();

struct TierGroup
{
    float rangeFrom, rangeTo;
    float step = 0;
};

constexpr TierGroup daysGroups[] = {
    {0, 7, 1}, {8, 21, 2}, {22, 30, 3}, {31, 60, 6}, {61, 74, 7}, {75, 90, 8}, {91, 300, 30}, {301, 700, 50}, {701, openEnd},
};
constexpr TierGroup secondsGroups[] = {{0, 59, 1}, {60, 119, 2}, {120, 179, 3}, {180, openEnd}};
constexpr TierGroup commonGroups[] = {
    {0, 9, 1}, {10, 49, 2}, {50, 99, 50}, {100, 999, 100}, {1000, 9999, 1000}, {10'000, 99'999, 5000}, {100'000, openEnd},
};
// Neighbours share their bounds, so a value like 1 lies in two groups. ConvertWinLossRatio
// searches from the end to get the upper one.
constexpr TierGroup winLossRatioGroups[] = {{0, 0.1f}, {0.1f, 0.2f}, {0.2f, 0.5f}, {0.5f, 1}, {1, 2}, {2, 5}, {5, 999}, {999, openEnd}};
constexpr TierGroup distanceGroups[] = {{1, 10}, {11, 100}, {101, 500}, {501, 1000}, {1001, 5000}, {5001, 10'000}, {10'001, openEnd}};

std::string TierInFirstMatching(const auto& groups, float value)
{
    for (const TierGroup& group : groups)
        if (group.rangeFrom <= value && value <= group.rangeTo)
            return TierUtils::Convert(value, group.rangeFrom, group.rangeTo, group.step);
    return {};
}

std::string TierText(float from, float to)
{
    return to == openEnd ? fmt::format("{:.7G}+", from) : fmt::format("{:.7G}-{:.7G}", from, to);
}
}

std::string TierUtils::ConvertDays(int value) { return TierInFirstMatching(daysGroups, float(value)); }
std::string TierUtils::ConvertSeconds(int value) { return TierInFirstMatching(secondsGroups, float(value)); }
std::string TierUtils::ConvertCommon(int value) { return TierInFirstMatching(commonGroups, float(value)); }
std::string TierUtils::ConvertWinLossRatio(float value) { return TierInFirstMatching(std::views::reverse(winLossRatioGroups), value); }
std::string TierUtils::ConvertDistance(float value) { return TierInFirstMatching(distanceGroups, value); }

std::string TierUtils::Convert(float value, float rangeFrom, float rangeTo, float step)
{
    if (step <= 0)
        return value < rangeFrom ? "" : TierText(rangeFrom, rangeTo);
    // Walks up in steps until the tier holds the value. The upper bound is inclusive, hence the
    // minus one: 37 in the group from 10 to 49 with step 2 ends at "36-37".
    for (float from = rangeFrom; from <= value && value <= rangeTo; from += step)
        if (value <= from + step - 1)
            return TierText(from, from + step - 1);
    return {};
}
