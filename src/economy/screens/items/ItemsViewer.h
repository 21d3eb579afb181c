#pragma once
// Cards of items in whatever group the layout has. Its child "itemTemplate" is their pattern.
// Cards stay in place from one fill to the next, and so does the focus.
#include "economy/screens/items/InventoryItemCard.h"
#include <variant>

// An item, for which the viewer has a card, or a child of the viewer that is a card already.
using ViewableItem = std::variant<InventoryItemPtr, Ref<IViewableItemCard>>;

class ItemsViewer : public Component
{
public:
    bool hideIfEmpty = false;
    bool dontClearOnDisable = true;                    // false: once hidden, it is empty until the next fill

    void Link(ContextOwner* screens, const InventoryItems& items);     // with screens, a pressed card uses its item
    void Fill(const InventoryItems& items) { Fill(std::vector<ViewableItem>(items.begin(), items.end())); }
    void Fill(std::vector<ViewableItem> items);
    void ChangeItem(const InventoryItem& item);        // its count; at 0 its card goes
    void Clear() { Fill(InventoryItems()); }

    void ApplyFilter(InventoryFilterType filter);
    void SetCountsActive(bool active);
    void FillByGachaChances(const InventoryItems& items, bool showCount);      // after a fill with the same list

    const std::vector<Ref<IViewableItemCard>>& items() const { return m_items; }
    int shownCount() const;                            // of those that pass the filter

    void OnDisable() override;

private:
    InventoryItemCard& PooledCard(size_t index);

    Ref<InventoryItemCard> m_itemTemplate{this, "itemTemplate"};
    std::vector<Ref<InventoryItemCard>> m_pool;
    std::vector<Ref<IViewableItemCard>> m_items;
    InventoryFilterType m_filterType = InventoryFilterType::All;
    ContextOwner* m_owner = nullptr;
};
