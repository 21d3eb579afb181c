#pragma once
// What the rest of the game may ask about the store (docs/shop.md).
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

class BaseContext;
class ContextOwner;
class SceneObject;
struct SpecialOfferGroupInfo;
struct SpecialOfferMeta;
struct StoreItemMetaVask;
enum class StoreItemType : int;
enum class ShopEnteredReasonType : int
{
    None, CarBuying, CarSkipDelivery, UpgradeBuying, UpgradeSkipDelivery, FuelBuying, FuelNotEnough, CarPaint, CashForFreeBanner,
    BoosterBuying, NoFreeMechanics, ContainersBuy, SpecialOfferBanner, ResetRandomRaces, VIP, MechanicSP, SPTimerBanner, Seller,
    XRaceSkipTimer, Subscription, CustomizationBodyKit, CustomizationBodyPart,
};

enum class RaceType : int;

struct PurchaseableStoreItem                           // what is bought
{
    const StoreItemMetaVask* storeItem = nullptr;
    std::string metaInfo;                              // a PurchaseMetaInfo as JSON, or empty
    std::optional<int> countToBuy;                     // in place of the item's own

    int count() const;
};

struct VIPService
{
    static bool OnPurchaseVIP(const StoreItemMetaVask& item) { return false; }         // false: the item brings no level
    static int lastPermanentLevel() { return 0; }
    static int64_t remainingVIPTime() { return 0; }    // seconds
    static int currentVIPLevel() { return 0; }
    static const char* GelLocIDForVIPLevel(int level); // the key of its name; empty for an unknown one
    static void OnChapterComplete() {}
    static void OnSpecialRaceWin(RaceType type) {}     // grants the gifts that are due for such wins
    static std::optional<int> currentSoftIncomeBoost() { return {}; }  // per cent; empty without a level
    static int GetCurrentCashWinBonus(int totalValue) { return 0; }   // coins on top of a win of so many
};

struct SubscriptionAdvantages
{
    bool freeFuel = false, freeBoosters = false, isFreeMechanics = false, noAds = false;
    int upgradesTimeMultiplier = 1;                    // parts come so many times as fast
};

struct SubscriptionManager
{
    static constexpr int STORE_ITEM_ID_WEEKLY = 701, STORE_ITEM_ID_MONTHLY = 702, STORE_ITEM_ID_ANNUAL = 703;

    static int GetSubscriptionDays(const StoreItemMetaVask& item);     // 0 for what is none of the three
    static bool Subscribe(const StoreItemMetaVask& item) { return false; }             // once it is paid
    static SubscriptionAdvantages advantages() { return {}; }
    static bool IsFirstBannerDue() { return false; }   // it was never shown, and is to come at the first start
    static bool IsAvailable() { return false; }
    static void Show() {}
    static bool IsSubscribed() { return false; }
};

struct UIVIPInfoWindowContext
{
    static bool IsAvailable() { return false; }
    static void Show() {}
};

struct StoreWindows                                    // for store/StoreNotifications.h; null: there is none
{
    static BaseContext* ShowSubscriptionReward(ContextOwner& screens, int soft, int hard) { return nullptr; }
    static BaseContext* ShowBanner(ContextOwner& screens, const StoreItemMetaVask& item) { return nullptr; }
    static BaseContext* ShowBanner(ContextOwner& screens, const SpecialOfferGroupInfo* group) { return nullptr; }
};

struct SalesService
{
    static bool CarUpgradesPackPurchased(const PurchaseableStoreItem& pack) { return false; }
};

struct SpecialOffersManager
{
    static std::vector<const StoreItemMetaVask*> GetStoreItemsForShop() { return {}; }
    static const SpecialOfferMeta* GetAssociatedOfferMeta(const StoreItemMetaVask& item) { return nullptr; }
    static bool IsOfferAvailable(const StoreItemMetaVask& item) { return false; }
    static int CalcDiscountPercent(const StoreItemMetaVask& item) { return 0; }
    static bool IsOfferAvailable(const SpecialOfferGroupInfo* group) { return false; }
    static void RestartGroupTimer(const SpecialOfferGroupInfo* group) {}
    static const StoreItemMetaVask* FindSpecialStoreItemByCar(int carId) { return nullptr; }
    static void ShowCard(SceneObject& place, const StoreItemMetaVask& offer) {}                // as large as that widget
    static void ShowInShop(const StoreItemMetaVask& offer, ShopEnteredReasonType reason) {}
};

struct SubscriptionInfo                                // as the platform's store has it; it knows no trials and renews nothing
{
    bool isActive = false;
    int64_t remainingSeconds = 0;
};

// Real money. A product id is an item's `storeItemId`, or one of its overrides.
struct PurchaseService
{
    static bool IsStoreOk();                           // the platform's store has answered
    static const StoreItemMetaVask* FindStoreItem(const std::string& productId);

    // Empty, or -1, until the store has answered, and for what it does not sell.
    static std::string GetLocalizedPriceString(const std::string& productId);
    static float GetLocalizedPrice(const std::string& productId);
    static std::string GetProductCurrencyCode(const std::string& productId);
    static std::optional<SubscriptionInfo> GetSubscriptionInfo(const std::string& productId);      // none: never bought

    // The price before the discount, written like the given one: "$4.99" at 50 is "$9.98". Empty when there is none.
    static std::string CreateOldPriceFrom(const std::string& priceString, int discountPercent);

    // One-time offers that were bought on this device, and that a profile from the server lacked.
    static bool IsRestorePurchaseEnabled();
    static bool RestorePurchases();                    // whether any came back
};

// The one way to buy an item of the store: check, charge, grant, report.
struct ShopManager
{
    using Callback = std::function<void(const PurchaseableStoreItem&)>;                // may be empty
    using Items = std::vector<const StoreItemMetaVask*>;

    // One of the two is called, then its event is raised; with `showModalResult` only when the player has closed the dialog.
    // `isFree` is for what costs GoldAndFree.
    static void Buy(const PurchaseableStoreItem& unit, Callback onSuccess, Callback onFail, bool showModalResult,
                    bool isFree = false);
    static void Buy(const StoreItemMetaVask& item) { Buy({&item}, {}, {}, true); }

    static bool CanGrant(const PurchaseableStoreItem& unit);
    static bool OnBoughtItem(const PurchaseableStoreItem& unit);       // grants it without payment, dialog or event
    static bool IsAlreadyBought(const StoreItemMetaVask& item);        // a one-time offer
    static bool IsSpecialAllreadyBought(const StoreItemMetaVask& item);                // or its car is owned

    static Items GetStoreItems(StoreItemType type);    // what that tab shows
    static const StoreItemMetaVask* GetFirstSuitableStoreItem(StoreItemType type, int value);      // with so many coins or so much gold
    static bool IsTimedStoreItemsAvailable(StoreItemType type);

    // Coins for a video. The items take turns, and each has a wait of its own.
    static Items GetAllFreeCashItems();
    static const StoreItemMetaVask* GetDueFreeCashItem();              // null while the next one waits
};

struct UIVIPSelectWindowContext
{
    static void Show(int vipLevel) {}
};

int GetRealMoneyPurchasesCount();
void OfferUpgradePacksAnew(int carId);                 // also those that had run out: the car has lost its parts

struct UIShopContext                                   // its screen is UIShopScreenContext
{
    static bool IsAvailable();                         // not before the lessons are over
    static bool CheckShopOrShowError();
    static void Show(StoreItemType tab, ShopEnteredReasonType reason, bool substituteTop = true);  // in place of the top screen
    static void TryFocusItem(const StoreItemMetaVask& item);
    static ShopEnteredReasonType lastReason();         // why it was last opened
};
