#pragma once
// What the rest of the game may ask about the store (docs/shop.md).
#include "engine/Object.h"
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class BaseContext;
class ContextOwner;
class SpecialOfferGenerator;
struct SpecialOfferGroupInfo;
struct SpecialOfferMeta;
struct StoreItemMetaVask;
struct VIPDeliveryMetaVask;
struct VIPLevelsMetaVask;
enum class SellerShowingType : int;
enum class StoreItemType : int;
enum class VIPReasonForAdding : int;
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
    bool isPresent = false;                            // of another's server: it uses up nothing of the shop
    std::string transaction;                           // of the platform's store, if it was paid there
    std::optional<int64_t> shownGold;                  // what it costs, as he has read it where he pressed; else he is asked first

    int count() const;
    int64_t GoldPrice() const;                         // of all that it counts
    std::string ToString() const;                      // for the log
};

struct CarPartsPackOffer : PurchaseableStoreItem
{
    int carId = 0, packLevel = 0;
    int discount = 0;                                  // per cent
    std::string priceString, oldPriceString, timerName;
};

// Bronze, silver and gold, each for a time or for good. A higher level covers the lower ones, whose time stands still meanwhile.
class VIPService : public Component
{
public:
    float updatePeriod = 1;                            // seconds between two looks at the timer

    static int currentVIPLevel();                      // 0: none
    static bool isCurrentVIPPermanent();
    static int GetLastPermanentLevel();
    static int64_t remainingVIPTime();                 // seconds; 0 for a level that never ends

    static std::optional<int> currentSoftIncomeBoost();                // per cent; empty without a level
    static int GetCurrentCashWinBonus(int totalValue);                 // coins on top of a win of so many

    static const VIPLevelsMetaVask* GetVIPLevelFromDB(int level);
    static const VIPLevelsMetaVask* GetCurrentVIPLevelFromDB() { return GetVIPLevelFromDB(currentVIPLevel()); }
    static const VIPDeliveryMetaVask* GetVIPDeliveryFromDB(const StoreItemMetaVask& item);
    static const VIPDeliveryMetaVask* GetVIPDeliveryFromDBByReason(VIPReasonForAdding reason, int price);
    static int64_t GetDeliveryDurationInSeconds(const VIPDeliveryMetaVask& delivery);
    static const char* GelLocIDForVIPLevel(int level);                 // the key of its name; empty for an unknown one
    static std::string GetVIPLevelName(const VIPLevelsMetaVask* level, const std::string& postfix = {});       // of that key

    // A lower level than the current one waits below it, or with the last argument makes the current one last longer.
    static void AddVIPLevel(int level, bool isPermanent, int64_t duration, bool allowUpgradeCurrentLevelByLowLevel);
    static void RemoveCurrentVIPLevel();
    static bool OnPurchaseVIP(const StoreItemMetaVask& item);          // false: the item brings no level
    static void OnChapterComplete(int chapterId);                      // both grant the gifts that are due
    static void OnSpecialRaceWin(RaceType type);

    // Spare: spare/Store.cpp
    static bool CanBuyVipLevel(const VIPLevelsMetaVask* level, int durationIndex);

private:
    void Awake() override;
    void Start() override;
    Task CheckTimer();
    static void NotifyLevelChanged();
    static void AddGiftVIP(const VIPDeliveryMetaVask* delivery, RaceType specialRaceType);

    int m_savedVipLevel = 0;                           // as the listeners know it
    Subscription m_profileReplaced, m_purchased;
};

struct SubscriptionAdvantages
{
    bool freeFuel = false, freeBoosters = false, isFreeMechanics = false, noAds = false, advantageFreeRideTrackSettings = false;
    int upgradesTimeMultiplier = 1;                    // parts come so many times as fast
    int soft = 0, hard = 0;                            // coins and gold of each day

    bool hasDailyReward() const { return soft > 0 || hard > 0; }
    bool fastPartsDelivery() const { return upgradesTimeMultiplier > 1; }
};

struct SubscriptionInfo                                // the stand-in for the platform's store knows no trials and renews nothing
{
    static SubscriptionInfo Ending(int64_t secondsLeft);               // below 0: it is over

    bool isActive = false, isExpired = false, isAutoRenewing = false, isFreeTrial = false;
    int64_t remainingSeconds = 0;
};

// Asks whether the player is subscribed, and brings the daily reward. The platform's store knows what was bought on this computer, a
// server that he shares with others also what his other ones have bought.
class SubscriptionManager : public Component
{
public:
    static constexpr int STORE_ITEM_ID_WEEKLY = 701, STORE_ITEM_ID_MONTHLY = 702, STORE_ITEM_ID_ANNUAL = 703;
    static constexpr int SECONDS_IN_ONE_DAY = 86400;
    static constexpr const char* KEY_SECONDS_IN_ONE_DAY = "secondsInOneDay";
    static constexpr const char* PREFS_KEY_WAS_FIRST_BANNER_SHOWING = "Subscription_WasFirstBannerShowing";
    static constexpr const char* INFINITE_TEXT = "<sprite name=\"infinite\">";          // in place of a number, for what is free

    static bool IsSubscribed();
    static SubscriptionAdvantages advantages();        // those in force
    static SubscriptionInfo info();                    // of the plan that was found or bought last
    static int64_t remainingSeconds() { return info().remainingSeconds; }
    static int secondsInOneDay();                      // between two rewards; a store's short test plans have short days
    static const StoreItemMetaVask* GetWeeklyStoreItem();              // the three plans
    static const StoreItemMetaVask* GetMonthlyStoreItem();
    static const StoreItemMetaVask* GetAnnualStoreItem();
    static int GetSubscriptionDays(const StoreItemMetaVask& item);     // 0 for what is none of the three
    static const std::string& GetStoreName();
    static int GetEventPriority();                     // of its banner

    static bool Subscribe(const StoreItemMetaVask& item);              // once it is paid

    static bool IsAvailable();
    static bool IsEnabled();                           // the player is where the reward is handed over
    static void Show();                                // the offer, at once

    // Spare: spare/Store.cpp
    static bool IsExpired() { return info().isExpired; }
    static int64_t GetRewardRemainingTime();           // seconds; -1: none is on its way

private:
    void Start() override { StartUp(); }
    void OnApplicationFocus(bool hasFocus) override;
    static bool IsFirstBannerDue();
    Task StartUp();
    Task OfferAtFirstLaunch();
    Task PollPurchase(const StoreItemMetaVask* plan);
    Task RefreshSoon();
    Task AskServer();
    void Refresh();
    void TakeInfo(const SubscriptionInfo& reported);
    void CountDown();
    void SetSubscription(bool value);
    static void TryGiveReward();

    bool m_isSubscribed = false;
    SubscriptionInfo m_info;
    int64_t m_end = 0;                                 // seconds on the device's calendar
    std::optional<int64_t> m_endByServer;              // the same; of the account's last one
    std::string m_askedFor;                            // the player whose subscription the server was asked for
    bool m_hasServerAnswered = false;
    Task m_poll, m_delayedRefresh;
    Subscription m_purchaseFailed, m_signedIn;
};

struct UIVIPInfoWindowContext                          // its screen is UIVIPLevelsContext
{
    static bool IsAvailable();
    static void Show();

    // Spare
    static std::string GetVIPLevelNameVIP(const VIPLevelsMetaVask* level) { return VIPService::GetVIPLevelName(level, "VIP"); }
};

struct StoreWindows                                    // for the rules of the store; null: there was nothing to show
{
    static BaseContext* ShowSubscriptionReward(ContextOwner& screens, int soft, int hard);
    static BaseContext* ShowBanner(ContextOwner& screens, const StoreItemMetaVask& item);
    static BaseContext* ShowBanner(ContextOwner& screens, const SpecialOfferGroupInfo& group);
    static void ShowVIPGift(const VIPDeliveryMetaVask& delivery, RaceType specialRaceType);
};

// The garage's seller: money for a price that the player cannot pay, and for a day all parts of one level for his car.
class SalesService : public Component
{
public:
    Signal<const StoreItemMetaVask&, SellerShowingType> CashOfferFoundEvent;
    Signal<const CarPartsPackOffer&> CarPartsPackOfferFoundEvent;
    Signal<> TimersUpdatedEvent;
    bool interrupts = true;                            // offers, gifts of VIP, posters of events: the driver of tests switches them off
    float globalTimerBetweenBannerShows = -1;          // seconds until any offers button may show its teaser again

    void CheckCarPartsOffer(int carId);
    static bool CarUpgradesPackPurchased(const PurchaseableStoreItem& pack);
    static bool IsOpen(const CarPartsPackOffer& offer);                // no longer when he has fitted most of its parts himself
    static bool IsPackOfNoUse(const PurchaseableStoreItem& unit);      // its car is sold, or has all its parts; false for other items
    static std::string MakeTimerName(int carId, int packLevel);
    static int64_t GetTimeLeft(const std::string& timerName);          // of an offer, in seconds

private:
    void Start() override;
    Task KeepTimersUpdated();
    void UpdateTimers();

    Subscriptions m_subscriptions;
};

// Items that are sold only while conditions hold, often only for a time. They come in groups: store/SpecialOffers.h.
class SpecialOffersManager : public Component
{
public:
    using Group = std::shared_ptr<SpecialOfferGroupInfo>;
    using Items = std::vector<const StoreItemMetaVask*>;

    Signal<> RefreshedEvent;

    static bool IsReady();                             // not before the lessons are over
    static const std::vector<Group>& availableGroupsAll();             // whose conditions hold
    static const std::vector<Group>& actualGroups();                   // the same, with only the latest of the Progress groups
    static void RefreshOffers();

    static const StoreItemMetaVask* FindStoreItem(int id);             // of a type that offers sell
    static const StoreItemMetaVask* FindSpecialStoreItemByCar(int carId);              // on offer or not
    static const SpecialOfferMeta* GetAssociatedOfferMeta(const StoreItemMetaVask& item);
    static Items GetStoreItemsInSameGroup(const StoreItemMetaVask& item);
    static Items GetStoreItemsForShop();               // each call draws another Always offer
    static int CalcDiscountPercent(const StoreItemMetaVask& item);     // may be below 0

    // `obsoleteByProgress` counts earlier Progress groups too.
    static bool IsOfferAvailable(const StoreItemMetaVask& item, bool obsoleteByProgress = true);
    static bool IsOfferAvailable(const SpecialOfferGroupInfo& group, bool obsoleteByProgress = true);
    static bool IsOfferIsAlreadyOwned(const StoreItemMetaVask& item);
    static bool IsBlockedByTimeOut(bool allowRestartTimer, const StoreItemMetaVask& item);

    // Banners. After one, its category rests.
    static Group GetFirstReadyGroup();
    static void RestartGroupTimer(const SpecialOfferGroupInfo& group);

    static void ShowCard(SceneObject& place, const StoreItemMetaVask& offer);          // as large as that widget
    static void ShowInShop(const StoreItemMetaVask& offer, ShopEnteredReasonType reason);

    // Spare: spare/SpecialOffers.cpp
    static const StoreItemMetaVask* FindAvailableSpecialStoreItemByCar(int carId);

private:
    void Awake() override;
    void Start() override;
    void BeginSession();
    void MakeGroups();
    void OnPurchased(const StoreItemMetaVask& item);
    void SortOutGroups();
    static void SpawnBannerForNextShow();

    std::shared_ptr<SpecialOfferGenerator> m_generatorAlways;          // null until it is ready
    std::vector<Group> m_groups, m_availableGroupsAll, m_actualGroups;
    Subscriptions m_subscriptions;
};

// Real money. A product id is an item's `storeItemId`, or one of its overrides.
struct PurchaseService
{
    static bool IsStoreOk();                           // the platform's store has answered
    static const StoreItemMetaVask* FindStoreItem(const std::string& productId);

    // Empty, or -1, until the store has answered, and for what it does not sell.
    static std::string GetLocalizedPriceString(const std::string& productId);
    static float GetLocalizedPrice(const std::string& productId);
    static std::optional<SubscriptionInfo> GetSubscriptionInfo(const std::string& productId = {}); // none: never bought; "": any

    // The price before the discount, written like the given one: "$4.99" at 50 is "$9.98". Empty when there is none.
    static std::string CreateOldPriceFrom(const std::string& priceString, int discountPercent);

    // One-time offers that were bought on this device, and that a profile from the server lacked.
    static bool IsRestorePurchaseEnabled();
    static bool RestorePurchases();                    // whether any came back

    // Spare: spare/Store.cpp
    static std::string GetProductCurrencyCode(const std::string& productId);
};

// The one way to buy an item of the store: check, charge, grant, report.
struct ShopManager
{
    using Callback = std::function<void(const PurchaseableStoreItem&)>;                // may be empty
    using Items = std::vector<const StoreItemMetaVask*>;

    // One of the two is called; with `showModalResult` only when the player has closed the dialog. `isFree` is for what costs
    // GoldAndFree.
    static void Buy(const PurchaseableStoreItem& unit, Callback onSuccess, Callback onFail, bool showModalResult,
                    bool isFree = false);
    static void Buy(const StoreItemMetaVask& item) { Buy({&item}, {}, {}, true); }

    static bool CanGrant(const PurchaseableStoreItem& unit);
    static bool GrantPurchase(const PurchaseableStoreItem& unit);      // what was paid for, with all that a purchase brings
    static bool OnBoughtItem(const PurchaseableStoreItem& unit);       // the item alone, as a present
    static bool IsAlreadyBought(const StoreItemMetaVask& item);        // a one-time offer
    static bool IsSpecialAllreadyBought(const StoreItemMetaVask& item);                // or its car is owned

    static Items GetStoreItems(StoreItemType type);    // what that tab shows
    static const StoreItemMetaVask* GetFirstSuitableStoreItem(StoreItemType type, int value);      // with so many coins or so much gold
    static bool IsTimedStoreItemsAvailable(StoreItemType type);

    // Coins for a video. The items take turns, and each has a wait of its own.
    static Items GetAllFreeCashItems();
    static const StoreItemMetaVask* GetDueFreeCashItem();              // null while the next one waits
};

struct UIVIPSelectWindowContext                        // its screen is UIVIPPurchaseContext
{
    static void Show(int vipLevel);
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
