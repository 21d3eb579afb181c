#pragma once
// How far each key, button and axis is moved, and was in this frame. For the files of input/ only.
#include "engine/Log.h"
#include "engine/input/Input.h"
#include <fmt/format.h>

struct ControlState
{
    float value = 0;
    float before = 0;                 // when the frame began
    float lowest = 0, highest = 0;    // in this frame: a quick tap is over before anyone looks
    bool typed = false;
};

constexpr float pressPoint = 0.5f;

ControlState ReadControl(std::string_view path);

struct NewPress
{
    std::string path;                 // of a stick the half: "<Gamepad>/leftStick/left"
    float value = 0;
};
std::vector<NewPress> NewPresses();   // in this frame, of all devices
void SwallowPresses();                // nobody else sees them any more

// A listener that fails must not cost the others their input.
template<class F>
void CallListeners(F raise)
{
    try
    {
        raise();
    }
    catch (const std::exception& error)
    {
        LogError(fmt::format("Exception in a listener to input: {}", error.what()));
    }
}
