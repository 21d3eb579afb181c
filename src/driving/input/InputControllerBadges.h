#pragma once
// Shows which button of the gamepad does what, presses the buttons of a screen with it, and lets the player choose others.
#include "driving/input/GamepadIcons.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/text/Text.h"

struct InputDevice;

// One action. It is hidden while the player drives without a gamepad.
class InputControllerActionBadge : public Component
{
public:
    std::string actionReference;                       // "Car/Nitro"
    Ref<SceneObject> body;                             // what is hidden; empty: its own object
    Ref<Image> bindingIcon;
    Ref<Text> bindingText;
    Ref<Button> actionButton;                          // pressed by the action
    Signal<> activateEvent;

    InputAction* inputAction() const;                  // null: there is no such action
    bool isPressed() const { return isActiveAndEnabled() && inputAction() && inputAction()->WasPerformed(); }
    virtual void UpdateState();

    void OnEnable() override { UpdateState(); }
    void OnDisable() override { StopListening(); }

protected:
    DESCRIBED;
    Fresh<InputActionInfo> m_inputActionInfo;

private:
    void StopListening();

    Subscription m_started;
};

class InputControllerRebindActionBadge : public InputControllerActionBadge
{
public:
    using RebindingStart = std::function<void(InputAction& action, size_t binding, bool allCompositeParts)>;

    void Init(RebindingStart rebindingStartEvent);
    void StartInteractiveRebind();

private:
    Fresh<RebindingStart> m_rebindingStartEvent;
};

class InputControllerControlsPanel : public Component
{
public:
    Ref<Image> controllerImage{this, "controllerImage"};
    Ref<Text> controllerName{this, "controllerName"};

    void UpdateState();
    virtual void UpdateActions();

    void OnEnable() override { UpdateState(); }
};

class InputControllerRebindControlsPanel : public InputControllerControlsPanel
{
public:
    Ref<Text> rebindingPanel{this, "rebindingPanel"};  // asks for a button

    bool IsRebindingProcess() const { return rebindingPanel && rebindingPanel->object().activeSelf(); }
    void SetRebindingPanelActive(bool active, std::string_view text = {});
    void PerformInteractiveRebind(InputAction& action, size_t binding, bool allCompositeParts);
    void OnCancelRebinding();
    void OnResetBindingsToDefault();

    void UpdateActions() override;
    void OnEnable() override;
    void OnDisable() override { m_rebindOperation.reset(); }

private:
    void FinishRebinding();

    Fresh<std::unique_ptr<Rebinding>> m_rebindOperation;
};

// Tells for two seconds that a gamepad has come or gone.
class UIHardwareStatus : public Component
{
public:
    void SetConnection(const InputDevice& device, bool connected);

    void Awake() override;

private:
    void Hide();
    Task HideLater();

    Ref<Text> connectedBadge{this, "connectedBadge"}, disconnectedBadge{this, "disconnectedBadge"};
    Fresh<Task> m_hiding;
    Subscription m_connection;
};
