/*
 * Runs coroutines as tasks that wait in lists. Each wait stores the task's id in a list and calls
 * Suspended; RunTasks, RunFixedStepTasks and RunEndOfFrameTasks later take ids out and resume
 * them. An id is a slot number with a turn, and the turn grows when the task ends, so ids left
 * behind no longer match and are skipped. Ending goes through Finish, which takes the task off its
 * owner's list and lets End destroy the frame.
 */
#include "engine/Task.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include <algorithm>
#include <exception>
#include <utility>

namespace
{
struct Slot
{
    std::coroutine_handle<> frame;
    TaskOwner* owner = nullptr;
    // Starts at 1, as turn 0 stands for no task.
    uint32_t turn = 1;
    bool inside = false;            // it is running now
    bool stopped = false;           // it ends at its next wait
    std::vector<TaskId> waiting;    // tasks that wait for its end
};

struct Timer
{
    double due;
    uint64_t order;
    TaskId id;

    // Reversed, because the standard heaps keep the greatest in front: due 3 counts as less than
    // due 2, so 2 wakes first. With equal times the lower order wins, the one that began to wait
    // first.
    bool operator<(const Timer& other) const { return due != other.due ? due > other.due : order > other.order; }
};

struct Condition
{
    TaskId id;
    bool (*test)(void*);
    void* data;
};

// Tasks wait in lists by number. An entry whose task has ended meanwhile is skipped.
struct Lists
{
    std::vector<Slot> slots;
    std::vector<uint32_t> freeSlots;
    std::vector<TaskId> nextFrame, fixedStep, endOfFrame, running;
    std::vector<std::pair<TaskId, int>> frames;      // and how many are left
    std::vector<Timer> scaled, real;                 // heaps, the earliest first
    std::vector<Condition> conditions, asked;
    uint64_t order = 0;
};

// Never destroyed: static objects may own tasks and end after this file's.
Lists& lists = *new Lists;

bool IsRunning(TaskId id)
{
    return id.turn != 0 && lists.slots[id.slot].turn == id.turn;
}

void End(TaskId id)   // its frame is suspended, at a wait or at its end
{
    Slot& slot = lists.slots[id.slot];
    // Everything is taken out of the slot before the frame is destroyed, as a guard that starts a
    // task may make slots grow and leave this reference dangling. The raised turn already makes
    // Stop on this id do nothing, and the slot is free for others only at the very end.
    const std::coroutine_handle<> frame = std::exchange(slot.frame, {});
    const std::vector<TaskId> waiting = std::exchange(slot.waiting, {});
    ++slot.turn;
    slot.owner = nullptr;
    lists.nextFrame.insert(lists.nextFrame.end(), waiting.begin(), waiting.end());
    frame.destroy();                                 // runs guards, which may start or stop other tasks
    lists.freeSlots.push_back(id.slot);
}

void Forget(std::vector<TaskId>& tasks, TaskId id)
{
    const auto found = std::find(tasks.begin(), tasks.end(), id);
    if (found == tasks.end())
        return;
    *found = tasks.back();
    tasks.pop_back();
}

void Resume(TaskId id)
{
    if (!IsRunning(id))
        return;
    Slot& slot = lists.slots[id.slot];
    slot.inside = true;
    // slot isn't touched after this: the task may have started others and so moved the slots.
    slot.frame.resume();
}

void ResumeAll(std::vector<TaskId>& list)
{
    std::vector<TaskId> due = std::exchange(lists.running, {});   // keeps its memory between frames
    // list is now empty, so a task that waits on it again is resumed in the next run, not in this
    // one.
    std::swap(list, due);
    for (const TaskId id : due)
        Resume(id);
    due.clear();
    lists.running = std::move(due);
}

void WakeSleepers(std::vector<Timer>& timers, double now)
{
    while (!timers.empty() && timers.front().due <= now)
    {
        std::pop_heap(timers.begin(), timers.end());
        const TaskId id = timers.back().id;
        timers.pop_back();
        Resume(id);
    }
}

void AskConditions()
{
    std::swap(lists.conditions, lists.asked);        // a wait that begins meanwhile is first asked in the next frame
    for (const Condition& condition : lists.asked)
    {
        // Checked before the test, whose data may have gone with its task.
        if (!IsRunning(condition.id))
            continue;
        bool met = false;
        try
        {
            met = condition.test(condition.data);
        }
        catch (...)
        {
            TaskScheduler::LogFailure();
            Task(condition.id).Stop();
            continue;
        }
        if (met)
            Resume(condition.id);
        else
            lists.conditions.push_back(condition);
    }
    lists.asked.clear();
}

// Every wait ends here: the task is no longer inside its code, and a stopped one ends now.
void Suspended(TaskId id)
{
    Slot& slot = lists.slots[id.slot];
    slot.inside = false;
    // Finish destroys the frame here, which is why the waits copy the id out of the promise first
    // and touch nothing of the task afterwards.
    if (slot.stopped)
        TaskScheduler::Finish(id);
}
}

bool Task::IsRunning() const
{
    return ::IsRunning(m_id);
}

void Task::Stop()
{
    if (!IsRunning())
        return;
    Slot& slot = lists.slots[m_id.slot];
    // Code that is running can't have its frame destroyed under it.
    if (slot.inside)
        slot.stopped = true;
    else
        TaskScheduler::Finish(m_id);
}

void TaskOwner::StopTasks()
{
    while (!m_tasks.empty())                         // a guard may start another
    {
        const std::vector<TaskId> tasks = std::exchange(m_tasks, {});
        for (size_t i = tasks.size(); i-- > 0;)
        {
            if (!IsRunning(tasks[i]))
                continue;
            lists.slots[tasks[i].slot].owner = nullptr;   // this owner may be gone when the task ends
            Task(tasks[i]).Stop();
        }
    }
}

TaskId TaskScheduler::Add(std::coroutine_handle<> frame, TaskOwner* owner)
{
    uint32_t index;
    if (lists.freeSlots.empty())
    {
        index = uint32_t(lists.slots.size());
        lists.slots.emplace_back();
    }
    else
    {
        index = lists.freeSlots.back();
        lists.freeSlots.pop_back();
    }
    Slot& slot = lists.slots[index];
    slot.frame = frame;
    slot.owner = owner;
    // Counts as running until its first wait calls Suspended, so a Stop before that is only noted.
    slot.inside = true;
    slot.stopped = false;
    const TaskId id{index, slot.turn};
    owner->m_tasks.push_back(id);
    return id;
}

void TaskScheduler::Finish(TaskId id)
{
    if (TaskOwner* owner = lists.slots[id.slot].owner)
        Forget(owner->m_tasks, id);
    End(id);
}

void TaskScheduler::LogFailure() noexcept
{
    try
    {
        // Rethrows the exception being handled to learn its type, so this may be called only from
        // within a catch.
        throw;
    }
    catch (const std::exception& error)
    {
        LogError(std::string("Exception in task: ") + error.what());
    }
    catch (...)
    {
        LogError("Exception in task");
    }
}

void TaskScheduler::WaitFrames(TaskFrame task, int frames)
{
    const TaskId id = task.promise().id;
    if (frames <= 1)
        lists.nextFrame.push_back(id);
    else
        lists.frames.emplace_back(id, frames);
    Suspended(id);
}

void TaskScheduler::WaitSeconds(TaskFrame task, double seconds, bool scaled)
{
    const TaskId id = task.promise().id;
    std::vector<Timer>& timers = scaled ? lists.scaled : lists.real;
    timers.push_back({(scaled ? Time::Now() : Time::UnscaledNow()) + seconds, lists.order++, id});
    std::push_heap(timers.begin(), timers.end());
    Suspended(id);
}

void TaskScheduler::WaitEndOfFrame(TaskFrame task)
{
    const TaskId id = task.promise().id;
    lists.endOfFrame.push_back(id);
    Suspended(id);
}

void TaskScheduler::WaitFixedStep(TaskFrame task)
{
    const TaskId id = task.promise().id;
    lists.fixedStep.push_back(id);
    Suspended(id);
}

void TaskScheduler::WaitUntil(TaskFrame task, bool (*test)(void*), void* data)
{
    const TaskId id = task.promise().id;
    lists.conditions.push_back({id, test, data});
    Suspended(id);
}

void TaskScheduler::WaitTask(TaskFrame task, TaskId other)
{
    const TaskId id = task.promise().id;
    if (IsRunning(other))
        lists.slots[other.slot].waiting.push_back(id);
    else
        lists.nextFrame.push_back(id);
    Suspended(id);
}

void RunTasks()
{
    // Counts before anything is resumed, so a wait begun in this run isn't shortened: 3 goes to 2,
    // 1 and 0, and the task resumes in the third run from now.
    for (auto& [id, left] : lists.frames)
        if (--left == 0)
            lists.nextFrame.push_back(id);
    std::erase_if(lists.frames, [](const auto& entry) { return entry.second == 0; });
    ResumeAll(lists.nextFrame);
    WakeSleepers(lists.scaled, Time::Now());
    WakeSleepers(lists.real, Time::UnscaledNow());
    // Last, so a condition that a task resumed above has just begun to wait for is asked in this
    // same run.
    AskConditions();
}

void RunFixedStepTasks()
{
    ResumeAll(lists.fixedStep);
}

void RunEndOfFrameTasks()
{
    ResumeAll(lists.endOfFrame);
}
