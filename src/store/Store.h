#pragma once
// What the rest of the game may ask about the store.

enum class StoreItemType : int;
enum class ShopEnteredReasonType : int
{
    None, CarBuying, CarSkipDelivery, UpgradeBuying, UpgradeSkipDelivery, FuelBuying, FuelNotEnough, CarPaint, CashForFreeBanner,
    BoosterBuying, NoFreeMechanics, ContainersBuy, SpecialOfferBanner, ResetRandomRaces, VIP, MechanicSP, SPTimerBanner, Seller,
    XRaceSkipTimer, Subscription, CustomizationBodyKit, CustomizationBodyPart,
};

struct VIPService
{
    static int currentVIPLevel() { return 0; }
    static int GetCurrentCashWinBonus(int totalValue) { return 0; }   // coins on top of a win of so many
};

struct SubscriptionAdvantages
{
    bool freeFuel = false, freeBoosters = false, isFreeMechanics = false;
    int upgradesTimeMultiplier = 1;                    // parts come so many times as fast
};

struct SubscriptionManager
{
    static SubscriptionAdvantages advantages() { return {}; }
};

int GetRealMoneyPurchasesCount();
void OfferUpgradePacksAnew(int carId);                 // also those that had run out: the car has lost its parts

struct UIShopContext
{
    static void Show(StoreItemType tab, ShopEnteredReasonType reason) {}   // takes the place of a shop that is open
};
