#pragma once
// Shows which button of the gamepad does what, presses the buttons of a screen with it, and lets the player choose other
// buttons and keys.
#include "driving/input/GamepadIcons.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Button.h"
#include "flow/widgets/Badges.h"

struct InputDevice;

// One action. Unless it shows a key, it is hidden while the player drives without a gamepad.
class InputControllerActionBadge : public Component
{
public:
    std::string actionReference;                       // "Car/Nitro" or "UI/Select"
    std::string usualControl;                          // which of its bindings: "<Keyboard>/a"; empty: the gamepad's first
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

// What one action is called, beside the badges of its bindings.
class BindingRow : public Component
{
public:
    Ref<Text> label{this, "label"};
};

class InputControllerControlsPanel : public Component
{
public:
    Ref<Image> controllerImage{this, "controllerImage?"};
    Ref<Text> controllerName{this, "controllerName?"};

    void UpdateState();
    virtual void UpdateActions();

    void OnEnable() override { UpdateState(); }
};

class InputControllerRebindControlsPanel : public InputControllerControlsPanel
{
public:
    bool isForKeys = false;                            // else for the buttons of a gamepad
    Ref<TextBadge> rebindingPanel{this, "rebindingPanel"};             // asks for one

    bool IsRebindingProcess() const { return rebindingPanel && rebindingPanel->object().activeSelf(); }
    void SetRebindingPanelActive(bool active, std::string_view text = {});
    void PerformInteractiveRebind(InputAction& action, size_t binding, bool allCompositeParts, const std::string& name);
    void OnCancelRebinding();
    void OnResetBindingsToDefault();                   // of its own device

    void UpdateActions() override;
    void OnEnable() override;
    void OnDisable() override { m_rebindOperation.reset(); }

private:
    void FinishRebinding();
    const char* group() const;

    Fresh<std::unique_ptr<Rebinding>> m_rebindOperation;
};

// Tells for two seconds that a gamepad has come or gone.
class UIHardwareStatus : public Component
{
public:
    static void Create();                              // over all screens, for as long as the game runs
    void SetConnection(const InputDevice& device, bool connected);

    void Awake() override;

private:
    void Hide();
    Task HideLater();

    Ref<TextBadge> connectedBadge{this, "connectedBadge"}, disconnectedBadge{this, "disconnectedBadge"};
    Fresh<Task> m_hiding;
    Subscription m_connection;
};
