/*
 * Answers whether a car is owned and takes the upgrades off the current one.
 */
#include "garage/Garage.h"
#include "core/Service.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "persistence/Persistence.h"

bool CarSelection::IsCarPurchased(int carId)
{
    return CarServiceManager::IsCarOwned(carId);
}

void CarSelection::ResetCurrentCarUpgrades()
{
    if (!currentCarId)
        return;
    // The cleared record is saved before ApplyCarUpgrades runs.
    PlayerCarsSaveData& cars = Record<PlayerCarsSaveData>();
    cars.GetOrCreateCarPrefs(*currentCarId, true)->UninstallAllUpgrades(false);
    cars.Save();
    ApplyCarUpgrades();
}
