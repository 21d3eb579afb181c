/*
 * Answers whether a car may be bought or sold; an empty id is refused in both cases.
 */
#include "economy/cars/CarTrade.h"
#include "data/records/CarRecords.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarServiceManager.h"

bool CarTrade::CanBuyCar(std::optional<int> carId)
{
    return carId && !CarServiceManager::IsCarOwned(*carId) && !CarDelivery::IsCarDelivering(*carId);
}

const PlayerCarMetaVask* CarTrade::GetCarMetaForSaleOwnedCar(std::optional<int> carId)
{
    const PlayerCarMetaVask* car = carId && CarServiceManager::IsCarOwned(*carId) ? BaseModel::GetById<PlayerCarMetaVask>(*carId) : nullptr;
    // Null unless the car is owned, needs no drawings and has a price above 0.
    return car && car->drawingsCount < 1 && car->GetHardOrSoftCost() > 0 ? car : nullptr;
}
