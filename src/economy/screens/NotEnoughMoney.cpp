/*
 * Opens the shop for the currency that is short, or else shows a message with a single button;
 * whatever is not Hard gets the coins text.
 */
#include "economy/screens/NotEnoughMoney.h"
#include "data/records/EconomyRecords.h"
#include "flow/UIModalWindowContext.h"

void OfferTheShop(StoreItemType missing, ShopEnteredReasonType reason)
{
    if (UIShopContext::IsAvailable())
        UIShopContext::Show(missing, reason);
    else if (missing == StoreItemType::Hard)
        UIModalWindowContext::Show("#no_gold_title", "#no_gold_advice", "#ui_ok");
    else
        UIModalWindowContext::Show("#no_coins_title", "#no_coins_advice", "#ui_ok");
}
