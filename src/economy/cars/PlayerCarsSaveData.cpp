#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/Economy.h"
#include "economy/cars/CarServiceManager.h"

DESCRIBE(PlayerCarPrefs, STORED_AS("SaveData.PlayerCarPrefs"), FIELD(isPurchased), FIELD(carId), FIELD(isSeen),
         FIELD(isSeenProcessedUpgrades), FIELD(upgrades), FIELD(customColorId), FIELD(givenPartsWorth));
DESCRIBE(PlayerCarsSaveData, STORED_AS("SaveData.PlayerCarsSaveData"), BASE(SaveDataBase), FIELD(m_savedCarsData));
DESCRIBE(CarSelectionSaveData, STORED_AS("SaveData.CarSelectionSaveData"), BASE(SaveDataBase), FIELD(lastCarSelectedId));

void PlayerCarPrefs::Init(int id)
{
    carId = id;
    upgrades.Init(id);
}

int PlayerCarPrefs::GetOveralRating()
{
    return Economy::GetOveralCarRating(carId);
}

void PlayerCarPrefs::UninstallAllUpgrades(bool resetInstalling)
{
    std::erase_if(upgrades.upgradesDictionary, [&](const auto& step) { return resetInstalling || step.first != UpgradeName::None; });
    givenPartsWorth = 0;
}

PlayerCarPrefs* PlayerCarsSaveData::GetOrCreateCarPrefs(int carId, bool allowCreate)
{
    if (!m_savedCarsData.contains(carId))
    {
        if (!allowCreate)
            return nullptr;
        const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
        m_savedCarsData[carId].isPurchased = car && car->isPurchasedOnStartGame;
    }
    PlayerCarPrefs& prefs = m_savedCarsData[carId];
    prefs.Init(carId);
    return &prefs;
}

bool PlayerCarsSaveData::IsCarPurchased(int carId) const
{
    return m_savedCarsData.contains(carId) && m_savedCarsData.at(carId).isPurchased;
}

bool PlayerCarsSaveData::IsCarSeen(int carId) const
{
    return m_savedCarsData.contains(carId) && m_savedCarsData.at(carId).isSeen;
}

int PlayerCarsSaveData::GetNumberOfPurchasedCars() const
{
    int count = 0;
    ForEachPurchasedAndDeliveredCar([&count](const PlayerCarMetaVask&) { ++count; });
    return count;
}

void PlayerCarsSaveData::ForEachPurchasedAndDeliveredCar(const std::function<void(const PlayerCarMetaVask&)>& action) const
{
    for (const PlayerCarMetaVask* car : CarServiceManager::allCars())
        if (IsCarPurchased(car->id()))
            action(*car);
}

void PlayerCarsSaveData::SetCarPrefs(int carId, const PlayerCarPrefs& prefs)
{
    m_savedCarsData[carId] = prefs;
    Save();
}

void PlayerCarsSaveData::SetCarSeen(int carId, bool isSeen)
{
    if (std::exchange(GetCarPrefs(carId, true)->isSeen, isSeen) != isSeen)
        Save();
}

bool PlayerCarsSaveData::TrySetCarPurchased(int carId, bool isPurchased)
{
    if (std::exchange(GetCarPrefs(carId, true)->isPurchased, isPurchased) == isPurchased)
        return false;
    Save();
    return true;
}

void PlayerCarsSaveData::InitCars()
{
    for (auto& [carId, prefs] : m_savedCarsData)
        prefs.Init(carId);
}

void PlayerCarsSaveData::OnMigrate()
{
    if (version > 2)
        return;
    for (auto& [carId, prefs] : m_savedCarsData)
        prefs.upgrades.FixStates();
    SetVersion(3);
    Save();
}

void PlayerCarsSaveData::OnLoad(SaveDataManager&)
{
    const bool hasNone = GetNumberOfPurchasedCars() == 0;              // the last one cannot be sold
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (car.isPurchasedOnStartGame)
            GetCarPrefs(car.id(), true)->isPurchased |= hasNone;       // without an entry a car is not owned
    InitCars();
    for (auto& [carId, prefs] : m_savedCarsData)
    {
        prefs.upgrades.Migrate();
        for (auto& [kind, step] : prefs.upgrades.upgradesDictionary)
            step.upgradeLevel = std::clamp(step.upgradeLevel, CarServiceUpgradeInfo::LEVEL_MIN, CarServiceUpgradeInfo::LEVEL_MAX);
    }
    Save();
}

void CarSelectionSaveData::SetLastCarSelected(int id)
{
    if (std::exchange(lastCarSelectedId, id) != id)
        Save();
}
