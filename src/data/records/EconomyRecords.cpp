/*
 * Describes boosters, inventory, store items, special offers and VIP levels field by field, and
 * holds the few rules that need more than one field. A store item is sorted into special offers
 * and into a product type for the platform's store from its own fields alone. An offer's condition
 * is tested against facts about the player that the caller gathers beforehand, so nothing here
 * looks the player up.
 */
#include "data/records/EconomyRecords.h"

// None comes last, with the value 9, so a booster whose type was never set counts as NitroRecovery
// and not as None.
DESCRIBE_ENUM(BoosterType, NitroRecovery, RPM, MoreTime, AntiKnockout, CleanRideTouch, RacePointSkip, NitroRecovery2,
              IncreasedDamageToRivals, SlowDownRivals, None);

DESCRIBE(BoosterMetaVask, BASE(DbItem), FIELD(name), FIELD(type), FIELD(value), FIELD(goldCost));

const BoosterMetaVask* BoosterMetaVask::Of(BoosterType type)
{
    return BaseModel::Get<BoosterMetaVask>([type](const BoosterMetaVask& booster) { return booster.type == type; });
}

DESCRIBE_ENUM(InventoryItemType, None, Custom, Soft, Hard, CarDrawing, CarPart, Fuel, Booster, Container, All);

DESCRIBE(InventoryMetaVask, BASE(DbItem), FIELD(stringId), FIELD(type), FIELD(name), FIELD(costValue), FIELD(rarity));

// The values have gaps, so a place in this list is not the value: Subscription is 12, but
// FreeRideStages, right after it, is 100.
DESCRIBE_ENUM(StoreItemType, Common, Soft, Hard, Fuel, Special, Reward, Containers, Mechanics, FreeRaceStages, VIP,
              CarUpgradesPack, CrossPromo, Subscription, FreeRideStages, FreeRideTrackSetings, TimedEvent,
              TimedEventCar, BodyKits);
DESCRIBE_ENUM(CostType, RealMoney, Gold, Ads, Free, Soft, VIP, Subscription, GoldAndFree);
DESCRIBE_ENUM(FuelBonusType, RefuelToMax, AddFuel, UpgradeMax, AddFuelToMax);

DESCRIBE(BodyKitStoreParams, FIELD(carId), FIELD(bodyKitId));
DESCRIBE(StoreItemMetaVask, BASE(DbItem), FIELD(name), FIELD(isNameVisible), FIELD(isDescriptionVisible),
         FIELD(description), FIELD(itemType), FIELD(innerProduct), FIELD(storeItemId), FIELD(overrideIOSId),
         FIELD(overrideGPId), FIELD(moneyBonus), FIELD(goldBonus), FIELD(fuelBonusType), FIELD(fuelBonus),
         FIELD(bonusPercent), FIELD(bonusPriority), FIELD(carId), FIELD(bodyKits), FIELD(isOneTimerOffer),
         FIELD(costType), FIELD(costValue), FIELD(timeOutMinutes), FIELD(timeOutManualControl), FIELD(container),
         FIELD(sort), FIELD(countToBuy));

DESCRIBE_ENUM(SpecialOfferCategory, Basic, Always, Progress, CrossPromo);
// The values start at 1, so a condition that was never given a type holds 0, which is none of
// these.
DESCRIBE_ENUM(SpecialOfferStateConditionType, ExpLevelReached, NoSuccessfulPurchases, StageIdPassed);

DESCRIBE(SpecialOfferStateCondition, FIELD(conditionType), FIELD(conditionValue));
DESCRIBE(SpecialOfferMeta, BASE(DbItem), FIELD(name), FIELD(shopItemId), FIELD(category), FIELD(showAsBanner),
         FIELD(chanceInCategory), FIELD(group), FIELD(openConditions), FIELD(resourcesId));

DESCRIBE_ENUM(GameStoreType, None, AppStore, GooglePlay, HuaweiAppGallery);

DESCRIBE(GameStorePrivilegesMetaVask, BASE(DbItem), FIELD(name), FIELD(available), FIELD(store), FIELD(cars),
         FIELD(reward));
DESCRIBE(VIPLevelsMetaVask, BASE(DbItem), FIELD(upgradeDeliveryBoost), FIELD(softIncomeBoost),
         FIELD(delivery30realId), FIELD(deliveryPermRealId));
DESCRIBE(QualityMetaVask, BASE(DbItem), FIELD(name), FIELD(gflops));

bool StoreItemMetaVask::IsSpecialOffer() const
{
    // The type Special is not enough by itself: such an item also needs a car or "mech" in its
    // name. Likewise an item of type BodyKits counts only when its list of kits is not empty.
    return IsSpecialOfferCar() || IsSpecialOfferMechanic() || IsSpecialOfferCrossPromo() || IsSubscription() || IsSpecialOfferBodyKits();
}

ProductType StoreItemMetaVask::productType() const
{
    // Subscriptions are tested first, so isOneTimerOffer has no say in them.
    if (IsSubscription())
        return ProductType::Subscription;
    return isOneTimerOffer ? ProductType::NonConsumable : ProductType::Consumable;
}

bool SpecialOfferStateCondition::IsSatisfied(const OfferFacts& player) const
{
    switch (conditionType)
    {
    // conditionValue is a float and loses its fraction here, so 5.9 asks for level 5.
    case SpecialOfferStateConditionType::ExpLevelReached: return player.level >= int(conditionValue);
    case SpecialOfferStateConditionType::NoSuccessfulPurchases: return !player.hasSuccessfulPurchases;
    // hasPassedStage must be set before such a condition is tested, since calling an empty
    // std::function throws. The other conditions do not touch it.
    case SpecialOfferStateConditionType::StageIdPassed: return player.hasPassedStage(int(conditionValue));
    }
    // A type outside the cases, such as the unset 0, sets no demand and counts as met.
    return true;
}
