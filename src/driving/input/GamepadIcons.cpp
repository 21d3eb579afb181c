/*
 * Turns the name of the gamepad into a kind, the kind into a set of icons and a picture, and a
 * binding into what can be shown for it. GetInputControllerActionInfo picks the binding that suits
 * the steering type in use and hands it to GetBindingInfo, which adds name and icon. The device is
 * asked anew in each call, so another gamepad shows from the next call on.
 */
#include "driving/input/GamepadIcons.h"
#include "data/texts/LocDB.h"
#include "driving/input/InputControlManager.h"
#include "engine/Template.h"
#include "foundation/Texts.h"

DESCRIBE(InputControllerIcons, FIELD(buttonSouth), FIELD(buttonNorth), FIELD(buttonEast), FIELD(buttonWest), FIELD(systemButton),
         FIELD(startButton), FIELD(selectButton), FIELD(leftTrigger), FIELD(leftShoulder), FIELD(rightTrigger), FIELD(rightShoulder),
         FIELD(dpad), FIELD(dpadUp), FIELD(dpadDown), FIELD(dpadLeft), FIELD(dpadRight), FIELD(leftStick), FIELD(rightStick),
         FIELD(leftStickPress), FIELD(rightStickPress));

std::shared_ptr<const Sprite> InputControllerIcons::GetSprite(std::string_view controlPath) const
{
    using Icons = InputControllerIcons;
    // Names must match exactly, and the first match ends the search even if its icon is empty.
    // Both names of a trigger share one icon.
    static constexpr struct { std::string_view control; Icon Icons::*icon; } icons[] = {
        {"buttonSouth", &Icons::buttonSouth}, {"buttonNorth", &Icons::buttonNorth},
        {"buttonEast", &Icons::buttonEast}, {"buttonWest", &Icons::buttonWest},
        {"systemButton", &Icons::systemButton}, {"start", &Icons::startButton}, {"select", &Icons::selectButton},
        {"leftTrigger", &Icons::leftTrigger}, {"leftTriggerButton", &Icons::leftTrigger}, {"leftShoulder", &Icons::leftShoulder},
        {"rightTrigger", &Icons::rightTrigger}, {"rightTriggerButton", &Icons::rightTrigger}, {"rightShoulder", &Icons::rightShoulder},
        {"dpad", &Icons::dpad}, {"dpad/up", &Icons::dpadUp}, {"dpad/down", &Icons::dpadDown},
        {"dpad/left", &Icons::dpadLeft}, {"dpad/right", &Icons::dpadRight},
        {"leftStickPress", &Icons::leftStickPress}, {"rightStickPress", &Icons::rightStickPress},
    };
    for (const auto& entry : icons)
        if (entry.control == controlPath)
            return this->*entry.icon;
    // A direction of a stick has no icon of its own: "leftStick/up" is cut at the slash to
    // "leftStick". "leftStickPress" was already found in the table above.
    const std::string_view stick = controlPath.substr(0, controlPath.find('/'));
    if (stick == "leftStick" || stick == "rightStick")
        return stick == "leftStick" ? leftStick : rightStick;
    return nullptr;
}

static InputControllerType TypeNamed(const std::string& name)
{
    const std::string lower = ToLower(name);
    if (lower.find("dualshock") != lower.npos)
        return InputControllerType::DualShock;
    return lower.find("xbox") != lower.npos ? InputControllerType::XBox : InputControllerType::Unknown;
}

InputControllerType InputControlManager::GetInputControllerType()
{
    const InputDevice* gamepad = Input::Gamepad();
    if (!gamepad)
        return InputControllerType::Unknown;
    const InputControllerType type = TypeNamed(gamepad->name);
    // The name decides if it tells the kind; the model is asked only when it does not.
    return type == InputControllerType::Unknown ? TypeNamed(gamepad->model) : type;
}

std::string InputControlManager::GetInputControllerName()
{
    const InputDevice* gamepad = Input::Gamepad();
    return gamepad ? gamepad->name : "";
}

static std::string FileOfType()
{
    // Indexed by the value of InputControllerType, so the names must keep the order of that enum,
    // and a new kind needs an entry here.
    static constexpr const char* names[] = {"dualshock", "xbox", "unknown"};
    return names[int(InputControlManager::GetInputControllerType())];
}

std::shared_ptr<const InputControllerIcons> InputControlManager::GetInputControllerIcons()
{
    return LoadResource<InputControllerIcons>("InputSystem/ControllerIcons/" + FileOfType());
}

std::shared_ptr<const Sprite> InputControlManager::GetInputControllerImage()
{
    const std::string picture = "InputSystem/ControllerImage/" + FileOfType();
    return LoadResource<Sprite>(FindResource(picture, {".png", ".jpg", ".json"}) ? picture : "Art/Controls/gamepad");
}

const char* InputControlManager::GetInputControllerGroup()
{
    return currentSteeringType() == SteeringType::Gamepad ? GameRaceInputAction::Gamepad : GameRaceInputAction::Keyboard;
}

InputActionInfo InputControlManager::GetInputControllerActionInfo(const InputAction& action)
{
    const auto binding = std::ranges::find_if(action.Bindings(), [](const InputBinding& b) { return b.IsIn(GetInputControllerGroup()); });
    // Without a binding in the group only the action is filled in: the name stays empty and the
    // icon null.
    return binding == action.Bindings().end() ? InputActionInfo{.action = &action} : GetBindingInfo(action, *binding);
}

// What is printed on it. Where that is a word, the texts may have it: "Left Stick Up" is "#ui_key_left_stick_up".
static std::string NameOfControl(const std::string& path)
{
    const std::string printed = DisplayName(path);
    std::string key = "#ui_key_" + ToLower(printed);
    std::ranges::replace(key, ' ', '_');
    return LocDB::Get(key, printed);
}

InputActionInfo InputControlManager::GetBindingInfo(const InputAction& action, const InputBinding& binding)
{
    const std::string& path = binding.EffectivePath();
    // Only the device is cut off: "<Gamepad>/dpad/up" gives "dpad/up". A path without a slash
    // stays whole, since npos + 1 is 0.
    const std::string control = path.substr(path.find('/') + 1);
    InputActionInfo info{&action, binding, NameOfControl(path)};
    // Arrow keys have pictures of their own. Other controls are looked up among the gamepad's
    // icons, where a key such as "enter" finds nothing and is left with its name.
    if (control == "leftArrow" || control == "rightArrow" || control == "upArrow" || control == "downArrow")
        info.icon = LoadResource<Sprite>("Icons/Keys/" + control);
    else if (const auto icons = GetInputControllerIcons())
        info.icon = icons->GetSprite(control);
    return info;
}
