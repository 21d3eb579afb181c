#pragma once
// What keys and gamepad do in a race and on its screens, from the files of the same names in content/InputSystem.
#include "engine/input/Actions.h"

class GameRaceInputAction : public InputActions
{
public:
    static constexpr const char* Gamepad = "Gamepad";
    static constexpr const char* Keyboard = "Keyboard&Mouse";

    explicit GameRaceInputAction(const std::string& group);   // only bindings of that one count

    InputActionMap& Car;
    InputAction &Steering, &Throttle, &Brake, &GearUp, &GearDown, &Handbrake, &Nitro, &Pause, &Camera, &ResetPosition;
};

// Shortcuts of the gamepad that a badge can put on a button.
class GameUIInputAction : public InputActions
{
public:
    GameUIInputAction();
};
