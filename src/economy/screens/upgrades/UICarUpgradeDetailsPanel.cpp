/*
 * Runs the screen where a car's upgrades are chosen, one card for each available kind, with a
 * panel that acts on the chosen card. Link stores the car and the space, then UpdateState picks
 * the panel, fills the cards and writes the heading. Selecting a card links the panel to it and
 * announces the category. Events from the upgrade service and the garage refresh the cards, the
 * figures or the selection for as long as the screen is active.
 */
#include "economy/screens/upgrades/UICarUpgradeDetailsPanel.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Economy.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/upgrades/UpgradeSamples.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/GameUI.h"
#include "garage/Garage.h"
#include "garage/GarageEvents.h"

HANDLERS(UICarUpgradeDetailsPanel, HANDLER(OnCardPressed));

void UpgradeScreens::ShowDetails(ContextOwner& screens, int carId, const std::vector<const ScreenClass*>& inPlaceOf)
{
    screens.SubstituteMultipleAndPush<UICarUpgradeDetailsPanel>(inPlaceOf).Link(carId, GameSpaceType::Main);
}

bool UpgradeScreens::AreDetailsShown(const ContextOwner& screens)
{
    return screens.IsActive<UICarUpgradeDetailsPanel>();
}

void UICarUpgradeDetailsPanel::OnActivate()
{
    UpgradeService& upgrades = Service<UpgradeService>();
    m_subscriptions += upgrades.PresetsInstalledEvent.Subscribe([this](int) { FillUpgradeCards(); });
    m_subscriptions += upgrades.UpgradeStartedEvent.Subscribe([this](auto...) { KeepFocusOnCard(); });
    m_subscriptions += upgrades.UpgradeInstalledEvent.Subscribe([this](auto...)
    {
        KeepFocusOnCard();
        // Drops a refresh that still waits from an earlier installation, so two in quick
        // succession end in one refresh, timed from the later one.
        StopTasks();
        RefreshAfterInstallation();
    });
    m_subscriptions += GlobalEventSystem<GarageCarCreatedEvent>::Subscribe([this](auto&) { SelectAgain(); });
    // Here the figures are replaced and the upgrade last shown is kept. The handler below sets the
    // upgrade as well.
    m_subscriptions += GlobalEventSystem<CarSpecsFullChangedEvent>::Subscribe([this](auto& pack) { m_infoPanel->UpdateSpecs(*pack.specs); });
    m_subscriptions += GlobalEventSystem<CarSpecsChangedEvent>::Subscribe([this](const CarSpecsChangedEvent& preview)
    {
        m_infoPanel->Set(preview.upgrade, *preview.specs, preview.isMax);
    });
    m_subscriptions += GlobalEventSystem<CarUpgradeOfferEvent>::Subscribe([this](const CarUpgradeOfferEvent& offer)
    {
        m_offerGlow->SetActive(offer.active);
        if (!offer.active)
            SelectAgain();
    });
    if (m_carId == CarSelection::Get().GetCurrentCarId())      // it is back from behind another screen; else Link follows
        UpdateState();
}

// A refresh that is still waiting ends with the screen, and so does its lock.
void UICarUpgradeDetailsPanel::OnDeactivate()
{
    StopTasks();
    m_subscriptions.clear();
    m_cardSubscriptions.clear();
    if (UpgradeService* upgrades = DependencyInjector::Resolve<UpgradeService>())      // gone when the game ends
        upgrades->ResetPreview();
    GlobalEventSystem<HidingCarUpgradesEvent>::Raise({});
}

void UICarUpgradeDetailsPanel::Link(std::optional<int> carId, GameSpaceType space)
{
    // -1 stands for no car. The screen then has no cards, no state panel and an empty caption.
    m_carId = carId.value_or(-1);
    m_space = space;
    UpdateState();
}

void UICarUpgradeDetailsPanel::UpdateState()
{
    // The panel has to be chosen before the cards are filled, because filling selects the first
    // card, and that links whichever panel is current.
    SetStatePanel();
    FillUpgradeCards();
    ShowHeading();
}

void UICarUpgradeDetailsPanel::SetStatePanel()
{
    const bool isEvent = m_space == GameSpaceType::TimedEvent;
    // The event's panel is created once, under the same parent as the main one, and kept for
    // later. If its layout is not found, the main panel serves the event too.
    if (const auto layout = isEvent && !m_timedEventStatePanel ? FindLayout("TimedEventUpgradeStatePanel") : nullptr)
        m_timedEventStatePanel = Instantiate(*layout, m_mainStatePanel->object().parent()).Get<UpgradeStatePanel>();
    const Ref<UpgradeStatePanel> chosen = isEvent && m_timedEventStatePanel ? m_timedEventStatePanel : m_mainStatePanel;
    // The new panel is stored and the old one hidden in one step, so the two do not stay on the
    // screen together.
    if (chosen != m_statePanel)
        std::exchange(m_statePanel, chosen)->Hide();
}

void UICarUpgradeDetailsPanel::ShowHeading()
{
    const PlayerCarMetaVask* car = CarSelection::GetCarMeta(m_carId);
    const std::string caption = car ? FormatText(LocDB::Get("#upgrades_caption"), car->name, int(car->carClass)) : "";
    m_heading->Set(caption, LocDB::Get("#upgrades_title"));
}

// Cards

void UICarUpgradeDetailsPanel::FillUpgradeCards()
{
    m_cards.clear();
    m_cardSubscriptions.clear();
    // Forgetting the old card makes the first new one count as another, so its category is
    // announced after each refill.
    m_selectedCard = nullptr;
    m_offerGlow->SetActive(false);
    const auto kinds = m_carId == -1 ? std::span<const UpgradeName>() : Service<UpgradeService>().currentlyAvailableUpgrades();
    m_list->Fill<UpgradeModuleCardTemplate>(kinds, [this](UpgradeModuleCardTemplate& card, UpgradeName kind)
    {
        card.object().name = "card-" + std::string(ToString(kind));
        card.UpdateState(m_carId, kind);
        m_cards.emplace_back(card);
        // Subscribed while the list is being filled, ahead of the selection below. That selection
        // has to reach OnCardSelected to link the panel.
        m_cardSubscriptions += card.SelectedEvent.Subscribe(Bind<&UICarUpgradeDetailsPanel::OnCardSelected>(this));
    });
    // With no card to select, nothing would link the panel again, and it would go on showing the
    // last one.
    if (m_cards.empty())
        m_statePanel->Hide();
    else
    {
        m_cards.front()->SelectToggle();
        m_list->FocusRow(0);
    }
    if (m_carId != -1)
        GlobalEventSystem<ShowingCarUpgradesEvent>::Raise({m_carId});
}

void UICarUpgradeDetailsPanel::OnCardSelected(UpgradeModuleCardTemplate& card)
{
    for (const Ref<UpgradeModuleCardTemplate>& other : m_cards)
        if (other != &card)
            other->Deselect();
    // Compared before m_selectedCard is overwritten. Choosing the same card again still links the
    // panel afresh, which SelectAgain relies on, but does not announce the category a second time.
    const bool isAnother = m_selectedCard != &card;
    m_selectedCard = card;
    m_statePanel->Link(*owner, &card, true);
    ShowKeyHints();
    if (isAnother)
        GlobalEventSystem<UpgradeCategoryChangedEvent>::Raise({card.upgradeType});
}

// Keys buy from the card itself. A click never does: the first card is selected before the player has looked at any.
void UICarUpgradeDetailsPanel::OnCardPressed(int index)
{
    // The index is the place in the list, which matches m_cards because both are filled in the
    // same pass. An index outside it throws.
    UpgradeModuleCardTemplate& card = *m_cards.at(size_t(index));
    if (!card.isSelected())
        card.SelectToggle();
    else if (Focus::LastDevice() != MenuDevice::Mouse)
        m_statePanel->Confirm();
}

void UICarUpgradeDetailsPanel::SelectAgain()
{
    if (m_selectedCard)
        m_selectedCard->SelectToggle();
}

void UICarUpgradeDetailsPanel::ShowKeyHints()
{
    // The hints describe the state of the panel, so it must be linked to the card before this is
    // called.
    const CarUpgradeState state = m_statePanel->GetCurrentUpgradeState();
    std::vector<KeyHint> hints{{MenuKey::Choose, "#upgrades_choose"}, {MenuKey::Back}};
    if (state != CarUpgradeState::Installed && state != CarUpgradeState::Locked)
        hints.insert(hints.begin() + 1, {MenuKey::Confirm, state == CarUpgradeState::InProcess ? "#upgrades_skip" : "#upgrades_fit"});
    m_keyHints->Set(std::move(hints));
}

// The button that was pressed has gone. The ring must not fall to one that costs gold, nor to another card.
void UICarUpgradeDetailsPanel::KeepFocusOnCard()
{
    if (!m_selectedCard)
        return;
    ShowKeyHints();
    // Climbs from the focused object through its parents. Focus that lies outside the state panel
    // is left where it is, and with no focus the loop does not run.
    for (const SceneObject* focused = Focus::Get(); focused; focused = focused->parent())
        if (focused == &m_statePanel->object())
            return Focus::Set(&m_selectedCard->object());
}

// The new star has a moment to land before the cards go on to their next levels.
Task UICarUpgradeDetailsPanel::RefreshAfterInstallation()
{
    // Declared outside the condition, so that the lock lasts through the wait. A lock made inside
    // the branch would be released at its end, before the wait begins.
    std::optional<InterfaceLock> lock;
    if (lockUiBetweenStates())
        lock.emplace();
    co_await RealSeconds(GlobalParams::instance().general.carUpgradesChangeInstalledStateDelay);
    // The cards are updated in place and not filled again, so the player's choice survives.
    // Selecting it once more then brings the panel to the card's new level.
    for (const Ref<UpgradeModuleCardTemplate>& card : m_cards)
        card->UpdateState(m_carId, card->upgradeType);
    SelectAgain();
}

// Samples

static Task OpenUpgradesSample(ScreenSample& sample, int coins, int turboLevel, CarUpgradeState turboState)
{
    const int carId = UpgradeSamples::TuneStarter();
    MoneyManager::main().SetSoft(coins);
    MoneyManager::main().SetHard(125);
    UpgradeSamples::StartFitting(carId, UpgradeName::PistonBlock, 55);
    WorldMapRootState::OpenGarageCarUpgradeView(carId);
    // The garage opens over several frames, so the sample waits until the screen is up before it
    // touches it.
    while (!ContextOwner::current() || !UpgradeScreens::AreDetailsShown(sample.Screens()))
        co_await NextFrame();
    UpgradeService& upgrades = Service<UpgradeService>();
    // StartFitting is given no level, so turboLevel counts in the other branch alone.
    if (turboState == CarUpgradeState::InProcess)
        UpgradeSamples::StartFitting(carId, UpgradeName::Turbo, 162);
    else
        upgrades.main.GetCarPrefs(carId).upgrades.SetUpgradeState(UpgradeName::Turbo, turboLevel, turboState);
    // The turbo was changed behind the open screen's back, so the screen is told to read
    // everything again.
    sample.Screens().Get<UICarUpgradeDetailsPanel>()->UpdateState();
}

SCREEN_SAMPLE_TASK(UICarUpgradeDetailsPanel, Offer) { return OpenUpgradesSample(sample, 48'250, 3, CarUpgradeState::Unlocked); }
SCREEN_SAMPLE_TASK(UICarUpgradeDetailsPanel, TooDear) { return OpenUpgradesSample(sample, 600, 5, CarUpgradeState::Unlocked); }
SCREEN_SAMPLE_TASK(UICarUpgradeDetailsPanel, Waiting) { return OpenUpgradesSample(sample, 48'250, 3, CarUpgradeState::InProcess); }
SCREEN_SAMPLE_TASK(UICarUpgradeDetailsPanel, Delivered) { return OpenUpgradesSample(sample, 48'250, 3, CarUpgradeState::Processed); }
SCREEN_SAMPLE_TASK(UICarUpgradeDetailsPanel, Best) { return OpenUpgradesSample(sample, 48'250, 5, CarUpgradeState::Installed); }
