/*
 * Gives a car or an upgrade at once through the economy's services, for a price or for free; a car
 * is then also remembered as the last selected one.
 */
#include "devtools/Cheats.h"
#include "core/Service.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarTrade.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "garage/Garage.h"

void BuyAndDeliverCarCheatCommand::Execute(int carId, bool forFree)
{
    if (forFree)
        CarDelivery::Get().FastDeliveryCar(carId);
    else
        CarTrade::BuyAndDeliver(carId);
    TrySetCarAsCurrent(carId);
}

void BuyAndDeliverCarCheatCommand::TrySetCarAsCurrent(int carId)
{
    CarSelection::TryRememberLastSelectedCar(carId);
}

void InstallUpgradeCheatCommand::Execute(int carId, UpgradeName upgradeType, int level, bool forFree)
{
    UpgradeService& upgrades = Service<UpgradeService>();
    // Levels count from 1. at throws for a bad one before anything is installed or paid.
    const IUpgrade* row = UpgradeService::GetAllUpgradesFromDB(upgradeType).at(size_t(level - 1));
    upgrades.FastInstallUpgradeForCar(carId, upgradeType, level);
    if (forFree)
        return;
    // Hard for the skipped setup time, soft for the upgrade itself.
    MoneyManager::main().SubHard(upgrades.CalculateSkipCost(float(row->upgradeMeta()->actualSetupTime())));
    MoneyManager::main().SubSoft(upgrades.GetUpgradeCost(row, carId));
}
