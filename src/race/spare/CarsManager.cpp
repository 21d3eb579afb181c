/*
 * Looks up cars among the player, rivals and traffic, gives the stretch of road to fill with
 * traffic at the start, and removes single rivals.
 */
#include "race/CarsManager.h"
#include "data/tuning/GlobalParams.h"
#include "driving/Driving.h"
#include <ranges>

// The player is tested first, then rivals and traffic from the newest entry back; empty references
// are skipped.
BaseCar* CarsManager::FindCar(const std::function<bool(const BaseCar&)>& match) const
{
    if (playerCar && match(*playerCar->baseCar))
        return playerCar->baseCar.get();
    for (const Ref<RivalCar>& rival : std::views::reverse(rivals))
        if (rival && match(*rival->baseCar))
            return rival->baseCar.get();
    for (const Ref<BaseCar>& car : std::views::reverse(trafficCars))
        if (car && match(*car))
            return car.get();
    return nullptr;
}

BaseCar* CarsManager::FindCarByUID(int uid) const
{
    return FindCar([uid](const BaseCar& car) { return car.aiAgent->uid == uid; });
}

RangeF CarsManager::GetPrewarmDistances() const
{
    const GlobalParams::TrafficSpawnParams& params = GlobalParams::instance().trafficSpawnParams;
    return {GetPlayerDistance() + params.startupSpawnMinRadius, GetPlayerDistance() + params.frontSpawnDistance};
}

void CarsManager::DespawnRivalCar(const RivalCar& rival)
{
    const auto found = std::ranges::find(rivals, &rival, &Ref<RivalCar>::get);
    if (found == rivals.end())
        return;
    // Taken before the last rival overwrites this slot, or the wrong car would be destroyed. The
    // order of the rivals changes by this.
    SceneObject& car = (*found)->object();
    *found = rivals.back();
    rivals.pop_back();
    DespawnAndDestroy(car);
}
