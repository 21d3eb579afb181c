/*
 * Adapts the plain shop card to offers, fuel, free coins and page visits by overriding its steps.
 * Init turns an item down by handing null to the base, FillInfo refreshes what is shown, and OnBuy
 * decides what a press does. Fuel and coin cards check their condition both when drawn and when
 * pressed, because it can change in between. The web cards skip the store's purchase: they open a
 * page, wait, and then hand the item over through ShopManager.
 */
#include "store/screens/ShopCardKinds.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/fuel/FuelService.h"
#include "economy/screens/items/UIRewardingForActionModalPanel.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Template.h"
#include "engine/device/Device.h"
#include "flow/GameUI.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "persistence/Protocol.h"
#include "services/Analytics.h"
#include <fmt/format.h>

DESCRIBE(ShopItemSpecialCard, BASE(ShopItemCard));
TEMPLATE_COMPONENT(ShopItemSpecialCard);
HANDLERS(ShopItemSpecialCard, HANDLER(OnNavigateToShop));
DESCRIBE(ShopItemFuelCard, BASE(ShopItemCard));
TEMPLATE_COMPONENT(ShopItemFuelCard);
DESCRIBE(ShopItemRewardCard, BASE(ShopItemCard), FIELD(interactiveScaleFactor));
TEMPLATE_COMPONENT(ShopItemRewardCard);
DESCRIBE(ShopItemWebCard, BASE(ShopItemCard), FIELD(url), FIELD(banner), FIELD(logo), FIELD(background));
TEMPLATE_COMPONENT(ShopItemWebCard);
DESCRIBE(ShopItemCrossPromoCard, BASE(ShopItemWebCard));
TEMPLATE_COMPONENT(ShopItemCrossPromoCard);
HANDLERS(ShopItemCrossPromoCard, HANDLER(OnBannerClick));

// Offers

std::string PriceInsteadOf(const std::string& price, const std::string& oldPrice)
{
    return oldPrice.empty() ? price : FormatText(LocDB::Get("#shop_price_instead_of"), price, oldPrice);
}

void ShopItemSpecialCard::Awake()
{
    // The card hides itself when its time is up, without waiting for a refresh.
    m_timerBadge->ended.Add([this] { SetActive(false); });
}

bool ShopItemSpecialCard::Init(const StoreItemMetaVask* item)
{
    if (!ShopItemCard::Init(item && SpecialOffersManager::IsOfferAvailable(*item) ? item : nullptr))
        return false;
    const SpecialOfferMeta* offer = SpecialOffersManager::GetAssociatedOfferMeta(*item);
    // An item without offer data counts as passive too.
    m_passive = !offer || offer->IsPassive();
    return true;
}

bool ShopItemSpecialCard::IsActive() const
{
    // A passive offer is checked in Init alone and then stays until its bonuses are given; the
    // others are checked at each call.
    return m_storeItem && !m_bonusesGiven && (m_passive || SpecialOffersManager::IsOfferAvailable(*m_storeItem));
}

void ShopItemSpecialCard::FillInfo()
{
    ShopItemCard::FillInfo();
    const int discount = SpecialOffersManager::CalcDiscountPercent(*m_storeItem);
    m_discountSticker->SetActive(discount > 0);
    m_discount->SetText(fmt::format("-{}%", discount));

    const bool isCar = m_storeItem->IsSpecialOfferCar();
    // Stays null for offers that are not cars, which hides the rating line.
    const auto* car = isCar ? BaseModel::GetById<PlayerCarMetaVask>(m_storeItem->carId) : nullptr;
    m_carRating->object().SetActive(car != nullptr);
    if (car)
        m_carRating->SetText(FormatText(LocDB::Get("#shop_car_rating"), car->name, Service<UpgradeService>().GetMaxCarRating(car->id())));

    // An item with no time left to count has no badge.
    const int64_t secondsLeft = m_storeItem->GetTimeoutLeft();
    m_timerBadge->object().SetActive(secondsLeft > 0);
    if (secondsLeft > 0)
        m_timerBadge->SetSecondsLeft(double(secondsLeft));
}

SpriteRef ShopItemSpecialCard::Picture() const
{
    const SpecialOfferMeta* offer = SpecialOffersManager::GetAssociatedOfferMeta(*m_storeItem);
    if (!offer || m_storeItem->IsSpecialOfferCar() || m_storeItem->IsSpecialOfferMechanic())       // these show themselves
        return ShopItemCard::Picture();
    // A resourcesId of -1 means that the offer's own id names the icon: offer 7 with -1 uses 7,
    // with 3 it uses 3.
    return ResourcesUtils::GetSpecialOfferIcon(SpecialOfferIconType::Big, offer->resourcesId == -1 ? offer->id() : offer->resourcesId);
}

ShownPrice ShopItemSpecialCard::Price() const
{
    ShownPrice price = ShopItemCard::Price();
    // The old price is worked back from the price text and the discount, which is passed as 0
    // unless the item costs real money.
    const int discount = m_storeItem->costType == CostType::RealMoney ? SpecialOffersManager::CalcDiscountPercent(*m_storeItem) : 0;
    price.text = PriceInsteadOf(price.text, PurchaseService::CreateOldPriceFrom(price.text, discount));
    return price;
}

void ShopItemSpecialCard::OnBuy()
{
    RezoAnalyticsEventHandler::OnSpecialPurchaseRequested(m_storeItem);
    ShopItemCard::OnBuy();
}

void ShopItemSpecialCard::OnBuySuccess()
{
    RezoAnalyticsEventHandler::OnSpecialPurchaseSuccessful(m_storeItem);
    // Set before hiding, so that IsActive is already false for whoever reacts to the card's
    // disappearance.
    m_bonusesGiven = true;
    SetActive(false);                                  // which also closes a banner with nothing else
}

void ShopItemSpecialCard::OnNavigateToShop()
{
    SpecialOffersManager::ShowInShop(*m_storeItem, ShopEnteredReasonType::CarBuying);
}

// Fuel

void ShopItemFuelCard::OnEnable()
{
    // Fuel can change before Init has given the card an item, hence the check inside.
    m_fuelChanged = Service<FuelService>().CountChangedEvent.Subscribe([this](int, int)
    {
        if (m_storeItem)
            FillInfo();
    });
}

bool ShopItemFuelCard::IsInVain() const
{
    const FuelBonusType type = m_storeItem->fuelBonusType;
    const FuelService& fuel = Service<FuelService>();
    // A larger tank is of use however full the present one is, and even while fuel is free.
    if (type == FuelBonusType::UpgradeMax)
        return false;
    const int room = GlobalParams::instance().fuelParams.maxAllowedCurFuel - fuel.currentFuel();
    // Added fuel must fit whole: with a cap of 100 and 95 in the tank the room is 5, so a bonus of
    // 10 is in vain and one of 5 is not. Other refills need room for at least 1 and a tank that is
    // not full.
    const bool isFull = type == FuelBonusType::AddFuel ? room < m_storeItem->fuelBonus : room < 1 || fuel.isFuelFull();
    return isFull || fuel.isFreeFuel();
}

void ShopItemFuelCard::FillInfo()
{
    ShopItemCard::FillInfo();
    SetUsable(!IsInVain());
}

std::string ShopItemFuelCard::Description() const
{
    const int max = Service<FuelService>().maxFuel(), bonus = m_storeItem->fuelBonus;
    // The text gets the old and the new size: a tank of 50 with a bonus of 10 passes 50 and 60.
    if (m_storeItem->fuelBonusType == FuelBonusType::UpgradeMax)
        return FormatText(ShopItemCard::Description(), max, max + bonus);
    return FormatText(ShopItemCard::Description(), bonus);
}

std::string ShopItemFuelCard::Amounts() const
{
    // The maximum appears on both sides of the slash, as in 50/50, for that is the state after the
    // refill.
    if (m_storeItem->fuelBonusType == FuelBonusType::RefuelToMax)
        return fmt::format("{0} {1}/{1}", UIUtils::FUEL_TAG, Service<FuelService>().maxFuel());
    return ShopItemCard::Amounts();
}

void ShopItemFuelCard::OnBuy()
{
    // Asked again at the press, which then explains the refusal instead of selling fuel that would
    // be lost.
    if (IsInVain())
        UIModalWindowContext::Show("#ui_fuel_full_caption", "#ui_fuel_full_description", "#ui_ok");
    else
        ShopItemCard::OnBuy();
}

// Coins for a video

void ShopItemRewardCard::Awake()
{
    // The end of the countdown may make this item the due one, so the whole card is filled again.
    m_timerLabel->ended.Add([this] { FillInfo(); });
}

void ShopItemRewardCard::FillInfo()
{
    ShopItemCard::FillInfo();
    // ShopManager names one due item at a time, so a card can stay unusable after its own
    // countdown has ended.
    const bool isDue = ShopManager::GetDueFreeCashItem() == m_storeItem;
    const float scale = isDue ? interactiveScaleFactor : 1;
    SetUsable(isDue);
    m_itemImage->transform().SetLocalScale({scale, scale, 1});

    const int64_t secondsLeft = m_storeItem->GetTimeoutLeft();
    m_timerLabel->object().SetActive(secondsLeft > 0);
    if (secondsLeft > 0)
        m_timerLabel->SetSecondsLeft(double(secondsLeft));
}

void ShopItemRewardCard::OnBuy()
{
    // Another item may have become due since the card was last filled; the press then does
    // nothing.
    if (ShopManager::GetDueFreeCashItem() == m_storeItem)
        ShopItemCard::OnBuy();
}

// Pages

ShownPrice ShopItemWebCard::Price() const
{
    return {FindTextSprite("globe"), LocDB::Get("#shop_visit")};
}

void ShopItemWebCard::OnBuy()
{
    // Stops a second visit from giving the item again.
    if (m_bonusesGiven || !IsActive())
        return;
    if (Protocol::GetProtocol().IsInternetReachable())
        VisitPage();
    else
        UIModalWindowContext::Show("#something_went_wrong_title", Protocol::GetProtocol().whyOffline(), "#ui_ok");
}

void ShopItemWebCard::OpenURL()
{
    OpenLink(url);
    RezoAnalyticsEventHandler::SendOpenLinkEvent(url, "OpenLink");
}

void ShopItemWebCard::ShowModal()
{
    RezoAnalyticsEventHandler::SendOpenLinkEvent(url, "ShowThanksModal");
    UIRewardingForActionModalPanel::Show(*ContextOwner::current(), m_storeItem->storeItemId, logo, background);
}

// The reward follows the opening of the page and a fixed wait; whether the page was read is not
// checked.
Task ShopItemWebCard::VisitPage()
{
    {
        // The inner braces release the lock before the window of thanks appears. Until then it
        // holds the interface through the wait, when m_bonusesGiven is not set yet.
        const InterfaceLock lock = GameUI::Lock();
        OpenURL();
        co_await RealSeconds(2);
    }
    // Thanks are shown only if the item was really handed over, but the card finishes in both
    // cases.
    if (ShopManager::OnBoughtItem({m_storeItem}))
        ShowModal();
    OnBuySuccess();
}

bool ShopItemCrossPromoCard::Init(const StoreItemMetaVask* item)
{
    const SpecialOfferMeta* offer = item ? SpecialOffersManager::GetAssociatedOfferMeta(*item) : nullptr;
    // Without an offer the card is refused here, so the offer->id() calls below never meet null.
    if (!ShopItemCard::Init(offer ? item : nullptr))
        return false;
    url = GlobalParams::instance().general.crossPromoUrlAndroid;
    banner = ResourcesUtils::GetSpecialOfferIcon(SpecialOfferIconType::Big, offer->id());
    logo = ResourcesUtils::GetSpecialOfferIcon(SpecialOfferIconType::Logo, offer->id());
    background = ResourcesUtils::GetSpecialOfferIcon(SpecialOfferIconType::Small, offer->id());
    return true;
}

// Reports one step of the visit together with the promoted game; the overrides below send the
// steps as they happen.
static void TellCrossPromo(const char* step)
{
    RezoAnalyticsEventHandler::SendCrossPromoEvent(GlobalParams::instance().general.crossPromoGame, step);
}

void ShopItemCrossPromoCard::OnBannerClick()
{
    OnBuy();
    // After the reward OnBuy does nothing, so such a click is not counted either.
    if (!m_bonusesGiven)
        TellCrossPromo("Banner_Click");
}

// Called by VisitPage through the virtual method, so the base opens the link before the step is
// reported.
void ShopItemCrossPromoCard::OpenURL()
{
    ShopItemWebCard::OpenURL();
    TellCrossPromo("Goto_Store");
}

void ShopItemCrossPromoCard::ShowModal()
{
    ShopItemWebCard::ShowModal();
    TellCrossPromo("Get_Reward");
}

// Replaces the base's ending: the flag stops further visits, and hiding the card lets a banner
// with nothing else close.
void ShopItemCrossPromoCard::OnBuySuccess()
{
    m_bonusesGiven = true;
    SetActive(false);
}
