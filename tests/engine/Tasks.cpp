/*
 * Drives tasks frame by frame on fake clocks and reads what they did from one string. A task
 * writes digits as it gets on, while its guard writes a capital at the start and the small letter
 * when the task's locals are destroyed. Run returns that string and empties it, so a check on its
 * result sees only what is new since the last Run.
 */
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include <doctest/doctest.h>

namespace
{
std::string steps;

struct Guard                               // reports its letter, and the small one when it ends
{
    explicit Guard(char c) : letter(c) { steps += c; }
    ~Guard() { steps += char(letter + 32); }
    char letter;
};

class Worker : public Component
{
public:
    Task self, other;
    bool flag = false;
    std::string text = "still here, and on the heap for certain";

    Task Simple()
    {
        Guard guard('A');
        co_await NextFrame();
        // Resumed in frame 1, it waits five more frames of 0.02 s, so '1' comes in frame 6.
        co_await Seconds(0.1);
        steps += '1';
    }
    Task StopsItself()
    {
        Guard guard('A');
        co_await NextFrame();
        // Stopping the running task does not cut it off here: it goes on to its next wait and ends
        // there, so '1' is written and '!' is not.
        self.Stop();
        steps += '1';
        co_await NextFrame();
        steps += '!';
    }
    Task StopsAllAtOnce()
    {
        Guard guard('A');
        StopTasks();
        steps += '1';
        // Even a condition that already holds does not carry a stopped task past its wait.
        co_await Until([] { return true; });
        steps += '!';
    }
    Task Watchdog()
    {
        Guard guard('W');
        co_await RealSeconds(100);
        steps += '!';
    }
    Task StopsWatchdog()
    {
        Guard guard('A');
        co_await NextFrame();
        other.Stop();
        co_await EndOfFrame();
        steps += '1';
    }
    Task WaitsForAnother()
    {
        Guard guard('P');
        Task task = Simple();
        co_await task;
        steps += '2';
    }
    Task WaitsForFlag()
    {
        Guard guard('C');
        co_await Until([this] { return flag; });
        steps += '1';
    }
    Task Throws()
    {
        Guard guard('T');
        co_await NextFrame();
        throw std::runtime_error("expected");
    }
    Task DestroysItsOwner()
    {
        Guard guard('K');
        co_await NextFrame();
        DestroyNow(object());
        // The text is read after the owner's destruction, so the component must stay in memory
        // until the task reaches its next wait.
        steps += text.front();
        co_await NextFrame();
        steps += '!';
    }
    Task CountsFrames(int frames)
    {
        co_await Frames(frames);
        steps += '1';
    }
};

struct TasksFixture
{
    FakeClocks clocks;
    Worker* worker;

    TasksFixture()
    {
        Time::UseClocks(&clocks);
        worker = &NewObject("worker").Add<Worker>();
    }
    ~TasksFixture()
    {
        // Scenes go first, while the fake clocks are still in use; the clocks are a member and
        // must be given up before they die.
        UnloadAllScenes();
        Time::UseClocks(nullptr);
    }
    std::string Run(int frames)
    {
        for (int i = 0; i < frames; ++i)
        {
            clocks.Advance(0.02);
            RunFrame();
        }
        return std::exchange(steps, {});
    }
};
}

TEST_CASE_FIXTURE(TasksFixture, "a task runs to its first wait at once, then on time")
{
    worker->Simple();
    CHECK(steps == "A");
    CHECK(Run(5) == "A");
    CHECK(Run(3) == "1a");
}

TEST_CASE_FIXTURE(TasksFixture, "stopping runs the guards, whoever stops whom")
{
    worker->self = worker->StopsItself();
    CHECK(Run(3) == "A1a");
    worker->StopsAllAtOnce();
    CHECK(Run(3) == "A1a");
    worker->other = worker->Watchdog();
    worker->StopsWatchdog();
    CHECK(Run(3) == "WAw1a");
    worker->DestroysItsOwner();
    CHECK(Run(3) == "Ksk");
}

TEST_CASE_FIXTURE(TasksFixture, "tasks end when their object sleeps, not when the component is disabled")
{
    worker->WaitsForAnother();
    worker->SetEnabled(false);
    CHECK(Run(2) == "PA");
    worker->object().SetActive(false);
    // The inner task ends before the one that waits for it, and 20 frames would have been enough
    // for its '1'.
    CHECK(Run(20) == "ap");
}

TEST_CASE_FIXTURE(TasksFixture, "conditions, other tasks and frames are waited for")
{
    worker->WaitsForAnother();
    CHECK(Run(12) == "PA1a2p");
    worker->WaitsForFlag();
    CHECK(Run(3) == "C");
    worker->flag = true;
    CHECK(Run(1) == "1c");
    worker->CountsFrames(3);
    CHECK(Run(2) == "");
    CHECK(Run(1) == "1");
    worker->Throws();
    CHECK(Run(2) == "Tt");
}

TEST_CASE_FIXTURE(TasksFixture, "a pause holds scaled waits")
{
    worker->Simple();
    Time::SetTimeScale(0);
    // 50 frames are a whole second of clock time, yet none of it counts towards the scaled 0.1 s.
    CHECK(Run(50) == "A");
    Time::SetTimeScale(1);
    CHECK(Run(8) == "1a");
}
