/*
 * Keeps one list of callbacks for the whole program, each due at a point in real time, and runs
 * the due ones from Update. Other threads add to a second list under a lock, which Update empties
 * into the first. CallOneInTime lets an operation race against a timeout and leaves the scheduling
 * to its caller, so that other schedulers can use it. OnDestroy stops the shared tasks and drops
 * whatever still waits.
 */
#include "core/spare/TimeController.h"
#include "core/Waits.h"
#include "engine/Time.h"
#include "foundation/SafeCall.h"
#include <atomic>
#include <mutex>

namespace
{
struct Callbacks
{
    std::vector<TimeController::Holder> due;       // main thread only
    std::mutex lock;                               // guards what other threads hand over
    std::vector<TimeController::Holder> handedOver;
    std::atomic<bool> someHandedOver = false;
};

Callbacks& callbacks = *new Callbacks;             // never destroyed: worker threads may outlive static objects
}

void TimeController::AddCallback(Holder holder)
{
    // The holder must not be null, as Update reads its time unchecked.
    callbacks.due.push_back(std::move(holder));
}

TimeController::Holder TimeController::AddCallback(float delay, std::function<void()> action)
{
    if (!action)
        return nullptr;
    auto holder = std::make_shared<ActionHolder>(ActionHolder{Time::RealTime() + delay, std::move(action)});
    AddCallback(holder);
    return holder;
}

void TimeController::RemoveCallback(const Holder& holder)
{
    const auto found = std::find(callbacks.due.begin(), callbacks.due.end(), holder);
    if (found != callbacks.due.end())
        callbacks.due.erase(found);
}

void TimeController::CallFromMainThread(std::function<void()> action)
{
    std::lock_guard guard(callbacks.lock);
    // Queued even on the main thread, so the action does not run inside this call. Time 0 makes it
    // due in the Update that takes it over.
    callbacks.handedOver.push_back(std::make_shared<ActionHolder>(ActionHolder{0, std::move(action)}));
    callbacks.someHandedOver = true;
}

void CallOneInTime(const std::function<void(std::function<void()>)>& operation, std::function<void()> onDoneCallback,
                   std::function<void()> timeoutCallback, const std::function<void(std::function<void()>)>& schedule)
{
    struct State
    {
        bool timedOut = false, fulfilled = false;
    };
    // Shared, because both closures may be called long after this function has returned.
    const auto state = std::make_shared<State>();
    // Scheduled before the operation starts, which may complete at once. Whichever side comes
    // first silences the other: with a timeout of 5, completion at 3 calls onDoneCallback and the
    // timer then does nothing, while completion at 7 comes too late. The flags have no lock, so
    // both sides must report on the same thread.
    schedule([state, timeoutCallback = std::move(timeoutCallback)]
    {
        state->timedOut = true;
        if (!state->fulfilled && timeoutCallback)
            timeoutCallback();
    });
    operation([state, onDoneCallback = std::move(onDoneCallback)]
    {
        state->fulfilled = true;
        if (!state->timedOut && onDoneCallback)
            onDoneCallback();
    });
}

void TimeController::CallWithTimeout(const std::function<void(std::function<void()>)>& operation, float timeout,
                                     std::function<void()> onDoneCallback, std::function<void()> timeoutCallback)
{
    CallOneInTime(operation, std::move(onDoneCallback), std::move(timeoutCallback),
                  [timeout](std::function<void()> timedOut) { AddCallback(timeout, std::move(timedOut)); });
}

TaskOwner& TimeController::Tasks()
{
    static TaskOwner& owner = *new TaskOwner;
    return owner;
}

void TimeController::Update()
{
    if (callbacks.someHandedOver)
    {
        std::lock_guard guard(callbacks.lock);
        callbacks.due.insert(callbacks.due.end(), callbacks.handedOver.begin(), callbacks.handedOver.end());
        callbacks.handedOver.clear();
        callbacks.someHandedOver = false;
    }
    for (size_t i = 0; i < callbacks.due.size();)          // what a callback adds is looked at in the same pass
    {
        // A copy of the pointer keeps the action alive while it runs, even if it removes itself.
        const Holder holder = callbacks.due[i];
        if (holder->timeToExecute > Time::RealTime())
        {
            ++i;
            continue;
        }
        SafeCall(holder->action);
        const auto place = std::find(callbacks.due.begin(), callbacks.due.end(), holder);   // it may have removed others, or itself
        // If the entry at 3 removed the one at 1, it is now found at 2, and after its erasure
        // index 2 is the next to look at. If it removed itself, the index becomes the list's size
        // and the pass ends; the rest waits for the next Update.
        i = size_t(place - callbacks.due.begin());
        if (place != callbacks.due.end())
            callbacks.due.erase(place);
    }
}

// What is still waiting was meant for services that end now.
void TimeController::OnDestroy()
{
    Tasks().StopTasks();
    callbacks.due.clear();
    std::lock_guard guard(callbacks.lock);
    // The flag may stay set; an Update after this would move nothing and clear it.
    callbacks.handedOver.clear();
}

Task CoroutineUtilities::WaitForRealTime(TaskOwner&, float delay)
{
    co_await RealSeconds(delay);
}

Task CoroutineUtilities::CallAfterNFrames(TaskOwner&, int frames, std::function<void()> callback)
{
    // A negative count is treated like 0.
    if (frames > 0)
        co_await Frames(frames);
    if (callback)
        callback();
}

Task CoroutineUtilities::CallAfterSeconds(TaskOwner&, float seconds, std::function<void()> callback)
{
    co_await Seconds(seconds);
    if (callback)
        callback();
}
