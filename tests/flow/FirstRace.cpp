/*
 * Counts the compiled shaders when play begins in a seeded, self-driven race that draws every
 * frame, and compares that number with the count after a lone car reset, a pause and the race's
 * end.
 */
#include "driving/CarResetToTrack.h"
#include "driving/PlayerCar.h"
#include "driving/RacerCar.h"
#include "engine/render/Shader.h"
#include "flow/Game.h"
#include "race/CarsManager.h"
#include "raceui/RaceStates.h"

TEST_CASE("a first race compiles all shaders before it starts: none for a car put back alone, a pause, the end")
{
    constexpr int soloRace = 500002;
    Game game({.display = Display::EveryFrame, .width = 160, .height = 90, .autopilot = true, .stage = soloRace, .seed = 7});
    REQUIRE(game.RunUntil<RacePlayState>(20));
    // Taken three seconds before the first check, so whatever the loading compiled is already in
    // it, and a single later shader makes the comparisons below fail.
    const int compiled = CompiledShaders();
    game.Run(3);
    RaceGameCtx::instance->carsManager->ClearTraffic(true);
    PlayerCar& player = *RaceGameCtx::SafeGetPlayerCar();
    CHECK(player.Get<CarResetToTrack>()->DoReset());
    game.Run(1);
    CHECK(CompiledShaders() == compiled);              // it blinks, and nothing else throws a shadow

    game.Type("escape");
    game.Run(0.5f);
    game.Type("escape");
    game.Run(0.5f);
    CHECK(CompiledShaders() == compiled);

    RaceGameCtx::EndRaceForOneCar(*player.racerCar);
    CHECK(game.RunUntil([] { return !States::IsCurrent<RacePlayState, RaceEndState>(); }, 20));
    game.Run(1);
    CHECK(CompiledShaders() == compiled);
}
