#include "garage/Garage.h"
#include "core/Service.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "persistence/Persistence.h"

void CarSelection::ResetCurrentCarUpgrades()
{
    if (!currentCarId)
        return;
    PlayerCarsSaveData& cars = Record<PlayerCarsSaveData>();
    cars.GetOrCreateCarPrefs(*currentCarId, true)->UninstallAllUpgrades(false);
    cars.Save();
    ApplyCarUpgrades();
}
