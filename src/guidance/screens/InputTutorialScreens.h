#pragma once
// Over the first race: the player says how he wants to steer, and is shown how that goes.
#include "guidance/screens/UITutorFadeContext.h"
#include "persistence/InputControlSaveData.h"

// A panel on which he must choose, so a press beside it closes nothing.
class UIInputSchemeTutor : public Component
{
public:
    void Show(UITutorFadeContext& overlay);
    void Hide() { object().SetActive(false); }
    static void SetInputScheme(AccelerationType acceleration, BrakeType brake);

private:
    DESCRIBED;
    void OnPedalsInputScheme() { Choose(AccelerationType::Pedal, BrakeType::Pedal); }
    void OnAutoInputScheme() { Choose(AccelerationType::Auto, BrakeType::OnScreen); }
    void Choose(AccelerationType acceleration, BrakeType brake);

    Ref<UITutorFadeContext> m_tutorRoot;
};

class InputTutorialScreens : public Component
{
public:
    void Init(UITutorFadeContext& tutor);
    void HideAll();
    void ShowSteeringTypeSelectionTutor();
    void ShowInputSchemeSelectionTutor();
    void ShowSteeringTip();                            // of the steering type in use

private:
    DESCRIBED;
    void Update() override;
    void OnKeysChosen() { OnSteeringSelected(SteeringType::Buttons, false); }
    void OnMouseChosen() { OnSteeringSelected(SteeringType::Buttons, true); }
    void OnGamepadChosen() { OnSteeringSelected(SteeringType::Gamepad, false); }
    void OnSteeringSelected(SteeringType type, bool byMouse);

    Ref<UIInputSchemeTutor> m_steeringTypeTutor{this, "steeringTypeTutor"}, m_inputSchemeTutor{this, "inputSchemeTutor"};
    Ref<Button> m_keysCard{this, "steerByKeys"}, m_gamepadCard{this, "steerByGamepad"};
    Ref<SceneObject> m_noGamepad{this, "noGamepad"};
    Ref<SceneObject> m_steeringKeys{this, "steeringKeys"}, m_steeringButtons{this, "steeringButtons"};
    Ref<SceneObject> m_steeringDeviceTilt{this, "steeringDeviceTilt"}, m_steeringGamepad{this, "steeringGamepad"};
    Ref<UITutorFadeContext> m_tutor;
};
