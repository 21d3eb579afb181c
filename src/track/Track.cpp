/*
 * Keeps the pointer to the current road and answers questions by walking its linked pieces and
 * lanes. A piece is found by metres from the start or by a point in the world. For a moving point
 * the remembered piece and its neighbours are tried first, and the track itself is asked only when
 * they fail.
 */
#include "track/Track.h"
#include "engine/Random.h"
#include "foundation/SafeCall.h"

static IBaseTrack* currentTrack = nullptr;

void IBaseTrack::RaiseTrackChanged()
{
    TryCatchCall([this] { TrackChanged.Raise(); });        // the road is there, whatever a listener made of it
}

IBaseTrack* CurrentTrack()
{
    return currentTrack;
}

void SetCurrentTrack(IBaseTrack* track)
{
    // Only the pointer is kept, so it must be replaced before the track is destroyed.
    currentTrack = track;
}

TrackItem* BaseTrackExtensions::GetNearestTrackItem(const IBaseTrack& track, float positionFromStart)
{
    for (TrackItem* item = track.GetFirstTrackItem(); item; item = item->next)
    {
        // Ending where the next piece starts leaves no gap when lengths are rounded. The border
        // itself belongs to the next piece. A position before the first piece matches none and so
        // gets the last one.
        const float end = item->next ? item->next->distanceFromStart : item->distanceFromStart + item->length;
        if (item->distanceFromStart <= positionFromStart && positionFromStart < end)
            return item;
    }
    return track.GetLastTrackItem();
}

// Among the pieces that come within `reach` metres of the point.
static TrackItem* FindWithin(float reach, TrackItem* first, Vector3 point, float& along, float& across)
{
    TrackItem* nearest = nullptr;
    along = across = 0;
    for (TrackItem* item = first; item; item = item->next)
    {
        // A cheap test before the projection: with a reach of 30, a piece 40 m long is skipped
        // once its middle is more than 50 m away. An infinite reach skips nothing.
        if (item->SqrDistanceFromMiddle(point) > Square(reach + item->length / 2))
            continue;
        const TrackSpline::ProjectedPoint place = item->trackSpline->ProjectPointOnArc(point);
        // Points before a piece still count, points after it do not. At equal distance the earlier
        // piece stays.
        if (place.projection == TrackSpline::Projection::After || std::abs(place.across) > reach ||
            (nearest && std::abs(place.across) >= std::abs(across)))
            continue;
        nearest = item;
        along = place.along;
        across = place.across;
    }
    return nearest;
}

TrackItem* BaseTrackExtensions::FindNearestTrackItem(const IBaseTrack& track, Vector3 point, float& along, float& across)
{
    constexpr float onTheRoad = 30;            // metres from its middle; nearly always one short search is enough
    TrackItem* first = track.GetFirstTrackItem();
    TrackItem* near = FindWithin(onTheRoad, first, point, along, across);
    // The second search has no limit, so null means that the point lies after every piece or that
    // there are none.
    return near ? near : FindWithin(std::numeric_limits<float>::infinity(), first, point, along, across);
}

bool BaseTrackExtensions::FindTrackItem(const IBaseTrack& track, TrackItem*& item, Vector3 worldPosition, float& along,
                                        float& across)
{
    if (item)
        for (TrackItem* candidate : {item, item->next.value, item->prev.value})
        {
            if (!candidate)
                continue;
            using enum TrackSpline::Projection;
            const TrackSpline::ProjectedPoint point = candidate->trackSpline->ProjectPointOnArc(worldPosition);
            along = point.along;
            across = point.across;
            // Outside of a bend lies a gap: behind one piece and still before the next. Where the road comes past itself,
            // a search among all pieces would find the wrong stretch.
            const TrackItem* before = candidate->prev;
            const bool isInGap =
                point.projection == Before && before && before->trackSpline->ProjectPointOnArc(worldPosition).projection == After;
            if (point.projection != Inside && !isInGap)
                continue;
            item = candidate;
            return true;
        }
    item = track.GetNearestTrackItem(worldPosition, along, across);
    return item != nullptr;
}

int BaseTrackExtensions::GetLanesCount(const IBaseTrack& track, bool forward)
{
    const TrackItem* first = track.GetFirstTrackItem();
    if (!first)
        return 0;
    // Looks at the first piece only, so the answer describes the road where it starts.
    return int(std::count_if(first->lanes.begin(), first->lanes.end(),
                             [forward](const Ref<TrackLane>& lane) { return lane->isInverseMove != forward; }));
}

bool BaseTrackExtensions::IsLaneFree(const TrackLane& lane, float positionFromStart, float minCarDistance)
{
    for (const TrackLane* part : {static_cast<const TrackLane*>(lane.prev), &lane, static_cast<const TrackLane*>(lane.next)})
        for (const LaneEntry* entry = part ? part->firstEntry() : nullptr; entry; entry = entry->next)
        {
            const TrackItem& item = *part->parent;
            // The fraction carries over to the piece. On an inverse lane of 55 m, 11 m is 0.2; if
            // the piece starts at 100 and is 50 m long, the car is at 100 + 50 * 0.8 = 140.
            const float along = entry->alongLane / part->length();         // lanes are shorter or longer than the road's middle
            const float position = item.distanceFromStart + item.length * (part->isInverseMove ? 1 - along : along);
            if (std::abs(position - positionFromStart) < minCarDistance)
                return false;
        }
    return true;
}

bool BaseTrackExtensions::FindFreePosition(const IBaseTrack& track, float minPosition, float stepDistance, float minCarDistance,
                                           TrackLane*& lane, float& offset)
{
    constexpr int tries = 50;
    for (int i = 0; i < tries; ++i)
    {
        // From 100 with steps of 10, the tries run from 100 to 590.
        const float position = minPosition + float(i) * stepDistance;
        const TrackItem* item = GetNearestTrackItem(track, position);
        if (!item)
            break;
        const int count = item->forwardLanes;
        for (int j = 1; j <= count; ++j)
        {
            // The remainder keeps the lane number between 1 and count: with 3 lanes, j = 3 and a
            // draw of 1 give 4 % 3 + 1 = 2.
            lane = &item->GetLane((j + Random::RangeInt(0, count)) % count + 1);
            offset = position - item->distanceFromStart;
            if (IsLaneFree(*lane, position, minCarDistance))
                return true;
        }
    }
    // The loop has left an occupied lane in the outputs, so they are cleared on failure.
    lane = nullptr;
    offset = 0;
    return false;
}
