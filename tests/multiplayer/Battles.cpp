// Battles: driven ones, what the server believes, and what goes wrong on the way.
#include "campaign/screens/WorldMapRootState.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "driving/Driving.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "multiplayer/League.h"
#include "persistence/Persistence.h"
#include "persistence/Protocol.h"
#include "race/RaceSummary.h"
#include "raceui/RaceFlow.h"
#include "support/Folder.h"

namespace
{
struct QualifiedPlayer : LeaguePlayer
{
    QualifiedPlayer()
    {
        Battle(losingTime);
        Enter();
    }
};
}

TEST_CASE_FIXTURE(QualifiedPlayer, "four ghosts start beside the player, keep to the road, and the server agrees with the race")
{
    const int errorsBefore = errors;
    Start();
    MultiplayerRace& race = GoToGrid();
    REQUIRE(race.GetGhostPlaybacks().size() == 4);
    const std::vector<RacerCarRaceInfo>& racers = RaceGameCtx::instance->racers;
    REQUIRE(racers.size() == 5);
    float farthestAside = 0;
    while (!RaceGameCtx::instance->raceManager->raceEnded())
    {
        Step();
        for (const RacerCarRaceInfo& racer : racers)
            if (!racer.finished())
                farthestAside = std::max(farthestAside, std::abs(racer.baseCar().positionOnTrack->pos2dX));
    }
    CHECK(farthestAside < 15);                         // metres; more, and the road has changed under the ghosts

    const MpRacers ranking = race.GetPlayersResult();
    const int place = RaceSummary::current->finishRank;
    const auto results = Results();                    // at once: the second behind the finish is not over
    REQUIRE(results->raceResults->size() == 5);
    for (size_t i = 0; i < 5; ++i)
    {
        CHECK(results->raceResults->at(i).name == ranking.at(i)->name);
        CHECK(results->raceResults->at(i).GetRaceTime() == doctest::Approx(ranking[i]->lastTime).epsilon(0.0001));
    }
    CHECK(results->raceResults->at(size_t(place - 1)).isPlayer);
    CHECK(RaceSummary::current->isCompletionSuccessful == (place == 1));
    CHECK(manager().newBestTime == manager().playerProfile().lastTime);
    CHECK(errors == errorsBefore);
}

TEST_CASE("two games on one server meet each other's ghosts in their own paint and parts, and see the same table")
{
    const TemporaryFolder serverData, ann, bob;
    std::atomic<int64_t> seconds = 0;
    const auto clock = [&] { return DateTime{DateTime::From(2024, 5, 6).ticks + seconds * DateTime::TicksPerSecond}; };
    const GameServer server({.folder = serverData.path, .clock = clock, .waitsForDisk = false});
    const auto on = [&](const TemporaryFolder& data)
    {
        return DriverOptions{.data = data.path, .autopilot = true, .server = server.address()};
    };
    const struct { const TemporaryFolder& data; const char *name, *other; int paint, rims, othersPaint, othersRims; } players[] = {
        {ann, "Annie", "Bobby", 6, 2, 8, 3}, {bob, "Bobby", "Annie", 8, 3, 6, 2},
    };
    for (const auto& player : players)
    {
        LeaguePlayer game(on(player.data));
        auto& cars = Service<SaveDataProxy>().Get<PlayerCarsSaveData>();
        cars.GetCarPrefs(36, true)->SetCustomColor(CarUtils::GetColorMeta(player.paint));
        CarVisualSettings look = CarCustomization::GetCustomizationCarPrefs(36);
        look.currentVisualSetup.frontRimPartId = player.rims;
        CarCustomization::SetCustomizationCarPrefs(36, look, false);
        game.Enter();
        game.Rename(player.name);
        REQUIRE(game.Start()->isQualiRun);
        CHECK(game.GoToGrid().GetGhostPlaybacks().empty());
        game.DriveToFinish();
        seconds += 200;
        REQUIRE(game.Results().answer);
    }

    std::vector<std::vector<std::string>> tables;
    for (const auto& player : players)
    {
        LeaguePlayer game(on(player.data));
        game.Enter();
        tables.emplace_back();
        for (const auto top = game.Top(); const RestMpPlayerInfo& row : *top->players)
            tables.back().push_back(fmt::format("{} {} {}", row.playerPosition, row.name, row.playerRating));
        game.Start();
        const GhostPlayback& first = game.GoToGrid().GetGhostPlaybacks().front();
        CHECK(first.ghostName == player.other);
        CHECK(first.ghostData->carColorId == player.othersPaint);
        CHECK(first.ghostData->carVisualSetup.frontRimPartId == player.othersRims);
        CHECK(first.ghostData->carVisualSetup.hasUsualVinyls);
    }
    CHECK(tables[0].size() == 66);
    CHECK(tables[0] == tables[1]);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a ghost that is damaged, huge, missing or slow costs its car and nothing else")
{
    Start();
    const auto addressOf = [](size_t opponent) { return manager().opponents().at(opponent)->restGhost.ghostUrl; };
    std::vector<int> fetches;
    SUBCASE("damaged, huge and missing")
    {
        OnServer([&](Sql& sql)
        {
            sql.Run("UPDATE files SET bytes = SUBSTR(bytes, 1, 2000) WHERE name = ?", addressOf(0));
            sql.Run("UPDATE files SET bytes = ZEROBLOB(3000000) WHERE name = ?", addressOf(1));
            sql.Run("DELETE FROM files WHERE name = ?", addressOf(2));
        });
        fetches = {1, 3, 3, 1};
    }
    SUBCASE("of an unknown car, track or road, beside one in parts and paint that do not exist")
    {
        const auto forge = [&](size_t opponent, int track, void (*change)(GhostData&))
        {
            GhostData run = MadeUpRun(60);
            change(run);
            const std::string bytes = run.SerializeToBytes(track, RaceType::Multiplayer);
            OnServer([&](Sql& sql) { sql.Run("UPDATE files SET bytes = ? WHERE name = ?", SqlBlob{bytes}, addressOf(opponent)); });
        };
        const int track = manager().lastRaceTrackId();
        forge(0, track, [](GhostData& run) { run.carId = 4711; });
        forge(1, 500001, [](GhostData&) {});
        forge(2, track, [](GhostData& run) { run.seed = 1; });
        forge(3, track, [](GhostData& run)
        {
            run.carColorId = -7;
            run.carVisualSetup = {4711, {{1, 4711}, {2, -1}}, {{1, -4711}}, false, -4711};
        });
        fetches = {1, 1, 1, 1};
    }
    SUBCASE("slow")
    {
        network.slowSeconds = 11;
        for (size_t i = 0; i < 3; ++i)
            network.Break(Trouble::Slow, addressOf(i));
        fetches = {3, 3, 3, 1};
    }
    MultiplayerRace& race = GoToGrid();
    for (size_t i = 0; i < 4; ++i)
        CHECK(network.Count(addressOf(i)) == fetches[i]);
    CHECK(race.GetGhostPlaybacks().size() == 1);
    Run(1);
    for (size_t i = 0; i < 3; ++i)
        CHECK(race.GetPlayersResult().at(i) == manager().opponents()[i].get());
    CHECK(manager().playerProfile().racePosition > 3);
    DriveToFinish();
    CHECK(Results()->raceResults->size() == 5);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a score is believed only with its ghost, and the time that has passed")
{
    const struct { const char* doubt; float waited, claimed; void (*forge)(GhostData&); } cases[] = {
        {"less time has passed since the start",  20, 60, [](GhostData&) {}},
        {"the ghost has another time",            60, 50, [](GhostData&) {}},
        {"the ghost is of another car or road",   60, 60, [](GhostData& run) { run.carId = 5; }},
        {"the ghost is of another car or road",   60, 60, [](GhostData& run) { run.seed = 1; }},
        {"the ghost cannot be read",              60, 60, [](GhostData& run) { run.rpm.Clear(); }},
        {"the ghost does not reach the finish",   60, 30, [](GhostData& run) { run.raceTime = 30; }},
        {"the ghost is faster than any car",      60, 10, [](GhostData& run) { run = MadeUpRun(10); }},
    };
    const int before = coins();
    for (const auto& c : cases)
    {
        Start();
        Later(c.waited);
        GhostData run = MadeUpRun(60);
        c.forge(run);
        Claim(c.claimed, run);
        const auto refused = Results();
        REQUIRE_MESSAGE(refused.code() == MultiplayerErrors::SCORE_REFUSED, c.doubt);
        CHECK(refused.error->restError->debugMessage == c.doubt);
    }

    Start();
    Later(60);
    manager().startRaceInfo->raceId = "0123456789abcdef";
    Claim(60, MadeUpRun(60));
    CHECK(Results().code() == MultiplayerErrors::UNKNOWN_RACE);
    CHECK(Enter()->lobby->bestGhostOnThisMap->score == 120'000);
    CHECK(rating() == 0);
    CHECK(coins() == before);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a finish whose answer is lost counts once and pays once")
{
    const int before = coins();
    Start();
    Later(winningTime);
    Claim(winningTime, MadeUpRun(winningTime));
    network.Break(Trouble::AnswerLost, "/mp/mpFinishBattle");
    CHECK(Results().error);
    network.Mend();

    int answers = 0, failures = 0;
    for (int i = 0; i < 2; ++i)                        // an impatient second press
        manager().GetFinishRaceResults([&](auto&) { ++answers; }, [&](auto&) { ++failures; });
    Run(1);
    CHECK(answers == 1);
    CHECK(failures == 1);
    CHECK(manager().GetCurrentRaceReward().value().actualCoins() == 2500);
    CHECK(Results().code() == MultiplayerErrors::UNKNOWN_RACE);

    const WebForm late = {FormField("raceId", manager().startRaceInfo->raceId)};
    const auto cancel = Await<RestMpFinishBattleResult>([&](auto ok, auto failed)
    {
        Protocol::GetProtocol().Ask<RestMpFinishBattleResult>(Requests::MP_BATTLE_CANCEL, late, ok, failed);
    });
    CHECK(cancel->raceResults->front().isPlayer);
    CHECK(Enter()->lobby->playerBattles == 1);
    CHECK(rating() == 40);
    CHECK(coins() - before == 2500);
}

TEST_CASE("what a race has brought is paid once in the next lobby, if the game ended before the answer came")
{
    for (const bool isQualification : {true, false})
    {
        INFO(isQualification);
        LeaguePlayer player;
        if (!isQualification)
            player.Battle(player.losingTime);
        player.Enter();
        const int before = player.coins();
        CHECK(player.Start()->isQualiRun == isQualification);
        player.Later(player.winningTime);
        player.Claim(player.winningTime, player.MadeUpRun(player.winningTime));
        player.network.Break(Trouble::AnswerLost, "/mp/mpFinishBattle");
        CHECK(player.Results().error);
        player.network.Mend();
        player.Restart();
        player.Run(1);
        for (int visits = 0; visits < 2; ++visits)
        {
            player.Enter();
            CHECK(player.coins() - before == (isQualification ? 1500 : 2500));
            CHECK(player.rating() == (isQualification ? 0 : 40));
        }
    }
}

TEST_CASE_FIXTURE(QualifiedPlayer, "however a battle is left, it is the last place and pays nothing")
{
    OnServer([](Sql& sql) { sql.Run("UPDATE mpStandings SET rating = 150, bestSubLeague = 1 WHERE account > 0"); });
    Enter();
    const int before = coins();
    Start();
    SUBCASE("from the race")
    {
        GoToGrid();
        Run(2);
        RaceManager::ForceExit();
        CHECK(Results()->raceResults->back().playerRatingDif == -10);
        CHECK_FALSE(manager().GetCurrentRaceReward());
    }
    SUBCASE("with a run that could not be written")
    {
        manager().FinishAndSaveRace(false, 60, "");
        CHECK(Results().code() == GameErrors::GHOST_EMPTY);
        CHECK(network.Count("/mp/mpCancelBattle") == 1);
    }
    SUBCASE("by quitting the game") { Restart(); }
    Run(1);
    CHECK(Enter()->lobby->playerBattles == 1);
    CHECK(rating() == 140);
    CHECK(coins() == before);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a finished race that is taken apart at once is not lost")
{
    Start();
    GoToGrid();
    DriveToFinish();
    LeaveRace();
    REQUIRE(RunUntil<WorldMapState>(5));
    const auto results = Results();
    REQUIRE(results.code() == "");
    CHECK(results->ghostData.value().score < 120'000);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a best time belongs to its track, though that turns between lobby and start")
{
    CHECK(manager().GetCurrentTrackBestTime() == losingTime);
    Later(manager().lobbyResult->timeUntilMapChangeSec + 1);
    REQUIRE(Start()->isQualiRun);
    CHECK(manager().GetCurrentTrackBestTime() == -1);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a race that the season's end overtakes pays, and moves no rating")
{
    Start();
    Later(manager().season->timeLeftSeconds + 60);
    const int before = coins();
    Claim(winningTime, MadeUpRun(winningTime));
    CHECK(Results()->raceResults->front().playerRatingDif == 0);
    CHECK(coins() - before == 2500);
    CHECK(Enter()->prevPlayedReward.value().seasonReward->soft == 1500);
}
