#include "garage/Garage.h"
#include "core/Service.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "persistence/Persistence.h"

void CarSelection::ResetCurrentCarUpgrades()
{
    if (!currentCarId)
        return;
    PlayerCarsSaveData& cars = Service<SaveDataProxy>().Get<PlayerCarsSaveData>();
    cars.GetOrCreateCarPrefs(*currentCarId, true)->UninstallAllUpgrades(false);
    cars.Save();
    ApplyCarUpgrades();
}
