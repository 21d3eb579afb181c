/*
 * Builds the items of each kind and finds their icons and texts. The constructors derive extra
 * fields, such as the car, the upgrade level or the container type, from the id; the getters then
 * look up table rows and localized texts by these fields at each call. A booster, car or upgrade
 * without a row gives an empty text instead of failing. The base class can stand for any id and
 * count, but carries none of the extra fields.
 */
#include "economy/items/InventoryItem.h"
#include "data/texts/LocDB.h"
#include "economy/boosters/BoostersManager.h"
#include "economy/items/ContainerUtils.h"
#include "economy/items/InventoryUtils.h"
#include <fmt/format.h>

// The chance that a container preview sets is not among the described fields.
DESCRIBE(InventoryItem, FIELD(type), FIELD(stringId), FIELD(seen), FIELD(count));
DESCRIBE(InventoryItemBooster, BASE(InventoryItem), FIELD(boosterType), FIELD(isRandom));
DESCRIBE(InventoryItemCarDrawing, BASE(InventoryItem), FIELD(carId));
DESCRIBE(InventoryItemCarPart, BASE(InventoryItem), FIELD(upgradeType), FIELD(upgradeLevel), FIELD(isRandom));
DESCRIBE(InventoryItemContainer, BASE(InventoryItem), FIELD(containerType));
DESCRIBE(InventoryItemFuel, BASE(InventoryItem));

// Makes a plain base object whatever the id, which is enough for Inventory::Spend, where only id
// and count matter. The id is copied, not moved, because GetItemType reads it in the same argument
// list, whose order of evaluation is not fixed.
InventoryItem::InventoryItem(std::string id, int amount) : InventoryItem(InventoryUtils::GetItemType(id), id, amount)
{
}

// Meant for coins and gold: both get their fixed id, so that piles of them combine. For any other
// kind the id stays empty.
InventoryItem::InventoryItem(InventoryItemType kind, int amount)
    : InventoryItem(kind, kind == InventoryItemType::Soft ? InventoryIDs::SOFT : kind == InventoryItemType::Hard ? InventoryIDs::HARD : "", amount)
{
}

std::string InventoryItem::GetIcon() const
{
    return type == InventoryItemType::CarDrawing ? "car_drawing" : stringId;
}

// Boosters

InventoryItemBooster::InventoryItemBooster(const std::string& id, int amount)
    : InventoryItem(InventoryItemType::Booster, id, amount), boosterType(InventoryUtils::GetBoosterType(id)),
      isRandom(InventoryUtils::IsBoosterRandomId(id))
{
}

std::string InventoryItemBooster::GetName() const
{
    // Only nitro recovery has a name, made from its value: 3 gives "x3".
    const BoosterMetaVask* booster = BoosterMetaVask::Of(boosterType);
    return booster && BoostersManager::IsNitroRecovery(boosterType) ? fmt::format("x{}", booster->value) : "";
}

std::string InventoryItemBooster::GetDescription() const
{
    const BoosterMetaVask* booster = BoosterMetaVask::Of(boosterType);
    return booster ? booster->GetDescription() : "";
}

// Drawings

InventoryItemCarDrawing::InventoryItemCarDrawing(const std::string& id, int amount)
    : InventoryItem(InventoryItemType::CarDrawing, id, amount), carId(InventoryUtils::GetCarId(id))
{
}

std::string InventoryItemCarDrawing::GetName() const
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    return car ? car->name : "";
}

std::string InventoryItemCarDrawing::GetDescription() const
{
    return LocDB::Get("#ui_car_drawing_description");
}

// Car parts

static std::string TextOfUpgrade(const InventoryItemCarPart& part, std::string UpgradeMetaVask::*key)
{
    // The key is a pointer to a member and picks the column, so name and description share one
    // search by upgrade and level.
    const auto* row = BaseModel::Get<UpgradeMetaVask>([&part](const UpgradeMetaVask& upgrade)
    {
        return upgrade.upgradeName == part.upgradeType && upgrade.upgradeLevel == part.upgradeLevel;
    });
    return row ? LocDB::Get(row->*key) : "";
}

InventoryItemCarPart::InventoryItemCarPart(const std::string& id, int amount)
    : InventoryItem(InventoryItemType::CarPart, id, amount), upgradeType(InventoryUtils::GetCarUpgradeType(id)),
      upgradeLevel(InventoryUtils::ExtractItem_Level(id, 1)), isRandom(InventoryUtils::IsCartPartRandomId(id))
{
}

std::string InventoryItemCarPart::GetIcon() const
{
    // Cuts at the last underscore, so "engine_3" gives "engine". An id without one stays whole,
    // since rfind then gives npos and substr takes everything.
    return stringId.substr(0, stringId.rfind('_'));    // one picture for all levels
}

std::string InventoryItemCarPart::GetName() const
{
    return TextOfUpgrade(*this, &UpgradeMetaVask::locName);
}

std::string InventoryItemCarPart::GetDescription() const
{
    return TextOfUpgrade(*this, &UpgradeMetaVask::locDesc);
}

// Containers

InventoryItemContainer::InventoryItemContainer(const std::string& id, int amount)
    : InventoryItem(InventoryItemType::Container, id, amount), containerType(ContainerUtils::GetContainerType(id))
{
}

std::string InventoryItemContainer::GetIcon() const
{
    // Goes by the type and not by the item's own id, so containers of one type share their
    // picture, name and description. The type was looked up when the item was built and is None
    // for an unknown id.
    return InventoryIDs::GetContainerStringId(containerType);
}

std::string InventoryItemContainer::GetName() const
{
    return LocDB::Get("#" + InventoryIDs::GetContainerStringId(containerType) + "_name");
}

std::string InventoryItemContainer::GetDescription() const
{
    return LocDB::Get("#" + InventoryIDs::GetContainerStringId(containerType) + "_description_full");
}

// Fuel

std::string InventoryItemFuel::GetName() const
{
    return LocDB::Get("#ui_gTopFuel");
}

std::string InventoryItemFuel::GetDescription() const
{
    return LocDB::Get("#ui_fuel_description");
}
