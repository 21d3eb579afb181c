#pragma once
// What the rest of the game may ask about the player's money, cars, parts and boosters.
#include "data/records/CarRecords.h"
#include "data/records/RewardRecords.h"
#include "data/records/UpgradeRecords.h"

struct StageMetaVask;
enum class RaceType : int;

struct CarServiceManager
{
    static bool IsCarPurchased(int carId)
    {
        const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
        return car && car->isPurchasedOnStartGame;
    }
    static bool TrySaleOwnedCar(int carId) { return false; }                              // takes it away and pays nothing
    static int GetCustomColorId(int carId) { return 0; }                                  // 0: its usual paint
};

struct MoneyManager                                    // coins are soft, gold is hard
{
    static int totalSoft() { return 0; }
    static int totalHard() { return 0; }
    static void SubSoft(int amount) {}
    static void SubHard(int amount) {}
};

struct InventoryItem
{
    std::string stringId;
    int count = 1;
};

struct InventoryUtils
{
    static void GenerateItems(std::vector<InventoryItem>& result, const DropItems& drops, bool isPreview)   // none is random yet
    {
        for (const DropItem& drop : drops.items)
            if (!drop.isEmpty())
                result.push_back({drop.stringId, drop.count});
    }
};

struct CarDelivery
{
    static bool IsAvailable() { return false; }                                           // without it no car can be bought
    static bool IsCarDelivering(int carId) { return false; }
    static void FastDeliveryCar(int carId) {}                                             // at once: from now on the player owns it
};

class PlayerCar;

struct UpgradeService
{
    static int GetOveralCarRating(int carId)
    {
        const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
        return car ? car->baseRating : 0;
    }
    static void ApplyCarUpgrades(PlayerCar& car) {}                                        // the parts that are installed
    static int GetActualSetupTime(int setupTime) { return setupTime; }                     // seconds
    static float GetSetupTimer(int carId, UpgradeName upgradeName) { return -1; }          // seconds left, -1 for none
};

// What a race is worth. The replays of special races, free races and timed events have no rewards of their own yet.
struct RewardManager
{
    static void SetRaceReward(const StageMetaVask& stage);                                 // of the race to come
    static DropReward GetRewardByResult(bool isWin, RaceType raceType, bool isFirstSuccessfulTry, int campaignId);
    static DropReward GetFreeRaceRewardByResult(bool isWin, bool isFirstSuccessfulTry, int order, int checkPointsCount) { return {}; }
};

struct BoostersManager
{
    static bool HasActiveBoosters() { return false; }
    static const BoosterMetaVask* GetActiveBoosterIfAny(BoosterType type) { return nullptr; }
    static void SwitchSelectedBoostersToActive() {}                                        // as a race is built
    static void ApplyBoostersIfAny() {}                                                    // to the player's car, at the start
};
