// What the game takes of the processor where a player pauses, looks around or is away, in percent of one core: bench_resting
// It opens a window, so it needs a display, and a window manager that can minimise it (Xvfb with openbox will do).
#include "app/Loop.h"
#include "campaign/screens/WorldMapRootState.h"
#include "engine/device/Window.h"
#include "engine/Loop.h"
#include "playtester/Driver.h"
#include "raceui/RaceStates.h"
#include <SDL2/SDL.h>
#include <chrono>
#include <ctime>
#include <fmt/format.h>

namespace
{
double Seconds()
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

struct Cost
{
    double processor = 0;              // of one core; 1: all of its time
    double frames = 0;                 // a second
};

// Frames come as they do for a player: in real time, and not before the screen wants one.
Cost Live(Driver& game, double seconds)
{
    const double begun = Seconds();
    const std::clock_t begunOnProcessor = std::clock();
    int frames = 0;
    LetScreenRest(true);
    for (double before = begun, now = begun; now < begun + seconds; before = std::exchange(now, Seconds()), ++frames)
    {
        game.clocks.Advance(now - before);
        RunFrame();
    }
    LetScreenRest(false);
    const double passed = Seconds() - begun;
    return {double(std::clock() - begunOnProcessor) / CLOCKS_PER_SEC / passed, frames / passed};
}

Cost Measure(Driver& game)
{
    Live(game, 2);                     // whatever has just opened comes to rest
    return Live(game, 5);
}

void Minimise(Driver& game, bool minimise)
{
    SDL_Window* window = SDL_GL_GetCurrentWindow();
    minimise ? SDL_MinimizeWindow(window) : SDL_RestoreWindow(window);
    Live(game, 0.5);
    if (bool(SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) != minimise)
        throw std::runtime_error("No window manager minimises the window: start one, such as openbox");
}
}

int main()
{
    Driver game({.display = Display::Window, .autopilot = true});
    double race = 0;                   // its processor time
    const auto print = [&](const char* place)
    {
        const Cost shown = Measure(game);
        race = race ? race : shown.processor;
        Minimise(game, true);
        const Cost minimised = Measure(game);
        Minimise(game, false);
        fmt::print("{:8}{:4.0f} % {:.2f} of the race, {:3.0f} frames a second    minimised{:6.1f} % {:.3f} of the race, {:3.0f} frames\n", place,
                   shown.processor * 100, shown.processor / race, shown.frames, minimised.processor * 100, minimised.processor / race, minimised.frames);
        std::fflush(stdout);
    };
    game.StartStage();
    game.RunUntil<RacePlayState>(60);
    game.Run(5);                       // until the banner of the controls has gone
    print("race");
    print("pause");                    // being minimised has paused it
    game.Press("exit");
    game.RunUntil<StoryState>(60);
    game.Run(2);
    print("map");
    game.Type("escape");
    game.Press("garage");
    game.Run(2);
    print("garage");
}
