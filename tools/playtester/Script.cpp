/*
 * Plays a written test against the running game and stops at the first line that goes wrong.
 * RunScript cuts a line into its first word and the rest, and RunLine turns these into a call of
 * the Driver or a helper here. A mistake is told by throwing: the helpers word it without knowing
 * the line, and RunScript puts number and line in front. Lines build on the state in which earlier
 * ones left the game, so their order matters.
 */
#include "playtester/Script.h"
#include "engine/input/KeyNames.h"
#include "playtester/Widgets.h"
#include <SDL.h>
#include <charconv>

namespace
{
constexpr float longestUntil = 30;                     // seconds

// The first word, and what follows it.
std::pair<std::string, std::string> SplitWord(std::string_view line)
{
    // Text of nothing but blanks comes out empty: the min keeps remove_prefix within its bounds,
    // and npos + 1 wraps to 0. The "\r" goes too, so a script with Windows line ends reads the
    // same.
    const auto trimmed = [](std::string_view text)
    {
        text.remove_prefix(std::min(text.find_first_not_of(" \t\r"), text.size()));
        return text.substr(0, text.find_last_not_of(" \t\r") + 1);
    };
    line = trimmed(line);
    // "tap  start keys" gives "tap" and "start keys". A line of one word has no blank, so the end
    // is its size and the rest is empty.
    const size_t end = std::min(line.find_first_of(" \t"), line.size());
    return {std::string(line.substr(0, end)), std::string(trimmed(line.substr(end)))};
}

double SecondsIn(const std::string& text)
{
    // The -1 stays if nothing is parsed. Empty text needs it: there the parser stops at the end as
    // it should, and the range test alone refuses it. That test is written as a negation so that
    // NaN fails as well.
    double seconds = -1;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data(), end, seconds).ptr != end || !(seconds >= 0 && seconds <= 1e9))
        throw std::runtime_error("it takes a number of seconds");
    return seconds;
}

std::string KeyFor(std::string name)                   // "Escape", "Down", "Q"
{
    if (!name.empty())
        name[0] = char(std::tolower(uint8_t(name[0])));
    // "Down" is tried as "down", then as "downArrow", so a script can name the arrow keys by their
    // direction.
    for (const std::string& key : {name, name + "Arrow"})
        if (KeyCalled(key) != SDL_SCANCODE_UNKNOWN)
            return key;
    throw std::runtime_error("there is no such key");
}

const char* PadButtonFor(std::string_view name)
{
    static constexpr std::pair<std::string_view, const char*> buttons[] = {
        {"South", "buttonSouth"}, {"East", "buttonEast"}, {"West", "buttonWest"}, {"North", "buttonNorth"},
        {"Up", "dpad/up"}, {"Down", "dpad/down"}, {"Left", "dpad/left"}, {"Right", "dpad/right"},
        {"Start", "start"}, {"Select", "select"}, {"LeftShoulder", "leftShoulder"}, {"RightShoulder", "rightShoulder"},
    };
    for (const auto& [written, button] : buttons)
        if (written == name)
            return button;
    throw std::runtime_error("there is no such button");
}

// One that is there but cannot be pressed is no mistake: nothing happens, and the next lines tell whether that was right.
void Tap(Driver& game, const std::string& words)
{
    const auto [widget, by] = SplitWord(words);
    if (!by.empty() && by != "keys" && by != "pad")
        throw std::runtime_error("after the name may stand 'keys' or 'pad'");
    game.AwaitControl(widget);
    if (!game.Shown(widget))
        throw std::runtime_error("there is no such widget");
    // No second word means the mouse. Since the test above has refused other words, whatever is
    // neither empty nor "keys" must be "pad" here.
    const std::string obstacle = game.TryPress(widget, by.empty() ? MenuDevice::Mouse : by == "keys" ? MenuDevice::Keys : MenuDevice::Gamepad);
    if (!obstacle.empty())
        fmt::print("'{}' {}: nothing happens\n", widget, obstacle);
}

void Expect(Driver& game, const std::string& words)
{
    const auto [widget, text] = SplitWord(words);
    // One visible widget of that name is enough, and the text may stand anywhere in its words:
    // "10" is found in "100 coins". Without a text, find answers 0, so the line asks merely
    // whether the widget is visible.
    const auto shows = [&text = text](const SceneObject* found) { return IsVisible(*found) && WordsOn(*found).find(text) != text.npos; };
    if (std::ranges::none_of(FindWidgets(widget), shows))
        throw std::runtime_error(game.Shown(widget) ? fmt::format("it reads \"{}\"", game.Words(widget)) : "there is no such widget");
}

void FocusWindow(bool isBack)
{
    // The event waits in SDL's queue until the game next polls it, so the window has not changed
    // sides yet when this returns.
    SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = Uint8(isBack ? SDL_WINDOWEVENT_FOCUS_GAINED : SDL_WINDOWEVENT_FOCUS_LOST)}};
    SDL_PushEvent(&event);
}

void RunLine(Driver& game, const std::string& command, const std::string& rest, const std::filesystem::path& pictures)
{
    // Some branches compare the rest as well, so "server" with an unknown word falls through to
    // the end and is refused like an unknown command. Blank lines and those beginning with # pass
    // without doing anything.
    if (command == "tap")
        Tap(game, rest);
    else if (command == "key")
        game.Type(KeyFor(rest));
    else if (command == "pad")
        game.Pad(PadButtonFor(rest));
    else if (command == "type")
        game.Write(rest);
    else if (command == "until")
    {
        if (!game.RunUntil([&] { return game.IsOpen(rest); }, longestUntil))
            throw std::runtime_error("it does not come");
    }
    else if (command == "wait")
        game.Run(float(std::min(SecondsIn(rest), 1e6)));
    else if (command == "later")
        game.Later(SecondsIn(rest));
    else if (command == "stage")
        game.StartStage();
    else if (command == "race")
        game.DriveToEnd();
    else if (command == "tutorials")
        game.PlayTutorials();
    else if (command == "restart")
        game.Restart(rest.empty() ? 0 : SecondsIn(rest));
    else if (command == "server" && rest == "gone")
        game.network.Break(Trouble::Gone);
    else if (command == "server" && rest == "back")
        game.network.Mend();
    else if (command == "window" && (rest == "left" || rest == "back"))
        FocusWindow(rest == "back");
    else if (command == "expect")
        Expect(game, rest);
    else if (command == "picture")
        game.SavePicture(pictures / rest);
    else if (command == "show")
        fmt::print("{}", DescribeScreens());
    else if (!command.empty() && command[0] != '#')
        throw std::runtime_error("there is no such command");
}
}

std::string RunScript(Driver& game, std::string_view script, const std::filesystem::path& pictures)
{
    // With parentheses instead of braces this would declare a function.
    std::istringstream lines{std::string(script)};
    // Errors logged before the script began are not held against it. The count is compared after
    // each line, so a new error is blamed on the line that ran when it came.
    const int errorsBefore = game.errors;
    int number = 1;
    for (std::string line; std::getline(lines, line); ++number)
        try
        {
            const auto [command, rest] = SplitWord(line);
            RunLine(game, command, rest, pictures);
            if (game.errors > errorsBefore)
                throw std::runtime_error("there is an error in the log");
        }
        catch (const std::exception& error)
        {
            return fmt::format("line {}, {}: {}", number, line, error.what());
        }
    return {};
}
