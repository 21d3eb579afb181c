#pragma once
// The choice of the steering type: three cards, of which the one in use wears its child "chosen".
#include "engine/ui/controls/Button.h"
#include "persistence/InputControlSaveData.h"

class UIInputControlSelector : public Component
{
public:
    Signal<SteeringType> SelectEvent;

    static bool OffersTilt();                          // with a sensor, or where it was chosen before

    void SelectSteeringType(SteeringType type);        // also the one in use may be chosen again
    void FocusCard(SteeringType type);

    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }

private:
    DESCRIBED;
    void SelectSteeringTypeDeviceTilt() { SelectSteeringType(SteeringType::DeviceTilt); }
    void SelectSteeringTypeButtons() { SelectSteeringType(SteeringType::Buttons); }
    void SelectSteeringTypeGamepad() { SelectSteeringType(SteeringType::Gamepad); }

    Button& CardOf(SteeringType type) const;
    void SelectView(SteeringType type);
    void ShowGamepadConnection();

    Ref<Button> m_tiltCard{this, "steerByTilt"}, m_buttonsCard{this, "steerByKeys"}, m_gamepadCard{this, "steerByGamepad"};
    Ref<SceneObject> m_noGamepad{this, "noGamepad"};
    Subscriptions m_subscriptions;
};
