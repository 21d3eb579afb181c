/*
 * Turns moments into text and back, and works out how much time has passed when a clock may have
 * been changed. ParseDateTime sends one Scanner through ReadDate, ReadClock and ReadZone, which
 * take their pieces off the front, and text left over at the end is a failure. The time of day is
 * kept as ticks apart from the date, so a zone may push it below zero or past a day and the sum
 * still lands on the right date.
 */
#include "engine/DateTime.h"
#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstdlib>

namespace
{
constexpr std::chrono::sys_days firstDay{std::chrono::year{1} / 1 / 1};
constexpr int64_t ticksPerDay = 86400 * DateTime::TicksPerSecond;
constexpr int64_t ticksPerMinute = 60 * DateTime::TicksPerSecond;

// Takes pieces off the front of a text.
struct Scanner
{
    std::string_view rest;

    bool Skip(char wanted)
    {
        if (!rest.starts_with(wanted))
            return false;
        rest.remove_prefix(1);
        return true;
    }

    bool Number(int& number, size_t mostDigits)
    {
        const char* begin = rest.data();
        const auto [end, error] = std::from_chars(begin, begin + std::min(mostDigits, rest.size()), number);
        // from_chars accepts a minus sign, so "-5" is read first and refused here. With no text
        // left it reports an error, and *begin is not looked at.
        if (error != std::errc() || *begin == '-')
            return false;
        rest.remove_prefix(size_t(end - begin));
        return true;
    }
};

bool ReadDate(Scanner& text, int& y, int& m, int& d)
{
    const Scanner start = text;
    if (text.Number(y, 4) && text.Skip('-') && text.Number(m, 2) && text.Skip('-') && text.Number(d, 2))
        return true;
    // The first try may have eaten digits: "03/04/2021" gives y = 3 before the '-' is missed. So
    // the text goes back to its start and all three numbers are read anew.
    text = start;
    return text.Number(m, 2) && text.Skip('/') && text.Number(d, 2) && text.Skip('/') && text.Number(y, 4);
}

// "05:06", "05:06:07" or "05:06:07.0891", in ticks.
bool ReadClock(Scanner& text, int64_t& ticks)
{
    int hour = 0, minute = 0, second = 0;
    if (!text.Number(hour, 2) || !text.Skip(':') || !text.Number(minute, 2) || (text.Skip(':') && !text.Number(second, 2)))
        return false;
    if (hour > 23 || minute > 59 || second > 59)
        return false;
    ticks = (hour * 3600 + minute * 60 + second) * DateTime::TicksPerSecond;
    if (!text.Skip('.'))
        return true;
    int64_t value = DateTime::TicksPerSecond;
    while (!text.rest.empty() && text.rest.front() >= '0' && text.rest.front() <= '9')
    {
        // "0891" adds 0, 800000, 90000 and 1000 ticks. From the eighth digit on `value` is 0, so
        // finer digits are passed over.
        value /= 10;
        ticks += (text.rest.front() - '0') * value;
        text.rest.remove_prefix(1);
    }
    return true;
}

bool ReadZone(Scanner& text, int64_t& ticks)
{
    if (text.rest.empty() || text.Skip('Z'))
        return true;
    const bool east = text.rest.front() == '+';
    int hour = 0, minute = 0;
    if ((!text.Skip('+') && !text.Skip('-')) || !text.Number(hour, 2) || !text.Skip(':') || !text.Number(minute, 2))
        return false;
    // Clocks in the east are ahead of UTC: "05:00+02:00" becomes 03:00, and "05:00-02:00" becomes
    // 07:00.
    ticks -= (hour * 60 + minute) * ticksPerMinute * (east ? 1 : -1);
    return true;
}
}

DateTime DateTime::From(int y, int m, int d, int hour, int minute, int second)
{
    using namespace std::chrono;
    const sys_days date = year{y} / month(unsigned(m)) / day(unsigned(d));
    return {(date - firstDay).count() * ticksPerDay + (hour * 3600 + minute * 60 + second) * TicksPerSecond};
}

int64_t TicksPassedByDate(DateTime own, DateTime date, DateTime dateNow)
{
    const int64_t byDate = std::max<int64_t>(dateNow.ticks - date.ticks, 0), byOwn = dateNow.ticks - own.ticks;
    // If `date` was 100 s ago and `own` 40 s ago, 40 s have passed. If `own` lies 40 s ahead
    // instead, the result is 0.
    const int64_t passed = byDate <= std::abs(byOwn) ? byDate : std::max<int64_t>(byOwn, 0);
    return passed < 365 * ticksPerDay ? passed : 0;
}

std::string ToString(DateTime time)
{
    // Division rounds towards zero, so ticks before year 1 are shifted first: -1 tick belongs to
    // day -1, with a rest of one tick less than a day.
    const int64_t days = (time.ticks - (time.ticks < 0 ? ticksPerDay - 1 : 0)) / ticksPerDay;
    const int64_t rest = time.ticks - days * ticksPerDay;
    const std::chrono::year_month_day date{firstDay + std::chrono::days(days)};
    const int seconds = int(rest / DateTime::TicksPerSecond);
    char text[64];
    std::snprintf(text, sizeof text, "%04d-%02u-%02u %02d:%02d:%02d.%04d", int(date.year()), unsigned(date.month()), unsigned(date.day()),
                  seconds / 3600, seconds / 60 % 60, seconds % 60, int(rest % DateTime::TicksPerSecond / 1000));
    return text;
}

std::optional<DateTime> ParseDateTime(std::string_view text)
{
    using namespace std::chrono;
    const size_t begin = text.find_first_not_of(' ');
    if (begin == text.npos)
        return std::nullopt;
    Scanner scanner{text.substr(begin, text.find_last_not_of(' ') + 1 - begin)};
    int y = 0, m = 0, d = 0;
    int64_t clock = 0;
    // The date has to be checked here, because From() doesn't: it would turn 30 February 2021 into
    // 2 March.
    if (!ReadDate(scanner, y, m, d) || y < 1 || !(year{y} / month(unsigned(m)) / day(unsigned(d))).ok())
        return std::nullopt;
    if (!scanner.rest.empty() && ((!scanner.Skip(' ') && !scanner.Skip('T')) || !ReadClock(scanner, clock) || !ReadZone(scanner, clock)))
        return std::nullopt;
    if (!scanner.rest.empty())
        return std::nullopt;
    return DateTime{DateTime::From(y, m, d).ticks + clock};
}
