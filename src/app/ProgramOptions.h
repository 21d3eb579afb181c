#pragma once
// What the program can be told on the command line.
#include "engine/device/Window.h"
#include <functional>
#include <optional>
#include <string>
#include <vector>

class WebCall;
struct WebAnswer;
struct WebRequest;

struct PictureRequest
{
    float time = 0;                        // seconds of race time
    std::string file;
};

struct DrivenRun                           // by tools/playtest or a test, which has given it a data folder of its own
{
    std::function<WebCall(WebRequest, std::function<void(const WebAnswer&)>)> network;     // carries the requests to the server
    bool updatesContent = false;
    std::function<void()> editTables;                  // before anything of the game reads them
};

struct ProgramOptions
{
    WindowOptions window;
    std::optional<int> stage;              // starts this race at once, with default settings and a profile in memory
    std::optional<int> seed;
    bool autopilot = false;                // the AI drives the player's car
    bool fast = false;                     // as fast as the machine allows
    std::optional<float> seconds;          // stops after that much race time
    std::vector<PictureRequest> pictures;
    std::string report;                    // a JSON file that tells what happened
    std::string sound;                     // a WAV file with all that the player would have heard
    bool guided = false;                   // with tutorials and the story's hints, as the command line always starts it
    std::vector<std::string> servers;      // asked for the configuration; none: the game runs a server of its own
    bool offline = false;                  // no server at all
    bool help = false;
    bool hasCrashed = false;               // just now; this run only tells it
    std::optional<DrivenRun> driven;

    // One frame is one step of 0.02 s on every clock, so the same call gives the same race.
    bool HasStepClock() const { return fast || window.headless || !pictures.empty() || !sound.empty(); }
    int SeedOfRun() const;                 // of all chance: another one at each start, unless the run is to repeat
    bool StartsRace() const { return stage || autopilot; }
    bool HasPlayer() const { return !HasStepClock() && !window.offscreen; }            // who sees a window, and when it is gone
    bool IsForPlayer() const { return !StartsRace() && !hasCrashed && HasPlayer(); }                // his own profile, kept on the disk
};

extern const char* const programHelp;
inline constexpr const char* crashedOption = "--crashed";      // for the game alone

// Nothing when something is wrong with them, told in `error`.
std::optional<ProgramOptions> ReadOptions(const std::vector<std::string>& arguments, std::string& error);
