/*
 * Checks the RezoAI calls one by one: who gets outputs, what is kept or refused, how broken
 * numbers are contained, and what the debug calls return. Most cases build cars with Car and pass
 * them through StepWith, which sets the cars, updates once and reads the answers. The library
 * keeps its state between calls, so each case starts with RezoAI_Reset and sets road and
 * parameters after it. Nothing here moves the cars; a case that steps repeatedly hands in the same
 * positions again.
 */
#include "rezoai/spare/RezoAI.h"
#include <cmath>
#include <doctest/doctest.h>
#include <limits>
#include <set>
#include <string>
#include <vector>

using namespace RezoAIApi;

namespace
{
constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();
constexpr float infinity = std::numeric_limits<float>::infinity();

// The speed is 40 m/s for each type, traffic included; cases differ only in type, place and uid
// unless they change a field themselves.
CarInput Car(int uid, CarType type, float x = 0, float z = 0)
{
    CarInput car;
    car.posX = x;
    car.posZ = z;
    car.halfWidth = 0.95f;
    car.halfHeight = 2.2f;
    car.speedZ = 40;
    car.type = type;
    car.uid = uid;
    car.maxAccelFront = 5;
    car.maxAccelBrake = 15;
    car.maxSideVel = 3.9f;
    car.maxSideAccel = 7.8f;
    return car;
}

// Return codes are ignored, so cases that care about them call the functions directly.
std::vector<CarOutput> StepWith(const std::vector<CarInput>& cars)
{
    RezoAI_SetCars(cars.data(), static_cast<int>(cars.size()));
    RezoAI_UpdateCars(0.02f);
    std::vector<CarOutput> outputs(MAX_CARS);
    // If the call left the count alone, -1 would become a huge size and resize would throw, so the
    // case could not pass by accident.
    int count = -1;
    RezoAI_GetCars(outputs.data(), &count);
    outputs.resize(count);
    return outputs;
}

bool IsFinite(const CarOutput& output)
{
    return std::isfinite(output.targetSpeedX) && std::isfinite(output.targetSpeedAng) && std::isfinite(output.targetPosX)
        && std::isfinite(output.targetPosZ) && std::isfinite(output.accelZ);
}
}

TEST_CASE("who is driven")
{
    const struct { std::string name; CarType type; int playerOn; bool driven; } cases[] = {
        {"traffic and obstacles", CarType::Traffic, 1, false},
        {"police",                CarType::Cop,     0, true},
        {"racer",                 CarType::Racer,   0, true},
        {"player",                CarType::Player,  0, false},
        {"player, on request",    CarType::Player,  1, true},
    };
    for (const auto& c : cases)
    {
        // Without this the player switch of one row would still be set in the next.
        RezoAI_Reset();
        RezoAI_SetParamInt(static_cast<int>(ParamInt::PlayerAIOn), c.playerOn);
        INFO(c.name);
        CHECK(StepWith({Car(7, c.type)}).size() == (c.driven ? 1 : 0));
        CHECK(StepWith({}).empty());        // who has left the road gets no further outputs
    }
}

TEST_CASE("parameters read back exactly until a reset")
{
    RezoAI_Reset();
    int value = 0;
    // A different value for each index, so that two parameters sharing one place would show. The
    // indices 8 and -1 lie just outside the range and must be refused.
    for (int par = 0; par <= 7; ++par)
    {
        RezoAI_SetParamInt(par, 800 + par);
        RezoAI_GetParamInt(par, &value);
        CHECK(value == 800 + par);
    }
    CHECK(RezoAI_SetParamInt(8, 1) != 0);
    CHECK(RezoAI_GetParamInt(-1, &value) != 0);

    RezoAI_Reset();
    RezoAI_GetParamInt(static_cast<int>(ParamInt::PlayerAIOn), &value);
    CHECK(value == 0);
}

TEST_CASE("what exceeds the capacity is left out")
{
    RezoAI_Reset();
    std::vector<CarInput> cars;
    for (int i = 0; i < 200; ++i)
        cars.push_back(Car(i + 1, CarType::Racer, 0, i * 30.0f));
    const std::vector<CarTargetInput> requests(40, {.uid = 1, .targetX = 1, .targetT = 1});
    // Too many requests or cars give an error code, yet the cars that fit are still taken: the
    // last output has uid 160, so the first 160 of the list were kept in their order.
    CHECK(RezoAI_SetCarsTargets(requests.data(), 40) != 0);
    CHECK(RezoAI_SetCars(cars.data(), 200) != 0);

    const std::vector<CarOutput> outputs = StepWith(cars);
    CHECK(outputs.size() == 160);
    CHECK(outputs.back().uid == 160);
    // A negative count is accepted without an error.
    CHECK(RezoAI_SetCars(cars.data(), -5) == 0);
}

TEST_CASE("nonsense in one record reaches nobody else")
{
    // Each list is run from a fresh reset for two steps, and the second answer is compared, so
    // that harm carried over from the first step would show too.
    const auto outputs = [](const std::vector<CarInput>& cars)
    {
        RezoAI_Reset();
        RezoAI_SetRoadInfo(-5, 5);
        StepWith(cars);
        return StepWith(cars);
    };
    const CarInput racer = Car(1, CarType::Racer);
    const CarInput slow = Car(2, CarType::Traffic, 0, 50);
    // Only the racer is driven, so its answer is the first and only one.
    const CarOutput expected = outputs({racer, slow})[0];

    float CarInput::* const fields[] = {&CarInput::posX, &CarInput::posZ, &CarInput::halfWidth, &CarInput::halfHeight,
                                        &CarInput::speedZ, &CarInput::speedX};
    // Six fields with three values make 18 runs. -1e30 is a finite number, so a test for NaN and
    // infinity alone would let it through.
    for (const auto field : fields)
        for (const float value : {notANumber, infinity, -1e30f})
        {
            CarInput broken = Car(3, CarType::Racer, 1, 20);
            broken.*field = value;
            // The broken racer stands between the other two. A single answer means it was dropped
            // altogether, and the comparison is exact because equal inputs must give equal
            // results.
            const std::vector<CarOutput> answers = outputs({racer, broken, slow});
            REQUIRE(answers.size() == 1);
            CHECK(answers[0].targetPosX == expected.targetPosX);
            CHECK(answers[0].accelZ == expected.accelZ);
        }

    // Here the fields that do not describe place, size or speed are broken. The car must still get
    // an answer, and one with finite numbers.
    CarInput odd = racer;       // can still be driven
    odd.accelX = odd.accelZ = odd.rInv = odd.maxAccelFront = odd.maxAccelBrake = odd.maxSideVel = odd.maxSideAccel = notANumber;
    const std::vector<CarOutput> answers = outputs({odd, slow});
    REQUIRE(answers.size() == 1);
    CHECK(IsFinite(answers[0]));
}

TEST_CASE("nonsense in the road, the time or a request changes nothing")
{
    RezoAI_Reset();
    RezoAI_SetRoadInfo(-4, 6);
    // Neither NaN nor swapped edges may replace the -4 and 6 set before.
    RezoAI_SetRoadInfo(notANumber, 3);
    RezoAI_SetRoadInfo(5, -5);
    float left = 0;
    float right = 0;
    RezoAI_GetRoadInfo(&left, &right);
    CHECK(left == -4);
    CHECK(right == 6);

    // Each request has one broken field, and the last two ask for x = 1. StepWith sends no
    // requests of its own, so one that had been accepted would pull the car away from x = 0.
    const CarTargetInput requests[] = {
        {.uid = 1, .targetX = notANumber, .targetT = 1},
        {.uid = 1, .targetX = 1e30f, .targetT = 1},
        {.uid = 1, .targetX = 1, .targetT = notANumber},
        {.uid = 1, .targetX = 1, .targetT = 1, .targetV = notANumber},
    };
    RezoAI_SetCarsTargets(requests, 4);
    RezoAI_SetCars(nullptr, 0);
    for (const float dt : {notANumber, -1.0f, infinity})
        CHECK(RezoAI_UpdateCars(dt) != 0);
    const std::vector<CarOutput> outputs = StepWith({Car(1, CarType::Racer)});
    REQUIRE(outputs.size() == 1);
    CHECK(IsFinite(outputs[0]));
    CHECK(std::abs(outputs[0].targetPosX) < 0.01f);
}

TEST_CASE("with little time for planning everyone gets a turn")
{
    RezoAI_Reset();
    RezoAI_SetRoadInfo(-5, 5);
    RezoAI_SetParamInt(static_cast<int>(ParamInt::MaxTracePerAIUpdate), 800);      // enough for one car a step
    std::vector<CarInput> cars;
    for (int i = 0; i < 6; ++i)
        cars.push_back(Car(i + 1, CarType::Racer, 0, i * 200.0f));

    // The set proves that all six were planned; the count per step alone would also pass if one
    // car got every turn.
    std::set<int> planned;
    for (int step = 0; step < 12; ++step)
    {
        // Counts routes built in this step; those flagged as not rebuilt are left out.
        size_t fresh = 0;
        for (const CarOutput& output : StepWith(cars))
            if (output.brouteBuildFinish && !output.brouteNoRebuild)
            {
                planned.insert(output.uid);
                ++fresh;
            }
        CHECK(fresh <= 1);
    }
    CHECK(planned.size() == 6);
}

TEST_CASE("the route of a car can be shown")
{
    RezoAI_Reset();
    RezoAI_SetRoadInfo(-5, 5);
    // The route starts at the car's own x and, by its tenth point, must reach more than 50 m
    // beyond the car's z of 100.
    StepWith({Car(1, CarType::Racer, 1, 100)});
    RoutePoint points[10];
    int   count = 0;
    float speed = 0;
    CHECK(RezoAI_GetRoutePoints(1, 10, points, &count, &speed) == 0);
    CHECK(count == 10);
    CHECK(points[0].posX == 1);
    CHECK(points[9].posZ > 150);
    // An unknown uid gives an error and also sets the count to 0, so the 10 from before does not
    // remain.
    CHECK(RezoAI_GetRoutePoints(99, 10, points, &count, &speed) != 0);
    CHECK(count == 0);
}

TEST_CASE("what a driver takes into account can be shown")
{
    RezoAI_Reset();
    RezoAI_SetRoadInfo(-5, 5);
    for (int i = 0; i < 10; ++i)                       // until each knows the other's plans
        StepWith({Car(1, CarType::Racer, 1, 100), Car(2, CarType::Cop, -2, 130), Car(3, CarType::Traffic, 3, 150)});
    DebugQuad quads[MAX_CARS];
    int count = 0;
    CHECK(RezoAI_GetDebugQuads(1, quads, &count) == 0);
    REQUIRE(count == 3);
    // Quads come in the order of the cars, with the asking car itself hidden. The inner brackets
    // are needed because doctest cannot take apart an expression with &&.
    CHECK((quads[0].hidden && !quads[1].hidden && !quads[2].hidden));
    CHECK(quads[2].posZ == 150);

    DebugLine lines[100];
    CHECK(RezoAI_GetDebugGraphLines(1, 100, lines, &count) == 0);      // only the police car has plans besides his own
    REQUIRE(count > 0);
    // The tolerance is relative to the value plus one: about 0.3 around -2, but about 13 around
    // 130.
    CHECK(lines[0].x1 == doctest::Approx(-2).epsilon(0.1));
    CHECK(lines[0].z1 == doctest::Approx(130).epsilon(0.1));
    // With room for fewer lines than there are, the call fills what fits and still succeeds.
    CHECK(RezoAI_GetDebugGraphLines(1, 5, lines, &count) == 0);
    CHECK(count == 5);
    CHECK(RezoAI_GetDebugQuads(3, quads, &count) != 0);                // nobody drives it
    CHECK(count == 0);
}
