/*
 * Counts the pictures drawn while a race runs, while it waits behind its menu and while the window
 * is minimized, and checks that drawing resumes within a single frame.
 */
#include "app/Loop.h"
#include "engine/Time.h"
#include "flow/Game.h"
#include "raceui/RaceStates.h"
#include "render/MainRender.h"
#include <SDL2/SDL.h>

namespace
{
struct Spectator : Game                // before his own screen
{
    Spectator() : Game({.display = Display::EveryFrame, .width = 160, .height = 90, .autopilot = true, .stage = 500001, .seed = 7})
    {
        LetScreenRest(true);
    }
    // The setting is not part of the fixture, so it is taken back here before other tests run.
    ~Spectator() { LetScreenRest(false); }

    // The subscription ends with the call, so pictures drawn between two counts belong to neither.
    int PicturesIn(int frames)
    {
        int pictures = 0;
        const Subscription shown = MainRender::onSceneShown.Subscribe([&pictures] { ++pictures; });
        for (int i = 0; i < frames; ++i)
            Step();
        return pictures;
    }

    void Hide(bool hidden)
    {
        SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = Uint8(hidden ? SDL_WINDOWEVENT_MINIMIZED : SDL_WINDOWEVENT_RESTORED)}};
        SDL_PushEvent(&event);
    }
};
}

TEST_CASE_FIXTURE(Spectator, "what stands still or is hidden is not drawn again, and comes back at once")
{
    REQUIRE(RunUntil<RacePlayState>(20));
    CHECK(PicturesIn(10) == 10);
    Type("escape");
    REQUIRE(IsOpen("UIInGameMenuWindowContext"));
    Run(1);                            // until the menu is there
    CHECK(PicturesIn(40) < 10);        // its focus pulses in few steps
    Type("downArrow");
    CHECK(PicturesIn(1) == 1);

    Hide(true);
    const double before = Time::UnscaledNow();
    CHECK(PicturesIn(10) == 0);
    // Without pictures the clock must still go on: ten frames of 0.02 s make 0.2 s, and 0.19
    // leaves room for rounding.
    CHECK(Time::UnscaledNow() > before + 0.19);
    Hide(false);
    CHECK(PicturesIn(1) == 1);
}
