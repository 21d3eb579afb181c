#pragma once
// What the rest of the game may ask about the store.
#include <optional>
#include <string>

class BaseContext;
class ContextOwner;
class SceneObject;
struct SpecialOfferGroupInfo;
struct StoreItemMetaVask;
enum class StoreItemType : int;
enum class ShopEnteredReasonType : int
{
    None, CarBuying, CarSkipDelivery, UpgradeBuying, UpgradeSkipDelivery, FuelBuying, FuelNotEnough, CarPaint, CashForFreeBanner,
    BoosterBuying, NoFreeMechanics, ContainersBuy, SpecialOfferBanner, ResetRandomRaces, VIP, MechanicSP, SPTimerBanner, Seller,
    XRaceSkipTimer, Subscription, CustomizationBodyKit, CustomizationBodyPart,
};

enum class RaceType : int;

struct VIPService
{
    static int currentVIPLevel() { return 0; }
    static const char* GelLocIDForVIPLevel(int level); // the key of its name; empty for an unknown one
    static void OnChapterComplete() {}
    static void OnSpecialRaceWin(RaceType type) {}     // grants the gifts that are due for such wins
    static std::optional<int> currentSoftIncomeBoost() { return {}; }  // per cent; empty without a level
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
    static bool IsFirstBannerDue() { return false; }   // it was never shown, and is to come at the first start
    static bool IsAvailable() { return false; }
    static void Show() {}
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

struct SpecialOffersManager
{
    static bool IsOfferAvailable(const SpecialOfferGroupInfo* group) { return false; }
    static void RestartGroupTimer(const SpecialOfferGroupInfo* group) {}
    static const StoreItemMetaVask* FindSpecialStoreItemByCar(int carId) { return nullptr; }
    static void ShowCard(SceneObject& place, const StoreItemMetaVask& offer) {}                // as large as that widget
    static void ShowInShop(const StoreItemMetaVask& offer, ShopEnteredReasonType reason) {}
};

struct PurchaseService
{
    static bool IsStoreOk() { return false; }          // real money can be spent
    static std::string GetLocalizedPriceString(const std::string& productId) { return {}; }    // empty until the store has answered
};

struct ShopManager
{
    static void Buy(const StoreItemMetaVask& item) {}  // asks for the money, and tells the player how it went
    static void Buy(const StoreItemMetaVask& item, int count, void (*onFailure)()) {}          // so many of it, without a word
};

struct UIVIPSelectWindowContext
{
    static void Show(int vipLevel) {}
};

int GetRealMoneyPurchasesCount();
void OfferUpgradePacksAnew(int carId);                 // also those that had run out: the car has lost its parts

struct UIShopContext
{
    static bool IsAvailable() { return false; }
    static void Show(StoreItemType tab, ShopEnteredReasonType reason, bool substituteTop = true) {}    // in place of a shop that is open
    static bool CheckShopOrShowError() { return false; }
    static void TryFocusItem(const StoreItemMetaVask& item) {}
};
