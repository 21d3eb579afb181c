#pragma once
// Counts down to the season's end and to the next track, between two answers of the server. The manager has the only one.
#include "core/Countdown.h"
#include "core/TimeController.h"

class MultiplayerTime
{
public:
    static inline Signal<float> SeasonTimeLeftEvent, TrackTimeLeftEvent;       // each second
    static inline Signal<> SeasonTimeIsUpEvent, TrackTimeIsUpEvent;

    float seasonTimeLeft() const { return std::max(m_seasonTimeLeft, 0.0f); }          // seconds
    float trackTimeLeft() const { return m_changeTrackTimeLeft; }
    bool isSeasonOver() const { return m_seasonTimeLeft == 0; }
    bool isTrackOver() const { return m_changeTrackTimeLeft == 0; }

    void Set(int seasonSeconds, int trackSeconds)      // a track's time that is not known counts as an hour
    {
        m_seasonTimeLeft = seasonSeconds >= 1 ? float(seasonSeconds) : -1;
        m_changeTrackTimeLeft = trackSeconds >= 1 ? float(trackSeconds) : 3600;
    }

    void Update(float delta)
    {
        if (!m_rareUpdate.IsReady(delta))
            return;
        CountOneSecondDown(m_seasonTimeLeft, SeasonTimeLeftEvent, SeasonTimeIsUpEvent);
        CountOneSecondDown(m_changeTrackTimeLeft, TrackTimeLeftEvent, TrackTimeIsUpEvent);
    }

private:
    RareUpdate m_rareUpdate{RareUpdate::ONE_SECOND};
    float m_seasonTimeLeft = -1, m_changeTrackTimeLeft = -1;           // -1: none runs, so it is not over either
};
