/*
 * Checks two timers through the events they raise and the times they hold: a countdown updated by
 * hand in small frames, and start lights that advance with a running test race.
 */
#include "driving/TestRace.h"
#include "race/RaceTimer.h"
#include "race/spare/RaceCountDown.h"
#include <doctest/doctest.h>

TEST_CASE("a countdown runs at its rate, tells of each tenth, and stops at zero")
{
    RaceTimer timer;
    int tenths = 0, rates = 0;
    timer.timerUpdatedEvent.Add([&](RaceTimer&) { ++tenths; });
    const Subscription heard = GlobalEventSystem<GameTimeSpeedChangedEvent>::Subscribe([&](auto&) { ++rates; });
    timer.ChangeTimeInstant(1.05f, TimeChangeReason::Checkpoint);
    timer.Update(0.5f);
    CHECK(timer.currentCountdownTime == 1.05f);        // not started

    timer.StartCountdown();
    timer.SetTimeK(1, TimeSpeedReason::PoliceBreakAway);
    timer.SetTimeK(2, TimeSpeedReason::PoliceChasing);
    // Setting the rate to 1, which it already has, tells nobody; the change to 2 does.
    CHECK(rates == 1);
    for (int frame = 0; frame < 100; ++frame)
        timer.Update(0.02f);
    CHECK(timer.currentCountdownTime == 0);
    // At twice the rate 1.05 seconds last 0.525, which the frames of 0.02 reach with the 27th:
    // 0.54.
    CHECK(timer.realRaceTimeSpent == doctest::Approx(0.54));
    CHECK(tenths == 10);
}

TEST_CASE("start lights come one a second, the last within its range; a new start begins anew")
{
    TestRace race(300);
    RaceCountDown lights(3, 1, 0.5f, 1);
    std::vector<float> times;
    lights.StepChangedEvent.Add([&](int step, int) { times.resize(size_t(step), lights.timer); });
    lights.StopEvent.Add([&] { times.push_back(lights.timer); });
    lights.Start();
    race.Run(0.7f);
    lights.Start();
    race.Run(2.9f);
    CHECK(!lights.completed);
    race.Run(3);
    CHECK(lights.completed);
    REQUIRE(times.size() == 4);
    CHECK(times[1] == doctest::Approx(2).epsilon(0.02));
    // The third light waits up to 0.5 longer than 3; the 0.03 more leaves room for a frame.
    CHECK((times[2] >= 3 && times[2] < 3.53f));
    CHECK(times[3] - times[2] == doctest::Approx(1).epsilon(0.02));
}
