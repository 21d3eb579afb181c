// The part of CarUtils that knows the player's garage: which cars there are, and who owns them. Buying and selling
// are the economy's.
#include "data/records/StageRecords.h"
#include "driving/CarUtils.h"
#include "economy/Economy.h"

namespace
{
// The sort is stable, so cars with the same sort value keep the order of the table. The lists to
// choose from start with this order, and it decides their ties.
CarUtils::Cars ListedCars()
{
    CarUtils::Cars cars;
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (car.IsListed())
            cars.push_back(&car);
    std::ranges::stable_sort(cars, {}, &PlayerCarMetaVask::sort);
    return cars;
}

bool Contains(const auto& list, const auto& value)
{
    return std::ranges::find(list, value) != list.end();
}
}

// Records

const PlayerCarMetaVask* CarUtils::GetCarMetaVask(int carId)
{
    return BaseModel::GetById<PlayerCarMetaVask>(carId);
}

std::string CarUtils::GetCarName(int carId)
{
    const PlayerCarMetaVask* car = GetCarMetaVask(carId);
    return car ? car->name : "";
}

const CarColorMetaVask* CarUtils::GetColorMeta(int colorId)
{
    return BaseModel::GetById<CarColorMetaVask>(colorId);
}

// An unknown colour falls back to the car's default one. Null comes back when the car is unknown
// too, or its default has no record. Whether a known colour belongs to this car is not checked.
const CarColorMetaVask* CarUtils::GetColorMetaOfCar(int carId, int colorId)
{
    const CarColorMetaVask* paint = GetColorMeta(colorId);
    const PlayerCarMetaVask* car = GetCarMetaVask(carId);
    return paint || !car ? paint : GetColorMeta(car->defaultColorId);
}

const CarColorMetaVask* CarUtils::GetColorMetaForSavedCar(int carId)
{
    return GetColorMetaOfCar(carId, Economy::GetCustomColorId(carId));
}

// 0 stands for no colour at all, when neither the saved one nor the default has a record.
int CarUtils::GetColorIdForSavedCar(int carId)
{
    const CarColorMetaVask* paint = GetColorMetaForSavedCar(carId);
    return paint ? paint->id() : 0;
}

std::vector<const RivalCarMetaVask*> CarUtils::GetRivalCarMetaVasks(const std::vector<CarClass>& carClasses)
{
    std::vector<const RivalCarMetaVask*> cars;
    for (const RivalCarMetaVask& car : BaseModel::QueryAll<RivalCarMetaVask>())
        if (Contains(carClasses, car.carClass))
            cars.push_back(&car);
    return cars;
}

// Keeps the order of the ids and any duplicates, and leaves out ids without a record, so the
// result can be shorter than the input.
CarUtils::Cars CarUtils::GetCarsMetaVask(const std::vector<int>& carIds)
{
    Cars cars;
    for (const int id : carIds)
        if (const PlayerCarMetaVask* car = GetCarMetaVask(id))
            cars.push_back(car);
    return cars;
}

// To choose from

CarUtils::Cars CarUtils::GetAvailableCars(const StageMetaVask& stage, const RaceChainMetaVask* chain)
{
    // -1 means that the stage prescribes no car. A prescribed one is returned alone, even if it is
    // unlisted or not owned. The chain is not passed to the sorting, because its forbidden cars
    // are already gone and could make no difference there.
    return stage.hardcodedCarId == -1 ? SortForPreview(GetAvailableCars(chain), nullptr) : GetCarsMetaVask({stage.hardcodedCarId});
}

CarUtils::Cars CarUtils::GetAvailableCars(const RaceChainMetaVask* chain)
{
    Cars cars = ListedCars();
    std::erase_if(cars, [chain](const PlayerCarMetaVask* car) { return chain && !chain->IsCarAvailable(car); });
    return cars;
}

// Cars of maxCarClass itself stay in; only higher ones go.
CarUtils::Cars CarUtils::GetAllCarsSortedForPreview(CarClass maxCarClass, const std::vector<int>& disabledCars)
{
    Cars cars = ListedCars();
    std::erase_if(cars, [&](const PlayerCarMetaVask* car) { return car->carClass > maxCarClass || Contains(disabledCars, car->id()); });
    return SortForPreview(std::move(cars), nullptr);
}

CarUtils::Cars CarUtils::SortForPreview(Cars cars, const RaceChainMetaVask* chain)
{
    std::ranges::stable_sort(cars, {}, [chain](const PlayerCarMetaVask* car)
    {
        const bool isForbidden = chain && !chain->IsCarAvailable(car);
        // The tuple is compared from left to right and false comes before true, so owned cars
        // lead, then allowed ones, then the higher rating through the minus sign, then the lower
        // class. Owned cars rated 500 and 700 and an unowned one rated 900 end up as 700, 500,
        // 900. An owned but forbidden car still precedes an allowed one that is not owned.
        return std::tuple(!Economy::IsCarOwned(car->id()), isForbidden, -Economy::GetOveralCarRating(car->id()), car->carClass);
    });
    return cars;
}

// To own

int CarUtils::GetFirstOwnedCarId()
{
    // First means lowest in sort value, not first bought. An owned car that is unlisted is passed
    // over, and -1 says that none was found.
    for (const PlayerCarMetaVask* car : ListedCars())
        if (Economy::IsCarOwned(car->id()))
            return car->id();
    return -1;
}
