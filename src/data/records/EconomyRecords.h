#pragma once
// What the player spends and buys: boosters, inventory, the store's items and offers, VIP levels, quality levels.
#include "data/Database.h"
#include "data/records/RewardRecords.h"
#include <functional>

enum class BoosterType : int
{
    NitroRecovery, RPM, MoreTime, AntiKnockout, CleanRideTouch, RacePointSkip, NitroRecovery2,
    IncreasedDamageToRivals, SlowDownRivals, None,
};

struct BoosterMetaVask : DbItem
{
    std::string name;                      // part of its text keys, and of its item's id
    BoosterType type{};
    float value = 0;                       // seconds for MoreTime, a factor for IncreasedDamageToRivals
    int goldCost = 0;

    static const BoosterMetaVask* Of(BoosterType type);                // null: the table has none

    void SetId(int id) { m_id = id - 1; }  // counted from 1, kept from 0
    std::string ItemId() const { return "booster_" + name; }           // in the inventory; its picture has that name too
    std::string GetNameTag() const { return "#ui_wm_" + name + "_booster"; }
    std::string GetDescriptionTag() const { return GetNameTag() + "_description"; }
    std::string GetName() const;           // both in the player's language
    std::string GetDescription() const;
};

enum class InventoryItemType : int { None, Custom, Soft, Hard, CarDrawing, CarPart, Fuel, Booster, Container, All = 10000 };

struct InventoryMetaVask : DbItem
{
    std::string stringId;
    InventoryItemType type = InventoryItemType::None;
    std::string name;
    int costValue = 0;
    int rarity = 0;                        // 0, common, to 5

    const std::string& Label() const { return stringId; }
};

enum class StoreItemType : int
{
    Common, Soft, Hard, Fuel, Special, Reward, Containers, Mechanics, FreeRaceStages, VIP, CarUpgradesPack, CrossPromo, Subscription,
    FreeRideStages = 100, FreeRideTrackSetings = 101, TimedEvent = 200, TimedEventCar = 201, BodyKits = 300,
};

enum class CostType : int { RealMoney, Gold, Ads, Free, Soft, VIP, Subscription, GoldAndFree };
enum class FuelBonusType : int { RefuelToMax, AddFuel, UpgradeMax, AddFuelToMax };
enum class ProductType : int { Consumable, NonConsumable, Subscription };     // of the platform's store

struct BodyKitStoreParams
{
    int carId = 0;
    int bodyKitId = 0;
};

struct StoreItemMetaVask : DbItem
{
    std::string name;                      // key of the title, and part of the timer's name
    bool isNameVisible = false, isDescriptionVisible = false;
    std::string description;
    StoreItemType itemType = StoreItemType::Common;
    bool innerProduct = false;             // unknown to the platform's store
    std::string storeItemId;               // in the platform's store
    std::string overrideIOSId, overrideGPId;
    int moneyBonus = 0, goldBonus = 0;
    FuelBonusType fuelBonusType = FuelBonusType::RefuelToMax;
    int fuelBonus = 0;
    int bonusPercent = 0;
    int bonusPriority = 0;                 // colour of the bonus sticker, from 1
    int carId = -1;
    std::vector<BodyKitStoreParams> bodyKits;
    bool isOneTimerOffer = false;
    CostType costType = CostType::RealMoney;
    int costValue = 0;
    int timeOutMinutes = 0;                // 0: on sale without end
    bool timeOutManualControl = false;     // the store starts the timer
    int container = 0;                     // ContainerMetaVask
    int sort = 0;
    int countToBuy = 1;

    void SetId(int id) { m_id = id - 1; }  // counted from 1, kept from 0
    bool IsRewardItem() const { return itemType == StoreItemType::Reward; }
    bool IsSubscription() const { return itemType == StoreItemType::Subscription; }
    bool IsSpecialOfferCrossPromo() const { return itemType == StoreItemType::CrossPromo; }
    bool IsSpecialOfferCar() const { return itemType == StoreItemType::Special && carId != -1; }
    bool IsSpecialOfferMechanic() const { return itemType == StoreItemType::Special && name.find("mech") != std::string::npos; }
    bool IsSpecialOfferBodyKits() const { return itemType == StoreItemType::BodyKits && !bodyKits.empty(); }
    bool IsSpecialOffer() const;
    ProductType productType() const;
    bool HasContainer() const { return GetContainer() != nullptr; }
    const ContainerMetaVask* GetContainer() const { return BaseModel::GetById<ContainerMetaVask>(container); }

    // The time on sale. It goes on while the game is closed.
    std::string GetTimerName() const { return "StoreItem_" + name; }
    bool HasTimeout() const { return timeOutMinutes > 0; }
    void StartTimeOutTimer() const;
    void TryAutoStartTimeOutTimer() const;
    void RemoveTimeOutTimer() const;
    bool DoesTimerExist() const;
    int64_t GetTimeoutLeft() const;        // seconds
    int64_t GetTimeSinceEnd() const;       // below 0 before it
    bool IsTimeOver() const;

    // Spare
    const std::string& GetNameLocKey() const { return name; }
};

// Special offers

enum class SpecialOfferCategory : int { Basic, Always, Progress, CrossPromo };
enum class SpecialOfferStateConditionType : int { ExpLevelReached = 1, NoSuccessfulPurchases, StageIdPassed };

struct OfferFacts                          // what offers ask about the player
{
    int level = 1;
    bool hasSuccessfulPurchases = false;
    std::function<bool(int stageId)> hasPassedStage;
};

struct SpecialOfferStateCondition
{
    SpecialOfferStateConditionType conditionType{};
    float conditionValue = 0;              // a level or a stage id

    bool IsSatisfied(const OfferFacts& player) const;
};

struct SpecialOfferMeta : DbItem
{
    std::string name;
    int shopItemId = 0;                    // StoreItemMetaVask
    SpecialOfferCategory category = SpecialOfferCategory::Basic;
    bool showAsBanner = true;
    int chanceInCategory = 100;
    int group = -1;
    std::vector<SpecialOfferStateCondition> openConditions;   // empty: a passive offer
    int resourcesId = -1;                  // of its pictures

    bool IsSingletonOffer() const { return category == SpecialOfferCategory::Always || category == SpecialOfferCategory::Progress; }
    bool IsPassive() const { return openConditions.empty(); }
    bool IsActive() const { return !openConditions.empty(); }

    // Spare
    bool IsActiveAndHaveGroup() const { return group != -1 && IsActive(); }
};

enum class GameStoreType : int { None, AppStore = 10, GooglePlay = 20, HuaweiAppGallery = 21 };

struct GameStorePrivilegesMetaVask : DbItem   // granted once to who plays from one application store
{
    std::string name;
    bool available = true;                 // not read
    GameStoreType store = GameStoreType::None;
    std::vector<int> cars;
    DropReward reward;

    bool IsAvailable() const { return available; }
};

struct VIPLevelsMetaVask : DbItem          // 1 bronze, 2 silver, 3 gold
{
    int upgradeDeliveryBoost = 0;          // per cent off the delivery time of upgrades
    int softIncomeBoost = 0;               // per cent on top of coins won
    int delivery30realId = 0, deliveryPermRealId = 0;         // VIPDeliveryMetaVask: bought for 30 days, and for good

    std::string Label() const { return std::to_string(upgradeDeliveryBoost); }
    static bool IsValid(const VIPLevelsMetaVask* vip) { return vip && vip->id() >= 1 && vip->id() <= 3; }

    // Spare
    bool IsBronze() const { return id() == 1; }
    bool IsSilver() const { return id() == 2; }
    bool IsGold() const { return id() == 3; }
};

struct QualityMetaVask : DbItem            // of the picture
{
    std::string name;
    float gflops = 1;                      // what a device needs for it
};
