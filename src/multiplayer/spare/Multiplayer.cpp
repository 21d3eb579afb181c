/*
 * Keeps ghosts and season pictures as files in the player's data folder, and turns server answers
 * into log text, rewards and pictures. Writers get their paths through FileInNewFolder, which
 * makes the folder first. The season pictures are copied out of the game's resources under two
 * fixed names, and later read back from there without the season's number.
 */
#include "data/records/RewardRecords.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "foundation/FileUtils.h"
#include "foundation/spare/Zip.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/RestMultiplayer.h"
#include <fmt/format.h>

// Files in the player's data folder

static std::filesystem::path FileInNewFolder(const std::filesystem::path& folder, std::string_view name)
{
    std::error_code ignored;                           // without the folder the writing fails, and that is logged
    std::filesystem::create_directories(folder, ignored);
    return folder / name;
}

std::filesystem::path MultiplayerUtils::GetGhostFilePath(std::string_view fileName)
{
    // Asking for the path already creates the folder, even when the file is only to be read.
    return FileInNewFolder(GetFolders().data / GHOST_PATH, fileName);
}

void MultiplayerUtils::SaveLastFinishGhost(std::string_view bytes)
{
    // An empty recording is not written, so the last good file stays as it was.
    if (!bytes.empty())
        FileUtils::SaveToFile(GetGhostFilePath(GHOST_LAST_RACE), bytes);
}

std::string MultiplayerUtils::LoadLastFinishGhost()
{
    return FileUtils::LoadBytesFromFile(GetGhostFilePath(GHOST_LAST_RACE));
}

std::filesystem::path MultiplayerUtils::GetPersistentDirPath()
{
    // Only names the folder and does not create it; CacheSeasonPreviewImages does that when it has
    // something to write.
    return GetFolders().data / PREVIEWS_PATH;
}

void MultiplayerUtils::CacheSeasonPreviewImages(int seasonId)
{
    CacheSeasonPreviewImages(GetSeasonBackground(seasonId), GetSeasonCover(seasonId));
}

void MultiplayerUtils::CacheSeasonPreviewImages(SpriteRef background, SpriteRef cover)
{
    // The two pictures are handled apart: if one has no sprite or no PNG in the resources, its old
    // file is left alone and the other is still written. The bytes are copied as they are, without
    // decoding.
    for (const auto& [sprite, name] : {std::pair(background, SEASON_BACKGROUND_NAME), std::pair(cover, SEASON_COVER_NAME)})
        if (const std::optional<std::string> png = sprite ? ReadResource(sprite->name, {".png"}) : std::nullopt)
            FileUtils::SaveToFile(FileInNewFolder(GetPersistentDirPath(), name), *png);
}

static SpriteRef SeasonPreview(std::string_view name)
{
    const std::filesystem::path file = MultiplayerUtils::GetPersistentDirPath() / name;
    // The name handed to the loader is ignored, because the captured path already says which file
    // to read.
    const auto load = [&](std::string_view) { return SpriteOfPicture(DecodePicture(FileUtils::LoadBytesFromFile(file))); };
    // The full path serves as the key, which keeps the background and the cover apart.
    return LoadOnce<Sprite>(file.string(), load);
}

SpriteRef MultiplayerUtils::GetCachedSeasonBackground() { return SeasonPreview(SEASON_BACKGROUND_NAME); }
SpriteRef MultiplayerUtils::GetCachedSeasonCover() { return SeasonPreview(SEASON_COVER_NAME); }

// Answers

DropReward RestMpConsolationRewardConfig::GetDropReward() const
{
    // Wraps the single reward of this answer, passed by its address, in the form that the reward
    // panels take.
    return DropReward::Create(&reward, true);
}

std::string RestMpPlayerInfo::ToString() const
{
    return fmt::format("[MP] RestPlayer: position: {}, name: {}, RP: {}, carStringId: {}, carRating: {}, isPlayer: {}",
                       playerPosition, name, playerRating, carStringId, carRating, isPlayer);
}

std::string RestMpLobbyResult::ToString() const
{
    // The two lists are given only by their sizes, to keep the text short. A missing projection
    // leaves its place empty.
    return fmt::format("Multiplayer Lobby: \nmap: {}\ntimer: {}\nleaders: {}\nnear: {}\nprojection: {}\nplayerId: {}\nname: {}\n"
                       "iconUrl: {}\nplayerRating: {}\nplayerWins: {}\nplayerBattles: {}",
                       mapId, timeUntilMapChangeSec, leaders.size(), nearPlayers.size(), projection ? projection->ToString() : "",
                       playerId, name, iconUrl, playerRating, playerWins, playerBattles);
}

std::string RestMpLobbyProjection::ToString() const
{
    // The arguments must stay in the order of the labels, as the placeholders are filled by
    // position. The reward is a record, not a plain value, and goes in as JSON.
    return fmt::format("Multiplayer Projection: \nplayerRating: {}\nplayerLeagueIndex: {}\nplayerSubLeagueIndex: {}\n"
                       "nextPlayerLeagueIndex: {}\nnextPlayerSubLeagueIndex: {}\ncsLeagueIndex: {}\ncsSubLeagueIndex: {}\n"
                       "csMinSubLeagueRp: {}\ncsMaxSubLeagueRp: {}\nplayerMinSubleagueRp: {}\nplayerMaxSubleagueRp: {}\n"
                       "progressBar: {}\ncsNextSubLeagueReward: {}\nnextSubLeagueRewardObtained: {}",
                       playerRating, playerLeagueIndex, playerSubLeagueIndex, nextPlayerLeagueIndex, nextPlayerSubLeagueIndex,
                       csLeagueIndex, csSubLeagueIndex, csMinSubLeagueRp, csMaxSubLeagueRp, playerMinSubleagueRp,
                       playerMaxSubleagueRp, progressBar, ToPlainJson(csNextSubLeagueReward), nextSubLeagueRewardObtained);
}

SpriteRef MultiplayerAvatars::CreateAvatarSpriteFromBase64(std::string_view text)
{
    // Text that is not valid Base64 gives a null sprite, so callers must be ready for one.
    const std::optional<std::vector<uint8_t>> bytes = FromBase64(text);
    return bytes ? CreateAvatarSprite(std::string(bytes->begin(), bytes->end())) : nullptr;
}
