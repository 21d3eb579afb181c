#pragma once
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// A moment in UTC, or in whatever zone its owner says.
struct DateTime
{
    int64_t ticks = 0;                   // 100 ns since 0001-01-01 00:00

    static constexpr int64_t TicksPerSecond = 10'000'000;
    static DateTime From(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);

    auto operator<=>(const DateTime&) const = default;
};

// The ticks since a clock of our own stood at `own` and the machine's date was `date`. That was wrong, or is now, if years lie between
// them or time runs back. So it counts from whichever of the two is nearer, and never as much as a year.
int64_t TicksPassedByDate(DateTime own, DateTime date, DateTime dateNow);

std::string ToString(DateTime time);                             // "2021-03-04 05:06:07.0891"; what is shorter is cut off
std::optional<DateTime> ParseDateTime(std::string_view text);    // that form, ISO 8601, or "03/04/2021 05:06:07", month first
