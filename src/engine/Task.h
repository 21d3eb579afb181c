#pragma once
// Work that takes several frames, written from top to bottom:
//
//     Task RaceStart::CountDown(int seconds)
//     {
//         InterfaceLock lock;                  // released on every path, also when the task is stopped
//         for (int n = seconds; n > 0; --n)
//         {
//             Show(n);
//             co_await Seconds(1);
//         }
//         co_await Until([this] { return m_gridReady; });
//     }
//
// Calling it runs to the first wait at once. A component's method belongs to that component and ends when its
// object is deactivated or destroyed; a function whose first argument is a TaskOwner& belongs to that one.
// Arguments go by value; a lambda with captures is no task body.
//
// With GCC 12, between `co_await` and the semicolon stands only a call or a name: no braces, no `?:`, no lambda
// that captures more than pointers and numbers; and a result gets a name before an `if`: docs/tasks.md has the list.
#include <coroutine>
#include <cstdint>
#include <type_traits>
#include <vector>

struct TaskId
{
    uint32_t slot = 0;
    uint32_t turn = 0;   // slots are used again; 0 is no task

    bool operator==(const TaskId&) const = default;
};

// What tasks belong to: a component, or something that outlives scenes.
class TaskOwner
{
public:
    TaskOwner() = default;
    TaskOwner(const TaskOwner&) {}                          // a copy starts without tasks
    TaskOwner& operator=(const TaskOwner&) { return *this; }
    ~TaskOwner() { StopTasks(); }

    void StopTasks();

private:
    friend struct TaskScheduler;
    std::vector<TaskId> m_tasks;
};

// A handle. The task runs on when it is dropped.
class Task
{
public:
    struct promise_type;

    Task() = default;
    explicit Task(TaskId id) : m_id(id) {}

    bool IsRunning() const;
    void Stop();   // runs the guards in its frame; a task that stops itself runs on to its next wait
    TaskId Id() const { return m_id; }

private:
    TaskId m_id;
};

// Called by the frame loop.
void RunTasks();               // waits for a frame, for time, for conditions and for other tasks
void RunFixedStepTasks();
void RunEndOfFrameTasks();

using TaskFrame = std::coroutine_handle<Task::promise_type>;

struct TaskScheduler
{
    static TaskId Add(std::coroutine_handle<> frame, TaskOwner* owner);
    static void Finish(TaskId id);
    static void LogFailure() noexcept;

    static void WaitFrames(TaskFrame task, int frames);
    static void WaitSeconds(TaskFrame task, double seconds, bool scaled);
    static void WaitEndOfFrame(TaskFrame task);
    static void WaitFixedStep(TaskFrame task);
    static void WaitUntil(TaskFrame task, bool (*test)(void*), void* data);
    static void WaitTask(TaskFrame task, TaskId other);
};

struct Task::promise_type
{
    // A method hands over its object first. GCC 12 gives it an odd type: is_convertible works, is_base_of does not.
    template<class Owner, class... Args>
        requires std::is_convertible_v<Owner&, TaskOwner&>
    promise_type(Owner&& owner, Args&&...) : id(TaskScheduler::Add(TaskFrame::from_promise(*this), &owner))
    {
    }

    // A method of something that owns no tasks, or a lambda that outlives its task: the owner is the first argument.
    template<class Self, class Owner, class... Args>
        requires(!std::is_convertible_v<Self&, TaskOwner&> && std::is_convertible_v<Owner&, TaskOwner&>)
    promise_type(Self&&, Owner&& owner, Args&&...) : id(TaskScheduler::Add(TaskFrame::from_promise(*this), &owner))
    {
    }

    struct Last
    {
        bool await_ready() noexcept { return false; }
        void await_suspend(TaskFrame task) noexcept { TaskScheduler::Finish(task.promise().id); }
        void await_resume() noexcept {}
    };

    Task get_return_object() { return Task(id); }
    std::suspend_never initial_suspend() noexcept { return {}; }
    Last final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() noexcept { TaskScheduler::LogFailure(); }

    TaskId id;
};

// What a task can wait for. None is ever ready at once, so a stopped task cannot run past one.
struct Wait
{
    bool await_ready() const noexcept { return false; }
    void await_resume() const noexcept {}
};

struct Frames : Wait
{
    explicit Frames(int n) : count(n) {}
    void await_suspend(TaskFrame task) const { TaskScheduler::WaitFrames(task, count); }
    int count;
};

struct NextFrame : Frames
{
    NextFrame() : Frames(1) {}
};

struct Seconds : Wait   // scaled game time: stands still in a pause
{
    explicit Seconds(double t) : time(t) {}
    void await_suspend(TaskFrame task) const { TaskScheduler::WaitSeconds(task, time, true); }
    double time;
};

struct RealSeconds : Wait
{
    explicit RealSeconds(double t) : time(t) {}
    void await_suspend(TaskFrame task) const { TaskScheduler::WaitSeconds(task, time, false); }
    double time;
};

struct EndOfFrame : Wait
{
    void await_suspend(TaskFrame task) const { TaskScheduler::WaitEndOfFrame(task); }
};

struct FixedStep : Wait
{
    void await_suspend(TaskFrame task) const { TaskScheduler::WaitFixedStep(task); }
};

template<class Test>
struct Until : Wait   // asked once a frame, first in the next one
{
    static_assert(std::is_trivially_destructible_v<Test>, "Capture `this`, pointers and numbers only (GCC 12)");
    explicit Until(Test t) : test(t) {}
    void await_suspend(TaskFrame task)
    {
        TaskScheduler::WaitUntil(task, [](void* self) { return bool(static_cast<Until*>(self)->test()); }, this);
    }
    Test test;
};

struct TaskEnd : Wait
{
    explicit TaskEnd(TaskId id) : other(id) {}
    void await_suspend(TaskFrame task) const { TaskScheduler::WaitTask(task, other); }
    TaskId other;
};

inline TaskEnd operator co_await(Task task)
{
    return TaskEnd(task.Id());
}
