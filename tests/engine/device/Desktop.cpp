/*
 * Checks the commands by which reminders are handed to the desktop, without running the desktop's
 * own programs. StandIns puts scripts of the same names at the front of PATH, each of which writes
 * its arguments to a file, and TakeCalls collects and removes these files. It has to live as long
 * as anything is called, since its destructor puts the environment back.
 */
#include "engine/device/Desktop.h"
#include "engine/DateTime.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/device/Services.h"
#include "support/Folder.h"
#include <cstdlib>
#include <doctest/doctest.h>
#include <fstream>
#include <thread>

namespace
{
// The desktop's programs, which write down each argument with which they are called.
struct StandIns
{
    TemporaryFolder folder;
    std::string path = std::getenv("PATH");
    // Kept as an optional, because a variable that was not set must be removed again, not set to
    // nothing.
    std::optional<std::string> session = std::getenv("XDG_RUNTIME_DIR") ? std::optional(std::getenv("XDG_RUNTIME_DIR")) : std::nullopt;

    StandIns()
    {
        std::filesystem::create_directories(folder.path / "systemd");
        std::ofstream(folder.path / "systemd/private");
        for (const char* program : {"systemd-run", "systemctl", "notify-send"})
        {
            const std::filesystem::path file = folder.path / program;
            // Each argument gets a line of its own, with "end" after the last. The process id
            // keeps calls apart, and the file is renamed only when complete, so a reader never
            // finds half a call.
            std::ofstream(file) << "#!/bin/sh\n{ printf '%s\\n' \"${0##*/}\" \"$@\" end; } > \"" << folder.path.string() << "/$$.part\"\n"
                                << "mv \"" << folder.path.string() << "/$$.part\" \"" << folder.path.string() << "/$$.call\"\n";
            std::filesystem::permissions(file, std::filesystem::perms::owner_all);
        }
        setenv("PATH", (folder.path.string() + ":" + path).c_str(), 1);
        setenv("XDG_RUNTIME_DIR", folder.path.c_str(), 1);
    }

    ~StandIns()
    {
        setenv("PATH", path.c_str(), 1);
        session ? setenv("XDG_RUNTIME_DIR", session->c_str(), 1) : unsetenv("XDG_RUNTIME_DIR");
    }

    // Waits up to about 10 seconds and returns what there is, sorted, as the calls may finish in
    // any order. It can be fewer than asked for.
    std::vector<std::string> TakeCalls(size_t count)   // each with a line for each argument
    {
        std::vector<std::string> calls;
        for (int tries = 0; tries < 1000 && calls.size() < count; ++tries)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            for (const auto& file : std::filesystem::directory_iterator(folder.path))
                if (file.path().extension() == ".call")
                {
                    calls.push_back(ReadFile(file.path()).value());
                    std::filesystem::remove(file.path());
                }
        }
        std::ranges::sort(calls);
        return calls;
    }
};

bool SaysThere(const std::string& text, std::string_view part)
{
    return text.find(part) != text.npos;
}
}

TEST_CASE("reminders wait in timers of the desktop: never more than a few, and no text in them is a command or a variable")
{
    StandIns desktop;
    REQUIRE(DesktopHasTimers());
    const int64_t now = Time::UtcTicks();
    LeaveToDesktop({{1, "--help; `id` $HOME", "$(id) 100 %", now + 60 * DateTime::TicksPerSecond}});
    const std::vector<std::string> calls = desktop.TakeCalls(1);
    REQUIRE(calls.size() == 1);
    CHECK(calls[0].starts_with("systemd-run\n--user\n"));
    CHECK(SaysThere(calls[0], "\n--unit=racing-reminder-0\n"));
    CHECK(SaysThere(calls[0], "\n--\nnotify-send\n"));
    // "--" keeps a text that begins with dashes from being read as an option, and the doubled $ is
    // how systemd is told to pass a plain one.
    CHECK(SaysThere(calls[0], "\n--\n--help; `id` $$HOME\n$$(id) 100 %\nend\n"));

    std::vector<Notification> many;
    // Later ones are due sooner: 99 after 901 seconds, 0 after 1000. Taking the first sixteen of
    // the list would miss 99.
    for (int i = 0; i < 100; ++i)
        many.push_back({i, std::to_string(i), "", now + (1000 - i) * DateTime::TicksPerSecond});
    LeaveToDesktop(many);
    const std::vector<std::string> soonest = desktop.TakeCalls(16);
    CHECK(soonest.size() == 16);
    CHECK(std::ranges::any_of(soonest, [](const std::string& call) { return SaysThere(call, "racing-reminder-0\n") && SaysThere(call, "\n99\n"); }));

    TakeBackFromDesktop();
    CHECK(desktop.TakeCalls(1) == std::vector<std::string>{"systemctl\n--user\nstop\nracing-reminder-*.timer\nend\n"});

    std::filesystem::remove(desktop.folder.path / "systemd/private");  // another kind of session
    CHECK_FALSE(DesktopHasTimers());
}
