#pragma once
// A wait that the server has named, counted down between its answers. It is only for show: when it has run out, its owner asks
// the server again.
#include "engine/Signal.h"
#include "engine/Time.h"
#include <algorithm>
#include <cmath>

class Countdown
{
public:
    float secondsLeft() const { return m_secondsLeft; }                // 0 when it has run out, below 0 when there is none
    bool isOver() const { return m_secondsLeft == 0; }
    bool hasTrulyEnded() const { return m_endsAt > 0 && Time::UptimeMs() >= m_endsAt; }        // also while nobody counts

    void Set(float seconds)
    {
        m_secondsLeft = seconds;
        m_endsAt = seconds > 0 ? Time::UptimeMs() + int64_t(seconds * 1000) : 0;
    }

    // For its owner to call once a second, as a RareUpdate tells him.
    template<class Shown>
    void CountOneSecondDown(Signal<Shown>& timeLeft, Signal<>& timeIsUp)
    {
        if (m_secondsLeft <= 0)
            return;
        CatchUp();
        const float left = --m_secondsLeft;            // a listener may set a new wait
        timeLeft.Raise(Shown(left));
        if (left <= 0)
            timeIsUp.Raise();
    }

private:
    // Nobody counts while he races, shops or lets the computer sleep. What has run out meanwhile ends with this second.
    void CatchUp()
    {
        constexpr float drift = 2;                     // seconds
        const float trulyLeft = float(m_endsAt - Time::UptimeMs()) / 1000;
        if (m_secondsLeft > std::max(trulyLeft, 1.0f) + drift)
            m_secondsLeft = std::max(std::round(trulyLeft), 1.0f);
    }

    float m_secondsLeft = -1;
    int64_t m_endsAt = 0;                              // by the uptime, in milliseconds
};
