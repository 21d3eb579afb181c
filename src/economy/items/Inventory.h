#pragma once
// What the player holds: one entry for each item id. Every grant of items comes through Add; coins and gold go on to the wallet.
//
//     Service<Inventory>().Add(InventoryUtils::Create("fuel", 3));
#include "economy/items/InventoryItem.h"
#include "engine/Object.h"

struct InventorySaveData;

class Inventory : public Component
{
public:
    using Predicate = std::function<bool(const InventoryItem&)>;

    Signal<const InventoryItems&> InventoryItemsChangedEvent;          // the list as a whole: a load, a batch, a new entry
    Signal<const InventoryItem&> InventoryItemChangedEvent;            // one entry
    Signal<const InventoryItem&> InventoryAddItemEvent, InventoryRemoveItemEvent;
    Signal<> InventoryClearedEvent;
    Signal<> InventoryChangedEvent;                    // after each of them

    // The object itself becomes the entry when there is none of its id yet.
    void Add(const InventoryItemPtr& item, bool save = true, bool sendEvent = true);
    void AddItems(const InventoryItems& items);
    void AddBooster(BoosterType boosterType, int count);
    void HiddenAddition(const InventoryItemPtr& item) { Add(item, false, false); }
    static bool TryAddAsCash(const InventoryItem& item);

    // Takes the item's count from the entry of its id; an entry that runs out leaves the list.
    void Remove(const InventoryItem& item, bool save = true, bool sendEvent = true);
    void HiddenRemoval(const InventoryItem& item) { Remove(item, false, false); }
    bool Spend(std::string_view stringId, int count);  // false, and nothing is taken, when there are too few; 0 is true
    bool SpendBooster(BoosterType boosterType, int count);
    void Clear();
    void Save();

    const InventoryItems& items() const;
    InventoryItemPtr GetItem(std::string_view stringId) const;
    InventoryItemPtr Find(const Predicate& predicate) const;
    InventoryItems FindAll(const Predicate& predicate) const;
    InventoryItems Get(InventoryItemType type) const;  // All is every kind
    bool Contains(const InventoryItem& item) const { return GetItem(item.stringId) != nullptr; }
    int GetCount(std::string_view stringId) const;
    int GetCount(InventoryItemType type) const;
    bool IsEnough(std::string_view stringId, int value) const { return value >= 1 && GetCount(stringId) >= value; }
    std::shared_ptr<InventoryItemBooster> GetBooster(BoosterType boosterType) const;
    bool IsHavePartsWithLevel(int level) const;        // below 1: of any
    bool IsHaveOwnedOrExtraCarDrawings() const;

    void MarkAllAsSeens();
    void Sort();
    const InventoryItems& GetSorted();

    // Spare: spare/Items.cpp
    std::shared_ptr<InventoryItemCarPart> GetCarPart(UpgradeName upgradeType, int level) const;
    void RemoveItems(const InventoryItems& items);
    void RemoveAbsolute(const InventoryItemPtr& entry);
    void RemoveAll(const Predicate& predicate);        // neither of these two saves or tells
    void RemoveAllOwnedCarDrawings();
    void Replace(const InventoryItem& item);
    bool HasItems(InventoryItemType type) const { return !Get(type).empty(); }
    bool HasBooster(BoosterType boosterType, int count) const;
    int GetNotSeensCount() const;

private:
    void Awake() override;
    void Load();
    void ClearOutUselessItems();
    void TellListChanged();

    InventorySaveData* m_saves = nullptr;
    Subscription m_profileReplaced, m_worldMapEntered, m_carPurchased;
};
