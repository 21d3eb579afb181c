#pragma once
// What the rest of the game may ask about the player's money, cars, parts and boosters.
#include "data/records/CarRecords.h"
#include "data/records/RewardRecords.h"
#include "data/records/UpgradeRecords.h"

class ContextOwner;
class PlayerCar;
class SaveDataManager;
struct ScreenClass;

// For the floors below; those above include the services themselves (docs/economy.md).
struct Economy
{
    static int totalSoft();                            // coins and gold of the main wallet
    static int totalHard();
    static int playerLevel();
    static bool IsCarOwned(int carId);
    static int ownedCarsCount();
    static int lastSelectedCarId();
    static int GetCustomColorId(int carId);            // -1: its usual paint
    static int GetOveralCarRating(int carId);
    static void ApplyCarUpgrades(PlayerCar& car);      // the parts that are installed
    static std::vector<BoosterType> activeBoosters();
    static std::vector<BoosterType> selectedBoosters();

    // While a profile is loaded: makes sure that it has the car, with at least these levels.
    static void RestoreCar(SaveDataManager& profile, int carId, const std::map<UpgradeName, int>& installedLevels);
};

struct UpgradeScreens
{
    // Of the car on the garage's floor. The screens that it stands in for come back when it is closed.
    static void ShowDetails(ContextOwner& screens, int carId, const std::vector<const ScreenClass*>& inPlaceOf = {});
    static bool AreDetailsShown(const ContextOwner& screens);
    static void ShowMechanics(ContextOwner& screens);
};
