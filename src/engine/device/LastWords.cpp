/*
 * Writes down why the program ends when it does not end by itself. A signal goes to Crash, which
 * calls Say. An uncaught exception goes through RememberException, whose abort raises SIGABRT and
 * so arrives at Crash too. An exit from within a library reaches Say by ExplainExit. The state is
 * global because handlers of signals and exits get no object.
 */
#include "engine/device/LastWords.h"
#include <chrono>
#include <climits>
#include <csignal>
#include <cstring>
#include <exception>
#include <execinfo.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

namespace
{
using Clock = std::chrono::steady_clock;

Clock::time_point begin;
bool isRunning = false;
// Empty until WriteTo: open then fails with -1, the write to it fails as well, and just the
// console gets the message.
char logFile[PATH_MAX] = "";
char uncaught[500] = "";                               // what the exception said
const char* argumentAfterCrash = nullptr;

// Within a signal nothing may allocate or lock.
void Say(const char* reason, const char* details)
{
    char line[1000];
    const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(Clock::now() - begin).count();
    // format_to_n stops at the size of the buffer, and its end gives write the length, so no
    // closing zero is needed.
    const auto end = fmt::format_to_n(line, sizeof line, "error The program is cut off after {} s: {}{}\n", seconds, reason, details).out;
    void* calls[60];
    const int count = backtrace(calls, int(std::size(calls)));
    for (const int file : {STDERR_FILENO, open(logFile, O_WRONLY | O_APPEND | O_CLOEXEC)})
        if (write(file, line, size_t(end - line)) > 0)
            backtrace_symbols_fd(calls, count, file);
}

void Crash(int signal)                                 // from here on the signal does what it does to any program
{
    Say(sigdescr_np(signal), uncaught);
    // The child becomes a fresh run of the same executable, while the parent goes on to die of its
    // signal.
    if (argumentAfterCrash && _Fork() == 0)
    {
        execl("/proc/self/exe", "racing", argumentAfterCrash, nullptr);
        _exit(1);
    }
    // SA_RESETHAND has put the default action back and SA_NODEFER leaves the signal unblocked, so
    // this ends the program here with the true cause as its exit status.
    raise(signal);
}

void RememberException()
{
    try
    {
        // terminate can also be called without an exception; `uncaught` then stays empty.
        if (const std::exception_ptr error = std::current_exception())
            std::rethrow_exception(error);
    }
    catch (const std::exception& error)
    {
        *fmt::format_to_n(uncaught, sizeof uncaught - 1, ", since nobody caught: {}", error.what()).out = 0;
    }
    catch (...) {}
    std::abort();
}

void ExplainExit()
{
    // The destructor clears this when `main` returns, so an ordinary end says nothing.
    if (isRunning)
        Say("a library has called exit", ", perhaps because the display is gone");
}

void HearCrashes()
{
    static char stack[64 << 10];                       // the usual one may be full
    const stack_t place{.ss_sp = stack, .ss_flags = 0, .ss_size = sizeof stack};
    sigaltstack(&place, nullptr);
    void* call;
    backtrace(&call, 1);                               // loads its library now
    struct sigaction action{}, before{};
    action.sa_handler = Crash;
    action.sa_flags = SA_ONSTACK | SA_RESETHAND | SA_NODEFER;
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGTRAP, SIGSYS, SIGXCPU, SIGALRM, SIGVTALRM, SIGPROF, SIGIO,
                             SIGUSR1, SIGUSR2})
        if (sigaction(signal, nullptr, &before) == 0 && before.sa_handler == SIG_DFL)          // a sanitizer has its own
            sigaction(signal, &action, nullptr);
}
}

LastWords::LastWords()
{
    begin = Clock::now();
    isRunning = true;
    HearCrashes();
    std::set_terminate(RememberException);
    std::atexit(ExplainExit);
    for (const int failedWrite : {SIGPIPE, SIGXFSZ})
        std::signal(failedWrite, [](int) {});          // the write says it too. Programs that we start get the default again
    if (std::signal(SIGHUP, [](int) { kill(getpid(), SIGTERM); }) == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN);                  // it was started to outlive its terminal
}

LastWords::~LastWords()
{
    isRunning = false;
}

void LastWords::WriteTo(const std::filesystem::path& log)
{
    // The last byte is not written to and stays zero.
    std::strncpy(logFile, log.c_str(), sizeof logFile - 1);
}

void LastWords::StartAfterCrash(const char* argument)
{
    // Just the pointer is kept, so the text has to live as long as the program.
    argumentAfterCrash = argument;
}
