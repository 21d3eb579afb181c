#pragma once
// Lies over the garage and shows what SalesService finds. It never takes the focus by itself.
#include "flow/BaseContext.h"
#include "flow/widgets/Gauges.h"
#include "store/screens/ShopItemCard.h"

// A pack of coins or gold that slides in from the side, and out again.
class CashOfferBanner : public Component
{
public:
    float toX = 400;                                   // units; its anchored x while it is away
    float showDelaySeconds = 5;                        // for which it stays

    void Show(const StoreItemMetaVask& item);
    void Kill();
    void OnOtherOffersClick();

private:
    Task Slide();

    Ref<SceneObject> m_banner{this, "banner"};         // moves, and fades
    Ref<ShopItemCard> m_card{this, "cashCard"};
};

// All parts of one level for the car on the floor. Declined, it shrinks to a chip that opens it again.
class CarPartsPackCard : public Component
{
public:
    Signal<> MinimizedEvent, MaximizedEvent;

    void LinkAndShow(const CarPartsPackOffer& offer);                  // a second from now
    void Show();
    void Minimize();
    void TryMinimize();
    void Hide();
    void EndIfOver();
    bool IsShown() const { return m_maximized->activeSelf() || m_delayedShow.IsRunning(); }
    void OnAccept();

    void Awake() override;

private:
    Task ShowSoon();
    void End();
    void UpdateState();
    void OnPurchased(const PurchaseableStoreItem& bought);

    Ref<SceneObject> m_maximized{this, "maximized"}, m_minimized{this, "minimized"};
    Ref<Image> m_carImage{this, "packCar"};
    Ref<Text> m_name{this, "packName"}, m_contents{this, "packContents"}, m_discountText{this, "packDiscount"}, m_chipText{this, "chipName"};
    Ref<CountdownChip> m_timer{this, "packTimer"}, m_chipTimer{this, "chipTimer"};
    Ref<StarsBar> m_packLevelBadge{this, "packStars"};
    Ref<PriceButton> m_price{this, "acceptPack"};
    CarPartsPackOffer m_offer;
    Task m_delayedShow;
};

class UISellerContext : public BaseContext
{
public:
    static constexpr const char *BANNER_CASH_OFFER = "BANNER_CASH_OFFER", *BANNER_PARTS_PACK = "BANNER_PARTS_PACK";

private:
    void OnActivate() override;
    void OnDeactivate() override;
    void OnCashOfferFound(const StoreItemMetaVask& item, SellerShowingType side);
    void OnCarPartsPackOfferFound(const CarPartsPackOffer& offer);
    bool IsCovered() const;
    void KillBanners();
    void HideOffers();

    Ref<CashOfferBanner> m_bannerRight{this, "bannerRight"}, m_bannerLeft{this, "bannerLeft"};
    Ref<CarPartsPackCard> m_carPartsPackCard{this, "partsPack"};
    bool m_canShowCarPartsOffer = true;                // not after one was declined, until he leaves the upgrades
    Subscriptions m_subscriptions;
};
