/*
 * Sets up a player with money, fuel, drawings and tuned parts, and brings a chosen car onto the
 * garage's floor for the screen samples. The player has to be ready before the garage opens, since
 * its panels read his data when they are activated.
 */
#include "garage/screens/GarageSamples.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"

void MakeSamplePlayer(int drawings)
{
    Service<PlayerManager>().AddExperience(PlayerManager::GetRequiredExperienceForLevel(9).value_or(0) + 240);
    // The experience above may have raised the level, and its notices would otherwise wait to
    // appear over the sample.
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_LevelUp));
    MoneyManager::main().SetSoft(48'250);
    MoneyManager::main().SetHard(125);
    Service<FuelService>().ChangeFuel(-3);
    Service<Inventory>().Add(InventoryUtils::Create(InventoryIDs::GetCarDrawingStringId(SampleCars::FOR_DRAWINGS), drawings));
    CarServiceManager::TrySetCarPurchased(SampleCars::OWNED, true);
    for (const UpgradeName kind : {UpgradeName::Turbo, UpgradeName::Ecu, UpgradeName::Wheels})
        Service<UpgradeService>().FastInstallUpgradeForCar(SampleCars::OWNED, kind, 2);
}

Task VisitSampleGarage(ScreenSample& sample, int carId, int drawings)
{
    MakeSamplePlayer(drawings);
    WorldMapRootState::OpenGarageCarViewSubState(carId);
    // Opening the view does not yet put a car on the floor, so this waits frame by frame until one
    // is visible.
    while (!CarSelection::Get().visibleCar)
        co_await NextFrame();
}
