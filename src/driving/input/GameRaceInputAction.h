#pragma once
// What keys and gamepad do in a race, from content/InputSystem/GameRaceInputAction.json.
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
