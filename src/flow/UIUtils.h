#pragma once
// How the game writes numbers, times and money on its screens.
#include "engine/Math.h"
#include <cstdint>
#include <optional>
#include <string>

struct UIUtils
{
    static constexpr Color enoughMoneyColor{1, 1, 1, 1}, notEnoughMoneyColor{0xDF / 255.0f, 0, 0, 1};
    static constexpr Color interactibleColor{1, 0xCC / 255.0f, 0x36 / 255.0f, 1}, notInteractibleColor{0xCD / 255.0f, 0xCD / 255.0f, 0xCD / 255.0f, 1};
    static constexpr Color successColor{1, 0xF2 / 255.0f, 0, 1}, failColor{0xF4 / 255.0f, 0x0F / 255.0f, 0x12 / 255.0f, 1};
    static constexpr Color warningColor{1, 0x67 / 255.0f, 0x24 / 255.0f, 1};

    static const std::string& IntToStringNonAlloc(int value);          // "1000+" outside 0 to 999: for what changes each frame
    static std::string ToStringByThousands(int value);
    static std::string TimesString(int value);                         // "x 3"
    static int CalcPercent(int value, int maxValue);                   // rounded up, 0 to 100
    static std::string GetRatingStarString(std::string_view rating);

    static std::string FormatTimeWithLetters(int64_t seconds);         // "1d 3h", in the player's language
    static std::string TimeToString(int64_t seconds, bool includeHours);   // 01:02:05
    static std::string FormatTime(std::optional<float> seconds);       // 01:15.500
    static std::string FormatSplit(std::optional<float> time, std::optional<float> than);   // +00:02.250
    static std::string GetTimerValueFromSeconds(float seconds);        // 12:2, up to 99 s
    static std::string RaceTimeString(float seconds);                  // 1:23,4

    static std::string GetRandomHint();                                // for loading screens
    static std::string ConvertTagsToTextIcons(std::string text);       // "$gold" and "{gold}" become the coin
};
