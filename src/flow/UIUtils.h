#pragma once
// How the game writes numbers, times and money on its screens. A widget that a layout lacks takes all of it without harm.
#include "engine/Math.h"
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>

class Dropdown;
class IPreviewImageProvider;
class Image;
class SceneObject;
class Text;

struct UIUtils
{
    // The palette's text, loss and gold.
    static constexpr Color enoughMoneyColor{1, 1, 1, 1}, notEnoughMoneyColor{0xF2 / 255.0f, 0x56 / 255.0f, 0x4B / 255.0f, 1};
    static constexpr Color successColor{1, 0xD3 / 255.0f, 0x4D / 255.0f, 1}, failColor = notEnoughMoneyColor;
    static constexpr Color moneyIconEnabledColor{1, 1, 1, 1};

    static constexpr const char *GOLD_TAG = "<sprite name=\"gold\">", *SOFT_TAG = "<sprite name=\"soft\">";
    static constexpr const char *FUEL_TAG = "<sprite name=\"fuel\">";

    static const std::string& IntToStringNonAlloc(int value);          // "1000+" outside 0 to 999: for what changes each frame
    static std::string IntToStringAvoidAlloc(int value) { return std::to_string(value); }      // short texts need no memory
    static std::string TimesString(int value);                         // "x 3"
    static std::string GetRatingStarString(std::string_view rating);

    static std::string FormatTimeWithLetters(int64_t seconds);         // "1d 3h", in the player's language
    static std::string TimeToString(int64_t seconds, bool includeHours);   // 01:02:05
    static std::string FormatTime(std::optional<float> seconds);       // 01:15.500
    static std::string RaceTimeString(float seconds);                  // 1:23,4

    static std::string GetRandomHint();                                // for loading screens
    static std::string ConvertTagsToTextIcons(std::string text);       // "$gold" and "{gold}" become the coin
    static Color HexToColor(std::string_view hex);                     // "DF0000"; always opaque

    static void SetTextLocTag(Text& text, std::string_view key);       // it follows changes of the language
    static void SetChapterName(Text& text, int chapterOrder);
    static void SetTextAsFormatTimeWithLetters(Text& text, float seconds);
    static void SetTimerText(Text& text, float seconds, bool includeHours, std::string_view prefix = {});
    static void SetMoneyColor(Text& text, bool enough);
    static void SetMoneyIconColor(Image& icon, bool on);

    // Whoever lets the picture go tells the provider. Null when there is no picture.
    static std::shared_ptr<IPreviewImageProvider> LoadCarPreviewImage(int carId, Image& image, bool policeVisual = false);
    static void LogNullReference(std::string_view methodName, std::string_view paramName);

    // Spare
    static constexpr Color interactibleColor{1, 0xB0 / 255.0f, 0x21 / 255.0f, 1};              // the palette's accent, muted and warning
    static constexpr Color notInteractibleColor{0xA3 / 255.0f, 0xAC / 255.0f, 0xB9 / 255.0f, 1};
    static constexpr Color warningColor{1, 0x83 / 255.0f, 0x47 / 255.0f, 1};
    static constexpr const char *VIP_TAG = "<sprite name=\"vip\">", *EXP_TAG = "<sprite name=\"exp\">", *STAR_TAG = "<sprite name=\"star\">";
    static int CalcPercent(int value, int maxValue);                   // rounded up, 0 to 100
    static std::pair<int, int> GetIntegerAndFractionalPartsOfRating(float rating);             // 4.56 is 4 and 6
    static std::string FormatSplit(std::optional<float> time, std::optional<float> than);      // +00:02.250
    static std::string GetTimerValueFromSeconds(float seconds);        // 12:2, up to 99 s
    static std::string FormatTime(int hours, int minutes, int seconds);    // the last two digits of each
    static std::string MoneyToString(int money);                       // 1 234 567
    static std::string ToStringByThousands(int value);                 // 1234 567, 007
    static void SetMoneyText(Text& text, int money, bool plusPrefix = false);
    static void SetTextLocTagFormat(Text& text, std::string_view key, std::string_view first, std::string_view second = {});
    static void SetTextWithContentSizeFitter(Text& text, std::string_view value, bool onNextFrame);    // else it is sized at once
    static void SetInteractibleColor(Text& text, bool on);
    static int SetDropdownValue(Dropdown& dropdown, std::string_view option);  // its index; the first one when there is no such
    static int SetDropdownValue(Dropdown& dropdown, int option) { return SetDropdownValue(dropdown, std::to_string(option)); }
    static Image* GetFirstAvailableImage(const SceneObject& owner);    // on it or below
};
