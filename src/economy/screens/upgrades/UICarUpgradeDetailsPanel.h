#pragma once
#include "economy/screens/upgrades/CarFigures.h"
#include "economy/screens/upgrades/UpgradeModuleCardTemplate.h"
#include "economy/screens/upgrades/UpgradeStatePanel.h"
#include "flow/kit/Kit.h"

// The upgrades of the car on the garage's floor: a card for each kind of part, what the selected one would change, and its price.
// The garage opens it by UpgradeScreens::ShowDetails.
class UICarUpgradeDetailsPanel : public BaseContext
{
public:
    void Link(std::optional<int> carId, GameSpaceType space);
    void UpdateState();                                // anew, from the first card

    bool lockUiBetweenStates() const { return m_statePanel->lockUiBetweenStates(); }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;

    void SetStatePanel();
    void FillUpgradeCards();
    void ShowHeading();
    void OnCardPressed(int index);
    void OnCardSelected(UpgradeModuleCardTemplate& card);
    void SelectAgain();
    void ShowKeyHints();
    void KeepFocusOnCard();
    Task RefreshAfterInstallation();

    Ref<ScreenHeading> m_heading{this, "heading"};
    Ref<ItemList> m_list{this, "cards"};
    Ref<UpgradeInfoPanel> m_infoPanel{this, "figures"};
    Ref<SceneObject> m_offerGlow{this, "offerGlow"};
    Ref<KeyHints> m_keyHints{this, "keyHints"};
    Ref<UpgradeStatePanel> m_mainStatePanel{this, "UpgradeStatePanel"};
    Ref<UpgradeStatePanel> m_statePanel = m_mainStatePanel, m_timedEventStatePanel;
    Ref<UpgradeModuleCardTemplate> m_selectedCard;
    std::vector<Ref<UpgradeModuleCardTemplate>> m_cards;
    int m_carId = -1;
    GameSpaceType m_space = GameSpaceType::Main;
    Subscriptions m_subscriptions, m_cardSubscriptions;
};
