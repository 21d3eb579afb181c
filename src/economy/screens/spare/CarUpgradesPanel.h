#pragma once
// A list of parts that are ready or under way, on whichever cars.
#include "economy/screens/upgrades/UpgradeWidgets.h"
#include "economy/upgrades/CarUpgrades.h"

class ContextOwner;

class CarUpgradeItem : public Component
{
public:
    CarUpgradeState state = CarUpgradeState::Locked;

    void Link(ContextOwner& owner, const CarServiceUpgradeInfo& step);
    void UpdateState();
    void OnUpgradeTimerChanged();
    void Hide() { object().SetActive(false); }

    void OnSkipClick();
    void OnGoToClick();
    void OnInstallClick();

private:
    Ref<Image> m_carImage{this, "car"};
    Ref<Text> m_carName{this, "carName"}, m_category{this, "category"}, m_part{this, "partName"}, m_timer{this, "timer"};
    Ref<SceneObject> m_processPanel{this, "process"}, m_installButton{this, "install"};
    ContextOwner* m_owner = nullptr;
    CarServiceUpgradeInfo m_step;
};

// Those that are ready come first, each group under its header. Style "carUpgradesPanel".
class CarUpgradesPanel : public Component
{
public:
    void Link(ContextOwner& owner, const std::vector<CarServiceUpgradeInfo>& steps);

    void OnDisable() override { m_subscriptions.clear(); }

private:
    void Sort();
    void UpdateTimers();

    Ref<SceneObject> m_processedHeader{this, "processedHeader"}, m_inProcessHeader{this, "inProcessHeader"};
    Ref<Text> m_vipBonus{this, "vipBonus"};
    std::vector<Ref<CarUpgradeItem>> m_items;
    Subscriptions m_subscriptions;
};
