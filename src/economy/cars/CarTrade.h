#pragma once
// Buying and selling cars. The greyed button, the dialog that explains and the deal itself all ask the same Check; a deal that is
// refused changes nothing.
#include <optional>

struct PlayerCarMetaVask;

enum class CarPurchaseRefusal { None, UnknownCar, Owned, BeingDelivered, NoPrice, NotEnoughSoft, NotEnoughHard };
enum class CarSaleRefusal { None, SalesDisabled, NotOwned, LastCar, ForDrawings, NoPrice };

struct CarSaleValue
{
    int soft = 0, hard = 0;
};

struct CarTrade
{
    static CarPurchaseRefusal CheckPurchase(int carId);
    static CarPurchaseRefusal Buy(int carId);
    static void BuyAndDeliver(int carId);              // never refused: who cannot pay its price in coins has it for nothing

    static CarSaleRefusal CheckSale(int carId);
    static CarSaleValue GetSaleValue(int carId);       // a share of its price, and in coins of its parts
    static CarSaleRefusal Sell(int carId);

    // Spare: economy/spare/CarTrade.cpp. Without a car the answer is no.
    static bool CanBuyCar(std::optional<int> carId);   // neither owned nor on its way, whatever it costs
    static const PlayerCarMetaVask* GetCarMetaForSaleOwnedCar(std::optional<int> carId);       // null when it can't be sold
};
