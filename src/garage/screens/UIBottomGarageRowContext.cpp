/*
 * Decides which offers and buttons stand below the car in the garage, and carries out what they
 * ask for. Events about levels, cars, money, items and purchases mostly end in
 * UpdatePanelsAndButtons. It sorts the current car into one view state, switches the panels by
 * that state and then sets the price, so the panels must come before the buttons. A purchase runs
 * from the buy button to the question panel and back to OnBuyCarConfirm. New cars are celebrated
 * on the way, during the same update.
 */
#include "garage/screens/UIBottomGarageRowContext.h"
#include "audio/Audio.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "economy/Economy.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/items/Inventory.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "economy/screens/cars/CarDeals.h"
#include "economy/screens/upgrades/UpgradeSamples.h"
#include "garage/Garage.h"
#include "garage/screens/GaragePanels.h"
#include "garage/screens/GarageSamples.h"
#include "garage/screens/GarageViews.h"
#include "garage/screens/UIGarageCarTilesContext.h"
#include "garage/screens/UITopGarageRowContext.h"
#include "guidance/Guidance.h"
#include "store/Store.h"
#include "store/StoreEvents.h"

HANDLERS(UIBottomGarageRowContext, HANDLER(OnCarTilesButton), HANDLER(OnUpgradesButton), HANDLER(OnCarPaintButton),
         HANDLER(OnCustomizationButton), HANDLER(OnInventoryButton), HANDLER(OnBuyCarButton), HANDLER(OnMapButton));

// The first match wins, so the order matters: an owned car shows no offer, and a car for drawings
// stays one even when it is on offer. A car with a cost of 0 is SpecialOffer with an offer and
// None without. With a cost of 500 it is DeliveryForCash, or the combined state if there is an
// offer too.
static CarViewState ViewOfCar(const PlayerCarMetaVask* car, bool isOnOffer)
{
    if (!car || !CarSelection::IsCarAvailable(car->id()))
        return CarViewState::None;
    if (CarServiceManager::IsCarOwned(car->id()))
        return CarViewState::Purchased;
    if (CarDrawingsAndPartsUtils::IsForDrawings(car->id()))
        return CarViewState::CarDrawings;
    if (car->GetHardOrSoftCost() < 1)
        return isOnOffer ? CarViewState::SpecialOffer : CarViewState::None;
    return isOnOffer ? CarViewState::DeliveryForCashAndSpecialOffer : CarViewState::DeliveryForCash;
}

static bool IsForCash(CarViewState view)
{
    return view == CarViewState::DeliveryForCash || view == CarViewState::DeliveryForCashAndSpecialOffer;
}

void UIBottomGarageRowContext::OnActivate()
{
    // Takes any arguments, so that one handler fits events that carry different data.
    const auto redraw = [this](auto&&...) { UpdatePanelsAndButtons(); };
    m_subscriptions += Service<PlayerManager>().PlayerLevelChangedEvent.Subscribe(redraw);
    m_subscriptions += CarSelection::Get().CurrentCarChangedEvent.Subscribe([this](auto)
    {
        // A celebration still on show belongs to the car before. It is hidden ahead of the update,
        // because the update may start a new one for this car.
        m_celebration->SetActive(false);
        UpdatePanelsAndButtons();
    });
    m_subscriptions += CarDelivery::Get().OnCarDeliveredEvent.Subscribe([this](int carId) { OnCarDelivered(carId); });
    m_subscriptions += GlobalEventSystem<PurchaseSuccessfulEvent>::Subscribe(redraw);
    m_subscriptions += GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe([this](const CarPurchasedChangeEvent& car)
    {
        if (CarSelection::Get().IsCurrentCar(car.id))
            Get<FocusScope>()->Open();                 // what stood beside its offer may be the sale
    });
    m_subscriptions += GlobalEventSystem<CarSaleEvent>::Subscribe([this](auto&) { OnCarSold(); });
    // A container that is opened over the garage brings coins and drawings.
    m_subscriptions += MoneyManager::main().SoftIncreasedEvent.Subscribe(redraw);
    m_subscriptions += Service<Inventory>().InventoryChangedEvent.Subscribe(redraw);
    const bool isFree = TutorialHelper::IsFullyCompleted();        // before that he can only buy
    for (SceneObject* part : {m_controlsPanel->object().Find("tiles"), &*m_hints})
        part->SetActive(isFree);
    m_lessonHints->SetActive(!isFree);
    UpdatePanelsAndButtons();
}

void UIBottomGarageRowContext::OnDeactivate()
{
    // The handlers hold a pointer to this row, so none of them may outlive its time on the screen.
    m_subscriptions.clear();
    m_celebration->SetActive(false);
}

void UIBottomGarageRowContext::UpdatePanelsAndButtons()
{
    // Withdraws the cost announced last time. UpdateButtons announces a new one only for a car
    // that is not owned, so without this the old cost would linger beside an owned car.
    GlobalEventSystem<HidingSomeCostEvent>::Raise({});
    UpdatePanels();
    UpdateButtons();
}

void UIBottomGarageRowContext::UpdatePanels()
{
    const PlayerCarMetaVask* car = CarSelection::Get().GetCurrentCarMeta();
    const StoreItemMetaVask* offer = car ? SpecialOffersManager::FindSpecialStoreItemByCar(car->id()) : nullptr;
    m_carViewState = ViewOfCar(car, offer);
    SetView(m_carViewState);
    CelebrateIfNew(car);
    if (m_carViewState == CarViewState::CarDrawings)
        m_carDrawingsPanel->Link(owner, car->id());
    // Both states that show a card arise only when an offer was found, so the pointer is not null
    // here or below.
    if (m_carViewState == CarViewState::SpecialOffer)
        SpecialOffersManager::ShowCard(*m_specialOfferCard, *offer);
    if (m_carViewState == CarViewState::DeliveryForCashAndSpecialOffer)
        SpecialOffersManager::ShowCard(*m_specialOfferCardMini, *offer);
}

void UIBottomGarageRowContext::SetView(CarViewState state)
{
    const PlayerCarMetaVask* car = CarSelection::Get().GetCurrentCarMeta();
    // Also guards the uses of car below: they are reached only when isOwned is true, and then car
    // is not null.
    const bool isOwned = car && state == CarViewState::Purchased;
    m_startsOnCarList->SetEnabled(state == CarViewState::None);        // a locked car has nothing else to offer
    m_deliveryButton->object().SetActive(IsForCash(state));
    m_carDrawingsPanel->object().SetActive(state == CarViewState::CarDrawings);
    m_specialOfferCard->SetActive(state == CarViewState::SpecialOffer);
    m_specialOfferCardMini->SetActive(state == CarViewState::DeliveryForCashAndSpecialOffer);
    m_mapButton->SetActive(isOwned);
    m_upgradesButton->SetActive(isOwned);
    m_paintButton->SetActive(isOwned && car->paintable);
    m_customizationButton->SetActive(isOwned && CustomizationScreens::IsCustomizationEnabledForCar(car->id()));
    // An id of -1 stands for no car to sell.
    m_saleOwnedCarButton->Set(isOwned ? car->id() : -1);
    if (!isOwned)
        return;
    m_upgradesNotifier->SetCarId(car->id());
    m_upgradesProcess->Link(car->id(), UpgradeName::None);
}

void UIBottomGarageRowContext::UpdateButtons()
{
    const PlayerCarMetaVask* car = CarSelection::Get().GetCurrentCarMeta();
    if (!car)
        return;
    SetInteractable(true);
    // An owned car needs neither a price nor an announcement of its cost.
    if (CarServiceManager::IsCarOwned(car->id()))
        return;
    m_deliveryButton->SetPrice(CarDeals::PriceOf(*car));
    const StoreItemType currency = car->IsHardCashOnly() ? StoreItemType::Hard : StoreItemType::Soft;
    // A locked car or one for drawings is announced as well, but with availableForSale false,
    // since its view is not one of the two for cash.
    GlobalEventSystem<ShowingSomeCostEvent>::Raise({.costValue = car->GetHardOrSoftCost(),
                                                    .storeItemType = currency,
                                                    .availableForSale = IsForCash(m_carViewState),
                                                    .showingType = SellerShowingType::Right});
}

// The car stays on the floor, without its parts, and may now be above the player's level: all panels look again. But one that
// is offered to nobody any more goes.
void UIBottomGarageRowContext::OnCarSold()
{
    CarSelection& selection = CarSelection::Get();
    selection.ApplyCarUpgrades();
    const PlayerCarMetaVask* sold = selection.GetCurrentCarMeta();
    // Refresh keeps the same car and makes the panels look again. If the car is gone or no longer
    // listed, the choice falls back to the last selected one.
    if (sold && sold->IsListed())
        selection.Refresh();
    else
        selection.SetCurrentCar(selection.GetLastSelectedCarId());
    Get<FocusScope>()->Open();                         // what stood beside the sale may be an offer for money
}

void UIBottomGarageRowContext::OnCarDelivered(int carId)
{
    // For another car nothing changes here. Its celebration can follow once it is selected, as
    // CelebrateIfNew runs with each update of the panels.
    if (CarSelection::Get().IsCurrentCar(carId))
        UpdatePanelsAndButtons();
}

// It may have come while the player was elsewhere: with the story, or after a skipped lesson.
void UIBottomGarageRowContext::CelebrateIfNew(const PlayerCarMetaVask* car)
{
    CarDelivery& delivery = CarDelivery::Get();
    if (!car || delivery.GetLastPendingDeliveryNotification() != car->id())
        return;
    // Marked as received before the celebration starts, so that the next update, which money or
    // items may trigger at any moment, does not begin it again. This clears the notices of other
    // cars too.
    delivery.ReceiveAllDeliveryNotifications();
    // An earlier run left going would hide the new celebration when its own time was up.
    m_celebrating.Stop();
    m_celebrating = Celebrate();
}

Task UIBottomGarageRowContext::Celebrate()
{
    SoundFxManager::PlayUI(SoundFxType::LevelUP);
    m_celebration->SetActive(true);
    CanvasGroup& group = *m_celebration->Get<CanvasGroup>();
    // A fade left over from a stopped run would go on lowering the alpha that is set to 1 next.
    KillTweens(group);
    group.alpha = 1;
    // Three seconds in full view and half a second of fading, 3.5 in all, which also pass while
    // the game is paused.
    co_await TweenAlpha(group, 0, 0.5f).Delay(3).Unscaled();
    m_celebration->SetActive(false);
}

// The buttons

void UIBottomGarageRowContext::OnCarTilesButton()
{
    owner->Push<UIGarageCarTilesContext>();
}

void UIBottomGarageRowContext::OnUpgradesButton()
{
    PushUpgradeView(*owner, CarSelection::Get().GetCurrentCarId());
}

void UIBottomGarageRowContext::OnCarPaintButton()
{
    // Police dress would cover the paint that the player is about to choose, so the car goes back
    // to its own look first.
    CarSelection::Get().SetPoliceMode(false, true);
    // Unlike CarViewPanels, this list leaves out the panel with the car's figures.
    CustomizationScreens::ShowPaint(*owner, {screenOf<UIBottomGarageRowContext>, screenOf<UISelectCarContext>});
}

void UIBottomGarageRowContext::OnCustomizationButton()
{
    CarSelection::Get().SetPoliceMode(false, true);
    CustomizationScreens::ShowCustomization(*owner, CarViewPanels());
}

void UIBottomGarageRowContext::OnInventoryButton()
{
    ItemScreens::ShowInventory(*owner);
}

void UIBottomGarageRowContext::OnMapButton()
{
    // The top row is expected on the same stack; PushCarView puts both there.
    owner->Get<UITopGarageRowContext>()->OnHandleNextClick();
}

void UIBottomGarageRowContext::OnBuyCarButton()
{
    const std::optional<int> carId = CarSelection::Get().currentCarId;
    // The choice may be empty, and a car that is owned or already on its way must not be bought a
    // second time.
    if (carId && !CarServiceManager::IsCarOwned(*carId) && !CarDelivery::IsCarDelivering(*carId))
        owner->Push<UIDeliveryPanelContext>();
}

void UIBottomGarageRowContext::OnBuyCarConfirm()
{
    const std::optional<int> carId = CarSelection::Get().currentCarId;
    // The question closes only after a successful purchase; otherwise it stays for another try.
    if (carId && CarDeals::BuyCarConfirm(*carId))
        owner->Hide<UIDeliveryPanelContext>();
}

SCREEN_SAMPLE_TASK(UIBottomGarageRowContext, Owned)
{
    co_await VisitSampleGarage(sample, SampleCars::OWNED);
}

SCREEN_SAMPLE_TASK(UIBottomGarageRowContext, PartInWork)
{
    co_await VisitSampleGarage(sample, SampleCars::OWNED);
    // Started after the visit, so the row is already on show when the work begins.
    UpgradeSamples::StartFitting(SampleCars::OWNED, UpgradeName::Exhaust, 610);
}

SCREEN_SAMPLE_TASK(UIBottomGarageRowContext, ForSale)
{
    co_await VisitSampleGarage(sample, SampleCars::FOR_SALE);
}

SCREEN_SAMPLE_TASK(UIBottomGarageRowContext, JustBought)
{
    co_await VisitSampleGarage(sample, SampleCars::FOR_SALE);
    // Confirms directly, without opening the question first.
    sample.Screens().Get<UIBottomGarageRowContext>()->OnBuyCarConfirm();
}

SCREEN_SAMPLE_TASK(UIBottomGarageRowContext, SomeDrawings)
{
    co_await VisitSampleGarage(sample, SampleCars::FOR_DRAWINGS);
}

SCREEN_SAMPLE_TASK(UIBottomGarageRowContext, AllDrawings)
{
    // The number comes from the car's own record instead of the default 11, so the sample shows a
    // full set even if the record changes.
    const int all = CarDrawingsAndPartsUtils::GetDrawingsMaxCount(SampleCars::FOR_DRAWINGS);
    co_await VisitSampleGarage(sample, SampleCars::FOR_DRAWINGS, all);
}
