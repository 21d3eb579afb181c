/*
 * Checks that checkpoint gates are sorted by their share of the route and appear once the road
 * reaches their distance.
 */
#include "TestRoad.h"
#include "data/records/StageRecords.h"
#include "race/Checkpoints.h"
#include <doctest/doctest.h>

namespace
{
struct CheckpointsFixture
{
    TestRoad road{5};
    CheckpointManager& gates = NewObject("checkpoints").Add<CheckpointManager>();
    // This body runs before road is destroyed, so the gates are unloaded while the road still
    // exists.
    ~CheckpointsFixture() { UnloadAllScenes(); }
};
}

TEST_CASE_FIXTURE(CheckpointsFixture, "gates stand in the order of their way, and the last is the finish")
{
    std::vector<CheckPointInfo> infos{{.distanceRatio = 1}, {.distanceRatio = 0.5f}, {.distanceRatio = 0.25f}};
    // Init sorts the caller's list in place; the middle gate then lies at 0.5 x 400 = 200.
    gates.Init(infos, 400);
    CHECK(infos[0].distanceRatio == 0.25f);
    CHECK(gates.GetDistance(1) == 200);
    CHECK(gates.IsFinish(2));
    CHECK_FALSE(gates.IsFinish(-1));
}

TEST_CASE_FIXTURE(CheckpointsFixture, "a gate waits until the road reaches it")
{
    std::vector<CheckPointInfo> infos{{.distanceRatio = 0.3f}, {.distanceRatio = 1}};
    gates.Init(infos, 540);
    const auto isThere = [&](int index) { return gates.object().children()[size_t(index)]->activeSelf(); };
    CHECK(isThere(0));
    CHECK_FALSE(isThere(1));
    road.Grow();
    CHECK(isThere(1));
    CHECK(gates.object().children()[1]->transform().position().z == doctest::Approx(540));
    // With the last gate placed, nothing listens for road changes any longer.
    CHECK_FALSE(road.TrackChanged.HasSubscribers());
}
