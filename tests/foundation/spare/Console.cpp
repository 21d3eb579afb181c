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
    Console::LogWarning("message", FullNameOf(typeid(Server::TimedEvent::Manager)), Color{1, 0, 0, 1});
    CHECK(line == "<color=#FF0000FF>Server.TimedEvent.Manager -> message</color>");
    CHECK(level == LogLevel::Warning);
    Trace::LogErrorFormat("{} of {}", 1);
    CHECK(line.find("'{} of {}'") != line.npos);
    CHECK(level == LogLevel::Error);
    TRACE_LOG("{}", throw std::logic_error("built though nobody reads it"));
}
