/*
 * Shows one level of one upgrade kind on a car and turns the player's presses into buying,
 * skipping or installing. Link and Set store which part is meant, and UpdateState then asks
 * UpgradeService for its state and switches on the matching visual. Service events and balance
 * changes lead back to UpdateState, so the buttons need not redraw after a successful action.
 * Presses pass through TrySelect first, which may use up the press to select the card. Derived
 * panels change the wallet, the purchase or the visuals through the virtual methods.
 */
#include "economy/screens/upgrades/UpgradeStatePanel.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "economy/Economy.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/upgrades/UpgradeModuleCardTemplate.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/controls/Button.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/Numbers.h"
#include "store/Store.h"
#include "store/StoreEvents.h"

DESCRIBE(UpgradeStatePanel, STORED_AS("UpgradeStatePanel"));
TEMPLATE_COMPONENT(UpgradeStatePanel);
HANDLERS(UpgradeStatePanel, HANDLER(OnBuyClick), HANDLER(OnBuyNoMoneyClick), HANDLER(OnInstallClick));

void UpgradeStatePanel::OnEnable()
{
    UpgradeService& upgrades = Service<UpgradeService>();
    const auto follow = [this](int car, UpgradeName kind, int)
    {
        // Events for other cars or kinds are dropped, and so are those that come after the part is
        // already shown as installed.
        if (car != carId || kind != upgradeType || upgradeState == CarUpgradeState::Installed)
            return;
        UpdateState();
        // The guard above has ruled out a part that was installed before, so this is the moment of
        // change and the shine runs once.
        if (upgradeState == CarUpgradeState::Installed)
            Animate();
    };
    // These four signals carry the same arguments, so one handler can serve them all.
    for (auto* event : {&upgrades.UpgradeCollectedEvent, &upgrades.UpgradeStartedEvent, &upgrades.UpgradeProcessedEvent,
                        &upgrades.UpgradeInstalledEvent})
        m_subscriptions += event->Subscribe(follow);

    // Accepts and ignores whatever the two money signals send. For an unlocked part a new balance
    // may swap the buying offer for the one without enough money, or back.
    const auto updateOffer = [this](auto&&...)
    {
        if (upgradeState == CarUpgradeState::Unlocked)
            UpdateState();
    };
    m_subscriptions += Service<MoneyManager>().SoftChangedEvent.Subscribe(updateOffer);
    m_subscriptions += Service<MoneyManager>().HardChangedEvent.Subscribe(updateOffer);
    // Cleared before the redraw below, so enabling the panel announces no price; Link turns it on
    // again if wanted.
    m_sendShowingSomeCostEvent = false;
    // A shine cut short when the panel was disabled must not be left standing.
    m_shine->SetActive(false);
    UpdateState();
}

void UpgradeStatePanel::Link(ContextOwner& owner, UpgradeModuleCardTemplate* card, bool announceCosts)
{
    // Kept for TrySelect, which needs the card to tell a first press from a second. Null clears it
    // as the panel hides.
    m_selectedCard = card;
    if (card)
        Link(owner, card->carId, card->upgradeType, card->upgradeLevel, announceCosts);
    else
        Hide();
}

void UpgradeStatePanel::Link(ContextOwner& owner, int car, UpgradeName kind, int level, bool announceCosts)
{
    m_owner = &owner;
    // Activation comes before the flag is set, because OnEnable clears the flag. In the other
    // order a panel that was hidden would lose announceCosts.
    object().SetActive(true);
    m_sendShowingSomeCostEvent = announceCosts;
    Set(car, kind, level);
}

void UpgradeStatePanel::Set(int car, UpgradeName kind, int level)
{
    carId = car;
    upgradeType = kind;
    upgradeLevel = level;
    const IUpgrade* part = UpgradeService::GetUpgradeByLevel(kind, level);
    // Stays null when the kind has no such level; UpdateState then shows the part as locked.
    m_upgrade = part ? part->upgradeMeta() : nullptr;
    m_cost = Service<UpgradeService>().GetUpgradeCost(space(), part, car);
    m_picture->Set(kind, level);
    m_name->SetText(UpgradeUtils::GetName(kind, level));
    m_description->SetText(UpgradeUtils::GetDescription(kind, level));
    UpdateState();
}

CarUpgradeState UpgradeStatePanel::GetCurrentUpgradeState() const
{
    return Service<UpgradeService>().GetUpgradeState(carId, upgradeType, upgradeLevel);
}

IGameMoney* UpgradeStatePanel::moneyManager() const
{
    return MoneyManager::Get(space());
}

// What it shows

void UpgradeStatePanel::UpdateState()
{
    // This return also protects UpdateStateBuy, which reads the setup time from m_upgrade without
    // a check.
    if (!m_upgrade)
        return SetVisualState(m_stateLocked.get());
    if (IsUpgradeState(CarUpgradeState::Collected))    // it starts by itself; if that is refused, it is offered like any other
        SetUpgradeInProcess();
    // Read only after the attempt above, which may have moved the part from Collected to a later
    // state.
    upgradeState = GetCurrentUpgradeState();
    // The skip panel takes over while the part is being fitted, so the description gives way to
    // it.
    m_description->object().SetActive(upgradeState != CarUpgradeState::InProcess);
    switch (upgradeState)
    {
    case CarUpgradeState::Locked:    return SetVisualState(m_stateLocked.get());
    case CarUpgradeState::Unlocked:
    case CarUpgradeState::Collected: return UpdateStateBuy();
    case CarUpgradeState::InProcess: return UpdateStateProcess();
    case CarUpgradeState::Processed: return SetVisualState(m_stateProcessed.get());
    case CarUpgradeState::Installed: return SetVisualState(m_stateInstalled.get());
    }
    // Reached only by a number that matches none of the cases, such as one cast from bad data.
    throw std::out_of_range("An upgrade is in the unknown state " + std::to_string(int(upgradeState)));
}

// Compares by pointer among the direct children of m_states. A visual placed anywhere else would
// leave them all switched off.
void UpgradeStatePanel::SetVisualState(SceneObject* visual)
{
    for (SceneObject* each : m_states->children())
        each->SetActive(each == visual);
}

void UpgradeStatePanel::UpdateStateBuy()
{
    const IGameMoney* wallet = moneyManager();
    // A missing wallet counts as being unable to pay. At a cost of 500, a balance of 500 is enough
    // and 499 is not.
    const bool canPay = wallet && wallet->totalSoft() >= m_cost;
    UpgradeButton& offer = canPay ? *m_stateBuy : *m_stateNoMoney;
    SetVisualState(&offer.object());
    offer.SetCost(ShownPrice::Coins(m_cost, canPay));
    offer.SetTimer(float(m_upgrade->actualSetupTime()));
    // Raised on each redraw of an offer that he cannot afford, but only if Link asked for
    // announcements.
    if (!canPay && m_sendShowingSomeCostEvent)
        GlobalEventSystem<ShowingSomeCostEvent>::Raise({m_cost, StoreItemType::Soft, true, SellerShowingType::Right});
}

void UpgradeStatePanel::UpdateStateProcess()
{
    SetVisualState(&m_stateInProcess->object());
    // Without an owner the visual appears but its skip panel is not linked. Each link also
    // restarts the skip price from its current value.
    if (m_owner)
        m_stateInProcess->Link(*m_owner, carId, upgradeType, upgradeLevel);
}

void UpgradeStatePanel::Animate()
{
    constexpr float reach = 200;                       // units to either side
    RectTransform& shine = RectOf(*m_shine);
    // An earlier sweep must end first, or both would move the shine and the older one could hide
    // it too soon.
    KillTweens(shine);
    m_shine->SetActive(true);
    shine.SetAnchoredPosition({-reach, shine.anchoredPosition().y});
    TweenAnchoredX(shine, reach, 0.5f).OnEnd([this] { m_shine->SetActive(false); });
}

// Its buttons

bool UpgradeStatePanel::TrySelect()
{
    // Without a card, as when the panel was linked directly to a car and kind, there is nothing to
    // select and the press acts at once.
    if (!m_selectedCard || m_selectedCard->isSelected())
        return false;
    m_selectedCard->SelectToggle();
    return true;
}

void UpgradeStatePanel::Confirm()
{
    // Enter opens the dialog instead of pressing the gold button, so gold is not spent by one key.
    if (upgradeState == CarUpgradeState::InProcess)
        m_owner->Push<UIUpgradeSkipModal>().Link(carId, upgradeType, upgradeLevel);
    else if (Button* main = m_states->GetInChildren<Button>())
        main->Click();
}

void UpgradeStatePanel::OnBuyClick()
{
    if (TrySelect())
        return;
    // Checked at the moment of the press, as money, mechanics or the part's state may differ from
    // what was drawn. The last two refusals mean that the view is out of date, so it is only
    // redrawn.
    switch (CheckBuyUpgrade(carId, upgradeType))
    {
    case UpgradeRefusal::None:           return SetUpgradeInProcess();
    case UpgradeRefusal::NoFreeMechanic: return UpgradeScreens::ShowMechanics(*m_owner);
    case UpgradeRefusal::NotEnoughCoins: return ExplainMissingCoins();
    case UpgradeRefusal::CarNotOwned:
        UIModalWindowContext::Show("#ui_upgrades_process_upgrades", "#upgrades_car_not_owned", "#ui_close", m_owner);
        return;
    case UpgradeRefusal::NoSuchPart:
    case UpgradeRefusal::AlreadyUnderWay: return UpdateState();
    }
}

// Both the buy button and the automatic start of a collected part come through here, so a derived
// panel that pays differently overrides this one method.
void UpgradeStatePanel::SetUpgradeInProcess()
{
    BuyUpgrade(carId, upgradeType);
}

void UpgradeStatePanel::OnBuyNoMoneyClick()
{
    if (TrySelect())
        return;
    // Where the shop cannot be opened, the player is told how many coins he lacks instead.
    if (UIShopContext::IsAvailable())
        UIShopContext::Show(StoreItemType::Soft, ShopEnteredReasonType::UpgradeBuying);
    else
        ExplainMissingCoins();
}

void UpgradeStatePanel::ExplainMissingCoins()
{
    // With a cost of 500 and 320 coins held it names 180; without a wallet it names the full 500.
    const std::string missing = FormatCash(m_cost - (moneyManager() ? moneyManager()->totalSoft() : 0));
    UIModalWindowContext::ShowFormat("#ui_upgrades_process_upgrades", "#upgrades_needcoinsto_process", "#ui_close", {}, missing,
                                     {}, {}, m_owner);
}

void UpgradeStatePanel::OnInstallClick()
{
    // The state is asked for again on the press, so a part that is no longer waiting to be
    // installed is left alone. A press that only selected the card stops before that.
    if (!TrySelect() && IsUpgradeState(CarUpgradeState::Processed))
        Service<UpgradeService>().SetUpgradeInstalled(carId, upgradeType, upgradeLevel);
}
