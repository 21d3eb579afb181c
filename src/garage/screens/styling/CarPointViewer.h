#pragma once
// Markers that float over the car in the garage, one for each slot that has a choice. They are for the pointer.
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"
#include "garage/styling/CarPartPoints.h"

class UICustomizationPointTemplate : public Component
{
public:
    void SetOn(bool on) { m_chosen->SetActive(on); }
    void SetShown(bool shown);                         // it fades, and takes clicks only while it is shown

private:
    void Update() override;

    Ref<SceneObject> m_chosen{this, "pointChosen"};
    bool m_isShown = false;
};

class CarPointViewer : public Component
{
public:
    Signal<BodyPartType> SelectTypeEvent;

    void Link(const std::vector<BodyPartType>& emptyTypes);    // to the current car
    void SetChosen(std::optional<BodyPartType> type);
    void TurnCameraTo(BodyPartType type);              // it holds that view until the player drags it, or the viewer is hidden

private:
    void LateUpdate() override;
    void OnDisable() override;
    void CreateButtons();

    Ref<SceneObject> m_buttonTemplate{this, "point"};
    std::shared_ptr<const CarPartPoints> m_carPoints;
    std::vector<CustomizationPoint> m_points;          // each has its position
    std::vector<Ref<UICustomizationPointTemplate>> m_buttons;          // the first ones belong to the points
};
