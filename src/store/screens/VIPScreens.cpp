/*
 * Shows the player's VIP level, sells levels and tells of those received. The widgets read
 * VIPService afresh and redraw on its level and duration events, so nobody has to push values to
 * them. A click on a card leads from its index to a level, then to the purchase screen linked to
 * that level, and after a successful purchase to the window that says what was got. Gifts reach
 * that last window by StoreWindows::ShowVIPGift. The samples at the end open these screens in set
 * states.
 */
#include "store/screens/VIPScreens.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/sound/Sound.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "flow/UIUtils.h"
#include "foundation/Lists.h"
#include "garage/screens/GarageSamples.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include "store/VIPLevels.h"
#include <fmt/format.h>

DESCRIBE(VIPPanel, FIELD(updateTimerPeriod));
TEMPLATE_COMPONENT(VIPPanel);
DESCRIBE(VIPStatusIcon, STORED_AS("VIPStatusIcon"));
TEMPLATE_COMPONENT(VIPStatusIcon);
DESCRIBE(VIPDescCard, FIELD(vipLevel));
TEMPLATE_COMPONENT(VIPDescCard);
HANDLERS(UIVIPLevelsContext, HANDLER(OnVIPCardClicked));
HANDLERS(UIVIPPurchaseContext, HANDLER(OnBuy30Days), HANDLER(OnBuyPermanent));

static SpriteRef CrownOf(int vipLevel)
{
    // Level 2 gives "UI/VIP/2"; zero or less gives the common icon.
    return ResourcesUtils::LoadSprite(vipLevel > 0 ? fmt::format("UI/VIP/{}", vipLevel) : "Icons/vip");
}

// Widgets

void VIPPanel::OnEnable()
{
    // The events redraw at once when level or duration changes; the loop is there for the time
    // that runs down between them.
    m_subscriptions += GlobalEventSystem<VIPLevelChangedEvent>::Subscribe([this](auto&) { Show(); });
    m_subscriptions += GlobalEventSystem<VIPDurationChangedEvent>::Subscribe([this](auto&) { Show(); });
    KeepUpToDate();
}

Task VIPPanel::KeepUpToDate()
{
    for (;;)
    {
        // Draws before it waits, so OnEnable needs no call of its own.
        Show();
        co_await RealSeconds(updateTimerPeriod);
    }
}

void VIPPanel::Show()
{
    const VIPLevelsMetaVask* level = VIPService::GetCurrentVIPLevelFromDB();
    const int64_t left = VIPService::remainingVIPTime();
    // Without a level the panel reads just "VIP" and the name stays empty.
    m_curLevel->SetText(level ? fmt::format("VIP {}", level->id()) : "VIP");
    m_levelName->SetText(level ? VIPService::GetVIPLevelName(level, "VIP") : "");
    m_levelTime->object().SetActive(left > 0);
    // More than an hour is written with letters, an hour or less by TimeToString. At zero the
    // field was hidden just above.
    m_levelTime->SetText(left > TimeTracker::TIME_HOUR ? UIUtils::FormatTimeWithLetters(left) : UIUtils::TimeToString(left, false));
}

void VIPStatusIcon::OnEnable()
{
    m_levelChanged = GlobalEventSystem<VIPLevelChangedEvent>::Subscribe([this](auto&) { Show(); });
    Show();
}

void VIPStatusIcon::Show()
{
    // If the crown can't be loaded, the picture already there stays.
    if (SpriteRef crown = CrownOf(VIPService::currentVIPLevel()))
        Get<Image>()->sprite = std::move(crown);
}

static std::string ExtrasOfVIP(int vipLevel)
{
    std::vector<std::string> extras;
    if (GlobalParams::instance().ads.admobSkipForVIP)
        extras.push_back(LocDB::Get("#vip_no_adverts"));
    // Levels add up: a mechanic that costs VIP 1 is listed for levels 1, 2 and 3, one that costs 3
    // only from level 3 on. The line on adverts does not depend on the level.
    for (const CarMechanicMetaVask& mechanic : UpgradeService::allMechanics())
        if (mechanic.costType == CostType::VIP && mechanic.costValue <= vipLevel)
            extras.push_back(FormatText(LocDB::Get("#vip_mechanic"), LocDB::Get(mechanic.nameLocId)));
    return Join("\n", extras);
}

void VIPDescCard::Link()
{
    const VIPLevelsMetaVask* level = VIPService::GetVIPLevelFromDB(vipLevel);
    // Set before the check below, so the mark is right even on a card whose level has no valid
    // record and which otherwise keeps its look.
    m_selection->SetActive(vipLevel == VIPService::currentVIPLevel());
    if (!VIPLevelsMetaVask::IsValid(level))
        return;
    const Color metal = StyleColor(fmt::format("vip{}", vipLevel));
    // Both children must exist in the card's layout under these names, since the result of Find is
    // used directly.
    for (const char* tinted : {"rarityWash", "rarityStrip"})
        object().Find(tinted)->Get<Image>()->SetColor(metal);
    m_glow->SetColor(metal);
    m_icon->sprite = CrownOf(vipLevel);
    m_title->SetText(VIPService::GetVIPLevelName(level, "VIP"));
    m_upgradeBonus->SetText(FormatText("{0}%", level->upgradeDeliveryBoost));
    m_casheBonus->SetText(FormatText("{0}%", level->softIncomeBoost));
    m_extras->SetText(ExtrasOfVIP(vipLevel));
}

// The three levels

bool UIVIPInfoWindowContext::IsAvailable()
{
    return UIShopContext::IsAvailable();
}

void UIVIPInfoWindowContext::Show()
{
    if (ContextOwner* screens = ContextOwner::current())
        screens->PushOrActivatFromStack<UIVIPLevelsContext>();
}

void UIVIPLevelsContext::OnActivate()
{
    m_levelChanged = GlobalEventSystem<VIPLevelChangedEvent>::Subscribe([this](auto&) { LinkCards(); });
    LinkCards();
}

void UIVIPLevelsContext::LinkCards()
{
    for (VIPDescCard* card : object().GetAllInChildren<VIPDescCard>(true))
        card->Link();
}

void UIVIPLevelsContext::OnVIPCardClicked(int index)
{
    // Cards count from 0 and levels from 1, so the third card, index 2, opens level 3.
    UIVIPSelectWindowContext::Show(index + 1);
}

// Buying one

void UIVIPSelectWindowContext::Show(int vipLevel)
{
    ContextOwner* screens = ContextOwner::current();
    // An unknown level opens nothing. Link comes only after the screen has been pushed, so the
    // level is not yet set when a new screen activates.
    if (const VIPLevelsMetaVask* level = VIPService::GetVIPLevelFromDB(vipLevel); level && screens)
        screens->PushOrActivatFromStack<UIVIPPurchaseContext>().Link(*level);
}

void UIVIPPurchaseContext::OnActivate()
{
    const auto update = [this](auto&) { UpdateAll(); };
    m_subscriptions += GlobalEventSystem<VIPLevelChangedEvent>::Subscribe(update);
    m_subscriptions += GlobalEventSystem<VIPDurationChangedEvent>::Subscribe(update);
    // Prices and the look of the buttons depend on the store, which may become ready while the
    // screen is open.
    m_subscriptions += GlobalEventSystem<PurchasesNowAvailable>::Subscribe(update);
    UpdateAll();
}

void UIVIPPurchaseContext::Link(const VIPLevelsMetaVask& level)
{
    // Only the pointer is kept, so the record must outlive the screen's use of it.
    m_level = &level;
    UpdateAll();
}

const VIPDeliveryMetaVask* UIVIPPurchaseContext::Delivery(bool isPermanent) const
{
    return BaseModel::GetById<VIPDeliveryMetaVask>(isPermanent ? m_level->deliveryPermRealId : m_level->delivery30realId);
}

const StoreItemMetaVask* UIVIPPurchaseContext::StoreItem(bool isPermanent) const
{
    // The way to a price goes from level to delivery to store item. A missing delivery gives null
    // here, which UpdateAll turns into a button without price that can't be pressed.
    const VIPDeliveryMetaVask* delivery = Delivery(isPermanent);
    return delivery ? BaseModel::GetById<StoreItemMetaVask>(delivery->shopItemId) : nullptr;
}

void UIVIPPurchaseContext::UpdateAll()
{
    // Reached on the first activation, before Link has named a level.
    if (!m_level)
        return;
    // The card takes its level from this field, so it must be set before Link is called.
    m_card->vipLevel = m_level->id();
    m_card->Link();
    // A permanent level covers those below it: with 2 held for good, levels 1 and 2 show the panel
    // for what is already owned, and 3 is for sale. A level held for a time doesn't count here.
    const bool isHisForGood = VIPService::GetLastPermanentLevel() >= m_level->id();
    m_buyPanel->SetActive(!isHisForGood);
    m_alredyHavePanel->SetActive(isHisForGood);
    for (const bool isPermanent : {false, true})
    {
        PriceButton& button = isPermanent ? *m_vipPermRealButton : *m_vip30RealButton;
        const StoreItemMetaVask* item = StoreItem(isPermanent);
        // Both a missing item and a store that has no price for it end in an empty string, and the
        // price is hidden.
        if (const std::string price = item ? PurchaseService::GetLocalizedPriceString(item->storeItemId) : ""; !price.empty())
            button.SetPrice({nullptr, price});
        else
            button.HidePrice();
        button.Get<Button>()->SetInteractable(item != nullptr);
        // With the store down the button is only dimmed, not disabled, so a press still reaches
        // the message of CheckShopOrShowError.
        button.Get<Image>()->SetAlpha(PurchaseService::IsStoreOk() ? 1 : 0.4f);
    }
}

void UIVIPPurchaseContext::TryBuyForReal(bool needPermanent)
{
    if (!UIShopContext::CheckShopOrShowError())
        return;
    // Level and delivery are taken now, because the window may be linked to another level before
    // the purchase ends. The window itself is held by a Ref and tested later, as it may be closed
    // by then.
    const auto onSuccess = [window = Ref<UIVIPPurchaseContext>(*this), level = m_level, delivery = Delivery(needPermanent)](auto&)
    {
        if (!window || !window->owner)
            return;
        window->owner->Hide(*window);
        // Price 0 and the plain race are mere fillers: for BuyForReal the reason key is empty, so
        // no reason is written.
        UIVIPGetWindowContext::Show(*window->owner, level, VIPReasonForAdding::BuyForReal, delivery->durationDays, 0, RaceType::Race);
    };
    ShopManager::Buy({StoreItem(needPermanent)}, onSuccess, {}, true);
}

// Getting one

static std::string KeyOfVIPDuration(int days)
{
    // Zero days stands for no end. 30 gives "#vipYouGotFor30Days", and a length without such a key
    // yields its bare number.
    const std::string key = days == 0 ? "#vipYouGotForInfDays" : fmt::format("#vipYouGotFor{}Days", days);
    return LocDB::HasKey(key) ? key : std::to_string(days);
}

static std::string KeyOfVIPRaces(RaceType type)
{
    switch (type)
    {
    case RaceType::XRace: return "#vipReasonXRaces";
    case RaceType::MonoRace: return "#vipReasonMonoRaces";
    case RaceType::RandomRace: return "#vipReasonRandomRaces";
    // The plain race has no text of its own. UIVIPGetWindowContext::Show turns it away before it
    // could get here.
    default: throw std::out_of_range("InvalidType: only special race type allowed");
    }
}

static std::string KeyOfVIPReason(VIPReasonForAdding reason, RaceType type)
{
    switch (reason)
    {
    case VIPReasonForAdding::FirstRealBuy: return "#vipReasonFirstRealBuy";
    case VIPReasonForAdding::ChaptersComplete: return "#vipReasonStagesComplete";
    case VIPReasonForAdding::WinsSpecRaces: return KeyOfVIPRaces(type);
    // The ending is added to the race's key, so an XRace won without boosters gives
    // "#vipReasonXRacesNoBoost". Each such combination needs its own text.
    case VIPReasonForAdding::WinsSpecRacesNoBoosters: return KeyOfVIPRaces(type) + "NoBoost";
    case VIPReasonForAdding::WinsSpecRacesFirstAttempt: return KeyOfVIPRaces(type) + "FirstAttempt";
    case VIPReasonForAdding::BuyForHard: return "#vipReasonBuyForHard";
    // Empty means that no reason is told.
    case VIPReasonForAdding::BuyForReal: return "";
    default: throw std::out_of_range("VIPReasonForAdding");
    }
}

void UIVIPGetWindowContext::Ring(const VIPLevelsMetaVask* vipLevel)
{
    // The source is made once as a child of the window and used again for later rings.
    if (!m_sound)
        m_sound = Instantiate(*LoadResource<SoundSource>("Sounds/Sources/UI"), &object());
    m_sound->clip = LoadResource<SoundClip>("Sounds/UI/GameNotify");
    m_sound->settings.pitch = SelectByVIPLevel(vipLevel, 0.8f, 1.0f, 1.2f);    // the nobler the metal, the higher
    m_sound->Play();
}

void UIVIPGetWindowContext::Show(ContextOwner& owner, const VIPLevelsMetaVask* vipLevel, VIPReasonForAdding reason, int duration,
                                 int price, RaceType specRaceType)
{
    using enum VIPReasonForAdding;
    const bool isForRaces = reason == WinsSpecRaces || reason == WinsSpecRacesNoBoosters || reason == WinsSpecRacesFirstAttempt;
    // Has to come before the keys are built below, as KeyOfVIPRaces would throw for a plain race.
    if (isForRaces && specRaceType == RaceType::Race)
        return LogError("Invalid SpecialRace(Race) Type for reason: " + std::string(ToString(reason)));
    if (!vipLevel)
        return;
    const std::string name = VIPService::GetVIPLevelName(vipLevel), reasonKey = KeyOfVIPReason(reason, specRaceType);
    const std::string what = FormatText(LocDB::Get(KeyOfVIPDuration(duration)), name);
    std::string note;
    // A level below the current one gets the note that it will start later, and this takes the
    // place of the reason. Otherwise the reason is told only with a price of at least 1, the
    // number put into its text.
    if (vipLevel->id() < VIPService::currentVIPLevel())
        note = FormatText(LocDB::Get("#vipActivatedLater"), name);
    else if (price >= 1 && !reasonKey.empty())
        note = FormatText(UIUtils::ConvertTagsToTextIcons(LocDB::Get(reasonKey)), price);

    // Must be read before the push, after which the window is active in any case.
    const bool isOpen = owner.IsActive<UIVIPGetWindowContext>();
    UIVIPGetWindowContext& window = owner.Push<UIVIPGetWindowContext>();
    // Taken before m_told is overwritten. Only the newest message is stored, without what came
    // earlier, so a third gift shows the second beneath it but no longer the first.
    const std::string earlier = isOpen ? "+ " + window.m_told : "";
    window.m_told = note.empty() ? what : what + " " + note;
    window.m_icon->sprite = CrownOf(vipLevel->id());
    window.m_whatGet->Set(what);
    // The line break is added only if there is a note above and an earlier gift below it.
    window.m_whatFor->Set(note + (note.empty() || earlier.empty() ? "" : "\n") + earlier);
    window.m_whatFor->SetActive(!note.empty() || isOpen);
    window.Ring(vipLevel);
}

void StoreWindows::ShowVIPGift(const VIPDeliveryMetaVask& delivery, RaceType specialRaceType)
{
    // Tells of the level the player has now, which the delivery does not name. Without one, Show
    // returns and no window opens.
    if (ContextOwner* screens = ContextOwner::current())
        UIVIPGetWindowContext::Show(*screens, VIPService::GetCurrentVIPLevelFromDB(), delivery.reason, delivery.durationDays,
                                    delivery.price, specialRaceType);
}

// Samples

static Task OpenVIPSample(ScreenSample&, int levelHeld, bool isPermanent, int levelShown)
{
    MakeSamplePlayer();
    // Waits for the store, so that the samples show real prices and undimmed buttons.
    co_await Until([] { return PurchaseService::IsStoreOk(); });
    // A level of 0 adds nothing. Otherwise the time is a little short of 29 days, so the countdown
    // isn't a round number.
    if (levelHeld > 0)
        VIPService::AddVIPLevel(levelHeld, isPermanent, 29 * TimeTracker::TIME_DAY - 600, false);
    // Zero opens the screen with all levels, a higher number the purchase of that one.
    levelShown > 0 ? UIVIPSelectWindowContext::Show(levelShown) : UIVIPInfoWindowContext::Show();
}

SCREEN_SAMPLE_TASK(UIVIPLevelsContext, None) { return OpenVIPSample(sample, 0, false, 0); }
SCREEN_SAMPLE_TASK(UIVIPLevelsContext, Silver) { return OpenVIPSample(sample, 2, false, 0); }
SCREEN_SAMPLE_TASK(UIVIPPurchaseContext, Gold) { return OpenVIPSample(sample, 2, false, 3); }
// Level 2 is held for good and 1 is shown, which brings up the panel for what is already owned.
SCREEN_SAMPLE_TASK(UIVIPPurchaseContext, HisForGood) { return OpenVIPSample(sample, 2, true, 1); }

// The top bar is at its fullest here.
SCREEN_SAMPLE_TASK(UIVIPLevelsContext, RichPlayer)
{
    // Awaited first, because the sample player is made in there; the money is then set on that
    // player.
    co_await OpenVIPSample(sample, 3, false, 0);
    MoneyManager::main().SetSoft(8'888'888);
    MoneyManager::main().SetHard(8'888);
}

SCREEN_SAMPLE(UIVIPGetWindowContext, Gift)
{
    Service<SalesService>().interrupts = true;
    // Takes the way of a finished chapter through VIPService instead of calling the window
    // directly.
    VIPService::OnChapterComplete(5001);
}
