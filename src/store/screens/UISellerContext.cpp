/*
 * Turns the finds of SalesService into two kinds of offer: a money banner that comes and goes by
 * itself, and a card of parts that can shrink to a chip. UISellerContext subscribes on activation
 * and decides whether a find may be shown; the widgets then run their own delays, tweens and
 * purchase. The parts card answers through its own two signals, which the screen passes on as
 * global events. The tag in ShowingSellerBannerEvent tells whose banner is up, and one that is not
 * the cash banner's own clears the cash banners away.
 */
#include "store/screens/UISellerContext.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/EconomyEvents.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Template.h"
#include "engine/ui/controls/Focus.h"
#include "flow/ContextOwner.h"
#include "garage/Garage.h"
#include "services/Analytics.h"
#include "store/StoreEvents.h"
#include "store/screens/ShopCardKinds.h"
#include <fmt/format.h>

DESCRIBE(CashOfferBanner, FIELD(toX), FIELD(showDelaySeconds));
TEMPLATE_COMPONENT(CashOfferBanner);
HANDLERS(CashOfferBanner, HANDLER(OnOtherOffersClick));
DESCRIBE(CarPartsPackCard, STORED_AS("CarPartsPackCard"));
TEMPLATE_COMPONENT(CarPartsPackCard);
HANDLERS(CarPartsPackCard, HANDLER(OnAccept), HANDLER(Minimize), HANDLER(Show));

// Money

void CashOfferBanner::Show(const StoreItemMetaVask& item)
{
    // Ends an earlier Slide first. Otherwise two tasks would move the same banner, and the older
    // would switch it off in the middle of the newer one's show.
    Kill();
    m_card->FastInit(item);
    Slide();
}

// With the default stay of 5 the whole run takes about 6.6 seconds: 1 of waiting, 0.3 in, 5 at
// rest, 0.3 out. Fade and move have equal length and delay, so awaiting the move alone covers
// both. The tweens are unscaled, so slowed or stopped game time does not hold them up.
Task CashOfferBanner::Slide()
{
    constexpr float moving = 0.3f;                     // seconds
    co_await RealSeconds(1);
    RectOf(*m_banner).SetAnchoredPosition({toX, 0});
    m_banner->Get<CanvasGroup>()->alpha = 0;
    m_banner->SetActive(true);
    TweenAlpha(*m_banner->Get<CanvasGroup>(), 1, moving).Unscaled();
    co_await TweenAnchoredX(RectOf(*m_banner), 0, moving).Ease(Ease::OutCubic).Unscaled();
    TweenAlpha(*m_banner->Get<CanvasGroup>(), 0, moving).Delay(showDelaySeconds).Unscaled();
    co_await TweenAnchoredX(RectOf(*m_banner), toX, moving).Delay(showDelaySeconds).Unscaled();
    m_banner->SetActive(false);
}

void CashOfferBanner::Kill()
{
    // The task goes first, so that it cannot carry on to its next step once its tweens are gone.
    // The fade has its own target and needs its own kill.
    StopTasks();
    KillTweens(RectOf(*m_banner));
    KillTweens(*m_banner->Get<CanvasGroup>());
    m_banner->SetActive(false);
}

void CashOfferBanner::OnOtherOffersClick()
{
    // Opens the tab of the banner's own item, so the card must have been filled by Show before
    // this is called.
    UIShopContext::Show(m_card->GetStoreItem()->itemType, ShopEnteredReasonType::Seller);
}

// Parts

void CarPartsPackCard::Awake()
{
    // If the time runs out on the open card, the car's own figures must come back as well, which
    // End sees to. For the chip, hiding is enough, as minimizing has already raised that event.
    m_timer->ended.Add([this] { End(); });
    m_chipTimer->ended.Add([this] { Hide(); });
}

void CarPartsPackCard::LinkAndShow(const CarPartsPackOffer& offer)
{
    m_offer = offer;
    UpdateState();
    // A second offer within the second restarts the wait, and only the newer one opens. While the
    // task runs IsShown is true, which keeps cash banners out.
    m_delayedShow.Stop();
    m_delayedShow = ShowSoon();
}

Task CarPartsPackCard::ShowSoon()
{
    co_await RealSeconds(1);
    Show();
}

void CarPartsPackCard::UpdateState()
{
    m_carImage->sprite = ResourcesUtils::GetCarIcon(CarIconType::Preview, m_offer.carId);
    // Without an icon for this car the image is switched off.
    m_carImage->SetEnabled(m_carImage->sprite != nullptr);
    m_name->SetText(LocDB::Get(m_offer.storeItem->name));
    m_chipText->SetText(m_name->text());
    m_contents->SetText(FormatText(LocDB::Get("#seller_pack_contents"), m_offer.packLevel));
    m_discountText->SetText(fmt::format("-{}%", m_offer.discount));
    m_price->SetPrice({nullptr, PriceInsteadOf(m_offer.priceString, m_offer.oldPriceString)});
    m_packLevelBadge->Set(m_offer.packLevel);
    m_maximized->Get<RarityFrame>()->SetRarity(m_offer.packLevel);
    // Card and chip get the same time left, so both show the same countdown.
    for (CountdownChip* timer : {m_timer.get(), m_chipTimer.get()})
        timer->SetSecondsLeft(double(SalesService::GetTimeLeft(m_offer.timerName)));
}

void CarPartsPackCard::Show()
{
    m_minimized->SetActive(false);
    m_maximized->SetActive(true);
    // This local lives only until Show returns, so handlers of the event must not keep the
    // pointer. The true beside it goes with previewed figures; OnPurchased sends false with the
    // real ones.
    const CarSpecs future = Service<UpgradeService>().UpdateCarSpecsFullForPreview(m_offer.carId, m_offer.packLevel);
    GlobalEventSystem<CarSpecsFullChangedEvent>::Raise({&future, true});
    MaximizedEvent.Raise();
}

void CarPartsPackCard::Minimize()
{
    m_minimized->SetActive(true);
    m_maximized->SetActive(false);
    MinimizedEvent.Raise();
}

void CarPartsPackCard::TryMinimize()
{
    // Runs on every change of upgrade category. Without the test, Minimize would bring up a chip
    // when there is no offer at all.
    if (m_maximized->activeSelf())
        Minimize();
}

// Nobody has declined it, so another pack may follow.
void CarPartsPackCard::End()
{
    // Must come before Hide, after which the card would no longer count as open.
    if (m_maximized->activeSelf())
        GlobalEventSystem<CarUpgradeOfferEvent>::Raise({false});       // the figures are the car's own again
    Hide();
}

void CarPartsPackCard::EndIfOver()
{
    // The offer is looked at only while the card or its chip is up, so one that was never filled
    // is not asked about.
    if ((m_maximized->activeSelf() || m_minimized->activeSelf()) && !SalesService::IsOpen(m_offer))
        End();
}

void CarPartsPackCard::Hide()
{
    // Without this, a card hidden within its first second would still open when the wait is over.
    m_delayedShow.Stop();
    m_minimized->SetActive(false);
    m_maximized->SetActive(false);
}

void CarPartsPackCard::OnAccept()
{
    const Ref<CarPartsPackCard> card = *this;          // it may be gone before the purchase ends
    ShopManager::Buy(m_offer, [card](const PurchaseableStoreItem& bought) { if (card) card->OnPurchased(bought); }, {}, true);
}

void CarPartsPackCard::OnPurchased(const PurchaseableStoreItem& bought)
{
    if (bought.storeItem != m_offer.storeItem)         // the next pack has taken its place
        return;
    RezoAnalyticsEventHandler::OnInstantUpgradeSuccess(m_offer.carId, m_offer.packLevel);
    Hide();
    // The preview is replaced by the car's real figures, now with the bought parts. The search for
    // the next pack comes last, so that the Hide above cannot close what it finds.
    CarSelection& garage = CarSelection::Get();
    if (CarSpecs specs; garage.GetCurrentCarSpecs(specs))
        GlobalEventSystem<CarSpecsFullChangedEvent>::Raise({&specs, false});
    Service<SalesService>().CheckCarPartsOffer(garage.GetCurrentCarId());
}

// The screen

void UISellerContext::OnActivate()
{
    SalesService& sales = Service<SalesService>();
    m_subscriptions += sales.CashOfferFoundEvent.Subscribe(Bind<&UISellerContext::OnCashOfferFound>(this));
    m_subscriptions += sales.CarPartsPackOfferFoundEvent.Subscribe(Bind<&UISellerContext::OnCarPartsPackOfferFound>(this));
    m_subscriptions += sales.TimersUpdatedEvent.Subscribe([this] { m_carPartsPackCard->EndIfOver(); });
    // Changing the category counts as declining: it shrinks an open card, and the MinimizedEvent
    // that follows bars further packs just as the player's own click does.
    m_subscriptions += GlobalEventSystem<UpgradeCategoryChangedEvent>::Subscribe([this](auto&) { m_carPartsPackCard->TryMinimize(); });
    m_subscriptions += GlobalEventSystem<HidingSomeCostEvent>::Subscribe([this](auto&) { HideOffers(); });
    m_subscriptions += GlobalEventSystem<HidingCarUpgradesEvent>::Subscribe([this](auto&)
    {
        // Leaving the upgrades lifts the bar set by a declined pack. HideOffers raises no
        // MinimizedEvent, so it does not set it again.
        m_canShowCarPartsOffer = true;
        HideOffers();
    });
    // The cash banner's own tag is let through, because OnCashOfferFound raises it right after
    // showing the banner and would otherwise kill it at once. The parts card's tag, raised below,
    // does clear the cash banners.
    m_subscriptions += GlobalEventSystem<ShowingSellerBannerEvent>::Subscribe([this](const ShowingSellerBannerEvent& banner)
    {
        if (banner.tag != BANNER_CASH_OFFER)
            KillBanners();
    });
    m_subscriptions += m_carPartsPackCard->MinimizedEvent.Subscribe([this]
    {
        m_canShowCarPartsOffer = false;
        GlobalEventSystem<CarUpgradeOfferEvent>::Raise({false});
    });
    m_subscriptions += m_carPartsPackCard->MaximizedEvent.Subscribe([this]
    {
        GlobalEventSystem<CarUpgradeOfferEvent>::Raise({true});
        GlobalEventSystem<ShowingSellerBannerEvent>::Raise({BANNER_PARTS_PACK});
    });
    Get<FocusScope>()->memory = FocusMemory();         // as if it had been opened before all others
    // OnDeactivate leaves the parts card as it was, so one from the last visit is cleared here.
    HideOffers();
}

void UISellerContext::OnDeactivate()
{
    m_subscriptions.clear();
    KillBanners();
}

bool UISellerContext::IsCovered() const
{
    const BaseContext* top = owner->GetTopContextItem(false);
    return top && top->shieldsScreensBelow();
}

void UISellerContext::OnCashOfferFound(const StoreItemMetaVask& item, SellerShowingType side)
{
    // A parts pack goes before money: while one is open, or due within its second, the cash offer
    // is dropped, not queued.
    if (m_carPartsPackCard->IsShown() || !UIShopContext::IsAvailable() || !PurchaseService::IsStoreOk() || IsCovered())
        return;
    // Clears both sides. The banner's own Show would end only the one on its side.
    KillBanners();
    BringForwardByDepth();
    (side == SellerShowingType::Left ? m_bannerLeft : m_bannerRight)->Show(item);
    GlobalEventSystem<ShowingSellerBannerEvent>::Raise({BANNER_CASH_OFFER});
}

void UISellerContext::OnCarPartsPackOfferFound(const CarPartsPackOffer& offer)
{
    if (!m_canShowCarPartsOffer)
        return;
    KillBanners();
    m_carPartsPackCard->LinkAndShow(offer);
    // Unlike a cash offer, a pack found under another screen is still linked and timed; it just
    // isn't brought forward over that screen.
    if (!IsCovered())
        BringForwardByDepth();
}

void UISellerContext::KillBanners()
{
    m_bannerRight->Kill();
    m_bannerLeft->Kill();
}

void UISellerContext::HideOffers()
{
    KillBanners();
    m_carPartsPackCard->Hide();
}
