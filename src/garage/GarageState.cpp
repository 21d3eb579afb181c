/*
 * Runs a visit to the garage: OnEnter shows the workshop, puts up the car view and announces the
 * visit, and OnExit undoes this and clears what was set for one visit only. The static methods
 * switch between the car view and the upgrades on top of it, and leave the choice of car to
 * CarSelection.
 */
#include "garage/GarageState.h"
#include "carmodel/CarResourceProvider.h"
#include "core/Service.h"
#include "data/records/CarRecords.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Resources.h"
#include "flow/FlowEvents.h"
#include "garage/Garage.h"
#include "garage/GarageEvents.h"
#include "garage/screens/GarageViews.h"
#include "garage/workshop/Workshop.h"
#include "track/scenery/SceneParts.h"

bool Garage::IsOpen()
{
    return States::IsCurrent<GarageState>();
}

void GarageState::ToCarViewSubState()
{
    ContextOwner& screens = *ContextOwner::ofState();
    screens.UnsafeRemoveAll();
    PushCarView(screens);
    screens.MakeCurrentSetupUnescapable();
}

void GarageState::ToCarViewSubState(int carId)
{
    CarSelection::Get().SetCurrentCar(carId);
    ToCarViewSubState();
}

void GarageState::ToServiceSubstate()
{
    ToCarViewSubState();
    PushUpgradeView(*ContextOwner::ofState(), CarSelection::Get().currentCarId.value_or(-1));
}

Task GarageState::ToUpgradeViewSubstateCoroutine(int carId)
{
    CarSelection& selection = CarSelection::Get();
    if (!selection.IsCurrentCar(carId))
        selection.SetCurrentCar(carId);
    // A change of car empties the floor at once, so this waits for the new car and cannot be
    // satisfied by the old one.
    while (!selection.visibleCar)
        co_await NextFrame();
    ToServiceSubstate();
}

void GarageState::SetGarageViewActive(bool value)
{
    // Built before the lookup below, which finds nothing to switch on until the workshop exists.
    if (value)
        BuildWorkshop();
    if (GarageEnvironment* garage = GarageEnvironment::instance())
        garage->SetActive(value, true);
}

void GarageState::SetSeens()
{
    for (const int carId : CarServiceManager::allVisibleCarsIds())
        if (CarSelection::IsCarAvailable(carId))
            CarSelection::SetCarAsSeen(carId);
    Service<UpgradeService>().MarkProcessedUpgradesAsSeenForAllCars();
}

// A look at all cars takes 150 MB.
void GarageState::ForgetOtherCars()
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(CarSelection::Get().currentCarId.value_or(-1));
    CarResourceProvider::MakeRoom({car ? car->prefabName : ""});
    ForgetUnusedResources();
}

void GarageState::OnEnter()
{
    SetGarageViewActive(true);
    GlobalEventSystem<GarageLoadedEvent>::Raise({});
    ToCarViewSubState();
    GlobalEventSystem<GarageEnteredEvent>::Raise({});
    // Emptied before it is called, so it runs once, and an action that sets another does not lose
    // it.
    if (const auto action = std::exchange(m_customActionOnEnter, {}))
        action();
    GlobalEventSystem<GameStateViewReadyEvent>::Raise({&typeid(*this)});
}

void GarageState::OnExit()
{
    SetGarageViewActive(false);
    ForgetOtherCars();
    GlobalEventSystem<GarageExitEvent>::Raise({});
    // Done on the way out, so cars not yet looked at keep their new badges during the visit.
    SetSeens();
    // A list narrowed for a race, as by RaceCarChoiceCard::GoToGarage, ends with the visit.
    CarServiceManager::SetOverrideGarageCarList({});
    CarSelection::Get().SetPoliceMode(false, false);
}
