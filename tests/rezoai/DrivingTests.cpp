/*
 * Lets the AI drive in a small simulated world and judges the result by contacts, speeds and
 * positions. A case builds a TrafficWorld, adds the AI cars first and traffic after them, then
 * steps it through Race, StepFor or its own loop. Building a world resets the AI, so parameters
 * and the soft strip are set after that, and two worlds cannot be used side by side. Traffic comes
 * from fixed seeds, which makes each run repeatable.
 */
#include "TrafficWorld.h"
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <doctest/doctest.h>
#include <string>

using namespace RezoAIApi;

namespace
{
constexpr float topSpeed = 200 / 3.6f;      // m/s
constexpr float roadLength = 5000;          // metres
const std::vector<float> threeLanes = {-3.6f, 0, 3.6f};

struct Run
{
    int   contacts = 0;
    float averageKmh = 0;       // of all racers
    float fastestKmh = 0;
};

// Drives until every racer has passed the finish.
Run Race(TrafficWorld& world, int racers)
{
    // The racers must be the first cars of the world, because they are found by index.
    Run run;
    float speeds = 0;
    std::vector<bool> finished(racers);
    // The limit of 300 s ends a race in which someone is stuck. Such a racer adds no speed but
    // still counts in the average, which pulls it down.
    for (float time = 0; time < 300 && std::ranges::count(finished, true) < racers; time += TrafficWorld::step)
    {
        world.Step();
        for (int i = 0; i < racers; ++i)
        {
            // Also measured for racers already past the finish while others are still on their
            // way.
            run.fastestKmh = std::max(run.fastestKmh, world.cars[i].state.speedZ * 3.6f);
            if (finished[i] || world.cars[i].state.posZ < roadLength)
                continue;
            finished[i] = true;
            // 5000 m in 90 s give 200 km/h. The full length is counted even for those who start
            // behind zero.
            speeds += roadLength / time * 3.6f;
        }
    }
    run.contacts = world.contacts;
    run.averageKmh = speeds / racers;
    return run;
}

// One racer on a free road, 10 m wide.
TrafficWorld FreeRoad(float x = 0, CarType type = CarType::Racer)
{
    TrafficWorld world(5);
    // Being the first car, it gets uid 1, which the requests below rely on. A police car starts at
    // 40 m/s, above its top speed of 36.
    world.Add(type, x, 0, 40, type == CarType::Cop ? 36 : topSpeed);
    return world;
}

void StepFor(TrafficWorld& world, float seconds)
{
    for (float time = 0; time < seconds; time += TrafficWorld::step)
        world.Step();
}
}

TEST_CASE("a racer at 200 km/h finds its way through dense traffic")
{
    std::printf("30 cars per km   seed  contacts  average km/h\n");
    for (uint32_t seed = 1; seed <= 12; ++seed)
    {
        TrafficWorld world(4.9f);
        world.Add(CarType::Racer, 0, 0, topSpeed, topSpeed);
        // 30 per km over 5 km make 150 cars, the first no nearer than 300 m.
        world.Fill(threeLanes, 30, 300, 5300, seed);
        const Run run = Race(world, 1);
        std::printf("%21u %9d %13.0f\n", seed, run.contacts, run.averageKmh);
        CHECK(run.contacts <= 1);
        CHECK(run.averageKmh > 80);
    }
}

TEST_CASE("a racer does not stay on the soft strip between the directions")
{
    TrafficWorld world = FreeRoad();
    RezoAI_SetSoftStrip(-1.5f, 1.5f);
    StepFor(world, 4);
    const CarInput& car = world.cars[0].state;
    // The limit is 1.5 + 0.95 - 0.2 = 2.25 m, so the body may overlap the strip by at most 0.2 m.
    CHECK(std::abs(car.posX) > 1.5f + car.halfWidth - 0.2f);
}

TEST_CASE("a racer keeps clear of oncoming traffic")
{
    for (uint32_t seed = 1; seed <= 4; ++seed)
    {
        TrafficWorld world(6.7f);
        world.Add(CarType::Racer, 1.8f, 0, topSpeed, topSpeed);
        world.Fill({1.8f, 5.4f}, 12, 300, 5300, seed);
        // Remembers where the oncoming cars begin. They are spread beyond the finish, to 6500 m,
        // as they drive towards the racer.
        const size_t sameWay = world.cars.size();
        world.Fill({-1.8f, -5.4f}, 12, 300, 6500, seed + 100);
        for (size_t i = sameWay; i < world.cars.size(); ++i)
        {
            // Both signs must change: DriveTraffic takes the direction from topSpeed and steers
            // the speed towards it, so a car with only its speed reversed would turn round.
            world.cars[i].topSpeed *= -1;
            world.cars[i].state.speedZ *= -1;
        }
        const Run run = Race(world, 1);
        INFO("seed ", seed);
        CHECK(run.contacts <= 1);
        CHECK(run.averageKmh > 120);
    }
}

TEST_CASE("eight racers overtake sixty cars and each other")
{
    std::printf("eight racers   seed  contacts  average km/h  fastest\n");
    for (uint32_t seed = 1; seed <= 8; ++seed)
    {
        TrafficWorld world(4.9f);
        // Two columns, with 20 m between racers in the same one. They start at 22 m/s and have to
        // speed up first.
        for (int i = 0; i < 8; ++i)
            world.Add(CarType::Racer, i % 2 ? 1.8f : -1.8f, -10.0f * i, 22, topSpeed);
        world.Fill(threeLanes, 12, 100, 5100, seed);
        const Run run = Race(world, 8);
        std::printf("%19u %9d %13.0f %8.0f\n", seed, run.contacts, run.averageKmh, run.fastestKmh);
        CHECK(run.contacts <= 1);
        CHECK(run.averageKmh >= 140);
        CHECK(run.fastestKmh > 195);
    }
}

TEST_CASE("nobody weaves on an empty straight")
{
    // The first start is close to the edge: on a road 5 m to each side, a car 0.95 m to each side
    // touches it at 4.05.
    for (const float x : {-3.9f, -0.123f, 2.6f})
    {
        TrafficWorld world = FreeRoad(x);
        float sideSpeed = 0;
        for (int i = 0; i < 1500; ++i)
        {
            world.Step();
            // The highest side speed of the whole run counts, so a single swerve fails; the car
            // has to keep the line it started on.
            sideSpeed = std::max(sideSpeed, std::abs(world.cars[0].state.speedX));
        }
        INFO("from x ", x);
        CHECK(sideSpeed < 0.1f);
    }
}

TEST_CASE("a requested line is reached in its time")
{
    // Position is checked after "after" seconds, which in the slow cases is well before the
    // requested time. Beyond the rail, the centre can get no further than 5 - 0.95 = 4.05, hence
    // the upper limit of 4.1.
    const struct { std::string name; float from, to, seconds, after, low, high; } cases[] = {
        {"a lane to the right",      0,    3.6f, 1.9f, 3.5f, 3.2f,  3.8f},
        {"a lane to the left",       0,   -3.6f, 1.9f, 3.5f, -3.8f, -3.2f},
        {"slowly to a racing line",  -2,   2,    12,   5,    -1.2f, 1.2f},
        {"beyond the rail",          0,    9,    2,    6,    3.7f,  4.1f},
        {"all the time in the world", 1,  -3,    1000, 4,    0.95f, 1.05f},
    };
    for (const auto& c : cases)
    {
        TrafficWorld world = FreeRoad(c.from);
        // TrafficWorld sends this unchanged in each step; targetT is not counted down here.
        world.requests = {{.uid = 1, .targetX = c.to, .targetT = c.seconds, .targetV = 1000}};
        StepFor(world, c.after);
        INFO(c.name);
        CHECK(world.cars[0].state.posX >= c.low);
        CHECK(world.cars[0].state.posX <= c.high);
        CHECK(std::abs(world.cars[0].state.speedX) < 1.0f);
    }
}

TEST_CASE("requests end with an empty list, and can be switched off")
{
    TrafficWorld world = FreeRoad();
    world.requests = {{.uid = 1, .targetX = 3, .targetT = 2, .extraBrake = 1}};
    // Switched off, neither the line nor the brake of the request may have an effect: the car
    // stays near the middle and gains speed.
    RezoAI_SetParamInt(static_cast<int>(ParamInt::ExternalTarget), 0);
    StepFor(world, 3);
    CHECK(std::abs(world.cars[0].state.posX) < 0.1f);
    CHECK(world.cars[0].state.speedZ > 40);

    RezoAI_SetParamInt(static_cast<int>(ParamInt::ExternalTarget), 1);
    StepFor(world, 3);
    CHECK(world.cars[0].state.posX > 2.5f);
    const float braked = world.cars[0].state.speedZ;

    // The three parts share one world, each starting from where the one before ended.
    world.requests.clear();
    StepFor(world, 3);
    CHECK(world.cars[0].state.speedZ > braked);
    CHECK(world.cars[0].state.posX > 2.5f);     // no way back without a reason
}

TEST_CASE("police catch up with the car they chase; angry ones push it")
{
    for (const int angry : {0, 1})
    {
        TrafficWorld world = FreeRoad(0, CarType::Cop);
        RezoAI_SetParamInt(static_cast<int>(ParamInt::AICopAngry), angry);
        // Gets uid 2, the target of the request. It keeps a steady 30 m/s as ordinary traffic; at
        // 36 the police close the 60 m in about 10 s.
        world.Add(CarType::Player, 0.2f, 60, 30, 30);
        world.requests = {{.uid = 1, .targetUid = 2, .targetT = 1000, .targetV = 1000}};
        float nearest = 1000;
        for (int i = 0; i < 1000; ++i)
        {
            // The one who sends police after a car also tells them when to wait for it.
            world.requests[0].extraBrake = world.cars[0].state.posZ > world.cars[1].state.posZ ? 1.0f : 0.0f;
            world.Step();
            nearest = std::min(nearest, std::abs(world.cars[0].state.posZ - world.cars[1].state.posZ));
        }
        INFO("angry ", angry);
        // Drawing level without contact is possible only side by side, since the two bodies are
        // 1.9 m wide and start just 0.2 m apart sideways.
        CHECK(nearest < 1);
        // Works both ways: calm police must not touch the car, angry ones must.
        CHECK((world.contacts > 0) == (angry == 1));
    }
}

TEST_CASE("the same inputs give the same outputs to the last digit")
{
    const auto drive = []
    {
        // The second run builds its world anew, so anything that survives the reset would show as
        // a difference.
        TrafficWorld world(4.9f);
        for (int i = 0; i < 8; ++i)
            world.Add(CarType::Racer, i % 2 ? 1.8f : -1.8f, -10.0f * i, 30, topSpeed);
        world.Fill(threeLanes, 20, 50, 2000, 5);
        StepFor(world, 15);
        std::vector<CarInput> cars;
        for (const TrafficCar& car : world.cars)
            cars.push_back(car.state);
        return cars;
    };
    const std::vector<CarInput> first = drive();
    const std::vector<CarInput> second = drive();
    // Compares bytes, without any tolerance, so even 0 and -0 would count as different.
    CHECK(std::memcmp(first.data(), second.data(), first.size() * sizeof(CarInput)) == 0);
}
