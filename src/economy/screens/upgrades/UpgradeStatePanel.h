#pragma once
#include "core/GameSpace.h"
#include "economy/screens/upgrades/UpgradeSkipPanel.h"
#include "economy/upgrades/CarUpgrades.h"

class IGameMoney;
class UpgradeModuleCardTemplate;

// One level of one kind on one car, and what the player can do about it. It shows one of eight visuals, and follows the part
// until it is installed. A timed event derives its own panel, which pays with the event's wallet.
class UpgradeStatePanel : public Component
{
public:
    int carId = -1, upgradeLevel = 1;
    UpgradeName upgradeType{};
    CarUpgradeState upgradeState = CarUpgradeState::Locked;

    // announceCosts: the shop hears of a price that the player cannot pay, and may make an offer.
    void Link(ContextOwner& owner, UpgradeModuleCardTemplate* card, bool announceCosts);       // null hides the panel
    void Link(ContextOwner& owner, int car, UpgradeName kind, int level, bool announceCosts);
    void Set(int car, UpgradeName kind, int level);
    void UpdateState();
    void Hide() { object().SetActive(false); }

    CarUpgradeState GetCurrentUpgradeState() const;
    bool IsUpgradeState(CarUpgradeState state) const { return GetCurrentUpgradeState() == state; }

    virtual GameSpaceType space() const { return GameSpace::current; }
    virtual bool lockUiBetweenStates() const { return true; }          // while the screen celebrates an installed part
    virtual IGameMoney* moneyManager() const;

    void Confirm();                                    // Enter on its card: the main button, but gold only after a question
    virtual void OnBuyClick();
    virtual void OnBuyNoMoneyClick();
    virtual void OnInstallClick();

    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }

protected:
    virtual void SetVisualState(SceneObject* visual);
    virtual void UpdateStateBuy();
    virtual void UpdateStateProcess();
    virtual bool TrySelect();                          // true: the press has only selected the card
    virtual void SetUpgradeInProcess();

    ContextOwner* m_owner = nullptr;
    const UpgradeMetaVask* m_upgrade = nullptr;
    int m_cost = 0;                                    // coins
    Ref<UpgradeButton> m_stateBuy{this, "stateBuy"}, m_stateNoMoney{this, "stateNoMoney"};

private:
    void ExplainMissingCoins();
    void Animate();

    Ref<SceneObject> m_states{this, "states"}, m_stateLocked{this, "stateLocked"}, m_stateProcessed{this, "stateProcessed"};
    Ref<SceneObject> m_stateInstalled{this, "stateInstalled"}, m_shine{this, "shine"};
    Ref<UpgradeSkipPanel> m_stateInProcess{this, "stateInProcess"};
    Ref<UpgradeImage> m_picture{this, "picture"};
    Ref<Text> m_name{this, "name"}, m_description{this, "description"};
    Ref<UpgradeModuleCardTemplate> m_selectedCard;
    bool m_sendShowingSomeCostEvent = false;
    Subscriptions m_subscriptions;
};
