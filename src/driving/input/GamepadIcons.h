#pragma once
// What the buttons of the player's gamepad look like and are called.
#include "engine/input/Actions.h"
#include "engine/ui/Painter.h"

// From content/InputSystem/ControllerIcons, a file for each kind of gamepad: which icon a button has.
class InputControllerIcons
{
public:
    std::shared_ptr<const Sprite> GetSprite(std::string_view controlPath) const;   // of "buttonSouth"; null when it has none

private:
    DESCRIBED;
    using Icon = std::shared_ptr<const Sprite>;

    Icon buttonSouth, buttonNorth, buttonEast, buttonWest, systemButton, startButton, selectButton;
    Icon leftTrigger, leftShoulder, rightTrigger, rightShoulder;
    Icon dpad, dpadUp, dpadDown, dpadLeft, dpadRight;
    Icon leftStick, rightStick, leftStickPress, rightStickPress;
};

// How the player triggers an action.
struct InputActionInfo
{
    const InputAction* action = nullptr;
    std::optional<InputBinding> binding;               // the first one of his device
    std::string name;                                  // as printed on the device
    std::shared_ptr<const Sprite> icon;
};
