/*
 * Makes prices in coins, gold, fuel or an advert, and shows one in a well on a button, with or
 * without a label. SetPrice, HidePrice and SetLabel all end in Arrange, since the layout depends
 * on amount, icon, label and the well's visibility together, and these must be set before it runs.
 */
#include "flow/kit/PriceButton.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/ui/controls/Selectable.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"

DESCRIBE(PriceButton, STORED_AS("PriceButton"));
TEMPLATE_COMPONENT(PriceButton);

ShownPrice ShownPrice::Coins(int amount, bool affordable)
{
    return {FindTextSprite("soft"), FormatCash(amount), affordable};
}

ShownPrice ShownPrice::Gold(int amount, bool affordable)
{
    return {FindTextSprite("gold"), FormatCash(amount), affordable};
}

ShownPrice ShownPrice::Fuel(int amount, bool affordable)
{
    // The last false is isMoney, so SetPrice doesn't mark the control as costly.
    return {FindTextSprite("fuel"), FormatCash(amount), affordable, false};
}

ShownPrice ShownPrice::Advert()
{
    return {FindTextSprite("advert"), LocDB::Get("#kit_advert"), true, false};
}

void PriceButton::SetPrice(const ShownPrice& price)
{
    if (Selectable* control = object().GetInParents<Selectable>())
    {
        control->isCostly = price.isMoney;
        // Compared before the icon is replaced below. A first icon, or a new amount with the same
        // icon, doesn't count as a change.
        if (m_icon->sprite && m_icon->sprite != price.icon)
            control->BeNew();                          // a press that was to cost coins, or a video, must not take gold
    }
    m_well->object().SetActive(true);
    m_icon->object().SetActive(price.icon != nullptr);
    m_icon->sprite = price.icon;
    m_amount->SetText(price.text);
    UIUtils::SetMoneyColor(*m_amount, price.affordable);
    Arrange();
}

void PriceButton::HidePrice()
{
    m_well->object().SetActive(false);
    Arrange();
}

void PriceButton::SetLabel(std::string_view text)
{
    m_label->SetText(text);
    Arrange();
}

void PriceButton::Arrange()
{
    constexpr float rim = 10, padding = 20, iconRoom = 48;         // units
    // An amount 61.3 wide gives 62 + 48 + 40 = 150 with an icon, and 102 without.
    const float width = std::ceil(m_amount->PreferredSize().x) + (m_icon->sprite ? iconRoom : 0) + 2 * padding;
    const bool hasWord = !m_label->text().empty();
    // Anchor and pivot share this value: beside a word the well sits at the right edge, a rim away
    // from it; alone it is centred.
    const float side = hasWord ? 1 : 0.5f;
    RectTransform& well = RectOf(*m_well);
    well.SetAnchors({side, 0}, {side, 1});
    well.SetPivot({side, 0.5f});
    well.SetSizeDelta({width, -2 * rim});
    well.SetAnchoredPosition({hasWord ? -rim : 0, 0});
    // Red on amber could not be read, so a main button keeps its well.
    m_well->SetEnabled(hasWord || m_label->color() != Color());
    // The label ends a rim before the well: with a width of 150 the well begins 160 from the right
    // edge and the label stops at 170. Without a well it has 16 on both sides.
    RectOf(*m_label).SetOffsets({16, 0}, {m_well->object().activeSelf() ? -width - 2 * rim : -16, 0});
}
