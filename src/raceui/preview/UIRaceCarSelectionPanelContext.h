#pragma once
// The cars that a race allows, each weighed against it. A press on one makes it the race car and closes the list.
#include "flow/ContextOwner.h"
#include "flow/kit/Frames.h"
#include "garage/screens/UICarsViewer.h"
#include "raceui/preview/RacePreviewPanel.h"

class UIRaceCarSelectionPanelContext : public BaseContext
{
public:
    using SelectAction = std::function<void(const PlayerCarMetaVask*)>;

    // With a car of its own, as in the league, the list starts on that one and leaves the player's race car alone.
    void Link(std::shared_ptr<StageMetaWrapper> race, std::vector<const PlayerCarMetaVask*> cars, int campaignId, int ownCarId = -1);
    void OverrideSelectCarAction(SelectAction action) { m_overrideOnSelectCarAction = std::move(action); }     // after Link

    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;

    void UpdateCars();
    void UpdateTexts();
    void OnSelectCar(const PlayerCarMetaVask& car);
    void OnGarageButton();

    Ref<ScreenHeading> m_heading{this, "heading"};
    Ref<RacePreviewPanel> m_racePreviewPanel{this, "chapterBoss"};
    Ref<Text> m_descriptionText{this, "description"}, m_stageRating{this, "stageRating"};
    Ref<UICarsViewer> m_carsViewer{this, "viewer"};
    Ref<SceneObject> m_garageButton{this, "garage"};

    std::shared_ptr<StageMetaWrapper> m_race;
    std::vector<const PlayerCarMetaVask*> m_cars;
    int m_campaignId = -1, m_ownCarId = -1;
    const PlayerCarMetaVask* m_selectedCarMeta = nullptr;      // since the list was opened
    SelectAction m_overrideOnSelectCarAction;
    Subscription m_carPicked, m_carPurchased;
};
