#include "carmodel/CustomizeCar.h"
#include "data/records/CarRecords.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "garage/Garage.h"
#include "persistence/PersistenceEvents.h"

void CustomizeCar::SetCarColor(const CarColorMetaVask* paint)
{
    if (paint)
        SetCarColor(paint->color);
}

void CustomizeCar::SetCarColor(const Color& color)
{
    CarUtils::SetBodyColor(object(), color);   // the shader works out the sheen and the dark flanks from it
}

void CustomizeCar::AttachDriver(SceneObject& driver)
{
    driver.SetParent(driverRoot ? driverRoot.get() : &object(), false);
    driver.transform().SetLocalPose({}, {});
    driver.transform().SetLocalScale({1, 1, 1});
}

void CarSyncRepainter::Start()
{
    m_profileApplied = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([](auto&) { Repaint(); });
}

void CarSyncRepainter::Repaint()
{
    const CarSelection* garage = DynamicModelManager::Get<CarSelection>();
    if (!garage || !garage->visibleCar || !garage->currentCarId)
        return;
    if (CustomizeCar* car = garage->visibleCar->Get<CustomizeCar>())
        car->SetCarColor(CarUtils::GetColorMetaForSavedCar(*garage->currentCarId));
}
