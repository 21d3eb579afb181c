#pragma once
// What the driving AI can tell beyond rezoai/RezoAI.h, for whoever wants to see it think.
#include "rezoai/RezoAI.h"

namespace RezoAIApi
{
struct DebugQuad
{
    float   halfWidth = 0;
    float   halfHeight = 0;
    float   posX = 0;
    float   posZ = 0;
    int32_t type = 0;
    int32_t hidden = 0;
};

struct DebugLine
{
    float x1 = 0;
    float z1 = 0;
    float x2 = 0;
    float z2 = 0;
};

static_assert(sizeof(DebugQuad) == 24 && sizeof(DebugLine) == 16);
}

int RezoAI_GetRoadInfo(float* bleft, float* bright);

// The route of a car in road coordinates.
int RezoAI_GetDebugRouteLines(int uid, int max_lines, RezoAIApi::DebugLine* slines, int* num_lines);
// What he takes into account: the routes of the other drivers, and everything on the road. squads has room for 160; the one
// that is hidden is himself.
int RezoAI_GetDebugGraphLines(int uid, int max_lines, RezoAIApi::DebugLine* slines, int* num_lines);
int RezoAI_GetDebugQuads(int uid, RezoAIApi::DebugQuad* squads, int* num_quads);
