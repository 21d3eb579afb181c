/*
 * Looks up a store item by its id and shows its soft and gold bonuses in a modal, with a logo and
 * a backdrop. An id that matches no row opens nothing.
 */
#include "economy/screens/items/UIRewardingForActionModalPanel.h"
#include "flow/ScreenSample.h"

void UIRewardingForActionModalPanel::Show(ContextOwner& screens, std::string_view storeItemId, SpriteRef logo, SpriteRef background)
{
    if (const auto* item = BaseModel::Get<StoreItemMetaVask>([&](const StoreItemMetaVask& row) { return row.storeItemId == storeItemId; }))
        screens.Push<UIRewardingForActionModalPanel>().Set(*item, std::move(logo), std::move(background));
}

void UIRewardingForActionModalPanel::Set(const StoreItemMetaVask& item, SpriteRef logo, SpriteRef background)
{
    m_softTextBadge->Set(std::to_string(item.moneyBonus));
    m_softTextBadge->SetActive(item.moneyBonus > 0);
    m_hardTextBadge->Set(std::to_string(item.goldBonus));
    m_hardTextBadge->SetActive(item.goldBonus > 0);
    // The test comes before the move on the next line. Turned round, it would read a reference
    // already moved from and could switch off an image that has its picture.
    m_logoImage->SetEnabled(logo != nullptr);
    m_logoImage->sprite = std::move(logo);
    m_backgroundImage->SetEnabled(background != nullptr);
    m_backgroundImage->sprite = std::move(background);
}

SCREEN_SAMPLE(UIRewardingForActionModalPanel, Gold)
{
    UIRewardingForActionModalPanel::Show(sample.Screens(), "racing.hard_1", LoadResource<Sprite>("Art/Items/cup"),
                                         LoadResource<Sprite>("Art/Backdrops/texas"));
}
