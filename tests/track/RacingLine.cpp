/*
 * Generates a racing line over small roads and measures where it runs: across the road, along it,
 * and after the road has grown or the world has moved. Growth is picked up by FixedUpdate on the
 * tenth step, while a move of the world with growth pending brings the new line at once. The last
 * case hands the finished spline to a race and lets a rival follow it.
 */
#include "TestBend.h"
#include "driving/TestRace.h"
#include "track/course/RacingLine.h"
#include <doctest/doctest.h>

namespace
{
struct RacingLineFixture
{
    ~RacingLineFixture() { UnloadAllScenes(); }

    static float AcrossAt(const TestRoad& road, const TrackSpline& line, int point)
    {
        float along = 0, across = 0;
        road.GetNearestTrackItem(line.GetWorldPoint(point), along, across);
        return across;
    }
};
}

TEST_CASE_FIXTURE(RacingLineFixture, "the racing line is straight on a straight and takes the inside of a bend")
{
    RacingLine& line = NewObject("line").Add<RacingLine>();
    TestRoad straight(10);
    line.Generate(straight);
    REQUIRE(line.spline->pointCount() == 35);
    for (const Vector3& point : line.spline->worldPoints())
        CHECK(point.x == doctest::Approx(3.6f));               // the middle of the player's side

    TestRoad bend(1, 600, MakeBend);
    line.Generate(bend);
    const TrackSpline& spline = *line.spline;
    float innermost = 0;
    for (int i = 0; i < spline.pointCount(); ++i)
    {
        const float across = AcrossAt(bend, spline, i);
        // The middle of the side lies at 3.6 m and the line may leave it by 2 m either way, which
        // gives 1.6 and 5.6.
        CHECK(across > 1.6f);                          // 1.5 m to the borders of that side
        CHECK(across < 5.6f);
        innermost = std::max(innermost, across);
    }
    CHECK(innermost > 5);
    CHECK(spline.length() < bend.GetFirstTrackItem()->length - 5);
}

TEST_CASE_FIXTURE(RacingLineFixture, "the racing line grows with the road, some steps later, and moves with the world")
{
    TestRoad road(6);
    RacingLine& line = NewObject("line").Add<RacingLine>();
    line.Generate(road);
    const int before = line.spline->pointCount();
    int generated = 0;
    line.Generated.Add([&generated] { ++generated; });
    road.Grow();
    for (int step = 0; step < 9; ++step)
        line.FixedUpdate();
    CHECK(generated == 0);
    line.FixedUpdate();
    CHECK(generated == 1);
    CHECK(line.spline->pointCount() > before);
    CHECK(line.spline->GetWorldPoint(3).z == doctest::Approx(90));

    road.Grow();                                       // and the world shifts meanwhile
    // The growth above has not been picked up yet, so the move has to do it: the count goes to 2
    // without a step in between.
    line.OnChangeWorldOrigin({0, 0, 400});
    CHECK(generated == 2);
    CHECK(line.spline->GetWorldPoint(3).z == doctest::Approx(90 - 400));
    // Twenty steps are twice the usual wait, so a rebuild that the move had left pending would
    // show up as a third.
    for (int step = 0; step < 20; ++step)
        line.FixedUpdate();
    CHECK(generated == 2);
    CHECK(line.spline->GetWorldPoint(3).z == doctest::Approx(90 - 400));
}

TEST_CASE("a rival goes to the racing line")
{
    TestRace race(2000);
    RacingLine& line = NewObject("line").Add<RacingLine>();
    line.Generate(race.road);
    race.context.racingLine = line.spline;
    race.AddRacer<PlayerCar>(-3.6f, 50, 20);
    const BaseCar& rival = *race.AddRacer<RivalCar>(3.6f, 100, 40).baseCar;
    race.Run(12);
    // It starts 3.6 m from the middle, so it has to move over by more than 2.6 m.
    CHECK(std::abs(rival.positionOnTrack->pos2dX) < 1);
}
