/*
 * Runs the panels around the car on the garage's floor: the back key, the arrows, the figures, the
 * lock and the question before a purchase. They share no data of their own but read the current
 * car from CarSelection, which the arrows change. The panels that follow events subscribe and fill
 * themselves in OnActivate, and end the subscriptions in OnDeactivate, because the handlers hold a
 * pointer to the panel. A confirmed purchase is passed on to the bottom row of the same owner.
 */
#include "garage/screens/GaragePanels.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/player/PlayerManager.h"
#include "economy/screens/cars/CarDeals.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Template.h"
#include "garage/Garage.h"
#include "garage/screens/GarageSamples.h"
#include "garage/screens/UIBottomGarageRowContext.h"
#include "guidance/Guidance.h"
#include "store/StoreEvents.h"

HANDLERS(UISelectCarContext, HANDLER(SelectNextCar), HANDLER(SelectPrevCar));
HANDLERS(UIDeliveryPanelContext, HANDLER(OnConfirmButton));

bool UIGarageContext::TryGoBack()
{
    if (!Garage::IsOpen())
        return false;
    if (TutorialHelper::IsFullyCompleted())
        WorldMapRootState::OpenWorldMap();
    // The key counts as used even before the tutorial is completed, when it does not open the map;
    // the player then stays in the garage.
    return true;
}

void UISelectCarContext::OnActivate()
{
    m_policeModeToggle->Link(*owner);
    // One car leaves nothing to choose. HasPages reads the state of the next arrow, so hiding it
    // also tells the page keys that there are no pages.
    const bool isChoice = CarServiceManager::currentVisibleCarsIds().size() > 1;
    m_previous->SetActive(isChoice);
    m_next->SetActive(isChoice);
}

void UISelectCarContext::SelectNextCar()
{
    CarSelection::Get().ChangeToNextCar();
}

void UISelectCarContext::SelectPrevCar()
{
    CarSelection::Get().ChangeToPrevCar();
}

// The car's figures

void UICarSpecsPanelContext::OnActivate()
{
    // The car may not have been measured yet, in which case the direct call below shows nothing
    // and this event fills the panel later.
    m_specsChanged = CarSelection::Get().CurrentCarSpecsChangedEvent.Subscribe([this] { UpdateCarSpecs(); });
    UpdateCarSpecs();
}

void UICarSpecsPanelContext::UpdateCarSpecs()
{
    CarSpecs specs;
    if (!CarSelection::Get().GetCurrentCarSpecs(specs))
        return;
    m_figures->Link(specs.carId, specs);
    const PlayerCarMetaVask* car = CarSelection::GetCarMeta(specs.carId);
    // With a task the title names the work, and the car's name and class move into the caption.
    // Without one both texts stay as they are after Link, which is why Link comes first.
    if (m_task.empty() || !car)
        return;
    m_caption->SetText(FormatText(LocDB::Get("#upgrades_caption"), car->name, int(car->carClass)));
    m_title->SetText(m_task);
}

void UICarSpecsPanelContext::SetTask(const std::string& task)
{
    // Kept in the member because the specs may not be there yet; the next update then picks it up.
    m_task = task;
    UpdateCarSpecs();
}

// The lock

void UIGarageCarLockPanelContext::OnActivate()
{
    // Both another car and a higher level can change whether the lock is needed.
    m_carChanged = CarSelection::Get().CurrentCarChangedEvent.Subscribe([this](auto) { UpdatePanel(); });
    m_levelChanged = Service<PlayerManager>().PlayerLevelChangedEvent.Subscribe([this](int) { UpdatePanel(); });
    UpdatePanel();
}

void UIGarageCarLockPanelContext::OnDeactivate()
{
    m_carChanged.End();
    m_levelChanged.End();
}

void UIGarageCarLockPanelContext::UpdatePanel()
{
    const CarSelection& selection = CarSelection::Get();
    const PlayerCarMetaVask* car = selection.GetCurrentCarMeta();
    // Set before the early return, so that the lock also disappears when the player moves on to a
    // car that is available.
    m_lockView->SetActive(!selection.IsCurrentCarAvailable());
    if (!car || selection.IsCurrentCarAvailable())
        return;
    m_lockText->SetText(FormatText(LocDB::Get("#ui_gLevelRequired"), car->level));
    m_costPanel->object().SetActive(car->GetHardOrSoftCost() > 0);         // one for drawings has none
    m_costPanel->SetPrice(CarDeals::PriceOf(*car));
}

// The purchase

void UIDeliveryPanelContext::OnActivate()
{
    // The price is asked for again if the VIP level changes while the question is open.
    m_vipChanged = GlobalEventSystem<VIPLevelChangedEvent>::Subscribe([this](auto&) { UpdateElements(); });
    UpdateElements();
}

void UIDeliveryPanelContext::UpdateElements()
{
    const PlayerCarMetaVask* car = CarSelection::Get().GetCurrentCarMeta();
    if (!car)
        return;
    m_car->Link(car);
    m_modalBuyCost->SetPrice(CarDeals::PriceOf(*car));
    m_modalText->SetText(LocDB::Get("#delivery_needtime_prefix"));       // without the time: no car lets its buyer wait
}

void UIDeliveryPanelContext::OnConfirmButton()
{
    // The row does the buying and hides this panel only if the purchase succeeds, so after a
    // refusal the question stays open.
    if (UIBottomGarageRowContext* row = owner->Get<UIBottomGarageRowContext>())
        row->OnBuyCarConfirm();
}

SCREEN_SAMPLE_TASK(UIGarageContext, FirstVisit)
{
    WorldMapRootState::OpenGarage();
    co_await Until(Garage::IsOpen);
}

SCREEN_SAMPLE_TASK(UISelectCarContext, Starter)
{
    co_await VisitSampleGarage(sample, CarSelectionSaveData::STARTER_CAR_ID);
}

SCREEN_SAMPLE_TASK(UISelectCarContext, Police)
{
    co_await VisitSampleGarage(sample, CarSelectionSaveData::STARTER_CAR_ID);
    PoliceModeToggle& toggle = *sample.Screens().Get<UISelectCarContext>()->object().GetInChildren<PoliceModeToggle>(true);
    toggle.TogglePoliceMode(true);
}

SCREEN_SAMPLE_TASK(UICarSpecsPanelContext, Tuned)
{
    co_await VisitSampleGarage(sample, SampleCars::OWNED);
    // The parts are fitted when the car already stands on the floor, so the selection has to apply
    // them once more.
    Service<UpgradeService>().InstallAllUpgradeForCar(SampleCars::OWNED);
    CarSelection::Get().ApplyCarUpgrades();
}

SCREEN_SAMPLE_TASK(UIGarageCarLockPanelContext, Locked)
{
    co_await VisitSampleGarage(sample, SampleCars::LOCKED);
}

SCREEN_SAMPLE_TASK(UIDeliveryPanelContext, Affordable)
{
    co_await VisitSampleGarage(sample, SampleCars::FOR_SALE);
    // Pushed directly, without the checks that the buy button makes first.
    sample.Screens().Push<UIDeliveryPanelContext>();
}
