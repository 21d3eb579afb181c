#pragma once
// Work in the background, on copies of its data. Only the main thread touches objects.
//
//     Job<Curve> bent = RunJob([shape = m_shape] { return Bend(shape); });
//     Job<Field> field = RunJob([bent] { return Measure(bent.Result()); }, {bent});   // begins when bent is done
//     const Field result = co_await field;                                            // in a task
//
// For a race to be the same every time, take a result a fixed number of steps after the start, not when it happens to be done.
#include "engine/Task.h"
#include <atomic>
#include <exception>
#include <initializer_list>
#include <memory>
#include <mutex>
#include <optional>

// What a job is to those who only wait for it.
class AnyJob
{
public:
    explicit operator bool() const { return m_state != nullptr; }   // was started
    bool IsDone() const;
    void Wait() const;                   // does the work itself if nobody has begun it

protected:
    friend struct JobState;
    explicit AnyJob(std::shared_ptr<struct JobState> state = nullptr) : m_state(std::move(state)) {}
    void WaitForResult() const;          // throws what the job threw

    std::shared_ptr<JobState> m_state;
};

struct JobState : std::enable_shared_from_this<JobState>
{
    virtual ~JobState();
    void Start(std::initializer_list<AnyJob> after);
    void Run();                          // unless it runs already
    void WaitForEnd();

    std::exception_ptr error;
    std::atomic<bool> isDone = false, errorWasTaken = false;

protected:
    virtual void Work() = 0;

private:
    void StartIfReady();
    void End();
    std::vector<std::shared_ptr<JobState>> Before();

    std::mutex m_lock;                                 // of both lists
    std::vector<std::shared_ptr<JobState>> m_before;   // emptied at the end, or a chain of jobs would never be freed
    std::vector<std::shared_ptr<JobState>> m_after;
    std::atomic<int> m_waitsFor = 1;     // jobs, and its own start
    std::atomic<bool> m_wasBegun = false;
};

template<class T>
struct JobResult : JobState
{
    std::optional<T> result;
};
template<>
struct JobResult<void> : JobState
{
};

// A handle; copies share the job. The job runs on when all are dropped.
template<class T>
class Job : public AnyJob
{
public:
    Job() = default;
    explicit Job(std::shared_ptr<JobResult<T>> state) : AnyJob(std::move(state)) {}

    // Waits if need be. Throws what the job threw. Lives as long as a handle.
    std::add_lvalue_reference_t<const T> Result() const
    {
        WaitForResult();
        if constexpr (!std::is_void_v<T>)
            return *static_cast<const JobResult<T>&>(*m_state).result;
    }
};

template<class Function, class T>
struct JobWork : JobResult<T>
{
    explicit JobWork(Function f) : function(std::move(f)) {}
    void Work() override
    {
        if constexpr (std::is_void_v<T>)
            (*function)();
        else
            this->result.emplace((*function)());
        function.reset();                // its data is no longer needed
    }
    std::optional<Function> function;
};

// Begins when those of the second list are done. If one of them failed, it fails with the same exception.
template<class Function>
auto RunJob(Function function, std::initializer_list<AnyJob> after = {})
{
    using T = std::invoke_result_t<Function&>;
    auto state = std::make_shared<JobWork<Function, T>>(std::move(function));
    state->Start(after);
    return Job<T>(std::move(state));
}

template<class T>
struct JobEnd : Wait
{
    explicit JobEnd(Job<T> j) : job(std::move(j)) {}
    void await_suspend(TaskFrame task)
    {
        TaskScheduler::WaitUntil(task, [](void* self) { return static_cast<JobEnd*>(self)->job.IsDone(); }, this);
    }
    T await_resume() const { return job.Result(); }
    Job<T> job;
};

template<class T>
JobEnd<T> operator co_await(Job<T> job)
{
    return JobEnd<T>(std::move(job));
}

// What ParallelFor stands on.
void ParallelRanges(int count, int grain, void (*run)(void* data, int begin, int end), void* data);

// Calls body(i) for each i below count, in any order and on several threads, and waits. `grain` calls are worth a thread's
// while. The result is the same on any number of threads if each call writes only what is its own.
template<class Body>
void ParallelFor(int count, int grain, Body&& body)
{
    const auto run = [](void* data, int begin, int end)
    {
        for (int i = begin; i < end; ++i)
            (*static_cast<std::remove_reference_t<Body>*>(data))(i);
    };
    ParallelRanges(count, grain, run, const_cast<void*>(static_cast<const void*>(&body)));
}

// Until none is under way, nor any that they begin. Main thread only.
void WaitForJobs();

// The main thread counts: with 1 a job runs inside the call that starts it. At first as many as the machine has.
// Main thread only.
void SetJobThreads(int count);
