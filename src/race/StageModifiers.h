#pragma once
// Stages that adapt to the player's car, boosters and luck so far.
#include "data/records/StageRecords.h"
#include <limits>

// Copies of the stage's sectors, thinner or denser by how the car compares with the stage.
std::vector<TrafficGenSector> GetModifiedTrafficSectors(const StageMetaVask& stage, int carId);

// Seconds. A weak car and earlier wins take no more away than `least` says; a booster and the help after losses come on top.
int GetStageExtraTime(const StageMetaVask& stage, int carId, RaceType raceType, float least = -std::numeric_limits<float>::infinity());
