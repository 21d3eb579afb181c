/*
 * Plain data for listeners. CarSpecs and UpgradeMetaVask are only declared here, so code that
 * reads through the pointers must include their definitions itself.
 */
#pragma once
// News of cars, upgrades and prices, on the global event bus.
#include "core/GlobalEventSystem.h"

struct CarSpecs;
struct UpgradeMetaVask;
enum class UpgradeName : int;

struct CarPurchasedChangeEvent { int id; bool isPurchased; int ownedCarsCount; };
struct CarSaleEvent { int id; };
struct UpgradeCategoryChangedEvent { UpgradeName upgradeName; };
struct UpgradeInstalledEvent { int carId; UpgradeName upgradeName; int upgradeLevel; };
// Holds a bare pointer: this struct neither copies the specs nor frees them.
struct CarSpecsFullChangedEvent { const CarSpecs* specs; bool isPreview; };
struct CarSpecsChangedEvent { const CarSpecs* specs; const UpgradeMetaVask* upgrade; bool isMax; };
struct CarUpgradeOfferEvent { bool active; };
struct MechanicsCountChangedEvent { int freeCount; int maxCount; };
struct ShowingCarUpgradesEvent { int carId; };
struct HidingCarUpgradesEvent {};
