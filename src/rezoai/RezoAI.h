#pragma once
#include <cstdint>

// The driving AI: where rivals, police cars and, on request, the player's car steer in the next moment.
// It sees the road as a flat strip: x across it (metres, right is positive, 0 on the centre line), z along it
// (metres from the start). It knows neither the engine nor the game.
//
// Once:            RezoAI_SetLogCallback, RezoAI_Reset, then parameters.
// Every step:      RezoAI_SetRoadInfo, RezoAI_SetSoftStrip, RezoAI_SetCarsTargets, RezoAI_SetCars, RezoAI_UpdateCars,
//                  RezoAI_GetCars.
//
// One thread, one call at a time. Every call returns 0, or -1 when it refused something.

namespace RezoAIApi
{
constexpr int MAX_CARS = 160;
constexpr int MAX_COPS = 16;

enum class CarType : int32_t
{
    Traffic = 0,    // never driven, always avoided
    Cop = 1,
    Racer = 2,
    Player = 3,     // driven only while PlayerAIOn is 1
    Obstacle = 0,
};

enum class CarFlag : int32_t
{
    CopFront = 0,
    CopSide = 1,
    Default = 0,
};

enum class ParamInt : int32_t
{
    PlayerAIOn = 0,
    MaxTracePerAICop = 1,       // grid points that one police car may look at in a step
    MaxTracePerAIRacer = 2,     // the same for a racer or the player
    MaxTracePerAIUpdate = 3,    // all cars together
    AICopAngry = 4,             // police cars push the car they chase
    TesselateRoute = 5,         // round off the corners of routes
    PredictQuadX = 6,           // expect sideways movement of others to go on for a moment
    ExternalTarget = 7,         // obey the requests of RezoAI_SetCarsTargets
};

struct CarInput
{
    float   posX = 0;
    float   posZ = 0;
    float   halfWidth = 0;
    float   halfHeight = 0;     // half the length, along the road
    float   speedZ = 0;         // m/s, negative for oncoming cars
    float   speedX = 0;
    float   accelZ = 0;         // m/s²
    float   accelX = 0;
    CarType type = CarType::Traffic;
    CarFlag flag = CarFlag::Default;
    int32_t uid = 0;            // stays with a car for its whole life
    float   maxAccelFront = 0;  // m/s²
    float   maxAccelBrake = 0;
    float   maxSideVel = 0;     // m/s
    float   maxSideAccel = 0;
    float   rInv = 0;           // curvature of the road, 1/m
};

// A wish for one car. It holds for the coming steps until the next list replaces it.
struct CarTargetInput
{
    int32_t uid = -1;
    int32_t targetUid = -1;     // a car to go for, -1 for none
    float   targetX = 0;
    float   targetT = 0;        // seconds to reach targetX; 100 and more mean: keep your line
    float   targetV = 0;        // m/s, not faster than this; 0 for no limit
    float   extraBrake = 0;     // 0 to 1
};

struct CarOutput
{
    float   targetSpeedX = 0;   // m/s across the road
    float   targetSpeedAng = 0; // rad/s
    float   targetPosX = 0;     // where to steer, relative to the car
    float   targetPosZ = 0;
    float   accelZ = 0;         // m/s², negative brakes
    CarType type = CarType::Traffic;
    int32_t uid = 0;
    int32_t brouteBuildFinish = 0;  // 0 while a new route is still being looked for
    int32_t brouteNoRebuild = 0;    // 1 when this step kept the old route
};

struct RoutePoint
{
    float posX = 0;
    float posZ = 0;
};

static_assert(sizeof(CarInput) == 64 && sizeof(CarTargetInput) == 24 && sizeof(CarOutput) == 36);
static_assert(sizeof(RoutePoint) == 8);
}

int RezoAI_SetLogCallback(void (*log)(const char* text));
int RezoAI_Reset();

// The limits that a car's sides must keep.
int RezoAI_SetRoadInfo(float bleft, float bright);

// Grass or cobbles between the directions, on which nobody stays for long. Without any, both are the same.
int RezoAI_SetSoftStrip(float left, float right);

// At most 16 requests and 160 cars are taken, the first ones; further ones are left out and the answer is -1.
int RezoAI_SetCarsTargets(const RezoAIApi::CarTargetInput* scars, int num_cars);
int RezoAI_SetCars(const RezoAIApi::CarInput* scars, int num_cars);
int RezoAI_UpdateCars(float dt);
int RezoAI_GetCars(RezoAIApi::CarOutput* scars, int* num_cars);     // scars has room for 160

int RezoAI_SetParamInt(int par, int val);
int RezoAI_GetParamInt(int par, int* val);

// For tuning: the route of a car in road coordinates, and its speed at the end of it.
int RezoAI_GetRoutePoints(int uid, int max_points, RezoAIApi::RoutePoint* spoints, int* num_points, float* tarv);
