// Folders stand on floors (docs/README.md). This reads the sources and names each line that breaks one of the three rules.
#include <algorithm>
#include <doctest/doctest.h>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <map>
#include <optional>
#include <set>
#include <sstream>

namespace
{
using Sources = std::map<std::string, std::string>;    // the text of each file, by its path below src/
using Complaints = std::vector<std::string>;

// From the bottom. Folders of one row may include each other.
const std::vector<std::set<std::string>> floors = {
    {"engine", "rezo", "rezoai"},
    {"foundation"},
    {"core", "data", "persistence"},
    {"flow"},
    {"vehicle"}, {"track"}, {"driving"}, {"render"}, {"audio"}, {"carmodel"},          // the world
    {"services"}, {"economy"}, {"campaign"}, {"store"},                                // what the player has and may do
    {"race"},
    {"account", "guidance", "garage", "settings", "raceui", "timedevents", "multiplayer"},                    // and every screens/ folder
    {"app", "devtools", "server"},
};

// "race/screens/A.cpp" gives "race". Any other file directly below src/ has no slash and comes
// back whole, which matches no floor and so leads to a complaint.
std::string FolderOf(const std::string& path)
{
    return path == "main.cpp" ? "app" : path.substr(0, path.find('/'));
}

// The floor is the index of the row, so rows that share a source line still differ: vehicle is 4,
// track 5, driving 6. An unknown folder gives nullopt, not 0, because 0 is the floor of the
// libraries.
std::optional<int> FloorOfFolder(const std::string& folder)
{
    const auto found = std::ranges::find_if(floors, [&](const auto& row) { return row.contains(folder); });
    return found == floors.end() ? std::nullopt : std::optional(int(found - floors.begin()));
}

// Read at program start, after floors, which is defined above it. The row with "garage" has to
// stay, or this would dereference an empty optional.
const int screensFloor = *FloorOfFolder("garage");

bool IsAmongScreens(const std::string& path)
{
    return path.find("/screens/") != path.npos;
}

bool IsSpare(const std::string& path)                  // the game does without it
{
    return path.find("/spare/") != path.npos;
}

// A screens/ folder lifts a file but does not lower it: store is 13, store/screens 15, and app
// stays at 16 either way. Unknown folders count as 0 here; CheckSources reports the files in them
// separately.
int FloorOf(const std::string& path)
{
    return std::max(FloorOfFolder(FolderOf(path)).value_or(0), IsAmongScreens(path) ? screensFloor : 0);
}

// Compares in lower case, so that race/Race.h and race/RaceEvents.h fit the folder "race". The
// path is a copy because it is changed in place. tolower needs an unsigned char, as negative
// values are undefined for it.
bool IsFrontHeader(std::string path)
{
    std::ranges::transform(path, path.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    const std::string named = FolderOf(path) + "/" + FolderOf(path);
    return path == named + ".h" || path == named + "events.h";
}

std::vector<std::string> LinesOf(const std::string& text)
{
    std::vector<std::string> lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);)
        lines.push_back(line);
    return lines;
}

// Only our own headers, each by its path below src/, however the line spells it.
std::vector<std::string> IncludesOf(const std::string& path, const Sources& sources)
{
    std::vector<std::string> includes;
    for (const std::string& line : LinesOf(sources.at(path)))
    {
        if (!line.starts_with("#include"))
            continue;
        // If the line has neither sign, npos + 1 wraps round to 0 and the whole line is taken as a
        // name, which matches no source.
        const size_t begin = line.find_first_of("\"<") + 1;
        const std::string name = line.substr(begin, line.find_first_of("\">", begin) - begin);
        // From driving/A.cpp, "../race/Standings.h" becomes race/Standings.h. A name that already
        // is a path below src/ wins over this one, and headers of libraries match neither and drop
        // out.
        const std::string beside = (std::filesystem::path(path).parent_path() / name).lexically_normal();
        if (sources.contains(name) || sources.contains(beside))
            includes.push_back(sources.contains(name) ? name : beside);
    }
    return includes;
}

std::string AdviceOn(const std::string& header)
{
    if (IsAmongScreens(header))
        return "Rules know no screens: raise an event, or open the screen by a function of its subsystem's front header.";
    return fmt::format("Declare what you need in the front header of {0}/ (the one named like the folder), use an event or an "
                       "argument, or move the plain record or base class down.", FolderOf(header));
}

// What a front header includes reaches the file below as well, so it is judged as if that file had included it.
void CheckIncludes(const std::string& file, const std::string& through, const Sources& sources, std::set<std::string>& seen,
                   Complaints& complaints)
{
    // file is the one being judged and through is the header being read; they are equal in the
    // first call. For economy/A.cpp, store/Store.h is higher but a front header, so it is
    // followed, and store/Shelf.h inside it is reported as coming through it.
    for (const std::string& header : IncludesOf(through, sources))
    {
        // Only higher headers enter seen. That names each of them at most once for a file, and
        // ends the recursion when front headers include each other.
        if (FloorOf(header) <= FloorOf(file) || !seen.insert(header).second)
            continue;
        // Asked before the front header, so foundation and the libraries may not use even those
        // from above.
        if (FloorOf(file) <= FloorOfFolder("foundation"))
            complaints.push_back(fmt::format("{} includes {}, but foundation and the libraries never look up. Hand in what it needs "
                                             "as an argument or a hook.", file, header));
        else if (IsFrontHeader(header))
            CheckIncludes(file, header, sources, seen, complaints);
        else if (through == file)
            complaints.push_back(fmt::format("{} includes {}, which stands on a higher floor. {}", file, header, AdviceOn(header)));
        else
            complaints.push_back(fmt::format("{} gets {} from a higher floor through {}. A front header holds declarations and "
                                             "plain records: take that include out of it, and declare there what lower floors "
                                             "need.", file, header, through));
    }
}

// Works on the text line by line: the class has to start its line and name BaseContext on the same
// one to be recognised.
bool DeclaresScreen(const std::string& text)
{
    return std::ranges::any_of(LinesOf(text), [](const std::string& line)
    {
        return line.starts_with("class ") && line.find(": public BaseContext") != line.npos;
    });
}

// Gathers every complaint instead of stopping at the first, in the order of the paths, since
// Sources is a sorted map.
Complaints CheckSources(const Sources& sources)
{
    Complaints complaints;
    for (const auto& [file, text] : sources)
    {
        if (!FloorOfFolder(FolderOf(file)))
        {
            complaints.push_back(fmt::format("{} stands on no floor. Move it into a subsystem, or give its folder a floor in "
                                             "tests/floors/Floors.cpp and docs/README.md.", file));
            // The other rules compare floors, which this file does not have.
            continue;
        }
        // New for each file: a header already reported for one file must be reported for the next
        // as well.
        std::set<std::string> seen;
        CheckIncludes(file, file, sources, seen, complaints);
        // Spare headers are looked for apart from the floors, because they are forbidden on the
        // same floor too: store/A.cpp may not include store/spare/Till.h, while another file in
        // spare/ may.
        for (const std::string& header : IncludesOf(file, sources))
            if (IsSpare(header) && !IsSpare(file))
                complaints.push_back(fmt::format("{} includes {}, which nobody used until now. Move what the game needs out of "
                                                 "spare/, with its tests.", file, header));
        // store/A.h stands on 13 and is caught, store/screens/A.h on 15 is not. The folder flow is
        // exempt although it lies below the screens.
        if (FloorOf(file) < screensFloor && FolderOf(file) != "flow" && DeclaresScreen(text))
            complaints.push_back(fmt::format("{} declares a screen among rules. Move it to {}/screens/.", file, FolderOf(file)));
        if (FloorOf(file) > 0 && file.ends_with("Events.h") && !IsFrontHeader(file))
            complaints.push_back(fmt::format("{} is not named after its subsystem. Events lie in one header for each, like "
                                             "race/RaceEvents.h.", file));
    }
    return complaints;
}

// The path is relative, so the tests have to be started in the folder that contains src/;
// elsewhere the iterator throws. Keys are cut to the part below src/, the form that the includes
// use.
Sources ReadSources()
{
    Sources sources;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src"))
        if (entry.path().extension() == ".h" || entry.path().extension() == ".cpp")
        {
            std::ostringstream text;
            // For an empty file this sets the fail bit of text, but str() still returns an empty
            // string, so the file is kept and checked like the others.
            text << std::ifstream(entry.path()).rdbuf();
            sources[entry.path().lexically_relative("src")] = text.str();
        }
    return sources;
}
}

TEST_CASE("every file keeps to its floor")
{
    const Sources sources = ReadSources();
    // Without any sources there would be no complaints and the test would pass, so it first makes
    // sure that the right folder was read.
    REQUIRE(sources.contains("main.cpp"));
    // FAIL_CHECK carries on, so one run shows all broken lines.
    for (const std::string& complaint : CheckSources(sources))
        FAIL_CHECK(complaint);
}

TEST_CASE("texts and layouts lie under the name of their subsystem")
{
    // stem() gives "flow" for both flow.json and a folder flow, so text files and layout folders
    // go through the same check.
    for (const char* place : {"content/Texts/EN", "content/Texts/RU", "content/Layouts"})
        for (const auto& entry : std::filesystem::directory_iterator(place))
            if (!FloorOfFolder(entry.path().stem()))
                FAIL_CHECK(fmt::format("{} belongs to no subsystem. Put it under the name of the folder in src/ that uses it: "
                                       "content/Texts/EN/flow.json, content/Layouts/flow/.", entry.path().string()));
}

TEST_CASE("a broken floor is named")
{
    // The house itself must cause no complaint, since the count below includes whatever it adds.
    const Sources house = {
        {"race/Race.h", "#include \"track/Road.h\""}, {"race/RaceEvents.h", ""}, {"race/Standings.h", ""}, {"track/Road.h", ""},
        {"store/Store.h", "#include \"store/Shelf.h\""}, {"store/Shelf.h", ""}, {"store/screens/Shop.h", ""},
        {"core/CoreEvents.h", ""}, {"garage/Lift.h", ""}, {"app/Loop.h", ""}, {"store/spare/Till.h", ""},
    };
    // A null complaint means the include is allowed. driving may include race/Race.h, as it is a
    // front header and the track/Road.h inside it, on 5, lies below driving on 6. Each forbidden
    // case is built to break one rule only.
    const struct { const char *file, *text, *complaint; } cases[] = {
        {"race/A.cpp",          "#include \"store/Shelf.h\"",         nullptr},
        {"driving/A.cpp",       "#include \"race/Race.h\"",           nullptr},
        {"data/A.cpp",          "#include \"race/RaceEvents.h\"",     nullptr},
        {"store/screens/A.cpp", "#include \"garage/Lift.h\"",         nullptr},
        {"store/screens/A.h",   "class A : public BaseContext",       nullptr},
        {"driving/A.cpp",       "#include \"race/Standings.h\"",      "driving/A.cpp includes race/Standings.h"},
        {"driving/A.cpp",       "#include \"../race/Standings.h\"",   "driving/A.cpp includes race/Standings.h"},
        {"vehicle/A.cpp",       "#include <track/Road.h>",            "vehicle/A.cpp includes track/Road.h"},
        {"garage/A.cpp",        "#include \"app/Loop.h\"",            "garage/A.cpp includes app/Loop.h"},
        {"economy/A.cpp",       "#include \"store/Store.h\"",         "gets store/Shelf.h from a higher floor through store/Store.h"},
        {"foundation/A.cpp",    "#include \"core/CoreEvents.h\"",     "never look up"},
        {"store/A.cpp",         "#include \"store/screens/Shop.h\"",  "Rules know no screens"},
        {"store/A.h",           "class A : public BaseContext",       "Move it to store/screens/"},
        {"store/OfferEvents.h", "",                                   "not named after its subsystem"},
        {"store/A.cpp",         "#include \"store/spare/Till.h\"",    "Move what the game needs out of spare/"},
        {"store/spare/A.cpp",   "#include \"store/spare/Till.h\"",    nullptr},
        {"attic/A.cpp",         "",                                   "attic/A.cpp stands on no floor"},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.file), ": ", std::string(c.text));
        // A new copy for each case, so that files of earlier cases do not linger.
        Sources sources = house;
        sources[c.file] = c.text;
        const Complaints complaints = CheckSources(sources);
        // Exactly one complaint, so a line reported twice fails as well. REQUIRE ends the test on
        // a mismatch, before complaints[0] is read from what may be an empty list.
        REQUIRE(complaints.size() == (c.complaint ? 1 : 0));
        if (c.complaint)
            CHECK_MESSAGE(complaints[0].find(c.complaint) != std::string::npos, complaints[0]);
    }
}
