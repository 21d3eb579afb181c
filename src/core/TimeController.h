#pragma once
// The game's scheduler: delayed callbacks, hand-over from other threads, and the owner of tasks that outlive
// the screen or service that started them:
//
//     Task WaitForToken(TaskOwner&, int attempt);
//     Task task = WaitForToken(TimeController::Tasks(), 1);
//
// Utils::TimeController in SharedScheduler.h serves helpers that know no game.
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

// Small tasks around one callback. The owner decides how long they may live.
struct CoroutineUtilities
{
    static Task WaitForRealTime(TaskOwner& owner, float delay);
    static Task CallOnNextFrame(TaskOwner& owner, std::function<void()> callback);
    static Task CallAfterNFrames(TaskOwner& owner, int frames, std::function<void()> callback);         // 0: at once
    static Task CallAfterSeconds(TaskOwner& owner, float seconds, std::function<void()> callback);      // scaled game time
    static Task CallAfterSecondsRealtime(TaskOwner& owner, float seconds, std::function<void()> callback);
};

// Lets a per-frame callback do its work only every so many seconds. The first check is already due.
class RareUpdate
{
public:
    static constexpr float ONE_SECOND = 1;

    explicit RareUpdate(float periodSec) : m_period(periodSec) {}

    float period() const { return m_period; }
    void Reset(float delay) { m_delay = delay; }
    void SetNeverReady() { m_delay = 3.4028235e38f; }      // until Reset
    bool IsReady(float dtSec)                              // what is over the period is dropped, so it drifts a little later
    {
        m_delay -= dtSec;
        if (m_delay > 0)
            return false;
        m_delay = m_period;
        return true;
    }

private:
    float m_period;
    float m_delay = 0;
};
