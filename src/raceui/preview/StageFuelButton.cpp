/*
 * Takes the fuel for a race and, about two seconds later, calls the screen's start function. Set
 * supplies the amount, that function and the owner, and must come before a press. A press checks
 * the fuel, locks the button, pays and runs the timed sequence; too little fuel leads to an offer
 * instead. The payment goes back if the button is disabled during the first wait or a new sync
 * conflict turns up.
 */
#include "raceui/preview/StageFuelButton.h"
#include "account/Account.h"
#include "audio/Audio.h"
#include "core/DependencyInjector.h"
#include "core/Service.h"
#include "economy/fuel/FuelService.h"
#include "economy/screens/fuel/FuelWidgets.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "flow/GameUI.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "store/Store.h"

DESCRIBE(StageFuelButton, STORED_AS("StageFuelButton"));
TEMPLATE_COMPONENT(StageFuelButton);
HANDLERS(StageFuelButton, HANDLER(SpendFuelAndTryStart));

void StageFuelButton::Set(RaceType raceType, std::function<void()> onStartRace, ContextOwner& screens)
{
    Set(FuelService::GetFuelForRace(raceType), std::move(onStartRace), screens);
}

void StageFuelButton::Set(int needFuel, std::function<void()> onStartRace, ContextOwner& screens)
{
    m_needFuel = needFuel;
    m_onStartRace = std::move(onStartRace);
    m_owner = &screens;
    UpdateInfo();
}

void StageFuelButton::OnEnable()
{
    m_fuelService = Service<FuelService>();
    m_fuelChanged = m_fuelService->CountChangedEvent.Subscribe([this](int, int) { UpdateInfo(); });
    m_spinner->SetActive(false);
    // A sequence cut off by disabling never gets to unlock the button, so it is done here.
    Get<Button>()->SetInteractable(true);
    // Before the first Set there is no amount to show; Set updates the price itself.
    if (m_owner)
        UpdateInfo();
}

void StageFuelButton::OnDisable()
{
    m_fuelChanged.End();
    // The flag is cleared as it is read, so the fuel is returned once. After the first 0.7 seconds
    // it is down and the payment stays.
    if (std::exchange(m_waitingStartRace, false))
        ReturnSpendedFuel();
}

void StageFuelButton::UpdateInfo()
{
    if (Get<Button>()->interactable())                 // else it is paid already
        ShowPrice(*Get<PriceButton>(), m_needFuel);
}

void StageFuelButton::ShowPrice(PriceButton& button, int units)
{
    const FuelService* fuel = DependencyInjector::Resolve<FuelService>();          // a single race may come without one
    if (!fuel || units < 1)
        return button.HidePrice();
    // With 3 units in the tank and a price of 5 it counts as too little; free fuel is always
    // enough.
    button.SetPrice(ShownPrice::Fuel(units, fuel->isFreeFuel() || fuel->currentFuel() >= units));
}

void StageFuelButton::SpendFuelAndTryStart()
{
    // Free fuel skips both checks. Otherwise the -1 from before any Set is logged and nothing
    // starts.
    if (!m_fuelService->isFreeFuel())
    {
        if (m_needFuel < 0)
            return LogError(fmt::format("Wrong fuel needs: {}", m_needFuel));
        if (m_fuelService->currentFuel() < m_needFuel)
            return OfferFuel();
    }
    // Locked before paying, because UpdateInfo leaves a locked button alone. Else paying 5 of 5
    // units would repaint the price as one he can't afford.
    Get<Button>()->SetInteractable(false);
    m_fuelService->PayForRace(m_needFuel);
    StartSequence();
    FuelSpentEvent.Raise();
}

void StageFuelButton::ReturnSpendedFuel()
{
    if (m_fuelService)
        m_fuelService->ReturnPaidForRace();
    m_spinner->SetActive(false);
}

// A can from the inventory, else the shop; without one, how long the wait is.
void StageFuelButton::OfferFuel()
{
    const auto buyInstead = [] { UIShopContext::Show(StoreItemType::Fuel, ShopEnteredReasonType::None); };
    if (FuelScreens::TryRestoreFuelFromInventoryWithSpendDialog(m_owner, buyInstead, false))
        return;
    if (UIShopContext::IsAvailable())
        UIModalWindowContext::Show("#ui_low_fuel", "#ui_low_fuel_ask_to_shop", "#ui_yes", "#ui_no",
                                   [] { UIShopContext::Show(StoreItemType::Fuel, ShopEnteredReasonType::FuelNotEnough, false); },
                                   {}, m_owner)->SuggestOk();
    else
        UIModalWindowContext::ShowFormat("#ui_low_fuel", "#garage_fuel_advice", "#ui_ok", {},
                                         UIUtils::TimeToString(m_fuelService->GetFuelAddPeriodInSeconds(), false), {}, {}, m_owner);
}

// In real time, since a race is restarted from its pause. Newer progress of his other computer that comes up meanwhile comes first.
Task StageFuelButton::StartSequence()
{
    // Held as a local, so the interface is free again however the task ends.
    const InterfaceLock lock = GameUI::Lock();
    const SyncState stateBefore = ProfileSync::currentSyncState();
    m_spinner->SetActive(true);
    // Marks the stretch in which OnDisable still gives the fuel back; it ends just before the
    // sound of the start.
    m_waitingStartRace = true;
    co_await RealSeconds(0.7);
    m_waitingStartRace = false;
    SoundFxManager::PlayUI(SoundFxType::ToGoRace);
    co_await RealSeconds(1.4);
    Get<Button>()->SetInteractable(true);              // first: the start may take the whole screen away
    // Only a conflict that arose during the wait stops the start. One that was there before the
    // press doesn't.
    if (ProfileSync::currentSyncState() == SyncState::Conflict && stateBefore != SyncState::Conflict)
        co_return ReturnSpendedFuel();
    if (m_onStartRace)
        m_onStartRace();
}
