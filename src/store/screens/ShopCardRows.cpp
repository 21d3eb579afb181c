/*
 * Keeps rows of store cards in step with the store. A row mixes cards that stand in its layout
 * with cards made from a list of items; Fill replaces only the made ones, then
 * LinkToRealStoreItems lets each card show itself or hide. The tab refills when it is selected,
 * the banner's panel when it is linked. The panel also listens to its made cards, to report when
 * none of them is left. Widths follow in LateUpdate from the number of active children.
 */
#include "store/screens/ShopCardRows.h"
#include "engine/Template.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "flow/widgets/Scrolling.h"
#include "foundation/Lists.h"

DESCRIBE(ShopCardRow, FIELD(cardStyle));
DESCRIBE(ShopContent, BASE(ShopCardRow), FIELD(type));
TEMPLATE_COMPONENT(ShopContent);
DESCRIBE(ShopItemCardsPanel, BASE(ShopCardRow));
TEMPLATE_COMPONENT(ShopItemCardsPanel);
HANDLERS(ShopItemCardsPanel, HANDLER(OnClose));

std::vector<ShopItemCard*> ShopCardRow::FixedCards() const
{
    return Filter(m_content->GetAllInChildren<ShopItemCard>(true), [](const ShopItemCard* card) { return !card->fixedItemId.empty(); });
}

int ShopCardRow::ShownCount() const
{
    return int(std::ranges::count_if(m_content->children(), &SceneObject::activeSelf));
}

void ShopCardRow::Fill(const ShopManager::Items& items)
{
    // The list is emptied before the first card goes, so code that runs during the destruction
    // finds no dying cards in it.
    for (const Ref<ShopItemCard>& card : std::exchange(m_madeCards, {}))
        DestroyNow(card->object());
    for (const StoreItemMetaVask* item : items)
    {
        ShopItemCard& card = *NewWidget(cardStyle, *m_content, item->storeItemId).Get<ShopItemCard>();
        card.Init(item);
        m_madeCards.emplace_back(card);
    }
}

void ShopCardRow::LinkToRealStoreItems()
{
    for (ShopItemCard* card : m_content->GetAllInChildren<ShopItemCard>(true))
        card->Link();
}

bool ShopCardRow::TryFocusItem(const StoreItemMetaVask* item)
{
    const std::vector<ShopItemCard*> shown = m_content->GetAllInChildren<ShopItemCard>();
    const auto card = std::ranges::find(shown, item, &ShopItemCard::GetStoreItem);
    if (card != shown.end())
        UIScrollExtensions::ScrollToCenter(*Get<ScrollView>(), &(*card)->priceButton(), 0.5f);
    return card != shown.end();
}

void ShopCardRow::LateUpdate()
{
    constexpr float narrowest = 430, widest = 584, rim = 12;           // units; the rim is room for the focus ring
    HorizontalLayout& row = *m_content->Get<HorizontalLayout>();
    const float count = float(std::max(ShownCount(), 1));
    const float room = RectOf(*this).size().x - 2 * rim - (count - 1) * row.spacing.x;
    // With a row 1324 wide and spacing 20, two cards have room 1280: 640 each is cut to 584, and
    // the padding becomes 12 + 56 = 68. Four cards have room 1240: 310 each is raised to 430, the
    // padding stays 12, and the row overflows and scrolls.
    const float width = std::clamp(std::floor(room / count), narrowest, widest);
    row.padding.x = row.padding.z = rim + std::max(std::floor((room - count * width) / 2), 0.0f);
    for (SceneObject* card : m_content->children())
        if (RectOf(*card).size().x != width)
            RectTransformExtensions::SetWidth(RectOf(*card), width);
}

// A tab

void ShopContent::OnSelect()
{
    const std::vector<ShopItemCard*> fixed = FixedCards();
    for (ShopItemCard* card : fixed)
        card->InitFixed();
    // A product that has a fixed card is left out, or it would stand in the tab twice.
    Fill(Filter(ShopManager::GetStoreItems(type), [&fixed](const StoreItemMetaVask* item)
    {
        return !item->IsSpecialOfferCrossPromo() && std::ranges::count(fixed, item->storeItemId, &ShopItemCard::fixedItemId) == 0;
    }));
    LinkToRealStoreItems();
    Get<ScrollView>()->SetNormalizedPosition({0, 1});
}

void ShopContent::LateUpdate()
{
    ShopCardRow::LateUpdate();
    if (ShownCount() > 0)
        m_status->Hide();
    else if (!m_status->object().activeSelf())
        m_status->ShowEmpty();
}

// A banner's offers

void ShopItemCardsPanel::Link(const ShopManager::Items& items, std::function<void()> onClose)
{
    // The old callback goes first, so that nothing during the refill can call it.
    m_closeCallback = {};
    Fill(items);
    for (ShopItemCard* card : FixedCards())
    {
        const StoreItemMetaVask* item = PurchaseService::FindStoreItem(card->fixedItemId);
        // A made card already shows an item of the list, so a fixed card for the same item gets
        // null and hides.
        card->Init(std::ranges::count(items, item) == 0 ? item : nullptr);
        card->object().SetSiblingIndex(INT_MAX);
    }
    LinkToRealStoreItems();
    // The handlers are added after the linking, so a card that hides during it does not count as
    // closed.
    for (const Ref<ShopItemCard>& card : m_madeCards)
        card->CloseEvent.Add([this] { OnCardClosed(); });
    m_closeCallback = std::move(onClose);
    Get<ScrollView>()->SetNormalizedPosition({0, 1});
}

void ShopItemCardsPanel::OnCardClosed()
{
    const auto isShown = [](const Ref<ShopItemCard>& card) { return card->object().activeSelf(); };
    if (object().activeInHierarchy() && std::ranges::none_of(m_madeCards, isShown))
        OnClose();
}

void ShopItemCardsPanel::OnClose()
{
    // A copy is called, because the callback may link the panel again or destroy it and so replace
    // the function while it runs.
    if (const std::function<void()> close = m_closeCallback)
        close();
}
