/*
 * Copies the state of the shared drivers object into the caller's arrays for display: road edges,
 * route lines and a box for each road user. The calls that take a uid set their count to 0 first,
 * so one that returns -1 for an unknown driver leaves nothing to draw. Both line calls use
 * WriteLines, which cuts a route to the room left.
 */
#include "rezoai/spare/RezoAI.h"
#include "rezoai/Drivers.h"
#include <algorithm>

using namespace RezoAIApi;

int RezoAI_GetRoadInfo(float* bleft, float* bright)
{
    *bleft = drivers.roadLeft;
    *bright = drivers.roadRight;
    return 0;
}

// How many fitted in.
static int WriteLines(const Route& route, const CarInput& car, std::span<DebugLine> lines)
{
    // Line i ends at point i + 1, so the 33 points of a route give at most 32 lines.
    const int count = std::min(Route::steps, static_cast<int>(lines.size()));
    for (int i = 0; i < count; ++i)
    {
        const RoutePoint from = PointOf(route, car, i), to = PointOf(route, car, i + 1);
        lines[i] = {from.posX, from.posZ, to.posX, to.posZ};
    }
    return count;
}

int RezoAI_GetDebugRouteLines(int uid, int max_lines, DebugLine* slines, int* num_lines)
{
    *num_lines = 0;
    const Driver* driver = drivers.Find(uid);
    if (!driver || !driver->hasRoute)
        return -1;
    *num_lines = WriteLines(driver->route, driver->car, {slines, static_cast<size_t>(std::max(max_lines, 0))});
    return 0;
}

int RezoAI_GetDebugGraphLines(int uid, int max_lines, DebugLine* slines, int* num_lines)
{
    *num_lines = 0;
    if (!drivers.Find(uid))
        return -1;
    const std::span lines(slines, static_cast<size_t>(std::max(max_lines, 0)));
    // With room for 40 lines, the first route takes 32, the second 8, and later ones get an empty
    // span and add 0.
    for (const RoadUser& user : drivers.Cars())
        if (user.route && user.car.uid != uid)
            *num_lines += WriteLines(*user.route, user.car, lines.subspan(*num_lines));
    return 0;
}

int RezoAI_GetDebugQuads(int uid, DebugQuad* squads, int* num_quads)
{
    *num_quads = 0;
    if (!drivers.Find(uid))
        return -1;
    for (const RoadUser& user : drivers.Cars())
    {
        const CarInput& car = user.car;
        squads[(*num_quads)++] = {.halfWidth = car.halfWidth, .halfHeight = car.halfHeight, .posX = car.posX, .posZ = car.posZ,
                                  .type = static_cast<int32_t>(car.type), .hidden = car.uid == uid};
    }
    return 0;
}
