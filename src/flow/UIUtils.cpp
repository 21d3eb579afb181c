/*
 * Turns numbers, times and tags into display text, and puts texts, colours and car pictures on
 * widgets. The text functions touch no widget; setters such as SetTimerText build on them. Only
 * the number table and the sequence of hints last between calls, both made on first use.
 */
#include "flow/UIUtils.h"
#include "carmodel/CarModel.h"
#include "data/texts/LocalizedText.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/ui/Icons.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "foundation/ObjectExtensions.h"
#include <array>
#include <fmt/format.h>

const std::string& UIUtils::IntToStringNonAlloc(int value)
{
    // Built once and kept, so the returned reference stays valid and later calls make no new
    // string.
    static const auto texts = []
    {
        std::array<std::string, 1001> texts;
        for (size_t i = 0; i < texts.size(); ++i)
            texts[i] = std::to_string(i);
        texts.back() += "+";
        return texts;
    }();
    // Negative values share the last entry with those from 1000 up.
    return texts[value >= 0 && value < 1000 ? size_t(value) : 1000];
}

std::string UIUtils::TimesString(int value)
{
    return fmt::format("x {}", value);
}

std::string UIUtils::GetRatingStarString(std::string_view rating)
{
    return fmt::format("<sprite name=\"star\" color=#f79605><color=#f79605><b>{}</b></color>", rating);
}

std::string UIUtils::FormatTimeWithLetters(int64_t seconds)
{
    constexpr int64_t minute = 60, hour = 3600, day = 86400;
    // The parts are taken from the absolute value and the sign is put in front, so -90 becomes a
    // minus before 1 minute and 30 seconds.
    const int64_t t = std::abs(seconds);
    const auto format = [&](const char* key, int64_t large, int64_t small)
    {
        return (seconds < 0 ? "-" : "") + FormatText(LocDB::Get(key), std::to_string(large), std::to_string(small));
    };
    // The limits themselves still belong to the smaller unit: 86400 gives 24 hours and 0 minutes,
    // 86401 gives 1 day and 0 hours.
    if (t > day)
        return format("#formatTime_day_hour", t / day, t % day / hour);
    if (t > hour)
        return format("#formatTime_hour_min", t / hour, t % hour / minute);
    return format("#formatTime_min_sec", t / minute, t % minute);
}

std::string UIUtils::TimeToString(int64_t seconds, bool includeHours)
{
    // Minutes wrap at 60, so 3725 gives "01:02:05" with hours but only "02:05" without them.
    const std::string inHour = fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60);
    return includeHours ? fmt::format("{:02}:{}", seconds / 3600, inHour) : inHour;
}

std::string UIUtils::FormatTime(std::optional<float> seconds)
{
    if (!seconds)
        return "--:--.---";
    // Each part is cut and not rounded, so 59.9996 gives "00:59.999" and never a 60 in the
    // seconds.
    const float minutes = std::floor(*seconds / 60), rest = *seconds - minutes * 60, whole = std::floor(rest);
    return fmt::format("{:02.0f}:{:02.0f}.{:03.0f}", minutes, whole, std::floor((rest - whole) * 1000));
}

std::string UIUtils::RaceTimeString(float seconds)
{
    // Tenths are cut as well: 83.46 gives "1:23,4".
    const float minutes = std::floor(seconds / 60), rest = seconds - minutes * 60, whole = std::floor(rest);
    return fmt::format("{:.0f}:{:02.0f},{:.0f}", minutes, whole, std::floor((rest - whole) * 10));
}

std::string UIUtils::GetRandomHint()
{
    static RandomSequence random;
    // The upper bound is held at 2 or more, so it stays above the lower one even if the parameter
    // is 0. Number 7 gives the key "#ui_hint_007".
    return LocDB::Get(fmt::format("#ui_hint_{:03}", random.Next(1, std::max(GlobalParams::instance().general.hintsMaxCount, 2))));
}

std::string UIUtils::ConvertTagsToTextIcons(std::string text)
{
    // Each icon has two spellings. The sprite tag put in contains neither of them, so the search
    // comes to an end.
    for (const std::string_view icon : {"gold", "soft", "vip", "fuel", "exp", "star"})
        for (const std::string& tag : {fmt::format("${}", icon), fmt::format("{{{}}}", icon)})
            for (size_t at; (at = text.find(tag)) != text.npos;)
                text.replace(at, tag.size(), fmt::format("<sprite name=\"{}\">", icon));
    return text;
}

Color UIUtils::HexToColor(std::string_view hex)
{
    // Digits after the sixth are dropped, so "DF0000FF" is read as "#DF0000". The caller leaves
    // out the "#", and text that cannot be read throws.
    const std::optional<Color> color = ParseColor(fmt::format("#{}", hex.substr(0, 6)));
    if (!color)
        throw std::invalid_argument(fmt::format("{} is no colour", hex));
    return *color;
}

// On widgets

void UIUtils::SetTextLocTag(Text& text, std::string_view key)
{
    GetOrAddComponent<LocalizedText>(text.object()).SetTag(key);
}

void UIUtils::SetChapterName(Text& text, int chapterOrder)
{
    text.SetText(fmt::format("{} {}", LocDB::Get("#ui_chapter"), chapterOrder));
}

void UIUtils::SetTextAsFormatTimeWithLetters(Text& text, float seconds)
{
    // The fraction is cut, so 59.9 counts as 59 seconds.
    text.SetText(FormatTimeWithLetters(int64_t(seconds)));
}

void UIUtils::SetTimerText(Text& text, float seconds, bool includeHours, std::string_view prefix)
{
    text.SetText(std::string(prefix) + TimeToString(int64_t(seconds), includeHours));
}

void UIUtils::SetMoneyColor(Text& text, bool enough)
{
    text.SetColor(enough ? enoughMoneyColor : notEnoughMoneyColor);
}

void UIUtils::SetMoneyIconColor(Image& icon, bool on)
{
    icon.SetColor(on ? moneyIconEnabledColor : Color{1, 1, 1, 1});
}

std::shared_ptr<IPreviewImageProvider> UIUtils::LoadCarPreviewImage(int carId, Image& image, bool policeVisual)
{
    // A failure here is logged and returned as null, so a missing picture does not bring down the
    // screen that wanted it.
    try
    {
        const std::shared_ptr<IPreviewImageProvider> provider = CarPreviews::ProvideCarPreviewImage(carId, policeVisual);
        if (provider)
            provider->Setup(image);
        return provider;
    }
    catch (const std::exception& error)
    {
        LogError(fmt::format("LoadCarPreviewImage Exception: {}", error.what()));
        return nullptr;
    }
}

void UIUtils::LogNullReference(std::string_view methodName, std::string_view paramName)
{
    LogError(fmt::format("{} ({} == null)", methodName, paramName));
}
