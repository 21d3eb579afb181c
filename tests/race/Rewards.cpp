#include "data/GlobalParams.h"
#include "data/RewardRecords.h"
#include "race/RaceRewards.h"
#include <doctest/doctest.h>

TEST_CASE("what a race pays")
{
    const GlobalParams tuned = std::exchange(GlobalParams::current, {});
    const RaceScores::Stat tricks{.comboRewardStat = {{1, 3}, {2, 1}, {3, 1}}, .driftSeconds = 4.2f, .usedNitroPoints = 50, .carWasDamaged = true};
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
        CHECK(summary.experienceReward == 15);
    }
    GlobalParams::current = tuned;
}
