/*
 * Searches the linked list of entries on a lane. Entries have to be ordered by rising alongLane,
 * as GetClosestEntries stops at the first one beyond its place. Counting and finding the last
 * entry walk the whole list.
 */
#include "track/PositionOnTrack.h"

LaneEntry* TrackLane::lastEntry() const
{
    LaneEntry* last = m_first;
    while (last && last->next)
        last = last->next;
    return last;
}

int TrackLane::vehiclesCount() const
{
    int count = 0;
    for (const LaneEntry* entry = m_first; entry; entry = entry->next)
        ++count;
    return count;
}

void TrackLane::GetClosestEntries(float along, LaneEntry*& before, LaneEntry*& after) const
{
    before = after = nullptr;
    for (LaneEntry* entry = m_first; entry; entry = entry->next)
    {
        // An entry exactly at `along` is neither before nor after, so a vehicle asking with its
        // own place does not find itself.
        if (entry->alongLane < along)
            before = entry;
        else if (entry->alongLane > along)
        {
            after = entry;
            return;
        }
    }
}

LaneEntry* TrackLane::GetForwardEntry(float offsetFromStart, float maxDistFromStart) const
{
    for (const TrackLane* lane = this; lane; lane = lane->isInverseMove ? lane->prev : lane->next)
    {
        if (!lane->firstEntry())
            return nullptr;
        // On an inverse lane the list is walked from its end, against the order of alongLane.
        for (LaneEntry* entry = isInverseMove ? lane->lastEntry() : lane->firstEntry(); entry;
             entry = isInverseMove ? entry->prev : entry->next)
        {
            if (!entry->position || entry->position->distanceFromStart <= offsetFromStart)
                continue;
            // The first entry past the offset decides. From 100 with a limit of 150, entries at 90
            // and 130 give the one at 130; entries at 90 and 170 give null.
            return entry->position->distanceFromStart > maxDistFromStart ? nullptr : entry;
        }
    }
    return nullptr;
}
