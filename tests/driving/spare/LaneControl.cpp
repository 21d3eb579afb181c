/*
 * Drives a player's car under lane control through a change to the right, a refused one and a
 * change back.
 */
#include "driving/TestRace.h"
#include <doctest/doctest.h>

TEST_CASE("on request the player's car changes lanes by itself")
{
    TestRace race(1000);
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 50, 25);
    const auto driveOn = [&](float seconds)
    {
        for (float time = 0; time < seconds; time += Time::FixedStep)
        {
            player.ApplyInputControl(1, 0.3f, 0, 0, true, false, 0);       // the pedals are his, the steering is not
            race.Step();
        }
        return player.baseCar->state.position.x;
    };
    player.SetLaneControl(true);
    CHECK(std::abs(driveOn(2)) < 0.5f);
    player.TryMoveToRightLane();
    // The start is at x = 0, so one lane to the right is one laneWidth.
    CHECK(driveOn(5) == doctest::Approx(TestRace::laneWidth).epsilon(0.15));
    player.TryMoveToRightLane();                       // there is none
    CHECK(driveOn(2) == doctest::Approx(TestRace::laneWidth).epsilon(0.15));
    player.TryMoveToLeftLane();
    CHECK(std::abs(driveOn(5)) < 0.5f);
    player.SetLaneControl(false);
    // The input is the same as before, so it was the control that held the lane.
    CHECK(driveOn(1) < -1);
}
