/*
 * Shows a list of cards, made from a template and kept in a pool, mixed with ready cards that the
 * caller supplies. Fill builds the new list, releases the cards that dropped out, puts the rest in
 * order and applies the current filter, which decides what is visible. The filter outlives a fill,
 * and so does the owner set by Link.
 */
#include "economy/screens/items/ItemsViewer.h"
#include "engine/Template.h"

DESCRIBE(ItemsViewer, FIELD(hideIfEmpty), FIELD(dontClearOnDisable));
TEMPLATE_COMPONENT(ItemsViewer);

void ItemsViewer::Link(ContextOwner* screens, const InventoryItems& items)
{
    m_owner = screens;
    Fill(items);
}

void ItemsViewer::OnDisable()
{
    if (dontClearOnDisable)
        return;
    // The list is emptied before the cards are released; the pool keeps its clones for the next
    // fill.
    for (const Ref<IViewableItemCard>& card : std::exchange(m_items, {}))
        if (card)
            card->Release();
}

InventoryItemCard& ItemsViewer::PooledCard(size_t index)
{
    // The pool grows by one card at a time, so indices must rise from 0 without a gap, as Fill
    // counts them.
    if (index == m_pool.size())
    {
        SceneObject& card = Instantiate(m_itemTemplate->object(), &object());
        card.name = "item";
        m_pool.emplace_back(card.Get<InventoryItemCard>());
    }
    return *m_pool[index];
}

void ItemsViewer::Fill(std::vector<ViewableItem> items)
{
    m_itemTemplate->Release();
    const auto before = std::exchange(m_items, {});
    size_t pooled = 0;
    for (const ViewableItem& item : items)
    {
        if (const auto* own = std::get_if<Ref<IViewableItemCard>>(&item))
            m_items.push_back(*own);
        else if (const InventoryItemPtr& held = std::get<InventoryItemPtr>(item))
        {
            // Null items are skipped before this and use up no card: A, null, B take the pooled
            // cards 0 and 1.
            InventoryItemCard& card = PooledCard(pooled++);
            card.Set(held, m_owner);
            m_items.emplace_back(card);
        }
    }
    // When five pooled items become three, just the last two cards are released; the others are
    // never switched off in between.
    for (const Ref<IViewableItemCard>& card : before)
        if (card && std::ranges::count(m_items, card.get(), &Ref<IViewableItemCard>::get) == 0)
            card->Release();
    // Each card goes to the end in turn, which leaves the children in the order of the list.
    for (const Ref<IViewableItemCard>& card : m_items)
        card->object().SetSiblingIndex(INT_MAX);
    ApplyFilter(m_filterType);
    if (hideIfEmpty)
        object().SetActive(!m_items.empty());
}

void ItemsViewer::ChangeItem(const InventoryItem& item)
{
    for (const Ref<IViewableItemCard>& shown : m_items)
        if (auto* card = dynamic_cast<InventoryItemCard*>(shown.get()); card && card->inventoryItem()->stringId == item.stringId)
            card->SetCount(item.count);
    ApplyFilter(m_filterType);                         // a card without a count passes none
}

void ItemsViewer::ApplyFilter(InventoryFilterType filter)
{
    m_filterType = filter;
    for (const Ref<IViewableItemCard>& card : m_items)
        card->object().SetActive(card->IsFiltered(filter));
}

void ItemsViewer::SetCountsActive(bool active)
{
    for (const Ref<IViewableItemCard>& card : m_items)
        card->SetCountActive(active);
}

void ItemsViewer::FillByGachaChances(const InventoryItems& items, bool showCount)
{
    // Items and cards are matched by position. A chance of 0.4 rounds to 0, and SetDropChance then
    // hides its sign.
    for (size_t i = 0; i < std::min(items.size(), m_items.size()); ++i)
        m_items[i]->SetDropChance(int(std::nearbyint(items[i]->GetGachaCance())));
    SetCountsActive(showCount);
}

int ItemsViewer::shownCount() const
{
    return int(std::ranges::count_if(m_items, [](const Ref<IViewableItemCard>& card) { return card->object().activeSelf(); }));
}
