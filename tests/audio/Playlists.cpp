/*
 * Checks which song the music player chooses: in order, at random, after a mute and as the player
 * moves through the game. Some tests put a lone MusicPlayer on a Jukebox with invented playlists
 * and read its song after each step. Others run the whole game through Driver, or go over the real
 * playlists without playing them.
 */
#include "audio/Audio.h"
#include "audio/MusicPlayer.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "engine/Scene.h"
#include "engine/stores/Preferences.h"
#include "audio/Jukebox.h"
#include "playtester/Driver.h"
#include "race/RaceEvents.h"
#include "raceui/RaceStates.h"
#include <doctest/doctest.h>
#include <set>

namespace
{
// The base class has written the playlists and set the folders before the member player is made.
// On the way out the scenes are unloaded first, while the folders and the sound still stand.
struct PlayerOnStage : Jukebox
{
    MusicPlayer& player = NewObject("music").Add<MusicPlayer>();

    explicit PlayerOnStage(bool random) : Jukebox(fmt::format(R"({{"random": {}, "playlists": [
        {{"name": "Gappy", "songs": ["A", "Missing"]}}, {{"name": "Three", "songs": ["A", "B", "C"]}},
        {{"name": "Four", "songs": ["A", "B", "C", "D"]}}, {{"name": "One", "songs": ["C"]}}, {{"name": "Empty"}}]}})", random)) {}
    ~PlayerOnStage() { UnloadAllScenes(); }

    std::string Playing() const { return player.isPlaying() ? player.currentSong() : "-"; }
};
}

TEST_CASE("which song plays")
{
    // One letter per step, "-" for silence. In "ABCCCA" the list "Three" stands at B when "One"
    // plays C; it then goes on with its own C, whatever the case of its name, and the second
    // return wraps to A. In "AA--BB" the change to "Gappy" keeps A going, as both lists hold it;
    // the next song is missing, so the list falls silent and stays so when set again. "Three"
    // resumes with B, and the dead list no longer disturbs it.
    const struct { const char* name; std::vector<std::string> steps; const char* songs; } cases[] = {     // ">" is the next track
        {"in order, and round again",            {"Three", ">", ">", ">"},                      "ABCA"},
        {"the current list is left alone",       {"Three", "THREE"},                            "AA"},
        {"so is the music by an unknown one",    {"Three", "Shop"},                             "AA"},
        {"a list goes on after its last song",   {"Three", ">", "One", "three", "One", "Three"}, "ABCCCA"},
        {"a single song repeats",                {"One", ">"},                                  "CC"},
        {"an empty list is silence",             {"Three", "Empty", ">"},                       "A--"},
        {"a missing song takes its list along",  {"Three", "Gappy", ">", "Gappy", "Three", "Gappy"}, "AA--BB"},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        PlayerOnStage stage(false);
        std::string songs;
        for (const std::string& step : c.steps)
        {
            step == ">" ? stage.player.NextTrack() : void(stage.player.SetPlaylist(step, true));
            songs += stage.Playing();
        }
        CHECK(songs == c.songs);
    }
}

TEST_CASE("a video stops the music and gives it back; a restart skips just one song")
{
    PlayerOnStage stage(false);
    SoundManagerFmod::SetMusicPlaylist("Three", true);
    CHECK(stage.Playing() == "A");
    // Through SoundManagerFmod the same list again means the next song, whereas the player's own
    // SetPlaylist would leave A playing.
    SoundManagerFmod::SetMusicPlaylist("Three", true);
    CHECK(stage.Playing() == "B");
    SoundManager::SetMute(true);
    CHECK(stage.Playing() == "-");
    SoundManager::SetMute(false);
    CHECK(stage.Playing() == "B");
}

TEST_CASE("in random order any song may follow another, but never itself")
{
    PlayerOnStage stage(true);
    stage.player.SetPlaylist("Three", true);
    std::set<std::string> pairs;
    for (int i = 0; i < 60; ++i)
    {
        const std::string last = stage.Playing();
        // Even rounds go through the silent list and back, odd ones take the next track, so both
        // ways must remember the song before. Three songs make 3 * 2 = 6 ordered pairs.
        if (i % 2 == 0)
            stage.player.SetPlaylist("Empty", true);
        i % 2 == 0 ? void(stage.player.SetPlaylist("Three", true)) : stage.player.NextTrack();
        pairs.insert(last + stage.Playing());
    }
    CHECK(pairs == std::set<std::string>{"AB", "AC", "BA", "BC", "CA", "CB"});
}

TEST_CASE("races begin with each song of their list before one comes again, whether they take one or two, also in the next run")
{
    for (const int songsOfRace : {1, 2})
    {
        SettingsStore().Delete("RacedTo");
        SettingsStore().Delete("RacesBegunWith");
        std::string songs, first;
        for (int race = 0; race < 8; ++race)
        {
            // A new player for each race: which songs have begun a race must be remembered outside
            // of it.
            PlayerOnStage run(true);
            GlobalEventSystem<RaceStartedEvent>::Raise({});
            run.player.SetPlaylist("Four", true);
            first += run.Playing();
            songs += run.Playing();
            if (songsOfRace == 2)                      // it ends before the race does
            {
                run.player.NextTrack();
                songs += run.Playing();
            }
        }
        // Eight races over four songs: the second four must follow the order of the first, as in
        // "BDACBDAC". With four different letters in all, each song begins one race per round.
        CHECK(first.substr(0, 4) == first.substr(4));
        CHECK(std::set<char>(first.begin(), first.end()).size() == 4);
        CHECK(std::ranges::adjacent_find(songs) == songs.end());
    }
}

TEST_CASE("the game plays the songs of the place where the player is")
{
    // True if music plays and its song stands exactly once in the named list. The list must exist,
    // since the result of find is used unchecked.
    const auto isFrom = [](std::string_view list)
    {
        const auto& lists = LoadResource<MusicPlayer::Playlists>("Sounds/Playlists")->playlists;
        const auto& songs = std::ranges::find(lists, list, &MusicPlayer::Playlist::name)->songs;
        return Service<MusicPlayer>().isPlaying() && std::ranges::count(songs, Service<MusicPlayer>().currentSong()) == 1;
    };
    SUBCASE("without a sound card one song follows the other in its time")
    {
        Driver game;
        game.Run(1);
        REQUIRE(isFrom("WorldMap"));
        const std::string first = Service<MusicPlayer>().currentSong();
        const auto hasChanged = [&] { return Service<MusicPlayer>().currentSong() != first; };
        // The first wait has to run out and the second to succeed. Songs.cpp demands more than 60
        // seconds of song after the last entry of a score, which this first wait counts on.
        CHECK(!game.RunUntil(hasChanged, 60));         // it may have begun at its chorus
        CHECK(game.RunUntil(hasChanged, 90));
        CHECK(isFrom("WorldMap"));
    }
    SUBCASE("in the garage and back")
    {
        Driver game;
        REQUIRE(game.RunUntil([&] { return isFrom("WorldMap"); }, 10));
        const std::string first = Service<MusicPlayer>().currentSong();
        WorldMapRootState::OpenGarage();
        CHECK(game.RunUntil([&] { return isFrom("Garage"); }, 10));
        WorldMapRootState::OpenWorldMap();
        CHECK(game.RunUntil([&] { return isFrom("WorldMap"); }, 10));
        CHECK(Service<MusicPlayer>().currentSong() != first);
    }
    SUBCASE("in a race and back")
    {
        const struct { int stage; const char* list; } cases[] = {{500001, "Texas"}, {500010, "Pursuit"}, {500612, "TexasLastMile"}};
        for (const auto& c : cases)
        {
            INFO(c.stage);
            Driver game({.autopilot = true, .stage = c.stage});
            REQUIRE(game.RunUntil<RacePlayState>(20));
            CHECK(isFrom(c.list));
            States::Change<WorldMapRootState>();
            CHECK(game.RunUntil([&] { return isFrom("WorldMap"); }, 10));
        }
    }
}

TEST_CASE("every road has music")
{
    const auto& lists = LoadResource<MusicPlayer::Playlists>("Sounds/Playlists")->playlists;
    // One known level leads to the folder, and each entry in it counts as a road. "TexasPlain" is
    // served by the list "Texas"; case matters here.
    for (const auto& file : std::filesystem::directory_iterator(FindResource("Levels/TexasPlain", {".json"}).value().parent_path()))
    {
        const std::string road = file.path().stem();
        INFO(road);
        CHECK_MESSAGE(std::ranges::any_of(lists, [&](const MusicPlayer::Playlist& list) { return road.starts_with(list.name); }),
                      "Playlists.json needs a list that its name begins with");
    }
}

TEST_CASE("whoever comes to the map or the garage hears another song, not the same one begin anew")
{
    const auto& lists = LoadResource<MusicPlayer::Playlists>("Sounds/Playlists")->playlists;
    // Lists are told apart by address, not by name, so two lists of the same name are compared
    // too.
    for (const MusicPlayer::Playlist& menu : lists)
        for (const MusicPlayer::Playlist& other : lists)
            if ((menu.name == "WorldMap" || menu.name == "Garage") && &other != &menu)
                for (const std::string& song : menu.songs)
                    CHECK_MESSAGE(std::ranges::find(other.songs, song) == other.songs.end(), song, " is in ", menu.name, " and ", other.name);
}

TEST_CASE("a damaged song is given up, not tried again in every frame")
{
    Driver game;
    game.Run(1);
    Service<MusicPlayer>().SetEnabled(false);
    Ref<MusicPlayer> player;
    {
        Jukebox jukebox(R"({"playlists": [{"name": "Scratched", "songs": ["Damaged", "A"]}]})");
        player = &NewObject("music").Add<MusicPlayer>();
        player->SetPlaylist("Scratched", true);
        UpdateSound();
    }
    // The jukebox is gone, with the sound stopped and the real folders back, but the player lives
    // on in the scene and gets one more frame.
    game.Step();
    CHECK(!player->isPlaying());
    // Setting the list again must not revive it: "A", behind the damaged song, is not taken
    // either.
    player->SetPlaylist("Scratched", true);
    CHECK(player->currentSong() == "");
}
