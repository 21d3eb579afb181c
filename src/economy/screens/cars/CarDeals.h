#pragma once
// Getting a car, with the dialogs on the way. The rules are those of CarTrade and CarDrawingsAndPartsUtils.
#include "flow/kit/PriceButton.h"

class ContextOwner;
struct PlayerCarMetaVask;
enum class UpgradeName : int;

struct CarDeals
{
    static ShownPrice PriceOf(const PlayerCarMetaVask& car);           // in its currency, and whether the player has that much

    // Whether it is his now. Who cannot pay is led to the shop.
    static bool BuyCarConfirm(int carId);

    // Whether the drawings are complete: in the garage the car is built at once, elsewhere the player is asked first.
    static bool TryGetCar(ContextOwner* owner, int carId, bool showNavigator);
    static void GetCar(ContextOwner& owner, int carId);
    static void ShowNavigationToDrawings(ContextOwner& owner, int carId);

    // Spare: screens/spare/CarParts.cpp. Whether the rest of the items that an upgrade asks for was offered for gold: he must hold half.
    static bool TryBuyMissingCarParts(ContextOwner& owner, int carId, UpgradeName kind, int level, std::function<void()> onBought);
};
