/*
 * Takes the player from a wish for a car to the car itself, or to whatever he lacks. Each step
 * asks the trading or drawings code first and chooses a dialog by the refusal that comes back. The
 * drawings way runs from TryGetCar to GetCar, directly or through a question, and a screen is
 * pushed once the car has been granted.
 */
#include "economy/screens/cars/CarDeals.h"
#include "campaign/Campaign.h"
#include "core/Service.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarTrade.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/NotEnoughMoney.h"
#include "flow/UIModalWindowContext.h"
#include "garage/Garage.h"
#include "garage/screens/UICarGettingContext.h"

ShownPrice CarDeals::PriceOf(const PlayerCarMetaVask& car)
{
    // Having exactly the price is enough.
    const int price = car.GetHardOrSoftCost();
    const IGameMoney& wallet = MoneyManager::main();
    return car.IsHardCashOnly() ? ShownPrice::Gold(price, wallet.totalHard() >= price)
                                : ShownPrice::Coins(price, wallet.totalSoft() >= price);
}

bool CarDeals::BuyCarConfirm(int carId)
{
    const CarPurchaseRefusal refusal = CarTrade::Buy(carId);
    if (refusal == CarPurchaseRefusal::NotEnoughSoft)
        OfferTheShop(StoreItemType::Soft, ShopEnteredReasonType::CarBuying);
    if (refusal == CarPurchaseRefusal::NotEnoughHard)
        OfferTheShop(StoreItemType::Hard, ShopEnteredReasonType::CarBuying);
    return refusal == CarPurchaseRefusal::None;
}

bool CarDeals::TryGetCar(ContextOwner* owner, int carId, bool showNavigator)
{
    if (!owner)
        return false;
    const CarForDrawingsRefusal refusal = CarDrawingsAndPartsUtils::CheckCarForDrawings(carId);
    if (refusal == CarForDrawingsRefusal::NotCollected && showNavigator)
        ShowNavigationToDrawings(*owner, carId);
    // From here the drawings suffice. True then means that the car was asked for or the question
    // was put, not that the player has it already.
    if (refusal != CarForDrawingsRefusal::None)
        return false;
    if (Garage::IsOpen())
        GetCar(*owner, carId);
    else
        UIModalWindowContext::Show("#ui_car_drawing_answer_get_car_caption", "#ui_car_drawing_answer_get_car_description", "#ui_yes",
                                   "#ui_cancel", [owner, carId] { GetCar(*owner, carId); }, {}, owner)->SuggestOk();
    return true;
}

void CarDeals::GetCar(ContextOwner& owner, int carId)
{
    // The refusal is tested again because this may run from the answer to a dialog, later than the
    // check in TryGetCar.
    if (CarDrawingsAndPartsUtils::GetCarForDrawings(carId) != CarForDrawingsRefusal::None)
        return;
    owner.Push<UICarGettingContext>().Link(carId);
}

void CarDeals::ShowNavigationToDrawings(ContextOwner& owner, int carId)
{
    const auto navigate = [&owner, carId] { ItemNavigation::ShowDrawing(owner, carId); };
    // With an item for the drawing the player is led there at once; without one he is asked first,
    // and a yes runs the same step.
    if (CarDrawingsAndPartsUtils::GetDrawingItem(carId))
        navigate();
    else
        UIModalWindowContext::Show("#ui_car_drawing_not_collected_caption", "#ui_car_drawing_not_collected_description", "#ui_yes",
                                   "#ui_cancel", navigate, {}, &owner)->SuggestOk();
}
