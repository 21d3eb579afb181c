// What a part costs in coins, how long it takes, and what it costs in gold not to wait.
#include "core/GameSpace.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "store/Store.h"

// Scales a part's base cost by the car's multiplier and rounds it up to a multiple of
// CEILING_VALUE. A cost of 250 at 1.5 gives 375, and (375 + 49) / 50 * 50 makes it 400; 400 stays
// 400 and 0 stays 0.
static int PriceOfPart(float multiplier, int cost)
{
    constexpr int step = UpgradeService::CEILING_VALUE;
    // The clamp has to come before the cast, because turning a float outside the range of int into
    // an int is undefined. The bound of 2e9 also leaves room for the 49 that is added below.
    const int price = int(std::clamp(multiplier * float(cost), 0.0f, 2e9f));      // both come from tables that can be downloaded
    return (price + step - 1) / step * step;
}

const IUpgrade* UpgradeService::GetUpgradeByLevel(UpgradeName kind, int level)
{
    return UpgradeData().GetByLevel(kind, level);
}

std::vector<const IUpgrade*> UpgradeService::GetAllUpgradesFromDB(UpgradeName kind)
{
    return UpgradeData().Get(kind);
}

int UpgradeService::GetUpgradeCost(const IUpgrade* row, int carId)
{
    return GetUpgradeCost(GameSpace::current, row, carId);
}

// A null row costs 0, so a level that is not in the table can be passed straight through.
int UpgradeService::GetUpgradeCost(GameSpaceType space, const IUpgrade* row, int carId)
{
    return row ? PriceOfPart(Get(space).GetCarUpgradeCostMultiplier(carId), Get(space).GetUpgradeCost(row)) : 0;
}

int UpgradeService::GetAllUpgradesCost(int carId)
{
    int64_t sum = 0;
    // IsUpgradeInstalled holds for each level up to the installed one. With level 2 installed and
    // level 3 in process, rows 1, 2 and 3 all count.
    for (const UpgradeName kind : currentlyAvailableUpgrades())
        for (const IUpgrade* row : GetAllUpgradesFromDB(kind))
            if (row && (IsUpgradeInstalled(carId, kind, row->upgradeLevel()) || IsUpgradeState(carId, kind, row->upgradeLevel(), CarUpgradeState::InProcess)))
                sum += PriceOfPart(current().GetCarUpgradeCostMultiplier(carId), row->creditsCost());
    // Each price can reach 2e9, so the sum is kept in 64 bits and capped only here.
    return int(std::min<int64_t>(sum, INT32_MAX));
}

// A part under way is charged for the time that is left, and its step is found by kind alone. The
// level matters only when nothing of that kind has a timer.
int UpgradeService::GetSkipCost(int carId, UpgradeName kind, int level)
{
    float seconds = GetSetupTimer(carId, kind);
    if (const IUpgrade* row = GetUpgradeByLevel(kind, level); row && seconds < 0)  // not bought yet: the whole wait
        seconds = float(GetActualSetupTime(row->upgradeMeta()->setupTime));
    return CalculateSkipCost(seconds);
}

void UpgradeService::SkipTimeForUpgradeWithAD(int carId, UpgradeName kind, int level)
{
    if (HasUpgradeInProcess(carId, kind))
        current().SkipTimeForUpgradeWithAd(carId, kind, level);
}

int UpgradeMetaVask::actualSetupTime() const
{
    return Service<UpgradeService>().GetActualSetupTime(setupTime);
}

// A subscriber's parts come as fast as ever when he is given a VIP level.
static float GetUpgradeDeliveryTimeDurationFactor(const VIPLevelsMetaVask* vip)
{
    // The boost is a percentage taken off the wait: 30 gives 0.7. The clamp keeps a boost above
    // 100 from making the wait negative, and one below 0 from making it longer.
    const float ofVIP = vip ? std::clamp(float(100 - vip->upgradeDeliveryBoost) / 100, 0.0f, 1.0f) : 1;
    // The shorter of the two waits wins; they are not multiplied. A boost of 30 with a
    // subscription multiplier of 2 gives min(0.7, 0.5) = 0.5. The inner max rules out a division
    // by zero.
    return std::min(ofVIP, 1 / float(std::max(SubscriptionManager::advantages().upgradesTimeMultiplier, 1)));
}

float UpgradeService::currentTimerFactor()
{
    return GetUpgradeDeliveryTimeDurationFactor(BaseModel::GetById<VIPLevelsMetaVask>(VIPService::currentVIPLevel()));
}

// The whole wait is scaled, so what has passed of it stays passed.
static void CorrectTimer(const std::string& timerName, float newTimeFactor, float prevTimeFactor)
{
    // The ratio turns a wait set under the old factor into one under the new: from 0.8 to 0.6 it
    // is 0.75. An old factor of 0 cannot be divided by.
    if (newTimeFactor != prevTimeFactor && prevTimeFactor > 0)
        Service<TimeTracker>().SpeedupTimer(timerName, newTimeFactor / prevTimeFactor);
}

void UpgradeService::OnVIPChanged(const VIPLevelsMetaVask* newLevel, const VIPLevelsMetaVask* oldLevel)
{
    if (newLevel == oldLevel)
        return;
    const float newFactor = GetUpgradeDeliveryTimeDurationFactor(newLevel), oldFactor = GetUpgradeDeliveryTimeDurationFactor(oldLevel);
    // This walks the cars of main and not those of the current space, because the timers belong to
    // the main game. Only timers change here; a step that falls due by it is delivered by the next
    // UpdateOwnedCars.
    main.ForEachPurchasedCars([&](const PlayerCarMetaVask& car)
    {
        for (const auto& [kind, step] : main.GetCarPrefs(car.id()).upgrades.upgradesDictionary)
            if (step.upgradeState == CarUpgradeState::InProcess)
                CorrectTimer(MakeTimerName(car.id(), kind, step.upgradeLevel), newFactor, oldFactor);
    });
    TryFreeMechanics();
}
