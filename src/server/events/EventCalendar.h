#pragma once
// The events of the table take turns without a gap. Times are seconds since 0001-01-01 00:00 UTC, which was a Monday:
// so events that take a week change on Mondays.
#include "timedevents/TimedEvent.h"

struct EventTurn
{
    const TimedEventMeta* meta = nullptr;
    int64_t opensAt = 0;

    static std::optional<EventTurn> At(int64_t time);  // none when the table has no event that can be played

    int64_t startsAtTheLatest() const { return opensAt + meta->enterTimeInSeconds; }
    int64_t closesAt() const { return startsAtTheLatest() + meta->durationInSeconds; }
    EventTurn Next() const { return *At(closesAt()); }
    EventTurn Previous() const { return *At(opensAt - 1); }
    TimedEventActivity AsActivity(int64_t secondsToCalendar) const;    // from the server's clock, for the dates in it
};

const TimedEventMeta* FindPlayableEvent(int eventId);
