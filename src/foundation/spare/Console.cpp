/*
 * Formats messages and passes them to the engine's log. Trace takes a format with arguments;
 * DefaultConsole puts the context in front and may colour the whole line, both through the local
 * Write.
 */
#include "foundation/spare/Console.h"
#include "foundation/Colors.h"
#include "foundation/SafeCall.h"
#include <algorithm>

namespace
{
void Write(LogLevel level, std::string_view message, std::string_view context, const std::optional<Color>& color)
{
    std::string line = fmt::format("{} -> {}", context, message);
    if (color)
        line = StringColorFormatter::GetColored(line, *color);
    Log(level, line);
}
}

// Inside, the leading colons reach the free function; without them this would call itself.
void Trace::LogException(const std::exception& error)
{
    ::LogException(error);
}

void Trace::Write(LogLevel level, std::string_view format, fmt::format_args args)
{
    // A format that doesn't suit its arguments must not break the caller who only wants to log.
    try
    {
        ::Log(level, fmt::vformat(format, args));
    }
    catch (const fmt::format_error& error)
    {
        ::LogError(fmt::format("{} in '{}'", error.what(), format));
    }
}

void DefaultConsole::Log(std::string_view message, std::string_view context, std::optional<Color> color)
{
    Write(LogLevel::Info, message, context, color);
}

void DefaultConsole::LogWarning(std::string_view message, std::string_view context, std::optional<Color> color)
{
    Write(LogLevel::Warning, message, context, color);
}

void DefaultConsole::LogError(std::string_view message, std::string_view context, std::optional<Color> color)
{
    Write(LogLevel::Error, message, context, color);
}

bool IsPassedThrough(LogType base, std::optional<LogType> other)
{
    // The enum's own numbers don't follow severity, so places in this row are compared. With
    // Warning as base, Log and Warning pass and Error doesn't; an empty type never passes.
    constexpr LogType bySeverity[] = {LogType::Log, LogType::Warning, LogType::Error, LogType::Assert, LogType::Exception};
    return other && std::ranges::find(bySeverity, *other) <= std::ranges::find(bySeverity, base);
}
