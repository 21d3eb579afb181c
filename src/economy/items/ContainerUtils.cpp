/*
 * Opens loot containers, hands out the free ones, works out the chances shown beforehand and
 * checks the tables behind them. Opening runs from CheckOpen through Generate, which draws from
 * the saved bags, combines equal items and turns surplus drawings into coins, to one batch that
 * swaps the containers for their loot in the Inventory. The bags move on and are saved with every
 * container drawn, while previews leave them untouched. Items travel as shared pointers, and
 * combining and filtering change the objects themselves, so a list that must keep its counts has
 * to be copied first.
 */
#include "economy/items/ContainerUtils.h"
#include "core/Service.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventorySaveData.h"
#include "economy/items/InventoryUtils.h"
#include "engine/Log.h"
#include "foundation/Lists.h"
#include "persistence/Persistence.h"

namespace
{
// The two must be different lists, since insert may not read from the vector that it grows.
void AppendItems(InventoryItems& list, const InventoryItems& more)
{
    list.insert(list.end(), more.begin(), more.end());
}

// Draws one container. A cell whose bag lands on an empty entry gives nothing, though its draw is
// used up; fallback items come only when no cell gave anything.
InventoryItems GenerateContainerItems(const ContainerMetaVask& container)
{
    auto& saves = Record<ContainerStateSaveData>();
    std::vector<IndexGenerator>& bags = saves.GetOrCreate(container).indexGenerators;
    InventoryItems items;
    // Should the saved bags and the cells of the table differ in number, the shorter list sets the
    // limit: 3 bags and 4 cells make three draws.
    for (size_t cell = 0; cell < std::min(bags.size(), container.cellGenerators.size()); ++cell)
    {
        const std::vector<GenItem>& entries = container.cellGenerators[cell].items;
        const int index = bags[cell].GenerateNext();
        // The index comes out of saved state and may not fit the present table, so it is tested
        // before the entry is read.
        if (!IsValidIndex(entries, index) || entries[size_t(index)].IsEmptyItem())
            continue;
        const GenItem& entry = entries[size_t(index)];
        // Each item is filtered alone, against what the player holds now; Generate filters once
        // more for the sum of several draws.
        if (const InventoryItemPtr item = InventoryUtils::Create(InventoryUtils::GenerateRandomIfNeed(entry.name), entry.count))
            AppendItems(items, ContainerUtils::FilterContainerItem(item));
    }
    // Needed even when nothing came out, because the bags have moved on.
    saves.Save();
    return items.empty() ? InventoryUtils::GenerateFallbackItems() : items;
}
}

// Loot

void GeneratedLoot::SetItems(InventoryItems items)
{
    m_items = std::move(items);
    CombineSameItems(m_items);
}

void GeneratedLoot::AddItems(const InventoryItems& items)
{
    AppendItems(m_items, items);
    CombineSameItems(m_items);
}

// One item can turn into two, so the result is built in a list of its own. SetItems then combines
// it, which makes one pile of the coins that came from several drawings.
void GeneratedLoot::FilterAndCombineItems()
{
    InventoryItems filtered;
    for (const InventoryItemPtr& item : m_items)
        AppendItems(filtered, ContainerUtils::FilterContainerItem(item));
    SetItems(std::move(filtered));
}

// Merges by type and id, in the order of first appearance. The first object of a kind takes over
// the count, chance and seen mark of the later ones: counts of 2 and 3 become 5, chances of 20 and
// 15 become 35. Whoever else holds that first object sees the change.
void GeneratedLoot::CombineSameItems(InventoryItems& items)
{
    InventoryItems combined;
    for (const InventoryItemPtr& item : items)
    {
        const auto same = std::ranges::find_if(combined, [&](auto& other) { return other->type == item->type && other->stringId == item->stringId; });
        if (same == combined.end())
        {
            combined.push_back(item);
            continue;
        }
        InventoryItem& first = **same;
        first.Add(item->count);
        first.SetGachaChance(first.GetGachaCance() + item->GetGachaCance());
        first.seen |= item->seen;
    }
    items = std::move(combined);
}

// The table

const ContainerMetaVask* ContainerUtils::FindContainerMetaVask(std::string_view id)
{
    return id.empty() ? nullptr : BaseModel::Get<ContainerMetaVask>([id](const ContainerMetaVask& row) { return row.stringId == id; });
}

DB::ContainerType ContainerUtils::GetContainerType(std::string_view id)
{
    const ContainerMetaVask* container = FindContainerMetaVask(id);
    return container ? container->type : DB::ContainerType::None;
}

std::vector<const ContainerMetaVask*> ContainerUtils::GetAllUserContainers()
{
    std::vector<const ContainerMetaVask*> containers;
    for (const ContainerMetaVask& container : BaseModel::QueryAll<ContainerMetaVask>())
        if (container.isVisible)
            containers.push_back(&container);
    return containers;
}

const StoreItemMetaVask* ContainerUtils::FindStoreItem(const ContainerMetaVask& container)
{
    // An offer names its container by the row's id(), not by its stringId.
    return BaseModel::Get<StoreItemMetaVask>([&container](const StoreItemMetaVask& offer)
    {
        return offer.itemType == StoreItemType::Containers && offer.container == container.id();
    });
}

bool ContainerUtils::IsForSale(const ContainerMetaVask& container)
{
    const StoreItemMetaVask* offer = FindStoreItem(container);
    return offer && (offer->costType == CostType::Gold || offer->costType == CostType::GoldAndFree);
}

// For free

FreeContainerRefusal ContainerUtils::CheckTakeFree(const ContainerMetaVask& container)
{
    const StoreItemMetaVask* offer = FindStoreItem(container);
    // An offer without a timeout counts as never free, even when its cost type is Free.
    // GoldAndFree passes both here and in IsForSale.
    if (!offer || !offer->HasTimeout() || (offer->costType != CostType::Free && offer->costType != CostType::GoldAndFree))
        return FreeContainerRefusal::NeverFree;
    return offer->GetTimeoutLeft() < 1 ? FreeContainerRefusal::None : FreeContainerRefusal::NotYet;
}

FreeContainerRefusal ContainerUtils::TakeFree(const ContainerMetaVask& container)
{
    if (const FreeContainerRefusal refusal = CheckTakeFree(container); refusal != FreeContainerRefusal::None)
        return refusal;
    // CheckTakeFree has already found the offer, so this lookup needs no test for null. The clock
    // starts before the grant because the grant raises events, and a listener may ask
    // CheckTakeFree again.
    FindStoreItem(container)->StartTimeOutTimer();
    GenerateContainerToInventory(container.stringId);
    return FreeContainerRefusal::None;
}

// Opening

ContainerRefusal ContainerUtils::CheckOpen(const std::string& id, int count)
{
    if (!FindContainerMetaVask(id))
        return ContainerRefusal::UnknownContainer;
    // IsEnough also turns down a count below 1, so zero and negative counts come back as NotHeld.
    return Service<Inventory>().IsEnough(id, count) ? ContainerRefusal::None : ContainerRefusal::NotHeld;
}

GeneratedLoot ContainerUtils::Open(const std::string& id, int count)
{
    constexpr int mostAtOnce = 1000;                   // a server may have given him any number
    if (CheckOpen(id, count) != ContainerRefusal::None)
        return {};
    // Capped after the check: whoever holds 5000 and asks for 5000 passes, gets 1000 opened and
    // keeps 4000.
    count = std::min(count, mostAtOnce);
    GeneratedLoot loot = Generate(id, count);
    Inventory& inventory = Service<Inventory>();
    inventory.HiddenRemoval(InventoryItemContainer(id, count));
    // The inventory may keep the very objects it is given as its entries. Without the copy,
    // combining this loot later, as SilentOpenAllContainerToInventory does, would change the
    // counts that the player holds.
    inventory.AddItems(InventoryUtils::Copy(loot.GetItems()));         // saves and tells of both
    return loot;
}

GeneratedLoot ContainerUtils::SilentOpenAllContainerToInventory()
{
    GeneratedLoot all;
    // Get returns a list of its own, so entries that Open removes do not disturb the loop. Each
    // count is read when its turn comes: containers won meanwhile are opened as well if their kind
    // is still ahead. Others stay, as does what exceeds the limit in Open.
    for (const InventoryItemPtr& held : Service<Inventory>().Get(InventoryItemType::Container))
        all.AddItems(Open(held->stringId, held->count).GetItems());
    return all;
}

InventoryItemPtr ContainerUtils::GenerateContainerToInventory(const std::string& id)
{
    if (!FindContainerMetaVask(id))
    {
        LogError("Not found containerId: " + id);
        return nullptr;
    }
    const InventoryItemPtr container = InventoryUtils::CreateContainer(id);
    // When none of this id is held yet, the object returned below is the inventory's own entry,
    // and changing it changes what the player holds.
    Service<Inventory>().Add(container);
    return container;
}

GeneratedLoot ContainerUtils::Generate(const std::string& id, int count)
{
    GeneratedLoot loot;
    const ContainerMetaVask* container = FindContainerMetaVask(id);
    if (!container)
        return loot;
    loot.type = container->type;
    loot.sourceName = id;
    for (int i = 0; i < count; ++i)
        loot.AddItems(GenerateContainerItems(*container));
    // This filter sees the totals. With 10 drawings missing, two draws of 8 pass one by one, but
    // their sum of 16 leaves 10 drawings and coins for 6.
    loot.FilterAndCombineItems();
    return loot;
}

InventoryItems ContainerUtils::FilterContainerItem(const InventoryItemPtr& item)
{
    // Goes by the class and not by the type field, so a drawing must have been built as
    // InventoryItemCarDrawing to be converted.
    const auto* drawing = dynamic_cast<const InventoryItemCarDrawing*>(item.get());
    if (!drawing)
        return {item};
    const int missing = AddAmounts(CarDrawingsAndPartsUtils::GetUsefulDrawingsCount(drawing->carId),
                                   -CarDrawingsAndPartsUtils::GetDrawingsCount(drawing->carId));
    // An owned car needs no drawings, so all of them are surplus. Otherwise, with 10 useful and 7
    // held, 3 are missing: of 5 drawn, 3 stay and 2 become coins.
    const int surplus = item->count - (CarServiceManager::IsCarOwned(drawing->carId) ? 0 : missing);
    if (surplus <= 0)
        return {item};
    // Shortens the caller's own object, so an entry held in the inventory must not be passed in.
    item->Remove(surplus);
    // Multiplied in 64 bits, as a large surplus could overflow an int before ClampAmount sees it.
    const int worth = ClampAmount(int64_t(surplus) * CarDrawingsAndPartsUtils::GetOwnedCarDrawingCompensation());
    const auto coins = std::make_shared<InventoryItem>(InventoryItemType::Soft, worth);
    return item->IsOver() ? InventoryItems{coins} : InventoryItems{item, coins};
}

// What may come

InventoryItems ContainerUtils::PreviewAllContainerItems(const ContainerMetaVask& container, bool needCombine)
{
    InventoryItems preview;
    for (const GeneratorCell& cell : container.cellGenerators)
        for (size_t i = 0; i < cell.items.size(); ++i)
        {
            const GenItem& entry = cell.items[i];
            // The name is used as the table has it, without GenerateRandomIfNeed, so no random
            // choice enters the preview. An entry for which Create gives nothing is left out.
            const InventoryItemPtr item = entry.IsEmptyItem() ? nullptr : InventoryUtils::Create(entry.name, entry.count);
            if (!item)
                continue;
            const InventoryItems filtered = FilterContainerItem(item);
            // Only the first part of a split item gets the chance; otherwise one entry would be
            // counted twice when the chances are added up.
            filtered.front()->SetGachaChance(cell.CalcChance(int(i)));
            AppendItems(preview, filtered);
        }
    if (needCombine)
        GeneratedLoot::CombineSameItems(preview);
    return preview;
}

// Car parts, random or not, are in no preview: their chance is 0.
int ContainerUtils::CalcContainerItemProbability(const ContainerMetaVask& container, const std::string& id)
{
    // Filtering comes before the search, so a drawing that would wholly become coins is not found
    // under its own id and gives 0. In the default mode nearbyint rounds halves to the even
    // number: 12.5 gives 12, 13.5 gives 14.
    const InventoryItems preview = PreviewAllContainerItems(container, false);
    const auto found = std::ranges::find(preview, id, &InventoryItem::stringId);
    return found == preview.end() ? 0 : int(std::nearbyint((*found)->GetGachaCance()));
}

// Checking the tables

bool GachaValidationTools::IsValidItemName(const std::string& id)
{
    return InventoryUtils::FindItem(id) || ContainerUtils::FindContainerMetaVask(id) || InventoryUtils::IsCartPartRandomId(id) ||
           InventoryUtils::IsBoosterRandomId(id);
}

bool GachaValidationTools::Validate()
{
    std::string inThemselves, badContainers, badCars;
    // Gives nothing for an empty list, so the collected text stays empty when all is well, and the
    // result of Validate rests on that. Two bad items of row 7 read "[id 7] items: (2): a, b".
    const auto line = [](int id, const std::vector<std::string>& bad)
    {
        return bad.empty() ? "" : fmt::format("[id {}] items: ({}): {}\n", id, bad.size(), Join(", ", bad));
    };
    for (const ContainerMetaVask& container : BaseModel::QueryAll<ContainerMetaVask>())
    {
        std::vector<std::string> bad;
        const InventoryItems preview = ContainerUtils::PreviewAllContainerItems(container, false);
        for (const InventoryItemPtr& item : preview)
            if (!IsValidItemName(item->stringId) || item->count < 1)
                bad.push_back(item->stringId.empty() ? "[Empty]" : item->stringId);
        if (std::ranges::count(preview, container.stringId, &InventoryItem::stringId) > 0)
            inThemselves += container.stringId + "\n";
        badContainers += line(container.id(), bad);
    }
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (std::ranges::any_of(car.carPartsRequiredCounts, [](int count) { return count < 1; }))
            badCars += line(car.id(), {car.name + " -> Bad carPartsRequiredCounts or 0! "});

    const auto report = [](std::string_view heading, const std::string& lines)
    {
        if (!lines.empty())
            LogError(fmt::format("[Gacha] Validate -> <color=#E80000FF>{}</color> (click to see): \n{}", heading, lines));
    };
    report("Containers In Itself: Bad!", inThemselves);
    report("Rewards ContainerMetaVask Bad Items", badContainers);
    report("Rewards PlayerCarMetaVask Bad Items", badCars);
    return inThemselves.empty() && badContainers.empty() && badCars.empty();
}
