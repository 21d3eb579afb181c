/*
 * Builds a repeatable player state for the upgrade screens' samples. TuneStarter makes the starter
 * car owned and gives it a spread of levels; StartFitting then puts the next level of one kind
 * into fitting. Call them in that order, because StartFitting counts on from the installed level.
 */
#pragma once
// A lifelike profile for the samples of the upgrade screens.
#include "core/Service.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/ScreenSample.h"

struct UpgradeSamples
{
    static int TuneStarter()                           // its id
    {
        constexpr int carId = CarSelectionSaveData::STARTER_CAR_ID, levels[] = {2, 3, 1, 4, 2, 5, 0, 3, 1, 0, 2};
        CarServiceManager::TrySetCarPurchased(carId, true);
        // Levels pair with availableUpgradeNames by position, so reordering either list changes
        // which kind gets which level.
        for (size_t i = 0; i < std::size(levels); ++i)
            Service<UpgradeService>().InstallUpgrade(carId, availableUpgradeNames[i], levels[i]);
        return carId;
    }

    static void StartFitting(int carId, UpgradeName kind, float seconds)
    {
        UpgradeService& upgrades = Service<UpgradeService>();
        upgrades.SetUpgradeInProcess(carId, kind, upgrades.GetInstalledUpgradeLevel(carId, kind) + 1, seconds);
    }
};
