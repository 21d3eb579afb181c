// What the race display and its mirror add to a frame at 1280 x 720, in the crowded race: bench_display
// Frames with and without them take turns, so that all see the same road.
#include "driving/PlayerCar.h"
#include "engine/render/Texture.h"
#include "persistence/UserSettings.h"
#include "playtester/Driver.h"
#include "raceui/RaceStates.h"
#include "raceui/UIRaceRearviewMirror.h"
#include "raceui/UIRaceWindowContext.h"
#include <chrono>
#include <ctime>

int main()
{
    Driver game({.display = Display::EveryFrame, .autopilot = true, .stage = 500011, .seed = 7});
    game.RunUntil<RacePlayState>(20);
    game.Run(5);                                       // until the banner of the controls has gone
    enum Shown { Nothing, DisplayAlone, WithMirror, Count };
    const char* const names[] = {"scene alone", "with the display", "and its mirror"};
    constexpr int rounds = 150, framesInTurn = 2;      // the mirror is drawn in every second one
    std::vector<double> wall[Count], processor[Count]; // milliseconds a frame
    for (int turn = 0; turn < rounds * Count; ++turn)
    {
        const int shown = turn % Count;
        UserSettings::rearviewMirrorOn = shown == WithMirror;
        UIRaceWindowContext::instance->object().SetActive(shown != Nothing);
        UIRaceRearviewMirror::instance->UpdateState();
        game.Look();                                   // what has come back is laid out anew
        const auto begun = std::chrono::steady_clock::now();
        const std::clock_t begunOnProcessor = std::clock();
        for (int i = 0; i < framesInTurn; ++i)
            game.Look();
        wall[shown].push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begun).count() / framesInTurn);
        processor[shown].push_back(double(std::clock() - begunOnProcessor) * 1000 / CLOCKS_PER_SEC / framesInTurn);
    }
    const auto medianOf = [](const std::vector<double> (&times)[Count], int shown)     // of what it adds to the row before
    {
        std::vector<double> added;
        for (size_t i = 0; i < rounds; ++i)
            added.push_back(times[shown][i] - (shown > 0 ? times[shown - 1][i] : 0));
        std::ranges::sort(added);
        return added[rounds / 2];
    };
    for (int shown = 0; shown < Count; ++shown)
        fmt::print("{:18}{:+7.2f} ms, {:+7.2f} ms on all cores, {:.3f} of the scene\n", names[shown], medianOf(wall, shown),
                   medianOf(processor, shown), medianOf(processor, shown) / medianOf(processor, Nothing));
}
