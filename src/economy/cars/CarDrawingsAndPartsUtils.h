#pragma once
// Some cars are not bought but put together from drawings. Car parts, which upgrades once asked for, are retired.
#include "economy/items/InventoryItem.h"

struct CarDrawingsInfo
{
    int current = 0;                                   // held
    int max = 0;                                       // needed; -1 for an unknown car

    bool IsCollected() const { return current >= max; }
    int RemainedCount() const { return max - current; }
    bool IsForDrawings() const { return max > 0; }
};

enum class CarPartsProgressType : int { NotRequired, LessThanHalf, MoreThanHalf, Full };
enum class CarForDrawingsRefusal { None, Owned, NotForDrawings, NotCollected };
enum class MissingPartsRefusal { None, TooFewHeld, NothingMissing, NoPrice, NotEnoughHard };

struct CarDrawingsAndPartsUtils
{
    static int GetOwnedCarDrawingCompensation();       // coins for one drawing that is of no use
    static std::shared_ptr<InventoryItemCarDrawing> GetDrawingItem(int carId);
    static int GetDrawingsCount(int carId);
    static int GetDrawingsMaxCount(int carId);
    static CarDrawingsInfo GetDrawingsInfo(int carId) { return {GetDrawingsCount(carId), GetDrawingsMaxCount(carId)}; }
    static bool IsCollected(int carId) { return GetDrawingsInfo(carId).IsCollected(); }
    static int RemainedDrawingsCount(int carId) { return GetDrawingsInfo(carId).RemainedCount(); }
    static bool IsForDrawings(int carId) { return GetDrawingsMaxCount(carId) > 0; }
    static int GetUsefulDrawingsCount(int carId);
    static int GetExtraCarDrawingCount(int carId);
    static int GetDrawingsCountForSale(int carId);     // that the map sells unasked
    static int GetCarIdByStringId(std::string_view id);

    static CarForDrawingsRefusal CheckCarForDrawings(int carId);
    static CarForDrawingsRefusal GetCarForDrawings(int carId);         // at any level
    static bool SpendDrawings(int carId);              // as many as it takes; the others are sold like all of no use
    static int ConvertAllOwnedOrExtraDrawingsToCash(); // how many

    static int ConvertAllPartsToCash(int partLevel, int softPrice);    // how many

    // Spare: spare/CarParts.cpp
    static int GetCarPartsRequiredCount(int carId, UpgradeName upgradeType, int upgradeLevel) { return 0; }
    static int GetHalfPartsCount(int count) { return count / 2 + count % 2; }
    static bool IsUpgradeAvaliableForBuying(const InventoryItem* part, int requiredPartsCount, bool allowHalfPartsBuy);
    static CarPartsProgressType GetCarPartsProgressType(const InventoryItem* part, int requiredPartsCount);
    static CarPartsProgressType GetCarPartsProgressType(int carId, UpgradeName upgradeType, int upgradeLevel);

    // Who holds half of the parts may buy the rest for gold.
    static int GetBuyMissingCarPartsPrice(int carId, UpgradeName upgradeType, int upgradeLevel);   // -1: not on offer
    static MissingPartsRefusal CheckMissingCarParts(int carId, UpgradeName upgradeType, int upgradeLevel);
    static MissingPartsRefusal BuyMissingCarParts(int carId, UpgradeName upgradeType, int upgradeLevel);
};
