/*
 * Declares the reward window and the panel that holds its cards. Each Link method of the window
 * prepares badge and texts, then passes the reward to the panel's method of the same name. These
 * all meet in Fill, which hands one list of cards to the ItemsViewer beside the panel. When the
 * window is deactivated, the viewer is cleared through Release.
 */
#pragma once
// The window of a new level, a new rank, a finished chapter or a gift. It only shows; Economy.h has the calls that open it.
#include "economy/screens/items/ItemsViewer.h"
#include "economy/screens/items/RewardItemViews.h"
#include "economy/screens/items/RewardLight.h"
#include "flow/BaseContext.h"

struct ChapterRewardMeta;
struct PlayerCarMetaVask;
class RewardsAnimation;

class RewardPanel : public Component                   // its cards, beside their ItemsViewer
{
public:
    void LinkLevelUpReward(int level, const DropReward& drop, const InventoryItems& items);
    // A rank brings no experience and no cars, so Fill gets 0 and an empty list and leaves those
    // cards out.
    void LinkRankUpReward(const DropReward& drop, const InventoryItems& items) { Fill(drop, 0, {}, items); }
    void LinkChapterReward(const ChapterRewardMeta& reward, const PlayerCarMetaVask* car);
    void LinkGameStoryReward(const GameStoryReward& reward);
    // m_carCards stays as it is, and the next Fill takes its cards again.
    void Release() { Get<ItemsViewer>()->Clear(); }

private:
    void Fill(const DropReward& money, int experience, const std::vector<int>& carIds, const InventoryItems& items);

    Ref<CurrencyRewardItemView> m_currencyRewardCard{this, "currency"};
    Ref<SimpleRewardItemView> m_experienceRewardCard{this, "experience"};
    // Serves only as the pattern to copy and is not itself put among the cards.
    Ref<CarRewardItemView> m_carRewardCard{this, "carTemplate"};
    std::vector<Ref<CarRewardItemView>> m_carCards;
};

class UIRewardContext : public BaseContext
{
public:
    std::function<void()> RewardGainedEvent;           // the player has closed it; called once

    void LinkLevelUpReward(int level, const DropReward& drop, const InventoryItems& items, bool isFuelRestored);
    void LinkRankUpReward(const std::string& rankName, const DropReward& drop, const InventoryItems& items);
    void LinkChapterReward(const ChapterRewardMeta& reward, const PlayerCarMetaVask* car);
    void LinkGameStoryReward(const GameStoryReward& reward, int characterId);
    // Call it after a Link method, which sets the button anew.
    void HideGarageButton() { m_garageButton->SetActive(false); }

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    // Going back is blocked, so that the player leaves through a button that runs
    // RewardGainedEvent.
    bool IsBlockingGoingBack(bool) override { return true; }

private:
    DESCRIBED;
    void Present(SpriteRef badge, const std::string& title, const std::string& subtitle, int garageCarId = -1);
    void OkButton();
    void ToGarageButton();
    void OnSkipAnimations();
    void OnDeactivate() override;
    RewardsAnimation& animation() const;
    ItemsViewer& cards() const { return *m_rewardPanel->Get<ItemsViewer>(); }

    Ref<RewardPanel> m_rewardPanel{this, "rewards"};
    Ref<RewardLight> m_light{this, "light"};
    Ref<Image> m_badge{this, "badge"};
    Ref<Text> m_levelText{this, "level"}, m_rankText{this, "rank"};
    Ref<Text> m_rewardsTitle{this, "rewardsTitle"}, m_badgeSubtitle{this, "subtitle"};
    Ref<SceneObject> m_garageButton{this, "toGarage"}, m_fuelRestoredMessage{this, "fuelRestored"};
    int m_carId = -1;                                  // to which the garage button leads
};
