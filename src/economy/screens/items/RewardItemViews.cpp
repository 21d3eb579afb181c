/*
 * Fills the cards for money, a car and experience from plain numbers, so that they can stand in an
 * ItemsViewer beside its own cards.
 */
#include "economy/screens/items/RewardItemViews.h"
#include "driving/CarUtils.h"
#include "engine/Template.h"
#include "foundation/Numbers.h"

DESCRIBE(CurrencyRewardItemView, STORED_AS("CurrencyRewardItemView"));
TEMPLATE_COMPONENT(CurrencyRewardItemView);
DESCRIBE(CarRewardItemView, STORED_AS("CarRewardItemView"));
TEMPLATE_COMPONENT(CarRewardItemView);
DESCRIBE(SimpleRewardItemView, STORED_AS("SimpleRewardItemView"));
TEMPLATE_COMPONENT(SimpleRewardItemView);

void CurrencyRewardItemView::Init(int soft, int hard)
{
    m_soft->Set(std::make_shared<InventoryItem>(InventoryItemType::Soft, soft));
    m_soft->object().SetActive(soft > 0);
    m_hard->Set(std::make_shared<InventoryItem>(InventoryItemType::Hard, hard));
    m_hard->object().SetActive(hard > 0);
    // ItemsViewer switches cards on and off by IsFiltered, which returns this flag; with no coins
    // and no gold the whole card goes, not only its two halves.
    m_hasMoney = soft > 0 || hard > 0;
}

void CarRewardItemView::Init(int carId)
{
    m_name->SetText(CarUtils::GetCarName(carId));
    // Without a preview the card keeps the picture it already has.
    if (const SpriteRef picture = ResourcesUtils::GetCarIcon(CarIconType::Preview, carId))
        m_image->sprite = picture;
}

void SimpleRewardItemView::Init(int experience)
{
    m_expValue->SetText(FormatExp(experience));
}
