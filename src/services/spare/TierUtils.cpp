/*
 * Finds the range in which an amount lies and returns it as text. Both public functions hand their
 * own table to FirstTierAround, which does the search.
 */
#include "services/analytics/TierUtils.h"
#include <limits>
#include <utility>

namespace
{
constexpr float endless = std::numeric_limits<float>::max();

// The order counts: 25,000,000 fits the last two ranges and is reported in the earlier one.
constexpr std::pair<float, float> moneyGroups[] = {
    {0, 100}, {101, 500}, {501, 1000}, {1001, 5000}, {5001, 20'000}, {20'001, 50'000}, {50'001, 100'000}, {100'001, 250'000},
    {250'001, 500'000}, {500'001, 1'000'000}, {1'000'001, 2'000'000}, {2'000'001, 5'000'000}, {5'000'001, 10'000'000},
    {10'000'001, 25'000'000}, {25'000'000, endless},
};
constexpr std::pair<float, float> float01Groups[] = {
    {0, 0.1f}, {0.11f, 0.2f}, {0.21f, 0.3f}, {0.31f, 0.4f}, {0.41f, 0.5f}, {0.51f, 0.6f}, {0.61f, 0.7f}, {0.71f, 0.8f},
    {0.81f, 0.9f}, {0.91f, 1}, {1.01f, endless},
};

// Both ends belong to a range. A value that fits none, such as a negative one, gives an empty
// text.
std::string FirstTierAround(float value, const auto& tiers)
{
    for (const auto& [from, to] : tiers)
        if (from <= value && value <= to)
            return TierUtils::Convert(value, from, to, 0);
    return {};
}
}

std::string TierUtils::ConvertMoney(int value)
{
    return FirstTierAround(float(value), moneyGroups);
}

std::string TierUtils::ConvertFloat01(float value)
{
    return FirstTierAround(value, float01Groups);
}
