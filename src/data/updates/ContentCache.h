#pragma once
// Content that came over the network after the game was installed, and stands before the built-in one: tables, tuning,
// texts, pictures, roads, the looks of cars. ContentUpdate.h fills it. Whatever is missing or damaged reads as empty.
#include "data/texts/LocDB.h"
#include "data/updates/ContentChecks.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "foundation/ResourcesUtils.h"
#include <filesystem>
#include <fmt/format.h>

struct ContentCache
{
    static constexpr std::string_view kinds[] = {"Database", "Common", "Stages", "Images", "Localization", "CarCustomization"};

    // Whose content counts: Career::HostOf. Each has a folder of its own, so nobody else's is ever in force.
    static inline std::string host;
    static constexpr const char* onlyBuiltIn = "none";

    static constexpr size_t MostBytes = 20'971'520;    // of a file
    static constexpr size_t mostBytesOfAll = 256 << 20;
    static constexpr size_t mostBytesOfOne = 2 * mostBytesOfAll;       // in use: its old files stay until the new ones are whole
    static constexpr size_t bytesOfEntry = 4096;       // that even an empty file takes of the disk

    static std::filesystem::path Folder();             // of that host, for this version of the game
    static std::optional<std::filesystem::path> PathOf(std::string_view tag, std::string_view name);   // nothing for a name that leads elsewhere
    static std::string Read(std::string_view tag, std::string_view name);
    static std::string Encode(std::string_view bytes); // as the cache's files are
    static std::string Decode(std::string_view bytes);
    static bool ChangesRules();                        // there is some of theirs that does more than close the server
    static void RemoveOldSaves();                      // of other versions
    static void MakeRoom();                            // where all hosts together have too much, those go that were visited longest ago
    static void RemoveAllSaves();
};

// Names are paths of built-in resources, in the form that each kind of content has on the server.

struct CDNManagerCommon
{
    static std::string GetCommonAsString(std::string_view resourcesPath);
};

struct CDNManagerStages
{
    static std::string GetAsTextByResourcePath(std::string_view resourcesPath);
};

struct CDNManagerImages
{
    static constexpr int largestSide = 2048;           // pixels; the game's own have 1920
    static constexpr int64_t mostPixels = 64 << 20;    // of all that are shown at once, 360 MB. Beyond them the built-in ones stand

    static SpriteRef GetImage(const std::string& fileName);
};

struct CDNManagerLocalization
{
    static std::vector<LanguageList> GetLanguageLists();
    static bool IsOfGameAlone(const std::string& tag); // of his saved games and data, and of who plays as him, he hears from nobody else
};

struct CDNManagerCarCustomization
{
    static std::string GetConfig(std::string_view prefabName);

    // False, and `config` as it was, when there is none or it is damaged.
    template<class T>
    static bool TryOverwrite(std::string_view prefabName, T& config)
    {
        const std::string text = GetConfig(prefabName);
        if (text.empty())
            return false;
        T changed = config;
        std::string error;
        if (FromPlainJson(text, changed, &error))
            if (const std::optional<std::string> fault = FaultOf(&changed, *TypeOf<T>()))
                error = fmt::format("in line {} {}", LineOf(*fault, text), *fault);
        if (!error.empty())
        {
            LogError(fmt::format("[CDN-Customization] GetConfig for '{}' error: {}", prefabName, error));
            return false;
        }
        config = std::move(changed);
        return true;
    }
};

// Lets what was downloaded take the place of the tables, tuning and texts that are loaded. Each by itself: a damaged one
// is logged, and the built-in one stays. Call it before anybody has read a record or a tuned value. The switches that
// close the game count only if the server has told its tuning since the program started: else nobody could play while it is off.
void ApplyDownloadedContent(bool hasServerToldTuning = false);
