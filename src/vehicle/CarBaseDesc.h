#pragma once
#include "vehicle/CarDesc.h"

// The physics and where the wheels stand. An axle's width is from wheel to wheel, its Z the distance from the origin.
struct CarBaseDesc
{
    CarDesc rezoDesc;
    float baseY = 0;                                   // metres, as all
    float frontBaseWidth = 0, frontBaseZ = 0;
    float rearBaseWidth = 0, rearBaseZ = 0;
};
