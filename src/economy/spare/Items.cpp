/*
 * Holds the inventory's less frequent operations, the behaviour of single items, and helpers for
 * containers and loot. Changes to the list go through the saved data that Inventory owns, while
 * items adjust only their own fields. Random items settle their id once, and what depends on the
 * id is worked out afterwards.
 */
#include "economy/spare/Items.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/items/ContainerUtils.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventorySaveData.h"
#include "economy/items/InventoryUtils.h"
#include "engine/Utf8.h"
#include <fmt/format.h>

// What is held

void Inventory::RemoveItems(const InventoryItems& removed)
{
    for (const InventoryItemPtr& item : InventoryItems(removed))       // a copy: it may be the inventory's own list
        HiddenRemoval(*item);
    // Saving and telling wait until all items are gone, so a long list costs one save and
    // listeners see the finished result.
    Save();
    TellListChanged();
}

void Inventory::RemoveAbsolute(const InventoryItemPtr& entry)
{
    // The argument may refer to an element of this very list, which erasing would overwrite, so a
    // copy is compared. The match is by pointer: another entry with the same id stays.
    if (std::erase(m_saves->items, InventoryItemPtr(entry)) > 0)
        Save();
}

void Inventory::RemoveAll(const Predicate& predicate)
{
    std::erase_if(m_saves->items, [&](const InventoryItemPtr& entry) { return predicate(*entry); });
}

void Inventory::RemoveAllOwnedCarDrawings()
{
    RemoveAll([](const InventoryItem& item)
    {
        // A drawing's car is known only through its string id, so the type is tested before the id
        // is read.
        return item.type == InventoryItemType::CarDrawing && CarServiceManager::IsCarOwned(InventoryUtils::GetCarId(item.stringId));
    });
}

void Inventory::Replace(const InventoryItem& item)
{
    // Only an item already held is replaced; an unknown id changes nothing and raises no event.
    const InventoryItemPtr entry = GetItem(item.stringId);
    if (!entry)
        return;
    entry->Replace(item);
    // Raised after the entry has changed, so a listener that reads the inventory finds the new
    // values.
    InventoryItemChangedEvent.Raise(item);
    InventoryChangedEvent.Raise();
    Save();
}

bool Inventory::HasBooster(BoosterType boosterType, int count) const
{
    const auto booster = GetBooster(boosterType);
    return booster && booster->IsEnough(count);
}

int Inventory::GetNotSeensCount() const
{
    // Counts entries, not amounts: an unseen stack of 50 adds 1.
    return int(std::ranges::count(items(), false, &InventoryItem::seen));
}

std::shared_ptr<InventoryItemCarPart> Inventory::GetCarPart(UpgradeName upgradeType, int level) const
{
    // Null both when nothing is held under that id and when the entry is not a car part.
    return std::dynamic_pointer_cast<InventoryItemCarPart>(GetItem(InventoryUtils::GetCarPartStrinId(upgradeType, level)));
}

// Items

std::string InventoryItem::GetLocalizedShortDescription(int amount) const
{
    constexpr std::pair<InventoryItemType, const char*> keys[] = {
        {InventoryItemType::CarDrawing, "#ui_gacha_filter_car_drawings"},
        {InventoryItemType::CarPart, "#ui_gacha_filter_car_parts"},
        {InventoryItemType::Fuel, "#ui_gacha_filter_fuel"},
        {InventoryItemType::Booster, "#ui_gacha_filter_boosters"},
        {InventoryItemType::Container, "#ui_containers"},
    };
    for (const auto& [kind, key] : keys)
        if (kind == type)
            return fmt::format("{} x{}", InCapitals(LocDB::Get(key)), amount < 0 ? count : amount);
    return {};
}

// Takes over the id, type and clamped count; whether the item has been seen stays as it was.
void InventoryItem::Replace(const InventoryItem& item)
{
    stringId = item.stringId;
    type = item.type;
    count = ClampAmount(item.count);
}

bool InventoryItem::RemoveAndGetIsOver(int amount)
{
    Remove(amount);
    return IsOver();
}

void InventoryItemContainer::SilentOpenAll() const
{
    const std::string id = stringId;                   // the inventory lets go of an entry that runs out
    ContainerUtils::Open(id, Service<Inventory>().GetCount(id));
}

void InventoryItemBooster::GenerateIfRandom()
{
    // Clears the flag as it reads it, so a second call cannot roll another item.
    if (!std::exchange(isRandom, false))
        return;
    stringId = InventoryUtils::GenerateRandomIfNeed(stringId);
    // Must follow the new id, since the type is read from it.
    boosterType = InventoryUtils::GetBoosterType(stringId);
}

void InventoryItemCarPart::GenerateIfRandom()
{
    if (!std::exchange(isRandom, false))
        return;
    stringId = InventoryUtils::GenerateRandomIfNeed(stringId);
    // The kind comes from the id that was just settled, so this too must be last.
    upgradeType = InventoryUtils::GetCarUpgradeType(stringId);
}

int InventoryUtils::ExtractItemCarPartLevel(const DropItems& drops)
{
    // The first car part whose id holds a level decides; -1 marks an id without one. Drops with no
    // such part give 1.
    for (const DropItem& drop : drops.items)
        if (drop.stringId.find(InventoryIDs::CAR_PART_PREFIX) != std::string::npos && ExtractItem_Level(drop.stringId, -1) != -1)
            return ExtractItem_Level(drop.stringId, -1);
    return 1;
}

// Containers

std::string ContainerIDs::GetContainerPrePack_1_52(int number)
{
    // A number outside the range gets the nearest existing pack, so late chapters share the last
    // one.
    return CONTAINER_PRE_PACK_152_PREFIX + std::to_string(std::clamp(number, CONTAINER_PRE_PACK_152_MIN, CONTAINER_PRE_PACK_152_MAX));
}

Color ContainerUtils::GetContainerColor(DB::ContainerType type)
{
    return InventoryUtils::GetItemLevelColor(int(type));
}

std::string ContainerUtils::MakePrePackContainerNameForChapter(int chapterId, int chapterStep)
{
    // Whole division puts chapters into groups: with a step of 5, chapters 0 to 4 give 1, and
    // chapter 7 gives 12 / 5 = 2. The step must not be 0.
    return ContainerIDs::GetContainerPrePack_1_52((chapterId + chapterStep) / chapterStep);
}

std::string GeneratedLoot::ToString() const
{
    std::string text = "[Gacha-Loot] " + ::ToString(type) + (IsEmpty() ? " is Empty" : ": ");
    if (type != DB::ContainerType::None)
        for (const InventoryItemPtr& item : m_items)
            text += fmt::format("{} - {} = {}, ", ::ToString(item->type), item->stringId, item->count);
    return text;
}

std::string InventoryItem::ToString() const
{
    return fmt::format("InventoryItem type: {}:, id: {}, count: {}", ::ToString(type), stringId, count);
}
