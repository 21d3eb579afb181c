/*
 * Runs jobs with different numbers of threads and checks that results, exceptions and waiting
 * behave the same. A job can name others that must finish before it starts; their results are then
 * ready inside it, and their failure becomes its own. The last test joins jobs to component tasks,
 * which go on while frames are run. The number of threads is global, so each test sets it through
 * a Threads object that restores it at the end of the scope.
 */
#include "engine/jobs/Jobs.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include <chrono>
#include <doctest/doctest.h>
#include <numeric>
#include <thread>

namespace
{
struct Threads
{
    explicit Threads(int count) { SetJobThreads(count); }
    ~Threads() { SetJobThreads(int(std::thread::hardware_concurrency())); }
};

// A little tree of jobs: four parts, their sum, and what comes of it.
double Work()
{
    std::vector<Job<std::vector<float>>> parts;
    for (int part = 0; part < 4; ++part)
        parts.push_back(RunJob([part]
        {
            std::vector<float> values(20'000);
            // Each index writes only its own element, so the threads need no lock. The call also
            // waits from within a job, which must not block the pool.
            ParallelFor(int(values.size()), 64, [&](int i) { values[size_t(i)] = std::sin(float(i * part)) / float(i + 1); });
            return values;
        }));
    // Adds the parts in their fixed order, not as they finish, because rounding makes a
    // floating-point sum depend on the order. Copying the handles into the lambda keeps the
    // results reachable.
    const Job<double> sum = RunJob([parts]
    {
        double total = 0;
        for (const auto& part : parts)
            total = std::accumulate(part.Result().begin(), part.Result().end(), total);
        return total;
    }, {parts[0], parts[1], parts[2], parts[3]});
    return RunJob([sum] { return sum.Result() * 2; }, {sum}).Result();
}
}

TEST_CASE("the result is the same with any number of threads")
{
    double expected = 0;
    for (int threads : {1, 2, 8})
    {
        Threads set(threads);
        for (int round = 0; round < 20; ++round)
        {
            const double result = Work();
            // 0 stands for "no result yet"; the first round sets the value that all others must
            // match exactly.
            if (expected == 0)
                expected = result;
            CHECK(result == expected);
        }
    }
}

TEST_CASE("an exception reaches whoever takes the result, also through jobs that build on it")
{
    for (int threads : {1, 4})
    {
        Threads set(threads);
        const Job<int> bad = RunJob([]() -> int { throw std::runtime_error("no road"); });
        bool ran = false;
        // The job it depends on fails, so its body never runs and it carries the same exception.
        const Job<void> after = RunJob([&ran] { ran = true; }, {bad});
        CHECK_THROWS_WITH(after.Result(), "no road");
        CHECK_THROWS_WITH(bad.Result(), "no road");
        CHECK(!ran);
        CHECK_THROWS_WITH(ParallelFor(1000, 1, [](int i) { if (i == 700) throw std::runtime_error("a hole"); }), "a hole");
    }
    std::string logged;
    const Subscription hears = Logged().Subscribe([&logged](LogLevel, std::string_view text) { logged = text; });
    // With one thread the job is over by the end of its statement, so the log can be checked
    // without waiting.
    Threads set(1);
    RunJob([] { throw std::runtime_error("nobody looks"); });
    CHECK(logged.find("nobody looks") != logged.npos);
}

TEST_CASE("whoever waits for a job gets it, even if all workers wait for each other")
{
    Threads set(2);
    std::vector<Job<int>> outer;
    for (int i = 0; i < 50; ++i)
        outer.push_back(RunJob([i]
        {
            const Job<int> first = RunJob([i] { return i; });
            // With two workers and 50 outer jobs, both workers soon wait here. They get on only if
            // a waiting thread runs other jobs meanwhile.
            return RunJob([first] { return first.Result() + 1; }, {first}).Result();
        }));
    for (int i = 0; i < 50; ++i)
        CHECK(outer[size_t(i)].Result() == i + 1);
}

TEST_CASE("a clock that only moves when told does not while a job runs, or one that waits for it")
{
    Threads set(3);
    FakeClocks clocks;
    const Job<void> slow = RunJob([] { std::this_thread::sleep_for(std::chrono::milliseconds(20)); });
    const Job<void> next = RunJob([] {}, {slow});
    clocks.Advance(1);
    // Nobody took a result, so Advance itself must have waited for the slow job and the one that
    // follows it.
    CHECK(next.IsDone());
}

namespace
{
class Builder : public Component
{
public:
    std::string built;

    Task Build(std::string name)
    {
        // Takes the name by value and nothing of the component, so the job can finish after the
        // component is gone.
        const Job<std::string> job = RunJob([name]
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            return name + " and a road that is long enough for the heap";
        });
        built = co_await job;
        built += co_await RunJob([] { return std::string(", and an end"); });
        try
        {
            // The exception of the job comes out of co_await, inside the task, where it can be
            // caught as usual.
            co_await RunJob([] { throw std::runtime_error("washed away"); });
        }
        catch (const std::exception& error)
        {
            built += std::string(", ") + error.what();
        }
    }
};
}

TEST_CASE("a task waits for a job")
{
    Threads set(3);
    Builder& builder = NewObject("builder").Add<Builder>();
    builder.Build("A bridge");
    Builder& stopped = NewObject("stopped").Add<Builder>();
    stopped.Build("Nothing");
    // The task may still be waiting for its job. It must not go on in the destroyed component, and
    // the reference is dead from here on.
    DestroyNow(stopped.object());
    // The task goes on only while frames run. The limit of 2000 rounds turns a lost wake-up into a
    // failed check instead of an endless loop.
    for (int i = 0; i < 2000 && builder.built.find("away") == std::string::npos; ++i)
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        RunFrame();
    }
    CHECK(builder.built == "A bridge and a road that is long enough for the heap, and an end, washed away");
    UnloadAllScenes();
}
