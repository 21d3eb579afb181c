#pragma once
#include "core/SaveData.h"
#include "economy/upgrades/CarUpgrades.h"
#include "economy/upgrades/UpgradeUtils.h"

struct PlayerCarPrefs                                  // none of its operations saves
{
    bool isPurchased = false;
    int carId = -1;
    bool isSeen = false;                               // in the garage
    bool isSeenProcessedUpgrades = false;
    CarUpgrades upgrades;
    int customColorId = -1;                            // CarColorMetaVask; -1: its usual paint
    int givenPartsWorth = 0;                           // coins that its parts would have cost, had they not come in a pack

    void Init(int id);
    void SetCustomColor(const CarColorMetaVask* color) { customColorId = color ? color->id() : -1; }
    int GetOveralRating();
    void UninstallAllUpgrades(bool resetInstalling);

    // Spare
    void SetSeenProcessedUpgrades(bool value) { isSeenProcessedUpgrades = value; }
};

// Which cars the player owns, and what is built into them. An entry stays where it is when another one is made.
struct PlayerCarsSaveData : SaveDataBase
{
    std::map<int, PlayerCarPrefs> m_savedCarsData;     // by car

    PlayerCarPrefs* GetOrCreateCarPrefs(int carId, bool allowCreate);  // a new one is owned if the game starts with that car
    PlayerCarPrefs* GetCarPrefs(int carId, bool allowCreate) { return GetOrCreateCarPrefs(carId, allowCreate); }
    const std::map<int, PlayerCarPrefs>& GetCarsData() const { return m_savedCarsData; }
    bool IsCarPurchased(int carId) const;
    bool IsCarSeen(int carId) const;
    int GetNumberOfPurchasedCars() const;
    void ForEachPurchasedAndDeliveredCar(const std::function<void(const PlayerCarMetaVask&)>& action) const;

    void SetCarPrefs(int carId, const PlayerCarPrefs& prefs);
    void SetCarSeen(int carId, bool isSeen);
    bool TrySetCarPurchased(int carId, bool isPurchased);              // false: it was so already
    bool TrySaleOwnedCar(int carId) { return TrySetCarPurchased(carId, false); }
    void InitCars();

    void OnMigrate() override;
    void OnLoad(SaveDataManager& profile) override;
};

struct CarSelectionSaveData : SaveDataBase
{
    static constexpr int STARTER_CAR_ID = 36;

    int lastCarSelectedId = STARTER_CAR_ID;            // in the garage

    void SetLastCarSelected(int id);
};
