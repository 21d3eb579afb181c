#pragma once
// Counts down to the season's end and to the next track, between two answers of the server. The manager has the only one.
#include "core/Countdown.h"
#include "core/Waits.h"

class MultiplayerTime
{
public:
    static inline Signal<float> SeasonTimeLeftEvent, TrackTimeLeftEvent;       // each second
    static inline Signal<> SeasonTimeIsUpEvent, TrackTimeIsUpEvent;

    float seasonTimeLeft() const { return std::max(m_season.secondsLeft(), 0.0f); }    // seconds
    float trackTimeLeft() const { return m_track.secondsLeft(); }
    bool isSeasonOver() const { return m_season.isOver(); }
    bool isTrackOver() const { return m_track.isOver(); }
    bool hasSeasonEnded() const { return m_season.hasTrulyEnded(); }   // also during a race

    void Set(int seasonSeconds, int trackSeconds)      // a track's time that is not known counts as an hour
    {
        m_season.Set(seasonSeconds >= 1 ? float(seasonSeconds) : -1);
        m_track.Set(trackSeconds >= 1 ? float(trackSeconds) : 3600);
    }

    void Update(float delta)
    {
        if (!m_rareUpdate.IsReady(delta))
            return;
        m_season.CountOneSecondDown(SeasonTimeLeftEvent, SeasonTimeIsUpEvent);
        m_track.CountOneSecondDown(TrackTimeLeftEvent, TrackTimeIsUpEvent);
    }

private:
    RareUpdate m_rareUpdate{RareUpdate::ONE_SECOND};
    Countdown m_season, m_track;
};
