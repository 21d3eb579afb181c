#pragma once
// Lifelike data for the samples of the map's screens.
#include "flow/ScreenSample.h"

void WinSampleStages(int count);                       // the story's first ones; each whole chapter is claimed, and nothing waits to be shown
void RideSampleRoad();                                 // opens the free ride, and gives its first road a past
