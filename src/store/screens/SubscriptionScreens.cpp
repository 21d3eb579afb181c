/*
 * Sells the subscription and shows what it grants. The card builds on the common item card but
 * offers three plans; BuyPlan stores the chosen one as the card's item, so the purchase and the
 * analytics speak of that plan. ShowAdvantages turns the tuning into badges for both the card and
 * the daily reward window. SubscriptionStatesCustomizer switches widgets on other screens by the
 * player's state. Global events prompt the card and those widgets to refresh.
 */
#include "store/screens/SubscriptionScreens.h"
#include "campaign/screens/UIMapContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Template.h"
#include "engine/device/Device.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/States.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "foundation/Lists.h"
#include "foundation/Numbers.h"
#include "services/Analytics.h"
#include "store/StoreEvents.h"

DESCRIBE(ShopItemSubscriptionCard, BASE(ShopItemCard));
TEMPLATE_COMPONENT(ShopItemSubscriptionCard);
HANDLERS(ShopItemSubscriptionCard, HANDLER(OnBuyWeekly), HANDLER(OnBuyMonthly), HANDLER(OnBuyAnnual), HANDLER(OnClose),
         HANDLER(OnPrivacyPolicyButton), HANDLER(OnTermsOfUseButton));
DESCRIBE_ENUM(SubscribeAdvantageType, Any, NoAds, FreeFuel, FreeBoosters, FreePartsDelivery);
DESCRIBE(SubscriptionStatesCustomizer, FIELD(subscribedObjects), FIELD(notSubscribedObjects), FIELD(hideObjects), FIELD(advantageType));
TEMPLATE_COMPONENT(SubscriptionStatesCustomizer);
HANDLERS(UISubscriptionRewardContext, HANDLER(OnOkButton));

// Fills the list with a badge for each advantage that the tuning grants, and answers their texts.
static std::vector<std::string> ShowAdvantages(SceneObject& list, std::string_view badgeStyle)
{
    const auto& has = GlobalParams::instance().subscription;
    // A multiplier of 1 changes nothing, so upgrades need more than 1 where the counts need more
    // than 0. The name is part of both the text key and the widget's name: "fuel" reads
    // "#ui_subscription_advantage_fuel" and makes "advantage_fuel".
    const struct { const char *name, *picture; bool isGranted; int number = 0; } advantages[] = {
        {"fuel",       "Art/Items/fuel",           has.advantageFuel},
        {"boosters",   "Art/Items/booster_nitro",  has.advantageBoosters},
        {"upgrades",   "Art/Items/turbo",          has.advantageUpgradesTimeMultiplier > 1, has.advantageUpgradesTimeMultiplier},
        {"mechanics",  "Art/Mechanics/mechanic_6", has.advantageMechanics > 0,              has.advantageMechanics},
        {"hard",       "Art/Items/gold",           has.advantageHard > 0,                   has.advantageHard},
        {"soft",       "Art/Items/coins",          has.advantageSoft > 0,                   has.advantageSoft},
        {"ads",        "UI/Shop/Other/no_adverts", has.advantageNoAds},
        {"freeride",   "Art/Emblems/FreeRide",     has.advantageFreeRideTrackSettings},
        {"te_tickets", "Art/Items/cup",            has.advantageTimedEventTickets,          has.advantageTimedEventTicketsCount},
    };
    // Each Link of the card fills the list again, so the old badges must go or they would pile up.
    // The loop relies on DestroyNow taking the child out of the list at once.
    while (!list.children().empty())
        DestroyNow(*list.children().back());
    std::vector<std::string> texts;
    for (const auto& advantage : advantages)
    {
        if (!advantage.isGranted)
            continue;
        texts.push_back(FormatText(LocDB::Get("#ui_subscription_advantage_" + std::string(advantage.name)), FormatCash(advantage.number)));
        SceneObject& badge = NewWidget(badgeStyle, list, "advantage_" + std::string(advantage.name));
        badge.Find("picture")->Get<Image>()->sprite = ResourcesUtils::LoadSprite(advantage.picture);
        // A badge style may have a picture only; the words are still in the answer for the caller.
        if (Text* words = badge.GetInChildren<Text>())
            words->SetText(texts.back());
    }
    return texts;
}

static std::string PriceOfPlan(const StoreItemMetaVask* plan)
{
    // An empty string means that there is no price to show, and FillInfo tests for it.
    return plan ? PurchaseService::GetLocalizedPriceString(plan->storeItemId) : "";
}

// The card

void ShopItemSubscriptionCard::OnEnable()
{
    m_subscriptions += GlobalEventSystem<SubscriptionTimeChangeEvent>::Subscribe([this](auto&) { ShowRemainingTime(); });
    // Prices may be missing until purchases are available, so the whole card is linked again then,
    // and not just its time.
    m_subscriptions += GlobalEventSystem<PurchasesNowAvailable>::Subscribe([this](auto&) { Link(); });
    ShowRemainingTime();
    // The task is not awaited: it runs on by itself while the card is already in use.
    ShowCloseButton();
}

Task ShopItemSubscriptionCard::ShowCloseButton()
{
    // A subscriber can leave at once. Anyone else gets the button after the delay from the tuning.
    m_closeButton->SetActive(SubscriptionManager::IsSubscribed());
    co_await RealSeconds(GlobalParams::instance().subscription.showCloseButtonAfterSeconds);
    m_closeButton->SetActive(true);
}

void ShopItemSubscriptionCard::ShowRemainingTime()
{
    const SubscriptionInfo plan = SubscriptionManager::info();
    m_remainingTimeText->SetText(plan.isFreeTrial ? LocDB::Get("#ui_subscription_trial_period")
                                                  : LocDB::Get("#ui_time_left") + ": " + UIUtils::FormatTimeWithLetters(plan.remainingSeconds));
}

std::string ShopItemSubscriptionCard::Description() const
{
    // The order of the arguments is a contract with the translated texts: {0} is the trial days,
    // {1} the weekly price, {2} the monthly and {3} the annual one. A plan that is not found
    // leaves its place empty.
    return FormatText(ShopItemCard::Description(), GlobalParams::instance().subscription.freeTrialDays,
                      PriceOfPlan(SubscriptionManager::GetWeeklyStoreItem()), PriceOfPlan(SubscriptionManager::GetMonthlyStoreItem()),
                      PriceOfPlan(SubscriptionManager::GetAnnualStoreItem()));
}

void ShopItemSubscriptionCard::FillInfo()
{
    // The base fill comes first because it sets a picture of its own, which would otherwise
    // replace the one set below.
    ShopItemCard::FillInfo();
    const GlobalParams& tuning = GlobalParams::instance();
    m_itemImage->sprite = ResourcesUtils::LoadSprite("UI/Shop/Other/subscription");
    // One call does two jobs here: it rebuilds the badges and gives the texts for the sentence,
    // joined by semicolons.
    m_featuresText->SetText(FormatText(LocDB::Get("#ui_subscription_features"), Join("; ", ShowAdvantages(*m_advantages, "advantageBadge"))));
    m_storeText->SetText(FormatText(LocDB::Get("#subscription_store_note"), LocDB::Get(SubscriptionManager::GetStoreName())));
    m_privacyPolicy->SetActive(tuning.general.privacyPolicyUrl.starts_with("https://"));
    m_termsOfUse->SetActive(tuning.general.termsOfUseUrl.starts_with("https://"));

    const std::pair<PriceButton&, const StoreItemMetaVask*> plans[] = {{*m_weekly, SubscriptionManager::GetWeeklyStoreItem()},
                                                                       {*m_monthly, SubscriptionManager::GetMonthlyStoreItem()},
                                                                       {*m_annual, SubscriptionManager::GetAnnualStoreItem()}};
    for (const auto& [button, plan] : plans)
    {
        const std::string price = PriceOfPlan(plan);
        price.empty() ? button.HidePrice() : button.SetPrice({nullptr, price});
        // The search includes hidden objects. Setup hides a sticker that has no bonus, and a later
        // fill must still find it.
        if (plan)
            button.object().GetInChildren<ShopBonusSticker>(true)->Setup(*plan);
    }
    // This has to follow the loop, which would put the weekly price back on the button. With 3
    // trial days the button loses its price, and its label gets the 3 and the weekly price
    // instead.
    if (const int trialDays = tuning.subscription.freeTrialDays; trialDays > 0)
    {
        m_weekly->HidePrice();
        m_weekly->SetLabel(FormatText(LocDB::Get("#ui_subscription_button_description"), trialDays, PriceOfPlan(plans[0].second)));
    }
}

void ShopItemSubscriptionCard::BuyPlan(const StoreItemMetaVask* plan)
{
    // Init makes the plan the card's item, which OnBuy and the callbacks after it read. For a
    // missing plan it answers false, and no purchase starts.
    if (Init(plan))
        OnBuy();
}

void ShopItemSubscriptionCard::OnBuy()
{
    // A subscriber gets a message instead of a second purchase, and analytics hears only of
    // requests that go on to the store.
    if (SubscriptionManager::IsSubscribed())
        UIModalWindowContext::Show("#something_went_wrong_title", "#something_went_wrong_message", "#ui_ok");
    else
    {
        RezoAnalyticsEventHandler::OnSubscriptionPurchaseRequested(m_storeItem);
        ShopItemCard::OnBuy();
    }
}

void ShopItemSubscriptionCard::OnBuySuccess()
{
    // The base version is not called, so the card neither sets m_bonusesGiven nor hides itself as
    // a one-time offer; closing is all that follows.
    RezoAnalyticsEventHandler::OnSubscriptionPurchaseSuccessful(m_storeItem);
    OnClose();
}

// Their buttons are shown only for https addresses.

void ShopItemSubscriptionCard::OnPrivacyPolicyButton()
{
    OpenLink(GlobalParams::instance().general.privacyPolicyUrl);
}

void ShopItemSubscriptionCard::OnTermsOfUseButton()
{
    OpenLink(GlobalParams::instance().general.termsOfUseUrl);
}

// Other screens

static bool HasAdvantage(SubscribeAdvantageType type)
{
    const SubscriptionAdvantages has = SubscriptionManager::advantages();
    switch (type)
    {
    case SubscribeAdvantageType::NoAds: return has.noAds;
    case SubscribeAdvantageType::FreeFuel: return has.freeFuel;
    case SubscribeAdvantageType::FreeBoosters: return has.freeBoosters;
    case SubscribeAdvantageType::FreePartsDelivery: return has.fastPartsDelivery();
    // Any type without a case of its own, such as Any, asks just for a running subscription.
    default: return SubscriptionManager::IsSubscribed();
    }
}

void SubscriptionStatesCustomizer::OnEnable()
{
    m_changed = GlobalEventSystem<SubscribeChangeEvent>::Subscribe([this](auto&) { Apply(); });
    // The event tells only of changes, so the present state has to be applied once by hand.
    Apply();
}

void SubscriptionStatesCustomizer::Apply()
{
    const auto show = [](const std::vector<Ref<SceneObject>>& widgets, bool isShown)
    {
        for (const Ref<SceneObject>& widget : widgets)
            if (widget)
                widget->SetActive(isShown);
    };
    show(subscribedObjects, SubscriptionManager::IsSubscribed());
    show(notSubscribedObjects, !SubscriptionManager::IsSubscribed());
    // This list comes last and so decides for a widget that is in several. A subscriber whose plan
    // lacks noAds still sees the hideObjects of a customizer for NoAds, although its
    // notSubscribedObjects are hidden.
    show(hideObjects, !HasAdvantage(advantageType));
}

// The daily reward

void UISubscriptionRewardContext::Link(int soft, int hard, std::string_view windowTitle, std::string_view windowMessage,
                                       std::function<void()> onOk)
{
    const auto show = [](TextBadge& badge, const std::string& text)
    {
        badge.Set(text);
        badge.SetActive(!text.empty());
    };
    // An empty key is not looked up; it gives an empty text, and that hides the badge.
    show(*m_titleText, windowTitle.empty() ? "" : LocDB::Get(windowTitle));
    show(*m_messageText, windowMessage.empty() ? "" : LocDB::Get(windowMessage));
    show(*m_softBadge, soft > 0 ? FormatCash(soft) : "");
    show(*m_hardBadge, hard > 0 ? FormatCash(hard) : "");
    ShowAdvantages(*m_advantages, "advantageIcon");
    m_okCallback = std::move(onOk);
}

void UISubscriptionRewardContext::OnOkButton()
{
    // The window goes before the callback runs, so a window that the callback opens is not covered
    // by this one.
    owner->Hide(*this);
    // The callback is taken out before the call, so a second press finds nothing to run.
    if (const std::function<void()> onOk = std::exchange(m_okCallback, {}))
        onOk();
}

BaseContext* StoreWindows::ShowSubscriptionReward(ContextOwner& screens, int soft, int hard)
{
    UISubscriptionRewardContext& window = screens.Push<UISubscriptionRewardContext>();
    window.Link(soft, hard, "#ui_subscription_active", "#ui_subscription_reward_message");
    return &window;
}

// The ways in

bool SubscriptionManager::IsAvailable()
{
    return UIShopContext::IsAvailable();
}

bool SubscriptionManager::IsEnabled()
{
    // Away from the world map, or with nothing on top, the pointer is null; both casts then give
    // null and the answer is false.
    const ContextOwner* screens = States::IsCurrent<WorldMapState>() ? ContextOwner::ofState() : nullptr;
    const BaseContext* top = screens ? screens->GetTopContextItem(false) : nullptr;
    return dynamic_cast<const UIMapContext*>(top) || dynamic_cast<const UISubscriptionRewardContext*>(top);
}

void SubscriptionManager::Show()
{
    ContextOwner* screens = ContextOwner::current();
    // The weekly plan stands for the whole subscription when the banner is opened. Without it, or
    // without a current owner of screens, nothing happens.
    if (const StoreItemMetaVask* weekly = GetWeeklyStoreItem(); weekly && screens)
        StoreWindows::ShowBanner(*screens, *weekly);
}
