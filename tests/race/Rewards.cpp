/*
 * Checks the coins, gold and experience that the two reward providers write into a RaceSummary.
 * Each case makes up the race's statistics by hand, gives them to CountReward with a basic
 * DropReward and compares the sums. A PlainTuning comes first each time, because the expected
 * amounts are those of the default parameters; it puts the tuned ones back when the case ends.
 */
#include "PlainTuning.h"
#include "data/records/RewardRecords.h"
#include "data/records/TimedEventRecords.h"
#include "race/RaceRewards.h"
#include <doctest/doctest.h>

TEST_CASE("what a race pays")
{
    const PlainTuning tuning;
    const RaceScores::Stat tricks{.comboRewardStat = {{1, 3}, {2, 1}, {3, 1}}, .driftSeconds = 4.2f, .usedNitroPoints = 50, .carWasDamaged = true};
    // All rows start from 1000 coins. A clean win adds 200, and 7 points add 70 more. With the
    // dent the 200 are lost and the tricks bring 620, hence 1620. A loss gets the bare 1000,
    // whatever its points and tricks.
    const struct { const char* name; bool won; RaceScores::Stat stat; int points, bonus, total; } cases[] = {
        {"a clean win",                     true,  {},     0, 200, 1200},
        {"with tricks and a dent",          true,  tricks, 0, 30 + 2 * 20 + 50 + 500, 1620},     // 42 for the drift, in tens
        {"through points",                  true,  {},     7, 270, 1270},
        {"a loss pays for no tricks",       false, tricks, 7, 0,   1000},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        RaceSummary summary{.isCompletionSuccessful = c.won, .racePointsGathered = c.points};
        RaceScoresDependentProvider::CountReward(summary, c.stat, DropReward::Create(1000, 2, 11, {}));
        CHECK(summary.bonusCoinsReward == c.bonus);
        CHECK(summary.totalCoinsReward == c.total);
        CHECK(summary.goldReward == 2);
        // The 11 of the reward become 15, a multiple of five; in the next test 11 + 7 = 18 become
        // 20.
        CHECK(summary.experienceReward == 15);
    }
}

TEST_CASE("a lost free race pays its checkpoints, and a fifth for tricks")
{
    const PlainTuning tuning;
    const DropReward checkpoints = DropReward::Create(4000, 1, 7, {});
    RaceSummary summary{.racePointsGathered = 3};
    RaceScoresDependentProvider::CountReward(summary, {.driftSeconds = 10}, DropReward::Create(1000, 2, 11, {}), &checkpoints);
    CHECK(summary.raceBonusValue == 1000);
    CHECK(summary.checkpointsReachedValue == 4000);
    CHECK(summary.driftBonusValue == 100);
    CHECK(summary.cleanBonusValue == 200);
    CHECK(summary.racePointsValue == 0);
    // 1000 + 4000 + 100 + 200. The three race points bring nothing here, while gold is simply
    // added, 2 + 1.
    CHECK(summary.totalCoinsReward == 5300);
    CHECK(summary.goldReward == 3);
    CHECK(summary.experienceReward == 20);
}

TEST_CASE("a timed event pays its own prices for tricks, also to a loser, and no experience")
{
    const PlainTuning tuning;
    const TimedEventRaceBonusesMeta prices{.roundSoftUpTo = 25, .multiplierOvertakes = 30, .multiplierCleanRide = 110};
    for (const bool isDamaged : {false, true})
    {
        // Left as it is made, with no success set, so this is the loser's summary.
        RaceSummary summary;
        const RaceScores::Stat stat{.comboRewardStat = {{1, 2}, {2, 1}, {3, 1}}, .driftSeconds = 1.1f, .carWasDamaged = isDamaged};
        RaceScoresFixedProvider::CountReward(summary, stat, DropReward::Create(1000, 2, 11, {}), prices);
        // Two overtakes at 30 make 60, which is rounded up to the next 25. In the same way the 110
        // for a clean ride become the 125 that a damaged car goes without.
        CHECK(summary.overtakesValue == 75);
        CHECK(summary.overtakesX2Count == 2);
        CHECK(summary.overtakesX2Value == 150);
        CHECK(summary.totalCoinsReward == 1000 + 75 + 150 + 125 + (isDamaged ? 0 : 125));
        CHECK(summary.experienceReward == 0);
    }
}
