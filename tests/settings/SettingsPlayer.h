/*
 * Helpers for moving through the settings with one of three devices. Each helper reads `device`
 * when it is called, so a test may change hands between two steps and use the same calls for
 * mouse, keys and gamepad.
 */
#pragma once
// A player on the map who has the wheel himself, and his ways through the settings.
#include "data/tuning/GlobalParams.h"
#include "driving/input/InputControlManager.h"
#include "flow/Game.h"
#include "playtester/Widgets.h"
#include "raceui/RaceStates.h"

struct SettingsPlayer : Game
{
    // Options handed in replace the default as a whole: who passes his own and still wants easy
    // drive offered has to set editTables again.
    explicit SettingsPlayer(DriverOptions options = {.editTables = OfferEasyDrive}) : Game(std::move(options)) {}

    MenuDevice device = MenuDevice::Mouse;

    void Walk(std::initializer_list<const char*> controls)
    {
        for (const char* control : controls)
            Press(control, device);
    }

    void GoBack(int times = 1)
    {
        for (int i = 0; i < times; ++i)
            device == MenuDevice::Mouse ? Press("back") : device == MenuDevice::Keys ? Type("escape") : Pad("buttonEast");
    }

    void SlideToTheLeft(const char* slider)
    {
        Press(slider, device);
        const Rect place = PixelsOf(*Shown(slider));
        // The mouse needs one click, a pixel inside the left edge; keys and gamepad go there in
        // twenty steps, and the loop's condition keeps the mouse out of it.
        if (device == MenuDevice::Mouse)
            Click({place.x + 1, place.Center().y});
        for (int i = 0; i < 20 && device != MenuDevice::Mouse; ++i)
            device == MenuDevice::Keys ? Type("leftArrow") : Pad("dpad/left");
    }

    void Race()
    {
        StartStage(device);
        REQUIRE(RunUntil<RacePlayState>(20));
    }

    void Resume()
    {
        Press("resume", device);
        REQUIRE(RunUntil([] { return Time::GetTimeScale() == 1; }, 5));
    }

    static void OfferEasyDrive() { GlobalParams::current.general.easyDriveActiveForRelease = true; }
    static PlayerCar& car() { return *RaceGameCtx::SafeGetPlayerCar(); }
    static bool Says(const char* widget, const char* words) { return Words(widget).find(words) != std::string::npos; }
};
