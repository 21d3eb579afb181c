#include "economy/cars/CarServiceManager.h"
#include "account/Account.h"
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "foundation/Lists.h"
#include "garage/Garage.h"
#include "persistence/Persistence.h"

static std::vector<int> IdsOfCars(const CarServiceManager::Cars& cars)
{
    return Map(cars, [](const PlayerCarMetaVask* car) { return car->id(); });
}

bool CarServiceManager::IsBestCar(int carId)
{
    PlayerCarsSaveData& cars = Record<PlayerCarsSaveData>();
    int best = 0;
    for (const int other : allVisibleCarsIds())
        if (other != carId && cars.IsCarPurchased(other))
            best = std::max(best, cars.GetCarPrefs(other, true)->GetOveralRating());
    return cars.GetCarPrefs(carId, true)->GetOveralRating() > best;
}

int CarServiceManager::GetBestOwnedCarId()
{
    const Cars cars = GetAllOwnedCarsMeta();
    const auto rating = [](const PlayerCarMetaVask* car) { return Economy::GetOveralCarRating(car->id()); };
    const auto best = std::ranges::max_element(cars, {}, rating);
    return best == cars.end() ? -1 : (*best)->id();
}

CarServiceManager::Cars CarServiceManager::allCars()
{
    Cars cars = Map(BaseModel::QueryAll<PlayerCarMetaVask>(), [](const PlayerCarMetaVask& car) { return &car; });
    std::ranges::stable_sort(cars, {}, &PlayerCarMetaVask::sort);
    return cars;
}

CarServiceManager::Cars CarServiceManager::allVisibleCars()
{
    return Filter(allCars(), [](const PlayerCarMetaVask* car) { return car->isVisible; });
}

std::vector<int> CarServiceManager::allVisibleCarsIds()
{
    return IdsOfCars(allVisibleCars());
}

bool CarServiceManager::IsValidVisibleCarId(int carId)
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    return car && car->isVisible;
}

std::vector<int> CarServiceManager::GetAvailableCarIds(int level, bool excludePurchasedCars)
{
    return IdsOfCars(Filter(allCars(), [&](const PlayerCarMetaVask* car)
    {
        return car->IsAvailableByExpLevelExactly(level) && !(excludePurchasedCars && IsCarOwned(car->id()));
    }));
}

std::vector<int> CarServiceManager::currentVisibleCarsIds()
{
    const std::vector<int>& narrowed = Service<CarServiceManager>().m_overrideVisibleCarsIds;
    return narrowed.empty() ? IdsOfCars(Filter(allCars(), [](const PlayerCarMetaVask* car) { return car->IsListed(); })) : narrowed;
}

void CarServiceManager::SetOverrideGarageCarList(std::vector<int> carIds)
{
    Service<CarServiceManager>().m_overrideVisibleCarsIds = std::move(carIds);
}

bool CarServiceManager::IsCarOwned(int carId)
{
    SaveDataProxy* saves = DependencyInjector::Resolve<SaveDataProxy>();
    return saves && saves->Get<PlayerCarsSaveData>().IsCarPurchased(carId);
}

CarServiceManager::Cars CarServiceManager::GetAllOwnedCarsMeta()
{
    return Filter(allCars(), [](const PlayerCarMetaVask* car) { return IsCarOwned(car->id()); });
}

std::vector<int> CarServiceManager::GetOwnedCarIds()
{
    return IdsOfCars(GetAllOwnedCarsMeta());
}

bool CarServiceManager::TrySetCarPurchased(int carId, bool isPurchased)
{
    PlayerCarsSaveData& cars = Record<PlayerCarsSaveData>();
    if (!cars.TrySetCarPurchased(carId, isPurchased))
        return false;
    if (isPurchased && IsBestCar(carId))
        CarSelection::SetRaceSelectedCarId(carId);
    GlobalEventSystem<CarPurchasedChangeEvent>::Raise({carId, isPurchased, cars.GetNumberOfPurchasedCars()});
    Synchronize();
    return true;
}

void CarServiceManager::Synchronize()
{
    ProfileSync::Request();
}
