#pragma once
// Counts down to the season's end and to the next track, between two answers of the server. The manager has the only one.
#include "core/Countdown.h"
#include "core/TimeController.h"
#include "engine/Time.h"
#include <cmath>

class MultiplayerTime
{
public:
    static inline Signal<float> SeasonTimeLeftEvent, TrackTimeLeftEvent;       // each second
    static inline Signal<> SeasonTimeIsUpEvent, TrackTimeIsUpEvent;

    float seasonTimeLeft() const { return std::max(m_seasonTimeLeft, 0.0f); }          // seconds
    float trackTimeLeft() const { return m_changeTrackTimeLeft; }
    bool isSeasonOver() const { return m_seasonTimeLeft == 0; }
    bool isTrackOver() const { return m_changeTrackTimeLeft == 0; }
    // By the clock, also during a race, when nobody counts.
    bool hasSeasonEnded() const { return m_seasonEndsAt > 0 && Time::UptimeMs() >= m_seasonEndsAt; }

    void Set(int seasonSeconds, int trackSeconds)      // a track's time that is not known counts as an hour
    {
        m_seasonTimeLeft = seasonSeconds >= 1 ? float(seasonSeconds) : -1;
        m_changeTrackTimeLeft = trackSeconds >= 1 ? float(trackSeconds) : 3600;
        m_seasonEndsAt = seasonSeconds >= 1 ? EndsAt(m_seasonTimeLeft) : 0;
        m_trackEndsAt = EndsAt(m_changeTrackTimeLeft);
    }

    void Update(float delta)
    {
        CatchUp(m_seasonTimeLeft, m_seasonEndsAt);
        CatchUp(m_changeTrackTimeLeft, m_trackEndsAt);
        if (!m_rareUpdate.IsReady(delta))
            return;
        CountOneSecondDown(m_seasonTimeLeft, SeasonTimeLeftEvent, SeasonTimeIsUpEvent);
        CountOneSecondDown(m_changeTrackTimeLeft, TrackTimeLeftEvent, TrackTimeIsUpEvent);
    }

private:
    static int64_t EndsAt(float secondsLeft) { return Time::UptimeMs() + int64_t(secondsLeft * 1000); }

    // Nobody counts while he races, shops or lets the computer sleep. What has run out meanwhile ends with the next second.
    static void CatchUp(float& secondsLeft, int64_t endsAt)
    {
        constexpr float drift = 2;                     // seconds
        const float trulyLeft = float(endsAt - Time::UptimeMs()) / 1000;
        if (secondsLeft > std::max(trulyLeft, 1.0f) + drift)
            secondsLeft = std::max(std::round(trulyLeft), 1.0f);
    }

    RareUpdate m_rareUpdate{RareUpdate::ONE_SECOND};
    float m_seasonTimeLeft = -1, m_changeTrackTimeLeft = -1;           // -1: none runs, so it is not over either
    int64_t m_seasonEndsAt = 0, m_trackEndsAt = 0;     // by the uptime, in milliseconds
};
