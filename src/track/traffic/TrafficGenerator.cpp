/*
 * Turns the stage's densities into a number of cars and a gap for each side of the road, and
 * spends them while the spawn line moves on. Update() first changes the sector if it is due, then
 * sets police, then lets each side choose its free lane and look up its last cars, because
 * GenerateTraffic() relies on both. A car that finds no place leaves lane and counters as they
 * were, so a later Update() tries again. The forward side alone decides when a sector ends.
 */
#include "track/traffic/TrafficGenerator.h"
#include "data/tuning/GlobalParams.h"
#include "track/PositionOnTrack.h"
#include "track/Track.h"
#include <spdlog/fmt/fmt.h>

// Police are never part of this mask; they come by their own spawn points.
uint32_t NeoTrafficGenerator::GetCarGroupMask(const TrafficGenParams& side)
{
    return (side.smallCars ? TrafficData::SmallCars : 0u) | (side.fastCars ? TrafficData::FastCars : 0u) |
           (side.lightTrucks ? TrafficData::LightTrucks : 0u) | (side.heavyTrucks ? TrafficData::HeavyTrucks : 0u);
}

NeoTrafficGenerator::NeoTrafficGenerator(ITrafficSpawner& spawner, const IBaseTrack& track, const TrafficData& data,
                                         TrafficRace race)
    : m_spawner(spawner), m_track(track), m_data(data), m_race(std::move(race)),
      m_forwardSideSector{.lanes{true, BaseTrackExtensions::GetLanesCount(track, true), data}, .isForward = true},
      m_oppositeSideSector{.lanes{false, BaseTrackExtensions::GetLanesCount(track, false), data}, .isForward = false}
{
    // currentSector() indexes without a check and Update() takes the size less 1, so the list must
    // not stay empty.
    if (m_race.trafficSectors.empty())
    {
        const TrafficGenParams everyday{.trafficDensity = 0.08f, .heavyTrucks = false};
        m_race.trafficSectors.push_back({.forwardSide = everyday, .oppositeSide = everyday});
    }
    // The highest densities must be known before OnNewSector(), since GetCurrentDensity() may
    // scale by them.
    for (const TrafficGenSector& sector : m_race.trafficSectors)
    {
        m_forwardSideSector.maxDensity = std::max(m_forwardSideSector.maxDensity, sector.forwardSide.trafficDensity);
        m_oppositeSideSector.maxDensity = std::max(m_oppositeSideSector.maxDensity, sector.oppositeSide.trafficDensity);
    }
    MakePoliceSpawnPoints();
    OnNewSector();
    // Needs the gap that OnNewSector() worked out. A random share of it for each lane keeps the
    // first cars from standing abreast.
    for (RoadSideSector* side : {&m_forwardSideSector, &m_oppositeSideSector})
        for (TrafficLaneController::Lane& lane : side->lanes.lanes)
            lane.nextCarGap = GetCurrentSpawnSectorLength(*side) * Random::Value();
}

void NeoTrafficGenerator::GenerateTrafficOnStartup()
{
    // One Update() puts at most one car into a lane, so the line has to advance in small steps to
    // fill the road.
    constexpr float step = 3;                  // metres
    const float end = GlobalParams::instance().trafficSpawnParams.frontSpawnDistance;
    for (float distance = m_data.startSpawnDist; distance < end; distance += step)
        Update(distance);
    // The steps seldom hit the end exactly: from 100 to 300 the loop stops at 298.
    Update(end);
}

void NeoTrafficGenerator::Update(float spawnDistance)
{
    m_curSpawnDistance = spawnDistance;
    const TrackItem* lastItem = m_track.GetLastTrackItem();
    if (!lastItem || spawnDistance > lastItem->distanceFromStart + lastItem->length)
        return;                                // an endless road may not have grown that far yet
    if (IsReadyForNextSector())
    {
        // The last index repeats, 0, 1, 2, 2 with three sectors, and each time OnNewSector()
        // starts a fresh count and range.
        m_currentSector = std::min(m_currentSector + 1, m_race.trafficSectors.size() - 1);
        OnNewSector();
    }
    KeepSpawningCops();
    const std::vector<const PositionOnTrack*> traffic = m_spawner.GetTrafficCars();
    for (RoadSideSector* side : {&m_forwardSideSector, &m_oppositeSideSector})
    {
        side->lanes.UpdateCurrentFreeLane(spawnDistance);
        side->lanes.FindLastCars(traffic);
        GenerateTraffic(*side);
    }
}

bool NeoTrafficGenerator::IsBeyondSpawnLine(const PositionOnTrack& car) const
{
    // Measured from the line of the latest Update(): with 200 metres and the line at 500, a car at
    // 701 is beyond it.
    return car.distanceFromStart > m_curSpawnDistance + m_data.despawnDistanceFromSpawnLine;
}

std::string NeoTrafficGenerator::PoliceSpawnPoint::ToString() const
{
    return fmt::format("[PoliceSpawnPoint] at {:.0f}m - {}", distance, ::ToString(behaviourType));
}

std::string NeoTrafficGenerator::GetCurrentSpawnDebugString() const
{
    const auto text = [](const RoadSideSector& side)
    {
        return fmt::format("{}/{} ({})", side.carsLeft(), side.carsToGenerate, side.realTrafficDensity);
    };
    return fmt::format(" [Neo] forw({}) oppo({})", text(m_forwardSideSector), text(m_oppositeSideSector));
}

// Sectors

bool NeoTrafficGenerator::IsReadyForNextSector() const
{
    // A sector ends when its forward cars are out, be that before or after its nominal length. The
    // range decides only where the forward side has no cars to generate.
    const RoadSideSector& side = m_forwardSideSector;
    return side.carsToGenerate == 0 ? m_curSpawnDistance > m_curSectorRange.max : side.carsGenerated >= side.carsToGenerate;
}

void NeoTrafficGenerator::OnNewSector()
{
    const TrafficGenSector& sector = currentSector();
    // The new range starts at the line, not where the former range ended.
    UpdateSectorRange(m_curSpawnDistance);
    OnNewSector(m_forwardSideSector, sector.forwardSide);
    OnNewSector(m_oppositeSideSector, sector.oppositeSide);
}

void NeoTrafficGenerator::OnNewSector(RoadSideSector& side, const TrafficGenParams& params)
{
    const int lanesCount = int(side.lanes.lanes.size());
    // From three lanes on, one is counted as the free lane and adds no cars.
    const float lanesFilled = lanesCount < 3 ? 1 : float(lanesCount - 1);
    const float length = currentSector().sectorLength;
    side.carsMask = GetCarGroupMask(params);
    // Police count here although the mask lacks them, because KeepSpawningCops() uses this
    // distance too.
    side.safeDistanceBetweenCars =
        m_data.ncgp_OverrideSafeDist > 0
            ? m_data.ncgp_OverrideSafeDist
            : m_data.GetMaxCarLength(side.carsMask | TrafficData::PoliceCars) + m_data.ncgp_AddSafeDist;
    // The player's scale comes after the limits and can therefore lead past them.
    side.realTrafficDensity = GetCurrentDensity(params.trafficDensity) * m_race.scaleTraffic;
    // Density is the share of slots, each one safe distance long, that hold a car. Density 0.5 on
    // 1000 metres with three lanes and a safe distance of 10 gives 0.5 * 1000 * 2 / 10 = 100 cars.
    // The gap below is then 2000 / 100 - 10 = 10 metres, and the block distance 1000 / 101, about
    // 9.9.
    const float cars = std::nearbyint(side.realTrafficDensity * length * lanesFilled / side.safeDistanceBetweenCars);
    side.carsToGenerate = int(cars);
    side.carsGenerated = 0;
    side.spawnSectorLength = side.spawnBlockDistance = 0;
    if (side.carsToGenerate > 0)
    {
        side.spawnSectorLength =
            std::clamp(length * lanesFilled / cars - side.safeDistanceBetweenCars, 0.1f, length / lanesFilled);
        side.spawnBlockDistance = length / (cars + 1);
    }

    const GlobalParams::TrafficSpawnParams& tuning = GlobalParams::instance().trafficSpawnParams;
    // -1 leaves the choice to the tuning. A single lane also falls to the last value, but
    // IsFreeLane() never keeps a lone lane free.
    const int ignorePercent = params.freeLaneIgnorePercent != -1 ? params.freeLaneIgnorePercent
                              : lanesCount == 2                  ? tuning.freeLanes2SpawnPercent
                              : lanesCount == 3                  ? tuning.freeLanes3SpawnPercent
                                                                 : tuning.freeLanes4SpawnPercent;
    // At 25 percent each car adds 0.25, so the free lane is given up after four cars; at 0 it is
    // kept for the whole sector.
    side.everyCarWeight = Clamp01(float(ignorePercent) / 100);
    side.freeLaneGeneratedWeight = 0;
}

float NeoTrafficGenerator::GetCurrentDensity(float density) const
{
    const GlobalParams::TrafficSpawnParams& tuning = GlobalParams::instance().trafficSpawnParams;
    density *= m_race.isMultiplayer ? tuning.globalDensityFactorMp : tuning.globalDensityFactor;
    if (!tuning.useDensityLimit)
        return density;

    const int rivals = m_race.rivalCarsCount;
    // Once the minimum is reached every rival counts, not only those above it: with a minimum of 3
    // and 0.05 each, two rivals take nothing and three take 0.15.
    const float lessForRivals =
        rivals < tuning.dependenceOnRivalCarsMinCount ? 0 : tuning.dependenceOnRivalsDecreaseDensityForOne * float(rivals);
    if (tuning.limitNormalizeOthers)           // thins all sectors alike, so that the densest one keeps to the limit
    {
        const float highest = std::max(m_forwardSideSector.maxDensity, m_oppositeSideSector.maxDensity);
        if (highest > tuning.limitMaxDensity)
            density *= tuning.limitMaxDensity / highest;
        return std::max(density - lessForRivals, 0.0f);
    }
    const auto limit = [&tuning](float value) { return std::clamp(value, tuning.limitMinDensity, tuning.limitMaxDensity); };
    // The inner limit makes rivals count against the cap, not against the excess. With limits 0.1
    // to 0.6, a density of 0.9 less 0.2 gives 0.4; without it the result would be 0.6. The outer
    // one restores the minimum.
    return limit(limit(density) - lessForRivals);
}

// Traffic

float NeoTrafficGenerator::GetCurrentSpawnSectorLength(const RoadSideSector& side) const
{
    // With a random spread each call draws anew, so a caller that needs one value twice must keep
    // it.
    float length = side.spawnSectorLength;
    if (!m_data.randomDensitySpread.isZero())
        length *= RangeF(m_data.randomDensitySpread).GetRandom();
    // At 2300 metres with a period of 1000 the curve is read at 0.3. Values below 0 count as 0.
    if (m_data.useModulation)
        length *= std::max(m_data.modulatorCurve.Evaluate(Repeat(m_curSpawnDistance / m_data.modulationPeriod, 1)), 0.0f);
    return length;
}

void NeoTrafficGenerator::GenerateTraffic(RoadSideSector& side)
{
    if (side.carsToGenerate == 0 || side.lanes.lanes.empty())
        return;
    if (side.carsGenerated >= side.carsToGenerate && !side.isForward)
        side.carsGenerated = 0;                // oncoming cars come as long as the sector lasts

    // A fresh car in the last lane holds up the whole side, not just its own lane.
    const TrafficLaneController::Lane& last = side.lanes.lanes.back();
    if (last.hasCar && m_curSpawnDistance - last.lastLinePos() < side.spawnBlockDistance)
        return;
    const bool keepsFreeLane = side.freeLaneGeneratedWeight < 1 && !m_data.freeLaneLength.isZero();
    // Moving blockedUntil along with the line makes a lane that is free no longer wait half a gap
    // before its first car. A failed spawn ends the pass for the remaining lanes too.
    for (TrafficLaneController::Lane& lane : side.lanes.lanes)
        if (keepsFreeLane && side.lanes.IsFreeLane(lane, m_curSpawnDistance))
            lane.blockedUntil = m_curSpawnDistance;
        else if (m_curSpawnDistance >= lane.nextCarPos() && !TrySpawn(side, lane))
            return;
}

// Each car stands its own share of the gap beyond the line, so that lanes do not fill abreast. Never nearer, where it would
// appear before the player's eyes, nor so far that it might be gone again before he comes.
bool NeoTrafficGenerator::TrySpawn(RoadSideSector& side, TrafficLaneController::Lane& lane)
{
    const GlobalParams::TrafficSpawnParams& tuning = GlobalParams::instance().trafficSpawnParams;
    // Half of the nearer limit: with 200 metres and 400 - 300 = 100, room is 50. A spare gap of 80
    // then gives a reach of 50.
    const float room = std::min(m_data.despawnDistanceFromSpawnLine, tuning.frontDespawnDistance - tuning.frontSpawnDistance) / 2;
    const float spare = GetCurrentSpawnSectorLength(side), reach = std::max(std::min(spare, room), 0.0f);
    const float beyondLine = reach * Random::Value(), distance = m_curSpawnDistance + beyondLine;
    const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(m_track, distance);
    const TrackLane& place = item.GetLane(lane.id);
    const uint32_t groups = side.carsMask & place.carGroups;
    if (groups == 0)                           // none of this sector's cars may drive there
    {
        // Counts as success, so the other lanes still get their turn.
        lane.blockedUntil = m_curSpawnDistance;
        return true;
    }
    // The spawner comes last, since it makes the car. The road may also end between the line and
    // the chosen place.
    if (distance > item.distanceFromStart + item.length ||
        !BaseTrackExtensions::IsLaneFree(place, distance, side.safeDistanceBetweenCars) ||
        !m_spawner.TrySpawnTrafficCar(distance, lane.id, groups))
        return false;
    lane.beyondLine = beyondLine;
    // The whole reach is included, so a car put right on the line still keeps its distance from
    // one put farthest ahead. The two random values average 1: safe distance 10, reach 50 and
    // spare 80 give 60 to 120 metres, 90 on average.
    lane.nextCarGap = side.safeDistanceBetweenCars + reach + (spare - reach) * (Random::Value() + Random::Value());
    OnSpawnedCar(side);
    return true;
}

void NeoTrafficGenerator::OnSpawnedCar(RoadSideSector& side)
{
    ++side.carsGenerated;
    side.freeLaneGeneratedWeight += side.everyCarWeight;
}

// Police

float NeoTrafficGenerator::CalcDistCompensateForSpawnAtCertainPos(float chaserSpeed, float speed, float spawnDistance)
{
    // The gap closes at the difference of the speeds. A chaser at 225 who is 300 metres behind a
    // car at 75 needs 300 * 75 / 150 = 150 metres of its way. Any unit of speed will do if both
    // share it.
    return speed < chaserSpeed ? spawnDistance * speed / (chaserSpeed - speed) : 0;
}

void NeoTrafficGenerator::MakePoliceSpawnPoints()
{
    // A police car drives on while the player comes nearer. It starts earlier by that way, to be met where the stage wants it.
    const float front = GlobalParams::instance().trafficSpawnParams.frontSpawnDistance;
    const Range speed = m_data.policeCars.speed;
    const float earlier = CalcDistCompensateForSpawnAtCertainPos(m_race.playerTopSpeedKPH * m_data.copSpawnDistFactor,
                                                                 float(speed.min + speed.max) / 2, front);

    const auto highest = CopBehaviourType(GlobalParams::instance().copsParams.maxBehaviourType);
    for (const TrafficPoliceSpawnPoint& point : m_race.policeSpawnPoints)
    {
        if (point.distance <= 0)
            continue;
        // With 150 metres earlier and the front at 300, a point at 1000 moves to 850. One at 400
        // stays, as it would otherwise fall on the stretch that is filled at the start.
        float distance = point.distance > earlier + front ? point.distance - earlier : point.distance;
        for (int i = 0; i < point.policeCars; ++i)
        {
            m_policeSpawnPoints.push_back({distance, highest < CopBehaviourType::Agressive ? highest : point.behaviourType});
            distance += point.offset * Random::RangeFloat(0.5f, 1);
        }
    }
    // Cars of one point may reach past the next point, and KeepSpawningCops() looks only at the
    // front.
    std::ranges::stable_sort(m_policeSpawnPoints, {}, &PoliceSpawnPoint::distance);
}

// A car that finds no place stays at the front and holds back those behind it until a later call
// succeeds.
void NeoTrafficGenerator::KeepSpawningCops()
{
    while (IsNeedPolice() && m_policeSpawnPoints.front().distance <= m_curSpawnDistance)
    {
        const PoliceSpawnPoint& point = m_policeSpawnPoints.front();
        TrackLane* lane;
        float offset;
        if (!BaseTrackExtensions::FindFreePosition(m_track, point.distance, 1, m_forwardSideSector.safeDistanceBetweenCars,
                                                   lane, offset) ||
            !m_spawner.TrySpawnPoliceCar(lane->parent->distanceFromStart + offset, lane->laneId, point.behaviourType))
            return;
        m_policeSpawnPoints.erase(m_policeSpawnPoints.begin());
    }
}
