/*
 * Declares the garage's bottom row, which offers what can be done with the car on show, such as
 * buying, selling, painting or upgrading it. A single CarViewState, set through SetView, stands
 * for the car's situation, and the widgets are Refs made from the row itself and a name. Other
 * screens work on the row from outside, as the car tiles do when they lock it during their fades.
 */
#pragma once
// What the player can do with the car that the garage shows.
#include "economy/screens/cars/CarCostWidgets.h"
#include "economy/screens/upgrades/UpgradeBadges.h"
#include "flow/ContextOwner.h"

struct StoreItemMetaVask;

// The row holds one value at a time, so a car offered both for cash and in a special offer needs a
// value of its own instead of two flags.
enum class CarViewState : int { None, DeliveryForCash, DeliveryForCashAndSpecialOffer, CarDrawings, Purchased, SpecialOffer };

class UIBottomGarageRowContext : public BaseContext
{
public:
    void UpdatePanelsAndButtons();
    void SetView(CarViewState state);
    // Works on the whole controls group and keeps no count: the last call wins, however many asked
    // for a lock before.
    void SetInteractable(bool on) { m_controlsPanel->interactable = on; }
    void OnBuyCarConfirm();

    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

    // Spare
    void HidePanels() { SetView(CarViewState::None); }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;

    void UpdatePanels();
    void UpdateButtons();
    void OnCarSold();
    void OnCarDelivered(int carId);
    void CelebrateIfNew(const PlayerCarMetaVask* car);
    Task Celebrate();

    void OnCarTilesButton();
    void OnUpgradesButton();
    void OnCarPaintButton();
    void OnCustomizationButton();
    void OnInventoryButton();
    void OnBuyCarButton();
    void OnMapButton();

    Ref<CanvasGroup> m_controlsPanel{this, "controls"};
    Ref<FirstFocus> m_startsOnCarList{this, "carList"};
    Ref<PriceButton> m_deliveryButton{this, "buy"};
    Ref<SceneObject> m_upgradesButton{this, "upgrades"}, m_paintButton{this, "paint"}, m_customizationButton{this, "customization"};
    Ref<SceneObject> m_mapButton{this, "toMap"}, m_celebration{this, "celebration"};
    Ref<SceneObject> m_hints{this, "hints"}, m_lessonHints{this, "lessonHints"};
    Ref<SceneObject> m_specialOfferCard{this, "specialOffer"}, m_specialOfferCardMini{this, "specialOfferMini"};
    Ref<CarUpgradesNotifier> m_upgradesNotifier{this, "upgradesNotifier"};
    Ref<CarUpgradesProcessPanel> m_upgradesProcess{this, "upgradesProcess"};
    Ref<CarDrawingsPanel> m_carDrawingsPanel{this, "drawings"};
    Ref<SaleOwnedCarButton> m_saleOwnedCarButton{this, "sell"};

    CarViewState m_carViewState = CarViewState::None;
    Task m_celebrating;
    Subscriptions m_subscriptions;
};
