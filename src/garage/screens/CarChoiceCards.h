#pragma once
// A car in a list: the garage's tile, and the card that weighs it against a race. Both stand beside the kit's CarCard.
#include "economy/screens/cars/CarCostWidgets.h"
#include "garage/screens/CarWidgets.h"

class StageMetaWrapper;
struct RaceChainMetaVask;

class CarChoiceCard : public Component
{
public:
    int carId() const;                                 // -1 until it is linked
    void LinkToCar(const PlayerCarMetaVask& car);
    void SetCardSelected(bool isSelected) { m_selectedVisuals->SetActive(isSelected); }

    // Spare: for a layout that makes it a toggle
    Signal<const PlayerCarMetaVask&> CarToggledOnEvent;
    void CheckIfLastSelectedAndForceToggle();
    void OnToggle(bool on);

protected:
    const PlayerCarMetaVask* m_linkedCarMeta = nullptr;

private:
    Ref<CarCostPanel> m_costPanel{this, "cost"};
    Ref<DeliveryPanel> m_deliveryPanel{this, "delivery"};
    Ref<SceneObject> m_selectedVisuals{this, "selection"}, m_upgradeBadge{this, "upgradeBadge"}, m_newBadge{this, "newBadge"};
};

class CarTileCard : public CarChoiceCard
{
public:
    Signal<const PlayerCarMetaVask&> CarClickEvent;

    void OnClick();
};

class RaceCarChoiceCard : public Component
{
public:
    Signal<const PlayerCarMetaVask&> SelectEvent;

    int carId() const;                                 // -1 until it is linked
    void Link(const PlayerCarMetaVask& car, std::shared_ptr<const StageMetaWrapper> race, const RaceChainMetaVask* raceChain);
    void UpdateCard();
    void SetSelection(bool isSelected) { m_selection->SetActive(isSelected); }
    void OnClick();                                    // picks a car that the player has, and offers one that he has not
    void GoToGarage();

    void OnDisable() override;

private:
    void ShowDifficulty(int carRating);
    void OfferForCash();

    Ref<Text> m_rating{this, "ratingAgainstStage"}, m_difficultyName{this, "difficulty"};
    Ref<CarCostPanel> m_costPanel{this, "cost"};
    Ref<SceneObject> m_selection{this, "selection"};

    const PlayerCarMetaVask* m_carMeta = nullptr;
    std::shared_ptr<const StageMetaWrapper> m_stageWrapper;
    const RaceChainMetaVask* m_raceChain = nullptr;
    bool m_carAvailableForSelection = false;
    Subscription m_upgradeInstalled, m_carPurchased;
};
