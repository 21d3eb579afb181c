/*
 * Checks what callers hand in and passes it to one global Drivers object, which keeps cars,
 * requests, settings and routes between the calls. Road, requests and cars go in first,
 * RezoAI_UpdateCars works on them, and RezoAI_GetCars copies the result. Setting the cars empties
 * the outputs, so they can be read only after the next update.
 */
#include "rezoai/RezoAI.h"
#include "rezoai/Drivers.h"
#include <algorithm>
#include <cmath>

using namespace RezoAIApi;

Drivers drivers;

namespace
{
constexpr int done = 0;
constexpr int refused = -1;

// Kept apart from drivers, so it outlives RezoAI_Reset.
void (*writeLog)(const char* text) = nullptr;

int Refuse(const char* why)
{
    if (writeLog)
        writeLog(why);
    return refused;
}

// Gives the address of the setting, so that writing and reading share one table. An unknown number
// gives null.
int* IntSetting(int par)
{
    AISettings& settings = drivers.settings;
    switch (static_cast<ParamInt>(par))
    {
    case ParamInt::MaxTracePerAICop:    return &settings.tracePerCop;
    case ParamInt::MaxTracePerAIRacer:  return &settings.tracePerRacer;
    case ParamInt::MaxTracePerAIUpdate: return &settings.tracePerUpdate;
    case ParamInt::PlayerAIOn:          return &settings.playerDriven;
    case ParamInt::AICopAngry:          return &settings.angryCops;
    case ParamInt::TesselateRoute:      return &settings.roundOffRoutes;
    case ParamInt::PredictQuadX:        return &settings.predictSideways;
    case ParamInt::ExternalTarget:      return &settings.obeyRequests;
    }
    return nullptr;
}
}

int RezoAI_SetLogCallback(void (*log)(const char* text))
{
    writeLog = log;
    return done;
}

int RezoAI_Reset()
{
    // Settings and road limits go back to their defaults too, so parameters have to be set after
    // this.
    drivers = Drivers();
    return done;
}

int RezoAI_SetRoadInfo(float bleft, float bright)
{
    // NaN needs its own test, as it passes any comparison here. A refusal keeps the old limits.
    if (!std::isfinite(bleft) || !std::isfinite(bright) || bleft > bright)
        return Refuse("The road's left limit must not lie right of its right limit");
    drivers.roadLeft = bleft;
    drivers.roadRight = bright;
    return done;
}

int RezoAI_SetSoftStrip(float left, float right)
{
    if (!std::isfinite(left) || !std::isfinite(right) || left > right)
        return Refuse("The soft strip's left end must not lie right of its right end");
    drivers.softLeft = left;
    drivers.softRight = right;
    return done;
}

int RezoAI_SetCarsTargets(const CarTargetInput* scars, int num_cars)
{
    // Limited before the cast, since a negative count would turn into a huge size. With too many
    // requests the first 16 still take effect, although the answer is -1.
    drivers.SetRequests({scars, static_cast<size_t>(std::clamp(num_cars, 0, MAX_COPS))});
    return num_cars > MAX_COPS ? Refuse("More than 16 requests: the further ones are left out") : done;
}

int RezoAI_SetCars(const CarInput* scars, int num_cars)
{
    // Records that Drivers leaves out as unusable do not change the answer.
    drivers.SetCars({scars, static_cast<size_t>(std::clamp(num_cars, 0, MAX_CARS))});
    return num_cars > MAX_CARS ? Refuse("More than 160 cars: the further ones are left out") : done;
}

int RezoAI_UpdateCars(float dt)
{
    // False for NaN as well. The step then still runs, with no time passing, so outputs are fresh
    // despite the refusal.
    const bool sane = dt >= 0 && dt <= 1;
    drivers.Update(sane ? dt : 0);
    return sane ? done : Refuse("A step lasts between 0 and 1 second");
}

int RezoAI_GetCars(CarOutput* scars, int* num_cars)
{
    // There is at most one output per car taken, so 160 places suffice.
    std::ranges::copy(drivers.Outputs(), scars);
    *num_cars = static_cast<int>(drivers.Outputs().size());
    return done;
}

int RezoAI_SetParamInt(int par, int val)
{
    int* setting = IntSetting(par);
    if (!setting)
        return Refuse("Unknown parameter");
    *setting = val;
    return done;
}

int RezoAI_GetParamInt(int par, int* val)
{
    const int* setting = IntSetting(par);
    *val = setting ? *setting : 0;
    // An unknown number reads as 0 and, unlike in RezoAI_SetParamInt, logs nothing.
    return setting ? done : refused;
}

RoutePoint PointOf(const Route& route, const CarInput& car, int step)
{
    // The car has driven on since the route was found, so its age comes off: at 20 m/s a point for
    // 1 s on a route 0.1 s old lies 18 m ahead.
    return {route.x[step], car.posZ + car.speedZ * (Route::TimeAt(step) - route.age)};
}

int RezoAI_GetRoutePoints(int uid, int max_points, RoutePoint* spoints, int* num_points, float* tarv)
{
    *num_points = 0;
    *tarv = 0;
    const Driver* driver = drivers.Find(uid);
    // Both results are already 0 at this point.
    if (!driver || !driver->hasRoute)
        return refused;
    *num_points = std::clamp(max_points, 0, Route::steps + 1);
    for (int i = 0; i < *num_points; ++i)
        spoints[i] = PointOf(driver->route, driver->car, i);
    *tarv = driver->car.speedZ;
    return done;
}
