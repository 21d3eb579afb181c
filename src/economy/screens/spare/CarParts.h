#pragma once
// Upgrades once asked for items of the inventory besides coins. None does today (CarDrawingsAndPartsUtils::GetCarPartsRequiredCount).
#include "economy/screens/upgrades/UpgradeStatePanel.h"

// How many of the items that a part asks for are held. Its child "parts" is hidden when it asks for none.
class UpgradeCarPartsButton : public Component
{
public:
    void Set(int count, int maxCount, UpgradeName kind, int level, bool showGoldIcon);
    void SetVisible(bool visible) { m_body->SetActive(visible); }

private:
    Ref<SceneObject> m_body{this, "parts"}, m_goldIcon{this, "goldIcon?"};
    Ref<Text> m_count{this, "partsCount"};
    Ref<UpgradeImage> m_icon{this, "partsIcon?"};
};

// The panel of an upgrade that asks for them. Who holds half may buy the rest.
class CarPartsStatePanel : public UpgradeStatePanel
{
public:
    void OnBuyPartsClick();
    void OnNavigationClick();

private:
    void UpdateStateBuy() override;
    std::function<void()> Refresh();                   // to be called later, when the panel may be gone

    Ref<SceneObject> m_stateNoParts{this, "stateNoParts"}, m_stateBuyParts{this, "stateBuyParts"};
    Ref<UpgradeCarPartsButton> m_parts{this, "partsBadge"};
    Ref<PriceButton> m_buyParts{this, "buyParts"};
};
