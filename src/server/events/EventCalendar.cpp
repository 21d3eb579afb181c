/*
 * Tells which event is open at a given time. The turns of all playable events make a round that
 * repeats from time 0, so At needs no stored state, but a changed table moves the turns.
 */
#include "server/events/EventCalendar.h"
#include <fmt/chrono.h>

static std::vector<const TimedEventMeta*> PlayableEvents()
{
    std::vector<const TimedEventMeta*> events;
    for (const TimedEventMetaVask& row : BaseModel::QueryAll<TimedEventMetaVask>())
    {
        const TimedEventMeta& event = row.eventData;
        // EventRun divides by the number of stages, so an event needs some.
        const bool hasStages = !event.days.empty() && std::ranges::count(event.days, 0, &TimedEventDayMeta::maxStages) == 0;
        if (event.id >= 1 && event.car && hasStages && event.enterTimeInSeconds >= 0 && event.durationInSeconds > 0)
            events.push_back(&event);
    }
    return events;
}

const TimedEventMeta* FindPlayableEvent(int eventId)
{
    for (const TimedEventMeta* event : PlayableEvents())
        if (event->id == eventId)
            return event;
    return nullptr;
}

std::optional<EventTurn> EventTurn::At(int64_t time)
{
    const std::vector<const TimedEventMeta*> events = PlayableEvents();
    int64_t round = 0;                                 // seconds in which each has had its turn
    for (const TimedEventMeta* event : events)
        round = EventTurn{event, round}.closesAt();
    if (round == 0)
        return {};
    // With two events of 7 days the round is 14 days. Day 38 gives 38 - 10 = 28; the first event
    // closes on day 35, so the second is open.
    EventTurn turn{events.front(), time - time % round};
    for (size_t next = 1; turn.closesAt() <= time; ++next)
        turn = {events[next], turn.closesAt()};
    return turn;
}

TimedEventActivity EventTurn::AsActivity(int64_t secondsToCalendar) const
{
    // Figures alone, since the server does not know the player's language. A date that is some hours off shows the same days.
    constexpr int64_t day = 24 * 3600;
    const int64_t daysToCalendar = std::lround(double(secondsToCalendar) / day);
    const auto date = [daysToCalendar](int64_t time)
    {
        const int64_t unixEpoch = DateTime::From(1970, 1, 1).ticks / DateTime::TicksPerSecond;
        return fmt::format("{:%d.%m}", fmt::gmtime(std::time_t(time + daysToCalendar * day - unixEpoch)));
    };
    // The last second, not the closing time: an event that closes on Monday at midnight shows
    // Sunday.
    return {meta->id, meta->contentId, meta->nameTag, date(opensAt) + " – " + date(closesAt() - 1)};
}
