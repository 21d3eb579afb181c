/*
 * Plain structs for GlobalEventSystem, where the type of the struct is what a listener subscribes
 * to, so the shop and its listeners need not know each other. Items, levels and deliveries travel
 * as raw pointers that own nothing, and the three outcomes of a purchase share PurchaseInfo.
 */
#pragma once
// News of the shop, on the global event bus.
#include "core/GlobalEventSystem.h"
#include <cstdint>
#include <string>

struct StoreItemMetaVask;
struct SubscriptionAdvantages;
struct VIPDeliveryMetaVask;
struct VIPLevelsMetaVask;
enum class RaceType : int;
enum class ShopEnteredReasonType : int;
enum class StoreItemType : int;

enum class SellerShowingType : int { Right, Left };
enum class VIPBoughtType : int { Points, Hard, Real };

struct ShowingSomeCostEvent { int costValue; StoreItemType storeItemType; bool availableForSale; SellerShowingType showingType; };
struct HidingSomeCostEvent {};
struct ShowingSellerBannerEvent { std::string tag; };
struct ShopEnteredEvent { ShopEnteredReasonType reason; };
struct PurchaseInfo { const StoreItemMetaVask* storeItem; ShopEnteredReasonType reason; };
struct PurchasesNowAvailable {};
struct PurchaseRequestedEvent { PurchaseInfo info; };
struct PurchaseSuccessfulEvent { PurchaseInfo info; };
struct PurchaseFailedEvent { PurchaseInfo info; };
// SetSubscription points advantages at a local variable, so a listener that wants to keep them
// must copy the struct. When value is false they are the default ones.
struct SubscribeChangeEvent { bool value; const SubscriptionAdvantages* advantages; };
struct SubscriptionTimeChangeEvent { int64_t remainingSeconds; std::string timeAsString; };
struct VIPLevelChangedEvent { const VIPLevelsMetaVask *newLevel, *oldLevel; };     // null: none
struct VIPDurationChangedEvent { int64_t remainingSeconds; };
struct VIPBoughtEvent { const VIPLevelsMetaVask* level; const VIPDeliveryMetaVask* delivery; VIPBoughtType type; };
struct VIPBonusEvent { const VIPLevelsMetaVask* level; const VIPDeliveryMetaVask* delivery; RaceType specialRaceType; };
