/*
 * Lets a child process end in one of several ways and checks from the parent that the log names
 * the reason. The parent also checks the signal the child died of, 0 meaning that none killed it.
 */
#include "engine/device/LastWords.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "support/Folder.h"
#include <csignal>
#include <doctest/doctest.h>
#include <fcntl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

TEST_CASE("whatever cuts the program off leaves its reason in the log")
{
    const struct { const char* name; void (*happens)(); const char* reason; int signal; } cases[] = {
        {"a crash", [] { raise(SIGSEGV); }, "Segmentation fault", SIGSEGV},
        {"an exception in a thread", [] { std::thread([] { throw std::runtime_error("no road"); }).join(); },
         "Aborted, since nobody caught: no road", SIGABRT},
        {"a library gives up", [] { std::exit(1); }, "a library has called exit", 0},
        {"the reader of its output has gone", []
        {
            int ends[2];
            if (pipe(ends) != 0)
                return;
            // With the reading end closed, writing to stderr raises SIGPIPE, which by default
            // would end the child before it gets to SIGUSR1.
            close(ends[0]);
            dup2(ends[1], STDERR_FILENO);
            LogError("Nobody reads this");
            raise(SIGUSR1);
        }, "User defined signal 1", SIGUSR1},
    };
    const TemporaryFolder folder;
    for (const auto& c : cases)
    {
        INFO(c.name);
        // Emptied for each case, so that an earlier reason cannot pass for this one.
        REQUIRE(WriteFileWhole(folder / "log", ""));
        const pid_t child = fork();
        if (child == 0)
        {
            for (const int signal : {SIGSEGV, SIGABRT})
                std::signal(signal, SIG_DFL);          // the tests have their own
            for (const int output : {STDOUT_FILENO, STDERR_FILENO})
                dup2(open("/dev/null", O_WRONLY), output);
            // Made after the signals are reset, since resetting them later would undo whatever it
            // sets.
            const LastWords lastWords;
            LastWords::WriteTo(folder / "log");
            c.happens();
            // Leaves without exit handlers or destructors, and keeps the child from running the
            // parent's other tests.
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        CHECK((WIFSIGNALED(status) ? WTERMSIG(status) : 0) == c.signal);
        CHECK(ReadFile(folder / "log").value_or("").find(c.reason) != std::string::npos);
    }
}
