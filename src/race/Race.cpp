#include "race/Race.h"
#include "driving/Driving.h"

RacerCar* CarsManager::GetRacerCar(int index) const
{
    if (playerCar && index-- == 0)
        return playerCar->racerCar.get();
    return index >= 0 && index < rivalCarsCount() && rivals[size_t(index)] ? rivals[size_t(index)]->racerCar.get() : nullptr;
}

BaseCar* CarsManager::GetBaseCar(int index) const
{
    if (index < racerCarsCount())
    {
        const RacerCar* racer = GetRacerCar(index);
        return racer ? racer->baseCar.get() : nullptr;
    }
    return index < allCarsCount() ? trafficCars[size_t(index - racerCarsCount())].get() : nullptr;
}

BaseCar* CarsManager::FindCarByUID(int uid) const
{
    for (int i = 0; i < allCarsCount(); ++i)
        if (BaseCar* car = GetBaseCar(i); car && car->aiAgent->uid == uid)
            return car;
    return nullptr;
}

PlayerCar* RaceGameCtx::SafeGetPlayerCar()
{
    return instance && instance->carsManager ? instance->carsManager->playerCar.get() : nullptr;
}

bool RaceGameCtx::IsPlayerCar(const RacerCar& racer)
{
    const PlayerCar* player = SafeGetPlayerCar();
    return player && player->racerCar == &racer;
}

const RacerInfo* RaceGameCtx::GetRaceInfo(const RacerCar& racer)
{
    if (!instance)
        return nullptr;
    const auto found = instance->racers.find(&racer);
    return found == instance->racers.end() ? nullptr : &found->second;
}

void RaceGameCtx::EndRaceForOneCar(RacerCar& racer)
{
    if (!instance)
        return;
    instance->racers[&racer].finished = true;
    CarUtils::SetControlForFinish(*racer.baseCar);
}
