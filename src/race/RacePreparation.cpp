/*
 * Gathers the names of the cars a stage is likely to show, drops those that are ready, and has
 * skins made for the rest. PrepareRace does this as a task spread over frames, with the track
 * loaded between starting the paint jobs and fetching their results. StepsBeforeRace offers the
 * same work as a list of plain functions for the caller to run in order. Both begin with
 * FindNewCars, so whatever one has finished the other skips.
 */
#include "race/RacePreparation.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "data/records/CarRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "foundation/Shuffle.h"
#include "race/CarsManager.h"
#include "race/CurrentLevelData.h"
#include "race/RivalSelection.h"
#include "race/modes/FreeRideRace.h"
#include "track/traffic/LocalTraffic.h"
#include <set>

// As CarsManager::SpawnRivalCars will choose them, for rivals without cars of their own.
static std::vector<int> ForeseeRivals(const StageMetaVask& stage)
{
    std::vector<int> cars;
    CurrentLevelData::Foresee(stage, [&]
    {
        // The result leaves through a captured local, so this relies on the callback having run by
        // the time Foresee returns.
        cars = RandomShuffledCopy(RivalCarsSpawnFilter(stage).GetFilteredIds(GlobalParams::instance().rivalsParams.allowCarBodyTypeRestrictions));
    });
    return cars;
}

// Rivals with several cars of their own are left out: chance picks one when the race is built. In a free ride rivals come while
// the player drives.
static std::set<std::string> KindsOfCarsIn(const StageMetaVask& stage, int playersCarId)
{
    std::set<std::string> names;
    const int ownCar = stage.GetPlayerCarID();
    // A car set by the stage wins over the player's own; -1 means the stage sets none.
    const auto* player = BaseModel::GetById<PlayerCarMetaVask>(ownCar != -1 ? ownCar : playersCarId);
    if (player)
        names.insert(player->prefabName);
    if (player && stage.stageType == StageType::FreeRide)
        for (const UnifiedDifficulty duel : {UnifiedDifficulty::Easy, UnifiedDifficulty::Normal, UnifiedDifficulty::Hard})
            for (const RivalCarMetaVask* rival : CarUtils::GetRivalCarMetaVasks({GetRivalClassForDuel(player->carClass, duel)}))
                names.insert(rival->prefabName);
    const std::vector<int> foreseen = ForeseeRivals(stage);
    for (size_t i = 0; i < stage.rivalsData.size(); ++i)
    {
        const std::vector<int>& own = stage.rivalsData[i].carIds;
        // A single car of its own is certain. Without one, the foreseen list is dealt round by the
        // rival's index: with {7, 3}, rivals 0, 1 and 2 get 7, 3 and 7. The index counts all
        // rivals, also those with own cars. Otherwise the id is -1.
        const int id = own.size() == 1 ? own.front() : own.empty() && !foreseen.empty() ? foreseen[i % foreseen.size()] : -1;
        if (const auto* rival = BaseModel::GetById<RivalCarMetaVask>(id))
            names.insert(rival->prefabName);
    }
    // Only the part of the prefab path after the last slash is the name. Without a slash, rfind
    // gives npos, and npos + 1 wraps to 0, so the whole string is kept.
    if (const auto traffic = LoadTraffic(stage.levelResourcePath))
        for (const auto& [group, info] : traffic->groups())
            for (const TrafficData::CarData& kind : info->cars)
                if (kind.spawnChance > 0)
                    names.insert(kind.prefab.substr(kind.prefab.rfind('/') + 1));
    return names;
}

namespace
{
struct NewCar
{
    std::string name;
    std::shared_ptr<const CarShape> shape;
};
}

static std::vector<NewCar> FindNewCars(const StageMetaVask& stage, int playersCarId)
{
    std::vector<NewCar> cars;
    const std::set<std::string> kinds = KindsOfCarsIn(stage, playersCarId);
    CarResourceProvider::MakeRoom(kinds);                  // the garage may have shown them all
    for (const std::string& name : kinds)
        if (const auto shape = CarResourceProvider::IsReady(name) ? nullptr : LoadCarShape(name))
            cars.push_back({name, shape});
    return cars;
}

// The stage is taken by value because the coroutine still reads it many frames after the caller
// has gone on.
Task PrepareRace(TaskOwner&, StageMetaVask stage, int playersCarId)
{
    co_await NextFrame();
    const std::vector<NewCar> cars = FindNewCars(stage, playersCarId);
    std::vector<AnyJob> paintings;
    for (const NewCar& car : cars)
    {
        co_await NextFrame();
        paintings.push_back(CarResourceProvider::Prepare(car.name, *car.shape));
    }
    co_await NextFrame();
    TrackData::Load(stage.levelResourcePath);              // its season stays loaded until a scene has come
    for (size_t i = 0; i < cars.size(); ++i)
    {
        // At least one frame passes before each Get, even when its job is done. An empty job is
        // not waited for. Jobs and cars share their index, so every car must push exactly one job.
        do
            co_await NextFrame();
        while (paintings[i] && !paintings[i].IsDone());
        CarResourceProvider::Get(cars[i].name, *cars[i].shape);
    }
}

std::vector<std::function<void()>> StepsBeforeRace(const StageMetaVask& stage, int playersCarId)
{
    std::vector<std::function<void()>> steps, lastSteps;   // all skins are painted in the background before the first is fetched
    for (const NewCar& car : FindNewCars(stage, playersCarId))
    {
        // Each step captures its own NewCar, whose shared pointer keeps the shape alive after the
        // vector from FindNewCars is gone.
        steps.push_back([car] { CarResourceProvider::Prepare(car.name, *car.shape); });
        lastSteps.push_back([car] { CarResourceProvider::Get(car.name, *car.shape); });
    }
    steps.insert(steps.end(), lastSteps.begin(), lastSteps.end());
    return steps;
}
