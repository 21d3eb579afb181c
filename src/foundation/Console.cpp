/*
 * Builds log lines and hands them to the engine's log. The Console methods differ only in level
 * and share one helper that joins context and message; Trace formats a text with its arguments, or
 * names an exception by its type.
 */
#include "foundation/Console.h"
#include "foundation/Colors.h"
#include <cxxabi.h>

namespace
{
void Write(LogLevel level, std::string_view message, std::string_view context, const std::optional<Color>& color)
{
    std::string line = fmt::format("{} -> {}", context, message);
    // The tag goes around the whole line, context included.
    if (color)
        line = StringColorFormatter::GetColored(line, *color);
    Log(level, line);
}
}

std::string FullNameOf(const std::type_info& type)
{
    int status = 0;
    // __cxa_demangle allocates with malloc, hence std::free. When it fails, the raw name from
    // type_info is used instead.
    const std::unique_ptr<char, void (*)(void*)> demangled(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    std::string name = status == 0 ? demangled.get() : type.name();
    for (size_t colons = name.find("::"); colons != name.npos; colons = name.find("::", colons))
        name.replace(colons, 2, ".");
    return name;
}

std::string ShortNameOf(const std::type_info& type)
{
    const std::string name = FullNameOf(type);
    // Without a dot rfind gives npos, and npos + 1 wraps to 0, so the whole name is kept.
    return name.substr(name.rfind('.') + 1);
}

void Trace::LogException(const std::exception& error)
{
    ::LogError(fmt::format("{}: {}", FullNameOf(typeid(error)), error.what()));
}

void Trace::Write(LogLevel level, std::string_view format, fmt::format_args args)
{
    // A format that does not fit its arguments is logged with the reason and does not throw into
    // the caller.
    try
    {
        ::Log(level, fmt::vformat(format, args));
    }
    catch (const fmt::format_error& error)
    {
        ::LogError(fmt::format("{} in '{}'", error.what(), format));
    }
}

void Console::Log(std::string_view message, std::string_view context, std::optional<Color> color)
{
    Write(LogLevel::Info, message, context, color);
}

void Console::LogWarning(std::string_view message, std::string_view context, std::optional<Color> color)
{
    Write(LogLevel::Warning, message, context, color);
}

void Console::LogError(std::string_view message, std::string_view context, std::optional<Color> color)
{
    Write(LogLevel::Error, message, context, color);
}

void Console::LogException(const std::exception& error)
{
    Trace::LogException(error);
}
