/*
 * Keeps the player's car, the rivals and the traffic, from their making to their removal. PreInit
 * loads the traffic data that the rivals' colours and all the traffic depend on. SpawnTraffic
 * builds a generator, which places cars through the TrySpawn methods, and FixedUpdate then thins
 * out and refills the road about every quarter of a second. Racers are destroyed when they go,
 * while traffic cars return to a pool for their prefab. The generator is told the player's top
 * speed and the number of rivals when it is made, so those cars should be on the road first.
 */
#include "race/CarsManager.h"
#include "carmodel/CarFactory.h"
#include "data/rules/StageKinds.h"
#include "data/tuning/GlobalParams.h"
#include "driving/Driving.h"
#include "engine/Log.h"
#include "foundation/Shuffle.h"
#include "persistence/UserSettings.h"
#include "race/CurrentLevelData.h"
#include "race/DifficultyCompensator.h"
#include "race/RaceManager.h"
#include "race/StageModifiers.h"
#include "track/Track.h"
#include "track/traffic/LocalTraffic.h"
#include <ranges>

// All cars

RacerCar* CarsManager::GetRacerCar(int index) const
{
    // With a player's car, index 0 is that car and the decrement shifts the others: 3 asks for
    // rival 2. Without one the decrement is never reached, and 0 is the first rival.
    if (playerCar && index-- == 0)
        return playerCar->racerCar.get();
    const RivalCar* rival = GetRivalCar(index);
    return rival ? rival->racerCar.get() : nullptr;
}

BaseCar* CarsManager::GetBaseCar(int index) const
{
    // A player and five rivals make six racers, so index 5 is the last rival and 6 is traffic car
    // 0. A negative index goes to the racers and comes back null.
    if (index < racerCarsCount())
    {
        const RacerCar* racer = GetRacerCar(index);
        return racer ? racer->baseCar.get() : nullptr;
    }
    return GetTrafficCar(index - racerCarsCount());
}

RivalCar* CarsManager::GetRivalCar(int index) const
{
    // The range is checked before the cast, which would turn a negative index into a huge one.
    return index >= 0 && index < rivalCarsCount() ? rivals[size_t(index)].get() : nullptr;
}

BaseCar* CarsManager::GetTrafficCar(int index) const
{
    return index >= 0 && index < trafficCarsCount() ? trafficCars[size_t(index)].get() : nullptr;
}

float CarsManager::GetPlayerDistance() const
{
    // With no player's car the distance is 0, so the traffic is then kept around the start.
    return playerCar ? playerCar->baseCar->positionOnTrack->distanceFromStart : 0;
}

// The player

PlayerCar* CarsManager::SpawnPlayerCar(int carId, const StartPosition& position, const PlayerCarAdvancedSpawnParams* params, bool policeLook)
{
    // The former car leaves first, and if the factory then fails, playerCar is simply null.
    DespawnPlayerCar();
    playerCar = CarFactory::CreatePlayerCar(carId, params, policeLook);
    if (!playerCar)
        return nullptr;
    // Sent before the car is placed, here as for rivals, so a receiver cannot rely on the start
    // position yet.
    playerCar->object().Send(&ISpawned::OnSpawn);
    position.Apply(*playerCar->baseCar);
    return playerCar.get();
}

// For racers only: the object must carry a RacerCar. Traffic goes back to its pool by way of
// DespawnTrafficCarAt instead.
void CarsManager::DespawnAndDestroy(SceneObject& car)
{
    if (const RaceGameCtx* race = RaceGameCtx::instance; race && race->raceManager)
        race->raceManager->RemoveRacer(*car.Get<RacerCar>());  // the standings must not ask where it is
    car.Send(&ISpawned::OnDespawn);
    car.SetActive(false);                              // it exists until the frame ends, and its race may be gone before that
    Destroy(car);
}

void CarsManager::DespawnPlayerCar()
{
    if (playerCar)
        DespawnAndDestroy(playerCar->object());
    // The object lives on until the frame ends; without this line racerCarsCount would still count
    // it.
    playerCar = nullptr;
}

// Rivals

void CarsManager::SpawnRivalCars(StageMetaVask& stage, std::vector<StartPosition> positions, const GlobalParams::RivalsParams& params)
{
    if (positions.empty())
        return;
    // The furthest ahead comes first, so position 0 goes with rivalsData[0]. The vector is a copy,
    // and the caller's order stays as it was.
    std::ranges::stable_sort(positions, std::greater(), &StartPosition::distanceFromStart);
    // Only the filter and the shuffle stand between restoring and saving the stable random state.
    // A draw added between the two calls would become part of what is saved.
    CurrentLevelData::RestoreStableRandom();
    const std::vector<int> candidates = RandomShuffledCopy(RivalCarsSpawnFilter(stage).GetFilteredIds(params.allowCarBodyTypeRestrictions));
    CurrentLevelData::SaveStableRandom();
    if (candidates.empty())
        return;                                        // logged by the filter
    // Changes the stage whose rivalsData the loop hands to the cars, so it has to come first.
    ForceBehaviourModels(stage);

    const RaceType raceType = RaceContextData::lastRaceType;
    const int baseDelta = RatingUtility::CalcRatingDelta(stage, RaceGameCtx::playerCarId(), raceType);
    const float compensation = DifficultyCompensatorProxy::CompensateAICopyRatio(raceType, stage);
    int lastDelta = baseDelta;
    for (size_t i = 0; i < positions.size(); ++i)
    {
        // Positions beyond the stage's rivals stay empty. Because of the sorting, these are the
        // ones furthest back.
        if (i >= stage.rivalsData.size())
        {
            LogWarning(fmt::format("CarsManager->SpawnRivalCars: Index {} outside the range of the number of opponents {}! Stage ID: {}", i,
                                   stage.rivalsData.size(), stage.id()));
            continue;
        }
        const RivalData& rival = stage.rivalsData[i];
        const int variation = RandomInt(params.ratingDeltaVariationMin, params.ratingDeltaVariationMax);
        // Where rivals drop out in turn, each variation is added to the result before it;
        // elsewhere each starts from the base. From 10 with variations 3 and 4 that makes 13 and
        // 17, as against 13 and 14.
        lastDelta = (Info(stage.stageType).rivalsDropOutInTurn ? lastDelta : baseDelta) + variation;
        const float copyRatio = compensation * RatingUtility::GetRivalsCopyRatioForRatingDelta(lastDelta) * stage.aiCopyRatio;
        const Color color = rival.carColors.empty() ? CurrentLevelData::LevelStableRandom(m_trafficData->rivalCarsColors)
                                                    : RandomItem(rival.carColors);
        // An entry of -1 means the same as an empty list: take one of the candidates. The modulo
        // goes round when they run out, so with three candidates the rival at i = 3 gets the first
        // again.
        const int chosen = rival.carIds.empty() ? -1 : RandomItem(rival.carIds);
        SpawnRivalCar(chosen != -1 ? chosen : candidates[i % candidates.size()], color, positions[i], rival,
                      std::clamp(copyRatio, params.minRivalCopyRatio, params.maxRivalCopyRatio), baseDelta);
    }
}

RivalCar* CarsManager::SpawnRivalCar(int carId, const Color& color, const StartPosition& position, const RivalData& data, float copyRatio,
                                     int ratingDelta)
{
    RivalCar* rival = CarFactory::CreateRivalCar(carId, color);
    if (!rival)
        return nullptr;
    rival->InitBehaviourModel(data.GetMeta(), ratingDelta);
    rival->SetCopyRatio(copyRatio);
    // Only a pointer. In SpawnRivalCars it leads into stage.rivalsData, so that vector must not
    // grow while the car exists.
    rival->rivalData = &data;
    // Listed before OnSpawn goes out, so a receiver that asks the manager already finds the car.
    rivals.push_back(*rival);
    rival->object().Send(&ISpawned::OnSpawn);
    position.Apply(*rival->baseCar);
    return rival;
}

void CarsManager::DespawnAllRivalCars()
{
    // DespawnAndDestroy leaves the list alone, so the loop is not disturbed and the list is
    // cleared afterwards.
    for (const Ref<RivalCar>& rival : std::views::reverse(rivals))
        if (rival)
            DespawnAndDestroy(rival->object());
    rivals.clear();
}

// Traffic

bool CarsManager::PreInit()
{
    // Needs the race's context with its stage in place. On success the autopilots' shared settings
    // are taken from the same data.
    m_trafficData = LoadTraffic(RaceGameCtx::instance->stageMeta->levelResourcePath);
    if (!m_trafficData)
        LogError("There is no race without content/Settings/TrafficData.json: it says which cars there are and in which colours");
    else
        CarAutoPilot::settings = *m_trafficData;
    return m_trafficData != nullptr;
}

// Kinds without a spawn chance get no car in advance.
void CarsManager::PreloadTraffic()
{
    for (const auto& [group, info] : m_trafficData->groups())
        for (const TrafficData::CarData& kind : info->cars)
            if (kind.spawnChance > 0)
                PoolOf(kind.prefab).Preload(1);
}

void CarsManager::SpawnTraffic(const StageMetaVask& stage)
{
    // False keeps the pools, so the cars of the last attempt are used again. The flags are reset
    // too, and a stage without traffic therefore ends here with an empty road.
    ClearTraffic(false);
    // Stands before the early return, so the attempt is seeded even when there is no traffic.
    CurrentLevelData::SeedAttempt();
    if (!UserSettings::isTrafficEnabled || !stage.spawnTraffic)
        return;
    const RaceGameCtx& context = *RaceGameCtx::instance;
    // The factor 3.6 turns metres per second into km/h: 50 becomes 180. The generator stays when
    // spawning stops, because DespawnFarTraffic still asks it for the spawn line.
    m_trafficGenerator = std::make_unique<NeoTrafficGenerator>(*this, *context.track, *m_trafficData, TrafficRace{
        .trafficSectors = GetModifiedTrafficSectors(stage, context.playerCarId()),
        .policeSpawnPoints = stage.policeSpawnPoints,
        .playerTopSpeedKPH = playerCar ? playerCar->baseCar->car->CalcTopSpeed() * 3.6f : 0,
        .rivalCarsCount = rivalCarsCount(),
        .scaleTraffic = GetTrafficDensity(stage.levelResourcePath) * (context.trackData ? context.trackData->scaleTraffic : 1),
        .isMultiplayer = RaceGameCtx::IsMultiplayer(),
    });
    m_trafficGenerator->GenerateTrafficOnStartup();
    m_spawnsTraffic = true;
}

void CarsManager::ClearTraffic(bool unloadCars)
{
    m_spawnsTraffic = m_onlyDespawnsTraffic = false;
    // Taken from the back, where removing a car moves no other.
    while (!trafficCars.empty())
        DespawnTrafficCarAt(trafficCars.size() - 1);
    if (!unloadCars)
        return;
    // The cars must be back before this: DespawnTrafficCarAt looks each one up in m_poolOf, and
    // at() throws when the entry is gone.
    for (auto& [kind, pool] : m_pools)
        pool.Clear(true);
    m_pools.clear();
    m_poolOf.clear();
}

void CarsManager::FixedUpdate(float step)
{
    constexpr float period = 0.25f;                    // seconds
    // The exchange empties the member first, so a car reported during the loop waits for the next
    // step and does not disturb the iteration. This runs before the flags are checked, so lost
    // cars go even when no traffic is being spawned.
    for (const Ref<BaseCar>& car : std::exchange(m_lostCars, {}))
        if (car)
            DespawnTrafficCar(*car);
    if (!m_spawnsTraffic && !m_onlyDespawnsTraffic)
        return;
    m_trafficTimer += step;
    // With steps of 0.02 s the thirteenth gets past the period, at 0.26; the excess is dropped
    // with the reset.
    if (m_trafficTimer <= period)
        return;
    m_trafficTimer = 0;
    // Goes before the generator's update, so the places it frees count in the same round.
    DespawnFarTraffic();
    if (m_spawnsTraffic)
        m_trafficGenerator->Update(GetPlayerDistance() + GlobalParams::instance().trafficSpawnParams.frontSpawnDistance);
}

void CarsManager::DespawnFarTraffic()
{
    const GlobalParams::TrafficSpawnParams& params = GlobalParams::instance().trafficSpawnParams;
    const float player = GetPlayerDistance();
    // Backwards, because a removal puts the last car into the gap, and that one has been looked at
    // already.
    for (size_t i = trafficCars.size(); i-- > 0;)
    {
        const PositionOnTrack& place = *trafficCars[i]->positionOnTrack;
        const float ahead = place.distanceFromStart - player;
        // With limits of 300 in front and 50 behind, cars at 301 and -51 are far, and those at 300
        // and -50 are not.
        const bool isFar = ahead > params.frontDespawnDistance || ahead < -params.backDespawnDistance;
        if (!place.valid || isFar || m_trafficGenerator->IsBeyondSpawnLine(place))
            DespawnTrafficCarAt(i);
    }
}

std::vector<const PositionOnTrack*> CarsManager::GetTrafficCars() const
{
    std::vector<const PositionOnTrack*> places;
    // Cars with a cop part are left out here, although they stand in trafficCars and count towards
    // its limits. The pointers are good only while their cars are.
    for (const Ref<BaseCar>& car : trafficCars)
        if (!car->cachedCopCar)
            places.push_back(car->positionOnTrack.get());
    return places;
}

bool CarsManager::TrySpawnTrafficCar(float trackDistance, int laneId, uint32_t carGroupMask)
{
    return AddTrafficCar(trackDistance, laneId, carGroupMask) != nullptr;
}

bool CarsManager::TrySpawnPoliceCar(float trackDistance, int laneId, CopBehaviourType behaviour)
{
    BaseCar* car = AddTrafficCar(trackDistance, laneId, TrafficData::PoliceCars);
    if (car && car->cachedCopCar)
        car->cachedCopCar->SetBehaviourType(behaviour);
    return car != nullptr;
}

BaseCar* CarsManager::AddTrafficCar(float trackDistance, int laneId, uint32_t carGroupMask)
{
    // A positive lane id means the player's direction. The limits are asked first, so a full road
    // costs no search of the track.
    if (carGroupMask == 0 || IsEnoughTraffic(laneId > 0, carGroupMask & TrafficData::PoliceCars))
        return nullptr;
    const TrackItem* item = BaseTrackExtensions::GetNearestTrackItem(*RaceGameCtx::instance->track, trackDistance);
    if (!item || !item->HasLane(laneId))
        return nullptr;
    const TrackLane& lane = item->GetLane(laneId);
    const std::optional<TrafficData::TrafficCar> kind = m_trafficData->GetRandomCar(carGroupMask);
    if (!kind)
        return nullptr;

    // The share of the item that lies before the place: for an item from 100 m, 50 m long, a
    // distance of 110 gives 0.2. Lanes with inverse movement are sampled at 0.8 instead, since
    // they run the other way.
    const float along = Clamp01((trackDistance - item->distanceFromStart) / item->length);
    TrackSpline::SampleCache cache;
    Vector3 direction;
    const Vector3 place = lane.spline->SamplePoint(lane.length() * (lane.isInverseMove ? 1 - along : along), cache, direction);
    // Must be of length 1, because it is multiplied by the speed below to give the velocity.
    direction = Normalize(direction);
    BaseCar* car = PoolOf(kind->car->prefab).Instantiate(place, LookRotation(direction));
    if (!car)
        return nullptr;
    constexpr int usualSpeed = 90;                     // km/h
    // A kind without a limit of its own drives at 90 km/h, which is 25 m/s before the multiplier.
    const float speed = CarUtils::KPH2MPS(float(kind->speedLimitKMH > 0 ? kind->speedLimitKMH : usualSpeed)) *
                        GlobalParams::instance().trafficSpawnParams.speedLimitMultiplier;
    if (kind->color)
        CarUtils::SetBodyColor(*car, *kind->color);
    trafficCars.push_back(*car);
    car->object().Send(&ISpawned::OnSpawn);
    car->SetSpawnPosition(place, LookRotation(direction), direction * speed);
    car->autoPilot->targetSpeedMPS = speed;
    // IsEnoughTraffic counts the car on a side of the road by this mark. A car from the pool may
    // have had another lane before, so it is set on each spawn.
    car->positionOnTrack->spawnLaneId = laneId;
    return car;
}

ItemPool<BaseCar>& CarsManager::PoolOf(const std::string& prefab)
{
    // An existing pool is returned as it is. The lambda holds its own copy of the path, since the
    // pool outlives the argument. A std::map never moves its elements, so the returned reference
    // and the pointers in m_poolOf stay good until m_pools is cleared.
    return m_pools.try_emplace(prefab, [this, prefab]
    {
        BaseCar* car = CarFactory::CreateTrafficCarFromPrefab(prefab);
        if (!car)
            return car;
        // Only noted here; FixedUpdate takes the car away, so it is not recycled in the middle of
        // its own event.
        car->autoPilot->NoPathEvent.Add([this](BaseCar& lost) { m_lostCars.push_back(lost); });
        m_poolOf[car] = &m_pools.at(prefab);
        return car;
    }).first->second;
}

void CarsManager::DespawnTrafficCar(const BaseCar& car)
{
    // A car that is no longer listed is passed over, so one reported twice does no harm.
    if (const auto found = std::ranges::find(trafficCars, &car, &Ref<BaseCar>::get); found != trafficCars.end())
        DespawnTrafficCarAt(size_t(found - trafficCars.begin()));
}

void CarsManager::DespawnTrafficCarAt(size_t index)
{
    // Copied before the slot is overwritten. The last car fills the gap, which is quick but
    // changes the order: removing index 1 from a, b, c, d leaves a, d, c.
    const Ref<BaseCar> car = trafficCars[index];
    trafficCars[index] = trafficCars.back();
    trafficCars.pop_back();
    if (!car)
        return;
    car->object().Send(&ISpawned::OnDespawn);
    m_poolOf.at(car.get())->Recycle(*car);
}

// The nearer a side of the road is to its limit, the fewer cars still come.
bool CarsManager::IsEnoughTraffic(bool forward, bool police) const
{
    constexpr int reserve = 5;
    const TrafficData& data = *m_trafficData;
    const float share = forward ? 1 - data.maxCarsForwardOppositeRatio : data.maxCarsForwardOppositeRatio;
    const auto isOnSide = [&](const Ref<BaseCar>& car) { return (car->positionOnTrack->spawnLaneId > 0) == forward; };
    // With 40 cars at most and a ratio of 0.4, the player's direction may hold 24 and the other
    // 16. At 20 cars forward 4 are left, fewer than the reserve, and nothing more comes.
    const int left = int(std::nearbyint(float(data.maxCarsInRace) * share)) - int(std::ranges::count_if(trafficCars, isOnSide));
    if (left < reserve)
        return true;
    // Police cars escape the chance but not the reserve above. For others, once few places are
    // left, a roll above spawnChanceValue refuses the car, so a higher value lets more through.
    return !police && left < data.leftCarsDownSpawnChance && Random::RangeInt(0, 100) > data.spawnChanceValue;
}
