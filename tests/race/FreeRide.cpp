// The open road, with the stand-in driver who challenges every rival that he can afford.
#include "WholeRace.h"
#include "campaign/Campaign.h"
#include "campaign/SideModesSaveData.h"
#include "core/Service.h"
#include "data/records/SideModeRecords.h"
#include "driving/RacerCar.h"
#include "economy/fuel/FuelService.h"
#include "economy/money/MoneyManager.h"
#include "economy/money/MoneySaveData.h"
#include "engine/physics/Physics.h"
#include "engine/stores/Preferences.h"
#include "foundation/Numbers.h"
#include "foundation/RecordJson.h"
#include "race/modes/FreeRideRace.h"
#include "raceui/CarMarkers.h"
#include "raceui/UIRaceWindowContext.h"
#include <doctest/doctest.h>

namespace
{
struct OpenRoad : WholeRace
{
    using State = FreeRideRace::PlayerRaceState;

    // Members are initialised after the base, so WholeRace has already set up the race when this
    // instance is fetched.
    FreeRideRace& ride = *FreeRideRace::instance();

    OpenRoad() : WholeRace(1000001, 7) { MoneyManager::main().SetSoft(50'000); }

    static int Coins() { return MoneyManager::main().totalSoft(); }
    // Reads the stored text and not the manager, so comparing it with Coins() shows whether a
    // change has been written down at once.
    static int SavedCoins()                            // that a crash would leave him
    {
        MoneySaveData wallet;
        JSON::Parse(ProfileStore().GetText("SaveData.MoneySaveData"), wallet);
        return wallet.money;
    }
    static int Fuel() { return Service<FuelService>().currentFuel(); }
    // Looked up anew at each call, since the bet goes with the current difficulty.
    static const FreeRideRivalsDifficultyMeta& Bet() { return *FreeRideManager::GetCurrentDifficultyMeta(); }

    // The limit counts from the present race time, so each call has 300 more to reach the state.
    // REQUIRE then ends the test case, because the checks that follow would make no sense in
    // another state.
    void RideUntil(State state)
    {
        Drive(race().raceTime() + 300, [&] { return ride.state() == state; });
        REQUIRE(ride.state() == state);
    }
};
}

TEST_CASE_FIXTURE(OpenRoad, "duel follows duel, each for its bet, and the rest of the game is as before")
{
    CHECK(ride.totalCheckPointsCount() == 0);          // or a finish stood behind its start
    // A copy and not a reference: the comparison at the end would otherwise hold the parameters
    // against themselves.
    const GlobalParams::RivalsParams tuning = GlobalParams::instance().rivalsParams;
    int wins = 0;
    // A win adds 1 and a loss 0. The subscription is kept in a variable so that it lasts through
    // all three duels.
    const Subscription ended = ride.FreeRideDuelEndEvent.Subscribe([&](bool isWin) { wins += isWin; });
    for (int duel = 0; duel < 3; ++duel)
    {
        INFO("duel ", duel);
        RideUntil(State::DuelPrepare);
        // Taken while the duel is being prepared, before the bet is paid; the sums below are all
        // reckoned from here.
        const int coins = Coins(), winsBefore = wins;
        // A duel costs one unit of fuel. Filling up first keeps a lack of it from stopping the
        // later ones.
        Service<FuelService>().SetFuelFull();
        const int fuel = Fuel();
        RivalCar& rival = *race().cars.rivals.at(0);
        CHECK(rival.racerCar->raceStarted);
        CHECK(rival.object().GetInChildren<DuelCarMarker>());
        RideUntil(State::Duel);
        // The bet leaves the purse when the duel starts, not when it ends, and is saved at once,
        // so quitting in the middle does not bring it back.
        CHECK(Coins() == coins - Bet().BetAmount);
        CHECK(SavedCoins() == Coins());
        CHECK(Fuel() == fuel - 1);
        CHECK(rival.baseCar->aiAgent->extSpeedLimitMPS == 0);
        RideUntil(State::Default);
        // The bet is gone already and a win pays it back times the multiplier. With a bet of 100
        // and a multiplier of 2, a win ends at 100 * (1 * 2 - 1) = 100 more than before and a loss
        // at 100 * (0 - 1) = 100 less.
        CHECK(Coins() == coins + Bet().BetAmount * ((wins - winsBefore) * Bet().BetMultiplier - 1));
        CHECK(SavedCoins() == Coins());
        CHECK(rival.baseCar->aiAgent->extSpeedLimitMPS > 0);
    }
    // Without a win the sum above would have been tested for losses alone.
    CHECK(wins > 0);
    CHECK(FreeRideManager::GetPrefs(1).totalWins == wins);
    CHECK(UIRaceWindowContext::instance->object().GetAllInChildren<BaseRadar>(true).size() <= 4);     // one, and three patterns
    CHECK(GlobalParams::instance().rivalsParams.ratingDeltaVariationMin == tuning.ratingDeltaVariationMin);
    CHECK(GlobalParams::instance().rivalsParams.ratingDeltaVariationMax == tuning.ratingDeltaVariationMax);
    // The rows are shared by the whole game, so a duel that wrote its choice of cars into them
    // would change the next ride.
    for (const FreeRideRivalsDifficultyMeta& row : BaseModel::QueryAll<FreeRideRivalsDifficultyMeta>())
        CHECK(row.RivalsData.at(0).carIds.empty());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(OpenRoad, "no bet is taken unless the duel starts")
{
    RideUntil(State::DuelPrepare);
    const int coins = Coins();
    BaseCar& car = *player().baseCar;
    // doctest runs the case anew for each subcase, with a new OpenRoad, so the two do not disturb
    // each other.
    SUBCASE("a pause holds the countdown")
    {
        Type("escape");
        REQUIRE(IsOpen("UIInGameMenuWindowContext"));
        Run(5);
        CHECK(Coins() == coins);
        Type("escape");
        // The countdown goes on after the menu is closed: the pause has held it and not called the
        // duel off.
        RideUntil(State::Duel);
    }
    SUBCASE("who passes the rival before the start calls it off")
    {
        // Sets the car 80 metres on along its own nose and a little above the road, with its speed
        // and heading kept, so that it simply drives on in front of the rival.
        car.SetSpawnPosition(car.state.position + car.state.front * 80.0f + Up, car.state.rotation, car.state.velocity);
        Run(4);
        CHECK(ride.state() == State::Default);
        CHECK(Coins() == coins);
        CHECK_FALSE(Shown("counterToStart"));
    }
}

TEST_CASE_FIXTURE(OpenRoad, "who cannot pay for a duel is told what he lacks, and challenges the same rival as soon as he has it")
{
    RideUntil(State::DuelWaiting);
    const int coins = Coins(), fuel = Fuel();
    // One coin short is the closest miss, so a comparison that is off by one would show.
    SUBCASE("coins") { MoneyManager::main().SetSoft(Bet().BetAmount - 1); }
    SUBCASE("fuel") { Service<FuelService>().ChangeFuel(-fuel); }
    CHECK_FALSE(ride.TryStartDuel());
    Run(0.7f);
    CHECK(Words("challenge").starts_with("You need"));
    MoneyManager::main().SetSoft(coins);
    // Gives back exactly what is missing. If he had 5 and has 0 now, that is 5; in the subcase
    // with the coins the difference is 0 and nothing changes.
    Service<FuelService>().ChangeFuel(fuel - Fuel());
    Run(0.1f);
    // Still the same wait: being refused has not cost him the rival.
    CHECK(ride.state() == State::DuelWaiting);
}

TEST_CASE_FIXTURE(OpenRoad, "who leaves in a duel has lost it, and the ride counts")
{
    // An earlier win makes the streak 1, so that the loss below has something to break. The total
    // and the best streak must survive it.
    FreeRideManager::AddRaceDuelStatistics(true, 1);
    SUBCASE("while it is open") { RideUntil(State::Duel); }
    SUBCASE("a moment before it is decided") { RideUntil(State::DuelEnd); }
    Type("escape");
    CHECK(Words("rules").find(FormatCash(Bet().BetAmount)) != std::string::npos);      // and is told so before
    // Has to be read before the exit, while the race and its cars are still there. Metres become
    // kilometres, as the preferences keep them.
    const float kilometres = race().cars.GetPlayerDistance() / 1000;
    RaceManager::ForceExit();
    const FreeRidePrefs& prefs = FreeRideManager::GetPrefs(1);
    CHECK(prefs.totalWins == 1);
    CHECK(prefs.currentWinStreak == 0);
    CHECK(prefs.bestWinStreak == 1);
    CHECK(prefs.distance == doctest::Approx(kilometres));
    CHECK(prefs.maxSpeed > 100);
}

TEST_CASE("rivals drive a class below or above the player's, where there is one")
{
    using enum CarClass;
    // Easy goes one class down and hard one up. At the ends, Class1 and Class6, the rival stays in
    // the player's own class.
    CHECK(GetRivalClassForDuel(Class3, UnifiedDifficulty::Easy) == Class2);
    CHECK(GetRivalClassForDuel(Class3, UnifiedDifficulty::Hard) == Class4);
    CHECK(GetRivalClassForDuel(Class1, UnifiedDifficulty::Easy) == Class1);
    CHECK(GetRivalClassForDuel(Class6, UnifiedDifficulty::Hard) == Class6);
}
