#pragma once
// What the rest of the game may ask about the player's money, cars, parts and boosters.
#include "data/records/CarRecords.h"
#include "data/records/RewardRecords.h"
#include "data/records/UpgradeRecords.h"
#include <functional>

struct ChapterRewardMeta;
class ContextOwner;
class PlayerCar;
class SaveDataManager;
struct ScreenClass;
enum class BoosterType : int;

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
    static int GetInstalledUpgradeLevel(int carId, UpgradeName kind);
    static void ApplyCarUpgrades(PlayerCar& car);      // the parts that are installed
    static void UpgradeCarToSpecificLevelOnce(PlayerCar& car, int level);              // in their place, the same in every kind
    static std::vector<BoosterType> activeBoosters();
    static std::vector<BoosterType> selectedBoosters();

    // While a profile is loaded: makes sure that it has the car, with at least these levels.
    static void RestoreCar(SaveDataManager& profile, int carId, const std::map<UpgradeName, int>& installedLevels);
};

// What the player holds. The button that leads to the containers wears the style "containerNotifier".
struct ItemScreens
{
    static void ShowInventory(ContextOwner& screens);
    static void ShowContainers(ContextOwner& screens, DB::ContainerType unfolded = DB::ContainerType::None,
                               const ScreenClass* inPlaceOf = nullptr);                // which comes back when they are closed
    static void OpenContainer(ContextOwner& screens, const std::string& id);           // nothing while none is held
    static void Activate(ContextOwner& screens, const InventoryItem& item);            // what a press on its card does
};

// The window of a reward. `onGained` is called when the player has closed it.
struct RewardScreens
{
    using Action = std::function<void()>;

    // False, and no window, when that level was paid before or brings nothing.
    static bool GrantAndShowLevelUp(ContextOwner& screens, int level, bool offersGarage = true, Action onGained = {});

    // These only show what has been granted.
    static void ShowRankUp(ContextOwner& screens, const std::string& rankName, const DropReward& drop,
                           const std::vector<std::shared_ptr<InventoryItem>>& items, Action onGained = {});
    static void ShowChapter(ContextOwner& screens, const ChapterRewardMeta& reward, Action onGained = {});
    static void ShowStory(ContextOwner& screens, const GameStoryReward& reward, int characterId, Action onGained = {});
};

struct UpgradeScreens
{
    // Of the car on the garage's floor. The screens that it stands in for come back when it is closed.
    static void ShowDetails(ContextOwner& screens, int carId, const std::vector<const ScreenClass*>& inPlaceOf = {});
    static bool AreDetailsShown(const ContextOwner& screens);
    static void ShowMechanics(ContextOwner& screens);
};
