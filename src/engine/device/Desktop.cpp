/*
 * Shows notifications on a Linux desktop by starting its command line tools, and leaves later ones
 * to systemd user timers that fire without the game. LeaveToDesktop and TakeBackFromDesktop do
 * nothing where the tools or the user's systemd are not found. Nothing waits for a program to
 * finish or reports its failure. Two signals shared by the whole program stand at the end.
 */
#include "engine/device/Desktop.h"
#include "engine/DateTime.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/device/Services.h"
#include <algorithm>
#include <ctime>
#include <fcntl.h>
#include <filesystem>
#include <fmt/format.h>
#include <spawn.h>
#include <sstream>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Without a shell, so nothing in the arguments can become a command.
static void StartProgram(const std::vector<std::string>& command)
{
    // These pointers lead into the strings of command, which must stay unchanged until the spawn
    // has returned.
    std::vector<char*> arguments;
    for (const std::string& argument : command)
        arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t silent;
    posix_spawn_file_actions_init(&silent);
    for (const int stream : {STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&silent, stream, "/dev/null", O_WRONLY, 0);
    pid_t child = 0;
    // A child that has ended stays a zombie until someone waits for it; the thread does that
    // without holding up the caller.
    if (posix_spawnp(&child, arguments[0], &silent, nullptr, arguments.data(), environ) == 0)
        std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    posix_spawn_file_actions_destroy(&silent);
}

// Transient, since it cannot be taken back when the player returns. Behind "--" no text counts as an option.
static std::vector<std::string> NotifySend(const std::string& title, const std::string& body)
{
    return {"notify-send", "--app-name=Racing", "--hint=boolean:transient:true", "--", title, body};
}

void ShowOnDesktop(const std::string& title, const std::string& body)
{
    StartProgram(NotifySend(title, body));
}

// Timers

static bool IsInstalled(const char* program)
{
    const char* path = std::getenv("PATH");
    std::istringstream folders(path ? path : "");
    for (std::string folder; std::getline(folders, folder, ':');)
        if (access((std::filesystem::path(folder) / program).c_str(), X_OK) == 0)
            return true;
    return false;
}

bool DesktopHasTimers()
{
    // This socket is there while the user's systemd runs. The error code keeps exists from
    // throwing when the folder cannot be read.
    const char* session = std::getenv("XDG_RUNTIME_DIR");
    std::error_code error;
    return session && std::filesystem::exists(std::filesystem::path(session) / "systemd/private", error) &&
           std::ranges::all_of(std::initializer_list{"systemd-run", "systemctl", "notify-send"}, IsInstalled);
}

// systemd puts variables in the place of $NAME, also in an argument; $$ is a dollar.
static std::string WithoutVariables(const std::string& text)
{
    // "Win $5" becomes "Win $$5", which systemd turns back into "Win $5".
    std::string plain;
    for (const char letter : text)
        plain.append(letter == '$' ? 2 : 1, letter);
    return plain;
}

void LeaveToDesktop(std::vector<Notification> notifications)
{
    constexpr size_t mostTimers = 16;                  // the same names each time, so they never pile up
    if (!DesktopHasTimers())
        return;
    // Soonest first, so that the limit drops the latest ones.
    std::ranges::sort(notifications, {}, &Notification::time);
    for (size_t i = 0; i < std::min(notifications.size(), mostTimers); ++i)
    {
        // Whole seconds, rounded down, plus one: 2.5 seconds ahead gives now + 3, and a time
        // already past gives now + 1, so the date still lies ahead when the timer is made.
        const Notification& note = notifications[i];
        // By the date, or a sleeping computer would not count.
        const int64_t due = std::time(nullptr) + std::max<int64_t>(note.time - Time::UtcTicks(), 0) / DateTime::TicksPerSecond + 1;
        // The condition skips the reminder once the game's folder is gone. Its path is absolute
        // because systemd does not share our working directory.
        std::vector<std::string> command{"systemd-run", "--user", "--quiet", "--collect", fmt::format("--unit=racing-reminder-{}", i),
                                         "--description=Racing: a reminder", fmt::format("--on-calendar=@{}", due),
                                         "--property=ConditionPathExists=" + std::filesystem::absolute(GetFolders().content).string()};
        // Without a value, systemd-run passes on the one from its own environment; notify-send
        // needs it to find the session's bus.
        if (std::getenv("DBUS_SESSION_BUS_ADDRESS"))
            command.push_back("--setenv=DBUS_SESSION_BUS_ADDRESS");
        command.push_back("--");
        for (const std::string& argument : NotifySend(note.title, note.body))
            command.push_back(WithoutVariables(argument));
        StartProgram(command);
    }
}

void TakeBackFromDesktop()
{
    // systemctl matches the pattern itself, as no shell is involved. It has to fit the unit names
    // given in LeaveToDesktop.
    if (DesktopHasTimers())
        StartProgram({"systemctl", "--user", "stop", "racing-reminder-*.timer"});
}

Signal<>& MemoryRunsLow()
{
    // Made at the first call, so it can be used before main, whatever the order in which globals
    // are set up.
    static Signal<> signal;
    return signal;
}

Signal<bool&>& WindowCloses()
{
    // Handlers get the flag by reference, so what one writes reaches the later ones and whoever
    // raises the signal.
    static Signal<bool&> signal;
    return signal;
}
