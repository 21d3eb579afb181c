#pragma once
#include "rezoai/RezoAI.h"
#include <array>
#include <span>

// Looks for the best way through the traffic of the next seconds.

// Where a car will be across the road, for each step of the near future.
struct Route
{
    // Fine steps for the next seconds, long ones for what comes into sight.
    static constexpr int   nearSteps = 20;
    static constexpr int   steps = 32;
    static constexpr float nearStepTime = 0.25f;    // seconds
    static constexpr float farStepTime = 0.6f;

    static constexpr float TimeAt(int step)
    {
        return step <= nearSteps ? step * nearStepTime : nearSteps * nearStepTime + (step - nearSteps) * farStepTime;
    }

    std::array<float, steps + 1> x{};
    float age = 0;                  // seconds since x[0]

    float At(float time) const;     // seconds from now; holds the last value beyond the end
};

// How hard the driver presses on. Brakes are weak here, so a blocked road must be seen seconds ahead.
enum class Pace
{
    Full,
    Coast,
    Brake,
};

// Another car or an obstacle, as the driver sees it.
struct RoadUser
{
    RezoAIApi::CarInput car;
    const Route*        route = nullptr;    // of cars whose plans are known
};

struct RouteTask
{
    RezoAIApi::CarInput car;
    float roadLeft = 0;         // limits for the car's sides
    float roadRight = 0;
    float softLeft = 0;         // ground that slows down, between these two
    float softRight = 0;
    float wantedX = 0;          // the line that the driver likes to keep
    const Route* plan = nullptr;    // the way to that line that he has in mind already
    float pull = 0;             // how much he likes it: cost per metre beside it and step
    Pace  pace = Pace::Full;
    bool  heldUp = false;       // could go faster
    int   columns = 0;          // width of the grid
    bool  predictSideways = true;
    int   preyUid = -1;         // a car that may be pushed once it is alongside
};

struct FoundRoute
{
    Route route;
    float cost = 0;
    bool  free = false;         // nobody in the way
};

constexpr int maxRouteColumns = 25;

FoundRoute FindRoute(const RouteTask& task, std::span<const RoadUser> others);
void       RoundOff(Route& route);
