// A player who cannot keep his hands still: any key, any click, gamepad in and out, other windows, other sizes, at any moment.
// All of it comes through SDL, as on a desktop. RESTLESS_SEED=7 tries another player, RESTLESS_DRAWN=1 draws all his races.
#include "campaign/screens/WorldMapRootState.h"
#include "engine/Random.h"
#include "engine/device/Window.h"
#include "flow/Game.h"
#include "flow/GameUI.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"
#include "race/RaceEvents.h"
#include "race/RaceManager.h"
#include "raceui/RaceStates.h"
#include "raceui/RaceUI.h"
#include <SDL.h>

namespace
{
void PushWindowEvent(SDL_WindowEventID what)
{
    SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = Uint8(what)}};
    SDL_PushEvent(&event);
}

void PushKey(SDL_Scancode key, bool down)
{
    SDL_Event event{.key = {.type = down ? SDL_KEYDOWN : SDL_KEYUP, .state = Uint8(down), .keysym = {key, SDL_GetKeyFromScancode(key)}}};
    SDL_PushEvent(&event);
}

size_t CountComponents()
{
    size_t count = 0;
    for (const auto& scene : LoadedScenes())
        for (const SceneObject* root : scene->roots())
            count += root->GetAllInChildren<Component>(true).size();
    return count;
}

struct RestlessPlayer : Game
{
    RandomSequence random{getenv("RESTLESS_SEED") ? atoi(getenv("RESTLESS_SEED")) : 1};
    SDL_Joystick* gamepad = nullptr;
    int races = 0;
    bool hadGamepad = false, sawPause = false, sawResult = false;
    Subscription built = GlobalEventSystem<BeforeRaceStartedEvent>::Subscribe([this](auto&) { ++races; });

    explicit RestlessPlayer(GraphicsBackend drawing) : Game(drawing) { PlayerCar::isDrivenByAI = false; }

    void Hit(SDL_Scancode key, int frames = 1)
    {
        PushKey(key, true);
        Run(float(frames) * Time::FixedStep);
        PushKey(key, false);
        Run(Time::FixedStep);
    }

    void HitAnyKey()
    {
        constexpr SDL_Scancode keys[] = {SDL_SCANCODE_ESCAPE, SDL_SCANCODE_ESCAPE, SDL_SCANCODE_RETURN, SDL_SCANCODE_UP, SDL_SCANCODE_DOWN,
                                         SDL_SCANCODE_LEFT, SDL_SCANCODE_RIGHT, SDL_SCANCODE_SPACE, SDL_SCANCODE_LSHIFT, SDL_SCANCODE_C};
        Hit(keys[random.Next(int(std::size(keys)))], random.Next(1, 12));
    }

    void ClickAnywhere()
    {
        const int x = random.Next(int(WindowSize().x)), y = random.Next(int(WindowSize().y));
        for (const Uint32 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP})
        {
            SDL_Event event{.button = {.type = type, .button = SDL_BUTTON_LEFT, .x = x, .y = y}};
            SDL_PushEvent(&event);
            Run(Time::FixedStep);
        }
    }

    void PlugGamepad(bool in)
    {
        if (in && !gamepad)
            gamepad = SDL_JoystickOpen(SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, 15, 0));
        if (in || !gamepad)
            return;
        const SDL_JoystickID id = SDL_JoystickInstanceID(gamepad);
        SDL_JoystickClose(std::exchange(gamepad, nullptr));
        for (int i = SDL_NumJoysticks(); i-- > 0;)
            if (SDL_JoystickGetDeviceInstanceID(i) == id)
                SDL_JoystickDetachVirtual(i);
    }

    void UseGamepad()
    {
        if (!gamepad)
            return;
        const int button = random.Next(15);
        SDL_JoystickSetVirtualAxis(gamepad, random.Next(SDL_CONTROLLER_AXIS_MAX), Sint16(random.Next(-32768, 32768)));
        for (const int down : {1, 0})
        {
            SDL_JoystickSetVirtualButton(gamepad, button, Uint8(down));
            Run(Time::FixedStep);
        }
    }

    // Driving to the finish would take too long.
    void EndRace()
    {
        if (!States::IsCurrent<RacePlayState>() || Time::GetTimeScale() == 0)
            return;
        RaceGameCtx::EndRaceForOneCar(*RaceGameCtx::SafeGetPlayerCar()->racerCar);
        Run(float(random.Next(5)));
    }

    void Fidget()
    {
        constexpr SDL_WindowEventID windowEvents[] = {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_MINIMIZED};
        switch (random.Next(16))
        {
        case 0: return PlugGamepad(!gamepad);
        case 1: return PushWindowEvent(windowEvents[random.Next(2)]);
        case 2: case 3: return ComeBack();
        case 4: return SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), random.Next(1, 400), random.Next(1, 300));
        case 5: return random.Next(4) == 0 ? EndRace() : Run(0.3f);
        case 6: case 7: return ClickAnywhere();
        case 8: case 9: case 10: return UseGamepad();
        default: return HitAnyKey();
        }
    }

    void ComeBack()
    {
        PushWindowEvent(SDL_WINDOWEVENT_RESTORED);
        PushWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
    }

    bool IsAskedToQuit() const { return ContextOwner::current() && ContextOwner::current()->IsActive<UIModalWindowContext>(); }

    // Wherever he has got to, back and "exit" lead to the list of races.
    bool FindsTheWayHome()
    {
        ComeBack();
        PlugGamepad(false);
        SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 320, 180);
        for (int tries = 0; tries < 30 && (!States::IsCurrent<WorldMapRootState>() || IsAskedToQuit()); ++tries)
        {
            if (ContextOwner::current() && ContextOwner::current()->IsActive<UIInGameMenuWindowContext>())
                Press("exit");
            else
                Hit(SDL_SCANCODE_ESCAPE);
            Run(0.5f);
        }
        Run(0.5f);
        return States::IsCurrent<WorldMapRootState>() && Time::GetTimeScale() == 1 && !GameUI::IsLocked() && !LoadingScreen::isShown();
    }

    void Play(int raceCount)
    {
        size_t componentsAtHome = 0;
        while (races < raceCount)
        {
            CAPTURE(races);
            for (int i = random.Next(4); i > 0; --i)
                Hit(random.Next(2) ? SDL_SCANCODE_DOWN : SDL_SCANCODE_RIGHT);
            Press("start");
            if (random.Next(3) == 0 && RunUntil<RacePlayState>(8))
                EndRace();
            for (int i = random.Next(150); i > 0 && !States::IsCurrent<WorldMapRootState>(); --i)
            {
                Fidget();
                hadGamepad |= Input::HasGamepad();
                sawPause |= Time::GetTimeScale() == 0;
                sawResult |= States::IsCurrent<RaceResultState>();
            }
            REQUIRE(FindsTheWayHome());
            REQUIRE(errors == 0);
            componentsAtHome = componentsAtHome ? componentsAtHome : CountComponents();
            REQUIRE(CountComponents() < componentsAtHome + 20);        // cars differ a little
        }
        if (raceCount < 10)
            return;
        CHECK(hadGamepad);                             // or he has tried less than it seems
        CHECK(sawPause);
        CHECK(sawResult);
    }
};
}

TEST_CASE("no race crashes, sticks or leaves anything behind, whatever the player does")
{
    const auto drawing = getenv("RESTLESS_DRAWN") ? GraphicsBackend::OpenGL : GraphicsBackend::None;
    for (const auto& [backend, races] : {std::pair{drawing, 50}, {GraphicsBackend::OpenGL, 3}})
    {
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        REQUIRE(OpenWindow({.width = 320, .height = 180, .offscreen = true}));
        RestlessPlayer(backend).Play(races);
        StopGraphics();
        CloseWindow();
    }
}
