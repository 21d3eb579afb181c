#include "engine/device/Desktop.h"
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

void ShowOnDesktop(const std::string& title, const std::string& body)
{
    // Transient, since it cannot be taken back when the player returns. Behind "--" no text counts as an option.
    const char* arguments[] = {"notify-send", "--app-name=Racing", "--hint=boolean:transient:true", "--", title.c_str(), body.c_str(), nullptr};
    pid_t child = 0;
    if (posix_spawnp(&child, arguments[0], nullptr, nullptr, const_cast<char* const*>(arguments), environ) == 0)
        std::thread([child] { waitpid(child, nullptr, 0); }).detach();
}

Signal<>& MemoryRunsLow()
{
    static Signal<> signal;
    return signal;
}
