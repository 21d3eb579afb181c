#pragma once
// Lifelike data for the samples of the map's screens.
#include "flow/ScreenSample.h"

// Wins the story's first stages. Each whole chapter is claimed, and nothing waits to be shown.
void WinSampleStages(int count);
void WinSampleChapters(int count, int stagesOfNext = 0);
void RideSampleRoad();                                 // opens the free ride, and gives its first road a past
