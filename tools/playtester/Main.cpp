// tools/playtest: the game without a player. docs/playtest.md tells what it does.
#include "app/Program.h"
#include "flow/ScreenSample.h"
#include "flow/UIUtils.h"
#include "playtester/Beyond.h"
#include "playtester/FrameWatch.h"
#include "playtester/Haste.h"
#include "playtester/Kills.h"
#include "playtester/LeagueSeason.h"
#include "playtester/Monkey.h"
#include "playtester/Races.h"
#include "playtester/ScreenChecks.h"
#include "playtester/Script.h"
#include "playtester/Widgets.h"
#include "race/StandInDriver.h"
#include <charconv>
#include <iostream>
#include <map>
#include <nlohmann/json.hpp>

namespace
{
// Only a text for the reader: what is accepted stands in the table of commands below, so a new
// option has to be entered in both.
const char* const usage = R"(tools/playtest screens [--list] [--out DIR | --no-pictures] [--language RU] [--size 1024x768] [NAME ...]
tools/playtest script FILE [--out DIR] [--data DIR] [--offline | --server URL] [--guided] [--interruptions]
                           [--clumsy] [--language RU] [--size 1024x768]      - does each line of the input as it comes
tools/playtest career [--seed 7] [--chapters 1] [--won 42] [--beyond 10] [--clumsy] [--offline] [--report FILE] [--data DIR]
tools/playtest monkey [--seed 7] [--steps 20000] [--language RU] [--drawn] [--offline]
tools/playtest haste [--offline] [NAME ...]
tools/playtest races [--seed 7] [--times 500] [--seconds 20] [--drawn] [--size 480x270] [--language RU] [--offline]
tools/playtest league [--times 30] [--veteran] [--clumsy] [--data DIR]
tools/playtest kills --data DIR [--seed 7] [--times 1000] [--won 42] [--bits]
)";

// The command line after the command's name. Options are kept with their dashes but without the =
// of the table, and one that takes no value is stored with an empty text, so Has is the way to ask
// for it.
struct Arguments
{
    std::map<std::string, std::string> options;
    std::vector<std::string> names;

    bool Has(const std::string& option) const { return options.contains(option); }
    std::string Text(const std::string& option, const std::string& otherwise) const { return Has(option) ? options.at(option) : otherwise; }

    // The parameter is both the default and the result: without the option it comes back
    // untouched. The number must reach to the end of the text, so 12x throws, because reading
    // stops at the x.
    int Number(const std::string& option, int number) const
    {
        const std::string text = Text(option, "");
        if (Has(option) && (text.empty() || std::from_chars(text.data(), text.data() + text.size(), number).ptr != text.data() + text.size()))
            throw std::invalid_argument(option + " takes a whole number");
        return number;
    }

    std::filesystem::path Pictures() const { return Text("--out", (GetFolders().made.parent_path() / "screens").string()); }

    // Lays the options over what the command has chosen for itself. Guidance and interruptions can
    // only be added, so a career keeps both without being asked; language, data, offline and
    // server are replaced in any case.
    DriverOptions ForDriver(DriverOptions driver) const
    {
        driver.language = Text("--language", "EN");
        driver.data = Text("--data", "");
        driver.guided |= Has("--guided");
        driver.interruptions |= Has("--interruptions");
        driver.offline = Has("--offline");
        driver.server = Text("--server", "");
        // Looked up before a Driver is built, so that a mistyped language ends with the usage text
        // and not in a running game.
        if (!FindResource("Texts/" + driver.language + "/flow", {".json"}))
            throw std::invalid_argument("There are no texts in " + driver.language);
        // Both numbers must be read: 1024 alone gives one and is refused. Without --size the
        // command's own width and height stay.
        const bool isRead = !Has("--size") || std::sscanf(options.at("--size").c_str(), "%dx%d", &driver.width, &driver.height) == 2;
        // The limits hold for each side, so 1x100 fails by its smaller one. Sizes that were not
        // read are not looked at.
        if (!isRead || std::min(driver.width, driver.height) < 2 || std::max(driver.width, driver.height) > 8192)
            throw std::invalid_argument("--size takes pixels, like 1024x768");
        return driver;
    }
};

bool Screens(const Arguments& arguments)
{
    // Listing builds no Driver, so it needs no start of the game.
    if (!arguments.Has("--list"))
        return CheckScreens(arguments.ForDriver({}), arguments.names, arguments.Has("--no-pictures") ? "" : arguments.Pictures());
    for (const ScreenSampleEntry* sample : ChooseSamples(arguments.names))
        fmt::print("{}\n", sample->name);
    return true;
}

// Each line is done as it comes, and a mistake ends nothing: so a person plays from a terminal, with a look between.
bool PlayByHand(const Arguments& arguments)
{
    // Pictures are on from the beginning, as nobody knows yet whether a later line will ask for
    // one.
    Driver game(arguments.ForDriver({.display = Display::Pictures}));
    for (std::string line; std::getline(std::cin, line);)
    {
        // The failure is an empty text when the line succeeded, and then only the game's time is
        // printed.
        const std::string failure = RunScript(game, line, arguments.Text("--out", "."));
        fmt::print("{}{}{}\n", failure, failure.empty() ? "" : "; ", UIUtils::FormatTime(float(game.clocks.realTime)));
        // Whoever sends the lines may wait for this answer before the next one, so it must not
        // stay in the buffer.
        std::fflush(stdout);
    }
    return true;
}

bool Script(const Arguments& arguments)
{
    if (arguments.names.size() != 1)
        throw std::invalid_argument("script takes one file");
    const std::string& file = arguments.names[0];
    // Set before the ways part, so it holds for a file and for lines typed by hand.
    StandInDriver::isClumsy = arguments.Has("--clumsy");
    if (file == "-")
        return PlayByHand(arguments);
    // Read as a whole before the game starts, both to report a bad path at once and to see whether
    // pictures are wanted.
    const std::optional<std::string> script = ReadFile(file);
    if (!script)
        throw std::invalid_argument("Cannot read " + file);
    // The word "picture" anywhere in the text is enough to get a display; other scripts run
    // without one.
    Driver game(arguments.ForDriver({.display = script->find("picture") == script->npos ? Display::None : Display::Pictures}));
    const std::string failure = RunScript(game, *script, arguments.Text("--out", "."));
    if (!failure.empty())
        fmt::print("{}ERROR {}\n", DescribeScreens(), failure);
    return failure.empty();
}

// The report is also written of a career that got stuck.
bool PlayCareer(const Arguments& arguments)
{
    Driver game(arguments.ForDriver({.autopilot = true, .interruptions = true, .guided = true}));
    Career career(game, arguments.Number("--seed", 1));
    StandInDriver::isClumsy = arguments.Has("--clumsy");
    career.stagesWonBefore = arguments.Number("--won", 0);
    // Lives outside the try, so the diary can still be read when Play throws halfway. If the
    // career itself gets stuck, this stays empty and the report has no such part.
    std::optional<Beyond> beyond;
    bool hasEnded = true;
    try
    {
        career.Play(arguments.Number("--chapters", 0));
        if (const int hours = arguments.Number("--beyond", 0); hours > 0)
            beyond.emplace(game, career, arguments.Number("--seed", 1)).Play(hours);
    }
    catch (const std::runtime_error& error)
    {
        // Only runtime errors are taken for a stuck career. A malformed number is an
        // invalid_argument, passes by and ends in main with the usage text.
        fmt::print("{}ERROR {}\n", DescribeScreens(), error.what());
        hasEnded = false;
    }
    const CareerReport report = career.report();
    fmt::print("{} of {} chapters, {} of {} races won, {:.0f} minutes of racing and {:.0f} of waiting, at most {} tries, {} cars\n",
               report.chaptersDone, report.chapters, report.wins, report.races, report.raceMinutes, report.waitMinutes,
               report.mostTriesAtOneStage, report.carsOwned);
    // The ordered kind of JSON keeps the keys as they are written here, which makes two reports
    // easy to compare.
    nlohmann::ordered_json text = {
        {"chapters", report.chapters}, {"chaptersDone", report.chaptersDone}, {"races", report.races}, {"wins", report.wins},
        {"raceMinutes", report.raceMinutes}, {"waitMinutes", report.waitMinutes}, {"mostTriesAtOneStage", report.mostTriesAtOneStage},
        {"carsOwned", report.carsOwned}, {"screensSeen", report.screensSeen}, {"errors", report.errors}};
    if (beyond)
    {
        beyond->diary().PrintSummary();
        text["beyond"] = beyond->diary().ToPlainJson();
        // A player who was pestered makes the run fail, even if he came to the end.
        hasEnded &= !beyond->diary().WasPestered();
    }
    if (arguments.Has("--report") && !WriteOutput(arguments.Text("--report", ""), text.dump(2) + "\n"))
        throw std::runtime_error("Cannot write the report: is its folder writable?");
    return hasEnded;
}

bool PlayMonkey(const Arguments& arguments)
{
    const int seed = arguments.Number("--seed", 1), steps = arguments.Number("--steps", 2000);
    // Blank and not None: the monkey refuses to work without a window.
    const Display display = arguments.Has("--drawn") ? Display::EveryFrame : Display::Blank;
    Driver game(arguments.ForDriver({.display = display, .width = 480, .height = 270, .interruptions = true}));
    Monkey monkey(game, seed);
    monkey.Play(steps);
    // Reached only when nothing was found; a broken rule leaves Play as an exception and main
    // prints it.
    fmt::print("{} steps from the seed {}. He has been in:\n", steps, seed);
    for (const std::string& place : monkey.seen())
        fmt::print("    {}\n", place);
    return true;
}

bool PlayRaces(const Arguments& arguments)
{
    const bool isDrawn = arguments.Has("--drawn");
    // Declared before the Driver, which holds a reference to it in afterFrame and so must be
    // destroyed first.
    FrameWatch watch;
    DriverOptions driver{.autopilot = true};
    if (isDrawn)
    {
        // Has to happen before the Driver creates its graphics context, as Mesa looks at the
        // variable then.
        setenv("MESA_SHADER_CACHE_DISABLE", "1", 1);   // as after a fresh installation
        driver.display = Display::EveryFrame;
        driver.afterFrame = [&watch] { watch.AfterFrame(); };
    }
    Driver game(arguments.ForDriver(driver));
    // Only a result of 0 counts as success. The watch is handed on only when frames are drawn,
    // since otherwise nothing feeds it.
    return DriveRaces(game, arguments.Number("--seed", 1), arguments.Number("--times", 100), float(arguments.Number("--seconds", 300)),
                      isDrawn ? &watch : nullptr) == 0;
}

bool PlayInLeague(const Arguments& arguments)
{
    Driver game(arguments.ForDriver({.autopilot = true}));
    StandInDriver::isClumsy = arguments.Has("--clumsy");
    PlayLeague(game, arguments.Number("--times", 30), arguments.Has("--veteran"));
    return true;
}

bool KillCareers(const Arguments& arguments)
{
    // There is no default folder here, because the profile in it is killed and damaged on purpose.
    if (!arguments.Has("--data"))
        throw std::invalid_argument("kills needs a folder of its own for the profile");
    PlayAndKill({.data = arguments.options.at("--data"), .seed = arguments.Number("--seed", 1), .kills = arguments.Number("--times", 100),
                 .stagesWonBefore = arguments.Number("--won", 15), .onlyBitsChange = arguments.Has("--bits")});
    return true;
}

// One row for each command. The options are those that RunCommand lets through for it; any other
// word with two dashes is refused.
const struct Command
{
    std::string_view name;
    bool (*run)(const Arguments& arguments);
    std::vector<std::string> options;                  // a trailing = takes a value
} commands[] = {
    {"screens", Screens, {"--list", "--out=", "--no-pictures", "--language=", "--size="}},
    {"script", Script, {"--out=", "--data=", "--offline", "--server=", "--guided", "--interruptions", "--clumsy", "--language=", "--size="}},
    {"career", PlayCareer, {"--seed=", "--chapters=", "--won=", "--beyond=", "--clumsy", "--offline", "--report=", "--data="}},
    {"league", PlayInLeague, {"--times=", "--veteran", "--clumsy", "--data="}},
    {"kills", KillCareers, {"--data=", "--seed=", "--times=", "--won=", "--bits"}},
    {"monkey", PlayMonkey, {"--seed=", "--steps=", "--language=", "--drawn", "--offline"}},
    {"haste", [](const Arguments& arguments) { return PressInHaste(arguments.ForDriver({}), arguments.names); }, {"--offline"}},
    {"races", PlayRaces, {"--seed=", "--times=", "--seconds=", "--drawn", "--language=", "--size=", "--offline"}},
};

bool RunCommand(const std::vector<std::string>& words)
{
    // With no words the search is skipped, as there is no first one to read; an unknown name ends
    // at the same place.
    const Command* command = words.empty() ? std::end(commands) : std::ranges::find(commands, words[0], &Command::name);
    if (command == std::end(commands))
        throw std::invalid_argument("What shall it do?");
    Arguments arguments;
    // In "script a.txt --out pics", a.txt becomes a name, and --out matches "--out=" and takes
    // pics, so i moves on by one more. A last --out without a value matches neither form and
    // throws. A single dash counts as a name, which is how script is told to read the input. Of a
    // repeated option the last value stays.
    for (size_t i = 1; i < words.size(); ++i)
    {
        const std::string& word = words[i];
        if (!word.starts_with("--"))
            arguments.names.push_back(word);
        else if (std::ranges::count(command->options, word + "=") && i + 1 < words.size())
            arguments.options[word] = words[++i];
        else if (std::ranges::count(command->options, word))
            arguments.options[word];
        else
            throw std::invalid_argument(word + " is unknown here, or lacks its value");
    }
    return command->run(arguments);
}
}

// Returns 0 for success, 1 for a failed run or a fault in the log, and 2 for wrong arguments.
int main(int argc, char** argv)
{
    KeepFreedMemory();
    // The last 0 leaves a value alone that the caller has already set.
    setenv("SDL_NO_SIGNAL_HANDLERS", "1", 0);          // or Ctrl+C would only ask the game to quit, and the player would go on
    bool hasErrors = false;                            // also those of a game that starts or ends
    const Subscription log = Logged().Subscribe([&hasErrors](LogLevel level, std::string_view message) { hasErrors |= IsFault(level, message); });
    try
    {
        // The order matters: the command's Driver is gone when RunCommand returns, so hasErrors
        // already includes what was logged while the game ended.
        return RunCommand({argv + 1, argv + argc}) && !hasErrors ? 0 : 1;
    }
    catch (const std::invalid_argument& error)
    {
        // Must stand before the general catch, which would take it too. Commands throw this type
        // for wrong input, because it brings the usage text.
        fmt::print(stderr, "{}\n{}", error.what(), usage);
        return 2;
    }
    catch (const std::exception& error)
    {
        fmt::print("ERROR {}\n", error.what());
        return 1;
    }
}
