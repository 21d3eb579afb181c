#pragma once
// Special offers outside the shop: the banner that comes by itself, and the card beside a car.
#include "flow/BaseContext.h"
#include "store/screens/ShopCardRows.h"

// Closes when its last card is bought, closed or has run out. Others open it by StoreWindows::ShowBanner.
class UISpecialOfferBannerContext : public BaseContext
{
public:
    void Link(const SpecialOfferGroupInfo& group);     // both close it when there is nothing to show
    void Link(const StoreItemMetaVask* item);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }
    bool IsBlockingGoingBack(bool) override { return m_subscriptionCard->object().activeSelf() && m_subscriptionCard->IsBlockingGoingBack(); }
    bool TryGoBack() override;

private:
    void OnDeactivate() override { m_cardClosed.End(); }
    void ShowCards(const ShopManager::Items& items, const char* cardStyle);
    void Close();

    Ref<SceneObject> m_window{this, "offerWindow"};
    Ref<ShopItemCardsPanel> m_cardsPanel{this, "cards"};
    Ref<ShopItemCard> m_subscriptionCard{this, "subscriptionCard"};
    Subscription m_cardClosed;
};

// Shows a car's offer while it is open. SpecialOffersManager::ShowCard puts one into any widget.
class SpecialOfferPanel : public Component
{
public:
    void Link(const StoreItemMetaVask& storeItem);

private:
    void Show();

    Ref<SceneObject> m_noConnectionPanel{this, "noConnection"};
    Ref<ShopItemCard> m_offerCard;
    const StoreItemMetaVask* m_storeItem = nullptr;
    Subscription m_storeOpened;
};
