#pragma once
// Puts traffic on the road. A line runs ahead of the player; where it passes, cars appear, as dense as the stage's sectors
// say. Nothing is placed in advance, so a race costs what is near the player.
#include "data/records/StageRecords.h"
#include "track/traffic/TrafficLaneController.h"

class IBaseTrack;

// Who has the race's cars. The generator only says where on the road the next one belongs.
class ITrafficSpawner
{
public:
    virtual ~ITrafficSpawner() = default;
    virtual bool TrySpawnTrafficCar(float trackDistance, int laneId, uint32_t carGroupMask) = 0;       // it may refuse
    virtual bool TrySpawnPoliceCar(float trackDistance, int laneId, CopBehaviourType behaviour) = 0;
    virtual std::vector<const PositionOnTrack*> GetTrafficCars() const = 0;                            // without the police
};

struct TrafficRace                             // what the traffic of a race depends on
{
    std::vector<TrafficGenSector> trafficSectors;              // one after the other; the last goes on for ever
    std::vector<TrafficPoliceSpawnPoint> policeSpawnPoints;
    float playerTopSpeedKPH = 0;
    int rivalCarsCount = 0;
    float scaleTraffic = 1;                    // the player's own taste
    bool isMultiplayer = false;
};

class NeoTrafficGenerator
{
public:
    struct RoadSideSector                      // one side of the road in the current sector
    {
        TrafficLaneController lanes;
        bool isForward;
        float maxDensity = 0;                  // of this side in all sectors
        float realTrafficDensity = 0;          // after the tuning's factors and limits
        uint32_t carsMask = 0;
        int carsToGenerate = 0, carsGenerated = 0;
        float safeDistanceBetweenCars = 0;     // metres, at least
        float spawnSectorLength = 0;           // metres between two cars of a lane beyond that, on average
        float spawnBlockDistance = 0;          // metres without new cars behind one in the last lane
        float everyCarWeight = 0, freeLaneGeneratedWeight = 0; // from 1 on the free lane is no longer kept

        int carsLeft() const { return carsToGenerate - carsGenerated; }
    };

    struct PoliceSpawnPoint
    {
        float distance;                        // metres from the road's start
        CopBehaviourType behaviourType;

        std::string ToString() const;
    };

    // All but the race must outlive the generator.
    NeoTrafficGenerator(ITrafficSpawner& spawner, const IBaseTrack& track, const TrafficData& data, TrafficRace race);

    void GenerateTrafficOnStartup();           // fills the road ahead
    void Update(float spawnDistance);          // a few times a second; the line's metres from the road's start
    bool IsBeyondSpawnLine(const PositionOnTrack& car) const;  // so far that nobody will miss it
    void KeepSpawningCops();                   // those whose place the line has passed
    bool IsNeedPolice() const { return !m_policeSpawnPoints.empty(); }
    const std::vector<PoliceSpawnPoint>& policeSpawnPoints() const { return m_policeSpawnPoints; }     // still to come

    // There always is a sector: the last one goes on for ever.
    const TrafficGenSector& currentSector() const { return m_race.trafficSectors[m_currentSector]; }
    int currentSectorIndex() const { return int(m_currentSector); }
    RangeF curSectorRange() const { return m_curSectorRange; }
    void UpdateSectorRange(float newStart) { m_curSectorRange = {newStart, newStart + currentSector().sectorLength}; }

    const RoadSideSector& GetRoadSideSector(bool forward) const { return forward ? m_forwardSideSector : m_oppositeSideSector; }
    uint32_t GetCarsMask(bool forward) const { return GetRoadSideSector(forward).carsMask; }
    int GetCurrentFreeLaneId(bool forward) const { return GetRoadSideSector(forward).lanes.curFreeLane() * (forward ? 1 : -1); }
    std::string GetCurrentSpawnDebugString() const;

    static uint32_t GetCarGroupMask(const TrafficGenParams& side);

    // Metres that a car drives until a chaser, who was `spawnDistance` behind it, has caught up; 0 when he never does.
    static float CalcDistCompensateForSpawnAtCertainPos(float chaserSpeed, float speed, float spawnDistance);

    // Spare
    bool isCurrentSectorActive() const { return m_currentSector < m_race.trafficSectors.size(); }
    int GetPreviousFreeLaneId(bool forward) const { return GetRoadSideSector(forward).lanes.prevFreeLane() * (forward ? 1 : -1); }

private:
    void MakePoliceSpawnPoints();
    bool IsReadyForNextSector() const;
    void OnNewSector();
    void OnNewSector(RoadSideSector& side, const TrafficGenParams& params);
    float GetCurrentDensity(float density) const;
    float GetCurrentSpawnSectorLength(const RoadSideSector& side) const;
    void GenerateTraffic(RoadSideSector& side);
    bool TrySpawn(RoadSideSector& side, TrafficLaneController::Lane& lane);
    static void OnSpawnedCar(RoadSideSector& side);

    ITrafficSpawner& m_spawner;
    const IBaseTrack& m_track;
    const TrafficData& m_data;
    TrafficRace m_race;
    RoadSideSector m_forwardSideSector, m_oppositeSideSector;
    std::vector<PoliceSpawnPoint> m_policeSpawnPoints;         // in the order of their distance
    size_t m_currentSector = 0;
    RangeF m_curSectorRange;                   // metres from the road's start
    float m_curSpawnDistance = 0;
};
