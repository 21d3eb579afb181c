#pragma once
// For the samples of screens that lie over a race (flow/ScreenSample.h). The autopilot has the wheel.
#include "flow/ScreenSample.h"

enum class StageType : int;

void ShiftSampleGears();                               // by hand
void LoadSampleRace(StageType type);                   // the story's first of that kind
Task DriveSampleRace(ScreenSample& sample, StageType type, float seconds = 0);     // ends that long after the start
