/*
 * Shows the mechanics as a list of cards, each telling what its mechanic works on or how he can be
 * hired. On activation the screen sorts them, links one card to each and updates them all. After
 * that, events of the upgrade service, the mechanics' count and the store renew the cards, while
 * timer ticks renew only the clocks. A card boils everything down to one State, from which its
 * words, its foot and its clicks follow. LinkMeta therefore has to come before UpdateState, and
 * UpdateState before a click can do anything.
 */
#include "economy/screens/upgrades/UIMechanicsWorkshopContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "economy/EconomyEvents.h"
#include "economy/screens/upgrades/UpgradeSamples.h"
#include "economy/screens/upgrades/UpgradeSkipPanel.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/UIUtils.h"
#include "garage/Garage.h"
#include "garage/screens/CarWidgets.h"
#include "store/Store.h"
#include "store/StoreEvents.h"

DESCRIBE(UIMechanicPanel, STORED_AS("UIMechanicPanel"));
TEMPLATE_COMPONENT(UIMechanicPanel);
HANDLERS(UIMechanicPanel, HANDLER(OnClick));

namespace
{
struct MechanicWords
{
    // A sprite name, a style colour name and two text keys; an empty description key leaves the
    // description blank.
    const char *icon, *color, *status, *description;
};

// UpdateState indexes this by the number of the state, so a new State needs its row at the same
// position. NotOwnedVIP is 4, for example, and takes the crown row; a state without a row would
// read past the end.
constexpr MechanicWords mechanicWords[] = {            // in the order of UIMechanicPanel::State
    {"lock",   "muted",  "#mechanic_for_hire", ""},
    {"tick",   "gain",   "#mechanic_free",     "#mechanicFreeDescription"},
    {"clock",  "text",   "#mechanic_busy",     ""},
    {"wrench", "gain",   "#kit_ready",         ""},
    {"crown",  "gold",   "#mechanic_for_vip",  "#mechanicVipDescription"},
    {"lock",   "muted",  "#mechanic_for_hire", "#mechanicInAppDescription"},
    {"lock",   "muted",  "#mechanic_for_hire", "#mechanicSPDescription"},
    {"lock",   "muted",  "#mechanic_for_hire", "#mechanicSubscriptionDescription"},
};
}

// A card

UIMechanicPanel::State UIMechanicPanel::CalcState(const CarMechanicMetaVask& mechanic)
{
    UpgradeService& upgrades = Service<UpgradeService>();
    // Ownership is asked first, so the cost type counts only for a mechanic who is still to be
    // hired. A special pack is a kind of real money, and a cost that is neither real money nor VIP
    // counts as a subscription.
    if (upgrades.IsMechanicOwned(mechanic.id()))
    {
        const std::optional<CarServiceUpgradeInfo> step = upgrades.FindMechanicUpgrade(mechanic.id());
        if (step && step->upgradeState == CarUpgradeState::InProcess)
            return State::Process;
        return step && step->upgradeState == CarUpgradeState::Processed ? State::Done : State::Free;
    }
    if (mechanic.costType == CostType::RealMoney)
        return mechanic.isSpecialPack ? State::NotOwnedSP : State::NotOwnedReal;
    return mechanic.costType == CostType::VIP ? State::NotOwnedVIP : State::NotOwnedSubscription;
}

void UIMechanicPanel::LinkMeta(ContextOwner& owner, const CarMechanicMetaVask& mechanic)
{
    // Both pointers are borrowed, so the owner and the mechanic's record must outlive the card.
    m_owner = &owner;
    m_metaMech = &mechanic;
    object().name = FormatText("Mechanic_{0}_{1}", mechanic.nameLocId, mechanic.id());
    m_avatar->sprite = ResourcesUtils::LoadSprite("Art/Mechanics/" + mechanic.icon);
    UIUtils::SetTextLocTag(*m_name, mechanic.nameLocId);
}

void UIMechanicPanel::UpdateState()
{
    m_state = CalcState(*m_metaMech);
    // Filled only for Process and Done, the states in which the click handlers and the timer
    // dereference it. It stays as it was found here until the next UpdateState.
    m_ownedUpgrade = IsWorkingOrDone(m_state) ? Service<UpgradeService>().FindMechanicUpgrade(mechanicId()) : std::nullopt;
    const MechanicWords& words = mechanicWords[size_t(m_state)];
    m_avatar->SetGreyed(!IsOwned(m_state));
    const std::string status = FormatText(LocDB::Get(words.status), m_metaMech->costValue);
    m_status->SetText(FormatText("<sprite name=\"{0}\"> {1}", words.icon, status));
    m_status->SetColor(StyleColor(words.color));
    m_description->SetText(*words.description ? LocDB::Get(words.description) : "");
    ShowWork();
    ShowFoot();
    // Has to follow the status text above, because in Process the clock overwrites it.
    UpdateTimer();
}

void UIMechanicPanel::ShowWork()
{
    m_work->SetActive(m_ownedUpgrade.has_value());
    if (!m_ownedUpgrade)
        return;
    const CarServiceUpgradeInfo& step = *m_ownedUpgrade;
    ShowCarPicture(*m_carImage, step.carId);
    m_partImage->Set(step.upgradeName);
    m_partName->SetText(UpgradeUtils::GetName(step.upgradeName, step.upgradeLevel));
    m_partStars->Set(step.upgradeLevel);
}

void UIMechanicPanel::ShowFoot()
{
    // Each way of hiring has its own condition. NotOwnedReal and the owned states share the last
    // case, which gives true for the first and false for the others.
    const bool isForHire = m_state == State::NotOwnedVIP            ? UIVIPInfoWindowContext::IsAvailable()
                           : m_state == State::NotOwnedSubscription ? SubscriptionManager::IsAvailable()
                           : m_state == State::NotOwnedSP           ? GetStoreItem() && SpecialOffersManager::IsOfferAvailable(*GetStoreItem())
                                                                    : !IsOwned(m_state);
    const bool canHire = isForHire && UIShopContext::IsAvailable();
    // A Free mechanic has no foot, and one for hire loses it while his way of hiring or the shop
    // is not available.
    m_foot->object().SetActive(canHire || IsWorkingOrDone(m_state));
    m_foot->SetLabel(LocDB::Get(canHire ? "#ui_get" : m_state == State::Process ? "#upgrades_skip" : "#upgrades_fit"));
    // A VIP mechanic is hired through the VIP window, so no price is looked up for him.
    const StoreItemMetaVask* item = canHire && m_state != State::NotOwnedVIP ? GetStoreItem() : nullptr;
    if (const std::string price = item ? PurchaseService::GetLocalizedPriceString(item->storeItemId) : ""; !price.empty())
        m_foot->SetPrice({nullptr, price});
    else
        m_foot->HidePrice();
    // Fading is only a sign that the store is not ready, and the card still takes clicks.
    // PurchasesNowAvailable leads back here through UpdateCards, so the foot is judged again.
    m_foot->Get<Image>()->SetAlpha(item && !PurchaseService::IsStoreOk() ? 0.4f : 1);
}

void UIMechanicPanel::UpdateTimer()
{
    if (m_state != State::Process)
        return;
    // The estimate may run below zero before the state changes, and the clock then stays at zero.
    const float left = std::max(UpgradeService::GetEstimateTime(*m_ownedUpgrade), 0.0f);
    UIUtils::SetTimerText(*m_status, left, true, "<sprite name=\"clock\"> ");
    UpgradeButton::UpdateVIPBonusText(*m_vipBonus);
}

const StoreItemMetaVask* UIMechanicPanel::GetStoreItem() const
{
    return BaseModel::GetById<StoreItemMetaVask>(m_metaMech->shopItemId);
}

void UIMechanicPanel::OnClick()
{
    OnClickSpeedupUpgrade();                           // each acts in its own states only
    OnClickGotoInstall();
    OnClickGet();
}

void UIMechanicPanel::OnClickSpeedupUpgrade()
{
    if (m_state == State::Process)
        m_owner->Push<UIUpgradeSkipModal>().Link(m_ownedUpgrade->carId, m_ownedUpgrade->upgradeName, m_ownedUpgrade->upgradeLevel);
}

void UIMechanicPanel::OnClickGotoInstall()
{
    if (m_state == State::Done)
        WorldMapRootState::OpenGarageCarUpgradeView(m_ownedUpgrade->carId);
}

void UIMechanicPanel::OnClickGet()
{
    // The whole card is pressed, even with its foot hidden, so the conditions are checked again
    // here. VIP and subscription open their own windows without an item, while the other two do
    // nothing if the item is missing.
    const StoreItemMetaVask* item = GetStoreItem();
    if (m_state == State::NotOwnedVIP)
        UIVIPSelectWindowContext::Show(m_metaMech->costValue);
    else if (m_state == State::NotOwnedSubscription)
        SubscriptionManager::Show();
    else if (m_state == State::NotOwnedReal && item && UIShopContext::CheckShopOrShowError())
        ShopManager::Buy(*item);
    else if (m_state == State::NotOwnedSP && item)
    {
        UIShopContext::Show(StoreItemType::Special, ShopEnteredReasonType::MechanicSP, false);
        UIShopContext::TryFocusItem(*item);
    }
}

// The screen

void UpgradeScreens::ShowMechanics(ContextOwner& screens)
{
    screens.Push<UIMechanicsWorkshopContext>();
}

std::vector<const CarMechanicMetaVask*> UIMechanicsWorkshopContext::SortedMechanics()
{
    // The result points into this list and the cards keep the pointers, so the list must outlive
    // the screen.
    const std::vector<CarMechanicMetaVask>& all = UpgradeService::allMechanics();
    const bool hasCrew = Service<UpgradeService>().GetMechanicsUsageInfo().total() > 2;
    bool isOneOffered = false;
    std::multimap<int, const CarMechanicMetaVask*> byWeight;
    for (const CarMechanicMetaVask& mechanic : all)
    {
        const UIMechanicPanel::State state = UIMechanicPanel::CalcState(mechanic);
        const bool isOwned = UIMechanicPanel::IsOwned(state);
        int weight = isOwned ? mechanic.ownedSort : mechanic.baseSort;
        // std::exchange returns the old flag, so only the first unowned mechanic in the order of
        // the list gets -1000, whatever his baseSort. Later ones find the flag set and keep their
        // baseSort.
        if (hasCrew && !isOwned && !std::exchange(isOneOffered, true))
            weight = -1000;
        else if (hasCrew && UIMechanicPanel::IsWorkingOrDone(state))
            weight -= 100;
        // A multimap keeps equal weights in the order of insertion, so mechanics with the same
        // sort value stay in the order of the list.
        byWeight.emplace(weight, &mechanic);
    }
    std::vector<const CarMechanicMetaVask*> sorted;
    for (const auto& [weight, mechanic] : byWeight)
        sorted.push_back(mechanic);
    return sorted;
}

void UIMechanicsWorkshopContext::OnActivate()
{
    // The screen can be activated again, and the callback below only appends, so the former cards
    // have to go first.
    m_mechanicPanels.clear();
    m_list->Fill<UIMechanicPanel>(SortedMechanics(), [this](UIMechanicPanel& card, const CarMechanicMetaVask* mechanic)
    {
        card.LinkMeta(*owner, *mechanic);
        m_mechanicPanels.emplace_back(card);
    });
    UpdateCards();

    UpgradeService& upgrades = Service<UpgradeService>();
    // Updates change the cards in place and do not sort again, so a card keeps its position until
    // the next activation even if its mechanic is hired or finishes.
    const auto update = [this](auto&&...) { UpdateCards(); };
    m_subscriptions += upgrades.UpgradeProcessedEvent.Subscribe(update);
    m_subscriptions += GlobalEventSystem<MechanicsCountChangedEvent>::Subscribe(update);
    m_subscriptions += GlobalEventSystem<PurchasesNowAvailable>::Subscribe(update);
    m_subscriptions += upgrades.UpgradeTimerChangeEvent.Subscribe([this](float)
    {
        for (const Ref<UIMechanicPanel>& card : m_mechanicPanels)
            card->UpdateTimer();
    });
}

void UIMechanicsWorkshopContext::UpdateCards()
{
    const MechanicsUsage usage = Service<UpgradeService>().GetMechanicsUsageInfo();
    m_title->SetText(FormatText(LocDB::Get("#mechanics_at_work"), usage.used, usage.total()));
    m_advice->SetText(LocDB::Get(usage.free == 0 ? "#mechanics_all_busy" : "#mechanics_advice"));
    for (const Ref<UIMechanicPanel>& card : m_mechanicPanels)
        card->UpdateState();
}

static Task OpenMechanicsSample(ScreenSample& sample, bool areBusy)
{
    // The work is started before the screen opens, so the cards show it from their first update.
    const int carId = UpgradeSamples::TuneStarter();
    if (areBusy)
    {
        UpgradeSamples::StartFitting(carId, UpgradeName::Turbo, 162);
        UpgradeSamples::StartFitting(carId, UpgradeName::Ecu, 840);
    }
    WorldMapRootState::OpenGarageCarViewSubState(carId);
    // The screen is pushed only once the garage is open. The sample is held by reference across
    // these waits, so it must outlive the task.
    while (!Garage::IsOpen())
        co_await NextFrame();
    UpgradeScreens::ShowMechanics(sample.Screens());
}

SCREEN_SAMPLE_TASK(UIMechanicsWorkshopContext, Free) { return OpenMechanicsSample(sample, false); }
SCREEN_SAMPLE_TASK(UIMechanicsWorkshopContext, Busy) { return OpenMechanicsSample(sample, true); }
