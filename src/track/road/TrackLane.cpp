/*
 * Keeps a sorted, doubly linked list of cars for a lane and moves a car's entry between lists as
 * the car drives. A position is projected onto a lane's spline, and the entry is relinked only
 * when its lane or its order changes. The lists don't own the entries: an entry takes itself out
 * when destroyed, and a cleared lane makes its entries forget it.
 */
#include "track/PositionOnTrack.h"

// The list of cars on a lane, ordered by where they are on it

void TrackLane::AddLaneEntry(LaneEntry& entry)
{
    LaneEntry* before = nullptr;               // the entry goes behind this one
    LaneEntry* after = m_first;
    if (after && entry.alongLane >= after->alongLane)
        do
        {
            // With cars at 10, 20 and 30 m, a new one at 25 goes between the last two.
            before = after;
            after = after->next;
        } while (after && after->alongLane < entry.alongLane);
    entry.prev = before;
    entry.next = after;
    (before ? before->next : m_first.value) = &entry;
    if (after)
        after->prev = &entry;
}

void TrackLane::RemoveLaneEntry(LaneEntry& entry)
{
    // A lone entry has no neighbours, so the head is compared as well. The links don't tell which
    // lane they belong to: call this on the entry's own lane.
    const bool isHere = entry.prev || entry.next || m_first == &entry;
    if (!isHere)
        return;
    (entry.prev ? entry.prev->next : m_first.value) = entry.next;
    if (entry.next)
        entry.next->prev = entry.prev;
    entry.prev = entry.next = nullptr;
}

void TrackLane::Clear()
{
    while (m_first)
    {
        LaneEntry& entry = *m_first;
        RemoveLaneEntry(entry);
        entry.lane = nullptr;
    }
    prev = next = nullptr;
}

// A car's entry

void LaneEntry::TryAddToClosestLane(TrackItem& item, Vector3 carPosition)
{
    // In a lane 3.6 m wide, a car within 1.44 m of the line stays without a look at the other
    // lanes; further out, all are compared.
    constexpr float keepsWithin = 0.4f;        // lane widths
    if (lane && lane->parent == &item)
    {
        const TrackSpline::ProjectedPoint here = lane->spline->ProjectPointOnArc(carPosition);
        if (std::abs(here.across) < keepsWithin * lane->width)
            return AddToLane(lane, here.along, here.across);
    }
    TrackLane* closest = nullptr;
    TrackSpline::ProjectedPoint place;
    for (const Ref<TrackLane>& candidate : item.lanes)
    {
        const TrackSpline::ProjectedPoint point = candidate->spline->ProjectPointOnArc(carPosition);
        if (closest && std::abs(point.across) >= std::abs(place.across))
            continue;
        closest = candidate.get();
        place = point;
    }
    if (closest)
        AddToLane(closest, place.along, place.across);
}

void LaneEntry::TryAddToLane(TrackLane* wanted, Vector3 carPosition, bool force)
{
    if (!wanted)
        return;
    const TrackSpline::ProjectedPoint place = wanted->spline->ProjectPointOnArc(carPosition);
    // Without force, a car beyond the lane's end keeps its present entry.
    if (force || place.projection != TrackSpline::Projection::After)
        AddToLane(wanted, place.along, place.across);
}

void LaneEntry::AddToLane(TrackLane* wanted, float along, float across)
{
    alongLane = along;
    acrossLane = across;
    // The neighbours' positions are compared with the new one, so a car that passes nobody costs
    // no relinking.
    const bool inOrder = (!next || along <= next->alongLane) && (!prev || along >= prev->alongLane);
    if (wanted != lane || !inOrder)
        ChangeLane(wanted);
}

void LaneEntry::ChangeLane(TrackLane* wanted)
{
    if (lane)
        lane->RemoveLaneEntry(*this);
    lane = wanted;
    if (lane)
        lane->AddLaneEntry(*this);
}
