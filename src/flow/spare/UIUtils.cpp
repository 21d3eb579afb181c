/*
 * Turns numbers and times into the texts that widgets show, and sets texts, colours and dropdowns
 * directly. The functions keep no state of their own; the setters build on the formatters, as
 * SetMoneyText does on MoneyToString. Missing or unmatched input mostly gets a fallback instead of
 * an error.
 */
#include "flow/UIUtils.h"
#include "data/texts/FormatText.h"
#include "data/texts/LocDB.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "engine/ui/text/Text.h"
#include "foundation/Numbers.h"
#include <fmt/format.h>

int UIUtils::CalcPercent(int value, int maxValue)
{
    // Rounded up, so that a little progress is not shown as none: 1 of 300 gives 1. Likewise 299
    // of 300 already gives 100. A maximum of zero or less gives 0, which avoids the division.
    return maxValue > 0 ? std::clamp(int(std::ceil(double(value) / maxValue * 100)), 0, 100) : 0;
}

std::pair<int, int> UIUtils::GetIntegerAndFractionalPartsOfRating(float rating)
{
    return {int(std::floor(rating)), int(std::nearbyint(std::fmod(rating * 10, 10.0f)))};
}

std::string UIUtils::FormatSplit(std::optional<float> time, std::optional<float> than)
{
    if (!time || !than)
        return FormatTime({});
    // The sign is written separately and the time formatted from the absolute difference. 61.5
    // against 60 gives a plus and 1.5 seconds; equal times also get a plus.
    return (*time >= *than ? "+" : "-") + FormatTime(std::abs(*time - *than));
}

std::string UIUtils::GetTimerValueFromSeconds(float seconds)
{
    const int whole = std::min(int(std::round(seconds * 1000) / 1000), 99);
    const int tenth = std::max(int(std::nearbyint(std::fmod(seconds * 10, 10.0f) - 1)), 0);
    return fmt::format("{:02}:{}", whole, tenth % 10);
}

void UIUtils::SetInteractibleColor(Text& text, bool on)
{
    text.SetColor(on ? interactibleColor : notInteractibleColor);
}

int UIUtils::SetDropdownValue(Dropdown& dropdown, std::string_view option)
{
    const auto found = std::ranges::find(dropdown.options, option);
    // An unknown option selects the first one, so a returned 0 does not tell whether the option
    // was found.
    const int index = found == dropdown.options.end() ? 0 : int(found - dropdown.options.begin());
    dropdown.SetValue(index);
    return index;
}

std::string UIUtils::FormatTime(int hours, int minutes, int seconds)
{
    // The remainders keep each part to two digits: 125 hours are shown as 25.
    return fmt::format("{:02}:{:02}:{:02}", hours % 100, minutes % 100, seconds % 100);
}

std::string UIUtils::MoneyToString(int money)
{
    return FormatCash(money);
}

std::string UIUtils::ToStringByThousands(int value)
{
    // Zeros fill the last group, or 1005 would read as "1 5". There is just one gap, so 1234567
    // becomes "1234 567", and 45 becomes "045".
    return value > 999 ? fmt::format("{} {:03}", value / 1000, value % 1000) : fmt::format("{:03}", value);
}

void UIUtils::SetMoneyText(Text& text, int money, bool plusPrefix)
{
    text.SetText((plusPrefix ? "+" : "") + MoneyToString(money));
}

void UIUtils::SetTextLocTagFormat(Text& text, std::string_view key, std::string_view first, std::string_view second)
{
    text.SetText(FormatText(LocDB::Get(key), first, second));
}

void UIUtils::SetTextWithContentSizeFitter(Text& text, std::string_view value, bool onNextFrame)
{
    text.SetText(value);
    // Updating at once lets the caller read the fitted size in this same frame.
    if (!onNextFrame)                                  // each frame fits all sizes anyway
        UpdateLayouts();
}

Image* UIUtils::GetFirstAvailableImage(const SceneObject& owner)
{
    return owner.GetInChildren<Image>(true);
}
