#pragma once
// Delayed callbacks, hand-over from other threads, and the owner of tasks that outlive the screen or service that started
// them:
//
//     Task WaitForToken(TaskOwner&, int attempt);
//     Task task = WaitForToken(TimeController::Tasks(), 1);
//
// It works once start-up adds it to its services. SharedScheduler.h has another of this name, for helpers that know no game.
#include "engine/Object.h"
#include <functional>
#include <memory>

struct ActionHolder
{
    double timeToExecute = 0;                  // real time since the program started, seconds
    std::function<void()> action;
};

// Starts the operation, and its time-out through `schedule`; exactly one of the two callbacks runs.
void CallOneInTime(const std::function<void(std::function<void()> completed)>& operation, std::function<void()> onDoneCallback,
                   std::function<void()> timeoutCallback, const std::function<void(std::function<void()> timedOut)>& schedule);

class TimeController : public Component
{
public:
    using Holder = std::shared_ptr<ActionHolder>;

    static void AddCallback(Holder holder);
    static Holder AddCallback(float delay, std::function<void()> action);   // real seconds; null for no action
    static void RemoveCallback(const Holder& holder);

    // From any thread; always runs in the next frame, also when called on the main thread.
    static void CallFromMainThread(std::function<void()> action);

    // Exactly one of the two callbacks runs: done in time, or timed out (real seconds).
    static void CallWithTimeout(const std::function<void(std::function<void()> completed)>& operation, float timeout,
                                std::function<void()> onDoneCallback, std::function<void()> timeoutCallback);

    static TaskOwner& Tasks();

private:
    void Update() override;
    void OnDestroy() override;
};
