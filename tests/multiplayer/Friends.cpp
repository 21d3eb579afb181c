// People who share a server, and seldom play at the same hour.
#include "economy/cars/CarServiceManager.h"
#include "multiplayer/League.h"
#include "support/Folder.h"

namespace
{
// Lets four people play one after another on a single server and checks whom each meets in his
// first real battle. The shared clock is set by hand at the start of a visit, and each person runs
// a game of his own on his own data folder. Only what the server has kept joins them, so the
// visits must run in their listed order. The server's clock reads seconds from this struct, which
// is why seconds is declared before the server.
struct SharedServer
{
    TemporaryFolder folder;
    std::atomic<int64_t> seconds = 0;                  // since a Monday's midnight
    GameServer server{{.folder = folder.path, .clock = [this]
    {
        return DateTime{DateTime::From(2024, 5, 6).ticks + seconds * DateTime::TicksPerSecond};
    }, .waitsForDisk = false}};
};

struct Friend
{
    const char* name;
    int car;
    TemporaryFolder data;
};

using People = std::set<std::string>;

// He comes at that time, qualifies if he must, and says whom he meets in his first battle.
People FirstBattle(SharedServer& shared, const Friend& person, int day, int hour, int minute, int points)
{
    // Day 1 at 8:41 gives ((24 + 8) * 60 + 41) * 60 = 117,660 seconds.
    shared.seconds = ((day * 24 + hour) * 60 + minute) * 60;
    LeaguePlayer game({.data = person.data.path, .autopilot = true, .server = shared.server.address()});
    CarServiceManager::TrySetCarPurchased(person.car, true);
    REQUIRE(game.Enter().answer);
    if (game.manager().playerProfile().name != person.name)
        REQUIRE(game.Rename(person.name).answer);
    shared.server.WithDatabase([&](Sql& sql)
    {
        // The account is looked up by name, so this has to come after the renaming.
        sql.Run("UPDATE mpStandings SET rating = ? WHERE account = (SELECT account FROM mpPlayers WHERE name = ?)", points, person.name);
    });
    People met;
    // A run that only qualifies does not end the loop: its result is fetched, and the next round
    // enters and starts again.
    for (bool isBattle = false; !isBattle;)
    {
        REQUIRE(game.Enter().answer);
        game.manager().playerProfile().SetCar(person.car);
        const auto started = game.Start();
        REQUIRE(started.answer);
        isBattle = !started->isQualiRun;
        for (const RestMpStartBattlePlayer& opponent : started->opponents.value_or(std::vector<RestMpStartBattlePlayer>()))
            if (!opponent.playerInfo.name.starts_with("[CPU]"))
                met.insert(opponent.playerInfo.name);
        shared.seconds += 80;
        game.Claim(80, game.MadeUpRun(80));
        REQUIRE(game.Results().answer);
    }
    return met;
}
}

TEST_CASE("friends meet at whatever hour they play, in unlike cars and with unlike zeal")
{
    SharedServer shared;
    const Friend ann{"Annie", 36, {}}, bob{"Bobby", 37, {}}, cat{"Clara", 36, {}}, dan{"Danny", 3, {}};    // the last: class 2
    // By the points set here, Danny's 175 lie 85 from Annie, 110 from Bobby and 175 from Clara.
    const struct { const Friend& who; int day, hour, minute, points; People met; } visits[] = {
        {ann, 0, 19, 0,  260, {}},
        {bob, 0, 20, 7,  65,  {"Annie"}},
        {cat, 1, 8,  41, 0,   {"Annie", "Bobby"}},
        {dan, 6, 17, 30, 175, {"Annie", "Bobby"}},                     // no more than two at once
    };
    for (const auto& visit : visits)
    {
        INFO(visit.who.name, " on day ", visit.day);
        CHECK(FirstBattle(shared, visit.who, visit.day, visit.hour, visit.minute, visit.points) == visit.met);
    }
}
