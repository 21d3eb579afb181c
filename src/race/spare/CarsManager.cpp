#include "race/CarsManager.h"
#include "data/tuning/GlobalParams.h"
#include "driving/Driving.h"
#include <ranges>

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
