#pragma once
// Runs one race: its clock, who is ahead of whom, its start and its end. What is special to a kind of race is in modes/.
#include "engine/Object.h"
#include "race/CarsManager.h"
#include "race/Race.h"
#include <functional>

class BaseRace;
class CheckpointManager;

class RaceManager : public Component
{
public:
    CarsManager cars;

    RaceManager();
    ~RaceManager() override;

    // In this order. Init makes the cars; false, and logged, when it cannot. A stage that is no race throws.
    bool Init();
    void BeforeRaceInit();                                     // once the display is there to hear its news
    void StartRace();
    void EndRace();
    void Cleanup();
    void CleanupCurrentRace();                         // the gates stay
    static void ForceExit();                           // the player leaves before the end

    void AddRacer(RacerCar& racer);
    void RemoveRacer(const RacerCar& racer);
    void EndRaceForOneCar(RacerCar& racer);            // the player's end is that of the race

    // Good until cars overtake; null for none.
    RacerCarRaceInfo* GetPlayerCarRaceInfo() const;
    RacerCarRaceInfo* GetRaceInfo(const RacerCar& racer) const { return RaceGameCtx::GetRaceInfo(racer); }
    RacerCarRaceInfo* GetRaceInfoByPosition(int position) const;
    int activeRacersCount() const;                     // who have not failed

    float GetRaceProgress(float distanceFromStart) const;      // 0 to 1
    float GetRaceProgress(const RacerCar& racer) const;
    float GetRaceProgress() const { return GetRaceProgress(cars.GetPlayerDistance()); }
    float finishDistance() const { return RaceGameCtx::instance->finishDistance; }
    float GetRacerTime(const RacerCarRaceInfo& info) const { return info.finished() ? info.finishTime : raceTime(); }
    float GetTimeSinceStart(const RacerCarRaceInfo& info) const { return std::max(GetRacerTime(info) - m_startTime, 0.0f); }
    bool HasCrossedFinish(const RacerCarRaceInfo& info) const;

    BaseRace* currentRace() const { return m_race.get(); }
    bool raceStarted() const { return m_started; }
    bool raceEnded() const { return m_ended; }
    float raceTime() const { return float(m_raceTime); }       // seconds; runs through the intro as well

    void FixedUpdate() override;
    void Update() override;
    void LateUpdate() override;

    // Spare
    RacerCarRaceInfo* GetRaceInfoByIndex(int index) const;     // 0 is furthest along the road
    RacerCarRaceInfo* GetAheadRaceInfo(const RacerCarRaceInfo& info) const { return GetRaceInfoByPosition(info.position - 1); }
    RacerCarRaceInfo* GetBehindRaceInfo(const RacerCarRaceInfo& info) const { return GetRaceInfoByPosition(info.position + 1); }
    std::vector<RacerCarRaceInfo>& GetAllRaceInfo() const { return RaceGameCtx::instance->racers; }
    void ForEach(const std::function<void(RacerCarRaceInfo&)>& action, bool includeFailed) const;
    int racersCount() const { return int(GetAllRaceInfo().size()); }

private:
    void PutBackOnRoad();
    void UpdatePositions();
    void PassGates();
    void PassNextGate(RacerCarRaceInfo& info);
    void RollOut(const RacerCarRaceInfo& info);

    std::unique_ptr<BaseRace> m_race;
    Ref<CheckpointManager> m_checkpoints;
    bool m_started = false, m_ended = false;
    double m_raceTime = 0;
    float m_startTime = 0;                             // race time at "GO!"
    float m_offRoadFor = 0;                            // seconds that the player needs help and nobody else gives it
    Subscription m_carsStepped, m_carsUpdated;
};

bool IsAhead(const RacerCarRaceInfo& a, float distanceOfA, const RacerCarRaceInfo& b, float distanceOfB);   // metres from the start
