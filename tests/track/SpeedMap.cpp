/*
 * Drives a speed map calculator over a 600 m road with one bend from 300 m to about 426 m. The
 * calculator is asked before it has a road, then Init gives it road and stage, and the map made
 * after that is checked against the car's own limits: the speed in the bend, the braking towards
 * it, the wrap at the stage's end and the travel times.
 */
#include "TestBend.h"
#include "data/records/StageRecords.h"
#include "track/course/SpeedMap.h"
#include "vehicle/TestCar.h"
#include <doctest/doctest.h>

TEST_CASE("a speed map knows the bend and the braking before it")
{
    TestRoad road(1, 600, MakeBend);
    const Car& car = MakeCar({}, SportsCar());
    StageMetaVask stage;
    stage.finishDistance = 500;
    SpeedMapCalculator calculator;
    CHECK(calculator.GetSpeedMap(car).GetMaxSpeed(100.0f) > 1e30f);            // without a road there is no limit
    CHECK_FALSE(calculator.GetDistanceTravelTime(car, {}, 0, 100));

    calculator.Init(road, stage);
    const SpeedMap map = calculator.GetSpeedMap(car);
    CHECK(map.pointCount() == 501);
    const float inBend = car.CalcMaxAccel(1, 25, Forward, Right, Right / bendRadius).vMax;
    CHECK(map.GetMaxSpeed(360.0f) == doctest::Approx(inBend).epsilon(0.05));
    for (const float before : {40.0f, 100.0f, 200.0f})
    {
        const float speed = map.GetMaxSpeed(bendStart - before);
        // Solves v² = u² + 2as for a: a map that braked too late would ask for more than 13, one
        // that braked too early for less than 8.
        const float brake = (speed * speed - inBend * inBend) / (2 * before);  // m/s² that it asks for
        CHECK(brake > 8);
        CHECK(brake < 13);
    }
    CHECK(map.GetMaxSpeed(500.0f) == map.GetMaxSpeed(0.0f));   // the road begins anew

    const float straight = *calculator.GetDistanceTravelTime(car, map, 0, 200),
                all = *calculator.GetDistanceTravelTime(car, map, 0, 500);
    CHECK(straight == doctest::Approx(car.CalcAccelTime(0, 43)).epsilon(0.25));
    CHECK(all > straight + (bendEnd - bendStart) / inBend);
    CHECK(calculator.GetDistanceTravelTime(car, map, 200, 200) == 0);
    UnloadAllScenes();
}
