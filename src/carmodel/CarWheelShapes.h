#pragma once
// The parts of a wheel, at the default size of CarModelConfig. Their axle is x, and their outside looks to the left.
#include "carmodel/CarFaces.h"

struct RimFaces
{
    CarFaces ring, spokes;
    CarFaces blur;                             // a disc before the spokes, as dark as they seem when they spin
};

constexpr float rimFlange = 1.085f;            // a rim is that much larger than its nominal diameter

RimFaces BuildRim(const CarRim& rim);
CarFaces BuildTire(bool hasColoredRing);       // alike for both sides of the car
CarFaces BuildBrakeRotor();
CarFaces BuildBrakeCaliper();
