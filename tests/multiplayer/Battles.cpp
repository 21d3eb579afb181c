// Battles: driven ones, what the server believes, and what goes wrong on the way.
#include "campaign/screens/WorldMapRootState.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "driving/CarResetToTrack.h"
#include "driving/Driving.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/physics/Physics.h"
#include "multiplayer/League.h"
#include "persistence/Persistence.h"
#include "persistence/Protocol.h"
#include "race/RaceSummary.h"
#include "raceui/RaceFlow.h"
#include "server/league/League.h"
#include "server/league/Runs.h"
#include "support/Folder.h"

namespace
{
// The first battle of a new player is a qualification without opponents. It is driven here in
// losingTime, 120 seconds, and the lobby entered again, so that a test's own Start() begins a real
// battle.
struct QualifiedPlayer : LeaguePlayer
{
    QualifiedPlayer()
    {
        Battle(losingTime);
        Enter();
    }
};

// The same way in another time: at each moment the ghost is where it was at that one.
void Move(GhostData& run, float seconds, float (*formerTime)(float))
{
    // Built apart from the old stream, which is read until the loop ends. With formerTime = time /
    // 2 and 80 seconds, the ghost finishes where it had been after 40.
    Vector3ReplayStream moved;
    for (float time = 0; time < seconds + 0.5f; time += 0.02f)
        moved.WriteValue(time, run.position.ReadValue(formerTime(time), {}), 0.001f);
    run.position = moved;
    run.raceTime = seconds;
}

float RestAndDash(float time)                          // from rest to more than its full speed within a moment
{
    // Stands still from 30 to 50 and then runs at 5/3 of the pace. At 80 it is at 30 + 30 * 5 / 3
    // = 80, so the finish fits, and only the sudden start gives the run away.
    return time < 30 ? time : 30 + std::max(0.0f, time - 50) * 5 / 3;
}
}

TEST_CASE_FIXTURE(QualifiedPlayer, "four ghosts start beside the player, keep to the road, and the server agrees with the race")
{
    // The fixture has already played a battle, so only errors added from here on count.
    const int errorsBefore = errors;
    Start();
    MultiplayerRace& race = GoToGrid();
    REQUIRE(race.GetGhostPlaybacks().size() == 4);
    const std::vector<RacerCarRaceInfo>& racers = RaceGameCtx::instance->racers;
    // The four ghosts and the player himself.
    REQUIRE(racers.size() == 5);
    float farthestAside = 0;
    while (!RaceGameCtx::instance->raceManager->raceEnded())
    {
        Step();
        // A car past the finish no longer counts for the distance from the middle of the road.
        for (const RacerCarRaceInfo& racer : racers)
            if (!racer.finished())
                farthestAside = std::max(farthestAside, std::abs(racer.baseCar().positionOnTrack->pos2dX));
    }
    CHECK(farthestAside < 15);                         // metres; more, and the road has changed under the ghosts

    // The game's own ranking, kept to be compared row by row with the one that the server sends
    // back.
    const MpRacers ranking = race.GetPlayersResult();
    const int place = RaceSummary::current->finishRank;
    const auto results = Results();                    // at once: the second behind the finish is not over
    REQUIRE(results->raceResults->size() == 5);
    for (size_t i = 0; i < 5; ++i)
    {
        CHECK(results->raceResults->at(i).name == ranking.at(i)->name);
        // The tolerance is relative: for a time of 80 seconds it allows about 8 milliseconds.
        CHECK(results->raceResults->at(i).GetRaceTime() == doctest::Approx(ranking[i]->lastTime).epsilon(0.0001));
    }
    // finishRank counts from 1 and the list from 0.
    CHECK(results->raceResults->at(size_t(place - 1)).isPlayer);
    CHECK(RaceSummary::current->isCompletionSuccessful == (place == 1));
    // The race just driven must have beaten the qualification's 120 seconds, or there would be no
    // new best time.
    CHECK(manager().newBestTime == manager().playerProfile().lastTime);
    CHECK(errors == errorsBefore);
}

TEST_CASE("two games on one server meet each other's ghosts in their own paint and parts, and see the same table")
{
    // Three folders, so that the two players share nothing but the server.
    const TemporaryFolder serverData, ann, bob;
    std::atomic<int64_t> seconds = 0;
    // The server's time stands still unless the test adds to seconds, so how long the test itself
    // takes does not matter.
    const auto clock = [&] { return DateTime{DateTime::From(2024, 5, 6).ticks + seconds * DateTime::TicksPerSecond}; };
    const GameServer server({.folder = serverData.path, .clock = clock, .waitsForDisk = false});
    const auto on = [&](const TemporaryFolder& data)
    {
        return DriverOptions{.data = data.path, .autopilot = true, .server = server.address()};
    };
    // What one has, the other must see: paint 6 and rims 2 are Annie's, and therefore othersPaint
    // and othersRims in Bobby's row. The two differ in both, so a player shown his own look would
    // fail.
    const struct { const TemporaryFolder& data; const char *name, *other; int paint, rims, othersPaint, othersRims; } players[] = {
        {ann, "Annie", "Bobby", 6, 2, 8, 3}, {bob, "Bobby", "Annie", 8, 3, 6, 2},
    };
    for (const auto& player : players)
    {
        // Lives for one round of the loop, so the two play one after the other and meet only
        // through what the server has kept.
        LeaguePlayer game(on(player.data));
        auto& cars = Record<PlayerCarsSaveData>();
        // Paint and rims are set before the lobby and the race, since the ghost carries the look
        // in which it was driven.
        cars.GetCarPrefs(36, true)->SetCustomColor(CarUtils::GetColorMeta(player.paint));
        CarVisualSettings look = CarCustomization::GetCustomizationCarPrefs(36);
        look.currentVisualSetup.frontRimPartId = player.rims;
        CarCustomization::SetCustomizationCarPrefs(36, look, false);
        game.Enter();
        game.Rename(player.name);
        REQUIRE(game.Start()->isQualiRun);
        // A qualification is driven alone; there are no ghosts yet to race against.
        CHECK(game.GoToGrid().GetGhostPlaybacks().empty());
        game.DriveToFinish();
        // A score is refused if less time than it claims has passed on the server since the start.
        // Its clock does not run by itself, so it is moved on here before the results are asked
        // for.
        seconds += 200;
        REQUIRE(game.Results().answer);
    }

    std::vector<std::vector<std::string>> tables;
    for (const auto& player : players)
    {
        LeaguePlayer game(on(player.data));
        CHECK(game.Enter()->lobby->currentGhost.value().player == player.other);
        tables.emplace_back();
        // Keeping top in the loop's own initialiser holds the answer alive while its players are
        // read.
        for (const auto top = game.Top(); const RestMpPlayerInfo& row : *top->players)
            tables.back().push_back(fmt::format("{} {} {}", row.playerPosition, row.name, row.playerRating));
        game.Start();
        const GhostPlayback& first = game.GoToGrid().GetGhostPlaybacks().front();
        CHECK(first.ghostName == player.other);
        CHECK(first.ghostData->carColorId == player.othersPaint);
        CHECK(first.ghostData->carVisualSetup.frontRimPartId == player.othersRims);
        CHECK(first.ghostData->carVisualSetup.hasUsualVinyls);
    }
    // The computer drivers and these two, with nobody missing or listed twice.
    CHECK(tables[0].size() == ComputerField::Load({}).drivers.size() + 2);
    // Place, name and rating of every row agree, and so does the order.
    CHECK(tables[0] == tables[1]);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a ghost that is damaged, huge, missing or slow costs its car and nothing else")
{
    Start();
    const auto addressOf = [](size_t opponent) { return manager().opponents().at(opponent)->restGhost.ghostUrl; };
    // How often each of the four ghosts is expected to be asked for; each subcase fills it in, and
    // it is compared after the grid is reached.
    std::vector<int> fetches;
    int linesAboutParts = 0;
    const Subscription logged = Logged().Subscribe([&](LogLevel, std::string_view line)
    {
        linesAboutParts += line.find("body part") != line.npos || line.find("bodyPart") != line.npos;
    });
    SUBCASE("damaged, huge and missing")
    {
        OnServer([&](Sql& sql)
        {
            // The first file arrives but is cut short, and asking again would not mend it, so it
            // is fetched once. The huge and the missing one are tried three times each; the fourth
            // is left whole and needs one request.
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
            // Begins with a sound run, so that each ghost is wrong only in what change does to it.
            GhostData run = MadeUpRun(60);
            change(run);
            const std::string bytes = run.SerializeToBytes(track, RaceType::Multiplayer);
            OnServer([&](Sql& sql) { sql.Run("UPDATE files SET bytes = ? WHERE name = ?", SqlBlob{bytes}, addressOf(opponent)); });
        };
        const int track = manager().lastRaceTrackId();
        forge(0, track, [](GhostData& run) { run.carId = 4711; });
        // The track is no field of the run but is given when it is written, so this one is made
        // wrong through the argument.
        forge(1, 500001, [](GhostData&) {});
        forge(2, track, [](GhostData& run) { run.seed = 1; });
        forge(3, track, [](GhostData& run)
        {
            // Paint and parts that do not exist cost the ghost only its looks: this is the one
            // that still drives. The three before it lose their cars.
            run.carColorId = -7;
            run.carVisualSetup = {4711, {{1, 4711}, {2, -1}}, {{1, -4711}}, false, -4711};
        });
        fetches = {1, 1, 1, 1};
    }
    SUBCASE("driven along another road that its server laid by the same seed, high above this one, or beside it")
    {
        // The seed and the car stay right and only the places change: one run is mirrored left to
        // right, one lifted by 30, one moved 60 aside. Only a comparison with the road itself can
        // find them out.
        const auto forge = [&](size_t opponent, Vector3 scale, Vector3 offset)
        {
            GhostData run = MadeUpRun(60);
            // Takes the keys out and leaves the stream empty, so that the moved ones can be
            // written into the same run.
            const Vector3ReplayStream driven = std::exchange(run.position, {});
            for (const auto& key : driven.keys())
                run.position.WriteValue(key.time, key.value * scale + offset, 0);
            const std::string bytes = run.SerializeToBytes(manager().lastRaceTrackId(), RaceType::Multiplayer);
            OnServer([&](Sql& sql) { sql.Run("UPDATE files SET bytes = ? WHERE name = ?", SqlBlob{bytes}, addressOf(opponent)); });
        };
        forge(0, {-1, 1, 1}, {});
        forge(1, {1, 1, 1}, {0, 30, 0});
        forge(2, {1, 1, 1}, {60, 0, 0});
        fetches = {1, 1, 1, 1};
    }
    SUBCASE("slow")
    {
        // The first three downloads are too slow and are tried three times each; the fourth comes
        // as usual.
        network.slowSeconds = 11;
        for (size_t i = 0; i < 3; ++i)
            network.Break(Trouble::Slow, addressOf(i));
        fetches = {3, 3, 3, 1};
    }
    MultiplayerRace& race = GoToGrid();
    for (size_t i = 0; i < 4; ++i)
        CHECK(network.Count(addressOf(i)) == fetches[i]);
    // In every subcase just the fourth ghost is left to drive.
    CHECK(race.GetGhostPlaybacks().size() == 1);
    CHECK(linesAboutParts <= 1);                       // however many the sender has invented
    Run(1);
    // Opponents without a car stay in the ranking, here in the first three places, so a lost ghost
    // does not hand the player a better one.
    for (size_t i = 0; i < 3; ++i)
        CHECK(race.GetPlayersResult().at(i) == manager().opponents()[i].get());
    CHECK(manager().playerProfile().racePosition > 3);
    DriveToFinish();
    CHECK(Results()->raceResults->size() == 5);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a score is believed only with its ghost, and the time that has passed")
{
    // Each row spoils one thing and names the doubt it must raise. Where the ghost itself is at
    // fault, enough time has passed and the claim matches its time. The cubed time also ends at
    // 80, as 80³ / 6400 = 80, but is then running at three times the pace.
    const struct { const char* doubt; float waited, claimed; std::function<void(GhostData&)> forge; } cases[] = {
        {"less time has passed since the start",         20, 80, [](GhostData&) {}},
        {"the ghost has another time",                   80, 75, [](GhostData&) {}},
        {"the ghost is of another car or road",          80, 80, [](GhostData& run) { run.carId = 5; }},
        {"the ghost is of another car or road",          80, 80, [](GhostData& run) { run.seed = 1; }},
        {"the ghost cannot be read",                     80, 80, [](GhostData& run) { run.rpm.Clear(); }},
        {"nobody is so fast there in that car",          80, 45, [](GhostData& run) { run.Stretch(45.0f / 80); }},
        {"the ghost does not reach the finish",          80, 80, [](GhostData& run) { Move(run, 80, [](float time) { return time / 2; }); }},
        {"the ghost is faster than its car",             80, 80, [](GhostData& run) { Move(run, 80, [](float time) { return time * time * time / 6400; }); }},
        {"the ghost gains speed faster than its car",    80, 80, [](GhostData& run) { Move(run, 80, RestAndDash); }},
        {"the ghost leaps",                              80, 80, [](GhostData& run)
        {
            Vector3ReplayStream leaping;
            // Only the keys between 40.3 and 40.5 seconds are thrown 9,000 km ahead. Start, finish
            // and time stay right.
            for (const auto& key : run.position.keys())
                leaping.WriteValue(key.time, key.value + Vector3(0, 0, key.time > 40.3f && key.time < 40.5f ? 9e6f : 0), 0);
            run.position = leaping;
        }},
        {"the ghost leaps",                              80, 80, [](GhostData& run)    // between the moments at which a run is looked at
        {
            const Vector3ReplayStream driven = run.position;
            run.position.Clear();
            // The counter goes from 5 straight to 11. The keys around the leap thus lie at 0.0995
            // and 0.2195 seconds, and the one at 0.11 stands alone between them.
            for (int i = 0; i < 4000; i += i == 5 ? 6 : 1)         // a key with others near it would be thinned out
            {
                run.position.WriteValue(float(i) * 0.02f - 0.0005f, driven.ReadValue(float(i) * 0.02f, {}), 0);
                if (i == 5)
                    run.position.WriteValue(0.11f, {9e6f, 0, 0}, 0);
            }
        }},
        {"the ghost leaps",                              80, 80, [](GhostData& run)    // once it has finished
        {
            // Half a second after the last key, so the way up to the finish is untouched.
            run.position.WriteValue(run.position.keys().back().time + 0.5f, {9e6f, 0, 0}, 0);
        }},
    };
    const int before = coins();
    for (const auto& c : cases)
    {
        // Every case gets a battle of its own; then the server's clock moves on, and only then is
        // the time claimed.
        Start();
        Later(c.waited);
        GhostData run = MadeUpRun(80);
        c.forge(run);
        Claim(c.claimed, run);
        const auto refused = Results();
        REQUIRE_MESSAGE(refused.code() == MultiplayerErrors::SCORE_REFUSED, c.doubt);
        // The code is the same for all refusals, so the message has to show that this case failed
        // for its own reason and not for another.
        CHECK(refused.error->restError->debugMessage == c.doubt);
    }

    Start();
    Later(80);
    // Time and ghost are in order this time, and only the id is one that the server did not give
    // out.
    manager().startRaceInfo->raceId = "0123456789abcdef";
    Claim(80, MadeUpRun(80));
    CHECK(Results().code() == MultiplayerErrors::UNKNOWN_RACE);
    OnServer([](Sql& sql)
    {
        const std::vector<SqlRow> runs = sql.Rows("SELECT score FROM mpBestRuns");
        REQUIRE(runs.size() == 1);
        // Still the qualification's 120 seconds: not one of the refused runs has been stored.
        CHECK(runs[0].Int(0) == 120'000);
    });
    CHECK(rating() == 0);
    CHECK(coins() == before);
}

// A tenth faster than our own drivers, who have nitro, hills and all kinds of cars.
TEST_CASE("an older server goes on with the database of a newer one, whose tables have more columns")
{
    const TemporaryFolder data;
    const auto open = [&] { return DriverOptions{.data = data.path, .autopilot = true}; };
    {
        // Lives in a block of its own, so that this game is gone before its database is opened
        // directly.
        LeaguePlayer game(open());
        game.Battle(LeaguePlayer::losingTime);
    }
    {
        Sql database(data / "server/server.db");
        // SQLite adds a NOT NULL column only with a default. The default also lets an INSERT that
        // names its columns go on working, while one that counts on their number would fail.
        for (const SqlRow& table : database.Rows("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%' "
                                                 "AND name != 'mpRatingCounts'"))      // its rows come from triggers in the database
            database.Script(fmt::format("ALTER TABLE {} ADD COLUMN addedLater INTEGER NOT NULL DEFAULT 5", table.Text(0)).c_str());
    }
    LeaguePlayer game(open());
    // The renaming and the battle both write, so the server must cope with the added columns when
    // storing as well as when reading.
    CHECK(game.Rename("Somebody Else").answer);
    CHECK(game.Battle(LeaguePlayer::winningTime).answer);
    CHECK(game.errors == 0);
}

TEST_CASE("a run that is possible is believed")
{
    Driver game({.offline = true});
    const ComputerField computers = LeagueRules::Load().value().computers;
    for (const auto& [track, runs] : computers.runs)
        for (const ComputerRun& made : runs)
        {
            const std::string file = ReadResource(fmt::format("Ghosts/{}-{}", track, made.car), {".gst"}).value();
            GhostData run = GhostData::SerializeFromBytes(file, track, RaceType::Multiplayer).value();
            // The run is not read again between the two, so the order matters: 1 leaves it as it
            // is, and 0.9 then shortens the recorded time by a tenth.
            for (const float share : {1.0f, 0.9f})
            {
                run.Stretch(share);
                const char* doubt = DoubtAboutRun(run, track, computers);
                // No doubt is a null pointer, from which no string may be made; hence the empty
                // one in its place.
                CHECK_MESSAGE(!doubt, track, " ", made.car, " ", share, ": ", std::string(doubt ? doubt : ""));
            }
        }
}

TEST_CASE("a server that was updated during a race may lack its car or its track")
{
    Driver game({.offline = true});
    GhostData run;
    run.raceTime = 60;
    run.position.WriteValue(0, {}, 0.1f);              // it never moves
    // 9999 stands for a car the server does not have, and 36 is one that exists. With no computer
    // runs given, both must end in a doubt and not in a crash.
    for (const int car : {9999, 36})
    {
        run.carId = car;
        CHECK(DoubtAboutRun(run, 800001, {}));
    }
}

TEST_CASE("whoever is put back on the road again and again is believed, however far that takes him")
{
    constexpr int track = 800001;
    constexpr float step = 0.02f, drives = 15, stands = 3;         // seconds
    constexpr float speed = 17, acceleration = 4;      // m/s, m/s²
    Driver game({.offline = true});
    const ComputerField computers = LeagueRules::Load().value().computers;
    const float length = float(BaseModel::GetById<StageMetaVask>(track)->finishDistance);
    // From 4 to 59 metres by single metres, so that no length of leap in between is doubted by
    // chance.
    for (float leap = 4; leap < 60; ++leap)
    {
        GhostData run;
        run.carId = 36;
        float time = 0, sinceStart = 0;
        for (float place = 0; place < length; time += step, sinceStart += step)
        {
            // After 15 seconds of driving and 3 of standing he is set forward by the leap, and the
            // cycle starts again from rest.
            if (sinceStart > drives + stands)
            {
                place += leap;
                sinceStart = 0;
            }
            // Gains 4 m/s each second up to 17 m/s, which takes 4.25 seconds.
            if (sinceStart < drives)
                place += std::min(acceleration * sinceStart, speed) * step;
            run.position.WriteValue(time, {0, 0, place}, 0.1f);
        }
        run.raceTime = time;
        run.position.Thin(0.1f);                       // as the server does first
        const char* doubt = DoubtAboutRun(run, track, computers);
        CHECK_MESSAGE(!doubt, leap, " m: ", std::string(doubt ? doubt : ""));
    }
}

TEST_CASE_FIXTURE(LeaguePlayer, "the first car with all parts and nitro is believed, though it crashes and is put back on the road")
{
    UpgradeService& parts = Service<UpgradeService>();
    // The parts are fitted before the lobby is entered, so the whole battle is driven with them.
    parts.InstallAllUpgradeForCar(36);
    Enter();
    Start();
    GoToGrid();
    BaseCar& car = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
    for (int crash = 0; crash < 3; ++crash)
    {
        Run(7);
        // Throws the car 25 m/s sideways and 5 upwards on top of its own speed. After a second of
        // that, putting it back has to succeed, and the jump this leaves in the ghost must not
        // look like cheating.
        car.cachedRigidbody->SetVelocity(car.cachedRigidbody->velocity() + Vector3(25, 5, 0));
        Run(1);
        CHECK(car.Get<CarResetToTrack>()->DoReset());
    }
    DriveToFinish();
    CHECK(Results().code() == "");
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a finish whose answer is lost counts once and pays once")
{
    const int before = coins();
    Start();
    Later(winningTime);
    Claim(winningTime, MadeUpRun(winningTime));
    // The server receives the finish and settles it; only its answer does not reach the game.
    network.Break(Trouble::AnswerLost, "/mp/mpFinishBattle");
    CHECK(Results().error);
    network.Mend();

    int answers = 0, failures = 0;
    // Both are sent before the game runs on, so the second meets a request that is still open. It
    // has to fail by itself, while the first brings the result.
    for (int i = 0; i < 2; ++i)                        // an impatient second press
        manager().GetFinishRaceResults([&](auto&) { ++answers; }, [&](auto&) { ++failures; });
    Run(1);
    CHECK(answers == 1);
    CHECK(failures == 1);
    CHECK(manager().GetCurrentRaceReward().value().actualCoins() == 2500);
    // Once the result has been received the race is settled, and asking yet again finds none.
    CHECK(Results().code() == MultiplayerErrors::UNKNOWN_RACE);

    // A cancellation that arrives after the finish must not turn the win into a loss: the server
    // answers with the results it has, the player in front.
    const WebForm late = {FormField("raceId", manager().startRaceInfo->raceId)};
    const auto cancel = Await<RestMpFinishBattleResult>([&](auto ok, auto failed)
    {
        Protocol::GetProtocol().Ask<RestMpFinishBattleResult>(Requests::MP_BATTLE_CANCEL, late, ok, failed);
    });
    CHECK(cancel->raceResults->front().isPlayer);
    CHECK(Enter()->lobby->playerBattles == 1);
    // One win is 40 points; counted twice it would be 80, and the coins 5000.
    CHECK(rating() == 40);
    CHECK(coins() - before == 2500);
}

TEST_CASE("what a race has brought is paid once in the next lobby, if the game ended before the answer came")
{
    // Both kinds of race pay, but differently: a qualification 1500 coins and no rating, a won
    // battle 2500 coins and 40 points.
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
        // The restarted game has not seen the result, so the next lobby has to bring what the race
        // paid.
        player.Restart();
        player.Run(1);
        // The second visit must leave coins and rating as they were after the first.
        for (int visits = 0; visits < 2; ++visits)
        {
            player.Enter();
            CHECK(player.coins() - before == (isQualification ? 1500 : 2500));
            CHECK(player.rating() == (isQualification ? 0 : 40));
        }
        const auto finish = std::ranges::find_if(player.network.sent, [](auto& request) { return request.url.ends_with("/mpFinishBattle"); });
        // Exactly once: a field added both by the game and by the layer that sends it would be
        // counted twice here.
        for (const char* field : {"carId", "carClass", "raceId", "carStringId", "carRating"})
            CHECK(std::ranges::count(finish->form, field, &WebField::name) == 1);
    }
}

TEST_CASE_FIXTURE(QualifiedPlayer, "however a battle is left, it is the last place and pays nothing")
{
    // Lifts him off the bottom, as a rating of 0 leaves nothing to take away. The 10 points of a
    // last place then make 150 into 140.
    OnServer([](Sql& sql) { sql.Run("UPDATE mpStandings SET rating = 150, bestSubLeague = 1 WHERE account > 0"); });
    Enter();
    const int before = coins();
    Start();
    // doctest runs the whole test anew for each subcase, so each way of leaving has its own
    // battle, and the checks at the end hold for them all.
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
        // The empty text stands where the ghost should be. The game must notice this itself and
        // send a cancellation, not a finish.
        manager().FinishAndSaveRace(false, 60, "");
        CHECK(Results().code() == GameErrors::GHOST_EMPTY);
        CHECK(network.Count("/mp/mpCancelBattle") == 1);
    }
    SUBCASE("by quitting the game, as soon as he starts another")
    {
        Restart();
        Run(1);
        // After the restart the battle is still open and not counted, since it could be running
        // elsewhere. Starting the next one is what closes it as lost.
        CHECK(Enter()->lobby->playerBattles == 0);
        Start();
    }
    Run(1);
    CHECK(Enter()->lobby->playerBattles == 1);
    CHECK(rating() == 140);
    CHECK(coins() == before);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "the lobby on his other computer leaves a race alone that he is driving")
{
    Start();
    // Id and ghost are taken before the restart, after which this game knows nothing of the race
    // any more.
    const std::string race = manager().startRaceInfo->raceId;
    const std::string run = MadeUpRun(winningTime).SerializeToBytes(manager().lastRaceTrackId(), RaceType::Multiplayer);
    Restart();                                         // this is the other one now, with the same profile
    Run(1);
    // Looking into the lobby must not close the open race, not even the second time.
    for (int visits = 0; visits < 2; ++visits)
        CHECK(Enter()->lobby->playerBattles == 0);
    Later(winningTime);
    // Sent straight to the server, as the first computer would do it, because the restarted game
    // has no race to finish. The score goes as whole milliseconds.
    const auto finish = Await<RestMpFinishBattleResult>([&](auto ok, auto failed)
    {
        Protocol::GetProtocol().Ask<RestMpFinishBattleResult>(
            Requests::MP_BATTLE_FINISH, {FormField("raceId", race), FormField("score", int(winningTime * 1000)), FormFile("ghost", run)}, ok, failed);
    });
    REQUIRE(finish.answer);
    CHECK(finish->raceResults->front().isPlayer);
    CHECK(finish->raceResults->front().playerRatingDif == 40);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "nothing that the server cannot make out any more keeps a player from the league")
{
    // Leaves an open battle behind, so that the changes below have a record to spoil.
    Start();
    const char* change = "";
    SUBCASE("the rules had more leagues when his open battle began")
    {
        change = "UPDATE mpBattles SET terms = json_set(terms, '$.subLeague', 9)";
    }
    // Without its first character the text is no JSON any more.
    SUBCASE("the record of a battle is damaged") { change = "UPDATE mpBattles SET terms = substr(terms, 2)"; }
    SUBCASE("the results of one are")
    {
        change = "UPDATE mpPlayers SET wins = 5; UPDATE mpBattles SET answer = substr(answer, 2)";
    }
    SUBCASE("a ghost has lost its owner")
    {
        // Copies his run to the next account number, under which no player stands.
        change = "INSERT INTO mpBestRuns SELECT account + 1, track, carClass, season, version, carId, carRating, score, raceId, "
                 "file, formerFile FROM mpBestRuns WHERE account > 0";
    }
    OnServer([change](Sql& sql) { sql.Script(change); });
    // The lobby has to open in spite of the spoilt rows, and a new battle must still start.
    CHECK(Enter().code() == "");
    CHECK(Start().code() == "");
}

TEST_CASE_FIXTURE(QualifiedPlayer, "where a player's files leave no room, his runs of the earliest seasons go, and he races on")
{
    // Static, so that both lambdas can use it without capturing it.
    static constexpr int formerSeasons = 8;
    OnServer([](Sql& sql)
    {
        for (int before = 1; before <= formerSeasons; ++before)        // with a run of a megabyte in each
        {
            // The condition picks only his real run: the copies get tracks 1 to 8, and without it
            // each round would copy those of the rounds before as well.
            sql.Run("INSERT INTO files (name, account, bytes) SELECT 'run' || ?, account, zeroblob(1040000) FROM mpBestRuns "
                    "WHERE track > ?", before, formerSeasons);
            // Copy number n lies n seasons back, on track n, so the track tells the age later on:
            // 8 is the oldest.
            sql.Run("INSERT INTO mpBestRuns SELECT account, ?1, carClass, season - ?1, version, carId, carRating, score, raceId, "
                    "'run' || ?1, '' FROM mpBestRuns WHERE track > ?2", before, formerSeasons);
        }
    });
    // The new ghost needs room beside more than eight million bytes of old ones.
    CHECK(Battle(winningTime).code() == "");
    OnServer([](Sql& sql)
    {
        // Just one has gone, the oldest, and its file with it. Seven remain, so no more was
        // cleared than was needed.
        CHECK(sql.Rows("SELECT 1 FROM mpBestRuns WHERE track <= ?", formerSeasons).size() == formerSeasons - 1);
        CHECK(!sql.Row("SELECT 1 FROM mpBestRuns WHERE track = ?", formerSeasons));
        CHECK(!sql.Row("SELECT 1 FROM files WHERE name = 'run' || ?", formerSeasons));
    });
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a finished race that is taken apart at once is not lost")
{
    Start();
    GoToGrid();
    DriveToFinish();
    // Leaves straight after the finish, before the results have been asked for.
    LeaveRace();
    REQUIRE(RunUntil<WorldMapState>(5));
    const auto results = Results();
    REQUIRE(results.code() == "");
    // Below the qualification's 120 seconds, so this is the run just driven and not the older one.
    CHECK(results->ghostData.value().score < 120'000);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a best time belongs to its track, though that turns between lobby and start")
{
    CHECK(manager().GetCurrentTrackBestTime() == losingTime);
    // One second past the change of track, with the lobby still showing the former one.
    Later(manager().lobbyResult->timeUntilMapChangeSec + 1);
    REQUIRE(Start()->isQualiRun);
    // -1 is no time at all: the 120 seconds of the former track must not be carried over to this
    // one.
    CHECK(manager().GetCurrentTrackBestTime() == -1);
}

TEST_CASE_FIXTURE(QualifiedPlayer, "a race that the season's end overtakes pays, and moves no rating")
{
    Start();
    // The battle began within the season, and its finish arrives at least a minute after the end.
    Later(manager().season->timeLeftSeconds + 60);
    const int before = coins();
    Claim(winningTime, MadeUpRun(winningTime));
    // Victory leaves the rating as it is, yet pays the full 2500 of any won battle.
    CHECK(Results()->raceResults->front().playerRatingDif == 0);
    CHECK(coins() - before == 2500);
    // The next lobby also brings what the season itself has earned him, apart from the race's pay.
    CHECK(Enter()->prevPlayedReward.value().seasonReward->soft == 1500);
}
