#pragma once
// Locks, prices and purchases of kits, parts, rims and paint. All are paid from the main wallet. Nothing here opens a screen.
#include "carmodel/looks/CarCustomization.h"

struct StoreItemMetaVask;
enum class CostType : int;

enum class CustomizationBuyButtonState : int { NotBought, Installed, Available, Locked };

struct CustomizationLocks
{
    static bool IsBlocked(int carId, const std::optional<Blocker>& blocker);
    static bool IsLocked(int carId, const CustomizationItem& item);    // blocked, and not the player's already
    static std::string GetLocalizedBlockReasonByBlocker(const std::optional<Blocker>& blocker);
};

struct CustomizationTrade
{
    // What the player can do with an item. Empty for one that is not for sale.
    static std::optional<CustomizationBuyButtonState> StateOf(int carId, const CustomizationItem& item);

    static CostType GetCostTypeByCurrencyType(CurrencyType currency);
    static CostType CostTypeOf(const CustomizationItem& item) { return GetCostTypeByCurrencyType(BaseOf(item).currencyType); }
    static int OwnCostOf(int carId, const CustomizationItem& item);    // that of a rim follows the car
    static int GetPartCostWithLinkedParts(const BodyPartItem& part, int carId);        // beside the parts that are saved
    static int FullCostOf(int carId, const CustomizationItem& item);   // what is still to be paid: an owned part may bring a new one
    static bool CanAfford(CostType costType, int cost);

    static bool IsSoldInShop(const CustomizationItem& item) { return BaseOf(item).GetBlockType() == BlockType::ShopId; }
    static const StoreItemMetaVask* FindStoreItem(const CustomizationItem& item);

    // Pays for it, owns it and installs it, with the parts that it needs. False, and nothing has changed: it is locked or
    // owned, or money is short.
    static bool TryBuy(int carId, const CustomizationItem& item);

    static bool TryBuyPaint(const CarColorMetaVask& paint);            // for the car in the garage
};
