#pragma once
// Brings the cars of a race on the road and takes them off again: the player's, the rivals, the traffic.
#include "foundation/Pools.h"
#include "race/RivalSelection.h"
#include "race/StartPositions.h"
#include "track/traffic/TrafficGenerator.h"
#include <functional>
#include <map>

class BaseCar;
class PlayerCar;
class RacerCar;
class RivalCar;
struct PlayerCarAdvancedSpawnParams;

class CarsManager : public ITrafficSpawner
{
public:
    Ref<PlayerCar> playerCar;
    std::vector<Ref<RivalCar>> rivals;
    std::vector<Ref<BaseCar>> trafficCars;

    // All cars in one order: the player's, the rivals, the traffic.
    int rivalCarsCount() const { return int(rivals.size()); }
    int racerCarsCount() const { return rivalCarsCount() + (playerCar ? 1 : 0); }
    int trafficCarsCount() const { return int(trafficCars.size()); }
    int allCarsCount() const { return racerCarsCount() + trafficCarsCount(); }
    RacerCar* GetRacerCar(int index) const;            // null past the end
    BaseCar* GetBaseCar(int index) const;
    RivalCar* GetRivalCar(int index) const;            // these two count within their own kind
    BaseCar* GetTrafficCar(int index) const;
    float GetPlayerDistance() const;                   // metres from the start

    // Null, and logged, for a car that cannot be made.
    PlayerCar* SpawnPlayerCar(int carId, const StartPosition& position, const PlayerCarAdvancedSpawnParams* params = nullptr,
                              bool policeLook = false);
    void DespawnPlayerCar();

    // One for each position, the strongest in front. The stage's copy of the race learns how they behave.
    void SpawnRivalCars(StageMetaVask& stage, std::vector<StartPosition> positions, const GlobalParams::RivalsParams& params);
    RivalCar* SpawnRivalCar(int carId, const Color& color, const StartPosition& position, const RivalData& data, float copyRatio,
                            int ratingDelta);          // the data must outlive the car
    void DespawnAllRivalCars();

    bool PreInit();                                    // first of all; false, and logged, without the traffic's data
    void PreloadTraffic();                             // one of each kind waits in its pool
    void SpawnTraffic(const StageMetaVask& stage);     // fills the road ahead, and goes on with it
    void ClearTraffic(bool unloadCars);
    void StopSpawningTraffic() { m_spawnsTraffic = false; }
    void DespawnTrafficCar(const BaseCar& car);
    void FixedUpdate(float step);
    const NeoTrafficGenerator* trafficGenerator() const { return m_trafficGenerator.get(); }

    bool TrySpawnTrafficCar(float trackDistance, int laneId, uint32_t carGroupMask) override;
    bool TrySpawnPoliceCar(float trackDistance, int laneId, CopBehaviourType behaviour) override;
    std::vector<const PositionOnTrack*> GetTrafficCars() const override;

    // Spare
    void DespawnRivalCar(const RivalCar& rival);
    BaseCar* FindCar(const std::function<bool(const BaseCar&)>& match) const;  // the player's first, then the newest of a kind
    BaseCar* FindCarByUID(int uid) const;              // of its AI agent
    RangeF GetPrewarmDistances() const;                // metres from the start, from the tuning: where traffic may stand at the start
    void StartDespawnChecksOnly() { m_onlyDespawnsTraffic = true; }    // what is left behind goes, nothing comes
    void StopDespawnChecksOnly() { m_onlyDespawnsTraffic = false; }

private:
    static void DespawnAndDestroy(SceneObject& car);
    BaseCar* AddTrafficCar(float trackDistance, int laneId, uint32_t carGroupMask);
    ItemPool<BaseCar>& PoolOf(const std::string& prefab);
    bool IsEnoughTraffic(bool forward, bool police) const;
    void DespawnTrafficCarAt(size_t index);
    void DespawnFarTraffic();

    std::shared_ptr<const TrafficData> m_trafficData;
    std::map<std::string, ItemPool<BaseCar>> m_pools;  // of the traffic, by the path of its kinds
    std::map<const BaseCar*, ItemPool<BaseCar>*> m_poolOf;
    std::unique_ptr<NeoTrafficGenerator> m_trafficGenerator;
    std::vector<Ref<BaseCar>> m_lostCars;              // whose lane has ended; they go in the next step
    bool m_spawnsTraffic = false, m_onlyDespawnsTraffic = false;
    float m_trafficTimer = 0;                          // seconds since the traffic was looked after
};
