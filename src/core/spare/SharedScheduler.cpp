/*
 * Runs delayed calls, hand-overs from other threads and queued tasks from one per-frame pass, and
 * apart from that counts who holds game time still. Update first takes the handed-over actions in
 * among the timed callbacks and runs what is due, then starts and stops tasks, and raises onUpdate
 * last. Only the hand-over list has a lock; the other containers belong to the main thread. Awake
 * must run there too, because the thread it runs on is the one remembered as main.
 */
#include "core/spare/SharedScheduler.h"
#include "engine/Time.h"
#include "engine/jobs/Jobs.h"
#include "foundation/spare/Console.h"
#include <atomic>
#include <mutex>
#include <thread>

namespace Utils
{
namespace
{
struct HandOver                                        // from other threads
{
    std::mutex lock;
    std::vector<std::function<void()>> actions;
    // Set and cleared under the lock, but read without it, so that a frame with no hand-over takes
    // no lock.
    std::atomic<bool> some = false;
    std::thread::id mainThread;
};
HandOver& handOver = *new HandOver;                    // never destroyed: worker threads may outlive static objects

void CallGuarded(const std::function<void()>& action)
{
    try
    {
        if (action)
            action();
    }
    catch (const std::exception& error)
    {
        Console::LogError(std::string("Exception in delayed func: ") + error.what(), "Utils.TimeManagement.ActionHolder");
    }
}

double Now(bool realtime)
{
    return realtime ? Time::RealTime() : Time::Now();
}
}

void TimeController::Awake()
{
    ComponentSingleton::Awake();
    handOver.mainThread = std::this_thread::get_id();
}

TimeController::Holder TimeController::AddCallback(float delay, std::function<void()> action, bool realtime)
{
    if (!action)
        return nullptr;
    // The due time is on the clock that the flag picks: a delay of 5 asked for at 100 is due at
    // 105 on that clock, and a scaled one stands still while the time scale is 0.
    m_callbacks.push_back(std::make_shared<ActionHolder>(ActionHolder{Now(realtime) + delay, realtime, std::move(action)}));
    return m_callbacks.back();
}

void TimeController::RemoveCallback(const Holder& holder)
{
    // Holders are compared by pointer, so null or a callback that has already run is simply not
    // found.
    const auto found = std::find(m_callbacks.begin(), m_callbacks.end(), holder);
    if (found != m_callbacks.end())
        m_callbacks.erase(found);
}

void TimeController::CallWithTimeout(const std::function<void(std::function<void()>)>& operation, float timeout,
                                     std::function<void()> onDoneCallback, std::function<void()> timeoutCallback)
{
    // Real time, so the timeout also comes while game time is paused. Capturing by reference is
    // enough, as CallOneInTime uses this function before it returns.
    CallOneInTime(operation, std::move(onDoneCallback), std::move(timeoutCallback),
                  [&](std::function<void()> timedOut) { AddCallback(timeout, std::move(timedOut), true); });
}

void TimeController::CallFromMainThread(std::function<void()> action)
{
    if (std::this_thread::get_id() == handOver.mainThread)
    {
        if (action)
            action();
        return;
    }
    std::lock_guard guard(handOver.lock);
    handOver.actions.push_back(std::move(action));
    handOver.some = true;
}

void TimeController::RunOnWorker(std::function<void()> job)
{
    RunJob([job = std::move(job)]
    {
        try
        {
            job();
        }
        catch (const std::exception& error)
        {
            Console::LogError(std::string("Exception in thread pool job: ") + error.what(), "Utils.TimeManagement.TimeController");
        }
    });
}

TimeController::TaskStart TimeController::RunCoroutine(std::function<Task(TaskOwner&)> start)
{
    if (!start)
        return nullptr;
    // The pointer is the task's identity: the same function given twice makes two tasks that stop
    // separately.
    m_toStart.push_back(std::make_shared<std::function<Task(TaskOwner&)>>(std::move(start)));
    return m_toStart.back();
}

void TimeController::RemoveCoroutine(const TaskStart& task)
{
    if (task)
        m_toStop.push_back(task);
}

float TimeController::interpolationPhase()
{
    if (Time::InFixedStep())
        return 1;
    // With a step of 0.02 s and the last one 0.005 s ago this gives 0.25. It is held at 0 from
    // below but has no upper limit.
    return float(std::max(Time::Now() - m_lastFixedStep, 0.0) / Time::FixedStep);
}

void TimeController::FixedUpdate()
{
    m_lastFixedStep = Time::Now();
    onFixedUpdate.Raise();
}

void TimeController::Update()
{
    RunDueCallbacks();
    StartAndStopTasks();
    if (Time::UnscaledNow() > m_perSecondUpdateTime)
    {
        onPerSecondUpdate.Raise();
        // Counted from now, not from the time that was due, so a long frame brings one call and no
        // series to catch up.
        m_perSecondUpdateTime = Time::UnscaledNow() + 1;
    }
    onUpdate.Raise();
}

void TimeController::RunDueCallbacks()
{
    if (handOver.some)
    {
        std::lock_guard guard(handOver.lock);
        // Time 0 is already past, so these run in this same pass, behind the callbacks that were
        // waiting. The actions are called after the lock is released, so a slow one does not hold
        // up the workers.
        for (std::function<void()>& action : handOver.actions)
            m_callbacks.push_back(std::make_shared<ActionHolder>(ActionHolder{0, true, std::move(action)}));
        handOver.actions.clear();
        handOver.some = false;
    }
    for (size_t i = 0; i < m_callbacks.size();)        // what a callback adds is looked at in the same pass
    {
        const Holder holder = m_callbacks[i];
        if (holder->timeToExecute > Now(holder->realtime))
        {
            ++i;
            continue;
        }
        // Taken out before the call, so the action may change the list; the local holder keeps it
        // alive meanwhile. The index stays, as the next entry has moved into its place. A callback
        // that adds itself again needs a delay above 0, or this loop would not end.
        m_callbacks.erase(m_callbacks.begin() + ptrdiff_t(i));
        CallGuarded(holder->action);
    }
}

void TimeController::StartAndStopTasks()
{
    for (size_t i = 0; i < m_toStart.size(); ++i)      // a task that starts may start others
    {
        // A copy, because a start that queues another can move the vector's storage.
        const TaskStart start = m_toStart[i];
        m_tasks[start] = (*start)(*this);
    }
    m_toStart.clear();
    // Starts come first, so a task queued and removed within one frame is found here and stopped.
    // The list is emptied before the loop, so a removal asked for during it waits for the next
    // frame.
    for (const TaskStart& task : std::exchange(m_toStop, {}))
        if (const auto found = m_tasks.find(task); found != m_tasks.end())
            found->second.Stop();
    std::erase_if(m_tasks, [](const auto& entry) { return !entry.second.IsRunning(); });
}

void TimeController::LateUpdate()
{
    onLateUpdate.Raise();
}

void TimeController::OnApplicationFocus(bool focused)
{
    Console::Log(focused ? "Application focus: True" : "Application focus: False", "Utils.TimeManagement.TimeController");
    onApplicationFocus.Raise(focused);
}

void TimeController::OnApplicationQuit()
{
    Console::Log("Application quits", "Utils.TimeManagement.TimeController");
    onApplicationQuit.Raise();
    ComponentSingleton::OnApplicationQuit();
}

// PauseManager

void PauseManager::Pause(const void* holder, int callGeneration)
{
    // Only the first pause notes the scale. A later one would note 0, and the last Unpause would
    // then leave the game standing.
    if (!isPaused())
        m_lastScale = Time::GetTimeScale();
    // A new holder enters with count 0, which the next lines raise to 1. A pause of an older
    // generation than the stored one leaves the count alone.
    PauseDescriptor& descriptor = m_pauseCaller.try_emplace(holder, PauseDescriptor{callGeneration, 0}).first->second;
    if (descriptor.generation == callGeneration)
        ++descriptor.refCounter;
    else if (descriptor.generation < callGeneration)
        descriptor.refCounter = 1;
    Time::SetTimeScale(0);
}

void PauseManager::Unpause(const void* holder, int callGeneration)
{
    const auto found = m_pauseCaller.find(holder);
    if (found != m_pauseCaller.end())
    {
        PauseDescriptor& descriptor = found->second;
        // With generation 3 stored at count 2, an unpause for 2 changes nothing, one for 3 leaves
        // count 1, and one for 4 removes the holder whatever its count.
        if (descriptor.generation == callGeneration)
            --descriptor.refCounter;
        if (descriptor.refCounter < 1 || descriptor.generation < callGeneration)
            m_pauseCaller.erase(found);
    }
    if (isPaused())
        return;
    Time::SetTimeScale(m_lastScale);
    m_lastScale = 1;
}

void PauseManager::Reset()
{
    m_lastScale = 1;
    m_pauseCaller.clear();
    // With no holder left this finds nothing to count down and goes on to set the time scale, to
    // the 1 from above.
    Unpause(nullptr, 0);
}
}
