#include "campaign/screens/UIRaceCarChoiceContext.h"
#include "campaign/Campaign.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "economy/cars/CarServiceManager.h"
#include "garage/Garage.h"
#include "garage/screens/GarageSamples.h"

void UIRaceCarChoiceContext::Awake()
{
    m_carPicked = m_carsViewer->SelectCarEvent.Subscribe([this](const PlayerCarMetaVask& car)
    {
        CarSelection::SetRaceSelectedCarId(car.id());
        owner->Hide(*this);
    });
}

void UIRaceCarChoiceContext::Link(const StageMetaVask& stage)
{
    CarServiceManager::Cars cars = CarServiceManager::allVisibleCars();
    std::erase_if(cars, [](const PlayerCarMetaVask* car) { return !CarSelection::IsCarAvailable(car->id()); });
    m_heading->Set(LocDB::Get(stage.name), LocDB::Get("#race_choice_car_title"));
    m_carsViewer->FillRaceCar(cars, std::make_shared<StageMetaWrapper>(stage));
    m_carsViewer->UpdateRaceCarSelection(CarSelection::GetRaceSelectedCarId());
}

SCREEN_SAMPLE(UIRaceCarChoiceContext, Cars)
{
    MakeSamplePlayer();
    sample.Screens().Push<UIRaceCarChoiceContext>().Link(*BaseModel::GetById<StageMetaVask>(500008));
}
