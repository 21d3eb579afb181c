/*
 * Answers questions about the player's money, cars, parts and boosters by passing them to the
 * services that hold the data. Nothing is stored here. Player level and custom paint have default
 * answers for when their service is not registered. RestoreCar is the one that writes, and it
 * works on the profile it is given, not on the one in the injector.
 */
#include "economy/Economy.h"
#include "core/Service.h"
#include "data/records/RewardRecords.h"
#include "economy/boosters/BoostersManager.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "persistence/Persistence.h"

bool PlayerCarMetaVask::IsPurchased() const
{
    return CarServiceManager::IsCarOwned(id());
}

bool PlayerCarMetaVask::IsRetired() const
{
    // A car is retired when it asks for a level above the highest that a player can reach.
    return level > PlayerManager::GetMaxPlayerLevel();
}

bool PlayerCarMetaVask::IsHis() const
{
    // A retired car also counts as his once he has all its drawings. Without the test for more
    // than zero, a retired car that has no drawings would pass with 0 >= 0.
    return IsPurchased() || (IsRetired() && drawingsCount > 0 && CarDrawingsAndPartsUtils::GetDrawingsCount(id()) >= drawingsCount);
}

int Economy::totalSoft() { return MoneyManager::main().totalSoft(); }
int Economy::totalHard() { return MoneyManager::main().totalHard(); }
bool Economy::IsCarOwned(int carId) { return CarServiceManager::IsCarOwned(carId); }
int Economy::ownedCarsCount() { return int(CarServiceManager::GetOwnedCarIds().size()); }
int Economy::lastSelectedCarId()
{
    // The remembered id is used only while a car row exists for it; ownership is not checked here.
    // Otherwise the best owned car is taken.
    const int remembered = Record<CarSelectionSaveData>().lastCarSelectedId;
    return BaseModel::GetById<PlayerCarMetaVask>(remembered) ? remembered : CarServiceManager::GetBestOwnedCarId();  // its row may be gone
}
std::vector<BoosterType> Economy::activeBoosters() { return BoostersManager::GetCurrentActiveBoostersTypes(); }
std::vector<BoosterType> Economy::selectedBoosters() { return Service<BoostersManager>().GetCurrentSelectedBoostersTypes(); }

int Economy::GetInstalledUpgradeLevel(int carId, UpgradeName kind)
{
    return Service<UpgradeService>().GetInstalledUpgradeLevel(carId, kind);
}

int Economy::playerLevel()
{
    const PlayerManager* player = DependencyInjector::Resolve<PlayerManager>();
    // Without a PlayerManager the player counts as level 1.
    return player ? player->GetCurrentLevel() : 1;
}

int Economy::GetCustomColorId(int carId)
{
    SaveDataProxy* saves = DependencyInjector::Resolve<SaveDataProxy>();
    // With false the result may be null, for a car without stored preferences; that and a missing
    // save proxy both end as -1.
    const PlayerCarPrefs* prefs = saves ? saves->Get<PlayerCarsSaveData>().GetCarPrefs(carId, false) : nullptr;
    return prefs ? prefs->customColorId : -1;
}

void Economy::RestoreCar(SaveDataManager& profile, int carId, const std::map<UpgradeName, int>& installedLevels)
{
    auto& cars = profile.Get<PlayerCarsSaveData>();
    cars.TrySetCarPurchased(carId, true);
    // Passing true is what allows the result to be used without a null test, unlike in
    // GetCustomColorId.
    CarUpgrades& upgrades = cars.GetCarPrefs(carId, true)->upgrades;
    for (const auto& [kind, stored] : installedLevels)
    {
        // Stored levels may lie outside the present range, so they are brought to its nearest end
        // first: anything above LEVEL_MAX is restored as LEVEL_MAX.
        const int level = std::clamp(stored, CarServiceUpgradeInfo::LEVEL_MIN, CarServiceUpgradeInfo::LEVEL_MAX);
        // A level that the profile already has is not set again, and kinds missing from
        // installedLevels are not touched.
        if (!upgrades.HasUpgrade(kind, level))
            upgrades.SetInstalledUpgradeLevel(kind, level);
    }
}
