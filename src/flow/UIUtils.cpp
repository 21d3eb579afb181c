#include "flow/UIUtils.h"
#include "data/GlobalParams.h"
#include "data/LocDB.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include <array>
#include <fmt/format.h>

const std::string& UIUtils::IntToStringNonAlloc(int value)
{
    static const auto texts = []
    {
        std::array<std::string, 1001> texts;
        for (size_t i = 0; i < texts.size(); ++i)
            texts[i] = std::to_string(i);
        texts.back() += "+";
        return texts;
    }();
    return texts[value >= 0 && value < 1000 ? size_t(value) : 1000];
}

std::string UIUtils::ToStringByThousands(int value)
{
    return value > 999 ? fmt::format("{} {:03}", value / 1000, value % 1000) : fmt::format("{:03}", value);
}

std::string UIUtils::TimesString(int value)
{
    return fmt::format("x {}", value);
}

int UIUtils::CalcPercent(int value, int maxValue)
{
    return maxValue > 0 ? std::clamp(int(std::ceil(double(value) / maxValue * 100)), 0, 100) : 0;
}

std::string UIUtils::GetRatingStarString(std::string_view rating)
{
    return fmt::format("<sprite name=\"star\" color=#f79605><color=#f79605><b>{}</b></color>", rating);
}

std::string UIUtils::FormatTimeWithLetters(int64_t seconds)
{
    constexpr int64_t minute = 60, hour = 3600, day = 86400;
    const int64_t t = std::abs(seconds);
    const auto format = [&](const char* key, int64_t large, int64_t small)
    {
        return (seconds < 0 ? "-" : "") + FormatText(LocDB::Get(key), std::to_string(large), std::to_string(small));
    };
    if (t > day)
        return format("#formatTime_day_hour", t / day, t % day / hour);
    if (t > hour)
        return format("#formatTime_hour_min", t / hour, t % hour / minute);
    return format("#formatTime_min_sec", t / minute, t % minute);
}

std::string UIUtils::TimeToString(int64_t seconds, bool includeHours)
{
    const std::string inHour = fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60);
    return includeHours ? fmt::format("{:02}:{}", seconds / 3600, inHour) : inHour;
}

std::string UIUtils::FormatTime(std::optional<float> seconds)
{
    if (!seconds)
        return "--:--.---";
    const float minutes = std::floor(*seconds / 60), rest = *seconds - minutes * 60, whole = std::floor(rest);
    return fmt::format("{:02.0f}:{:02.0f}.{:03.0f}", minutes, whole, std::floor((rest - whole) * 1000));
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

std::string UIUtils::RaceTimeString(float seconds)
{
    const float minutes = std::floor(seconds / 60), rest = seconds - minutes * 60, whole = std::floor(rest);
    return fmt::format("{:.0f}:{:02.0f},{:.0f}", minutes, whole, std::floor((rest - whole) * 10));
}

std::string UIUtils::GetRandomHint()
{
    static RandomSequence random(int(Time::UtcTicks()));
    return LocDB::Get(fmt::format("#ui_hint_{:03}", random.Next(1, std::max(GlobalParams::instance().general.hintsMaxCount, 2))));
}

std::string UIUtils::ConvertTagsToTextIcons(std::string text)
{
    for (const std::string_view icon : {"gold", "soft", "vip", "fuel", "exp", "star"})
        for (const std::string& tag : {fmt::format("${}", icon), fmt::format("{{{}}}", icon)})
            for (size_t at; (at = text.find(tag)) != text.npos;)
                text.replace(at, tag.size(), fmt::format("<sprite name=\"{}\">", icon));
    return text;
}
