// The league between its races: entering, climbing, the tables and the season's end.
#include "core/FloatingOrigin.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "driving/Driving.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"
#include "engine/render/Texture.h"
#include "engine/ui/text/Fonts.h"
#include "multiplayer/League.h"
#include "multiplayer/MultiplayerEvents.h"
#include "multiplayer/MultiplayerTime.h"
#include "persistence/Persistence.h"
#include "persistence/Protocol.h"
#include "server/league/ComputerDrivers.h"
#include "server/league/League.h"
#include "server/league/Names.h"
#include "services/UserProfileSaveData.h"
#include "track/Track.h"

// Drives the league's manager against a test server, whose clock is moved with Later() and whose
// tables are rewritten through OnServer(), and compares the answers, the manager's projection and
// the coins with what the rules promise. The steps of a case share one account, so they depend on
// their order: a change on the server or in time shows in the manager after the next Enter() or
// Start(). Two cases stand apart from the league's flow: one drives along the roads to look at the
// recorded runs, the other feeds frames to a bare clock.
static constexpr double leagueWeek = 7 * 24 * 3600;

TEST_CASE_FIXTURE(LeaguePlayer, "a newcomer gets a profile, qualifies, climbs a sub-league and is paid once at the season's end")
{
    const auto entered = Enter();
    // The answer that comes back has firstEntry false even for a newcomer, while the save data
    // below keeps the fact that he was new.
    CHECK_FALSE(entered->firstEntry);
    CHECK(entered->season->seasonId == 1);
    CHECK(entered->lobby->name.starts_with("Racer "));
    CHECK(MultiplayerSaveData::Get().firstEntry);
    CHECK(manager().leaguesMeta().size() > 1);
    CHECK(Rename("Анна")->name == "Анна");

    int before = coins();
    // The season's first battle is the qualifying one. He drives it alone, so there is one result;
    // it pays 1500 and leaves the rating at 0.
    CHECK(Battle(90)->raceResults->size() == 1);
    CHECK(manager().isQualification());
    CHECK(coins() - before == 1500);
    CHECK(rating() == 0);

    int leagueUps = 0;
    // Held until the end of the case, so that the second climb after the defeats would be counted
    // as well.
    const Subscription counting = GlobalEventSystem<MultiplayerLeagueUpEvent>::Subscribe([&](auto&) { ++leagueUps; });
    before = coins();
    // Each win brings 40 points. Sub-league 1 covers 100 to 249, so the third win, at 120, is the
    // one that lifts him.
    for (const int expected : {40, 80, 120})
    {
        const auto won = Battle(winningTime);
        // He and four opponents.
        REQUIRE(won->raceResults->size() == 5);
        CHECK(won->raceResults->front().isPlayer);
        CHECK(won->raceResults->front().playerRatingDif == 40);
        CHECK(won->raceResults->back().name.starts_with("[CPU] "));
        CHECK(rating() == expected);
    }
    CHECK(manager().leagueConfig->subLeagueIndex() == 1);
    CHECK(manager().leagueConfig->GetRatingAsString(true) == "100 - 249");
    CHECK(manager().leaguesMeta().back().GetRatingAsString(true).ends_with("+"));
    CHECK(manager().GetLastObtainedReward(MpRewardType::LeagueUp));
    CHECK(Enter()->lobby->playerWins == 3);
    // Three wins at 2500 and, once, 10000 for the sub-league reached: 17500 together.
    CHECK(coins() - before == 3 * 2500 + 10000);

    // A defeat costs 10 here: 120 falls to 90, below the bound of 100, and the win after it makes
    // 130.
    for (int i = 0; i < 3; ++i)                        // down, and up again
        Battle(losingTime);
    CHECK(manager().projection->playerSubLeagueIndex == 0);
    // The reward for sub-league 1 stays marked as received although he has dropped out of it. That
    // is why the climb back raises no second event.
    CHECK(manager().projection->nextSubLeagueRewardObtained);
    Battle(winningTime);
    CHECK(rating() == 130);
    CHECK(leagueUps == 1);

    // Passes the end of the season; the manager learns of it when he enters again.
    Later(leagueWeek);
    // Await turns the pair of callbacks into one result, so that the same claim can be made twice
    // below and the two outcomes compared.
    const auto claim = [&]
    {
        return Await<RestMpRewardClaimedResult>([](auto ok, auto failed)
        {
            manager().ConfirmRewardClaimed(RestMpRewardReason::SEASON_END, ok, failed);
        });
    };
    const auto next = Enter();
    CHECK(next->season->seasonId == 2);
    CHECK(rating() == 0);
    REQUIRE(next->prevPlayedReward.value().HasReward());
    // The computer drivers fill the places above him, so this is also the case of a reward for a
    // place outside the first ten.
    CHECK(next->prevPlayedReward->playerInfo->playerPosition > 10);
    CHECK(next->prevPlayedReward->seasonReward->soft == 10000);
    CHECK(claim().answer);
    // The first claim has used up the reward, so a repeated one gets an error instead of a second
    // payment.
    CHECK(claim().code() == MultiplayerErrors::NO_SEASON_REWARD);
    CHECK_FALSE(Enter()->prevPlayedReward.value().HasReward());

    const auto past = Await<RestMpSeasonsChronologyResult>([](auto ok, auto failed) { manager().LoadSeasonsChronology(ok, failed); });
    // The chronology lists what is over: season 1 is in it, the running season 2 is not.
    REQUIRE(past->seasons->size() == 1);
    CHECK(past->seasons->front().IsState(RestMpSeasonState::ENDED));
    REQUIRE(past->seasons->front().topPlayers.size() == 3);
    CHECK(past->seasons->front().topPlayers[0].name.starts_with("[CPU] "));        // he was paid for a place beyond the tenth
    // Qualifying counts for one season, so the new one begins with such a run again.
    CHECK(Start()->isQualiRun);
}

TEST_CASE_FIXTURE(LeaguePlayer, "a claim that is sent twice takes no other season's reward")
{
    Enter();
    // Two weeks lead into season 3 and leave two finished seasons behind, so that a repeated claim
    // would have another reward within its reach.
    Later(14 * 24 * 3600);
    Enter();
    // Marks him as having raced in both finished seasons, which makes both of them worth a reward.
    for (const int season : {1, 2})
        OnServer([season](Sql& sql) { sql.Run("REPLACE INTO mpStandings (account, season, hasRaced) SELECT id, ?, 1 FROM accounts", season); });
    // The claim is for the season noted in the save data. Both claims below therefore name season
    // 2, and the second must fail rather than fall through to season 1.
    MultiplayerSaveData::Get().SetClaimedSeason(2);
    for (const bool isFirst : {true, false})
        CHECK(isFirst == Await<RestMpRewardClaimedResult>([](auto ok, auto failed)
        {
            manager().ConfirmRewardClaimed(RestMpRewardReason::SEASON_END, ok, failed);
        }).answer.has_value());
    // Copied out of the temporary answer. Season 1 is still waiting here, which shows that the
    // second claim did not touch it.
    const std::optional<RestMpSeasonReward> next = Enter()->prevPlayedReward;
    REQUIRE(next);
    CHECK(next->season->seasonId == 1);
    CHECK(next->HasReward());
}

TEST_CASE_FIXTURE(LeaguePlayer, "who ends a season better is never paid less, and each gets what his screen of rewards has promised")
{
    Enter();
    Later(leagueWeek);
    Enter();
    // One rating for each sub-league, its lowest, with 0 raised to 1. The comparison with the
    // league below relies on leaguesMeta() running from the lowest upwards.
    std::vector<int> ratings;
    for (const RestMpSubLeagueConfig& league : manager().leaguesMeta())
        ratings.push_back(std::max(league.minRating, 1));
    std::set<int, std::greater<>> places;              // the worst first
    // Rewards change at the edges of a bracket, so its first and last place and the one after it
    // are enough. Brackets of 1 and 2 to 3, say, give the places 4, 3, 2, 1; the set drops the
    // doubles.
    for (const RestMpTopRewardConfig& top : manager().topRewardsMeta())
        places.insert({top.positionMin, top.positionMax, top.positionMax + 1});
    std::map<int, RestReward> inLeagueBelow;           // by place
    for (const int rating : ratings)
    {
        // Starts anew for each rating, as the worst place has nobody behind it to compare with.
        // For the lowest rating, inLeagueBelow gives a default reward in the same way.
        RestReward behind;
        for (const int place : places)
        {
            INFO("rating ", rating, ", place ", place);
            OnServer([&](Sql& sql)
            {
                // Builds season 1 anew so that he ends exactly at this place. For place 4, three
                // accounts, 1001 to 1003, get one point more than he has, and 1 + 3 is his
                // position.
                sql.Run("DELETE FROM mpStandings WHERE season = 1");
                sql.Run("INSERT INTO mpStandings (account, season, rating, hasRaced) SELECT id, 1, ?, 1 FROM accounts", rating);
                // The running season gets the same rating, so that the table of rewards on his
                // screen belongs to the same sub-league as the reward he earned.
                sql.Run("UPDATE mpStandings SET rating = ? WHERE season = 2 AND account IN (SELECT id FROM accounts)", rating);
                for (int better = 1; better < place; ++better)
                    sql.Run("INSERT INTO mpStandings (account, season, rating) VALUES (?, 1, ?)", 1000 + better, rating + 1);
            });
            const RestMpSeasonReward earned = Enter()->prevPlayedReward.value();
            // Required, because the comparisons below mean nothing if he stands at another place.
            REQUIRE(earned.playerInfo->playerPosition == place);
            const RestReward& reward = earned.seasonReward.value();
            CHECK(reward.soft > 0);
            for (const RestReward& worse : {behind, inLeagueBelow[place]})
            {
                CHECK(reward.soft >= worse.soft);
                CHECK(reward.hard >= worse.hard);
                CHECK(reward.dropItems.size() >= worse.dropItems.size());
            }
            // A place behind the last bracket matches none of them, so nothing is promised there
            // and this check is passed over.
            for (const RestMpTopRewardConfig& promised : manager().topRewardsMeta())
                if (place >= promised.positionMin && place <= promised.positionMax)
                {
                    CHECK(reward.soft == promised.reward.soft);
                    CHECK(reward.hard == promised.reward.hard);
                    CHECK(reward.dropItems.size() == promised.reward.dropItems.size());
                }
            // The reward becomes the measure for the next better place in this league, and for the
            // same place in the next league.
            behind = inLeagueBelow[place] = reward;
        }
    }
}

TEST_CASE_FIXTURE(LeaguePlayer, "each battle brings the next of eight tracks, three seasons have them all, and each has its computer drivers")
{
    // Kept across the seasons, so that a track repeated in a later season fails too: 3 seasons of
    // 8 make 24 different tracks.
    std::set<int> tracks;
    for (int season = 0; season < 3; ++season)
    {
        // The qualifying battle, driven alone, comes before the eight that are counted.
        CHECK(Battle(losingTime)->raceResults->size() == 1);
        const int first = Enter()->lobby->trackId();
        for (int battle = 0; battle < 8; ++battle)
        {
            CHECK(tracks.insert(Enter()->lobby->trackId()).second);
            CHECK(LocDB::HasKey(fmt::format("#ui_mp_track_name_{}", manager().lobbyResult->trackId())));
            CHECK(Start()->opponents->size() == 4);
            LoadGhosts();
            for (const auto& opponent : manager().opponents())
            {
                REQUIRE(opponent->ghostData);
                // The ghost has seconds, the score milliseconds. The tolerance is relative: for a
                // run of 90 s it is about 9 ms.
                CHECK(opponent->ghostData->raceTime * 1000 == doctest::Approx(opponent->restGhost.score).epsilon(0.0001));
                CHECK(BaseModel::GetById<PlayerCarMetaVask>(opponent->ghostData->carId)->carClass == CarClass::Class1);
            }
            CHECK(Battle(losingTime)->raceResults->size() == 5);
        }
        // After eight battles the row of tracks begins again with the first one.
        CHECK(Enter()->lobby->trackId() == first);
        Later(leagueWeek);
    }
}

TEST_CASE_FIXTURE(LeaguePlayer, "he seldom meets the same drivers, they are never as fast as the last time, and get faster as he climbs")
{
    Battle(90);
    // Greater than any sum of twenty times here, so that the first level has nothing to beat.
    double before = 1e9;
    for (const int points : {0, 150, 350, 600, 1000})
    {
        std::set<std::string> names, justMet;
        std::set<int> times, cars;
        double sum = 0;
        for (int race = 0; race < 5; ++race)
        {
            // Set before each start, so that whatever the earlier starts did to his rating does
            // not add up over the five races.
            OnServer([points](Sql& sql) { sql.Run("UPDATE mpStandings SET rating = ? WHERE account > 0", points); });
            const auto started = Start();
            REQUIRE(started->opponents->size() == 4);
            // Gathered apart from justMet, so that a driver is compared with those of the race
            // before and not with the others of this one.
            std::set<std::string> met;
            for (const RestMpStartBattlePlayer& opponent : *started->opponents)
            {
                met.insert(opponent.playerInfo.name);
                times.insert(opponent.ghost.score);
                cars.insert(opponent.playerInfo.carId());
                sum += opponent.ghost.score;
                CHECK(!justMet.contains(opponent.playerInfo.name));
            }
            names.insert(met.begin(), met.end());
            // Moved from last, after the names have been copied out of it.
            justMet = std::move(met);
        }
        CAPTURE(points);
        // Five races with four opponents give 20 meetings; at least half of them must be with
        // different drivers.
        CHECK(names.size() >= 10);
        CHECK(times.size() >= 19);                     // of 20
        CHECK(cars.size() >= 2);
        // Twenty times must add up to at least 2% less than at the level before. An average of 90
        // s makes 1,800,000 ms, so the next level has to stay below 1,764,000.
        CHECK(sum < before * 0.98);
        before = sum;
    }
}

TEST_CASE_FIXTURE(LeaguePlayer, "who has won some battles and is faster than his points meets one opponent of his own speed")
{
    constexpr float ownTime = 75;                      // seconds; good for a first car
    Battle(ownTime);
    // Four wins are too few and five are enough. At 1000 points the opponents are no longer near
    // his pace, so none is expected. After two defeats the opponent of his speed is slower by a
    // tenth of his time: 1.11 * 75 s is 83.25 s instead of 75.75 s.
    const struct { const char* who; int wins, points, justLost; float share; } cases[] = {     // of his time; 0: there is none like him
        {"a newcomer",                   4, 0,    0, 0},
        {"a veteran in a new season",    5, 0,    0, 1.01f},
        {"the same after two defeats",   5, 0,    2, 1.11f},
        {"the same when he has climbed", 5, 1000, 0, 0},
    };
    for (const auto& c : cases)
    {
        CAPTURE(std::string(c.who));
        OnServer([&c](Sql& sql)
        {
            // Clears the battles of the case before, so that its defeats do not make this one
            // easier.
            sql.Run("DELETE FROM mpBattles");
            sql.Run("UPDATE mpPlayers SET wins = ? WHERE account > 0", c.wins);
            sql.Run("UPDATE mpStandings SET rating = ? WHERE account > 0", c.points);
        });
        for (int i = 0; i < c.justLost; ++i)
            Start();                                   // the next start ends it
        std::vector<float> near;
        // The answer is held in the loop's first part because its opponents must outlive the walk
        // over them. A score of 83,250 ms gives 83.25 / 75 = 1.11, inside the window that counts
        // as his own speed.
        for (const auto started = Start(); const RestMpStartBattlePlayer& opponent : *started->opponents)
            if (const float share = float(opponent.ghost.score) / 1000 / ownTime; share > 0.98f && share < 1.15f)
                near.push_back(share);
        // The comparison yields 1 or 0, so this asks for exactly one such opponent or for none.
        REQUIRE(near.size() == (c.share > 0));
        // Approx multiplies epsilon by 1 plus the greater value, which makes it about 0.04 either
        // way. The bands around 1.01 and 1.11 do not touch, so one cannot pass for the other.
        if (!near.empty())
            CHECK(near[0] == doctest::Approx(c.share).epsilon(0.021));
    }
}

TEST_CASE_FIXTURE(LeaguePlayer, "a season begins two leagues below the last one, and its first race pays for all leagues up to there")
{
    Battle(90);
    // 720 points lie in sub-league 4. Two below is sub-league 2, which begins at 250, right after
    // the 100 to 249 of sub-league 1.
    OnServer([](Sql& sql) { sql.Run("UPDATE mpStandings SET rating = 720, bestSubLeague = 4 WHERE account > 0"); });
    Later(leagueWeek);
    Enter();
    CHECK(rating() == 250);
    // A reference to the manager's member, not a copy, so that the reads after each battle see the
    // current projection.
    const auto& player = Service<MultiplayerManager>().projection;
    CHECK(player->rewardedSubLeagueIndex == 0);        // so that no screen calls them received
    // The first race is the qualifying one: 6000 for it, 10000 and 30000 for sub-leagues 1 and 2.
    // The second is a plain win at 9000, as the leagues have been paid.
    for (const int expected : {6000 + 10000 + 30000, 9000})
    {
        const int before = coins();
        CHECK(Battle(winningTime).answer);
        CHECK(player->rewardedSubLeagueIndex >= 2);
        CHECK(coins() - before == expected);
    }
    Later(leagueWeek);
    Enter();
    // He ended in sub-league 2, so two steps down is the bottom.
    CHECK(rating() == 0);
}

TEST_CASE_FIXTURE(LeaguePlayer, "he meets two people, each in the run that is nearest to his own time, and loses nothing to them")
{
    // Gives him a best run of 90 s, from which the other people's runs are made below.
    Battle(90);
    OnServer([](Sql& sql)
    {
        // Shares of his 90 s: Annie has 63 s and 85.5 s, Bobby 82.8 s, Clara 135 s. Annie's second
        // run is the nearer one, and Clara is too slow to be met.
        for (const auto& [account, name, carClass, share] : {std::tuple(101, "Annie", 3, 0.7), {101, "Annie", 1, 0.95}, {102, "Bobby", 2, 0.92},
                                                             {103, "Clara", 1, 1.5}})
        {
            // Annie comes twice in the list, so her second row must be ignored.
            sql.Run("INSERT OR IGNORE INTO mpPlayers (account, playerId, name, icon) VALUES (?1, ?1, ?2, '')", account, name);
            // Copies his run with its track and file and changes account, class and score. The
            // bound of 100 keeps the rows just added from being copied in their turn.
            sql.Run("INSERT INTO mpBestRuns SELECT ?, track, ?, season, version, carId, carRating, score * ?, raceId, file, '' "
                    "FROM mpBestRuns WHERE account < 100", account, carClass, share);
        }
    });
    const auto peopleMet = [this]
    {
        const auto started = Start();
        return std::ranges::count_if(*started->opponents, [](auto& met) { return !met.playerInfo.name.starts_with("[CPU]"); });
    };
    CHECK(peopleMet() == 2);
    // Halved, Clara's share of 1.5 becomes 0.75 and she comes within reach, while Annie and Bobby
    // drop below half of his time.
    OnServer([](Sql& sql) { sql.Run("UPDATE mpBestRuns SET score = score / 2 WHERE account > 100"); });
    CHECK(peopleMet() == 1);                           // the others are out of reach
    // Restores the scores exactly, since the halves were whole numbers.
    OnServer([](Sql& sql) { sql.Run("UPDATE mpBestRuns SET score = score * 2 WHERE account > 100"); });

    const auto results = Battle(90);
    REQUIRE(results->raceResults->size() == 5);
    // The inner parentheses are needed because CHECK cannot take apart an expression with &&.
    CHECK((results->raceResults->at(0).name == "Bobby" && results->raceResults->at(0).score == 82'800));
    CHECK((results->raceResults->at(1).name == "Annie" && results->raceResults->at(1).score == 85'500));
    // He is third, behind both people, and still gets the 40 points of a win.
    CHECK((results->raceResults->at(2).isPlayer && results->raceResults->at(2).playerRatingDif == 40));
}

// Somebody drives along, so that the road is there; each run is looked at where he is.
TEST_CASE("each computer driver's run stays on its road and reaches the finish, on every track of a season")
{
    // A ghost and how far it has been looked at. The time stays between the steps of the game, so
    // each step goes on where the last one stopped.
    struct Run
    {
        GhostData ghost;
        float time = 0, farthest = 0;                  // seconds; metres along the road
    };
    constexpr float sight = 60, verge = 2.5f;          // metres
    const ComputerField field = ComputerField::Load(LeagueRules::Load().value().season.trackList);
    for (const auto& [track, made] : field.runs)
    {
        INFO("track ", track, ": if its road has changed, raise GHOST_FILE_VERSION");
        CHECK(made.size() == field.cars.size());
        Driver game({.autopilot = true, .stage = track, .seed = track});
        // Set before the wait for the player's car, so that the race starts without traffic that
        // could hold up the one who drives along.
        GlobalParams::current.trafficSpawnParams.globalDensityFactorMp = 0;
        REQUIRE(game.RunUntil([] { return RaceGameCtx::SafeGetPlayerCar() != nullptr; }, 30));
        std::vector<Run> runs;
        // A missing or unreadable file ends the case here, through value().
        for (const ComputerRun& run : made)
            runs.push_back({GhostData::SerializeFromBytes(ReadResource(fmt::format("Ghosts/{}-{}", track, run.car), {".gst"}).value(),
                                                          track, RaceType::Multiplayer).value()});
        float farthestOff = 0;                         // beyond the road's edge
        while (!RaceGameCtx::instance->raceManager->raceEnded())
        {
            game.Run(0.2f);
            const Vector3 player = RaceGameCtx::SafeGetPlayerCar()->baseCar->transform().position();
            // Looks at the run in steps of half a second until it is more than 60 m from the
            // player, and waits there until he comes nearer. A run that strays farther than that
            // is never taken up again, and the last check finds it short of the finish.
            for (Run& run : runs)
                for (; run.time <= run.ghost.raceTime; run.time += 0.5f)
                {
                    // Recorded places do not know of the moving origin. Its offset changes as the
                    // player drives, so it is taken off with the value of this moment.
                    const Vector3 place = run.ghost.position.ReadValue(run.time, {}) - FloatingOrigin::floatingOffset();
                    if (glm::distance(place, player) > sight)
                        break;
                    float along = 0, across = 0;
                    const TrackItem* item = BaseTrackExtensions::FindNearestTrackItem(*RaceGameCtx::instance->track, place, along, across);
                    REQUIRE(item);
                    // The distance across is measured from the middle of the road. On a road 10 m
                    // wide, 4 m gives -1 and does not count, while 7 m gives 2, still within the
                    // verge.
                    farthestOff = std::max(farthestOff, std::abs(across) - item->GetRoadWidth() / 2);
                    run.farthest = item->distanceFromStart + along;
                }
        }
        CHECK(farthestOff < verge);
        // Sampling ends with the player's race, so the last stretch of a run may not have been
        // looked at; being 60 m short is accepted.
        for (const Run& run : runs)
            CHECK(run.farthest > RaceGameCtx::instance->finishDistance - sight);
    }
}

TEST_CASE_FIXTURE(LeaguePlayer, "the tables show the best first, and equal ratings share a position")
{
    Enter();
    OnServer([](Sql& sql)
    {
        // Gives him the rating of one of the computer drivers, so that there is at least one tie
        // to check.
        sql.Run("UPDATE mpStandings SET rating = (SELECT rating FROM mpStandings WHERE account = -20) WHERE account > 0");
    });
    const auto top = Top();
    const std::vector<RestMpPlayerInfo>& all = *top->players;
    REQUIRE(all.size() == ComputerField::Load({}).drivers.size() + 1);
    CHECK(std::ranges::is_sorted(all, std::greater(), &RestMpPlayerInfo::playerRating));
    // A position is one more than the number of better ratings: 300, 200, 200, 100 stand at 1, 2,
    // 2, 4.
    for (const RestMpPlayerInfo& player : all)
        CHECK(player.playerPosition == 1 + std::ranges::count_if(all, [&](const auto& other) { return other.playerRating > player.playerRating; }));

    const auto near = Await<RestMpRatingsBaseResult>([](auto ok, auto failed) { manager().LoadRatingsCurrent(ok, failed); });
    // The bounds of sub-league 1, where the borrowed rating has put him; 250 belongs to the next
    // one.
    const auto isInHisLeague = [](const RestMpPlayerInfo& player) { return player.playerRating >= 100 && player.playerRating < 250; };
    CHECK(std::ranges::all_of(*near->players, isInHisLeague));
    // Together with the line above, this shows that the short table has nobody from outside his
    // league and leaves out nobody from it.
    CHECK(std::ranges::count_if(all, isInHisLeague) == std::ssize(*near->players));
    CHECK(std::ranges::count(*near->players, true, &RestMpPlayerInfo::isPlayer) == 1);
}

TEST_CASE_FIXTURE(LeaguePlayer, "a name or picture that is refused changes nothing")
{
    Enter();
    Rename("Good name");
    const std::string icon = manager().playerProfile().iconUrl;
    // A real PNG, unlike the text "no picture", so its refusal comes from its measures and not
    // from its format.
    const std::string huge = EncodePng({257, 1, std::vector<Color32>(257)});
    // Computer drivers are known by "[CPU] " before the name, so names that look like it are
    // refused too, with other letter case, accents or script. The pictures come with a good name,
    // so that the name cannot be the cause.
    const struct { std::string name, picture; const char* code; } cases[] = {
        {"abc", "", "NAME_REFUSED"},         {std::string(33, 'a'), "", "NAME_REFUSED"}, {" lead", "", "NAME_REFUSED"},
        {"it's", "", "NAME_REFUSED"},        {"two\nlines", "", "NAME_REFUSED"},         {"[cpu] Rook", "", "NAME_REFUSED"},
        {"[СРU] Rook", "", "NAME_REFUSED"},  {"[CPỤ] Vortex", "", "NAME_REFUSED"},       // the first in Cyrillic
        {"CPU Rook", "", "NAME_REFUSED"},    {"Rook [cpú]", "", "NAME_REFUSED"},
        {"Other", "no picture", "PICTURE_REFUSED"}, {"Other", huge, "PICTURE_REFUSED"},
    };
    for (const auto& c : cases)
        CHECK_MESSAGE(Rename(c.name, c.picture).code() == c.code, c.name);
    // A refused picture holds back the name sent with it, so "Other" was not taken either.
    CHECK(Enter()->lobby->name == "Good name");
    CHECK(manager().playerProfile().iconUrl == icon);

    CHECK(Rename("Nguyễn ★")->name == "Nguyễn ★");
    // Shortened by letters, not bytes: the six letters of this name take eight bytes in UTF-8.
    CHECK(manager().playerProfile().GetShortName(6) == "Nguyễn..");
}

TEST_CASE_FIXTURE(LeaguePlayer, "a name has only letters that the game can draw")
{
    // Scripts, flags and piled-up marks that the game does not show, and signs that are invisible
    // by nature. The game's own check and the renaming must agree on them.
    for (const char* name : {"王小明王小明", "สมชาย", "דוד המלך", "🏁🏁🏁", "\u200B\u3164\u2800\u00AD", "Z̸̡a̴l̷g̵o̶", "two\nlines"})
    {
        CHECK_MESSAGE(!MultiplayerUtils::CanBeShown(name), name);
        CHECK_MESSAGE(Rename(name).code() == MultiplayerErrors::NAME_REFUSED, name);
    }
    int letters = 0;
    for (char32_t letter = 0x21; letter < 0x10000; ++letter)
    {
        if (!MultiplayerUtils::CanBeShown(AsUtf8(letter)))
            continue;
        ++letters;
        // Index 0 is a font's sign for a missing glyph. A letter that may be used must have its
        // own shape in both weights, as a name can appear in either.
        for (const bool bold : {false, true})
            for (const RunGlyph& glyph : ShapeRun(std::u32string(1, letter), bold))
                CHECK_MESSAGE(glyph.shape.index != 0, "U+", fmt::format("{:04X}", uint32_t(letter)));
    }
    // Without this the loop would also pass if CanBeShown() refused everything.
    CHECK(letters > 1000);

    const std::vector<RunGlyph> foreign = ShapeRun(U"王", false);       // of an older server: a sign stands for it
    REQUIRE(foreign.size() == 1);
    CHECK(RasterGlyph(foreign[0].shape, 30, 0, 0).width > 5);
}

TEST_CASE_FIXTURE(LeaguePlayer, "no two players have names that look the same")
{
    // This really renames him when the name is accepted, and any outcome other than NAME_TAKEN
    // counts as free. A name refused for another reason would therefore fail the checks below that
    // expect it to be taken.
    const auto isFree = [this](const char* name) { return Rename(name).code() != MultiplayerErrors::NAME_TAKEN; };
    Enter();
    Rename("Maxi");
    // His own name does not stand in his way.
    CHECK(isFree("Maxi"));
    OnServer([](Sql& sql)
    {
        // Taken on the server directly for three other accounts; without them the comparisons
        // below would have nothing to collide with.
        for (const auto& [account, name] : {std::pair(101, "Maxi 2"), {102, "Maxi 3"}, {103, "Honest Ann"}})
            REQUIRE(TakeName(sql, account, name));
    });
    // Letter case, accents, letters of another script that look alike, and signs between or around
    // the words make no difference.
    for (const char* name : {"Maxi 2", "MAXI 3", "Мaхi 2", "Maxí 2", "Maxi-2", "~Maxi~ 3", "Honest Ann.", "Honest·Ann",
                             "Honesƫ Ann"})            // the third begins in Cyrillic
        CHECK_MESSAGE(!isFree(name), name);
    CHECK(isFree("Maxime"));
    CHECK(isFree("Maxi"));                             // he has just given it up
}

TEST_CASE_FIXTURE(LeaguePlayer, "a social name that the server refuses is left out")
{
    Record<UserProfileSaveData>().SetFBName("[CPU] Rook");
    // He still gets in, under a made-up name, instead of being turned away for one he did not
    // type.
    CHECK(Enter()->lobby->name.starts_with("Racer "));
}

TEST_CASE_FIXTURE(LeaguePlayer, "entering gives up when no profile can be made")
{
    network.Break(Trouble::Gone, "/mp/changeProfile");
    CHECK(Enter().code() == MultiplayerErrors::NO_PROFILE);
    // It tries to enter three times and then reports the error, so a failing profile cannot keep
    // it asking for ever.
    CHECK(network.Count("/mp/mpEnter") == 3);
}

TEST_CASE("without a login nothing is sent")
{
    // Made by hand rather than as a fixture, because it has to be offline from the start.
    LeaguePlayer game({.offline = true});
    CHECK(game.Enter().code() == GameErrors::TOKEN_NULL);
    CHECK(game.Start().code() == GameErrors::TOKEN_NULL);
    CHECK(game.network.sent.empty());
}

TEST_CASE_FIXTURE(LeaguePlayer, "the state is kept for two minutes")
{
    // One second more than the two minutes, so that the state fetched before is out of date.
    Later(121);                                        // the map has asked already
    network.sent.clear();
    int answers = 0;
    // Runs the game for a moment after asking, so that the answer has come before the next
    // question.
    const auto ask = [&](bool force) { manager().GetState([&](auto&) { ++answers; }, {}, force), Run(0.1f); };
    ask(false);
    ask(false);
    CHECK(network.Count("/mp/mpState") == 1);
    ask(true);
    Later(121);
    ask(false);
    // Asked four times: the first, the forced one and the one after 121 s went to the server, and
    // the second was served from the kept state. It was answered all the same, hence four answers.
    CHECK(network.Count("/mp/mpState") == 3);
    CHECK(answers == 4);
    CHECK(manager().isSeasonActive());
    CHECK(manager().stateResult->playerPosition == -1);
}

TEST_CASE_FIXTURE(LeaguePlayer, "a car that the sub-league does not allow gives way to the best one that it does")
{
    for (const int car : {37, 3, 5})
        CarServiceManager::TrySetCarPurchased(car, true);
    // A reference, so that the checks below see what entering does to the manager's own profile.
    MpUserProfile& profile = manager().playerProfile();
    const auto enterWith = [&](int points)
    {
        OnServer([points](Sql& sql) { sql.Run("UPDATE mpStandings SET rating = ? WHERE account > 0", points); });
        Enter();
    };
    enterWith(0);
    CHECK(profile.carId() == 36);                      // the first of the catalogue
    enterWith(0);
    // Car 5 is not allowed at 0 points, so the choice turns at once into 37, the best allowed one
    // he owns.
    profile.SetCar(5);
    CHECK(profile.carId() == 37);
    enterWith(500);
    profile.SetCar(5);
    CHECK(Start().answer);
    // He comes down from 500 points with car 5 still chosen. This time it is entering that
    // replaces it, and the replacement is saved as well.
    enterWith(200);
    CHECK(profile.carId() == 3);
    CHECK(MultiplayerSaveData::Get().carId == 3);

    // Calls the base class directly and so goes round the replacement that the profile's own
    // SetCar() makes; the start must then be refused.
    profile.MpRacerInfo::SetCar(5);                    // as a changed game would
    CHECK(Start().code() == MultiplayerErrors::CAR_REFUSED);
}

TEST_CASE("the clock tells each second, and its end once")
{
    std::string told;
    // The events belong to the class and not to one clock, so these listeners hear the new clock
    // of each case.
    const Subscription listening[] = {
        MultiplayerTime::SeasonTimeLeftEvent.Subscribe([&](float left) { told += fmt::format("s{} ", left); }),
        MultiplayerTime::SeasonTimeIsUpEvent.Subscribe([&] { told += "S "; }),
        MultiplayerTime::TrackTimeLeftEvent.Subscribe([&](float left) { told += fmt::format("t{} ", left); }),
        MultiplayerTime::TrackTimeIsUpEvent.Subscribe([&] { told += "T "; }),
    };
    // Six frames of 0.6 s hold three whole seconds. With 2 and 1 the first second tells s1, t0 and
    // T, the second s0 and S, the third nothing. A season of 0 stays silent, while a track time of
    // 0 counts down from an hour.
    const struct { int season, track; const char* told; } cases[] = {
        {2, 1, "s1 t0 T s0 S "}, {0, 0, "t3599 t3598 t3597 "},
    };
    for (const auto& c : cases)
    {
        told.clear();
        MultiplayerTime clock;
        // Before Set() the clock has nothing to tell; anything it said here would stand in front
        // of the expected text.
        clock.Update(1);
        clock.Set(c.season, c.track);
        for (int frame = 0; frame < 6; ++frame)
            clock.Update(0.6f);
        CHECK(told == c.told);
    }
}

TEST_CASE_FIXTURE(LeaguePlayer, "an address from the server cannot lead a download elsewhere")
{
    network.sent.clear();
    // Empty, climbing out of the folder, naming another host, or with a backslash, a line break or
    // escaped dots: each has to fail.
    for (const char* address : {"", "../Database/x", "a/../../b", "@evil.example/x", "https://evil.example/x",
                                "//evil.example", "a\\b", "a\nb", "%2e%2e/x"})
    {
        CAPTURE(std::string(address));
        CHECK(Await<std::string>([&](auto ok, auto failed) { manager().LoadGhostBytes(address, ok, failed); }).error);
    }
    // The failures must come before anything is sent, not from the server's answer.
    CHECK(network.Count("/content") == 0);
}

TEST_CASE_FIXTURE(LeaguePlayer, "when the server's clock is put back, the seasons count on from the latest")
{
    Enter();
    Later(2 * leagueWeek);
    CHECK(Enter()->season->seasonId == 3);
    // Has the effect of a clock put back: counted from this setting alone, the season would get a
    // lower number than the 3 already reached.
    OnServer([](Sql& sql) { sql.Run("UPDATE settings SET value = value + 500 WHERE name = 'firstSeason'"); });
    CHECK(Enter()->season->seasonId == 3);
    Later(leagueWeek);
    // One week brings one season more, so the count goes on from 3 and does not stand still until
    // the clock has caught up.
    CHECK(Enter()->season->seasonId == 4);
}

TEST_CASE_FIXTURE(LeaguePlayer, "a new length of the seasons leaves the running one its number")
{
    Enter();
    OnServer([](Sql& sql)                              // they took two weeks so far
    {
        // Halved along with the doubled length, because it is counted in seasons: when they last
        // twice as long, half as many have passed.
        sql.Run("UPDATE settings SET value = value / 2 WHERE name = 'firstSeason'");
        sql.Run("UPDATE settings SET value = ? WHERE name = 'seasonLasts'", 2 * leagueWeek);
    });
    CHECK(Enter()->season->seasonId == 1);
    // One week is enough for season 2, so the new length holds from here on and not the two weeks
    // in the settings.
    Later(leagueWeek);
    CHECK(Enter()->season->seasonId == 2);
}
