#pragma once
// Stages that adapt to the player's car, boosters and luck so far.
#include "data/records/StageRecords.h"

// Copies of the stage's sectors, thinner or denser by how the car compares with the stage.
std::vector<TrafficGenSector> GetModifiedTrafficSectors(const StageMetaVask& stage, int carId);

int GetStageExtraTime(const StageMetaVask& stage, int carId, RaceType raceType);       // seconds
