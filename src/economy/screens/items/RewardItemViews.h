#pragma once
// Cards for the rewards that are no items, which an ItemsViewer shows among its own. Each has the style of its name, as
// "currencyRewardItemView".
#include "economy/screens/items/InventoryItemCard.h"

class BasicItemView : public IViewableItemCard
{
public:
    SceneObject* GetMainView() const override { return &m_image->object(); }

protected:
    Ref<Image> m_image{this, "itemIcon"};
};

class CurrencyRewardItemView : public BasicItemView    // a card of coins and one of gold, each only when there is some
{
public:
    void Init(const DropReward& drop) { Init(drop.actualCoins(), drop.actualGold()); }
    void Init(const GameStoryReward& reward) { Init(reward.soft, reward.hard); }
    bool IsFiltered(InventoryFilterType) const override { return m_hasMoney; }
    SceneObject* GetCaption() const override { return &object(); }

private:
    void Init(int soft, int hard);

    Ref<InventoryItemCard> m_soft{this, "soft"}, m_hard{this, "hard"};
    bool m_hasMoney = false;
};

class CarRewardItemView : public BasicItemView
{
public:
    void Init(int carId);
    SceneObject* GetCaption() const override { return &m_name->object(); }

private:
    Ref<Text> m_name{this, "itemName"};
};

class SimpleRewardItemView : public BasicItemView      // experience
{
public:
    void Init(int experience);

private:
    Ref<Text> m_expValue{this, "itemCount"};
};
