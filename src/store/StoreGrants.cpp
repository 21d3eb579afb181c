// What each type of store item gives the player.
#include "campaign/Campaign.h"
#include "carmodel/looks/CarCustomization.h"
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Log.h"
#include "foundation/Lists.h"
#include "persistence/Persistence.h"
#include "store/PurchaseMetaInfo.h"
#include "store/SalesSaveData.h"
#include "store/Store.h"
#include "timedevents/TimedEvents.h"
#include <fmt/format.h>

namespace
{
using Item = StoreItemMetaVask;
using Unit = PurchaseableStoreItem;

// These look at the item alone and change nothing, so storeGrants can use them as isPossible
// before a purchase is accepted.
bool HasMoney(const Item& item) { return item.moneyBonus > 0; }
bool HasGold(const Item& item) { return item.goldBonus > 0; }
bool HasMoneyOrGold(const Item& item) { return HasMoney(item) || HasGold(item); }
bool HasContainer(const Item& item) { return item.HasContainer(); }
bool HasMechanic(const Item& item) { return UpgradeService::FindMechanicFromStoreItem(item) != nullptr; }

// The bonus is tested first: an item without one returns false and never reaches the wallet.
// AddShopItemSpecial relies on this when it tries each part of a bundle in turn.
bool AddShopItemSoft(const Unit& unit) { return HasMoney(*unit.storeItem) && MoneyManager::main().AddSoft(unit.storeItem->moneyBonus); }
bool AddShopItemHard(const Unit& unit) { return HasGold(*unit.storeItem) && MoneyManager::main().AddHard(unit.storeItem->goldBonus); }
bool AddShopItemMechanic(const Unit& unit) { return Service<UpgradeService>().TryPurchaseMechanic(*unit.storeItem); }
bool AddShopItemVIP(const Unit& unit) { return VIPService::OnPurchaseVIP(*unit.storeItem); }
bool AddSubscription(const Unit& unit) { return SubscriptionManager::Subscribe(*unit.storeItem); }
bool AddFreeRaceStage(const Unit& unit) { return FreeRaceManager::Purchase(unit.storeItem->storeItemId); }
bool AddFreeRideStage(const Unit& unit) { return FreeRideManager::Purchase(unit.storeItem->storeItemId); }
bool AddFreeRideTrackSettings(const Unit& unit) { return FreeRideManager::PurchaseTrackSettings(unit.storeItem->storeItemId); }
// The gold is handed over together with the transaction and does not go through AddShopItemHard.
bool AddTimedEvent(const Unit& unit) { return TimedEvents::AddHardReward(unit.storeItem->goldBonus, unit.transaction); }

bool AddShopItemFuel(const Unit& unit)
{
    Service<FuelService>().AddStoreItems(*unit.storeItem);
    return true;
}

bool AddShopItemReward(const Unit& unit)
{
    // Both run before the results are joined. Written as one || expression, coins that were given
    // would keep the gold from being added.
    const bool gaveSoft = AddShopItemSoft(unit), gaveHard = AddShopItemHard(unit);
    return gaveSoft || gaveHard;
}

bool AddContainer(const Unit& unit)
{
    // One container for each unit of count(), so a count of 3 adds three. GetContainer() is read
    // without a check, which is why the table pairs this with HasContainer.
    for (int i = 0; i < unit.count(); ++i)
        Service<Inventory>().Add(InventoryUtils::CreateContainer(unit.storeItem->GetContainer()->stringId));
    return true;
}

// One that he has got since he paid for the bundle is paid back.
bool AddCar(const Unit& unit)
{
    const int carId = unit.storeItem->carId;
    // A carId of -1 means that the item has no car, and gives false. A car that is newly marked as
    // purchased gives true. Only a car that could not be marked goes on to the refund below.
    if (carId == -1 || CarServiceManager::TrySetCarPurchased(carId, true))
        return carId != -1;
    const auto* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    IGameMoney& wallet = MoneyManager::main();
    // The refund is the car's own price, in the currency it is sold for, not the price of the
    // bundle. A car that the tables do not know gives false and pays nothing.
    return car && (car->IsHardCashOnly() ? wallet.AddHard(car->goldCost) : wallet.AddSoft(car->creditsCost));
}

// A rim is sold by the product that locks it. If the purchase names no car, it is for the one that he drives.
bool AddRims(const Unit& unit)
{
    const std::optional<PurchaseMetaInfo> about = PurchaseMetaInfo::Parse(unit.metaInfo);
    const int carId = about ? about->carId : Economy::lastSelectedCarId();
    bool hasRims = false;
    // The loop does not stop at the first match, since one product may lock several rims. The
    // block type is tested before blocker->data is read.
    for (const WheelPartItem& rim : CarCustomization::rimConfig()->wheelParts)
        if (rim.GetBlockType() == BlockType::ShopId && rim.blocker->data == unit.storeItem->storeItemId)
        {
            CarCustomization::AddOwnedWheel(rim, carId);
            hasRims = true;
        }
    return hasRims;
}

// Each part that the bundle has. One that names no fuel fills the tank. What was paid for is settled, whatever it brings.
bool AddShopItemSpecial(const Unit& unit)
{
    const Item& item = *unit.storeItem;
    // What was paid for starts as settled, and so does a bundle with fuel. Only a present without
    // fuel has to earn it from the parts below, and fails if none of them gives anything.
    bool isSettled = !unit.isPresent || item.fuelBonus > 0;
    // With |= each function is called, even after an earlier one has succeeded. A car and 500
    // coins in one bundle are both given.
    for (const auto add : {AddCar, AddRims, AddShopItemMechanic, AddShopItemVIP, AddShopItemSoft, AddShopItemHard})
        isSettled |= add(unit);
    for (const BodyKitStoreParams& kit : item.bodyKits)
    {
        isSettled |= CarCustomization::GetBodyKitItem(kit.carId, kit.bodyKitId).has_value();
        CarCustomization::AddOwnedBodyKit(kit.bodyKitId, kit.carId);
    }
    // Fuel comes last and behind the &&, so a present that brought nothing does not fill the tank
    // either.
    return isSettled && AddShopItemFuel(unit);
}

// One row of the table below: how an item of this type is given, and optionally a test that
// CanGrant makes first. A null isPossible counts as possible, so such a type can still fail in
// add.
struct StoreGrant
{
    StoreItemType type;
    bool (*add)(const Unit&);                          // false has changed nothing
    bool (*isPossible)(const Item&) = nullptr;         // where that is known beforehand
};

// A new item type needs a row here, or CanGrant refuses it. Bundles, cross promotions and body
// kits share AddShopItemSpecial, which gives whatever parts the item has.
const StoreGrant storeGrants[] = {
    {StoreItemType::Soft,                 AddShopItemSoft,                        HasMoney},
    {StoreItemType::Hard,                 AddShopItemHard,                        HasGold},
    {StoreItemType::Fuel,                 AddShopItemFuel},
    {StoreItemType::Special,              AddShopItemSpecial},
    {StoreItemType::Reward,               AddShopItemReward,                      HasMoneyOrGold},
    {StoreItemType::Containers,           AddContainer,                           HasContainer},
    {StoreItemType::Mechanics,            AddShopItemMechanic,                    HasMechanic},
    {StoreItemType::FreeRaceStages,       AddFreeRaceStage},
    {StoreItemType::VIP,                  AddShopItemVIP},
    {StoreItemType::CarUpgradesPack,      SalesService::CarUpgradesPackPurchased},
    {StoreItemType::CrossPromo,           AddShopItemSpecial},
    {StoreItemType::Subscription,         AddSubscription},
    {StoreItemType::FreeRideStages,       AddFreeRideStage},
    {StoreItemType::FreeRideTrackSetings, AddFreeRideTrackSettings},
    {StoreItemType::TimedEvent,           AddTimedEvent,                          HasGold},
    {StoreItemType::TimedEventCar,        TimedEvents::AddEventEndedReward},
    {StoreItemType::BodyKits,             AddShopItemSpecial},
};

// Null for a type without a row. AddStoreItemToPlayer uses the result unchecked, so CanGrant has
// to come before it.
const StoreGrant* GrantOf(const Item& item)
{
    const auto row = std::ranges::find(storeGrants, item.itemType, &StoreGrant::type);
    return row == std::end(storeGrants) ? nullptr : row;
}

bool IsAllowMutlypleBoughts(const Item& item)
{
    return item.itemType == StoreItemType::Mechanics || item.itemType == StoreItemType::VIP;
}

// Mechanics and VIP may be granted again even when they are noted as bought; other one-time items
// may not.
bool IsUsedUp(const Item& item)
{
    return ShopManager::IsAlreadyBought(item) && !IsAllowMutlypleBoughts(item);
}

// The turn passes on with the grant, so that both are saved together.
void PassFreeCashTurn(const Item& granted)
{
    const ShopManager::Items items = ShopManager::GetAllFreeCashItems();
    // The search compares addresses, so it finds only the very object that the list points to; any
    // other item leaves the turn as it is. For the last of three items the place is 2, and
    // GetLoopedIndex gets 3, one past the end.
    if (const auto place = std::ranges::find(items, &granted); place != items.end())
        Record<IapStoreSaveData>().SetNextRewardAdsIndex(GetLoopedIndex(items, int(place - items.begin()) + 1));
}

bool AddStoreItemToPlayer(const Unit& unit)
{
    const Item& item = *unit.storeItem;
    // The grant comes first. If it fails, nothing is noted, so the offer is not used up and the
    // turn does not pass.
    if (!GrantOf(item)->add(unit))
        return false;
    // Leaving here means that a present does not use up a one-time offer, start its timer or move
    // the free cash turn.
    if (unit.isPresent && item.itemType != StoreItemType::FreeRideTrackSetings)        // those he has by being noted as bought
        return true;
    if (item.isOneTimerOffer)
        Record<IapStoreSaveData>().SetOneTimeOfferBought(item.storeItemId);
    item.TryAutoStartTimeOutTimer();
    PassFreeCashTurn(item);
    return true;
}
}

int PurchaseableStoreItem::count() const
{
    // A count in the purchase itself overrides the one in the item, even if it is 0.
    return countToBuy.value_or(storeItem->countToBuy);
}

int64_t PurchaseableStoreItem::GoldPrice() const
{
    // Widened before multiplying: 50,000 gold times 50,000 is 2,500,000,000, which a 32-bit int
    // cannot hold.
    return int64_t(storeItem->costValue) * count();
}

std::string PurchaseableStoreItem::ToString() const
{
    // The item may be null here, as OnBoughtItem logs a unit in just that state.
    return fmt::format("PurchaseableStoreItem: storeItem: {}, metaInfo: {}", storeItem ? storeItem->storeItemId : "", metaInfo);
}

bool ShopManager::IsAlreadyBought(const StoreItemMetaVask& item)
{
    // Subscriptions never count as bought, so they can be taken out again after they end.
    return item.isOneTimerOffer && !item.IsSubscription() &&
           Record<IapStoreSaveData>().IsOneTimeOfferBought(item.storeItemId);
}

bool ShopManager::IsSpecialAllreadyBought(const StoreItemMetaVask& item)
{
    // Stricter than IsAlreadyBought, for a car may have been got in another way. CanGrant does not
    // use it, so a bundle with an owned car can still be granted, and AddCar pays for the car.
    return IsAlreadyBought(item) || (item.carId != -1 && CarServiceManager::IsCarOwned(item.carId));
}

bool ShopManager::CanGrant(const PurchaseableStoreItem& unit)
{
    // Changes nothing, so it can be asked beforehand. The null item has to be ruled out first, as
    // the later tests dereference it.
    const StoreGrant* grant = unit.storeItem ? GrantOf(*unit.storeItem) : nullptr;
    return grant && !IsUsedUp(*unit.storeItem) && (!grant->isPossible || grant->isPossible(*unit.storeItem));
}

bool ShopManager::OnBoughtItem(const PurchaseableStoreItem& unit)
{
    const StoreItemMetaVask* item = unit.storeItem;
    // This chain only explains a refusal in the log; the decision is made by CanGrant below, which
    // repeats the same tests. The null test must stay first.
    if (!item)
        LogWarning("[SM] Store item is null: " + unit.ToString());
    else if (IsUsedUp(*item))
        LogWarning(fmt::format("[SM] Store item already bought: {}", item->id()));
    else if (!GrantOf(*item))
        LogWarning("[SM] Unsupported type: " + ToString(item->itemType));
    return CanGrant(unit) && AddStoreItemToPlayer(unit);
}
