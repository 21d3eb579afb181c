/*
 * Keeps the player's items as shared entries in the save record and grants, spends, finds and
 * sorts them there. Awake fetches the record, subscribes and calls Load, which repairs the entries
 * and announces the list; until then m_saves is null and the list cannot be reached. Add and
 * Remove change one entry, then save and raise events unless told not to, so a batch can run them
 * hidden and finish with one save and one announcement. Lookups hand out the entries themselves,
 * not copies.
 */
#include "economy/items/Inventory.h"
#include "campaign/CampaignEvents.h"
#include "core/Service.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/items/InventorySaveData.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/CarUpgrades.h"
#include "engine/Log.h"
#include "foundation/Lists.h"
#include "guidance/Guidance.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "services/Analytics.h"

// Coming and going

void Inventory::Add(const InventoryItemPtr& item, bool save, bool sendEvent)
{
    // Coins and gold end here: the wallet takes them, and no entry, save, event or report of the
    // inventory follows. The count is tested first, so that Add passes no zero or negative amount
    // on to the wallet.
    if (!item || item->count < 1 || TryAddAsCash(*item))
        return;
    // Kept apart because the item may be the held entry itself, whose count has grown by the time
    // it is reported.
    const int count = item->count;
    const InventoryItemPtr entry = GetItem(item->stringId);
    if (entry)
        entry->Add(count);
    else
        m_saves->items.push_back(item);
    (entry ? entry : item)->seen = false;
    if (save)
        Save();
    if (sendEvent)
    {
        // An entry that grows keeps its place and is announced alone. A new one changes the list,
        // which is sorted before listeners get it.
        if (entry)
            InventoryItemChangedEvent.Raise(*entry);
        else
            InventoryItemsChangedEvent.Raise(GetSorted());
        InventoryAddItemEvent.Raise(*item);
        InventoryChangedEvent.Raise();
    }
    const bool isContainer = item->type == InventoryItemType::Container;
    // Reports do not depend on save or sendEvent, so hidden additions are counted too. Until the
    // first container has come nothing is reported, and neither is that container.
    if (!m_saves->startingContainerReceived)
    {
        if (isContainer)
            m_saves->SetStartingContainerReceived();   // what comes after it is reported
    }
    else if (isContainer)
        RezoAnalyticsEventHandler::SendGachaContainerUsed(item->stringId, count);
    else
        RezoAnalyticsEventHandler::SendGachaInventoryAdd(item->stringId, count);
}

void Inventory::AddItems(const InventoryItems& added)
{
    // Twenty items make one save and one announcement of the whole list. Listeners of
    // InventoryAddItemEvent hear nothing of a batch.
    for (const InventoryItemPtr& item : added)
        HiddenAddition(item);
    Save();
    TellListChanged();
}

void Inventory::AddBooster(BoosterType boosterType, int count)
{
    // A booster type that has no id grants nothing.
    if (const std::string id = InventoryUtils::GetBoosterStringId(boosterType); !id.empty())
        Add(std::make_shared<InventoryItemBooster>(id, count));
}

bool Inventory::TryAddAsCash(const InventoryItem& item)
{
    if (item.type == InventoryItemType::Soft)
        MoneyManager::main().AddSoft(item.count);
    else if (item.type == InventoryItemType::Hard)
        MoneyManager::main().AddHard(item.count);
    else
        return false;
    return true;
}

// Does not test whether enough is held; callers who need that use Spend or ask IsEnough first. An
// id that is not held is passed over without a save or an event.
void Inventory::Remove(const InventoryItem& item, bool save, bool sendEvent)
{
    // This pointer keeps the entry alive after it has left the list, for the events and the report
    // below.
    const InventoryItemPtr entry = GetItem(item.stringId);
    if (!entry)
        return;
    const int count = item.count;                      // the item may be the entry itself
    entry->Remove(count);
    if (entry->IsOver())
        std::erase(m_saves->items, entry);
    if (save)
        Save();
    if (sendEvent)
    {
        InventoryItemChangedEvent.Raise(*entry);
        InventoryRemoveItemEvent.Raise(item);
        InventoryChangedEvent.Raise();
    }
    // Add reports containers when they arrive, so only other kinds are reported on leaving.
    if (m_saves->startingContainerReceived && entry->type != InventoryItemType::Container)
        RezoAnalyticsEventHandler::SendGachaInventoryRemove(entry->stringId, count);
}

bool Inventory::Spend(std::string_view stringId, int count)
{
    // Must come before IsEnough, which refuses any value below 1: a price of 0 would otherwise
    // fail.
    if (count <= 0)
        return true;
    if (!IsEnough(stringId, count))
        return false;
    Remove(InventoryItem(std::string(stringId), count));
    return true;
}

bool Inventory::SpendBooster(BoosterType boosterType, int count)
{
    return Spend(InventoryUtils::GetBoosterStringId(boosterType), count);
}

void Inventory::Clear()
{
    // InventoryItemsChangedEvent is not raised here, so whoever shows the list must also listen to
    // one of the two events below.
    m_saves->Set({});
    InventoryClearedEvent.Raise();
    InventoryChangedEvent.Raise();
}

void Inventory::Save()
{
    m_saves->Save();
}

void Inventory::TellListChanged()
{
    InventoryItemsChangedEvent.Raise(items());
    InventoryChangedEvent.Raise();
}

// What is held

const InventoryItems& Inventory::items() const
{
    return m_saves->items;
}

// Gives the held entry itself, or null. Writing through it changes what the player holds, without
// a save or an event.
InventoryItemPtr Inventory::GetItem(std::string_view stringId) const
{
    return Find([stringId](const InventoryItem& entry) { return entry.stringId == stringId; });
}

InventoryItemPtr Inventory::Find(const Predicate& predicate) const
{
    const auto found = std::ranges::find_if(items(), [&](const InventoryItemPtr& entry) { return predicate(*entry); });
    return found == items().end() ? nullptr : *found;
}

// The list is new, but its pointers are the held entries. It can be walked while items come and
// go, and the counts read through it stay current.
InventoryItems Inventory::FindAll(const Predicate& predicate) const
{
    return Filter(items(), [&](const InventoryItemPtr& entry) { return predicate(*entry); });
}

InventoryItems Inventory::Get(InventoryItemType type) const
{
    return FindAll([type](const InventoryItem& entry) { return type == InventoryItemType::All || entry.type == type; });
}

int Inventory::GetCount(std::string_view stringId) const
{
    const InventoryItemPtr entry = GetItem(stringId);
    return entry ? entry->count : 0;
}

int Inventory::GetCount(InventoryItemType type) const
{
    int count = 0;
    for (const InventoryItemPtr& entry : Get(type))
        count = AddAmounts(count, entry->count);
    return count;
}

std::shared_ptr<InventoryItemBooster> Inventory::GetBooster(BoosterType boosterType) const
{
    // Null when none is held, and also when the entry is of the plain base class. The cast relies
    // on FixClass, which gives such entries their proper class at loading.
    return std::dynamic_pointer_cast<InventoryItemBooster>(GetItem(InventoryUtils::GetBoosterStringId(boosterType)));
}

bool Inventory::IsHavePartsWithLevel(int level) const
{
    return std::ranges::any_of(items(), [level](const InventoryItemPtr& entry)
    {
        // A part is known by its class, so a plain entry whose type says CarPart does not count.
        const auto* part = dynamic_cast<const InventoryItemCarPart*>(entry.get());
        return part && (level < 1 || part->upgradeLevel == level);
    });
}

bool Inventory::IsHaveOwnedOrExtraCarDrawings() const
{
    return std::ranges::any_of(Get(InventoryItemType::CarDrawing), [](const InventoryItemPtr& entry)
    {
        return CarDrawingsAndPartsUtils::GetDrawingsCountForSale(InventoryUtils::GetCarId(entry->stringId)) > 0;
    });
}

void Inventory::MarkAllAsSeens()
{
    // Saves but raises no event, so a view that shows the marks has to refresh itself.
    for (const InventoryItemPtr& entry : items())
        entry->seen = true;
    Save();
}

void Inventory::Sort()
{
    // Reorders the saved list itself: an index or iterator taken earlier may now lead to another
    // item, while pointers to entries stay good. Items that compare equal keep their order.
    std::ranges::stable_sort(m_saves->items, [](const auto& a, const auto& b) { return InventoryUtils::ComesBefore(*a, *b); });
}

const InventoryItems& Inventory::GetSorted()
{
    Sort();
    return items();
}

// Loading

void Inventory::Awake()
{
    // Fetched once and kept, so the record must stay at its address when a server profile replaces
    // its contents. It comes before the subscriptions and Load because they all lead back to it.
    m_saves = &Record<InventorySaveData>();
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { Load(); });
    m_worldMapEntered = GlobalEventSystem<EnterToWorldMapRootEvent>::Subscribe([this](auto&) { ClearOutUselessItems(); });
    m_carPurchased = GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe([this](auto&) { ClearOutUselessItems(); });
    Load();
}

// Repairs of what earlier versions wrote; true when they changed the entry

static bool FixContainerName(InventoryItem& entry)
{
    if (entry.type != InventoryItemType::Container || !entry.stringId.ends_with("_shop"))
        return false;
    LogWarning("[Inventory] Correct container name: " + entry.stringId);
    // Cuts the suffix out by splitting at it and joining the pieces with nothing between:
    // "big_shop" becomes "big".
    entry.stringId = Join("", Split(entry.stringId, "_shop"));
    return true;
}

static bool FixMissingType(InventoryItem& entry)
{
    if (entry.type != InventoryItemType::None)
        return false;
    // An id that yields no type counts as no change, so it alone causes no save and is tried and
    // logged again at the next Load.
    entry.type = InventoryUtils::GetItemType(entry.stringId);
    if (entry.type == InventoryItemType::None)
        LogError("[Inventory] Cannot correct none item type for: " + entry.stringId);
    else
        LogWarning(fmt::format("[Inventory] Correct item none type for: {} to: {}", entry.stringId, ToString(entry.type)));
    return entry.type != InventoryItemType::None;
}

static bool FixClass(InventoryItemPtr& entry)
{
    // Compares the actual class of the object, so it holds for InventoryItem itself but not for a
    // class derived from it.
    const auto isPlain = [](const InventoryItem& item) { return typeid(item) == typeid(InventoryItem); };
    if (!isPlain(*entry))
        return false;
    const InventoryItemPtr proper = InventoryUtils::Create(entry->type, entry->stringId, entry->count);
    if (!proper || isPlain(*proper))
    {
        LogError("[Inventory] Cannot convert base InventoryItem type for: " + entry->stringId);
        return false;
    }
    const InventoryItem& item = *proper;
    LogWarning(fmt::format("[Inventory] Correct InventoryItem type for: {} to: {}", entry->stringId, ShortNameOf(typeid(item))));
    // The parameter refers to the pointer in the list, so this replaces the held object; pointers
    // handed out earlier still lead to the old one.
    entry = proper;
    return true;
}

void Inventory::Load()
{
    bool changed = false;
    for (InventoryItemPtr& entry : m_saves->items)
    {
        // The order matters: FixClass builds its object from the type and id, which the first two
        // may have corrected. With |= each repair runs even when an earlier one has already
        // changed something.
        changed |= FixContainerName(*entry);
        changed |= FixMissingType(*entry);
        changed |= FixClass(entry);
    }
    if (changed)
        Save();
    TellListChanged();
    // Only an offer without a timer gets one, so loading again, as after a server profile, does
    // not push back a clock that is already running.
    for (const StoreItemMetaVask& offer : BaseModel::QueryAll<StoreItemMetaVask>())
        if (offer.itemType == StoreItemType::Containers && offer.costType == CostType::GoldAndFree && !offer.DoesTimerExist())
            offer.StartTimeOutTimer();                 // until the next free container
}

void Inventory::ClearOutUselessItems()
{
    // For drawings only a game event is added, while car parts are converted right here.
    if (IsHaveOwnedOrExtraCarDrawings())
        GameNotifyManager::Add<GameEvent_AutoSellCarParts>();
    // Level 0 asks for parts of any level. Without this test the warning below would be logged at
    // each visit to the world map, even with no parts held.
    if (!IsHavePartsWithLevel(0))
        return;
    int removed = 0;
    for (int level = CarServiceUpgradeInfo::LEVEL_MIN; level <= CarServiceUpgradeInfo::LEVEL_MAX; ++level)
        removed = AddAmounts(removed, CarDrawingsAndPartsUtils::ConvertAllPartsToCash(level, 0));
    LogWarning(fmt::format("[Inventory] Auto removed car parts: {}", removed));
}
