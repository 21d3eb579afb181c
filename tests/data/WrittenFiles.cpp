// What people write by hand in content/: the game passes over what it does not know there, so a misspelt field does nothing.
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "foundation/Texts.h"
#include "foundation/XMLHelpers.h"
#include <doctest/doctest.h>
#include <nlohmann/json.hpp>
#include <pugixml.hpp>

namespace
{
using Json = nlohmann::json;

// The record that each file of a folder is read into; the first that fits. Others hold a template, like those in Scenes.
struct WrittenFile { std::string_view path, record; };
// Paths are compared as beginnings, so a longer one must stand before a shorter one that it starts
// with. If "Cars/" came first, Cars/Rims/x.json would be checked as a CarShape. An entry without
// an ending, such as Settings/PoliceModeSettings, takes every JSON file whose path starts that
// way.
constexpr WrittenFile writtenFiles[] = {
    {"Car.json",                       "BatchMeshConfig"},
    {"CarModelConfig.json",            "CarModelConfig"},
    {"Cars/Kits/",                     "CarKit"},
    {"Cars/Physics/",                  "CarPhysics"},
    {"Cars/Rims/",                     "CarRim"},
    {"Cars/",                          "CarShape"},
    {"ControlsSetup.json",             "ControlsSetup"},
    {"Cutscenes/Ending.json",          "EndingShots"},
    {"Cutscenes/",                     "CameraTrack"},
    {"DB/Cars/Configs/RimShared",      "RimSharedConfig"},
    {"DB/Cars/Configs/",               "CarSharedConfig"},
    {"Flares/",                        "CompoundFlareData"},
    {"Icons/",                         "IconRecipe"},
    {"InputSystem/ControllerIcons/",   "InputControllerIcons"},
    {"InputSystem/",                   "ActionsRecord"},
    {"Levels/",                        "TrackData"},
    {"Materials/Surfaces/",            "REZOSurfaceTemplate"},
    {"Materials/",                     "MaterialFile"},
    {"Prefabs/Cars/BodyPartPoints/",   "CarPartPoints"},
    {"Prefabs/Cars/Effects/Resources", "CarEffectResources"},
    {"Prefabs/Race/Gates.json",        "GateRecipes"},
    {"Prefabs/TrackSegments/",         "SeasonRecipe"},
    {"Prefabs/Workshop.json",          "WorkshopRecipe"},
    {"QualityDatabase.json",           "QualityDatabase"},
    {"Roads.json",                     "RoadRecipes"},
    {"Settings/ComputerDrivers.json",  "ComputerField"},
    {"Settings/Cutscenes.json",        "CutsceneLists"},
    {"Settings/Leagues.json",          "LeagueRules"},
    {"Settings/LocalTraffic.json",     "LocalTrafficList"},
    {"Settings/PoliceModeSettings",    "PoliceModeSettings"},
    {"Settings/RivalsSettings.json",   "RivalsSettings"},
    {"Settings/TrafficData.json",      "TrafficData"},
    {"Sounds/Cars/Resources.json",     "CarSoundResources"},
    {"Sounds/Events/",                 "SoundEventAsset"},
    {"Sounds/Playlists.json",          "Playlists"},
    {"Sounds/SoundConfiguration.json", "SoundConfiguration"},
    {"UI/LoaderScreens/",              "IconRecipe"},
    {"VinylSystemConfig.json",         "VinylSystemConfig"},
};

// Tables, layouts and texts have checks of their own, and the build reads the recipes of clips.
constexpr std::string_view checkedElsewhere[] = {"DB/", "Layouts/", "Texts/", "Sounds/Clips/"};

// Walks the chain of registered types from the last one back and compares simple names, so the
// first match from that end wins. An unknown name throws, which ends the test case instead of
// passing over the file.
const Type& RecordCalled(std::string_view name)
{
    for (const TypeEntry* entry = TypeEntry::last; entry; entry = entry->before)
        if (SimpleName(entry->type.name) == name)
            return entry->type;
    throw std::logic_error(fmt::format("There is no record {}", name));
}

// Components have a chain of their own and are found by the name they are registered under, which
// need not be the name of their type.
const Type& ComponentCalled(std::string_view name)
{
    for (const TemplateComponent* component = TemplateComponent::last; component; component = component->before)
        if (component->name == name)
            return component->type;
    throw std::logic_error(fmt::format("There is no component {}", name));
}

// FAIL_CHECK notes the failure and goes on, so one run lists every misspelling it finds in all the
// files.
void CheckRecord(const std::string& file, const std::string& text, const Type& type)
{
    for (const std::string& misspelt : FindMisspelt(text, type))
        FAIL_CHECK(fmt::format("content/{}: {} has no such field or value: {}", file, type.name, misspelt));
}

// Takes a template node apart: its own fields are checked against Header, each component against
// the type it names, and each child by the same method again.
void CheckTemplate(const std::string& file, const Json& node)
{
    // Works on a copy, since the components and children taken out here are still read from the
    // node below.
    Json header = node;
    for (const char* other : {"template", "components", "children"})
        header.erase(other);
    CheckRecord(file, header.dump(), RecordCalled("Header"));
    // Each component is copied so that "type" can be erased from it. That key chooses the record
    // to check against and is not checked as a field of it, so it has to be read before it goes. A
    // component without it makes the JSON library throw.
    for (Json component : node.value("components", Json::array()))
    {
        const auto name = component["type"].get<std::string>();
        component.erase("type");
        CheckRecord(file, component.dump(), ComponentCalled(name));
    }
    // A node without children gives an empty array, and there the recursion ends.
    for (const Json& child : node.value("children", Json::array()))
        CheckTemplate(file, child);
}

// The root says which record it is.
void CheckXml(const std::string& file, const std::string& text)
{
    // Parsed here only to learn the name of the root; the search for misspelt fields gets the text
    // itself. A text that is not well-formed XML ends the case.
    pugi::xml_document document;
    REQUIRE(document.load_string(text.c_str()));
    const Type& type = RecordCalled(document.document_element().name());
    for (const std::string& misspelt : XMLHelpers::FindMisspelt(text, type))
        FAIL_CHECK(fmt::format("content/{}: {} has no such field: {}", file, type.name, misspelt));
}
}

TEST_CASE("no field of the files in content is misspelt")
{
    const auto& content = GetFolders().content;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(content))
    {
        // Relative to content, as the paths in both tables are written.
        const std::string file = entry.path().lexically_relative(content).string();
        const auto beginsWith = [&file](std::string_view path) { return file.starts_with(path); };
        // The iterator yields folders as well; whatever cannot be read counts as an empty text.
        const std::string text = ReadFile(entry.path()).value_or("");
        const auto written = std::ranges::find_if(writtenFiles, beginsWith, &WrittenFile::path);
        // The order of these branches matters. XML goes by its root, whatever its folder. The
        // table of records is asked before checkedElsewhere, so DB/Cars/Configs/ is checked here
        // although the rest of DB/ is passed over. What is left must be a template, and its JSON
        // may contain comments.
        if (file.ends_with(".xml"))
            CheckXml(file, text);
        else if (!file.ends_with(".json"))
            continue;
        else if (written != std::end(writtenFiles))
            CheckRecord(file, text, RecordCalled(written->record));
        else if (std::ranges::none_of(checkedElsewhere, beginsWith))
            CheckTemplate(file, Json::parse(text, nullptr, true, true));
    }
}
