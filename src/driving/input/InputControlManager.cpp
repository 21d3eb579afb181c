/*
 * Keeps the player's choice of controls in the save data and tells listeners about the profile in
 * use. A change is written through saves() first and announced afterwards. The chosen keys lie in
 * the same save data as text and are loaded into the shared race actions again when they change.
 * News of devices comes from HardwareManager as HardwareChanged events, and losing the last
 * gamepad leads back to the steering type before it. Start reads the saved settings, so the
 * profile must be there by then.
 */
#include "driving/input/InputControlManager.h"
#include "core/DependencyInjector.h"
#include "driving/DrivingEvents.h"
#include "engine/Log.h"
#include "engine/stores/Preferences.h"
#include "engine/ui/controls/Focus.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"

InputControlSaveData& InputControlManager::saves()
{
    SaveDataProxy* saves = DependencyInjector::Resolve<SaveDataProxy>();
    if (!saves)
        throw std::logic_error("The settings of the controls belong to the profile, which is not there yet");
    return saves->Get<InputControlSaveData>();
}

void InputControlManager::SendEvent()
{
    // A copy, so that a listener who changes the settings does not alter what the others are
    // reading. The event points to it, so nobody may keep that pointer after the call.
    const InputControlProfile current = GetCurrentProfile();
    GlobalEventSystem<InputSchemeChangeEvent>::Raise({&current});
}

// Profiles

void InputControlManager::SelectControlProfile(SteeringType steering)
{
    saves().SelectControlProfile(steering);
    SendEvent();
}

void InputControlManager::SelectPreviousControlProfile()
{
    SelectControlProfile(saves().selectedInputControlTypePrev);
}

void InputControlManager::SetupProfile(const InputControlProfile& profile, bool save)
{
    saves().SetupProfile(profile, save);
    // Profiles of other steering types can be changed too, but listeners are told only about the
    // one in use.
    if (profile.steering == currentSteeringType())
        SendEvent();
}

void InputControlManager::SetControlScheme(AccelerationType acceleration, BrakeType brake)
{
    saves().SetControlScheme(acceleration, brake);
    SendEvent();
}

void InputControlManager::SetNitroActive(bool value, bool sendEvent)
{
    saves().SetNitroActive(value);
    if (sendEvent)
        SendEvent();
}

void InputControlManager::SetUsingCustomFlexControls(bool value)
{
    InputControlProfile profile = GetCurrentProfile();
    profile.isUsingCustomFlexControls = value;
    SetupProfile(profile, true);
}

void InputControlManager::ResetToDefaults(bool save)
{
    saves().ResetToDefaults(save);
    UpdateBindingOverrides();
}

bool InputControlManager::IsControlActive(FlexibleInputControlTag tag)
{
    const InputControlProfile& profile = GetCurrentProfile();
    switch (tag)
    {
    case FlexibleInputControlTag::SteeringLeft:
    case FlexibleInputControlTag::SteeringRight: return profile.steering == SteeringType::Buttons;
    case FlexibleInputControlTag::GearUp:
    case FlexibleInputControlTag::GearDown: return profile.transmissionType == TransmissionType::Manual;
    case FlexibleInputControlTag::Throttle: return profile.acceleration == AccelerationType::Pedal;
    case FlexibleInputControlTag::Brake: return profile.brake == BrakeType::Pedal;
    case FlexibleInputControlTag::Handbrake: return profile.handbrakeOn;
    case FlexibleInputControlTag::Nitro: return true;
    default: return false;
    }
}

// Keys and buttons

InputAction* InputControlManager::FindAction(std::string_view name)
{
    InputAction* ofRace = s_actions ? s_actions->Find(name) : nullptr;
    // The race actions win when both sets know the name.
    return ofRace || !s_interfaceActions ? ofRace : s_interfaceActions->Find(name);
}

void InputControlManager::EnableWithOverrides(GameRaceInputAction& actions)
{
    // saves() would throw without a profile; the actions then keep the bindings from their file.
    if (DependencyInjector::Resolve<SaveDataProxy>())
        actions.LoadOverrides(LoadBindingOverrides().value_or(""));
    actions.Car.Enable();
}

// A control bound to several actions is listed as often. Before Start the list is empty, and
// IsForDriving then says no.
static std::vector<std::string> DrivingControls(const GameRaceInputAction* actions)
{
    std::vector<std::string> controls;
    if (actions)
        for (const auto& action : actions->Car.actions)
            for (const InputBinding& binding : action->Bindings())
                controls.push_back(binding.EffectivePath());
    return controls;
}

void InputControlManager::LetHandsRest(float firstLook, float quiet)
{
    Focus::AwaitRest(DrivingControls(s_actions.get()), firstLook, quiet);
}

bool InputControlManager::IsForDriving(std::string_view control)
{
    return std::ranges::count(DrivingControls(s_actions.get()), control) > 0;
}

bool InputControlManager::IsDrivingByGamepad()
{
    const auto isHeld = [](const InputBinding& binding)
    {
        const std::string& control = binding.EffectivePath();
        // An axis pushed the other way gives a negative value, so its size counts: -0.7 is held,
        // exactly 0.5 is not.
        return control.starts_with("<Gamepad>") && std::abs(Input::Value(control)) > 0.5f;
    };
    return s_actions && (std::ranges::any_of(s_actions->Steering.Bindings(), isHeld) || std::ranges::any_of(s_actions->Throttle.Bindings(), isHeld));
}

void InputControlManager::UpdateBindingOverrides()
{
    // Testing s_actions first keeps saves() from being called before Start. Copies that went
    // through EnableWithOverrides are not touched here and keep what they loaded.
    if (s_actions && !s_actions->LoadOverrides(LoadBindingOverrides().value_or("")))
        LogWarning("The chosen keys and buttons are damaged: the usual ones are in use");
}

void InputControlManager::SaveBindingOverrides(std::string json)
{
    saves().SetRebinding(std::move(json));
    UpdateBindingOverrides();
}

void InputControlManager::RemoveAllBindingOverrides()
{
    saves().bindingOverrides.reset();
    // The field was changed directly, so it has to be saved here.
    saves().Save();
    UpdateBindingOverrides();
}

// Devices

bool InputControlManager::IsGamepadConnected()
{
    return std::ranges::any_of(Input::Devices(), [](const InputDevice& device)
    {
        return device.kind == DeviceKind::Gamepad && device.enabled;
    });
}

void InputControlManager::Start()
{
    m_hardware = GlobalEventSystem<HardwareChanged>::Subscribe([this](const HardwareChanged& event)
    {
        OnHardwareChanged(*event.device, event.change);
    });
    m_synchronized = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([](const auto&) { UpdateBindingOverrides(); });
    s_actions = std::make_unique<GameRaceInputAction>(GameRaceInputAction::Gamepad);
    s_interfaceActions = std::make_unique<GameUIInputAction>();
    UpdateBindingOverrides();
    if (!ProfileStore().Has(TypeOf<InputControlSaveData>()->name))     // a new player, who would have to tilt the device
    {
        // Buttons come first so that they are the type to go back to when the gamepad is
        // unplugged.
        SelectControlProfile(SteeringType::Buttons);
        if (IsGamepadConnected())
            SelectControlProfile(SteeringType::Gamepad);
    }
    // The saved type may be the gamepad while none is connected now.
    UpdateState();
}

void InputControlManager::OnDestroy()
{
    // The actions are static and would outlive this component. Once both sets are gone FindAction
    // returns null, and references taken from them are dead.
    s_actions.reset();
    s_interfaceActions.reset();
}

void InputControlManager::OnApplicationFocus(bool focused)
{
    // m_hardware is set in Start; before that the profile may not be there yet.
    if (focused && m_hardware)
        UpdateState();
    if (focused && !Focus::IsAwaitingRest())
        LetHandsRest(0.4f, 0);                         // keys that he still holds are told as pressed
}

void InputControlManager::UpdateState()
{
    // This only leads away from the gamepad; plugging one in does not select it.
    if (currentSteeringType() == SteeringType::Gamepad && !IsGamepadConnected())
        SelectPreviousControlProfile();
}

// When a gamepad goes, the steering type is settled before the listeners hear of it.
void InputControlManager::OnHardwareChanged(const InputDevice& device, DeviceChange change)
{
    if (device.kind != DeviceKind::Gamepad)
        return;
    switch (change)
    {
    case DeviceChange::Added:
    case DeviceChange::Reconnected:
        GamepadConnectionChangedEvent.Raise(device, true);
        Input::SetDeviceEnabled(device.id, true);
        return;
    case DeviceChange::Removed:
    case DeviceChange::Disconnected:
    case DeviceChange::Disabled:
        UpdateState();                                 // another one may still be there
        GamepadConnectionChangedEvent.Raise(device, false);
        return;
    default: return;
    }
}

void HardwareManager::Start()
{
    m_devices = Input::DeviceChanged().Subscribe([](const InputDevice& device, DeviceChange change)
    {
        // The event points to the device of this call, so a listener must copy what it wants to
        // keep.
        GlobalEventSystem<HardwareChanged>::Raise({&device, change});
    });
}
