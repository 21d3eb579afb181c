/*
 * Takes the player from the lessons to a car of his own and on to the story. BuyCarTutorFSM puts
 * the first cars on sale, makes sure he can pay, and opens a garage that lists just these. His
 * purchase sets the key and starts StoryFirstRaceTutorFSM, which brings him to the world map and
 * starts the next scene there. The scenes run as events of their own, so the tutorials follow them
 * by the tag of each completed event.
 */
#include "guidance/tutorials/FirstCarTutors.h"
#include "account/LastPlayedSaveData.h"
#include "campaign/screens/WorldMapRootState.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarServiceManager.h"
#include "flow/GameUI.h"
#include "garage/Garage.h"
#include "garage/GarageEvents.h"
#include "garage/screens/GaragePanels.h"
#include "garage/screens/UITopGarageRowContext.h"
#include "guidance/GuidanceEvents.h"
#include "guidance/story/GameEvent_GameStoryHint.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"

static bool EndsHint(const GameNotifyEventCompletedEvent& event, std::string_view tag)
{
    // An event of another kind, or a null one, fails the cast and counts as no match.
    const auto* hint = dynamic_cast<const GameEvent_GameStoryHint*>(event.currentEvent);
    return hint && hint->hintMeta().tag == tag;
}

void PutFirstCarsOnSale()
{
    for (const int carId : BasicTutorsFSM::firstCars())
        CarDelivery::Get().ResetDeliveryState(carId);
    Record<LastPlayedSaveData>().NotePlay();           // or the server's copy of a moment ago, which has one more, would come back
}

// The first car

void BuyCarTutorFSM::Start()
{
    BasicTutorsFSM::Start();
    m_subscriptions += GlobalEventSystem<GarageEnteredEvent>::Subscribe([this](auto&) { HideTopRow(); });
    m_subscriptions += GlobalEventSystem<GameNotifyEventCompletedEvent>::Subscribe([this](auto& event)
    {
        if (EndsHint(event, "BuyCar"))
            ShowCars();
    });
    // Data from the server can replace both the cars and the money prepared here, so the whole
    // offer is made again.
    m_subscriptions += GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { OfferCars(); });
    OfferCars();
}

void BuyCarTutorFSM::Free()
{
    BasicTutorsFSM::Free();
    // This subscription is held apart from m_subscriptions, so the base class does not end it.
    m_purchased.End();
}

bool BuyCarTutorFSM::CanBack() const
{
    const ContextOwner* screens = ContextOwner::ofState();
    // Back works only while the delivery panel is active; without screens the answer is no.
    return screens && screens->IsActive<UIDeliveryPanelContext>();
}

Task BuyCarTutorFSM::OfferCars()
{
    // From here to the new subscription below no purchase counts, so nothing that these steps do
    // to the cars can end the lesson.
    m_purchased.End();
    co_await NextFrame();
    if (TutorialHelper::IsFullyCompleted())            // a new profile has come, which ends this tutorial soon
        co_return;
    PutFirstCarsOnSale();
    const std::vector<int> cars = firstCars();
    // Each price is a level to reach, not a sum to add. For cars at 400 and 600 an empty wallet
    // gets 400 and then 200, which buys either car but not both.
    for (const int carId : cars)
        if (const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId))
            EnsurePlayerHasMoney(car->creditsCost);

    const InterfaceLock lock = GameUI::Lock();         // nothing that waits in the queue comes before the hint
    CarServiceManager::SetOverrideGarageCarList(cars);
    WorldMapRootState::OpenGarageCarViewSubState(cars.at(0));
    // The lines below work on the screens of the current state, so that state has to be the garage
    // first.
    co_await Until(Garage::IsOpen);
    ContextOwner::ofState()->UnsafeRemove<UITopGarageRowContext>();
    CarSelection::Get().Refresh();
    // Listening begins before the hint starts, so a purchase cannot slip through between them.
    m_purchased = GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe([this](auto&) { OnPlayerCarPurchased(); });
    GameStoryManager::StartNowStoryHintByTag("BuyCar");
}

Task BuyCarTutorFSM::HideTopRow()
{
    co_await NextFrame();
    // A frame later the state may have no screens any more.
    if (ContextOwner* screens = ContextOwner::ofState())
        screens->UnsafeRemove<UITopGarageRowContext>();
}

// Once round all that he may choose from, and back to the first.
Task BuyCarTutorFSM::ShowCars()
{
    const size_t count = firstCars().size();
    // With a single car there is nothing to go round.
    if (count < 2)
        co_return;
    const InterfaceLock lock = GameUI::Lock();
    co_await RealSeconds(1);
    // As many steps as cars: from the first of three it goes to the second, the third and the
    // first again.
    for (size_t i = 0; i < count; ++i)
    {
        CarSelection::Get().ChangeToNextCar();
        // The second for looking starts when the car is there, however long it takes to load.
        co_await Until([] { return CarSelection::Get().isVisibleCarCreated; });
        co_await RealSeconds(1);
    }
}

void BuyCarTutorFSM::OnPlayerCarPurchased()
{
    SetShown(TutorialKeys::BuyCar);
    // Keep this last: it hands over to the next tutorial, and this one may be gone afterwards.
    StartFSM<StoryFirstRaceTutorFSM>();
}

// The way to the story

void StoryFirstRaceTutorFSM::Start()
{
    BasicTutorsFSM::Start();
    m_subscriptions += GlobalEventSystem<GameNotifyEventCompletedEvent>::Subscribe([this](auto& event)
    {
        // The key waits for the end of the "Finn" scene, not of the one started below. Once it is
        // set IsTeaching turns false, so a repeat of the scene does not set it again.
        if (EndsHint(event, "Finn") && IsTeaching())
            SetShown(TutorialKeys::StoryFirstRace);
    });
    LeadToStory();
}

Task StoryFirstRaceTutorFSM::LeadToStory()
{
    constexpr float celebration = 2.5f;                // seconds in which the garage cheers the new car
    // Held across all the waits, until the scene on the map has been asked for.
    const InterfaceLock lock = GameUI::Lock();
    if (Garage::IsOpen())
        co_await RealSeconds(celebration);
    WorldMapRootState::OpenWorldMap();
    // The scene is started only when the map is the current state, not merely requested.
    co_await Until([] { return States::IsCurrent<WorldMapState>(); });
    GameStoryManager::StartNowStoryHintByTag("TestCar");
}
