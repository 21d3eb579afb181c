/*
 * Compares the places that StartPositionGenerator hands out on a straight test road with
 * worked-out ones, then lets a place set a car rolling or standing. The fixture puts the player 50
 * m from the start and leaves the other start parameters at their defaults, so the expected
 * numbers rest on those. Places turns positions into rounded shares of the forward half and whole
 * metres, which can be compared exactly.
 */
#include "TestRoad.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "data/tuning/Tuning.h"
#include "driving/RacerCar.h"
#include "engine/Random.h"
#include "race/StartPositions.h"
#include "vehicle/TestCar.h"
#include <doctest/doctest.h>

namespace
{
struct StartPositionsFixture
{
    // Declared first, so the copy is taken before the constructor's body loads the tuning over it.
    const GlobalParams before = GlobalParams::current;
    TestRoad road;                                     // its forward half reaches from 0.2 to 7 m

    StartPositionsFixture()
    {
        LoadTuning();
        GlobalParams::current.startPositionsParams = {.playerDistanceFromStart = 50};
    }
    ~StartPositionsFixture()
    {
        GlobalParams::current = before;
        UnloadAllScenes();
    }
};

// Across, 0 is the left border of the forward half and 1 the right: x = 1.9 gives 1.7 / 6.8 =
// 0.25, the middle of the left lane.
std::vector<Vector2> Places(const std::vector<StartPosition>& positions)
{
    std::vector<Vector2> places;
    for (const StartPosition& position : positions)
        places.push_back({std::round((position.position.x - 0.2f) / 6.8f * 100) / 100, std::round(position.position.z)});
    return places;
}
}

TEST_CASE_FIXTURE(StartPositionsFixture, "the grid of a race")
{
    const StartPositionGenerator grid(road);
    const auto of = [](const StartPosition& position) { return std::vector{position}; };
    // The rivals of a race stand at 15 m steps from the player's 50. Police distances are added to
    // the 50 in the order given, so 30 and 10 become 80 and 60. A league steps by 6 m on two lanes
    // and by 4 m on four, there in three columns at 1/6, 1/2 and 5/6.
    const struct { const char* name; std::vector<StartPosition> positions; std::vector<Vector2> places;
    } cases[] = {
        {"player", of(grid.GeneratePlayerStartPosition()), {{0.5f, 50}}},
        {"player on two lanes", of(grid.GeneratePlayerStartPosition(false, 2)), {{0.75f, 50}}},
        {"duel", of(grid.GenerateRivalStartPosition()), {{0.5f, 65}}},
        {"five rivals", grid.GenerateRivalsStartPositions(5), {{0.25f, 65}, {0.75f, 80}, {0.5f, 95}, {0.25f, 110}, {0.75f, 125}}},
        {"police",
         grid.GenerateRivalStartPositionForPolice({{.startingDistance = 30}, {.startingDistance = 10}}),
         {{0.25f, 80}, {0.75f, 60}}},
        {"drag", grid.GenerateRivalStartPositionForDrag(3, 2), {{0.25f, 0}, {0.75f, 0}, {0.25f, 0}}},
        {"league on two lanes", grid.GenerateMPStartPosition(5, 2), {{0.25f, 50}, {0.75f, 56}, {0.25f, 62}, {0.75f, 68}, {0.25f, 74}}},
        {"league on one lane", grid.GenerateMPStartPosition(2, 1), {{0.25f, 50}, {0.75f, 56}}},
        {"league on four lanes", grid.GenerateMPStartPosition(5, 4), {{0.17f, 50}, {0.5f, 54}, {0.83f, 58}, {0.17f, 62}, {0.5f, 66}}},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        CHECK(Places(c.positions) == c.places);
    }
}

TEST_CASE_FIXTURE(StartPositionsFixture, "a rival of a free ride starts where the road is free")
{
    Random::Seed(2);
    const CarDimensions dimensions;
    std::vector<std::unique_ptr<CarState>> states;
    std::vector<std::unique_ptr<PositionOnTrack>> cars;
    // Three rows across both lanes block the road around the 196 m asked for; the rival must come
    // out beyond 219, more than 9 m past the last of them.
    for (const float z : {195.0f, 202.0f, 210.0f})
        for (const float x : {1.9f, 5.3f})
        {
            states.push_back(std::make_unique<CarState>(CarState{.position = {x, 0, z}}));
            cars.push_back(std::make_unique<PositionOnTrack>(nullptr, *states.back(), dimensions));
            cars.back()->FixedUpdate();
        }
    const std::vector<StartPosition> found = StartPositionGenerator(road).GenerateRivalsStartPositionForFreeRide(196);
    REQUIRE(found.size() == 1);
    CHECK(found[0].position.z > 219);
    CHECK(found[0].position.z == found[0].distanceFromStart);
    CHECK_FALSE(found[0].runAtStart);
    cars.clear();
}

TEST_CASE_FIXTURE(StartPositionsFixture, "a car takes its place rolling or standing")
{
    Car& car = MakeSleepingCar();
    BaseCar& game = car.object().Add<BaseCar>();
    car.object().Add<RacerCar>();
    car.object().SetActive(true);
    StartPosition place = StartPositionGenerator(road).GeneratePlayerStartPosition();
    place.Apply(game);
    CHECK(game.curSpeedKPH() == doctest::Approx(100));
    CHECK(car.gear() == 3);
    CHECK(car.rpm() == doctest::Approx(4000));
    CHECK(game.positionOnTrack->distanceFromStart == doctest::Approx(50));
    // The same car, still rolling at 100 km/h, is placed again: Apply must take away its speed and
    // go back from third gear to first.
    place.runAtStart = false;
    place.Apply(game);
    CHECK(game.curSpeedKPH() == 0);
    CHECK(car.gear() == 1);
}
