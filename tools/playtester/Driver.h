#pragma once
// The real game, on a profile of its own and clocks that only move when told, in the hands of a person:
//
//     Driver game;
//     game.Press("garage", MenuDevice::Gamepad);         // walks the focus there
//     game.RunUntil<GarageState>(1);
//
// It acts through pointer, keys and gamepad alone, so a greyed or covered button does nothing. What it is told to do
// and cannot, it throws. One at a time. See docs/playtest.md.
#include "app/ProgramOptions.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/ui/controls/Focus.h"
#include "flow/States.h"
#include "playtester/Network.h"
#include <functional>

enum class Display : uint8_t
{
    None,
    Blank,                             // a window for the desktop's events, in which nothing is drawn
    Pictures,                          // only the frames that Look asks for are drawn
    EveryFrame,
    Window,                            // the same, on the desktop
};

struct DriverOptions
{
    Display display = Display::None;
    int width = 1280, height = 720;
    std::string language = "EN";       // of a new profile
    std::filesystem::path data;        // the profile's folder; empty: it lives in memory
    bool autopilot = false;            // the AI has the wheel in every race
    bool interruptions = false;        // what comes unasked: consent, rating, what is new, adverts, offers, posters, gifts of VIP
    std::optional<int> stage, seed;    // starts with this race, as from the command line
    bool guided = false;               // with tutorials and the story's hints, as a player has it; else he is past them all
    bool offline = false;              // no server at all
    std::string server;                // the address of one to play on; empty: the game's own, which goes by the driver's clocks
    bool updatesContent = false;       // at each start, as for a player
    std::function<void()> editTables;  // at each start, before anything of the game reads them
    double secondsSinceLastRun = 0;    // of another program on the same folder
    std::function<void()> afterFrame;
};

bool IsFault(LogLevel level, std::string_view message);        // an error in the log that a sound game does not have

class Driver
{
public:
    explicit Driver(DriverOptions options = {});
    Driver(const Driver&) = delete;
    ~Driver();

    FakeClocks clocks;
    Network network;                   // no time passes while a request is with the server
    int errors = 0;                    // in the log so far
    std::string lastError;
    bool isHasty = false;              // presses on without a look, as the second half of a double click
    Signal<std::string_view> errorLogged;

    // Quits, and starts again with what was saved. `whileAway` may boot the computer or set its date.
    void Restart(double secondsAway = 0, const std::function<void()>& whileAway = {});
    void StartAnew();                  // the same, with a fresh profile
    bool IsOffline() const { return m_options.offline; }
    void SetGuided(bool guided) { m_program.guided = guided; }     // from the next start on
    void SetServer(const std::string& address);        // the same; empty: the game's own

    // Time, in seconds
    void Step();                       // one frame of 0.02 s
    void Run(float seconds);
    void Later(double seconds);        // all clocks jump
    bool RunUntil(const std::function<bool()>& isThere, float mostSeconds);
    template<class State>
    bool RunUntil(float mostSeconds) { return RunUntil([] { return States::IsCurrent<State>(); }, mostSeconds); }
    void ChooseStage(MenuDevice device = MenuDevice::Mouse);       // from the map or a chapter to the story's next stage
    void StartStage(MenuDevice device = MenuDevice::Mouse);        // the same, and starts it
    void DriveToEnd(MenuDevice device = MenuDevice::Mouse);        // the autopilot finishes the race that is on or loading

    // Does what the film, a lesson, a speaker or a highlight asks for, in Guide.cpp. False: none of them is on the screen.
    bool FollowGuide(MenuDevice device = MenuDevice::Mouse);
    void PlayTutorials(MenuDevice device = MenuDevice::Mouse);     // from wherever they stand, until the story is open to him

    // Hands. Widgets are named as in Widgets.h, keys and buttons as in engine/input/Input.h.
    void Press(std::string_view widget, MenuDevice device = MenuDevice::Mouse);      // waits a moment for one that is still coming
    std::string TryPress(std::string_view widget, MenuDevice device = MenuDevice::Mouse);   // at once; what was in the way, or empty
    std::string TryPress(SceneObject& widget, MenuDevice device = MenuDevice::Mouse);
    void AwaitControl(std::string_view widget);        // that moment
    void Click(Vector2 pixels);
    void Type(std::string_view key);                   // "escape", "downArrow"
    void Pad(std::string_view button);                 // "buttonSouth", "dpad/down"; plugs a gamepad in if need be
    void Write(std::string_view text);                 // into the field that is being edited
    void PlugGamepad(bool in);

    // Eyes
    static SceneObject* Shown(std::string_view widget);            // null when it is hidden
    static std::string Words(std::string_view widget);             // all that can be read on it; empty when it is hidden
    static bool IsOpen(std::string_view screenOrState);            // by the name of its class
    struct Picture Look();                                         // draws a frame, or a few in a race
    void SavePicture(const std::filesystem::path& file);

private:
    void Start();
    void End();
    void Close();
    void Hit(int device, std::string_view control);
    void LookAt(const SceneObject* widget);            // what is new takes no press at first
    void LookAtFocus();
    void ClickOn(const Ref<SceneObject>& widget);
    void ScrollTo(SceneObject& widget);
    bool WalkTo(SceneObject& widget, MenuDevice device);

    DriverOptions m_options;
    ProgramOptions m_program;
    Folders m_foldersBefore = GetFolders();
    std::filesystem::path m_scratch;                   // the player's data folder when none was chosen
    bool m_isNewProfile = true, m_hasGamepad = false;
    Subscription m_log;
};

struct MenuArrow
{
    Vector2 way;
    const char* key;
    const char* button;
};
// Up and down first: sliders and their like keep left and right for themselves.
inline const MenuArrow menuArrows[] = {{{0, -1}, "downArrow", "dpad/down"}, {{0, 1}, "upArrow", "dpad/up"},
                                       {{1, 0}, "rightArrow", "dpad/right"}, {{-1, 0}, "leftArrow", "dpad/left"}};
