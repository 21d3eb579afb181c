#pragma once
#include "carmodel/CarShape.h"

// All that is drawn on a car, in order: what every car has (windows, gaps, rims, dials), its own marks, its plates.
std::vector<CarMark> MarksOf(const CarShape& shape);

// Both dials run clockwise over this angle, from the lower left to the lower right.
constexpr float dialSweep = 260;               // degrees
