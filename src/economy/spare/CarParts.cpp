/*
 * Decides whether the player holds enough spare parts for an upgrade and sells him the missing
 * ones for hard currency. The count held is first sorted into a progress type, and the price, the
 * check and the purchase all build on that. Missing parts can be bought only from the half count
 * upwards.
 */
#include "core/Service.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include <fmt/format.h>

int InventoryUtils::GetPrice(std::string_view id)
{
    const InventoryMetaVask* row = FindItem(id);
    // An unknown item gives -1, which the callers below treat as having no price.
    return row ? row->costValue : -1;
}

std::string InventoryUtils::GetCarPartIdAsRandom(int level)
{
    return fmt::format("{}{}", InventoryIDs::CAR_PART_RND_PREFIX, level);
}

bool CarDrawingsAndPartsUtils::IsUpgradeAvaliableForBuying(const InventoryItem* part, int requiredPartsCount, bool allowHalfPartsBuy)
{
    const CarPartsProgressType progress = GetCarPartsProgressType(part, requiredPartsCount);
    // True when nothing is required or all parts are held. The range between depends on
    // allowHalfPartsBuy, and below half it is always false.
    return progress == CarPartsProgressType::MoreThanHalf ? allowHalfPartsBuy : progress != CarPartsProgressType::LessThanHalf;
}

CarPartsProgressType CarDrawingsAndPartsUtils::GetCarPartsProgressType(const InventoryItem* part, int requiredPartsCount)
{
    // Tested first, so an upgrade that needs no parts passes even when the player holds no such
    // item.
    if (requiredPartsCount < 1)
        return CarPartsProgressType::NotRequired;
    // A missing entry counts as less than half, while a count equal to the half count already
    // belongs to MoreThanHalf.
    if (!part || part->count < GetHalfPartsCount(requiredPartsCount))
        return CarPartsProgressType::LessThanHalf;
    return part->count < requiredPartsCount ? CarPartsProgressType::MoreThanHalf : CarPartsProgressType::Full;
}

CarPartsProgressType CarDrawingsAndPartsUtils::GetCarPartsProgressType(int carId, UpgradeName upgradeType, int upgradeLevel)
{
    return GetCarPartsProgressType(Service<Inventory>().GetCarPart(upgradeType, upgradeLevel).get(),
                                   GetCarPartsRequiredCount(carId, upgradeType, upgradeLevel));
}

int CarDrawingsAndPartsUtils::GetBuyMissingCarPartsPrice(int carId, UpgradeName upgradeType, int upgradeLevel)
{
    // Past this line the part exists and its count is below the required one, so it can be read
    // without a null check and at least one is missing.
    if (GetCarPartsProgressType(carId, upgradeType, upgradeLevel) != CarPartsProgressType::MoreThanHalf)
        return -1;
    const auto part = Service<Inventory>().GetCarPart(upgradeType, upgradeLevel);
    // Held in 64 bits so that the product cannot overflow before it is clamped. At 20 each, with
    // 10 required and 7 held, the price is 20 * 3 = 60.
    const int64_t each = InventoryUtils::GetPrice(part->stringId);
    return each > 0 ? ClampAmount(each * (GetCarPartsRequiredCount(carId, upgradeType, upgradeLevel) - part->count)) : -1;
}

MissingPartsRefusal CarDrawingsAndPartsUtils::CheckMissingCarParts(int carId, UpgradeName upgradeType, int upgradeLevel)
{
    const CarPartsProgressType progress = GetCarPartsProgressType(carId, upgradeType, upgradeLevel);
    if (progress != CarPartsProgressType::MoreThanHalf)
        return progress == CarPartsProgressType::LessThanHalf ? MissingPartsRefusal::TooFewHeld : MissingPartsRefusal::NothingMissing;
    const int price = GetBuyMissingCarPartsPrice(carId, upgradeType, upgradeLevel);
    // Covers the -1 for an item without a price, so parts are never given away for nothing.
    if (price < 1)
        return MissingPartsRefusal::NoPrice;
    return MoneyManager::main().IsEnoughHard(price) ? MissingPartsRefusal::None : MissingPartsRefusal::NotEnoughHard;
}

MissingPartsRefusal CarDrawingsAndPartsUtils::BuyMissingCarParts(int carId, UpgradeName upgradeType, int upgradeLevel)
{
    // Nothing is changed on a refusal. Once the check has passed, the entry exists and the balance
    // covers the price.
    if (const MissingPartsRefusal refusal = CheckMissingCarParts(carId, upgradeType, upgradeLevel); refusal != MissingPartsRefusal::None)
        return refusal;
    Inventory& inventory = Service<Inventory>();
    // The price must be taken before the count is raised: with all parts held,
    // GetBuyMissingCarPartsPrice returns -1.
    MoneyManager::main().SubHard(GetBuyMissingCarPartsPrice(carId, upgradeType, upgradeLevel));
    // Sets the count to exactly the required number, which is what the price paid for.
    inventory.GetCarPart(upgradeType, upgradeLevel)->count = GetCarPartsRequiredCount(carId, upgradeType, upgradeLevel);
    inventory.Save();
    return MissingPartsRefusal::None;
}
