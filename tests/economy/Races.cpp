/*
 * Plays and settles races as a customer would, and checks what boosters, results, rewards, levels
 * and statistics leave behind. A race test first remembers the race and, where it pays, saves the
 * reward, then loads the race and waits for a state, since the result draws on what was stored
 * before. The other tests skip the driving and call the reward, level and statistics services
 * directly. Wallet, inventory and services are shared by the steps of a test, so the order of
 * calls counts.
 */
#include "driving/RacerCar.h"
#include "economy/Customer.h"
#include "economy/RewardManager.h"
#include "economy/boosters/BoostersManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/player/PlayerManager.h"
#include "economy/screens/items/DropRewardPanel.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "race/RaceSummary.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "services/Statistics.h"

TEST_CASE_FIXTURE(Customer, "selected boosters act in one race")
{
    const auto [rpm, nitro, nitro2] = BoostersManager::GetOffer(StageType::Race);
    // The car is looked up at each call, so the checks after RestartRace read the car of that
    // moment and not a reference held from before.
    const auto racer = []() -> RacerCar& { return *RaceGameCtx::SafeGetPlayerCar()->racerCar; };
    wallet().SetHard(20);
    Service<BoostersManager>().Buy(*rpm);
    Service<BoostersManager>().Buy(*nitro2);
    RaceContextData::RememberRace(*BaseModel::GetById<StageMetaVask>(500001), 5000, RaceType::Race);
    LoadRace();
    REQUIRE(RunUntil<RacePlayState>(6));
    CHECK(racer().nitro->booster == nitro2->value);
    CHECK(racer().perks->GetParamFinalValue(CarPerks::Param::RevLimiter) >= rpm->value);       // nitro may add its own
    RestartRace();
    Run(0.5f);
    REQUIRE(RunUntil<RacePlayState>(8));
    // A factor of 1 leaves nitro as it is, so the restarted race runs without the booster bought
    // for the first.
    CHECK(racer().nitro->booster == 1);
    CHECK_FALSE(BoostersManager::HasActiveBoosters());
}

TEST_CASE_FIXTURE(Customer, "a won race pays coins, experience and items, and they are kept")
{
    constexpr int stageId = 500001;
    const int before = wallet().totalSoft();
    RaceContextData::RememberRace(*BaseModel::GetById<StageMetaVask>(stageId), 5000, RaceType::Race);
    // Fuel is listed twice on purpose: the two entries must merge, which gives two items in the
    // summary and 1 + 2 = 3 fuel in the inventory.
    RewardManager::SaveReward(DropReward::Create(1000, 0, 60, {{"booster_#", 1}, {"fuel", 1}, {"fuel", 2}}));
    LoadRace();
    REQUIRE(RunUntil<RaceResultState>(200));
    // A copy, because its coins are still compared after the game has restarted.
    const RaceSummary summary = *RaceSummary::current;
    REQUIRE(summary.isCompletionSuccessful);
    CHECK(summary.totalCoinsReward >= 1000);
    CHECK(summary.inventoryItems.size() == 2);
    CHECK(Statistics::lastRaceTime() == summary.timeSpent);
    Restart(10);
    CHECK(wallet().totalSoft() == before + summary.totalCoinsReward);
    CHECK(Service<PlayerManager>().GetCurrentExperience() == 60);
    CHECK(inventory().GetCount("fuel") == 3);
    CHECK(inventory().GetCount(InventoryItemType::Booster) == 1);
    CHECK(Statistics::GetNumberOfStageSuccessfulTries(stageId) == 1);
}

TEST_CASE_FIXTURE(Customer, "what a result is worth")
{
    // A later win pays a fifth of the saved coins and gold, 1010 / 5 = 202 and 10 / 5 = 2, without
    // experience or items. The XRace row does not follow that fifth.
    const struct { const char* name; bool isWin, isFirst; RaceType type; int coins, gold, experience; } cases[] = {
        {"the first win",            true,  true,  RaceType::Race,  1010, 10, 50},
        {"a later win",              true,  false, RaceType::Race,  202,  2,  0},
        {"a loss",                   false, false, RaceType::Race,  0,    0,  0},
        {"a special race once more", true,  false, RaceType::XRace, 150,  0,  0},
    };
    RewardManager::SaveReward(DropReward::Create(1010, 10, 50, {{"fuel", 1}}));
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        const DropReward reward = RewardManager::GetRewardByResult(c.isWin, c.type, c.isFirst, 5000);
        CHECK(reward.actualCoins() == c.coins);
        CHECK(reward.actualGold() == c.gold);
        CHECK(reward.actualExperience() == c.experience);
        CHECK(reward.dropItems.isEmpty() != c.isFirst);
    }
}

TEST_CASE_FIXTURE(Customer, "a reward that is too large to count fills the wallet")
{
    DropReward reward = DropReward::Create(INT_MAX, 2'000'000'000, 0, {});
    // The gold adds up to 4,000,000,000, beyond INT_MAX, so the sum has to stop at the limit
    // instead of wrapping to a negative number.
    reward.Add(DropReward::Create(0, 2'000'000'000, 0, {}));
    RewardManager::AddReward(reward);
    CHECK(wallet().totalSoft() == INT_MAX);
    CHECK(wallet().totalHard() == INT_MAX);
}

TEST_CASE_FIXTURE(Customer, "who has reached the top level is promised no experience")
{
    // The lower level comes first, because nothing takes the level back between the passes.
    for (const bool isAtTop : {false, true})
    {
        if (isAtTop)
            ReachLevel(PlayerManager::GetMaxPlayerLevel());
        SceneObject& panel = NewWidget("dropRewardPanel", ContextOwner::current()->canvas->object());
        panel.Get<DropRewardPanel>()->Link(DropReward::Create(100, 0, 50, {}));
        CHECK(panel.Find("rewardExperience")->activeSelf() == !isAtTop);
        DestroyNow(panel);
    }
}

TEST_CASE_FIXTURE(Customer, "a gain of several levels is told once, and a level is rewarded once")
{
    PlayerManager& player = Service<PlayerManager>();
    std::vector<int> told;
    // The callback writes to told by reference; told is declared first and so outlives the
    // subscription.
    const Subscription hearing = player.PlayerLevelChangedEvent.Subscribe([&told](int level) { told.push_back(level); });
    player.AddExperience(*PlayerManager::GetRequiredExperienceForLevel(3));
    player.AddExperience(INT_MAX);
    // Level 2 is passed on the way to 3 and is not told by itself; the second gain likewise tells
    // only the level it ends at.
    CHECK(told == std::vector{3, PlayerManager::GetMaxPlayerLevel()});
    // Without this loss the tank could be full anyway, and the check after the grant would prove
    // nothing.
    Service<FuelService>().ChangeFuel(-4);
    CHECK(RewardManager::GrantLevelReward(3));
    CHECK(Service<FuelService>().isFuelFull());
    CHECK_FALSE(RewardManager::GrantLevelReward(3));
}

TEST_CASE_FIXTURE(Customer, "a left race is not finished, and only the first win completes a stage")
{
    // Left counts nowhere, Lose only as finished. The two wins bring that to 3 finished and 2 won,
    // but the stage is completed once.
    for (const StageResultType result : {StageResultType::Left, StageResultType::Lose, StageResultType::Win, StageResultType::Win})
        Statistics::CommitRaceResult(500002, result);
    CHECK(Statistics::saves().totalRacesFinished == 3);
    CHECK(Statistics::saves().totalRacesWon == 2);
    CHECK(Statistics::saves().totalStagesCompleted == 1);
}
