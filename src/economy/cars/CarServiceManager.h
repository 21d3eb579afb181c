#pragma once
// The cars that the game knows, and which of them the player owns. Buying and selling are in CarTrade.h.
#include "data/records/CarRecords.h"
#include "engine/Object.h"

class CarServiceManager : public Component
{
public:
    using Cars = std::vector<const PlayerCarMetaVask*>;

    // All lists are in the order of the cars' `sort`.
    static Cars allCars();
    static Cars allVisibleCars();
    static std::vector<int> allVisibleCarsIds();
    static bool IsValidVisibleCarId(int carId);
    static std::vector<int> GetAvailableCarIds(int level, bool excludePurchasedCars);  // that exactly this player level brings

    // What the garage offers: a lesson or a race chain may narrow it. An empty list ends that.
    static std::vector<int> currentVisibleCarsIds();
    static void SetOverrideGarageCarList(std::vector<int> carIds);

    static bool IsCarOwned(int carId);
    static Cars GetAllOwnedCarsMeta();
    static std::vector<int> GetOwnedCarIds();
    static int GetBestOwnedCarId();                    // by rating; -1: he has none
    static bool IsBestCar(int carId);                  // its rating is higher than that of each other one that the player owns

    // False when it was so already. A new car that is better than all others becomes the race car.
    static bool TrySetCarPurchased(int carId, bool isPurchased);
    static void Synchronize();                         // asks for an upload of the profile

private:
    std::vector<int> m_overrideVisibleCarsIds;
};
