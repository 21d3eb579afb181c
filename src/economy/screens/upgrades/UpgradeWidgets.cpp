/*
 * Fills the small widgets that show an upgrade's picture, level, price and fitting time. Pictures
 * are looked up from the kind's first level and laid over a background coloured by level. The VIP
 * text is a static helper, so the skip panel can use it on its own label too.
 */
#include "economy/screens/upgrades/UpgradeWidgets.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "economy/items/InventoryUtils.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Template.h"
#include "flow/UIUtils.h"
#include "store/Store.h"

DESCRIBE(UpgradeImage, FIELD(backgroundImage));
TEMPLATE_COMPONENT(UpgradeImage);
DESCRIBE(UpgradeButton, STORED_AS("UpgradeButton"));
TEMPLATE_COMPONENT(UpgradeButton);
DESCRIBE(UpgradeLevelBadge, STORED_AS("UpgradeLevelBadge"));
TEMPLATE_COMPONENT(UpgradeLevelBadge);

// Pictures

SpriteRef UpgradeImage::PictureOf(UpgradeName kind)
{
    // Level 1 stands for the whole kind; if it has no record, the result is null.
    const IUpgrade* part = UpgradeService::GetUpgradeByLevel(kind, 1);
    if (!part)
        return nullptr;
    const std::string& icon = part->upgradeMeta()->icon;       // "turbo_1"; all levels share one picture
    // Cuts from the last underscore on: "turbo_1" gives "Art/Upgrades/turbo". A name without an
    // underscore is used whole.
    return ResourcesUtils::LoadSprite("Art/Upgrades/" + icon.substr(0, icon.rfind('_')));
}

void UpgradeImage::Set(UpgradeName kind, int level)
{
    Set(kind);
    // The background counts from 0: level 3 becomes index 2, and SetBackground adds the 1 again
    // for the colour.
    SetBackground(level - 1);
}

void UpgradeImage::SetBackground(int index)
{
    if (!backgroundImage)
        return;
    // Level 0 arrives here as -1 and hides the glow, as does any level above the maximum.
    backgroundImage->SetEnabled(index >= 0 && index < UpgradeService::MAX_UPGRADE_LEVEL);
    backgroundImage->SetColor(InventoryUtils::GetItemLevelColor(index + 1));
}

// Prices

void UpgradeButton::SetTimer(float seconds)
{
    UIUtils::SetTimerText(*m_timer, seconds, true, "<sprite name=\"clock\"> ");
    UpdateVIPBonusText(*m_vipBonus);
}

void UpgradeButton::UpdateVIPBonusText(Text& text)
{
    const VIPLevelsMetaVask* vip = BaseModel::GetById<VIPLevelsMetaVask>(VIPService::currentVIPLevel());
    // A VIP level without a record hides the label, so no old percentage stays on view.
    text.object().SetActive(vip != nullptr);
    if (vip)
        text.SetText(FormatText("-{0}%", vip->upgradeDeliveryBoost));
}

// Levels

void UpgradeLevelBadge::Set(int level)
{
    m_stars->Set(level);
    m_background->SetColor(InventoryUtils::GetItemLevelColor(level));
}
