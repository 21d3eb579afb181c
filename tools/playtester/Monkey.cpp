/*
 * Pokes at the game with random keys, clicks, gamepad moves and window events, and checks a few
 * rules after every step. For each profile Play begins a new game, prepares it, restarts and then
 * calls Fidget, with a search for the way home or a compared restart now and then. Whatever is
 * wrong is thrown, and Play adds the step and the profile to it. All choices come from one seeded
 * generator, so one draw more or less changes everything after it.
 */
#include "playtester/Monkey.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "driving/PlayerCar.h"
#include "economy/Economy.h"
#include "economy/cars/CarTrade.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/ui/controls/InputField.h"
#include "flow/BaseGameState.h"
#include "flow/LoadSceneState.h"
#include "guidance/Guidance.h"
#include "persistence/Persistence.h"
#include "playtester/Deals.h"
#include "playtester/Widgets.h"
#include "race/Race.h"
#include "raceui/RaceStates.h"
#include <SDL.h>
#include <map>

namespace
{
// One in four of these is a restart instead, so about one in 600 steps. With 2000 steps each of
// the five profiles gets 400, hence two or three such breaks.
constexpr int stepsBetweenWaysHome = 150;              // on average
constexpr float longestLock = 60;                      // seconds; a request to the server has timed out by then

// The money is set before the cars are bought from it. A car that has drawings is not bought,
// whatever it costs: he gets all its drawings instead. Of the others he buys the visible ones
// below 50,000.
void MakeWealthy()
{
    Service<PlayerManager>().AddExperience(PlayerManager::GetMaxExperience());
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_LevelUp));      // forty windows
    MoneyManager::main().SetSoft(400'000);
    MoneyManager::main().SetHard(300);
    for (const char* item : {"fuel", "booster_nitro", "booster_time", "container_10", "container_12", "container_13"})
        Service<Inventory>().Add(InventoryUtils::Create(item, 3));
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (car.drawingsCount > 0)
            Service<Inventory>().Add(InventoryUtils::Create(InventoryIDs::GetCarDrawingStringId(car.id()), car.drawingsCount));
        else if (car.isVisible && car.creditsCost < 50'000)
            CarTrade::Buy(car.id());
}

// Everything is spent, on cars and on parts that are still under way.
void MakeBroke()
{
    // Wealth comes first, as the parts below have to be paid for; the money is cut down only after
    // the last purchase.
    MakeWealthy();
    for (const UpgradeName kind : availableUpgradeNames)
    {
        Service<UpgradeService>().FastInstallUpgradeForCar(Economy::lastSelectedCarId(), kind, 4);
        BuyUpgrade(Economy::lastSelectedCarId(), kind);
    }
    MoneyManager::main().SetSoft(40);
    MoneyManager::main().SetHard(1);
    // ChangeFuel takes a difference, so minus the present amount leaves exactly zero, which the
    // rule on fuel still allows.
    Service<FuelService>().ChangeFuel(-Service<FuelService>().currentFuel());
}

void MakeFamous()                                      // every way from the map is open: events, the league, free rides, special races
{
    MakeWealthy();
    WinSampleStages(45);
}

// He plays an equal share of his steps from each. A row makes its profile out of a fresh one.
const struct { const char* name; void (*prepare)(); bool guided = false; } monkeyProfiles[] = {
    {"new", [] {}},
    {"wealthy", MakeWealthy},
    {"broke", MakeBroke},
    {"famous", MakeFamous},
    {"newcomer", [] {}, true},
};

// What must hold after every step.
const struct { const char* broken; bool (*holds)(); } monkeyRules[] = {
    {"the game is in no state", [] { return States::current != nullptr; }},
    {"money or fuel is below zero", [] { return std::min({Economy::totalSoft(), Economy::totalHard(), Service<FuelService>().currentFuel()}) >= 0; }},
    {"the player owns no car", [] { return Economy::ownedCarsCount() > 0 || !TutorialHelper::IsFullyCompleted(); }},
};

// Only the message is queued and the real window stays as it is. SDL copies the event, so the
// local one may go.
void PushWindowEvent(SDL_WindowEventID what)
{
    SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = Uint8(what)}};
    SDL_PushEvent(&event);
}

// Sends both, as either a lost focus or a minimized window may have come before.
void ComeBack()
{
    PushWindowEvent(SDL_WINDOWEVENT_RESTORED);
    PushWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
}

void Resize(int width, int height)
{
    SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), width, height);
}

bool IsAtHome()
{
    // The screens are asked for only in the map state; in any other the null makes the answer no.
    const ContextOwner* screens = States::IsCurrent<WorldMapState>() ? ContextOwner::ofState() : nullptr;
    return screens && (!screens->CanGoBack() || screens->IsEndContext()) && !LoadingScreen::isShown();
}
}

// Keeps the window's size, to which GoHome returns, and the number of errors so far, so that only
// new ones count against the game.
Monkey::Monkey(Driver& game, int seed) : m_game(game), m_random(seed), m_windowSize(WindowSize()), m_errorsBefore(game.errors)
{
    if (!SDL_GL_GetCurrentWindow())
        throw std::logic_error("The monkey needs a driver with a display");
    // SDL otherwise drops joystick input while the window has no focus, and the monkey often takes
    // the focus away.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
}

Monkey::~Monkey()
{
    PlugGamepad(false);
}

void Monkey::Play(int steps)
{
    for (const auto& profile : monkeyProfiles)
    {
        m_game.SetGuided(profile.guided);
        m_game.StartAnew();
        // Cleared for each profile, or a new beginning in an earlier one would silence the
        // comparison in Restart.
        m_beganAnew = false;
        profile.prepare();
        m_game.Restart();                              // the first screen shows what was prepared
        // Outside the try, so that the message can name the step. A failure in the last GoHome
        // shows the full share, such as 400.
        int step = 0;
        try
        {
            // The division drops the rest: 2003 steps also give 400 to each profile, and fewer
            // than five give none, only the way home.
            for (; step < steps / int(std::size(monkeyProfiles)); ++step)
            {
                Fidget();
                if (m_random.Next(stepsBetweenWaysHome) == 0)
                    m_random.Next(4) == 0 ? Restart() : GoHome();
            }
            GoHome();
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error(fmt::format("step {} from the profile '{}': {}", step, profile.name, error.what()));
        }
    }
}

void Monkey::Fidget()
{
    constexpr SDL_Scancode keys[] = {
        SDL_SCANCODE_ESCAPE, SDL_SCANCODE_ESCAPE, SDL_SCANCODE_RETURN, SDL_SCANCODE_UP, SDL_SCANCODE_DOWN, SDL_SCANCODE_LEFT,
        SDL_SCANCODE_RIGHT, SDL_SCANCODE_SPACE, SDL_SCANCODE_LSHIFT, SDL_SCANCODE_C, SDL_SCANCODE_TAB, SDL_SCANCODE_Q, SDL_SCANCODE_E};
    // Pixels within the window as it is now, which may not be its first size.
    const auto anywhere = [this] { return Vector2{m_random.Next(int(WindowSize().x)), m_random.Next(int(WindowSize().y))}; };
    // Of twenty draws six fall to the keys. Coming back has three against one for leaving, so the
    // game is not mostly in the background.
    switch (m_random.Next(20))
    {
    case 0: PlugGamepad(!m_gamepad); break;
    case 1: PushWindowEvent(m_random.Next(2) ? SDL_WINDOWEVENT_FOCUS_LOST : SDL_WINDOWEVENT_MINIMIZED); break;
    case 2: case 3: case 4: ComeBack(); break;
    // The share of the present size is applied to the first one, so sizes do not drift. For a
    // first width of 480, a point in the middle gives 0.5 * 1.25 * 480 = 300, and one more pixel
    // keeps the window from being empty.
    case 5: { const Vector2 size = anywhere() / WindowSize() * 1.25f * m_windowSize; Resize(1 + int(size.x), 1 + int(size.y)); break; }
    case 6: m_random.Next(4) == 0 ? EndRace() : m_game.Run(0.3f); break;
    // Mostly it types a letter beyond ASCII, a tag and a placeholder, which upsets code that takes
    // typed text for markup or a format.
    case 7: m_random.Next(8) == 0 ? m_game.Later(m_random.Next(100'000)) : m_game.Write("Ж<b>{0}"); break;
    case 8: Click(anywhere()); break;
    case 9: case 10: ClickControl(); break;
    case 11: case 12: case 13: UseGamepad(); break;
    default: { const int key = keys[m_random.Next(int(std::size(keys)))]; HitKey(key, m_random.Next(1, 12)); }
    }
    Check();
}

// In each place he tries back first, then waiting, then one control after the other. From the settings only back leads home.
void Monkey::GoHome()
{
    // First everything is undone that Fidget may have left behind, so the way home is sought under
    // ordinary conditions.
    ComeBack();
    PlugGamepad(false);
    Resize(int(m_windowSize.x), int(m_windowSize.y));
    m_game.Run(0.1f);
    // Counted by place, so coming back to a screen goes on with the next control and does not
    // repeat the first.
    std::map<std::string, size_t> triesAt;
    for (int tries = 0; tries < 300; ++tries)
    {
        if (!m_game.RunUntil([] { return !InterfaceLock::IsLocked(); }, longestLock))
            throw std::runtime_error("a lock stays, in " + Whereabouts());
        Check();
        // A pause that outlives its window would show here, where time should run at its normal
        // pace.
        if (IsAtHome() && Time::GetTimeScale() != 1)
            throw std::runtime_error("time stands still, in " + Whereabouts());
        if (IsAtHome())
            return;
        if (!TutorialHelper::IsFullyCompleted() && Time::GetTimeScale() == 1 && m_random.Next(8) == 0)
            EndRace();                                 // a lesson has no other way out
        // Asked anew at each try, as the last press may have changed the screen and its controls.
        const std::vector<SceneObject*> controls = PressableControls();
        const bool isInSettings = !OpenScreens().empty() && OpenScreens().back()->object().name.starts_with("UISettingsMenu");
        // Turn 0 is back, 1 only waits, and the rest are controls from last to first. With three
        // of them the round has five turns, and turns 2, 3 and 4 press the indices 2, 1 and 0.
        const size_t turn = isInSettings ? 0 : triesAt[Whereabouts()]++ % (controls.size() + 2);
        if (turn == 0)
            HitKey(SDL_SCANCODE_ESCAPE, 1);
        else if (turn > 1)
        {
            SceneObject& control = *controls[controls.size() + 1 - turn];              // the way out is mostly the last
            // Asked before the press, after which the control may no longer exist.
            const bool isField = control.Get<InputField>() != nullptr;
            m_game.TryPress(control);
            if (isField)                               // the league lets nobody go on without a name
            {
                m_game.Write("Wanderer");
                HitKey(SDL_SCANCODE_RETURN, 1);
            }
        }
        // Gives the press half a second to take effect before the place is judged again.
        m_game.Run(0.5f);
    }
    throw std::runtime_error("there is no way home from " + Whereabouts());
}

// Records the place first, so that one where something breaks is among those seen too.
void Monkey::Check()
{
    m_seen.insert(Whereabouts());
    if (m_game.errors > m_errorsBefore)
        throw std::runtime_error("there is an error in the log, in " + Whereabouts());
    for (const auto& rule : monkeyRules)
        if (!rule.holds())
            throw std::runtime_error(fmt::format("{}, in {}", rule.broken, Whereabouts()));
    // He has found the way to quit, so the game is started again and the steps go on.
    if (QuitRequested())
        Restart();
}

// Such as a subscriber's day, which may have been queued in the last frame.
static bool IsPaidAtNextStart()
{
    // Any waiting event but this one is taken as a possible payment, and then a difference after
    // the restart proves nothing.
    const std::vector<GameEventSaveData>& waiting = Record<GameNotifySaveData>().dataBlocks;
    return std::ranges::any_of(waiting, [](const auto& event) { return event.eventType != "GameEvent_ShowRaceChainWindow"; });
}

void Monkey::Restart()
{
    ComeBack();
    // The place, the belongings and what is owed are all read before the restart, which replaces
    // the state they come from.
    const std::string place = Whereabouts();
    const Goods had = Belongings();
    const bool isOwed = IsPaidAtNextStart();
    m_game.Restart();
    // A gain is as wrong as a loss. The comparison is dropped when a payment was waiting or the
    // player began anew.
    if (const Goods has = Belongings(); has != had && !isOwed && !m_beganAnew)
        throw std::runtime_error(fmt::format("{} coins, {} gold and {} things have become {}, {} and {} by a restart, in {}",
                                             had.coins, had.gold, had.things, has.coins, has.gold, has.things, place));
}

// The key is held for the given number of frames, then released for one, so that the next press is
// seen as a new one.
void Monkey::HitKey(int scancode, int frames)
{
    const auto key = SDL_Scancode(scancode);
    for (const bool down : {true, false})
    {
        SDL_Event event{.key = {.type = down ? SDL_KEYDOWN : SDL_KEYUP, .state = Uint8(down), .keysym = {key, SDL_GetKeyFromScancode(key)}}};
        SDL_PushEvent(&event);
        m_game.Run(float(down ? frames : 1) * Time::FixedStep);
    }
}

void Monkey::Click(Vector2 pixels)
{
    for (const bool down : {true, false})
    {
        // SDL counts y from the top, the game from the bottom: in a window 270 high, y = 0 becomes
        // 269.
        SDL_Event event{.button = {.type = down ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP, .button = SDL_BUTTON_LEFT, .state = Uint8(down),
                                   .x = int(pixels.x), .y = int(WindowSize().y - 1 - pixels.y)}};
        SDL_PushEvent(&event);
        m_game.Step();
    }
}

void Monkey::ClickControl()
{
    // On a screen without controls the step passes with nothing pressed.
    if (const std::vector<SceneObject*> controls = PressableControls(); !controls.empty())
        m_game.TryPress(*controls[size_t(m_random.Next(int(controls.size())))]);
}

// A second plugging or unplugging does nothing, as m_gamepad is null exactly while none is plugged
// in.
void Monkey::PlugGamepad(bool in)
{
    if (in && !m_gamepad)
        m_gamepad = SDL_JoystickOpen(SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, 15, 0));
    if (in || !m_gamepad)
        return;
    // Taken before the handle is closed, as it is needed to find the device again.
    const SDL_JoystickID id = SDL_JoystickInstanceID(m_gamepad);
    SDL_JoystickClose(std::exchange(m_gamepad, nullptr));
    // Detaching wants an index, not an id, and indices move when a device goes. Counting down
    // leaves those still to be visited unchanged.
    for (int i = SDL_NumJoysticks(); i-- > 0;)
        if (SDL_JoystickGetDeviceInstanceID(i) == id)
            SDL_JoystickDetachVirtual(i);
}

void Monkey::UseGamepad()
{
    if (!m_gamepad)
        return;
    // The range matches the 15 buttons of the virtual gamepad.
    const int button = m_random.Next(15), axis = m_random.Next(SDL_CONTROLLER_AXIS_MAX);
    // The axis stays where it is put until a later draw moves it, so a stick may be held over many
    // steps.
    SDL_JoystickSetVirtualAxis(m_gamepad, axis, Sint16(m_random.Next(-32768, 32768)));
    for (const int down : {1, 0})
    {
        SDL_JoystickSetVirtualButton(m_gamepad, button, Uint8(down));
        m_game.Step();
    }
}

// The one thing that a person could not do. Driving to the finish would take all his steps.
void Monkey::EndRace()
{
    // Without a running race, or while it is paused, nothing happens, so callers need not ask
    // first.
    if (!States::IsCurrent<RacePlayState>() || Time::GetTimeScale() == 0)
        return;
    RaceGameCtx::EndRaceForOneCar(*RaceGameCtx::SafeGetPlayerCar()->racerCar);
    // A random wait, also none, lets the next step fall into different moments of the finish.
    m_game.Run(float(m_random.Next(8)));
}
