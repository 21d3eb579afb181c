/*
 * Answers for the main game what UpgradeService asks of a game space. Cars and their parts live in
 * the PlayerCarsSaveData record, while prices and skip values come from the data tables and
 * GlobalParams. Two methods lead back to UpgradeService: one to shorten a wait after an ad, one
 * for the timer factor.
 */
#include "economy/upgrades/UpgradeServiceMain.h"
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/SkipInfoProvider.h"
#include "economy/upgrades/UpgradeService.h"
#include "persistence/Persistence.h"
#include "services/AdsManager.h"

void UpgradeServiceMain::Init()
{
    Record<PlayerCarsSaveData>().InitCars();
}

std::span<const UpgradeName> UpgradeServiceMain::currentlyAvailableUpgrades() const
{
    return availableUpgradeNames;
}

int UpgradeServiceMain::CalculateSkipCost(float seconds) const
{
    return SkipFunction::CalculateSkipCost(seconds, GlobalParams::instance().ads.skipFunctionTable);
}

// No id, or an id without a car, gives 1, which leaves the base price as it is.
float UpgradeServiceMain::GetCarUpgradeCostMultiplier(std::optional<int> carId) const
{
    const PlayerCarMetaVask* car = carId ? BaseModel::GetById<PlayerCarMetaVask>(*carId) : nullptr;
    return car ? car->upgradePriceMultiplier : 1;
}

void UpgradeServiceMain::SkipTimeForUpgradeWithAd(int carId, UpgradeName kind, int level)
{
    AdsManager::ShowRewardedVideoAd([carId, kind](CustomShowAdResult result)
    {
        // The result arrives later, when the part may already be done. SkipTimeForUpgradeInProcess
        // looks the step up again and does nothing if it is gone.
        if (result == CustomShowAdResult::Shown)
            Service<UpgradeService>().SkipTimeForUpgradeInProcess(carId, kind, GlobalParams::instance().ads.upgradeSkipTimeSec);
    }, true);
}

// A factor of 0.75 turns 90 seconds into 67.5 and so into 68. A result of 0 means delivery without
// a mechanic.
int UpgradeServiceMain::GetActualSetupTime(int seconds) const
{
    return int(std::nearbyint(UpgradeService::currentTimerFactor() * float(seconds)));
}

bool UpgradeServiceMain::IsCarPurchased(int carId) const
{
    return Record<PlayerCarsSaveData>().IsCarPurchased(carId);
}

PlayerCarPrefs& UpgradeServiceMain::GetCarPrefs(int carId)
{
    return *Record<PlayerCarsSaveData>().GetCarPrefs(carId, true);
}

// The id is not needed, since all cars are saved in one record.
void UpgradeServiceMain::SaveCarPrefs(int)
{
    Record<PlayerCarsSaveData>().Save();
}

void UpgradeServiceMain::ForEachPurchasedCars(const std::function<void(const PlayerCarMetaVask&)>& handler) const
{
    Record<PlayerCarsSaveData>().ForEachPurchasedAndDeliveredCar(handler);
}
