#pragma once
// Who waits writes a Task (engine/Task.h). Here is what is shorter: a single call a little later, and a gate for an Update
// that has something to do only now and then:
//
//     CoroutineUtilities::CallOnNextFrame(*this, [this] { LoadState(); });
#include "engine/Object.h"
#include <functional>

struct CoroutineUtilities
{
    static Task CallOnNextFrame(TaskOwner& owner, std::function<void()> callback);
    static Task CallAfterSecondsRealtime(TaskOwner& owner, float seconds, std::function<void()> callback);

    // Spare: spare/TimeController.cpp
    static Task WaitForRealTime(TaskOwner& owner, float delay);
    static Task CallAfterNFrames(TaskOwner& owner, int frames, std::function<void()> callback);         // 0: at once
    static Task CallAfterSeconds(TaskOwner& owner, float seconds, std::function<void()> callback);      // scaled game time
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
