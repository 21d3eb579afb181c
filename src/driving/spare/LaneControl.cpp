/*
 * Steers the player's car to a chosen lane through its AI agent. PlayerCar creates the LaneControl
 * and registers it as the agent's target provider, and GetTargetInput then turns the lane id into
 * a sideways position. Lanes are looked up in the first track item, both when a request is
 * accepted and when the target is computed.
 */
#include "driving/spare/LaneControl.h"
#include "driving/PlayerCar.h"
#include "race/Race.h"
#include "track/Track.h"

static const TrackLane* FindLane(const TrackItem& item, int signedLaneId)
{
    for (const Ref<TrackLane>& lane : item.lanes)
        if (lane->laneIdDirected() == signedLaneId)
            return lane.get();
    return nullptr;
}

static const TrackItem* FirstTrackItem()
{
    const IBaseTrack* track = CurrentTrack();
    return track ? track->GetFirstTrackItem() : nullptr;
}

bool LaneControl::HasTargetInput()
{
    return RaceGameCtx::instance != nullptr;
}

void LaneControl::TryMoveToLaneId(int signedLaneId)
{
    // Requests are dropped until GetTargetInput has adopted the car's own lane, and also when
    // there is no track.
    const TrackItem* first = m_isStarted ? FirstTrackItem() : nullptr;
    // Zero needs no lane of its own, so a move left from lane 1 leads to the middle, and the next
    // one to lane -1 if it exists.
    if (first && (signedLaneId == 0 || FindLane(*first, signedLaneId)))
        m_targetLaneId = signedLaneId;
}

RezoAIApi::CarTargetInput LaneControl::GetTargetInput()
{
    constexpr float anySpeed = 1000;                   // m/s
    const PositionOnTrack& place = *m_car.positionOnTrack;
    // Until the car is known to be in a lane the target id stays 0, which steers to the middle of
    // the road.
    if (!m_isStarted && place.laneEntry.lane)
    {
        m_targetLaneId = place.laneEntry.lane->laneIdDirected();
        m_isStarted = true;
    }
    float x = 0;
    if (m_targetLaneId != 0)
    {
        const TrackItem* first = FirstTrackItem();
        const TrackLane* lane = first ? FindLane(*first, m_targetLaneId) : nullptr;
        // The start of the lane's spline, seen from the first item, gives the sideways offset. If
        // the lane can't be found, the car's present offset is used, so it holds its place.
        x = lane ? first->transform().PointFromWorld(lane->spline->GetWorldPoint(0)).x : place.pos2dX;
    }
    const RezoAICarAgent& agent = *m_car.aiAgent;
    // The time grows with the distance left: 3 m at a side speed of 2 m/s gives 1.5 + 1 = 2.5 s.
    // The added second keeps it above zero once the car is there.
    return {.uid = agent.uid, .targetX = x, .targetT = std::abs(place.pos2dX - x) / agent.maxSideVel() + 1, .targetV = anySpeed};
}

void PlayerCar::SetLaneControl(bool enabled)
{
    // Made at the first call and kept when the control is switched off, along with the lane it had
    // chosen.
    if (!m_laneControl)
        m_laneControl = std::make_shared<LaneControl>(*baseCar);
    RezoAICarAgent& agent = *baseCar->aiAgent;
    agent.SetEnabled(enabled);
    agent.onlySteering = enabled;
    // Switching off also takes the provider away, so the agent no longer asks for a lane.
    agent.SetTargetInputProvider(enabled ? m_laneControl.get() : nullptr);
}

void PlayerCar::TryMoveToLeftLane()
{
    if (m_laneControl)
        m_laneControl->TryMoveToLeftLane();
}

void PlayerCar::TryMoveToRightLane()
{
    if (m_laneControl)
        m_laneControl->TryMoveToRightLane();
}
