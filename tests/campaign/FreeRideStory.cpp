// From the world map to a free ride and back, in the hands of a player.
#include "campaign/Campaign.h"
#include "campaign/SideModesSaveData.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/WorldMapRootState.h"
#include "campaign/screens/sidemodes/FreeRideScreens.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/money/MoneyManager.h"
#include "flow/Game.h"
#include "persistence/Persistence.h"
#include "race/CarsManager.h"
#include "race/modes/FreeRideRace.h"
#include "raceui/RaceStates.h"
#include "services/Statistics.h"

// Writes the win straight into the statistics, so that no test has to race through the story. The
// stage comes from the tuning, and the tests follow if another one is chosen there.
static void WinStageThatOpensFreeRide()
{
    Statistics::CommitRaceResult(GlobalParams::instance().freeRideParams.unlockStageId, StageResultType::Win, 60);
}

TEST_CASE_FIXTURE(Game, "the story opens the free ride; a road is bought, ridden and remembered")
{
    // Doctest runs the case anew for each subcase, with a fresh Game, so the whole story is played
    // once by each device.
    MenuDevice device{};
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    SUBCASE("mouse") { device = MenuDevice::Mouse; }
    // The tuning and the campaign's lock name this stage separately, and have to agree.
    CHECK(GlobalParams::instance().freeRideParams.unlockStageId == CampaignsManager::GetCampaignLockStageId(CampaignsIds::FREE_RIDE));
    REQUIRE(RunUntil<WorldMapState>(5));
    Run(1);
    CHECK(Words("freeRide").find("chapter 1") != std::string::npos);
    CHECK_FALSE(TryPress("freeRide", device).empty());

    WinStageThatOpensFreeRide();
    // One coin less than the price of 20,000: the same presses that buy the road further down must
    // leave it locked here.
    MoneyManager::main().SetSoft(19'999);
    Restart();
    Press("freeRide", device);
    Press("road1", device);
    Press("ok", device);
    CHECK(FreeRideManager::IsLocked(2));

    MoneyManager::main().SetSoft(20'100);
    Restart();
    Press("freeRide", device);
    Press("road1", device);
    Press("ok", device);
    CHECK(MoneyManager::main().totalSoft() == 100);
    Press("road1", device);
    PlayerCar::isDrivenByAI = false;                   // else the gamepad has no say in the race
    Press("start", device);
    REQUIRE(RunUntil<RacePlayState>(20));
    // These seconds put some distance behind the car, which is looked for in the save after the
    // restart.
    Run(3);
    if (device == MenuDevice::Mouse)
        Press("pauseButton");
    else
        device == MenuDevice::Keys ? Type("escape") : Pad("start");
    Press("exit", device);
    CHECK(RunUntil<FreeRideState>(10));

    // What is checked next has to come from the save: the road that was bought, and the distance
    // ridden on it.
    Restart();
    CHECK_FALSE(FreeRideManager::IsLocked(2));
    CHECK(FreeRideManager::GetPrefs(2).distance > 0.1f);
    Press("freeRide", device);
    Run(1);
    device == MenuDevice::Gamepad ? Pad("buttonEast") : Type("escape");
    CHECK(RunUntil<WorldMapState>(2));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Game, "who lets the car roll on its own bets nothing, and who follows a rival does")
{
    PlayerCar::isDrivenByAI = false;
    MoneyManager::main().SetSoft(50'000);
    FreeRideManager::CreateRace(*FreeRideManager::GetFreeRideInfo(1))->StartRace();
    REQUIRE(RunUntil<RacePlayState>(20));
    // A minute without any input, in which no bet may be taken.
    Run(60);
    CHECK(MoneyManager::main().totalSoft() == 50'000);

    CarsManager& cars = *RaceGameCtx::instance->carsManager;
    // Keeps the player behind the rival for at most 80 steps of 0.1 seconds, and stops as soon as
    // the money is no longer the given sum. True means that coins were taken. With steers, the
    // left arrow is typed at every tenth step, about once a second.
    const auto follow = [&](bool steers, int coins = 50'000)
    {
        for (int i = 0; i < 80 && MoneyManager::main().totalSoft() == coins; ++i, Run(0.1f))
        {
            // When the gap exceeds 12, the car is set back to 12 behind the rival, with his
            // rotation and velocity, so that it does not fall away at once.
            const auto& rival = cars.GetRivalCar(0)->baseCar->state;
            if (FreeRideRace::instance()->GetDistanceBetweenPlayerAndRival() > 12 || i == 0)
                cars.playerCar->baseCar->SetSpawnPosition(rival.position - rival.front * 12.0f, rival.rotation, rival.velocity);
            if (steers && i % 10 == 0)
                Type("leftArrow");
        }
        return MoneyManager::main().totalSoft() < coins;
    };
    // The follower reads the rival without a check, so he has to be there first.
    REQUIRE(RunUntil([&] { return cars.GetRivalCar(0) != nullptr; }, 5));
    CHECK_FALSE(follow(false));

    MoneyManager::main().SetSoft(0);
    const RivalCar* rival = cars.GetRivalCar(0);
    // With an empty purse the bet is not taken, and the sign says what is needed.
    CHECK_FALSE(follow(true, 0));
    CHECK(Words("challenge").starts_with("You need"));
    MoneyManager::main().SetSoft(50'000);              // say, from the shop
    CHECK(follow(true));
    // It is still the same rival: coins that come in later are enough, and he need not be met
    // anew.
    CHECK(cars.GetRivalCar(0) == rival);
}

TEST_CASE_FIXTURE(Game, "the sliders shape the road for who has bought them, and fall back for others")
{
    constexpr int stageId = 1000001;
    // Asks the record afresh at each call, so that no reference is carried over a restart.
    const auto bends = [] { return Record<TrackSaveData>().GetOrCreateTrackData(stageId).scaleTurn; };
    WinStageThatOpensFreeRide();
    Restart();
    REQUIRE(FreeRideManager::PurchaseTrackSettings(FreeRideManager::GetTrackSettingsStoreItem()->storeItemId));
    Press("freeRide");
    Press("road0");
    Run(1);
    CHECK_FALSE(Shown("lockPanel"));
    Focus::Set(Shown("cornerSettingsSlider"));
    Type("rightArrow");
    const float chosen = bends();
    CHECK(chosen > 0.5f);
    Press("start");
    REQUIRE(RunUntil<RacePlayState>(20));
    // The race gets exactly the value that the slider stored, hence no tolerance here.
    CHECK(RaceGameCtx::instance->trackData->scaleTurn == chosen);

    Restart();                                         // the shop has no record of that purchase
    // The restart alone keeps the chosen value. It falls back to 0.5 once the road is opened and
    // the purchase is not found.
    CHECK(bends() == doctest::Approx(chosen));
    Press("freeRide");
    Press("road0");
    Run(1);
    CHECK(Shown("lockPanel"));
    CHECK(bends() == 0.5f);
}
