/*
 * Turns the command line into ProgramOptions. ReadOptions looks up each argument in two tables: a
 * flag sets a bool, and a value option hands the next argument to its reader. The first mistake
 * ends the reading with a message in `error`, and no options are returned. Checks that concern
 * several options wait until all are read.
 */
#include "app/ProgramOptions.h"
#include "engine/web/Web.h"
#include "foundation/Texts.h"
#include "race/StandInDriver.h"
#include <random>

// A raw string, so spaces and line breaks appear as typed. It is not made from the tables in
// ReadOptions: a new option needs its line here too.
const char* const programHelp = R"(./play                        the game, in a window
./play --server URL           with others, on a gameserver: https://..., or at home http://192.168.1.5:8642 (repeatable)
./play --offline              without any server
./play --seed 7               chance falls the same each time
./play --stage 500001         a chosen race at once
    --seed 7                  the same road and traffic each time
    --autopilot               the AI drives the player's car
    --clumsy                  with --autopilot: like a beginner, late and sometimes wrong
    --offscreen | --headless  draw without a display | draw nothing at all
    --size 1280x720           picture size
    --fullscreen
    --fast                    as fast as the machine allows
    --seconds 60              stop after that much race time
    --picture 12.5:shot.png   save the frame at that race time (repeatable)
    --report result.json      what happened
    --sound race.wav          what the player would have heard
With --autopilot, --offscreen, --headless, --fast, --picture or --sound too, the run begins anew, and keeps nothing.
)";

namespace
{
template<class N>
bool ReadNumber(std::string_view text, std::optional<N>& number)
{
    // Text that is no number leaves the optional empty, so callers may look at the value only
    // after true, as --seconds does.
    number = ParseNumber<N>(text);
    return number.has_value();
}

bool ReadSize(std::string_view text, WindowOptions& window)
{
    // In 1280x720 the cross is at 4, so the halves are the text before 4 and from 5 on. A half
    // that is no number becomes 0 and fails the lower limit. Without a cross, npos + 1 wraps to 0,
    // which keeps substr in range, and the check for npos refuses the text.
    const size_t cross = text.find('x');
    window.width = ParseNumber<int>(text.substr(0, cross)).value_or(0);
    window.height = ParseNumber<int>(text.substr(cross + 1)).value_or(0);
    return cross != text.npos && window.width >= 64 && window.height >= 64 && window.width <= 8192 && window.height <= 8192;
}

bool ReadServer(std::string_view text, std::vector<std::string>& servers, std::string& error)
{
    // Cuts the slashes at the end: "a//" has its last other character at 0, so one character
    // stays. Of slashes alone nothing is left, as npos + 1 is 0.
    const std::string& server = servers.emplace_back(text.substr(0, text.find_last_not_of('/') + 1));
    if (const std::string fault = WhatIsWrongWith(server); !fault.empty())
        error = fmt::format("--server {}: {}.", server, fault);
    else if (const std::optional<HomeAddress> home = ReadHomeAddress(server))
        AllowPlainHttp(*home);
    // `error` doubles as the result, so it must be empty on entry.
    return error.empty();
}

bool ReadPicture(std::string_view text, std::vector<PictureRequest>& pictures)
{
    // The first colon divides: 12.5:shot.png gives 12.5 and shot.png, and later colons belong to
    // the file name. An empty name is refused.
    const size_t colon = text.find(':');
    const std::optional<float> time = ParseNumber<float>(text.substr(0, colon));
    if (colon == text.npos || !time || colon + 1 == text.size())
        return false;
    pictures.push_back({*time, std::string(text.substr(colon + 1))});
    return true;
}
}

int ProgramOptions::SeedOfRun() const
{
    // A given seed wins. Without one, a run on the step clock takes 0 and so repeats itself, and
    // other runs draw a new seed.
    return seed ? *seed : HasStepClock() ? 0 : int(std::random_device()());
}

std::optional<ProgramOptions> ReadOptions(const std::vector<std::string>& arguments, std::string& error)
{
    ProgramOptions options{.guided = true};
    struct Flag { std::string_view name; bool* on; };
    struct Value { std::string_view name; std::function<bool(std::string_view)> read; };
    // These point into the local `options`, so the table must not outlive this call. --clumsy is
    // the exception: it sets a static of StandInDriver, which stays set afterwards.
    const Flag flags[] = {
        {"--autopilot", &options.autopilot},      {"--offscreen", &options.window.offscreen},   {"--headless", &options.window.headless},
        {"--fullscreen", &options.window.fullscreen}, {"--fast", &options.fast},                {"--help", &options.help},
        {"--offline", &options.offline},          {"--clumsy", &StandInDriver::isClumsy},
        {crashedOption, &options.hasCrashed},
    };
    // A reader returns false to refuse its text, and may put a message of its own in `error`.
    // Given twice, --picture and --server add to their lists, while for the others the later value
    // replaces the earlier.
    const Value values[] = {
        {"--stage", [&](auto text) { return ReadNumber(text, options.stage); }},
        {"--seed", [&](auto text) { return ReadNumber(text, options.seed); }},
        {"--seconds", [&](auto text) { return ReadNumber(text, options.seconds) && *options.seconds > 0; }},
        {"--size", [&](auto text) { return ReadSize(text, options.window); }},
        {"--picture", [&](auto text) { return ReadPicture(text, options.pictures); }},
        {"--sound", [&](auto text) { options.sound = text; return !text.empty(); }},
        {"--server", [&](auto text) { return ReadServer(text, options.servers, error); }},
        {"--report", [&](auto text) { options.report = text; return !text.empty(); }},
    };
    for (size_t i = 0; i < arguments.size(); ++i)
    {
        const std::string& name = arguments[i];
        const auto flag = std::find_if(std::begin(flags), std::end(flags), [&](const Flag& f) { return f.name == name; });
        if (flag != std::end(flags))
        {
            *flag->on = true;
            continue;
        }
        const auto value = std::find_if(std::begin(values), std::end(values), [&](const Value& v) { return v.name == name; });
        if (value == std::end(values))
        {
            error = fmt::format("Unknown option {}. --help lists them all.", name);
            return std::nullopt;
        }
        // The test for the last argument comes first, so ++i stays in range. It also skips the
        // value for the loop: after --stage 500001 at 0 and 1, the next name is read at 2.
        if (i + 1 == arguments.size() || !value->read(arguments[++i]))
        {
            // A reader's own message, such as that of --server, says more than this general one
            // and is kept.
            if (error.empty())
                error = fmt::format("{} does not understand '{}'. --help shows an example.", name, i < arguments.size() ? arguments[i] : "");
            return std::nullopt;
        }
    }
    // After the loop, since the two options may come in either order.
    if (options.window.headless && !options.pictures.empty())
    {
        error = "--headless draws nothing, so there is no --picture: use --offscreen";
        return std::nullopt;
    }
    // Waiting for the display would hold --fast down to its refresh rate.
    options.window.verticalSync = !options.fast;
    return options;
}
