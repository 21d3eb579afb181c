#include "economy/screens/items/RewardItemViews.h"
#include "driving/CarUtils.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "flow/UIUtils.h"
#include <fmt/format.h>

DESCRIBE(CurrencyRewardItemView, STORED_AS("CurrencyRewardItemView"));
TEMPLATE_COMPONENT(CurrencyRewardItemView);
DESCRIBE(CarRewardItemView, STORED_AS("CarRewardItemView"));
TEMPLATE_COMPONENT(CarRewardItemView);
DESCRIBE(SimpleRewardItemView, STORED_AS("SimpleRewardItemView"));
TEMPLATE_COMPONENT(SimpleRewardItemView);
DESCRIBE(RewardCurrencyItem, STORED_AS("RewardCurrencyItem"));
TEMPLATE_COMPONENT(RewardCurrencyItem);
DESCRIBE(RewardCarItem, STORED_AS("RewardCarItem"));
TEMPLATE_COMPONENT(RewardCarItem);
DESCRIBE(RewardInfoItem, STORED_AS("RewardInfoItem"));
TEMPLATE_COMPONENT(RewardInfoItem);
DESCRIBE(RewardUpgradeItem, STORED_AS("RewardUpgradeItem"));
TEMPLATE_COMPONENT(RewardUpgradeItem);

void CurrencyRewardItemView::Init(int soft, int hard)
{
    m_soft->Set(std::make_shared<InventoryItem>(InventoryItemType::Soft, soft));
    m_soft->object().SetActive(soft > 0);
    m_hard->Set(std::make_shared<InventoryItem>(InventoryItemType::Hard, hard));
    m_hard->object().SetActive(hard > 0);
    m_hasMoney = soft > 0 || hard > 0;
}

void CarRewardItemView::Init(int carId)
{
    m_name->SetText(CarUtils::GetCarName(carId));
    if (const SpriteRef picture = ResourcesUtils::GetCarIcon(CarIconType::Preview, carId))
        m_image->sprite = picture;
}

void SimpleRewardItemView::Init(int experience)
{
    m_expValue->SetText(std::to_string(experience));
}

void RewardItem::PaintGlow()
{
    RandomSequence random;
    m_glowImage->SetColor({float(random.NextDouble()), float(random.NextDouble()), float(random.NextDouble()), 1});
}

void RewardCurrencyItem::Set(int soft, int hard)
{
    const auto show = [](Text& text, const char* icon, int amount)
    {
        text.SetText(fmt::format("{} {}", icon, UIUtils::MoneyToString(amount)));
        text.object().SetActive(amount > 0);
    };
    show(*m_softText, UIUtils::SOFT_TAG, soft);
    show(*m_hardText, UIUtils::GOLD_TAG, hard);
}
