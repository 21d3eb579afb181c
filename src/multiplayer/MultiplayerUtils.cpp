// Names and pictures of leagues and seasons, and the files that they leave in the data folder.
#include "account/SocialManager.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Resources.h"
#include "foundation/FileUtils.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/MultiplayerManager.h"

std::string MultiplayerUtils::GetLeagueName(int subLeagueIndex)
{
    return LocDB::Get(fmt::format("#mp_league_{}", subLeagueIndex));
}

std::string MultiplayerUtils::GetLeagueDescription(int subLeagueIndex)
{
    return LocDB::Get(fmt::format("#mp_league_description_{}", subLeagueIndex));
}

int MultiplayerUtils::SubLeagueIdToIndex(std::string_view subLeagueId)
{
    const std::span<const RestMpSubLeagueConfig> all = Service<MultiplayerManager>().leaguesMeta();
    const auto found = std::ranges::find(all, subLeagueId, &RestMpSubLeagueConfig::subLeagueId);
    return found == all.end() ? -1 : int(found - all.begin());
}

SpriteRef MultiplayerUtils::GetSeasonBackground(int seasonId)
{
    return ResourcesUtils::GetMpSeasonBackground(CorrectSeasonCoverId(seasonId));
}

void MultiplayerUtils::LoadFacebookAvatar(OnAvatar onLoaded, int size)
{
    Service<SocialManager>().LoadFacebookPicture(size, [onLoaded](const std::string& file)
    {
        onLoaded(MultiplayerAvatars::CreateAvatarSprite(file));
    });
}

// Files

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
