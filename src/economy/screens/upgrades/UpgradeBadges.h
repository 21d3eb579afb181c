#pragma once
// Marks on the garage's buttons and tiles: parts that are ready, under way or within reach, and mechanics who are free.
#include "core/Waits.h"
#include "economy/upgrades/CarUpgrades.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"

enum class GarageNotifierUpdateStateMode : int { AUTO, MANUAL };       // it looks by itself, or only when asked

// A badge that can share its place with others, of which the first that has something to say is shown.
class IGarageNotifier
{
public:
    virtual ~IGarageNotifier() = default;

    virtual void Hide() = 0;
    virtual bool UpdateState() = 0;                    // whether it claims the place
    virtual void SetUpdateStateMode(GarageNotifierUpdateStateMode mode) {}
};

// One that looks for itself every few seconds.
class PollingNotifier : public Component, public IGarageNotifier
{
public:
    void SetUpdateStateMode(GarageNotifierUpdateStateMode mode) override { m_mode = mode; }

    void OnEnable() override;
    void Update() override;

private:
    RareUpdate m_poll{3};
    GarageNotifierUpdateStateMode m_mode = GarageNotifierUpdateStateMode::AUTO;
};

// A tick, a clock or a dot on the corner of a button. Style "upgradesNotifier".
class CarUpgradesNotifier : public PollingNotifier
{
public:
    bool usePriority = false;                          // only the first of ready, under way and within reach is shown

    void SetCarId(int carId);                          // -1: all that the player owns

    void Hide() override;
    bool UpdateState() override;

private:
    Ref<SceneObject> m_processed{this, "processedUpgrades?"}, m_inProcess{this, "inProcessUpgrades?"};
    Ref<SceneObject> m_available{this, "availableUpgrades?"};
    int m_carId = -1;
};

// When the next part comes, and how many are ready. Style "upgradesProcess".
class CarUpgradesProcessPanel : public Component, public IGarageNotifier
{
public:
    bool usePriority = false;                          // parts that are ready hide the clock
    std::string inProcessPrefixTag = "#ui_upgrades_process", processedPrefixTag = "#ui_upgrades_processed";    // may be empty

    void Link(int carId, UpgradeName kind);            // -1: all that the player owns; None: any kind

    void Hide() override;
    bool UpdateState() override;

    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }

private:
    void ShowTimer();

    Ref<SceneObject> m_inProcess{this, "inProcess?"}, m_processed{this, "processed?"};
    Ref<Text> m_timer{this, "timer?"}, m_count{this, "count?"};
    int m_carId = -1;
    UpgradeName m_upgradeType = UpgradeName::None;
    std::optional<CarServiceUpgradeInfo> m_nearest;
    Subscriptions m_subscriptions;
};

// Whether one part can be bought now.
class CarUpgradesAvailablePanel : public Component, public IGarageNotifier
{
public:
    void Link(int carId, UpgradeName kind, int level);

    void Hide() override;
    bool UpdateState() override;

    void OnEnable() override { UpdateState(); }

private:
    Ref<SceneObject> m_available{this, "available?"}, m_notAvailable{this, "notAvailable?"};
    int m_carId = -1, m_upgradeLevel = 0;
    UpgradeName m_upgradeType = UpgradeName::None;
};

// "1/2" mechanics are free. Style "mechanicsChip".
class UIMechanics : public Component
{
public:
    void Set(int free, int max);

    void OnEnable() override;
    void OnDisable() override { m_countChanged.End(); }

private:
    Ref<Text> m_count{this, "mechanicsCount"};
    Ref<SceneObject> m_inProcess{this, "mechanicsAtWork"};
    Subscription m_countChanged;
};
