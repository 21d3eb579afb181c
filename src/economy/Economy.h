#pragma once
// What the rest of the game may ask about the player's money, cars, parts and boosters.
#include "data/UpgradeRecords.h"

struct CarServiceManager
{
    static bool IsCarPurchased(int carId)
    {
        const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
        return car && car->isPurchasedOnStartGame;
    }
};

struct UpgradeService
{
    static int GetActualSetupTime(int setupTime) { return setupTime; }                     // seconds
    static float GetSetupTimer(int carId, UpgradeName upgradeName) { return -1; }          // seconds left, -1 for none
};

struct BoostersManager
{
    static const BoosterMetaVask* GetActiveBoosterIfAny(BoosterType type) { return nullptr; }
};
