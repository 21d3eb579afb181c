#pragma once
// A reward that stands alone, on a glow of a new colour each time. Each has the style of its name, as "rewardCarItem".
#include "economy/screens/items/RewardItemViews.h"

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
