#pragma once
// What stands around the car on the garage's floor. GarageViews.cpp puts them together.
#include "economy/screens/upgrades/CarFigures.h"
#include "flow/ContextOwner.h"
#include "flow/kit/Kit.h"
#include "garage/screens/CarWidgets.h"
#include "garage/screens/PoliceModeToggle.h"

// Shows nothing. It lies on top of the garage's screens and takes the back key.
class UIGarageContext : public BaseContext
{
public:
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    bool TryGoBack() override;
};

// The arrows beside the car; Q, E and the shoulder buttons do the same.
class UISelectCarContext : public BaseContext, public IPageTurner
{
public:
    void SelectNextCar();
    void SelectPrevCar();

    void TurnPage(int step) override { step > 0 ? SelectNextCar() : SelectPrevCar(); }
    bool HasPages() const override { return m_next->activeSelf(); }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    void OnActivate() override;

    Ref<SceneObject> m_previous{this, "previousCar"}, m_next{this, "nextCar"};
    Ref<PoliceModeToggle> m_policeModeToggle{this, "policeMode"};
};

// Unseen until the car on the floor has been measured.
class UICarSpecsPanelContext : public BaseContext
{
public:
    void UpdateCarSpecs();
    void SetTask(const std::string& task);             // what is done to the car becomes the title; empty: its name

private:
    void OnActivate() override;
    void OnDeactivate() override { m_specsChanged.End(); }

    Ref<CarSpecsPanel> m_figures{this, "facts"};
    Ref<Text> m_caption{this, "carClass"}, m_title{this, "carName"};
    std::string m_task;
    Subscription m_specsChanged;
};

// For a car above the player's level.
class UIGarageCarLockPanelContext : public BaseContext
{
public:
    void UpdatePanel();

private:
    void OnActivate() override;
    void OnDeactivate() override;

    Ref<SceneObject> m_lockView{this, "lockView"};
    Ref<Text> m_lockText{this, "lockText"};
    Ref<PriceButton> m_costPanel{this, "lockCost"};
    Subscription m_carChanged, m_levelChanged;
};

// Asks before the current car is bought.
class UIDeliveryPanelContext : public BaseContext
{
public:
    void UpdateElements();
    void OnConfirmButton();

private:
    void OnActivate() override;
    void OnDeactivate() override { m_vipChanged.End(); }

    Ref<CarPreviewButton> m_car{this, "car"};
    Ref<Text> m_modalText{this, "deliveryText"};
    Ref<PriceButton> m_modalBuyCost{this, "confirm"};
    Subscription m_vipChanged;
};
