// What the player's garage says about a car.
#include "data/records/CarRecords.h"
#include "economy/Economy.h"

bool PlayerCarMetaVask::IsPurchased() const
{
    return CarServiceManager::IsCarPurchased(id());
}
