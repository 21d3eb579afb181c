#pragma once
#include "economy/screens/upgrades/UpgradeWidgets.h"
#include "engine/ui/controls/Focus.h"

// One kind of part on the upgrade screen: its next level, its stars, and the clock while it is fitted.
// The car on the floor tries on the part of the card that is selected.
class UpgradeModuleCardTemplate : public Component, public IFocusable
{
public:
    Signal<UpgradeModuleCardTemplate&> SelectedEvent;

    int carId = -1, upgradeLevel = 1;
    UpgradeName upgradeType{};

    void UpdateState(int car, UpgradeName kind);       // shows the step at which that kind stands

    bool isSelected() const { return m_mark->activeSelf(); }
    void SelectToggle();                               // selects it, tries its part on and tells
    void Deselect() { m_mark->SetActive(false); }
    void AnimateNextStar() { m_stars->AnimateNext(); }

    void OnFocus(bool focused) override;
    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }

private:
    void ShowProgress();

    Ref<UpgradeImage> m_picture{this, "picture"};
    Ref<Text> m_name{this, "name"}, m_progressText{this, "chipText"};
    Ref<StarsBar> m_stars{this, "stars"};
    Ref<SceneObject> m_mark{this, "mark"}, m_progress{this, "progress"};
    Subscriptions m_subscriptions;
};
