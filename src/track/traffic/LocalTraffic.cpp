/*
 * Fits the common traffic to a level. PlacesOf picks the entries whose place matches the level's
 * path; LoadTraffic applies them in list order to a copy of the common data, and GetTrafficDensity
 * multiplies their densities. Without a list both fall back to the common values.
 */
#include "track/traffic/LocalTraffic.h"
#include "engine/Resources.h"

DESCRIBE(LocalTraffic, FIELD(place), FIELD(density), FIELD(chances), FIELD(smallCars), FIELD(fastCars), FIELD(lightTrucks),
         FIELD(heavyTrucks), FIELD(repainted));
DESCRIBE(LocalTrafficList, FIELD(places));

static std::vector<LocalTraffic> PlacesOf(std::string_view levelResourcePath)
{
    const auto list = LoadResource<LocalTrafficList>("Settings/LocalTraffic");
    std::vector<LocalTraffic> places = list ? list->places : std::vector<LocalTraffic>();
    // A place is a prefix of the path: "Alps" would match "Levels/Alps/1" and "Levels/AlpsNorth"
    // alike, so several entries can apply to one level.
    std::erase_if(places, [&](const LocalTraffic& here) { return !levelResourcePath.starts_with("Levels/" + here.place); });
    return places;
}

std::shared_ptr<const TrafficData> LoadTraffic(std::string_view levelResourcePath)
{
    const auto everywhere = LoadResource<TrafficData>("Settings/TrafficData");
    if (!everywhere)
        return nullptr;
    // The loaded resource is shared, so the changes go into a copy and do not reach the next
    // level.
    auto all = std::make_shared<TrafficData>(*everywhere);
    for (const LocalTraffic& here : PlacesOf(levelResourcePath))
    {
        for (TrafficData::CarGroupInfo* group : {&all->smallCars, &all->fastCars, &all->lightTrucks, &all->heavyTrucks, &all->policeCars})
            for (TrafficData::CarData& car : group->cars)
            {
                // The chance is looked up before repainting, while the car still has the prefab
                // name that `chances` is keyed by.
                if (const auto chance = here.chances.find(car.prefab); chance != here.chances.end())
                    car.spawnChance = chance->second;
                if (const auto repainted = here.repainted.find(car.prefab); repainted != here.repainted.end())
                    car.prefab = repainted->second;
            }
        // Added after the loop above, so a place's own cars escape its chances and repaints,
        // though a later matching place still changes them. Police cars get no additions.
        for (const auto& [group, cars] : {std::pair(&all->smallCars, &here.smallCars), {&all->fastCars, &here.fastCars},
                                          {&all->lightTrucks, &here.lightTrucks}, {&all->heavyTrucks, &here.heavyTrucks}})
            group->cars.insert(group->cars.end(), cars->begin(), cars->end());
    }
    return all;
}

float GetTrafficDensity(std::string_view levelResourcePath)
{
    float density = 1;
    // Densities of 0.5 and 1.5 together give 0.75; with no match it stays 1.
    for (const LocalTraffic& here : PlacesOf(levelResourcePath))
        density *= here.density;
    return density;
}
