/*
 * Shows special offers outside the shop, in a banner on top of the screens and in a panel beside a
 * car. The banner takes a group or a single item and shows either a row of cards or the lone
 * subscription card; with nothing to show it closes itself while still being linked. The panel
 * builds its card anew each time purchases become available, and puts a notice in its place if the
 * store cannot be reached.
 */
#include "store/screens/OfferScreens.h"
#include "audio/Audio.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "persistence/Career.h"
#include "store/SpecialOffers.h"
#include "store/StoreEvents.h"

DESCRIBE(SpecialOfferPanel, STORED_AS("SpecialOfferPanel"));
TEMPLATE_COMPONENT(SpecialOfferPanel);

// The banner

void UISpecialOfferBannerContext::Link(const SpecialOfferGroupInfo& group)
{
    // A Progress group shows all its items at once; another group shows just its active one, and
    // closes the banner if that is null.
    if (group.category == SpecialOfferCategory::Progress)
        ShowCards(group.storeItems, "shopOfferCard");
    else
        Link(group.GetActiveStoreItem());
}

void UISpecialOfferBannerContext::Link(const StoreItemMetaVask* item)
{
    if (!item)
        return Close();
    // The order of the tests matters: a car brings the other items of its group along, a plain
    // offer stands alone, and what remains below is a subscription.
    if (item->IsSpecialOfferCar())
        return ShowCards(SpecialOffersManager::GetStoreItemsInSameGroup(*item), "shopOfferCard");
    if (!item->IsSubscription())
        return ShowCards({item}, item->IsSpecialOfferCrossPromo() ? "shopCrossPromoCard" : "shopOfferCard");
    m_window->SetActive(false);
    m_subscriptionCard->FastInit(*item);
    // The subscription card is outside the cards panel, so its closing has to be tied to the
    // banner here. OnDeactivate ends the tie.
    m_cardClosed = m_subscriptionCard->CloseEvent.Subscribe([this] { Close(); });
    SoundFxManager::PlayUI(SoundFxType::GameNotify);
}

void UISpecialOfferBannerContext::ShowCards(const ShopManager::Items& items, const char* cardStyle)
{
    m_subscriptionCard->object().SetActive(false);
    m_window->SetActive(true);
    m_cardsPanel->cardStyle = cardStyle;
    m_cardsPanel->Link(items, [this] { Close(); });
    // Known only after Link, since cards may turn their items down.
    if (m_cardsPanel->ShownCount() == 0)
        Close();
    else
        SoundFxManager::PlayUI(SoundFxType::GameNotify);
}

// The subscription's card stays open until its cross is there; from then on back does the same.
bool UISpecialOfferBannerContext::TryGoBack()
{
    // Null if the card is not holding the player back, and the result is then false. With the
    // cross found but still hidden the result is true, though nothing closes.
    SceneObject* close = isActive() && IsBlockingGoingBack(true) ? m_subscriptionCard->object().FindInChildren("closeOffer") : nullptr;
    if (close && close->activeInHierarchy())
        m_subscriptionCard->SetActive(false);          // which closes the banner
    return close;
}

void UISpecialOfferBannerContext::Close()
{
    owner->Hide(*this);
}

BaseContext* StoreWindows::ShowBanner(ContextOwner& screens, const StoreItemMetaVask& item)
{
    UISpecialOfferBannerContext& banner = screens.Push<UISpecialOfferBannerContext>();
    banner.Link(&item);
    // Link may have closed the banner already; the caller then gets null instead of a dead screen.
    return banner.isActive() ? &banner : nullptr;
}

BaseContext* StoreWindows::ShowBanner(ContextOwner& screens, const SpecialOfferGroupInfo& group)
{
    UISpecialOfferBannerContext& banner = screens.Push<UISpecialOfferBannerContext>();
    banner.Link(group);
    return banner.isActive() ? &banner : nullptr;
}

// Beside a car

void SpecialOfferPanel::Link(const StoreItemMetaVask& storeItem)
{
    // Kept as a pointer, so the item must outlive the panel.
    m_storeItem = &storeItem;
    m_storeOpened = GlobalEventSystem<PurchasesNowAvailable>::Subscribe([this](auto&) { Show(); });
    Show();
}

void SpecialOfferPanel::Show()
{
    constexpr float lowestCard = 160;                  // units; a lower place gets only the price
    // Career::IsAway holds back only offers for real money.
    const bool isSold = m_storeItem->costType != CostType::RealMoney || !Career::IsAway();
    const bool isOnOffer = isSold && SpecialOffersManager::IsOfferAvailable(*m_storeItem);
    m_noConnectionPanel->SetActive(isOnOffer && !PurchaseService::IsStoreOk());
    // Show can run many times, so the former card goes first. The pointer is cleared too, as the
    // return below may leave the panel without a card.
    if (m_offerCard)
        Destroy(std::exchange(m_offerCard, nullptr)->object());
    if (!isOnOffer || !PurchaseService::IsStoreOk())
        return;
    const float height = RectOf(*object().parent()).size().y;          // while the place is hidden, the panel has no size yet
    // A height of 160 still gets the full card, 159 the tag.
    const char* style = height < lowestCard ? "carOfferTag" : "carOfferCard";
    m_offerCard = NewWidget(style, object(), m_storeItem->storeItemId).Get<ShopItemCard>();
    m_offerCard->FastInit(*m_storeItem);
}

void SpecialOffersManager::ShowCard(SceneObject& place, const StoreItemMetaVask& offer)
{
    // Looks for an existing panel first, so repeated calls for one place relink it instead of
    // piling up panels.
    SpecialOfferPanel* panel = place.GetInChildren<SpecialOfferPanel>(true);
    (panel ? panel : NewWidget("specialOfferPanel", place, "offerPanel").Get<SpecialOfferPanel>())->Link(offer);
}

void SpecialOffersManager::ShowInShop(const StoreItemMetaVask& offer, ShopEnteredReasonType reason)
{
    UIShopContext::Show(StoreItemType::Special, reason);
    UIShopContext::TryFocusItem(offer);
}
