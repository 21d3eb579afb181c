/*
 * Runs callbacks and tasks on fake clocks and records what ran, and in which order, as letters in
 * one string. Run advances the clocks, runs frames and returns the letters gathered since the last
 * read, emptying the string. A time scale of 0 tells what waits on real time from what waits on
 * scaled time. The pause test at the end uses no fixture and puts the time scale back itself.
 */
#include "core/Waits.h"
#include "core/spare/SharedScheduler.h"
#include "engine/Loop.h"
#include "engine/Time.h"
#include <atomic>
#include <doctest/doctest.h>
#include <thread>

namespace
{
struct Fixture
{
    FakeClocks clocks;
    std::string happened;

    Fixture()
    {
        Time::UseClocks(&clocks);
        NewObject("scheduler").Add<TimeController>();
    }
    ~Fixture()
    {
        // The scheduler and its callbacks go first, while the fixture's clocks and string are
        // alive; then the fake clocks are taken out before they are destroyed.
        UnloadAllScenes();
        Time::SetTimeScale(1);
        Time::UseClocks(nullptr);
    }
    std::string Run(int frames, double seconds = 0.1)
    {
        for (int i = 0; i < frames; ++i)
        {
            clocks.Advance(seconds);
            RunFrame();
        }
        return std::exchange(happened, {});
    }
    auto Note(char c)
    {
        return [this, c] { happened += c; };
    }
};
}

TEST_CASE_FIXTURE(Fixture, "delayed callbacks of the game's scheduler")
{
    TimeController::AddCallback(0.25f, [this]
    {
        happened += 'a';
        TimeController::AddCallback(0, Note('b'));             // in the same frame
    });
    const TimeController::Holder removed = TimeController::AddCallback(0.1f, Note('!'));
    TimeController::AddCallback(0.1f, [] { throw std::runtime_error("expected"); });
    TimeController::RemoveCallback(removed);
    CHECK(TimeController::AddCallback(1, nullptr) == nullptr);
    Time::SetTimeScale(0);                                     // they run on real time
    CHECK(Run(2) == "");
    // 0.25 is reached in the third frame of 0.1; 'b' is added by 'a' with no delay and still makes
    // that frame.
    CHECK(Run(1) == "ab");
    TimeController::CallFromMainThread(Note('m'));
    CHECK(happened == "");
    CHECK(Run(1) == "m");

    TimeController::AddCallback(0, Note('!'));
    UnloadAllScenes();                                         // what waits ends with the scheduler
    NewObject("scheduler").Add<TimeController>();
    CHECK(Run(2) == "");
}

TEST_CASE_FIXTURE(Fixture, "a callback that removes an earlier one does not lose or repeat another")
{
    // The removed callback was added first; taking it out in the middle of a frame must not make
    // the scheduler skip 'b' or run 'a' twice.
    const auto early = TimeController::AddCallback(100, Note('!'));
    TimeController::AddCallback(0, [this, early]
    {
        happened += 'a';
        TimeController::RemoveCallback(early);
    });
    TimeController::AddCallback(0, Note('b'));
    CHECK(Run(3) == "ab");
}

TEST_CASE_FIXTURE(Fixture, "done or timed out, never both")
{
    std::function<void()> complete;
    // Keeps the completion function instead of calling it, so that the test chooses whether it
    // comes before or after the limit.
    const auto keep = [&](std::function<void()> completed) { complete = std::move(completed); };
    TimeController::CallWithTimeout(keep, 0.25f, Note('d'), Note('t'));
    complete();
    CHECK(Run(5) == "d");
    TimeController::CallWithTimeout(keep, 0.25f, Note('d'), Note('t'));
    CHECK(Run(5) == "t");
    complete();
    CHECK(Run(5) == "");
}

TEST_CASE_FIXTURE(Fixture, "tasks around one callback")
{
    TaskOwner owner;
    CoroutineUtilities::CallAfterNFrames(owner, 0, Note('0'));
    CHECK(happened == "0");
    CoroutineUtilities::CallAfterNFrames(owner, 2, Note('2'));
    CoroutineUtilities::CallAfterSecondsRealtime(owner, 0.35f, Note('r'));
    CoroutineUtilities::CallAfterSeconds(owner, 0.05f, Note('s'));
    Time::SetTimeScale(0);
    // '0' ran at once and is still in the string. The scale of 0 holds up 's' but not frames or
    // real time, so 'r' comes in the fourth frame, at 0.4.
    CHECK(Run(2) == "02");
    CHECK(Run(2) == "r");
    Time::SetTimeScale(1);
    CHECK(Run(1) == "s");
}

TEST_CASE_FIXTURE(Fixture, "the shared scheduler")
{
    Utils::TimeController& shared = *Utils::TimeController::instance();
    Run(1);
    shared.CallFromMainThread(Note('n'));                      // on the main thread at once
    CHECK(std::exchange(happened, {}) == "n");

    shared.RunCoroutine([this](TaskOwner&) -> Task { happened += 'x'; co_return; });
    CHECK(happened == "");                                     // starts with the next frame
    CHECK(Run(1) == "x");

    std::atomic<bool> ran = false;
    shared.RunInThreadPool<int>([&ran] { ran = true; return 7; }, [this](int n) { happened += std::to_string(n); });
    // The flag is set before the worker returns its 7, so the result may still be under way; the
    // loop below gives it up to 1000 frames.
    while (!ran)
        std::this_thread::yield();
    std::string answer;
    for (int i = 0; i < 1000 && answer.empty(); ++i)
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        answer = Run(1);
    }
    CHECK(answer == "7");

    const Subscription second = shared.onPerSecondUpdate.Subscribe([this] { happened += 's'; });
    Time::SetTimeScale(0);
    // At least 2 rather than exactly 3 leaves room for rounding in the sum of the 0.1 steps.
    CHECK(Run(30).size() >= 2);                                // 3 seconds
    shared.AddCallback(0.1f, Note('!'));                       // scaled time stands still
    shared.AddCallback(0.1f, Note('r'), true);
    CHECK(Run(5).find('!') == std::string::npos);
}

TEST_CASE("a counted pause")
{
    Utils::PauseManager pauses;
    Time::SetTimeScale(0.5f);
    const int a = 1, b = 2;
    pauses.Pause(&a, 0);
    pauses.Pause(&a, 0);
    pauses.Pause(&b, 0);
    CHECK(Time::GetTimeScale() == 0);
    pauses.Unpause(&a, 0);
    pauses.Unpause(&b, 0);
    // The first owner paused twice and has released once, so it still holds the pause; its last
    // release brings back 0.5, the scale from before.
    CHECK(pauses.isPaused());
    pauses.Unpause(&a, 0);
    CHECK_FALSE(pauses.isPaused());
    CHECK(Time::GetTimeScale() == 0.5f);
    Time::SetTimeScale(1);
}
