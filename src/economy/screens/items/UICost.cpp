/*
 * Turns a price into an icon and a text. The Set and SetReal methods choose the form by cost type,
 * and what they write goes through Show, which alone touches the text and the sprite. Colours are
 * apart from this and change only through UseAvailabilityColors.
 */
#include "economy/screens/items/UICost.h"
#include "data/records/EconomyRecords.h"
#include "engine/Template.h"
#include "flow/UIUtils.h"
#include "store/Store.h"

DESCRIBE(UICost, STORED_AS("UICost"));
TEMPLATE_COMPONENT(UICost);

void UICost::SetReal(const std::string& storeItemId)
{
    Show({nullptr, PurchaseService::GetLocalizedPriceString(storeItemId)});
}

void UICost::Set(CostType costType, int value)
{
    if (costType == CostType::Gold)
        SetHard(value);
    else if (costType == CostType::Soft)
        SetSoft(value);
}

void UICost::Set(CostType costType, int value, const std::string& storeItemId)
{
    if (costType == CostType::RealMoney)
        SetReal(storeItemId);
    else
        Set(costType, value);
}

void UICost::UseAvailabilityColors(bool isEnough)
{
    UIUtils::SetMoneyColor(*m_costText, isEnough);
    UIUtils::SetMoneyIconColor(*m_moneyIcon, isEnough);
}

void UICost::Show(const ShownPrice& price)
{
    m_costText->SetText(price.text);
    m_moneyIcon->sprite = price.icon;
    // A price without an icon switches the image off; the next one with an icon switches it on
    // again.
    m_moneyIcon->object().SetActive(price.icon != nullptr);
}
