// Whole cars with their drivers on a road.
#include "core/Layers.h"
#include "driving/TestRace.h"
#include <doctest/doctest.h>

namespace
{
struct Result
{
    int contacts = 0;                                  // of AI cars with any car
    float average = 0, fastest = 0;                    // km/h
};

// The player's car, driven by the AI, and seven rivals among sixty traffic cars.
Result DriveFiveKilometres(int seed)
{
    constexpr float roadLength = 5000;
    // Cars that are through drive on until the last one is, so the road runs 1200 m past the line.
    TestRace race(roadLength + 1200);
    PlayerCar::isDrivenByAI = true;
    std::vector<BaseCar*> racers{race.AddRacer<PlayerCar>(0, 90, 22).baseCar.get()};
    // The rivals start behind the player in steps of 10 m, from 80 down to 20, by turns on the two
    // borders between lanes, at 1.8 and -1.8.
    for (int i = 1; i < 8; ++i)
        racers.push_back(race.AddRacer<RivalCar>(i % 2 ? 1.8f : -1.8f, 90 - 10.0f * float(i), 22).baseCar.get());
    Result result;
    Subscriptions subscriptions;
    for (BaseCar* car : racers)
        subscriptions += car->CollisionEnterEvent.Subscribe([&result](const Collision& collision)
        {
            result.contacts += collision.layer == LayerCars || collision.layer == LayerTraffic;
        });
    RandomSequence dice(seed);
    for (int i = 0; i < 60; ++i)
        race.AddTraffic(dice.Next(3), 180 + float(i) * 80 + float(dice.Next(30)), float(dice.Next(50, 100)) / 3.6f);

    // A 0 means that the car is not through yet: it keeps the loop running, for 200 s at most, and
    // lets the first crossing alone be noted.
    std::vector<float> times(racers.size());           // seconds
    for (float time = 0; time < 200 && std::ranges::count(times, 0.0f) > 0; time += Time::FixedStep)
    {
        race.Step();
        for (size_t i = 0; i < racers.size(); ++i)
        {
            result.fastest = std::max(result.fastest, racers[i]->curSpeedKPH());
            if (times[i] == 0 && racers[i]->positionOnTrack->distanceFromStart > roadLength)
                times[i] = time;
        }
    }
    // A car that did not come through adds 0 and so pulls the mean down. One that took 100 s drove
    // 180 km/h and adds 22.5 as one of eight.
    for (const float time : times)
        result.average += time > 0 ? roadLength / time * 3.6f / float(times.size()) : 0;
    return result;
}
}

TEST_CASE("eight AI cars find their way through sixty traffic cars")
{
    for (const int seed : {1, 4, 5})
    {
        INFO("seed ", seed);
        const Result result = DriveFiveKilometres(seed);
        CHECK(result.contacts <= 1);
        CHECK(result.average >= 140);
        CHECK(result.fastest >= 200);
    }
}

TEST_CASE("on an empty straight nobody weaves")
{
    TestRace race(3000);
    race.AddRacer<PlayerCar>(0, 20, 30);
    const RivalCar& rival = race.AddRacer<RivalCar>(2, 100, 30);
    // Five seconds to settle, so that the start does not count as weaving.
    race.Run(5);
    float sideSpeed = 0;
    for (int i = 0; i < 1000; ++i)
    {
        race.Step();
        // Keeps the worst step, so that a single swerve cannot hide in a mean.
        sideSpeed = std::max(sideSpeed, std::abs(rival.baseCar->positionOnTrack->speed2dX));
    }
    CHECK(sideSpeed < 0.1f);
    CHECK(rival.baseCar->curSpeedKPH() > 150);
}
