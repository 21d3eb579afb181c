/*
 * Shows where a car part can be found and, for a given car, how many are held and needed.
 * ShowCarPart builds the description of the part, pushes the screen and links the two. UpdateCount
 * sets the badge and the offer to buy the rest; a purchase refreshes the screen and then tells the
 * caller.
 */
#include "campaign/screens/spare/CarPartsNavigatorContext.h"
#include "campaign/Campaign.h"
#include "core/Service.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/cars/CarDeals.h"
#include "flow/ScreenSample.h"
#include "garage/screens/GarageSamples.h"

HANDLERS(CarPartsNavigatorContext, HANDLER(OnBuyPartsClick));

void ItemNavigation::ShowCarPart(ContextOwner& screens, UpgradeName kind, int level, int carId, std::function<void()> onUpdate)
{
    const CarPartsNavigationInfo info = CarPartsNavigationInfo::FindCarPart(kind, level, carId);
    screens.Push<CarPartsNavigatorContext>().LinkWithBuyParts(info, std::move(onUpdate));
}

CarPartsNavigationInfo CarPartsNavigationInfo::FindCarPart(UpgradeName upgradeType, int level, int carId)
{
    const std::string id = InventoryUtils::GetCarPartStrinId(upgradeType, level);
    // Two ids are looked for: that of the part itself, and one that depends on the level alone,
    // whatever the kind.
    return {{std::make_shared<InventoryItemCarPart>(id, Service<Inventory>().GetCount(id)), {id, InventoryUtils::GetCarPartIdAsRandom(level)}},
            carId, upgradeType, level};
}

void CarPartsNavigatorContext::LinkWithBuyParts(CarPartsNavigationInfo info, std::function<void()> onUpdate)
{
    // Copied before info is moved into Link, because the car, kind and level are needed later for
    // counts, prices and the purchase.
    m_carParts = info;
    m_onUpdateAction = std::move(onUpdate);
    Link(std::move(info));
}

void CarPartsNavigatorContext::OnDeactivate()
{
    UINavigatorContext::OnDeactivate();
    // Runs at each deactivation, even if nothing was bought, so the action must bear being called
    // repeatedly. It may also be empty.
    if (m_onUpdateAction)
        m_onUpdateAction();
}

void CarPartsNavigatorContext::UpdateCount()
{
    using Parts = CarDrawingsAndPartsUtils;
    const int carId = m_carParts.carId, level = m_carParts.upgradeLevel;
    const UpgradeName type = m_carParts.upgradeType;
    // Without a car nothing is needed, and the 0 hides both the badge and the button. With 6 parts
    // held and 10 needed the badge reads "6/10".
    const int needed = carId > 0 ? Parts::GetCarPartsRequiredCount(carId, type, level) : 0;
    m_countBadge->Set(fmt::format("{}/{}", m_navigationInfo.inventoryItem->count, needed));
    m_countBadge->SetActive(needed > 0);

    const bool mayBuyRest = needed > 0 && Parts::GetCarPartsProgressType(carId, type, level) == CarPartsProgressType::MoreThanHalf;
    m_buyPartsButton->object().SetActive(mayBuyRest);
    // The price is worked out only while the offer stands. Too little gold does not hide the
    // button; it is only passed on with the price.
    if (const int price = mayBuyRest ? Parts::GetBuyMissingCarPartsPrice(carId, type, level) : 0; mayBuyRest)
        m_buyPartsButton->SetPrice(ShownPrice::Gold(price, MoneyManager::main().IsEnoughHard(price)));
}

void CarPartsNavigatorContext::OnBuyPartsClick()
{
    CarDeals::TryBuyMissingCarParts(*owner, m_carParts.carId, m_carParts.upgradeType, m_carParts.upgradeLevel, [this]
    {
        // This screen is refreshed before the caller is told.
        UpdateState();
        if (m_onUpdateAction)
            m_onUpdateAction();
    });
}

SCREEN_SAMPLE(CarPartsNavigatorContext, Nowhere)
{
    ItemNavigation::ShowCarPart(sample.Screens(), UpgradeName::Turbo, 2, SampleCars::OWNED, {});
}
