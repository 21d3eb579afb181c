#include "flow/UIUtils.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/text/Text.h"
#include <fmt/format.h>

int UIUtils::CalcPercent(int value, int maxValue)
{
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
    const int index = found == dropdown.options.end() ? 0 : int(found - dropdown.options.begin());
    dropdown.SetValue(index);
    return index;
}
