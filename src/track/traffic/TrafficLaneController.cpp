/*
 * Keeps, for one side of the road, each lane's last car and the lane that new traffic leaves open.
 * The generator calls UpdateCurrentFreeLane() and FindLastCars() before it spawns, as IsFreeLane()
 * and the lanes' next positions build on them.
 */
#include "track/traffic/TrafficLaneController.h"
#include "foundation/Shuffle.h"
#include "track/PositionOnTrack.h"

TrafficLaneController::TrafficLaneController(bool forward, int count, const TrafficData& data)
    : m_data(data), m_curFreeLane(RandomInt(1, std::max(count, 1)))
{
    // Three lanes get the ids 1, 2, 3 forward and -3, -2, -1 oncoming.
    for (int i = 0; i < count; ++i)
        lanes.push_back({.id = forward ? i + 1 : i - count, .lastCarPos = data.startSpawnDist});
}

void TrafficLaneController::FindLastCars(const std::vector<const PositionOnTrack*>& traffic)
{
    for (Lane& lane : lanes)
    {
        lane.hasCar = false;
        for (const PositionOnTrack* car : traffic)
        {
            if (!car->valid || car->laneEntry.lane->laneIdDirected() != lane.id)
                continue;
            // The first car found replaces the remembered position, even by a lower one; an empty
            // lane keeps it.
            lane.lastCarPos = lane.hasCar ? std::max(lane.lastCarPos, car->distanceFromStart) : car->distanceFromStart;
            lane.hasCar = true;
        }
    }
}

void TrafficLaneController::UpdateCurrentFreeLane(float spawnDistance)
{
    if (spawnDistance <= m_distToChangeFreeLane)
        return;
    const int next = ChangeNextFreeLane(m_curFreeLane, m_prevFreeLane, int(lanes.size()), m_data.ignorePrevLanePrevent);
    m_prevFreeLane = std::exchange(m_curFreeLane, next);
    // At 1000 metres, draws of 200 and 75 keep the new lane until 1200 and the former one until
    // 1075.
    m_distToChangeFreeLane = spawnDistance + float(Range(m_data.freeLaneLength).GetRandom());
    m_distToTakePrevFreeLane = spawnDistance + float(Range(m_data.prevFreeLaneLength).GetRandom());
}

bool TrafficLaneController::IsFreeLane(const Lane& lane, float spawnDistance) const
{
    if (lanes.size() < 2)                      // there the gaps between the cars are the way through
        return false;
    const int number = std::abs(lane.id);
    return number == m_curFreeLane || (number == m_prevFreeLane && spawnDistance < m_distToTakePrevFreeLane);
}

// It wanders by one lane at a time, rarely straight back, and turns round at the edges.
int TrafficLaneController::ChangeNextFreeLane(int curLane, int prevLane, int maxLane, bool ignorePrevLanePrevent)
{
    const float drawn = Random::Value();
    // 45 percent either way, 10 percent stay. A step onto the previous lane is drawn again,
    // evenly.
    int step = drawn > 0.55f ? 1 : drawn < 0.45f ? -1 : 0;
    if (curLane + step == prevLane && !ignorePrevLanePrevent)
        step = Random::Value() > 0.5f ? 1 : -1;
    // At an edge the opposite step is taken: from lane 1, 0 is refused and 2 follows.
    for (const int lane : {curLane + step, curLane - step})
        if (lane >= 1 && lane <= maxLane)
            return lane;
    return curLane;
}
