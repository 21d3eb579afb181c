#pragma once
// A part that is being fitted: how long it still takes, and the ways not to wait.
#include "core/Waits.h"
#include "economy/screens/upgrades/UpgradeWidgets.h"
#include "economy/upgrades/SkipInfoProvider.h"
#include "flow/BaseContext.h"
#include "flow/kit/Meters.h"

class UpgradeSkipPanel : public Component
{
public:
    void Link(ContextOwner& owner, int carId, UpgradeName kind, int level);
    void TickUpdate(float seconds);                    // since the last time; 0 shows the price at once
    void UpdateState();

    void OnSkipWithGoldButton();
    void OnSkipWithADButton();
    void ShowShop();

    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }

private:
    Ref<Text> m_timer{this, "timeLeft"}, m_vipBonus{this, "vipBonus"};
    Ref<ProgressBar> m_progress{this, "done"};
    Ref<PriceButton> m_withGold{this, "skipWithGold"}, m_withAd{this, "skipWithAd"};
    ContextOwner* m_owner = nullptr;
    std::optional<UpgradeSkipInfoProvider> m_provider;
    float m_wholeWait = 0;                             // seconds
    int m_cost = 0;                                    // gold. It only falls while he looks at it, whatever a server's prices do
    RareUpdate m_priceUpdate{0};
    Subscriptions m_subscriptions;
};

// The same as a dialog. It closes as soon as that part is installed.
//
//     screens.Push<UIUpgradeSkipModal>().Link(carId, kind, level);
class UIUpgradeSkipModal : public BaseContext
{
public:
    void Link(int carId, UpgradeName kind, int level);
    void Link(int carId, UpgradeName kind, int level, SceneObject& parent, bool resizeByParent);   // true: nothing is dimmed

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    bool shouldPauseMainRender() const override { return true; }

private:
    void OnDeactivate() override { m_installed.End(); }

    Ref<UpgradeSkipPanel> m_panel{this, "skipPanel"};
    Ref<SceneObject> m_background{this, "background"};
    Ref<Text> m_title{this, "title"};
    Ref<UpgradeImage> m_picture{this, "picture"};
    Subscription m_installed;
};
