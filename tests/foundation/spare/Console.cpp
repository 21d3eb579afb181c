/*
 * Checks how messages reach the log and how they are dressed on the way. Console passes each line
 * to its shared instance; the default one adds context and colour and ends in Logged(), where the
 * first test listens, and the second test swaps the instance.
 */
#include "foundation/TypeNames.h"
#include "foundation/spare/Console.h"
#include <doctest/doctest.h>

namespace Server::TimedEvent { struct Manager {}; }

TEST_CASE("lines of the log")
{
    std::string line;
    LogLevel level{};
    struct Context { std::string& line; LogLevel& level; } context{line, level};
    const Subscription heard = Logged().Subscribe([&context](LogLevel l, std::string_view text)
    {
        context.line = text;
        context.level = l;
    });
    Console::Log("message");
    CHECK(line == "Unknown -> message");
    // The full name of a type is written with dots where C++ has double colons.
    Console::LogWarning("message", FullNameOf(typeid(Server::TimedEvent::Manager)), Color{1, 0, 0, 1});
    CHECK(line == "<color=#FF0000FF>Server.TimedEvent.Manager -> message</color>");
    CHECK(level == LogLevel::Warning);
    // One argument is missing for the second placeholder. The call must not throw, and logs an
    // error that quotes the format.
    Trace::LogErrorFormat("{} of {}", 1);
    CHECK(line.find("'{} of {}'") != line.npos);
    CHECK(level == LogLevel::Error);
    // The argument would throw if it were evaluated, so getting past this line proves that it is
    // not.
    TRACE_LOG("{}", throw std::logic_error("built though nobody reads it"));
}

TEST_CASE("lines may go elsewhere")
{
    struct Memory : DefaultConsole
    {
        std::string lines;
        void Log(std::string_view message, std::string_view context, std::optional<Color>) override
        {
            lines += fmt::format("{}: {}\n", context, message);
        }
    };
    const auto memory = std::make_shared<Memory>();
    // The instance is shared by the whole program, so the old one is kept and put back before the
    // last message, which memory must not receive.
    const std::shared_ptr<IConsole> before = std::exchange(Console::instance, memory);
    Console::Log("loaded", "Cars");
    Console::instance = before;
    Console::Log("not heard");
    CHECK(memory->lines == "Cars: loaded\n");
}

TEST_CASE("what a filter of the log lets through")
{
    // Each kind has its own reach: Exception lets Assert through and Error does not. An empty
    // second type is held back even by Exception.
    const struct { LogType base; std::optional<LogType> other; bool passes; } cases[] = {
        {LogType::Warning, LogType::Log, true}, {LogType::Log, LogType::Warning, false}, {LogType::Error, LogType::Assert, false},
        {LogType::Exception, LogType::Assert, true}, {LogType::Exception, {}, false},
    };
    for (const auto& c : cases)
        CHECK(IsPassedThrough(c.base, c.other) == c.passes);
}
