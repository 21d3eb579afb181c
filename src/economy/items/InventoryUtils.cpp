/*
 * Turns the text ids that grants are written in into item objects, and answers questions about
 * those ids. A reward passes through GenerateItems, which draws a concrete id for a random one
 * unless it is a preview, then through Create, which picks the class. Create can give null, so
 * whoever builds a list checks each result. The rest reads the record tables or takes the id
 * apart, and sorts and filters items for display.
 */
#include "economy/items/InventoryUtils.h"
#include "data/rules/StageKinds.h"
#include "economy/items/ContainerUtils.h"
#include "foundation/Shuffle.h"
#include "foundation/Texts.h"
#include <fmt/format.h>

namespace
{
// Read in both directions: from type to id, and from id to type. The names carry no level; that is
// appended after an underscore.
constexpr std::pair<UpgradeName, std::string_view> carPartIds[] = {
    {UpgradeName::AntiRoll, "car_part_antiroll"},
    {UpgradeName::Clutch, "car_part_clutch"},
    {UpgradeName::Crankshaft, "car_part_crankshaft"},
    {UpgradeName::Dampers, "car_part_dampers"},
    {UpgradeName::Differential, "car_part_differential"},
    {UpgradeName::Ecu, "car_part_ecu"},
    {UpgradeName::Exhaust, "car_part_exhaust"},
    {UpgradeName::Gearbox, "car_part_gearbox"},
    {UpgradeName::PistonBlock, "car_part_pistons"},
    {UpgradeName::Turbo, "car_part_turbo"},
    {UpgradeName::Wheels, "car_part_wheels"},          // the last is never drawn at random
};

// Its kind's place, then the order within the kind.
std::tuple<int, std::string, int> SortKeyOfItem(const InventoryItem& item)
{
    // Tuples compare from left to right: the kind's place, then the text, then the number. The
    // level is negated so that the better part comes first: of two turbos, level 3 gives -3 and
    // stands before level 1 with -1.
    if (item.type == InventoryItemType::Fuel)
        return {0, "", 0};
    if (const auto* drawing = dynamic_cast<const InventoryItemCarDrawing*>(&item))
        return {1, "", drawing->carId};
    if (const auto* part = dynamic_cast<const InventoryItemCarPart*>(&item))
        return {2, ToLower(ToString(part->upgradeType)), -part->upgradeLevel};
    if (const auto* booster = dynamic_cast<const InventoryItemBooster*>(&item))
        return {3, ToLower(ToString(booster->boosterType)), 0};
    // Containers, coins and gold all tie here, so a sort that is not stable may put them in any
    // order.
    return {4, "", 0};
}
}

// Ids

std::string InventoryIDs::GetContainerStringId(DB::ContainerType type)
{
    using Type = DB::ContainerType;
    constexpr std::pair<Type, Type> overrides[] = {
        {Type::Wooden, Type::New10Wooden}, {Type::Silver, Type::New11Silver}, {Type::Gold, Type::New12Gold}, {Type::Unique, Type::New13Unique},
    };
    // The loop runs on after a match, which does no harm because no newer type is itself listed as
    // an older one.
    for (const auto& [older, newer] : overrides)
        if (type == older)
            type = newer;
    // The enumerator's number becomes part of the id, so renumbering the types would change which
    // container an id means.
    return fmt::format("{}{}", CONTAINER_PREFIX, int(type));
}

std::string InventoryIDs::GetCarDrawingStringId(int carId)
{
    return fmt::format("{}{}", CAR_DRAWING_PREFIX, carId);
}

std::string InventoryIDs::GetBoosterRandomStringId()
{
    std::vector<std::string> ids;
    // A booster needs a row in the inventory table as well as being offered; otherwise the drawn
    // id would not be found there.
    for (const BoosterMetaVask& booster : BaseModel::QueryAll<BoosterMetaVask>())
        if (InventoryUtils::FindItem(booster.ItemId()) && IsOffered(booster.type))
            ids.push_back(booster.ItemId());
    return RandomItem(ids);
}

std::string InventoryIDs::GetCarPartRandomStringId(int level)
{
    // The upper bound is exclusive: of 11 entries, indexes 0 to 9 can come up. Index 9 with level
    // 3 gives "car_part_turbo_3".
    return fmt::format("{}_{}", carPartIds[Random::RangeInt(0, int(std::size(carPartIds)) - 1)].second, level);
}

const InventoryMetaVask* InventoryUtils::FindItem(std::string_view id)
{
    return id.empty() ? nullptr : BaseModel::Get<InventoryMetaVask>([id](const InventoryMetaVask& row) { return row.stringId == id; });
}

InventoryItemType InventoryUtils::GetItemType(std::string_view id)
{
    const InventoryMetaVask* row = FindItem(id);
    return row ? row->type : InventoryItemType::None;
}

int InventoryUtils::GetRarity(std::string_view id)
{
    const InventoryMetaVask* row = FindItem(id);
    // Out-of-range table values are pulled in, so a rarity of 7 counts as 5. An id without a row
    // is common.
    return row ? std::clamp(row->rarity, 0, 5) : 0;
}

BoosterType InventoryUtils::GetBoosterType(std::string_view id)
{
    // Asks the booster table alone, so a booster without an inventory row is still recognised.
    // GetBoosterStringId is stricter and wants both.
    const auto* booster = BaseModel::Get<BoosterMetaVask>([id](const BoosterMetaVask& row) { return row.ItemId() == id; });
    return booster ? booster->type : BoosterType::None;
}

std::string InventoryUtils::GetBoosterStringId(BoosterType type)
{
    const BoosterMetaVask* booster = BoosterMetaVask::Of(type);
    return booster && FindItem(booster->ItemId()) ? booster->ItemId() : "";
}

UpgradeName InventoryUtils::GetCarUpgradeType(std::string_view id)
{
    // The name may stand anywhere in the id, so a level behind it does not matter:
    // "car_part_turbo_3" gives Turbo. "car_part_#_3" contains none of the names and gives None.
    for (const auto& [type, name] : carPartIds)
        if (id.find(name) != id.npos)
            return type;
    return UpgradeName::None;
}

std::string InventoryUtils::GetCarPartCategoryName(UpgradeName type)
{
    const auto found = std::ranges::find(carPartIds, type, &std::pair<UpgradeName, std::string_view>::first);
    return found == std::end(carPartIds) ? "" : std::string(found->second);
}

int InventoryUtils::GetCarId(std::string_view id)
{
    constexpr std::string_view prefix = InventoryIDs::CAR_DRAWING_PREFIX;
    // "car_drawing_44" gives 44. A wrong prefix, or a rest that is not a number, gives -1.
    return id.starts_with(prefix) ? ParseNumber<int>(id.substr(prefix.size())).value_or(-1) : -1;
}

int InventoryUtils::ExtractItem_Level(std::string_view id, int defaultLevel)
{
    // Only what follows the last underscore counts: "car_part_#_3" gives 3, while "fuel" and
    // "car_part_turbo" give the default.
    const size_t separator = id.rfind('_');
    return separator == id.npos ? defaultLevel : ParseNumber<int>(id.substr(separator + 1)).value_or(defaultLevel);
}

std::string InventoryUtils::GenerateRandomCarPartId(const std::string& id)
{
    // The level of the random id is kept and only the part is drawn. An id that is not random
    // comes back unchanged, which is why GenerateRandomIfNeed can chain both functions.
    return IsCartPartRandomId(id) ? InventoryIDs::GetCarPartRandomStringId(ExtractItem_Level(id, 1)) : id;
}

std::string InventoryUtils::GenerateRandomBoosterId(const std::string& id)
{
    return IsBoosterRandomId(id) ? InventoryIDs::GetBoosterRandomStringId() : id;
}

Color InventoryUtils::GetItemLevelColor(int level)
{
    constexpr float colors[][3] = {{160, 160, 160}, {154, 255, 59}, {1, 184, 255},  {127, 56, 253},
                                   {252, 20, 0},    {255, 200, 43}, {127, 56, 253}, {252, 20, 0}};
    // Level 1 is the first row. Lower levels use it too, and levels above 8 use the last. The
    // channels are then scaled from 0..255 to 0..1.
    const auto& [r, g, b] = colors[std::clamp(level, 1, int(std::size(colors))) - 1];
    return {r / 255, g / 255, b / 255, 1};
}

// Items

InventoryItemPtr InventoryUtils::Create(InventoryItemType type, const std::string& id, int count)
{
    switch (type)
    {
    case InventoryItemType::CarPart: return nullptr;
    case InventoryItemType::CarDrawing: return std::make_shared<InventoryItemCarDrawing>(id, count);
    case InventoryItemType::Fuel: return std::make_shared<InventoryItemFuel>(id, count);
    case InventoryItemType::Booster: return std::make_shared<InventoryItemBooster>(id, count);
    case InventoryItemType::Container: return std::make_shared<InventoryItemContainer>(id, count);
    // Kinds without a class of their own end here, and so do unknown ids, so those give a plain
    // item and not null.
    default: return std::make_shared<InventoryItem>(id, count);
    }
}

InventoryItemPtr InventoryUtils::Create(const std::string& id, int count)
{
    // The inventory table has the first word. Only an id that it lacks is looked up among the
    // containers, so a container needs no inventory row.
    const bool isContainer = !FindItem(id) && ContainerUtils::FindContainerMetaVask(id);
    return Create(isContainer ? InventoryItemType::Container : GetItemType(id), id, count);
}

InventoryItems InventoryUtils::GenerateItems(const DropReward& reward, bool isPreview)
{
    InventoryItems items;
    if (reward.actualGold() > 0)
        items.push_back(std::make_shared<InventoryItem>(InventoryItemType::Hard, reward.actualGold()));
    if (reward.actualCoins() > 0)
        items.push_back(std::make_shared<InventoryItem>(InventoryItemType::Soft, reward.actualCoins()));
    GenerateItems(items, reward.dropItems, isPreview);
    return items;
}

bool InventoryUtils::GenerateItems(InventoryItems& result, const DropItems& drops, bool isPreview)
{
    const size_t before = result.size();
    for (const DropItem& drop : drops.items)
    {
        if (drop.isEmpty())
            continue;
        // The draw happens once per drop, not per piece: "booster_#" with a count of 3 gives three
        // of the same booster. Car parts come back null and are left out.
        if (InventoryItemPtr item = Create(isPreview ? drop.stringId : GenerateRandomIfNeed(drop.stringId), drop.count))
            result.push_back(std::move(item));
    }
    // Compares sizes because the result may already hold items from earlier calls.
    return result.size() > before;
}

InventoryItems InventoryUtils::ExtractInventoryItems(std::span<const DropReward> rewards)
{
    InventoryItems items;
    for (const DropReward& reward : rewards)
        GenerateItems(items, reward.dropItems, false);
    return items;
}

InventoryItems InventoryUtils::GenerateFallbackItems()
{
    return {std::make_shared<InventoryItem>(InventoryItemType::Soft, InventoryItem::FALLBACK_SOFT)};
}

InventoryItems InventoryUtils::Copy(const InventoryItems& items)
{
    InventoryItems copies;
    // Copies are built anew from type, id and count, so the seen flag and the gacha chance start
    // at their defaults. Car parts are dropped, so the copy can be shorter and its indexes need
    // not match the source.
    for (const InventoryItemPtr& item : items)
        if (InventoryItemPtr copy = Create(item->type, item->stringId, item->count))
            copies.push_back(std::move(copy));
    return copies;
}

bool InventoryUtils::IsFiltered(const InventoryItem* item, InventoryFilterType filter)
{
    if (!item || filter == InventoryFilterType::All)
        return item != nullptr;
    // The filter's number is the level: All is 0, so CarParts3 is 3 and passes parts of level 3.
    // Inserting a filter before these would break that.
    if (const auto* part = dynamic_cast<const InventoryItemCarPart*>(item))
        return part->upgradeLevel == int(filter);
    // Containers, coins and gold match none of these and show up only under All.
    return (filter == InventoryFilterType::CarDrawings && item->type == InventoryItemType::CarDrawing) ||
           (filter == InventoryFilterType::Boosters && item->type == InventoryItemType::Booster) ||
           (filter == InventoryFilterType::Fuel && item->type == InventoryItemType::Fuel);
}

bool InventoryUtils::ComesBefore(const InventoryItem& a, const InventoryItem& b)
{
    return SortKeyOfItem(a) < SortKeyOfItem(b);
}
