#pragma once
#include "economy/screens/items/ItemsViewer.h"
#include "flow/widgets/Badges.h"

// What a race or a chapter brings, as a row of tiles. Style "dropRewardPanel".
class DropRewardPanel : public Component
{
public:
    virtual void Link(const DropReward& drop);         // random items are shown as such
    virtual void Link(int coins, int gold, int experience, const InventoryItems& items);
    void LinkEmpty() { Link(0, 0, 0, {}); }

private:
    Ref<TextBadge> m_coins{this, "rewardCoins"}, m_gold{this, "rewardGold"}, m_experience{this, "rewardExperience"};
    Ref<SceneObject> m_optionalCaption{this, "rewardOptionalCaption?"};        // goes with the experience
    Ref<ItemsViewer> m_itemsViewer{this, "rewardItems"};
};
