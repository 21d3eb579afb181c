#include "guidance/tutorials/FirstCarTutors.h"
#include "campaign/Campaign.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "driving/CarUtils.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/GameUI.h"
#include "garage/Garage.h"
#include "garage/GarageEvents.h"
#include "garage/screens/GaragePanels.h"
#include "garage/screens/UITopGarageRowContext.h"
#include "guidance/GuidanceEvents.h"
#include "guidance/story/GameEvent_GameStoryHint.h"
#include "persistence/PersistenceEvents.h"
#include "services/Statistics.h"

static bool EndsHint(const GameNotifyEventCompletedEvent& event, std::string_view tag)
{
    const auto* hint = dynamic_cast<const GameEvent_GameStoryHint*>(event.currentEvent);
    return hint && hint->hintMeta().tag == tag;
}

// Every profile begins with a car, so that one without lessons can race. Only that one goes back on sale, and only while
// the player has done nothing with it.
static bool IsUntouchedGift(const PlayerCarMetaVask& car)
{
    return car.isPurchasedOnStartGame && Service<UpgradeService>().GetAllUpgradesCost(car.id()) == 0 &&
           Statistics::GetNumberOfStageTries(CampaignsIds::STORY * 100 + 1) == 0;
}

void PutGiftsOnSale()
{
    for (const PlayerCarMetaVask* car : CarUtils::GetCarsMetaVask(BasicTutorsFSM::firstCars()))
        if (car && IsUntouchedGift(*car))
            CarDelivery::Get().ResetDeliveryState(car->id());
}

// The first car

void BuyCarTutorFSM::Start()
{
    BasicTutorsFSM::Start();
    m_subscriptions.push_back(GlobalEventSystem<GarageEnteredEvent>::Subscribe([this](auto&) { HideTopRow(); }));
    m_subscriptions.push_back(GlobalEventSystem<GameNotifyEventCompletedEvent>::Subscribe([this](auto& event)
    {
        if (EndsHint(event, "BuyCar"))
            ShowCars();
    }));
    m_subscriptions.push_back(GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { OfferCars(); }));
    OfferCars();
}

void BuyCarTutorFSM::Free()
{
    BasicTutorsFSM::Free();
    m_purchased.End();
}

bool BuyCarTutorFSM::CanBack() const
{
    const ContextOwner* screens = ContextOwner::ofState();
    return screens && screens->IsActive<UIDeliveryPanelContext>();
}

Task BuyCarTutorFSM::OfferCars()
{
    m_purchased.End();
    co_await Frames(2);                                // after a new profile, this tutorial may be ended first
    const std::vector<int> cars = firstCars();
    const CarServiceManager::Cars starters = CarUtils::GetCarsMetaVask(cars);
    PutGiftsOnSale();
    if (std::ranges::any_of(cars, CarServiceManager::IsCarOwned))
    {
        OnPlayerCarPurchased();
        co_return;
    }
    for (const PlayerCarMetaVask* car : starters)
        EnsurePlayerHasMoney(car ? car->creditsCost : 0);

    const InterfaceLock lock = GameUI::Lock();         // nothing that waits in the queue comes before the hint
    CarServiceManager::SetOverrideGarageCarList(cars);
    WorldMapRootState::OpenGarageCarViewSubState(cars.at(0));
    co_await Until(Garage::IsOpen);
    ContextOwner::ofState()->UnsafeRemove<UITopGarageRowContext>();
    CarSelection::Get().Refresh();
    m_purchased = GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe([this](auto&) { OnPlayerCarPurchased(); });
    GameStoryManager::StartNowStoryHintByTag("BuyCar");
}

Task BuyCarTutorFSM::HideTopRow()
{
    co_await NextFrame();
    if (ContextOwner* screens = ContextOwner::ofState())
        screens->UnsafeRemove<UITopGarageRowContext>();
}

// Once round all that he may choose from, and back to the first.
Task BuyCarTutorFSM::ShowCars()
{
    const size_t count = firstCars().size();
    if (count < 2)
        co_return;
    const InterfaceLock lock = GameUI::Lock();
    co_await RealSeconds(1);
    for (size_t i = 0; i < count; ++i)
    {
        CarSelection::Get().ChangeToNextCar();
        co_await RealSeconds(1);
    }
}

void BuyCarTutorFSM::OnPlayerCarPurchased()
{
    SetShown(TutorialKeys::BuyCar);
    StartFSM<StoryFirstRaceTutorFSM>();
}

// The way to the story

void StoryFirstRaceTutorFSM::Start()
{
    BasicTutorsFSM::Start();
    m_subscriptions.push_back(GlobalEventSystem<GameNotifyEventCompletedEvent>::Subscribe([this](auto& event)
    {
        if (EndsHint(event, "Finn") && IsTeaching())
            SetShown(TutorialKeys::StoryFirstRace);
    }));
    LeadToStory();
}

Task StoryFirstRaceTutorFSM::LeadToStory()
{
    constexpr float celebration = 2.5f;                // seconds in which the garage cheers the new car
    const InterfaceLock lock = GameUI::Lock();
    if (Garage::IsOpen())
        co_await RealSeconds(celebration);
    WorldMapRootState::OpenWorldMap();
    co_await Until([] { return States::IsCurrent<WorldMapState>(); });
    GameStoryManager::StartNowStoryHintByTag("TestCar");
}
