#pragma once
// Lifelike data for the samples of the garage's screens.
#include "flow/ScreenSample.h"

struct SampleCars                                      // as they are for the sample player
{
    static constexpr int OWNED = 37, FOR_SALE = 3, FOR_DRAWINGS = 4, LOCKED = 5;
};

void MakeSamplePlayer(int drawings = 11);              // level 9, with two cars and a good purse
Task VisitSampleGarage(ScreenSample& sample, int carId, int drawings = 11);
