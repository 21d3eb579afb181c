#include "data/records/RewardRecords.h"
#include "engine/Resources.h"
#include "foundation/FileUtils.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/RestMultiplayer.h"

// Files in the player's data folder

static std::filesystem::path FileInNewFolder(const std::filesystem::path& folder, std::string_view name)
{
    std::error_code ignored;                           // without the folder the writing fails, and that is logged
    std::filesystem::create_directories(folder, ignored);
    return folder / name;
}

std::filesystem::path MultiplayerUtils::GetGhostFilePath(std::string_view fileName)
{
    return FileInNewFolder(GetFolders().data / GHOST_PATH, fileName);
}

void MultiplayerUtils::SaveLastFinishGhost(std::string_view bytes)
{
    if (!bytes.empty())
        FileUtils::SaveToFile(GetGhostFilePath(GHOST_LAST_RACE), bytes);
}

std::string MultiplayerUtils::LoadLastFinishGhost()
{
    return FileUtils::LoadBytesFromFile(GetGhostFilePath(GHOST_LAST_RACE));
}

std::filesystem::path MultiplayerUtils::GetPersistentDirPath()
{
    return GetFolders().data / PREVIEWS_PATH;
}

void MultiplayerUtils::CacheSeasonPreviewImages(int seasonId)
{
    CacheSeasonPreviewImages(GetSeasonBackground(seasonId), GetSeasonCover(seasonId));
}

void MultiplayerUtils::CacheSeasonPreviewImages(SpriteRef background, SpriteRef cover)
{
    for (const auto& [sprite, name] : {std::pair(background, SEASON_BACKGROUND_NAME), std::pair(cover, SEASON_COVER_NAME)})
        if (const std::optional<std::string> png = sprite ? ReadResource(sprite->name, {".png"}) : std::nullopt)
            FileUtils::SaveToFile(FileInNewFolder(GetPersistentDirPath(), name), *png);
}

static SpriteRef SeasonPreview(std::string_view name)
{
    const std::filesystem::path file = MultiplayerUtils::GetPersistentDirPath() / name;
    const auto load = [&](std::string_view) { return SpriteOfPicture(DecodePicture(FileUtils::LoadBytesFromFile(file))); };
    return LoadOnce<Sprite>(file.string(), load);
}

SpriteRef MultiplayerUtils::GetCachedSeasonBackground() { return SeasonPreview(SEASON_BACKGROUND_NAME); }
SpriteRef MultiplayerUtils::GetCachedSeasonCover() { return SeasonPreview(SEASON_COVER_NAME); }

// Answers

DropReward RestMpConsolationRewardConfig::GetDropReward() const
{
    return DropReward::Create(&reward, true);
}
