/*
 * Shows how many parts an upgrade has and what the player can do about the missing ones. The panel
 * picks a visual state from the progress. A click on the purchase goes to CarDeals, which checks
 * the deal, asks for gold in a dialog and buys after the player agrees. The panel's own refresh
 * travels along as a callback and runs once the parts are bought.
 */
#include "economy/screens/spare/CarParts.h"
#include "campaign/Campaign.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/items/Inventory.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/NotEnoughMoney.h"
#include "economy/screens/cars/CarDeals.h"
#include "economy/screens/items/UIModalBuyForCashContext.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/UIModalWindowContext.h"
#include "store/Store.h"
#include "store/StoreEvents.h"

DESCRIBE(UpgradeCarPartsButton, STORED_AS("UpgradeCarPartsButton"));
TEMPLATE_COMPONENT(UpgradeCarPartsButton);
DESCRIBE(CarPartsStatePanel, BASE(Component));
TEMPLATE_COMPONENT(CarPartsStatePanel);
HANDLERS(CarPartsStatePanel, HANDLER(OnBuyPartsClick), HANDLER(OnNavigationClick));

void UpgradeCarPartsButton::Set(int count, int maxCount, UpgradeName kind, int level, bool showGoldIcon)
{
    SetVisible(maxCount > 0);
    // With no parts asked for, the body is hidden and the texts and icons keep their old content,
    // which nobody sees.
    if (maxCount < 1)
        return;
    m_count->SetText(FormatText(LocDB::Get("#ui_car_parts_count"), count, maxCount));
    m_goldIcon->SetActive(showGoldIcon);
    if (m_icon)
        m_icon->Set(kind, level);
}

void CarPartsStatePanel::UpdateStateBuy()
{
    const int required = CarDrawingsAndPartsUtils::GetCarPartsRequiredCount(carId, upgradeType, upgradeLevel);
    const auto held = Service<Inventory>().GetCarPart(upgradeType, upgradeLevel);
    const CarPartsProgressType progress = CarDrawingsAndPartsUtils::GetCarPartsProgressType(held.get(), required);
    const bool canBuyTheRest = progress == CarPartsProgressType::MoreThanHalf;
    // A part that the inventory has no entry for gives a null item and is counted as 0. The badge
    // is filled before the states part ways, so it is right in the base panel's state too.
    m_parts->Set(held ? held->count : 0, required, upgradeType, upgradeLevel, canBuyTheRest);
    // Progress outside the two unfinished stages leaves parts out of the question, and the base
    // panel draws its usual buy state.
    if (!canBuyTheRest && progress != CarPartsProgressType::LessThanHalf)
        return UpgradeStatePanel::UpdateStateBuy();
    SetVisualState(canBuyTheRest ? m_stateBuyParts.get() : m_stateNoParts.get());
    if (!canBuyTheRest)
        return;
    const int price = CarDrawingsAndPartsUtils::GetBuyMissingCarPartsPrice(carId, upgradeType, upgradeLevel);
    // The flag tells whether the gold covers the price: at a price of 30, 30 gold is enough and 29
    // is not. The price is shown either way.
    m_buyParts->SetPrice(ShownPrice::Gold(price, price <= MoneyManager::current().totalHard()));
    GlobalEventSystem<ShowingSomeCostEvent>::Raise({price, StoreItemType::Hard, true, SellerShowingType::Right});
}

std::function<void()> CarPartsStatePanel::Refresh()
{
    // The closure holds a Ref and tests it when called. A captured this could not be tested and
    // would dangle after the panel is destroyed.
    return [panel = Ref<CarPartsStatePanel>(*this)]
    {
        if (panel)
            panel->UpdateState();
    };
}

void CarPartsStatePanel::OnBuyPartsClick()
{
    if (TrySelect())
        return;
    if (!CarDeals::TryBuyMissingCarParts(*m_owner, carId, upgradeType, upgradeLevel, Refresh()))
        UIModalWindowContext::Show("#ui_car_parts_farm_title", "#ui_car_parts_farm_message", "#ui_ok", m_owner);
}

void CarPartsStatePanel::OnNavigationClick()
{
    if (TrySelect())
        return;
    ItemNavigation::ShowCarPart(*m_owner, upgradeType, upgradeLevel, carId, Refresh());
    GlobalEventSystem<HidingSomeCostEvent>::Raise({});
}

UIModalBuyForCashContext& UIModalBuyForCashContext::ShowHardWithMessage(int costValue, ContextOwner& screens, std::string_view title,
                                                                        const std::string& messageText, std::string_view ok,
                                                                        std::string_view cancel, Action onOk, Action onCancel, bool)
{
    return Ask(CostType::Gold, costValue, screens, title, messageText, ok, cancel, onOk, onCancel);
}

bool CarDeals::TryBuyMissingCarParts(ContextOwner& owner, int carId, UpgradeName kind, int level, std::function<void()> onBought)
{
    using Parts = CarDrawingsAndPartsUtils;
    const MissingPartsRefusal refusal = Parts::CheckMissingCarParts(carId, kind, level);
    if (refusal == MissingPartsRefusal::NoPrice)
        UIModalWindowContext::Show("#ui_wrong_price_title", "#ui_wrong_price_message", "#ui_ok", &owner);
    // A lack of gold is let through here, so the player still sees the price. The shop is offered
    // after the dialog is accepted.
    if (refusal != MissingPartsRefusal::None && refusal != MissingPartsRefusal::NotEnoughHard)
        return false;
    // Captured by value, because the dialog answers after this call has returned and its
    // parameters are gone.
    const auto buy = [=]
    {
        // The result of the purchase itself decides, not the check made above: the gold may have
        // changed while the dialog was open.
        const MissingPartsRefusal result = Parts::BuyMissingCarParts(carId, kind, level);
        if (result == MissingPartsRefusal::NotEnoughHard)
            OfferTheShop(StoreItemType::Hard, ShopEnteredReasonType::UpgradeBuying);
        if (result == MissingPartsRefusal::None && onBought)
            onBought();
    };
    const int missing = Parts::GetCarPartsRequiredCount(carId, kind, level) - Service<Inventory>().GetCarPart(kind, level)->count;
    const std::string message = FormatText(LocDB::Get("#ui_car_parts_missing_message"), missing);
    UIModalBuyForCashContext::ShowHardWithMessage(Parts::GetBuyMissingCarPartsPrice(carId, kind, level), owner,
                                                  "#ui_car_parts_missing_title", message, "#ui_ok", "#ui_cancel", buy);
    // True means that the dialog was opened, not that the parts were bought. The purchase is
    // reported through onBought.
    return true;
}
