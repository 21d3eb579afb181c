/*
 * Declares the gold time of a stage with its extra time included.
 */
#pragma once
#include "data/records/StageRecords.h"

int GetGoldTimeWithExtra(const StageMetaVask& stage, int carId, RaceType raceType);     // seconds
