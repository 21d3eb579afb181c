#pragma once
#include "vehicle/CarDesc.h"

// A car's description together with where its wheels stand.
struct CarBaseDesc
{
    CarDesc rezoDesc;
    float baseY = 0;                                   // metres, like the others: height of the axles
    float frontBaseWidth = 0, frontBaseZ = 0;          // between the wheels; from the car's middle to the axle
    float rearBaseWidth = 0, rearBaseZ = 0;
};
