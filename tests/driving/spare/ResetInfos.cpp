/*
 * Lets a car get stuck and counts how often an action that was added to its reset runs.
 */
#include "driving/CarResetToTrack.h"
#include "driving/TestRace.h"
#include <doctest/doctest.h>

TEST_CASE("what a race mode does about a car that is stuck happens once, some seconds after")
{
    using enum CarResetToTrack::ResetType;
    TestRace race(600);
    race.context.isPlaying = true;
    race.AddRacer<PlayerCar>(0, 300, 0);
    BaseCar& car = *race.AddRacer<RivalCar>(0, 100, 0).baseCar;
    car.aiAgent->SetEnabled(false);
    race.context.racers = {{.racerCar = car.cachedRacerCar}};
    CarResetToTrack& reset = car.object().Add<CarResetToTrack>();
    int calls = 0, resets = 0;
    reset.AddResetInfo([&calls] { ++calls; }, 1, {Stand, FallDown});
    const Subscription wasReset = reset.ResetEvent.Subscribe([&resets](CarResetToTrack::ResetType) { ++resets; });
    while (resets == 0)
        race.Step();
    // The delay is 1 s from the first reset: nothing after 0.8 s, one call after 1.2 s.
    race.Run(0.8f);
    CHECK(calls == 0);
    race.Run(0.4f);
    CHECK(calls == 1);
    while (resets < 3)
        race.Step();
    // Two more resets and more than the delay bring no second call.
    race.Run(1.5f);
    CHECK(calls == 1);
}
