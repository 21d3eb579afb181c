#include "race/RacePreparation.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "data/records/CarRecords.h"
#include "data/records/StageRecords.h"
#include "driving/CarUtils.h"
#include "race/CarsManager.h"
#include "race/modes/FreeRideRace.h"
#include "track/traffic/LocalTraffic.h"
#include <set>

// Most rivals are left out: chance picks them when the race is built. Those of the story have cars of their own, and in a free ride
// rivals come while the player drives.
static std::set<std::string> KindsOfCarsIn(const StageMetaVask& stage, int playersCarId)
{
    std::set<std::string> names;
    const int ownCar = stage.GetPlayerCarID();
    const auto* player = BaseModel::GetById<PlayerCarMetaVask>(ownCar != -1 ? ownCar : playersCarId);
    if (player)
        names.insert(player->prefabName);
    if (player && stage.stageType == StageType::FreeRide)
        for (const UnifiedDifficulty duel : {UnifiedDifficulty::Easy, UnifiedDifficulty::Normal, UnifiedDifficulty::Hard})
            for (const RivalCarMetaVask* rival : CarUtils::GetRivalCarMetaVasks({GetRivalClassForDuel(player->carClass, duel)}))
                names.insert(rival->prefabName);
    for (const RivalData& rival : stage.rivalsData)
        if (const auto* own = rival.carIds.size() == 1 ? BaseModel::GetById<RivalCarMetaVask>(rival.carIds.front()) : nullptr)
            names.insert(own->prefabName);
    if (const auto traffic = LoadTraffic(stage.levelResourcePath))
        for (const auto& [group, info] : traffic->groups())
            for (const TrafficData::CarData& kind : info->cars)
                if (kind.spawnChance > 0)
                    names.insert(kind.prefab.substr(kind.prefab.rfind('/') + 1));
    return names;
}

std::vector<std::function<void()>> StepsBeforeRace(const StageMetaVask& stage, int playersCarId)
{
    std::vector<std::function<void()>> steps, lastSteps;   // all skins are painted in the background before the first is fetched
    const std::set<std::string> kinds = KindsOfCarsIn(stage, playersCarId);
    CarResourceProvider::MakeRoom(kinds);                  // the garage may have shown them all
    for (const std::string& name : kinds)
        if (const auto shape = CarResourceProvider::IsReady(name) ? nullptr : LoadCarShape(name))
        {
            steps.push_back([name, shape] { CarResourceProvider::Prepare(name, *shape); });
            lastSteps.push_back([name, shape] { CarResourceProvider::Get(name, *shape); });
        }
    steps.insert(steps.end(), lastSteps.begin(), lastSteps.end());
    return steps;
}
