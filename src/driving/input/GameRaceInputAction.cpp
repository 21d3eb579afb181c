/*
 * Builds the sets of actions for driving and for the interface from text resources and keeps one
 * group of bindings in use. A missing file or a missing named action throws during construction,
 * so a finished set has all its references.
 */
#include "driving/input/GameRaceInputAction.h"
#include "engine/Resources.h"
#include <fmt/format.h>

static std::string ReadActions(const char* path)
{
    if (const auto file = LoadResource<TextAsset>(path))
        return file->text;
    throw std::runtime_error(fmt::format("The game's own file {} is missing", path));
}

static InputAction& Need(const InputActions& actions, std::string_view name)
{
    if (InputAction* action = actions.Find(name))
        return *action;
    throw std::runtime_error(fmt::format("The input actions '{}' have no '{}'", actions.Name(), name));
}

// The base class is built first, so the map and the references can be looked up in it. They point
// into this object's own actions.
GameRaceInputAction::GameRaceInputAction(const std::string& group)
    : InputActions(ReadActions("InputSystem/GameRaceInputAction")), Car(Map("Car")),
      Steering(Need(*this, "Car/Steering")), Throttle(Need(*this, "Car/Throttle")),
      Brake(Need(*this, "Car/Brake")), GearUp(Need(*this, "Car/GearUp")), GearDown(Need(*this, "Car/GearDown")),
      Handbrake(Need(*this, "Car/Handbrake")), Nitro(Need(*this, "Car/Nitro")), Pause(Need(*this, "Car/Pause")),
      Camera(Need(*this, "Car/Camera")), ResetPosition(Need(*this, "Car/ResetPosition"))
{
    UseGroup(group);
}

GameUIInputAction::GameUIInputAction() : InputActions(ReadActions("InputSystem/GameUIInputAction"))
{
    UseGroup(GameRaceInputAction::Gamepad);
}
