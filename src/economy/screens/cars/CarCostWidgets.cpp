/*
 * Fills in the widgets that show what a car costs or brings, and passes their clicks on to the
 * dealing code. The cost panel picks among drawings, a price button and an offer card by the car's
 * data. The drawings panel inside it is linked without an owner, so a click there ends in
 * TryGetCar with nothing done. The sale button keeps just the id of the car and asks for its value
 * anew at the click.
 */
#include "economy/screens/cars/CarCostWidgets.h"
#include "data/records/CarRecords.h"
#include "data/texts/LocDB.h"
#include "driving/CarUtils.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarTrade.h"
#include "economy/screens/cars/CarDeals.h"
#include "engine/Template.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "store/Store.h"

DESCRIBE(CarDrawingsPanel, STORED_AS("CarDrawingsPanel"));
TEMPLATE_COMPONENT(CarDrawingsPanel);
HANDLERS(CarDrawingsPanel, HANDLER(OnClick));
DESCRIBE(CarCostPanel, STORED_AS("CarCostPanel"));
TEMPLATE_COMPONENT(CarCostPanel);
DESCRIBE(SaleOwnedCarButton, STORED_AS("SaleOwnedCarButton"));
TEMPLATE_COMPONENT(SaleOwnedCarButton);
HANDLERS(SaleOwnedCarButton, HANDLER(OnClick));

void CarDrawingsPanel::Link(ContextOwner* owner, int carId)
{
    m_owner = owner;
    m_carId = carId;
    const CarDrawingsInfo drawings = CarDrawingsAndPartsUtils::GetDrawingsInfo(carId);
    m_countText->SetText(FormatText("{0} {1}/{2}", LocDB::Get("#ui_collected"), drawings.current, drawings.max));
    // The divisor is at least 1, so a car with no drawings to collect does not divide by zero; 3
    // of 12 fill a quarter of the bar.
    m_progress->Set(float(drawings.current) / float(std::max(drawings.max, 1)));
    m_collectedNotifier->SetActive(drawings.IsCollected());
}

void CarDrawingsPanel::OnClick()
{
    CarDeals::TryGetCar(m_owner, m_carId, true);
}

void CarCostPanel::Link(const PlayerCarMetaVask& car, bool fullAccessToSpecialOffer)
{
    constexpr float offerAbovePrice = 116;             // units
    const bool isForDrawings = CarDrawingsAndPartsUtils::IsForDrawings(car.id());
    const bool hasPrice = !isForDrawings && car.GetHardOrSoftCost() > 0;
    // A car without a price looks for its offer whatever the flag says; a priced one needs full
    // access. At a cost of 500 and false, no offer is looked up and the card stays hidden.
    const bool showsOffer = !isForDrawings && (!hasPrice || fullAccessToSpecialOffer);
    const StoreItemMetaVask* offer = showsOffer ? SpecialOffersManager::FindSpecialStoreItemByCar(car.id()) : nullptr;
    m_costForDrawingsPanel->object().SetActive(isForDrawings);
    m_costForCashPanel->object().SetActive(hasPrice);
    m_costSpecialOfferCard->SetActive(offer);
    if (isForDrawings)
        m_costForDrawingsPanel->Link(nullptr, car.id());
    if (hasPrice)
        m_costForCashPanel->SetPrice(CarDeals::PriceOf(car));
    RectOf(*m_costSpecialOfferCard).SetAnchoredPosition({0, hasPrice ? offerAbovePrice : 0});
    if (offer)
        SpecialOffersManager::ShowCard(*m_costSpecialOfferCard, *offer);
}

// Empty below 1, which the sale question relies on to leave a currency out.
static std::string TextOf(std::string_view tag, int money)
{
    return money < 1 ? "" : fmt::format("{} {}", tag, FormatCash(money));
}

void SaleOwnedCarButton::Set(int carId)
{
    m_carId = carId;
    object().SetActive(CarTrade::CheckSale(carId) == CarSaleRefusal::None);
    const CarSaleValue value = CarTrade::GetSaleValue(carId);
    m_badgeSoft->Set(TextOf(UIUtils::SOFT_TAG, value.soft));
    m_badgeSoft->SetActive(value.soft > 0);
    m_badgeHard->Set(TextOf(UIUtils::GOLD_TAG, value.hard));
    m_badgeHard->SetActive(value.hard > 0);
}

void SaleOwnedCarButton::OnClick()
{
    const CarSaleValue value = CarTrade::GetSaleValue(m_carId);
    const std::string soft = TextOf(UIUtils::SOFT_TAG, value.soft), hard = TextOf(UIUtils::GOLD_TAG, value.hard);
    // The plus stands only between two amounts: with 500 soft and 0 hard the coins stand alone.
    const std::string price = soft + (soft.empty() || hard.empty() ? "" : " + ") + hard;
    const std::string question = FormatText(LocDB::Get("#sale_owned_car_message"), CarUtils::GetCarName(m_carId), price);
    // The answer holds the id and not the button, so the car sold is the one named in the
    // question, even if the button has since been set to another.
    UIModalWindowContext::ShowPreformattedMessage("#sale_owned_car_title", question, "#ui_yes", "#ui_cancel",
                                                  [carId = m_carId] { CarTrade::Sell(carId); });
}
