// Reads the served files as a player's game would, which names in the log whatever it can't use.
#include "carmodel/looks/CarCustomization.h"
#include "data/records/CarRecords.h"
#include "data/records/StageRecords.h"
#include "data/tuning/Tuning.h"
#include "data/updates/ContentCache.h"
#include "engine/Resources.h"
#include "engine/render/Texture.h"
#include "server/ContentFolder.h"
#include "track/level/LevelData.h"
#include "track/road/TrackData.h"

// What the game would pass over without a word. Nothing for a good one.
static const char* FaultOfServed(std::string_view kind, const std::filesystem::path& file, const std::optional<std::string>& bytes)
{
    const auto isNamedLike = [&file](const ISchema* table) { return table->RecordType().name == file.stem().string(); };
    if (!bytes)
        return "is too large, or cannot be read";
    if (kind == "Images" && !DecodePicture(*bytes, CDNManagerImages::largestSide))
        return "is damaged, or has too many pixels";
    return kind == "Database" && std::ranges::none_of(AllTables(), isNamedLike) ? "is no table of the game" : nullptr;
}

static void ReadLevels()
{
    std::set<std::string> levels;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
        levels.insert(stage.levelResourcePath);
    for (const std::string& level : levels)
        if (const std::string text = CDNManagerStages::GetAsTextByResourcePath(level); text.starts_with('<'))
            LimitedTrack::LevelData::LoadDownloaded(level);
        else if (!text.empty())
            TrackData::Load(level);
}

void ContentFolder::Check() const
{
    if (!std::filesystem::exists(m_folder))
        return;
    const Folders before = GetFolders();
    Folders ofPlayer = before;
    ofPlayer.data = m_folder.parent_path() / "check";
    SetFolders(ofPlayer);
    size_t bytesOfAll = 0;
    for (const std::string_view kind : ContentCache::kinds)
        for (const std::filesystem::path& file : FilesOf(kind))
        {
            const std::optional<std::string> bytes = ReadFile(m_folder / kind / file, ContentCache::MostBytes);
            bytesOfAll += ContentCache::bytesOfEntry + (bytes ? bytes->size() : 0);
            if (const char* fault = FaultOfServed(kind, file, bytes))
                LogError(fmt::format("{}/{} {}", kind, file.string(), fault));
            else if (const auto place = ContentCache::PathOf(kind, file.string()); place && kind != "Images")
                WriteFileWhole(*place, ContentCache::Encode(*bytes));
        }
    if (bytesOfAll > ContentCache::mostBytesOfAll)
        LogError(fmt::format("The content has {} MB, and may have {}", bytesOfAll >> 20, ContentCache::mostBytesOfAll >> 20));
    ApplyDownloadedContent(true);
    ReadLevels();
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        CarCustomization::GetConfig(car.prefabName);
    SetFolders(before);
    std::error_code error;
    std::filesystem::remove_all(ofPlayer.data, error);
    LoadTables();
    LoadTuning();
}
