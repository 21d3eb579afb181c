#include "TestRoad.h"
#include "data/records/StageRecords.h"
#include "data/tuning/Tuning.h"
#include "driving/RacerCar.h"
#include "engine/physics/Physics.h"
#include "race/Checkpoints.h"
#include "vehicle/TestCar.h"
#include <doctest/doctest.h>

namespace
{
struct CheckpointsFixture
{
    TestRoad road{5};
    CheckpointManager& gates = NewObject("checkpoints").Add<CheckpointManager>();
    std::vector<int> passed;

    CheckpointsFixture() { LoadTuning(); }                        // racers need it
    ~CheckpointsFixture() { UnloadAllScenes(); }
};
}

TEST_CASE_FIXTURE(CheckpointsFixture, "a racer passes the gates in order, traffic is not told, and the way back counts as well")
{
    std::vector<CheckPointInfo> infos{{.distanceRatio = 1}, {.distanceRatio = 0.5f}, {.distanceRatio = 0.25f}};
    gates.Init(infos, 400);
    CHECK(infos[0].distanceRatio == 0.25f);
    CHECK(gates.IsFinish(2));
    CHECK_FALSE(gates.IsFinish(-1));
    gates.CheckpointCarReached.Add([this](RacerCar&, int index) { passed.push_back(index); });

    for (const bool races : {false, true})
    {
        Car& car = MakeSleepingCar();
        car.object().Add<BaseCar>();
        if (races)
            car.object().Add<RacerCar>();
        car.object().SetActive(true);
        RigidBody& body = *car.Get<RigidBody>();
        body.useGravity = false;
        const auto drive = [&](float from, float to)
        {
            car.transform().SetPosition({races ? 9.5f : -6.0f, 0.3f, from});      // the racer beside the lanes
            body.SetVelocity({0, 0, to > from ? 90.0f : -90.0f});
            for (float way = 0; way < std::abs(to - from); way += 90 * Time::FixedStep)
            {
                StepPhysics();
                RaiseContacts();
            }
        };
        drive(0, 450);
        drive(150, 50);
    }
    CHECK(passed == std::vector{0, 1, 2, 0});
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
    CHECK_FALSE(road.TrackChanged.HasSubscribers());
}
