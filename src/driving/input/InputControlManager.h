#pragma once
// The player's settings of how he steers: one profile for each steering type, and which one is in use. It follows gamepads
// as they come and go. Whoever shows or reads the controls hears InputSchemeChangeEvent when the profile in use changes.
#include "driving/input/GameRaceInputAction.h"
#include "engine/Object.h"
#include "engine/input/Input.h"
#include "foundation/ResourcesUtils.h"
#include "persistence/InputControlSaveData.h"

class FlexControlEditorList;
class InputControllerIcons;
struct InputActionInfo;
struct Sprite;

class InputControlManager : public Component
{
public:
    static inline Signal<const InputDevice&, bool> GamepadConnectionChangedEvent;   // bool: it is there

    static InputControlSaveData& saves();              // throws before there is a profile
    static const InputControlProfile& GetCurrentProfile() { return saves().GetSelectedProfile(); }
    static const InputControlProfile& GetProfile(SteeringType steering) { return saves().GetProfile(steering); }
    static SteeringType currentSteeringType() { return saves().selectedInputControlType; }
    static bool autoBrake() { return saves().autoBrake; }
    static bool tractionControl() { return saves().tractionControl; }
    static void SetAutoBrake(bool on) { saves().autoBrake = on; }              // saved with the next profile
    static void SetTractionControl(bool on) { saves().tractionControl = on; }

    static void SelectControlProfile(SteeringType steering);
    static void SelectPreviousControlProfile();        // the one before the gamepad
    static void SetupProfile(const InputControlProfile& profile, bool save);
    static void SetControlScheme(AccelerationType acceleration, BrakeType brake);  // for all steering types
    static void SetNitroActive(bool value, bool sendEvent);
    static void SetUsingCustomFlexControls(bool value);
    static void ResetToDefaults(bool save);
    static void SaveFlexControl(const FlexControlEditorList& controlList);     // where the player has put his controls
    static bool IsControlActive(FlexibleInputControlTag tag);                  // the profile in use has it on the screen

    // Keys and buttons that the player has chosen
    static InputActions* inputActionAsset() { return s_actions.get(); }        // null before the manager has started
    static InputAction* FindAction(std::string_view name);                     // "Car/Nitro" or "UI/Select"; null: no such one
    static void EnableWithOverrides(GameRaceInputAction& actions);             // a copy of one's own, with his present choice
    static void LetHandsRest(float firstLook, float quiet);       // a menu comes while he drives: see Focus::AwaitRest
    static bool IsForDriving(std::string_view control);           // "<Keyboard>/enter"
    static bool IsDrivingByGamepad();                             // he steers or accelerates with it right now
    static void SaveBindingOverrides(std::string json);
    static const std::optional<std::string>& LoadBindingOverrides() { return saves().bindingOverrides; }
    static void RemoveAllBindingOverrides();

    // The gamepad in use, and what is printed on it; see GamepadIcons.h
    static bool IsGamepadConnected();
    static InputControllerType GetInputControllerType();
    static std::string GetInputControllerName();       // empty without one
    static std::shared_ptr<const InputControllerIcons> GetInputControllerIcons();
    static std::shared_ptr<const Sprite> GetInputControllerImage();
    static const char* GetInputControllerGroup();      // whose bindings are shown
    static InputActionInfo GetInputControllerActionInfo(const InputAction& action);
    static InputActionInfo GetBindingInfo(const InputAction& action, const InputBinding& binding);

    void Start() override;
    void OnApplicationFocus(bool focused) override;
    void OnDestroy() override;

    // Spare: spare/ActionNames.cpp
    static const char* GetLocalizedActionNameTag(std::string_view actionName);     // of "Car/Nitro"; null when it has no text
    static std::string GetLocalizedActionName(std::string_view actionName);

private:
    static void UpdateState();
    static void UpdateBindingOverrides();
    static void SendEvent();
    void OnHardwareChanged(const InputDevice& device, DeviceChange change);

    static inline std::unique_ptr<GameRaceInputAction> s_actions;
    static inline std::unique_ptr<GameUIInputAction> s_interfaceActions;
    Subscription m_hardware, m_synchronized;
};

// Tells everyone of devices that come and go.
class HardwareManager : public Component
{
    void Start() override;

    Subscription m_devices;
};
