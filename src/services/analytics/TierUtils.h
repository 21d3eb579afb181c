#pragma once
// Analytics get no raw counts but their tiers, like "10-11" or "100000+", so that each key has few values.
// A value that lies in no tier gives the empty text.
#include <string>

struct TierUtils
{
    static std::string ConvertDays(int value);
    static std::string ConvertSeconds(int value);
    static std::string ConvertCommon(int value);
    static std::string ConvertWinLossRatio(float value);               // a value on a bound belongs to the upper tier
    static std::string ConvertDistance(float value);

    // Within one group of tiers that are each `step` wide; with a step of 0 the group is one tier.
    static std::string Convert(float value, float rangeFrom, float rangeTo, float step);

    // Spare: spare/TierUtils.cpp
    static std::string ConvertMoney(int value);
    static std::string ConvertFloat01(float value);
};
