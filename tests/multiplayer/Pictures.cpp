// The players' pictures, and the files that the league leaves behind.
#include "engine/render/Texture.h"
#include "multiplayer/League.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "persistence/Persistence.h"
#include "services/UserProfileSaveData.h"
#include "support/Folder.h"

namespace
{
// Checks which picture is shown for a player, how often it is fetched, and what replaces one that
// cannot be used. The fixture paints small striped files into a temporary folder and points the
// game at it, so that the game's own pictures can be told apart. Its AvatarOf turns the loading
// callback into a plain return value, and the tests then compare sprites, ids, widths and request
// counts. In a painted picture red grows by the given step from pixel to pixel and wraps at 256,
// which makes the stripes.
std::string StripedPng(int side, int stripes)
{
    Picture picture{side, side};
    for (int i = 0; i < side * side; ++i)
        picture.pixels.push_back({uint8_t(i * stripes), uint8_t(i / side * 7), 40});
    return EncodePng(picture);
}

// With small pictures in place of the game's own.
struct PicturedPlayer : LeaguePlayer
{
    TemporaryFolder made;

    PicturedPlayer()
    {
        const auto paint = [this](const std::string& name, int stripes)
        {
            const std::filesystem::path file = made.path / "UI/Multiplayer" / (name + ".png");
            std::filesystem::create_directories(file.parent_path());
            WriteFileWhole(file, StripedPng(32, stripes));
        };
        // Ids 0 to 14 get steps from 3 to 115, all different, so no two of these pictures are
        // alike.
        for (int id = 0; id < 15; ++id)
            paint(fmt::format("Avatars/{}", id), 3 + 8 * id);
        paint("SeasonCovers/1", 1);
        paint("SeasonBackgrounds/1", 2);
        // The base class has already run the game for a second here. Only the middle folder is
        // replaced; content and data stay as they were.
        SetFolders({GetFolders().content, made.path, GetFolders().data});
    }

    // Waits up to 20 seconds for the callback and returns null if nothing has come by then.
    SpriteRef AvatarOf(const MpPlayerInfoBase& player)
    {
        SpriteRef shown;
        player.LoadAvatar([&](SpriteRef sprite) { shown = sprite; });
        RunUntil([&] { return shown != nullptr; }, 20);
        return shown;
    }
};
}

TEST_CASE_FIXTURE(PicturedPlayer, "one of the game's own pictures is recognised, and fetched once")
{
    Enter();
    const std::string address = Rename("", MultiplayerAvatars::GetAvatarSpriteBytes(MultiplayerAvatars::GetAvatarSprite(7)))->iconUrl;
    // The id need not be known as soon as the server has answered, so it is waited for.
    CHECK(RunUntil([&] { return MultiplayerAvatars::GetAvatarId(address) == 7; }, 20));
    const auto top = Top();
    CHECK(AvatarOf(top->players->back()) == MultiplayerAvatars::GetAvatarSprite(7));
    CHECK(network.Count(address) == 1);

    AvatarOf(top->players->front());                   // a computer driver, and they share the game's pictures
    CHECK(MultiplayerAvatars::GetAvatarId(top->players->front().iconUrl) == 3);

    // 48 pixels wide, so its texture cannot be mistaken for a painted one of 32.
    const std::string custom = Rename("", StripedPng(48, 5))->iconUrl;
    CHECK(AvatarOf(manager().playerProfile())->texture->width() == 48);
    CHECK(MultiplayerAvatars::GetAvatarId(custom) == -1);
}

TEST_CASE_FIXTURE(PicturedPlayer, "a picture that is damaged, huge, missing or slow gives way to one of the game's own")
{
    Enter();
    const auto top = Top();
    const std::vector<RestMpPlayerInfo>& players = *top->players;
    OnServer([&](Sql& sql)
    {
        sql.Run("UPDATE files SET bytes = SUBSTR(bytes, 1, 60) WHERE name = ?", players[0].iconUrl);
        sql.Run("UPDATE files SET bytes = ? WHERE name = ?", SqlBlob{StripedPng(1025, 0)}, players[1].iconUrl);
        sql.Run("DELETE FROM files WHERE name = ?", players[2].iconUrl);
    });
    network.slowSeconds = 11;
    network.Break(Trouble::Slow, players[3].iconUrl);
    // The replacement depends on the player's id alone, so the expected sprite can be named here.
    for (size_t i = 0; i < 4; ++i)
        CHECK(AvatarOf(players[i]) == MultiplayerAvatars::GetFakeAvatarSprite(players[i].playerId));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(PicturedPlayer, "the picture of the social network is uploaded once, and kept")
{
    Enter();
    Record<UserProfileSaveData>().SetFBLoggedData("someone", "token");
    WriteFileWhole(Service<ServerLink>().folder() / "signin/picture.png", StripedPng(64, 9));
    // Counted after the first entry, so that only requests made from here on matter.
    const int changes = network.Count("/mp/changeProfile");
    for (int i = 0; i < 3; ++i)
        Enter(), Run(2);
    CHECK(network.Count("/mp/changeProfile") == changes + 1);
    CHECK(manager().playerProfile().avatarSprite()->texture->width() == 64);

    // A second profile object that knows only what has been saved, as after a start.
    MpUserProfile afterRestart;
    afterRestart.Load();
    CHECK(afterRestart.facebookAvatar);
}

TEST_CASE_FIXTURE(PicturedPlayer, "seasons take turns with their pictures, and leave them for the next start")
{
    // From season 1 on the pictures go 1, 2, 3 and round again, so season 7 is back at 1; season 0
    // keeps 0.
    for (const auto& [season, picture] : {std::pair{0, 0}, {3, 3}, {4, 1}, {6, 3}, {7, 1}})
        CHECK(MultiplayerUtils::CorrectSeasonCoverId(season) == picture);
    CHECK_FALSE(MultiplayerUtils::GetCachedSeasonCover());
    // Season 4 leads to picture 1, the only cover and background that the fixture has painted.
    MultiplayerUtils::CacheSeasonPreviewImages(4);
    CHECK(MultiplayerUtils::GetCachedSeasonCover());
    CHECK(MultiplayerUtils::GetCachedSeasonBackground());
}
