#include "track/traffic/LocalTraffic.h"
#include "engine/Resources.h"

DESCRIBE(LocalTraffic, FIELD(place), FIELD(smallCars), FIELD(fastCars), FIELD(lightTrucks), FIELD(heavyTrucks), FIELD(repainted));
DESCRIBE(LocalTrafficList, FIELD(places));

std::shared_ptr<const TrafficData> LoadTraffic(std::string_view levelResourcePath)
{
    const auto everywhere = LoadResource<TrafficData>("Settings/TrafficData");
    const auto local = LoadResource<LocalTrafficList>("Settings/LocalTraffic");
    if (!everywhere || !local)
        return everywhere;
    auto all = std::make_shared<TrafficData>(*everywhere);
    for (const LocalTraffic& here : local->places)
    {
        if (!levelResourcePath.starts_with("Levels/" + here.place))
            continue;
        for (TrafficData::CarGroupInfo* group : {&all->smallCars, &all->fastCars, &all->lightTrucks, &all->heavyTrucks, &all->policeCars})
            for (TrafficData::CarData& car : group->cars)
                if (const auto repainted = here.repainted.find(car.prefab); repainted != here.repainted.end())
                    car.prefab = repainted->second;
        for (const auto& [group, cars] : {std::pair(&all->smallCars, &here.smallCars), {&all->fastCars, &here.fastCars},
                                          {&all->lightTrucks, &here.lightTrucks}, {&all->heavyTrucks, &here.heavyTrucks}})
            group->cars.insert(group->cars.end(), cars->begin(), cars->end());
    }
    return all;
}
