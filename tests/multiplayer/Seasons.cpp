// The league between its races: entering, climbing, the tables and the season's end.
#include "economy/cars/CarServiceManager.h"
#include "engine/render/Texture.h"
#include "multiplayer/League.h"
#include "multiplayer/MultiplayerEvents.h"
#include "multiplayer/MultiplayerTime.h"
#include "persistence/Persistence.h"
#include "persistence/Protocol.h"
#include "server/league/ComputerDrivers.h"
#include "server/league/League.h"
#include "services/UserProfileSaveData.h"

static constexpr double leagueWeek = 7 * 24 * 3600;

TEST_CASE_FIXTURE(LeaguePlayer, "a newcomer gets a profile, qualifies, climbs a sub-league and is paid once at the season's end")
{
    const auto entered = Enter();
    CHECK_FALSE(entered->firstEntry);
    CHECK(entered->season->seasonId == 1);
    CHECK(entered->lobby->name.starts_with("Racer "));
    CHECK(MultiplayerSaveData::Get().firstEntry);
    CHECK(manager().leaguesMeta().size() == 5);
    CHECK(Rename("Анна")->name == "Анна");

    int before = coins();
    CHECK(Battle(90)->raceResults->size() == 1);
    CHECK(manager().isQualification());
    CHECK(coins() - before == 1500);
    CHECK(rating() == 0);

    int leagueUps = 0;
    const Subscription counting = GlobalEventSystem<MultiplayerLeagueUpEvent>::Subscribe([&](auto&) { ++leagueUps; });
    before = coins();
    for (const int expected : {40, 80, 120})
    {
        const auto won = Battle(winningTime);
        REQUIRE(won->raceResults->size() == 5);
        CHECK(won->raceResults->front().isPlayer);
        CHECK(won->raceResults->front().playerRatingDif == 40);
        CHECK(won->raceResults->back().name.starts_with("[CPU] "));
        CHECK(rating() == expected);
    }
    CHECK(manager().leagueConfig->subLeagueIndex() == 1);
    CHECK(manager().leagueConfig->GetRatingAsString(true) == "100 - 249");
    CHECK(manager().leaguesMeta().back().GetRatingAsString(true) == "700+");
    CHECK(manager().GetLastObtainedReward(MpRewardType::LeagueUp));
    CHECK(Enter()->lobby->playerWins == 3);
    CHECK(coins() - before == 3 * 2500 + 4000);

    for (int i = 0; i < 3; ++i)                        // down, and up again
        Battle(losingTime);
    CHECK(manager().projection->playerSubLeagueIndex == 0);
    CHECK(manager().projection->nextSubLeagueRewardObtained);
    Battle(winningTime);
    CHECK(rating() == 130);
    CHECK(leagueUps == 1);

    Later(leagueWeek);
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
    CHECK(next->prevPlayedReward->playerInfo->playerPosition == 11);
    CHECK(next->prevPlayedReward->seasonReward->soft == 6000);
    CHECK(claim().answer);
    CHECK(claim().code() == MultiplayerErrors::NO_SEASON_REWARD);
    CHECK_FALSE(Enter()->prevPlayedReward.value().HasReward());

    const auto past = Await<RestMpSeasonsChronologyResult>([](auto ok, auto failed) { manager().LoadSeasonsChronology(ok, failed); });
    REQUIRE(past->seasons->size() == 1);
    CHECK(past->seasons->front().IsState(RestMpSeasonState::ENDED));
    CHECK(past->seasons->front().topPlayers.at(0).name == "[CPU] Zenith");
    CHECK(Start()->isQualiRun);
}

TEST_CASE_FIXTURE(LeaguePlayer, "the track turns each hour, and each has its own qualification and computer drivers")
{
    std::set<int> tracks;
    for (int turn = 0; turn < 7; ++turn)
    {
        Later(Enter()->lobby->timeUntilMapChangeSec + 1);
        tracks.insert(Enter()->lobby->trackId());
        CHECK(Battle(90)->raceResults->size() == 1);
        CHECK(Start()->opponents->size() == 4);
        LoadGhosts();
        for (const auto& opponent : manager().opponents())
        {
            REQUIRE(opponent->ghostData);
            CHECK(opponent->ghostData->raceTime * 1000 == doctest::Approx(opponent->restGhost.score).epsilon(0.0001));
            CHECK(BaseModel::GetById<PlayerCarMetaVask>(opponent->ghostData->carId)->carClass == CarClass::Class1);
        }
    }
    CHECK(tracks == std::set{800001, 800002, 800003, 800004, 800005, 800006, 800007});
}

TEST_CASE_FIXTURE(LeaguePlayer, "computer drivers have cars that their sub-league allows, and the last one has four in the fastest")
{
    const auto rules = LeagueRules::Load();
    int inFastest = 0;
    for (const ComputerDriver& driver : ComputerDriver::LoadAll())
    {
        INFO(driver.name);
        int allowed = 0;
        for (const RestMpSubLeagueConfig& subLeague : rules.value().season.leagueConfigs.front().subLeagueConfigs)
            if (driver.rating >= subLeague.minRating)
                allowed = subLeague.maxCarClass;
        const int carClass = int(BaseModel::GetById<PlayerCarMetaVask>(driver.carId)->carClass);
        CHECK(carClass <= allowed);
        inFastest += carClass >= 5;
    }
    CHECK(inFastest >= 4);
}

TEST_CASE_FIXTURE(LeaguePlayer, "the tables show the best first, and equal ratings share a position")
{
    Enter();
    OnServer([](Sql& sql) { sql.Run("UPDATE mpStandings SET rating = 170 WHERE account > 0"); });      // as one computer driver has
    const auto top = Top();
    REQUIRE(top->players->size() == 16);
    CHECK(std::ranges::is_sorted(*top->players, std::greater(), &RestMpPlayerInfo::playerRating));
    std::vector<int> positions;
    for (const RestMpPlayerInfo& player : *top->players)
        positions.push_back(player.playerPosition);
    CHECK(positions == std::vector{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 10, 12, 13, 14, 15, 16});

    std::vector<std::pair<int, bool>> around;
    for (const auto near = Await<RestMpRatingsBaseResult>([](auto ok, auto failed) { manager().LoadRatingsCurrent(ok, failed); });
         const RestMpPlayerInfo& player : *near->players)
        around.emplace_back(player.playerPosition, player.isPlayer);
    CHECK(around == std::vector<std::pair<int, bool>>{{9, false}, {10, true}, {10, false}, {12, false}});      // his sub-league alone
}

TEST_CASE_FIXTURE(LeaguePlayer, "a name or picture that is refused changes nothing")
{
    Enter();
    Rename("Good name");
    const std::string icon = manager().playerProfile().iconUrl;
    const std::string huge = EncodePng({1025, 1, std::vector<Color32>(1025)});
    const struct { std::string name, picture; const char* code; } cases[] = {
        {"abc", "", "NAME_REFUSED"},         {std::string(33, 'a'), "", "NAME_REFUSED"}, {" lead", "", "NAME_REFUSED"},
        {"it's", "", "NAME_REFUSED"},        {"two\nlines", "", "NAME_REFUSED"},         {"[cpu] Rook", "", "NAME_REFUSED"},
        {"[СРU] Rook", "", "NAME_REFUSED"},  {"\u200B\u3164\u2800\u00AD", "", "NAME_REFUSED"},           // the first in Cyrillic
        {"Other", "no picture", "PICTURE_REFUSED"}, {"Other", huge, "PICTURE_REFUSED"},
    };
    for (const auto& c : cases)
        CHECK_MESSAGE(Rename(c.name, c.picture).code() == c.code, c.name);
    CHECK(Enter()->lobby->name == "Good name");
    CHECK(manager().playerProfile().iconUrl == icon);

    CHECK(Rename("🏁🏁")->name == "🏁🏁");             // four 16-bit units
    CHECK(manager().playerProfile().GetShortName(3) == "🏁..");
    CHECK(manager().playerProfile().GetShortName(4) == "🏁🏁");
}

TEST_CASE_FIXTURE(LeaguePlayer, "a social name that the server refuses is left out")
{
    Service<SaveDataProxy>().Get<UserProfileSaveData>().SetFBName("[CPU] Rook");
    CHECK(Enter()->lobby->name.starts_with("Racer "));
}

TEST_CASE_FIXTURE(LeaguePlayer, "entering gives up when no profile can be made")
{
    network.Break(Trouble::Gone, "/mp/changeProfile");
    CHECK(Enter().code() == MultiplayerErrors::NO_PROFILE);
    CHECK(network.Count("/mp/mpEnter") == 3);
}

TEST_CASE("without a login nothing is sent")
{
    LeaguePlayer game({.offline = true});
    CHECK(game.Enter().code() == GameErrors::TOKEN_NULL);
    CHECK(game.Start().code() == GameErrors::TOKEN_NULL);
    CHECK(game.network.sent.empty());
}

TEST_CASE_FIXTURE(LeaguePlayer, "the state is kept for two minutes")
{
    int answers = 0;
    const auto ask = [&](bool force) { manager().GetState([&](auto&) { ++answers; }, {}, force), Run(0.1f); };
    ask(false);
    ask(false);
    CHECK(network.Count("/mp/mpState") == 1);
    ask(true);
    Later(121);
    ask(false);
    CHECK(network.Count("/mp/mpState") == 3);
    CHECK(answers == 4);
    CHECK(manager().isSeasonActive());
    CHECK(manager().stateResult->playerPosition == -1);
}

TEST_CASE_FIXTURE(LeaguePlayer, "the chosen car is the best one that the sub-league allows")
{
    for (const int car : {37, 3, 5})
        CarServiceManager::TrySetCarPurchased(car, true);
    MpUserProfile& profile = manager().playerProfile();
    const auto enterWith = [&](int points)
    {
        OnServer([points](Sql& sql) { sql.Run("UPDATE mpStandings SET rating = ? WHERE account > 0", points); });
        Enter();
    };
    enterWith(0);
    profile.SetCar(5);
    CHECK(profile.carId() == 37);
    enterWith(500);
    profile.SetCar(5);
    CHECK(Start().answer);
    enterWith(200);
    CHECK(profile.carId() == 3);
    CHECK(MultiplayerSaveData::Get().carId == 3);

    profile.MpRacerInfo::SetCar(5);                    // as a changed game would
    CHECK(Start().code() == MultiplayerErrors::CAR_REFUSED);
}

TEST_CASE("the clock tells each second, and its end once")
{
    std::string told;
    const Subscription listening[] = {
        MultiplayerTime::SeasonTimeLeftEvent.Subscribe([&](float left) { told += fmt::format("s{} ", left); }),
        MultiplayerTime::SeasonTimeIsUpEvent.Subscribe([&] { told += "S "; }),
        MultiplayerTime::TrackTimeLeftEvent.Subscribe([&](float left) { told += fmt::format("t{} ", left); }),
        MultiplayerTime::TrackTimeIsUpEvent.Subscribe([&] { told += "T "; }),
    };
    const struct { int season, track; const char* told; } cases[] = {
        {2, 1, "s1 t0 T s0 S "}, {0, 0, "t3599 t3598 t3597 "},
    };
    for (const auto& c : cases)
    {
        told.clear();
        MultiplayerTime clock;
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
    for (const char* address : {"", "../Database/x", "a/../../b", "@evil.example/x", "https://evil.example/x",
                                "//evil.example", "a\\b", "a\nb", "%2e%2e/x"})
    {
        CAPTURE(std::string(address));
        CHECK(Await<std::string>([&](auto ok, auto failed) { manager().LoadGhostBytes(address, ok, failed); }).error);
    }
    CHECK(network.Count("/content") == 0);
}

TEST_CASE_FIXTURE(LeaguePlayer, "when the server's clock is put back, the seasons count on from the latest")
{
    Enter();
    Later(2 * leagueWeek);
    CHECK(Enter()->season->seasonId == 3);
    OnServer([](Sql& sql) { sql.Run("UPDATE settings SET value = value + 500 WHERE name = 'firstSeason'"); });
    CHECK(Enter()->season->seasonId == 3);
    Later(leagueWeek);
    CHECK(Enter()->season->seasonId == 4);
}
