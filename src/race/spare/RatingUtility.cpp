/*
 * Rates the player's cars and picks the rivals that fit. A rating of -1 stands for a car he cannot
 * use, so it loses against any real one in the search for the best.
 */
#include "race/RivalSelection.h"
#include "economy/Economy.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarServiceManager.h"

int RatingUtility::GetCarRating(int carId)
{
    // A car still on its way counts as not owned.
    const bool isOwned = CarServiceManager::IsCarOwned(carId) && !CarDelivery::IsCarDelivering(carId);
    return isOwned ? Economy::GetOveralCarRating(carId) : -1;
}

int RatingUtility::GetBestCarRating()
{
    // Stays -1 when no car can be used.
    int best = -1;
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        best = std::max(best, GetCarRating(car.id()));
    return best;
}

std::vector<const RivalCarMetaVask*> RivalCarsSpawnFilter::ChooseAnyRivalsBasedOnRating() const
{
    std::vector<const RivalCarMetaVask*> cars;
    for (const RivalCarMetaVask& car : BaseModel::QueryAll<RivalCarMetaVask>())
        if (FitsRating(car))
            cars.push_back(&car);
    // Pointers to the queried records, not copies; empty when none fits.
    return cars;
}
