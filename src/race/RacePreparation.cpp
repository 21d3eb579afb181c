#include "race/RacePreparation.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "data/records/CarRecords.h"
#include "data/records/StageRecords.h"
#include "engine/Resources.h"
#include "garage/Garage.h"
#include "race/CarsManager.h"
#include <set>

// Rivals are left out: chance picks them when the race is built.
static std::set<std::string> KindsOfCarsIn(const StageMetaVask& stage)
{
    std::set<std::string> names;
    const int ownCar = stage.GetPlayerCarID();
    if (const auto* player = BaseModel::GetById<PlayerCarMetaVask>(ownCar != -1 ? ownCar : CarSelection::GetRaceSelectedCarId()))
        names.insert(player->prefabName);
    if (const auto traffic = LoadResource<TrafficData>("Settings/TrafficData"))
        for (const auto& [group, info] : traffic->groups())
            for (const TrafficData::CarData& kind : info->cars)
                if (kind.spawnChance > 0)
                    names.insert(kind.prefab.substr(kind.prefab.rfind('/') + 1));
    return names;
}

std::vector<std::function<void()>> StepsBeforeRace(const StageMetaVask& stage)
{
    std::vector<std::function<void()>> steps, lastSteps;   // all skins are painted in the background before the first is fetched
    for (const std::string& name : KindsOfCarsIn(stage))
        if (const auto shape = CarResourceProvider::IsReady(name) ? nullptr : LoadCarShape(name))
        {
            steps.push_back([name, shape] { CarResourceProvider::Prepare(name, *shape); });
            lastSteps.push_back([name, shape] { CarResourceProvider::Get(name, *shape); });
        }
    steps.insert(steps.end(), lastSteps.begin(), lastSteps.end());
    return steps;
}
