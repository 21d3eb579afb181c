#pragma once
// Cards for the rewards that are no items. Each has the style of its name, as "currencyRewardItemView".
#include "economy/screens/items/InventoryItemCard.h"

// Those that an ItemsViewer shows among its own.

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

// Those that stand alone, on a glow of a new colour each time.

class RewardItem : public Component
{
public:
    void OnEnable() override { PaintGlow(); }

private:
    void PaintGlow();

    Ref<Image> m_glowImage{this, "glow?"};
};

class RewardCurrencyItem : public RewardItem
{
public:
    void Set(int soft, int hard);                      // each is hidden at 0

private:
    Ref<Text> m_softText{this, "softText"}, m_hardText{this, "hardText"};
};

class RewardCarItem : public RewardItem
{
public:
    void SetId(int carId) { m_car->Init(carId); }

private:
    Ref<CarRewardItemView> m_car{this, "car"};
};

class RewardInfoItem : public RewardItem
{
public:
    void SetCaption(std::string_view text) { m_captionText->SetText(text); }
    void SetDescription(std::string_view text) { m_descriptionText->SetText(text); }

private:
    Ref<Text> m_captionText{this, "captionText"}, m_descriptionText{this, "descriptionText"};
};

class RewardUpgradeItem : public RewardItem            // one picture for every upgrade
{
};
