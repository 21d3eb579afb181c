#pragma once
// The whole game as a fixture, the AI at the wheel. All that it can do is in tools/playtester/Driver.h.
#include "driving/PlayerCar.h"
#include "engine/Scene.h"
#include "engine/input/Input.h"
#include "engine/stores/Preferences.h"
#include "engine/ui/controls/Button.h"
#include "playtester/Driver.h"
#include "playtester/Widgets.h"
#include "race/Race.h"
#include <doctest/doctest.h>

struct Game : Driver
{
    explicit Game(DriverOptions options = {.autopilot = true}) : Driver(std::move(options)) {}

private:
    // Each failed check says which screens were open, and what the log complained of.
    doctest::detail::ContextScope<std::function<void(std::ostream*)>> m_place{[this](std::ostream* text)
    {
        *text << "in " << Whereabouts() << (errors > 0 ? "; the last error was: " : "") << lastError;
    }};
};
