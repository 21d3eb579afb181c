/*
 * Lets the player pick the car for one race. Link fills the viewer with the available cars, and a
 * pick is stored in CarSelection, from where the screen underneath reads it.
 */
#include "campaign/screens/UIRaceCarChoiceContext.h"
#include "campaign/StageMetaWrapper.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "economy/cars/CarServiceManager.h"
#include "garage/Garage.h"
#include "garage/screens/GarageSamples.h"

void UIRaceCarChoiceContext::Awake()
{
    m_carPicked = m_carsViewer->SelectCarEvent.Subscribe([this](const PlayerCarMetaVask& car)
    {
        // The car is stored before the screen hides, because UIRaceChoiceContext reads it again
        // when the stack of screens changes.
        CarSelection::SetRaceSelectedCarId(car.id());
        owner->Hide(*this);
    });
}

void UIRaceCarChoiceContext::Link(const StageMetaVask& stage)
{
    CarServiceManager::Cars cars = CarServiceManager::allVisibleCars();
    // Works on a local copy of the list, so cars dropped here stay visible elsewhere.
    std::erase_if(cars, [](const PlayerCarMetaVask* car) { return !CarSelection::IsCarAvailable(car->id()); });
    m_heading->Set(LocDB::Get(stage.name), LocDB::Get("#race_choice_car_title"));
    m_carsViewer->FillRaceCar(cars, std::make_shared<StageMetaWrapper>(stage));
    // Comes after the filling, since it marks one of the cards made there.
    m_carsViewer->UpdateRaceCarSelection(CarSelection::GetRaceSelectedCarId());
}

static UIRaceCarChoiceContext& OpenSampleCarChoice(ScreenSample& sample)
{
    MakeSamplePlayer();
    UIRaceCarChoiceContext& screen = sample.Screens().Push<UIRaceCarChoiceContext>();
    screen.Link(*BaseModel::GetById<StageMetaVask>(500008));
    return screen;
}

SCREEN_SAMPLE(UIRaceCarChoiceContext, Cars)
{
    OpenSampleCarChoice(sample);
}

SCREEN_SAMPLE(UIRaceCarChoiceContext, NotOwned)
{
    for (RaceCarChoiceCard* card : OpenSampleCarChoice(sample).object().GetAllInChildren<RaceCarChoiceCard>())
        if (card->carId() == SampleCars::FOR_SALE)
            card->OnClick();
}
