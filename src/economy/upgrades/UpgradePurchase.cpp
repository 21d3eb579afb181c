/*
 * Sells a car the next part of a kind. One function returns the first reason to refuse, so the
 * order of its checks decides what the player is told. The other asks it again, starts the work
 * and takes the coins last, so a refusal by SetUpgradeInProcess costs nothing.
 */
#include "economy/upgrades/UpgradePurchase.h"
#include "core/Service.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"

UpgradeRefusal CheckBuyUpgrade(int carId, UpgradeName kind)
{
    UpgradeService& upgrades = Service<UpgradeService>();
    if (!upgrades.current().IsCarPurchased(carId))
        return UpgradeRefusal::CarNotOwned;
    // With level 5 installed the next would be 6, which is above the maximum and ends as
    // NoSuchPart.
    const int level = upgrades.GetInstalledUpgradeLevel(carId, kind) + 1;
    const IUpgrade* part = level <= UpgradeService::MAX_UPGRADE_LEVEL ? UpgradeService::GetUpgradeByLevel(kind, level) : nullptr;
    if (!part)
        return UpgradeRefusal::NoSuchPart;
    if (upgrades.HasUpgradeInProcess(carId, kind) || upgrades.IsUpgradeState(carId, kind, level, CarUpgradeState::Processed))
        return UpgradeRefusal::AlreadyUnderWay;
    if (GameSpace::IsCurrent(GameSpaceType::Main) && !upgrades.HasFreeMechanics())
        return UpgradeRefusal::NoFreeMechanic;
    if (MoneyManager::current().totalSoft() < upgrades.GetUpgradeCost(part, carId))
        return UpgradeRefusal::NotEnoughCoins;
    return UpgradeRefusal::None;
}

UpgradeRefusal BuyUpgrade(int carId, UpgradeName kind)
{
    if (const UpgradeRefusal refusal = CheckBuyUpgrade(carId, kind); refusal != UpgradeRefusal::None)
        return refusal;
    UpgradeService& upgrades = Service<UpgradeService>();
    const int level = upgrades.GetInstalledUpgradeLevel(carId, kind) + 1;
    const IUpgrade* part = UpgradeService::GetUpgradeByLevel(kind, level);
    if (!upgrades.SetUpgradeInProcess(carId, kind, level, float(part->upgradeMeta()->actualSetupTime())))
        return UpgradeRefusal::NoFreeMechanic;
    // The price depends on the part and the car, not on the step's state, so it is still the one
    // that was checked.
    MoneyManager::current().SubSoft(upgrades.GetUpgradeCost(part, carId));
    return UpgradeRefusal::None;
}
