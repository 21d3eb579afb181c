#pragma once
// The bar above the map and the garage: level, fuel and money. It holds the one back button for all screens of its stack.
#include "flow/ContextOwner.h"
#include "flow/kit/Kit.h"

// Fuel, coins or gold in the bar. Its plus leads to more of them.
class BarChip : public Component
{
public:
    Text& text() const { return *m_text; }
    CountingText& amount() const { return *m_amount; }
    void SetOffersMore(bool offers);                   // without it, it only shows
    void SetStoreOk(bool isOk);

private:
    Ref<Text> m_text{this, "amount"};
    Ref<CountingText> m_amount{this, "amount"};
    Ref<SceneObject> m_plus{this, "plus"};
    Ref<Image> m_sign{this, "sign"};
};

class UITopGarageRowContext : public BaseContext, public IBackButtonRow
{
public:
    static void TryBringForwardByDepth();

    void SetRestartMode() { SetBackButtonVisible(true); }
    void OnHandleNextClick();                          // to the map

    bool IsBackButtonVisible() const override { return m_backButton->activeInHierarchy(); }
    void SetBackButtonVisible(bool visible) override;
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }

    // Spare
    void ForceUpdatePanel() { UpdatePanel(); }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }

    void UpdatePanel();
    void UpdateExperience();
    void UpdateFuel();
    void UpdateShopButtonColor();
    Task SwitchBackButton(bool visible);

    void OnBackButtonClick();
    void OnHelpExperienceClick();
    void OnFuelButton();
    void OnCashButton();
    void OnGoldButton();
    void OnCashForFreeButton();
    void OnVIPButton();
    void OnSubscriptionClick();
    void OnMechanicsButton();
    void OnInventoryButton();
    void OnSettingsButton();
    void OnGarageButton();
    void OnCheatPanel() {}

    Ref<SceneObject> m_backButton{this, "back"}, m_settingsButton{this, "settings"};
    Ref<SceneObject> m_garageButton{this, "garageButton"}, m_inventoryButton{this, "inventoryButton"};
    Ref<SceneObject> m_cashForFreeButton{this, "cashForFree"}, m_vipButton{this, "vip"}, m_subscriptionButton{this, "subscription"};
    Ref<Text> m_currentLevelLabel{this, "number"}, m_experience{this, "detail"};
    Ref<ProgressBar> m_levelProgressBar{this, "progress"};
    Ref<BarChip> m_fuel{this, "fuel"}, m_coins{this, "coins"}, m_gold{this, "gold"};
    Ref<SceneObject> m_currentFuelIcon{this, "fuelIcon"};

    int m_savedCurFuel = -1;                           // as last shown
    Task m_backButtonSwitch;
    Subscriptions m_subscriptions;
};
