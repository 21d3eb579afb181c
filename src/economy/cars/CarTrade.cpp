#include "economy/cars/CarTrade.h"
#include "core/Service.h"
#include "data/records/CarRecords.h"
#include "data/records/EconomyRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Amounts.h"
#include "economy/Economy.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Log.h"
#include "garage/Garage.h"
#include "persistence/Persistence.h"
#include "services/Statistics.h"

CarPurchaseRefusal CarTrade::CheckPurchase(int carId)
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    if (!car)
        return CarPurchaseRefusal::UnknownCar;
    if (CarServiceManager::IsCarOwned(carId))
        return CarPurchaseRefusal::Owned;
    if (CarDelivery::IsCarDelivering(carId))
        return CarPurchaseRefusal::BeingDelivered;
    const int price = car->GetHardOrSoftCost();
    if (price < 1)
        return CarPurchaseRefusal::NoPrice;
    if (car->IsHardCashOnly())
        return MoneyManager::main().IsEnoughHard(price) ? CarPurchaseRefusal::None : CarPurchaseRefusal::NotEnoughHard;
    return MoneyManager::main().IsEnoughSoft(price) ? CarPurchaseRefusal::None : CarPurchaseRefusal::NotEnoughSoft;
}

CarPurchaseRefusal CarTrade::Buy(int carId)
{
    const CarPurchaseRefusal refusal = CheckPurchase(carId);
    if (refusal == CarPurchaseRefusal::NoPrice)
        LogWarning(fmt::format("BuyCar->OnBuyCarConfirm error: zero cash cost for carId: {}", carId));
    if (refusal != CarPurchaseRefusal::None)
        return refusal;
    const PlayerCarMetaVask& car = *BaseModel::GetById<PlayerCarMetaVask>(carId);
    CarDelivery& delivery = CarDelivery::Get();
    MoneyManager::main().Sub(car.IsHardCashOnly() ? CostType::Gold : CostType::Soft, car.GetHardOrSoftCost());
    delivery.FastDeliveryCar(carId);
    return refusal;
}

void CarTrade::BuyAndDeliver(int carId)
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    if (!car || CarServiceManager::IsCarOwned(carId))
        return;
    MoneyManager::main().SubSoft(car->creditsCost);
    CarDelivery::Get().FastDeliveryCar(carId);
}

CarSaleRefusal CarTrade::CheckSale(int carId)
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    if (!GlobalParams::instance().general.saleOwnedCarsEnabled)
        return CarSaleRefusal::SalesDisabled;
    if (!car || !CarServiceManager::IsCarOwned(carId))
        return CarSaleRefusal::NotOwned;
    if (CarServiceManager::GetOwnedCarIds().size() < 2)
        return CarSaleRefusal::LastCar;
    if (car->drawingsCount > 0)
        return CarSaleRefusal::ForDrawings;
    return car->GetHardOrSoftCost() > 0 ? CarSaleRefusal::None : CarSaleRefusal::NoPrice;
}

CarSaleValue CarTrade::GetSaleValue(int carId)
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    if (!car)
        return {};
    const auto share = [](int paid) { return ClampAmount(int64_t(GlobalParams::instance().general.saleOwnedCarsCostFactor * float(paid))); };
    const PlayerCarPrefs* prefs = Record<PlayerCarsSaveData>().GetCarPrefs(carId, false);
    const int parts = std::max(Service<UpgradeService>().GetAllUpgradesCost(carId) - (prefs ? prefs->givenPartsWorth : 0), 0);
    if (car->creditsCost >= 1)
        return {.soft = share(AddAmounts(car->creditsCost, parts))};
    return {.soft = share(parts), .hard = share(car->goldCost)};
}

CarSaleRefusal CarTrade::Sell(int carId)
{
    if (const CarSaleRefusal refusal = CheckSale(carId); refusal != CarSaleRefusal::None)
        return refusal;
    const CarSaleValue value = GetSaleValue(carId);
    Record<PlayerCarsSaveData>().TrySaleOwnedCar(carId);
    Statistics::ForgetCar(carId);
    const int nextCar = CarServiceManager::GetOwnedCarIds().front();   // in the order of the garage
    Record<CarSelectionSaveData>().SetLastCarSelected(nextCar);
    if (CarSelection::GetRaceSelectedCarId() == carId)
        CarSelection::SetRaceSelectedCarId(nextCar);
    MoneyManager::main().AddSoft(value.soft);
    MoneyManager::main().AddHard(value.hard);
    GlobalEventSystem<CarSaleEvent>::Raise({carId});
    return CarSaleRefusal::None;
}
