#pragma once
// What designers tune about the player's input. A step is one of physics, 0.02 s.
#include "persistence/InputControlSaveData.h"

struct InputParams
{
    struct Sensitivity
    {
        float byDefault = 1, min = 0, max = 1;
    };

    Sensitivity deviceTilt{1, 0.1f, 2};                // steering for 1 g
    Sensitivity buttons{0.07f, 0.01f, 0.1f};           // steering in a step
    Sensitivity gamepad{0.7f, 0.2f, 1.7f};             // steering for a stick held out
    float buttonsReturnSteeringSensitivityMultiplier = 2;   // how much faster buttons return to the middle
    float defaultSteeringLinearity = 1;
    float accelerationPerFrame = 0.05f, brakePerFrame = 0.05f;   // in a step, of pedals that are pressed or not

    const Sensitivity& Of(SteeringType steering) const
    {
        switch (steering)
        {
        case SteeringType::Gamepad: return gamepad;
        case SteeringType::Buttons: return buttons;
        default: return deviceTilt;
        }
    }
    float ClampedSteeringSensitivity(float value, SteeringType steering) const
    {
        return std::clamp(value, Of(steering).min, Of(steering).max);
    }
};

inline InputParams& InputTuning()
{
    static InputParams params;
    return params;
}
