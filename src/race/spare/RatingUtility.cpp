#include "race/RivalSelection.h"
#include "economy/Economy.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarServiceManager.h"

int RatingUtility::GetCarRating(int carId)
{
    const bool isOwned = CarServiceManager::IsCarOwned(carId) && !CarDelivery::IsCarDelivering(carId);
    return isOwned ? Economy::GetOveralCarRating(carId) : -1;
}

int RatingUtility::GetBestCarRating()
{
    int best = -1;
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        best = std::max(best, GetCarRating(car.id()));
    return best;
}
