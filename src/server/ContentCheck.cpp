// Reads the served files as a player's game would, which names in the log whatever it can't use.
#include "carmodel/looks/CarCustomization.h"
#include "data/records/CarRecords.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "data/tuning/Tuning.h"
#include "data/updates/ContentCache.h"
#include "engine/Resources.h"
#include "engine/render/Texture.h"
#include "foundation/XMLHelpers.h"
#include "server/ContentFolder.h"
#include "track/level/LevelData.h"
#include "track/road/TrackData.h"
#include <nlohmann/json.hpp>
#include <ranges>

namespace
{
// What it holds; nothing where no game asks for such a file.
const Type* RecordIn(std::string_view kind, const std::string& name, const std::string& text)
{
    // The kind decides first, and for some kinds the name or the first character too. What no
    // branch takes is looked up among the tables.
    if (kind == "Localization")
        return TypeOf<LanguageList>();
    // Levels come in two formats, and a '<' at the start marks the XML one. ReadLevels tells them
    // apart in the same way.
    if (kind == "Stages")
        return text.starts_with('<') ? TypeOf<LimitedTrack::LevelData>() : TypeOf<TrackData>();
    if (kind == "CarCustomization")
        return FindResource("DB/Cars/Configs/" + name, {".json"}) ? TypeOf<CarSharedConfig>() : nullptr;
    if (kind == "Common")
        return name == "GlobalParams" ? TypeOf<GlobalParams>() : name == "CarTuning" ? TypeOf<TuningData>() : nullptr;
    // A table's file is named after its record type, so the stem alone finds it.
    const auto table = std::ranges::find(AllTables(), name, [](const ISchema* t) { return t->RecordType().name; });
    return table == AllTables().end() ? nullptr : &(*table)->StoredType();
}

struct Misspelt
{
    // The closing quote or bracket keeps a longer word from matching: Raec" is not found in
    // "Raecing".
    std::string word, what;                            // the word as it ends in the file
};

// Of "items.3.tagg", and of "items.3.kind: Raec is not in ..".
std::string WordAt(const std::string& place)
{
    // In the second example this cuts out Raec, from behind the colon to the next space. Without a
    // space the rest of the text is taken.
    if (const size_t colon = place.find(": "); colon != place.npos)
        return place.substr(colon + 2, place.find(' ', colon + 2) - colon - 2);
    // Without a dot, rfind gives npos, and npos + 1 is 0, so the whole place is the word.
    return place.substr(place.rfind('.') + 1);
}

// Misspelt names come first in the result, then unknown texts and languages, then a reserved text.
// The order matters, since TellFaults tells just the first few.
std::vector<Misspelt> FindMisspeltIn(const std::string& text, const Type& record)
{
    std::vector<Misspelt> all;
    if (text.starts_with('<'))
        for (const std::string& element : XMLHelpers::FindMisspelt(text, record))
            all.push_back({element + ">", "the game has no such value: " + element});
    else if (nlohmann::json::accept(text, true))       // else its reader says what is wrong
        for (const std::string& place : FindMisspelt(text, record))
            all.push_back({WordAt(place) + '"', "the game has no such value: " + place});
    // It stays empty for records of other types, so the search for reserved texts further down
    // finds nothing there.
    LanguageList list;
    if (&record == TypeOf<LanguageList>() && FromPlainJson(text, list))
        for (const LanguageItem& item : list.items)
        {
            if (!LocDB::HasKey(item.tag))
                all.push_back({item.tag + '"', fmt::format("the game has no text {}; only your tables can show it", item.tag)});
            for (const PlainKeyValuePair& translation : item.keyValuePairs)
                if (!LocDB::Instance().GetTable(translation.key))
                    all.push_back({translation.key + '"', fmt::format("the game has no language {}", translation.key)});
        }
    // Stops at the first such text, so a file with many of them gets a single message about it.
    const auto unused = std::ranges::find_if(list.items, CDNManagerLocalization::IsOfGameAlone, &LanguageItem::tag);
    if (unused != list.items.end())
        all.push_back({unused->tag + '"', fmt::format("{} is always the game's own, like all texts of account.json", unused->tag)});
    return all;
}

// What the game would pass over without a word.
void TellFaults(std::string_view kind, const std::filesystem::path& file, const std::optional<std::string>& bytes)
{
    // The fault is joined to the file's name without a gap, so each one brings its own leading
    // space or comma. It is cut at 300 characters, since it may quote the file.
    const auto tell = [&](std::string_view fault) { LogError(fmt::format("{}/{}{:.300}", kind, file.string(), fault)); };
    if (!bytes)
        return tell(" is too large, or cannot be read");
    // Pictures have no record to compare with, so decoding them is the whole check.
    if (kind == "Images")
        return DecodePicture(*bytes, CDNManagerImages::largestSide) ? void() : tell(" is damaged, or has too many pixels");
    // The stem drops folder and extension: "sub/GlobalParams.json" is checked as GlobalParams.
    const Type* record = RecordIn(kind, file.stem().string(), *bytes);
    if (!record)
        return tell(" has a name that no game asks for");
    constexpr size_t mostTold = 5;
    for (const Misspelt& misspelt : FindMisspeltIn(*bytes, *record) | std::views::take(mostTold))
        tell(fmt::format(", line {}: {}", LineOf(misspelt.word, *bytes), misspelt.what));
}
}

static void ReadLevels()
{
    // Several stages may name the same level; the set has each loaded once.
    std::set<std::string> levels;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
        levels.insert(stage.levelResourcePath);
    // A level without any text is passed over. What the loaders return is not used: they are
    // called for what they write to the log.
    for (const std::string& level : levels)
        if (const std::string text = CDNManagerStages::GetAsTextByResourcePath(level); text.starts_with('<'))
            LimitedTrack::LevelData::LoadDownloaded(level);
        else if (!text.empty())
            TrackData::Load(level);
}

// Works in two passes. The first looks at each file alone and puts it where a game would keep its
// download; the second loads the lot through the game's own readers, which finds what shows up
// only when files are used together.
void ContentFolder::Check() const
{
    if (!std::filesystem::exists(m_folder))
        return;
    const Folders before = GetFolders();
    Folders ofPlayer = before;
    // A folder beside the content, "srv/check" for "srv/content", so that the trial downloads
    // don't mix with those in the usual data folder.
    ofPlayer.data = m_folder.parent_path() / "check";
    SetFolders(ofPlayer);
    size_t bytesOfAll = 0;
    for (const std::string_view kind : ContentCache::kinds)
        for (const std::filesystem::path& file : FilesOf(kind))
        {
            const std::optional<std::string> bytes = ReadFile(m_folder / kind / file, ContentCache::MostBytes);
            // Each file costs a fixed amount beside its bytes, so many tiny files can pass the
            // limit too. One that can't be read counts with that amount alone.
            bytesOfAll += ContentCache::bytesOfEntry + (bytes ? bytes->size() : 0);
            TellFaults(kind, file, bytes);
            // Pictures are left out, as TellFaults has decoded them already.
            if (const auto place = ContentCache::PathOf(kind, file.string()); place && bytes && kind != "Images")
                WriteFileWhole(*place, ContentCache::Encode(*bytes));
        }
    if (bytesOfAll > ContentCache::mostBytesOfAll)
        LogError(fmt::format("The content has {} MB, and may have {}", bytesOfAll >> 20, ContentCache::mostBytesOfAll >> 20));
    // Must follow the loop, which writes the files that are applied here, and precede the queries
    // below, which ask for stages and cars.
    ApplyDownloadedContent(true);
    ReadLevels();
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        CarCustomization::GetConfig(car.prefabName);
    // The folders go back first, so that the tables and the tuning below are loaded from the usual
    // place and no longer from the trial one.
    SetFolders(before);
    std::error_code error;
    std::filesystem::remove_all(ofPlayer.data, error);
    LoadTables();
    LoadTuning();
}
