/*
 * Steps the time limits of a race by hand, with three racers on one road, one of them already
 * given a finish time, until the player has failed, once without a delay and once with one.
 */
#include "driving/TestRace.h"
#include "race/TimeLimits.h"
#include <doctest/doctest.h>

TEST_CASE("who runs out of time fails; the delay is the same for all, and who has finished is left alone")
{
    for (const float delay : {0.0f, 3.0f})
    {
        INFO("delay ", delay);
        TestRace race(300);
        RaceManager& manager = *race.context.raceManager;
        RacerCar& player = *race.AddRacer<PlayerCar>(0, 20, 0).racerCar;
        RacerCar& rival = *race.AddRacer<RivalCar>(3, 20, 0).racerCar;
        RacerCar& winner = *race.AddRacer<RivalCar>(-3, 20, 0).racerCar;
        for (RacerCar* racer : {&player, &rival, &winner})
            manager.AddRacer(*racer);
        RaceGameCtx::GetRaceInfo(winner)->finishTime = 5;
        manager.FixedUpdate();

        TimeLimits limits(manager);
        limits.Init(10, delay);
        const auto failed = [](const RacerCar& racer) { return RaceGameCtx::GetRaceInfo(racer)->failed; };
        float time = 0;
        // Halves add up exactly in a float, so the sum can be compared with ==: 20 updates for a
        // delay of 0, 26 for a delay of 3.
        for (; !failed(player) && time < 20; time += 0.5f)
            limits.Update(0.5f);
        CHECK(time == 10 + delay);
        CHECK(failed(rival));
        CHECK(!failed(winner));
        CHECK(limits.isTimeOver());
    }
}
