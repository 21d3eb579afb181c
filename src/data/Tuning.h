#pragma once
// The two texts that tune the game: GlobalParams.h, and the rims that a car can wear.
#include "data/CarRecords.h"

struct TuningData
{
    std::vector<WheelRimMeta> wheelRims;   // afterwards asked for like a table: BaseModel::GetById<WheelRimMeta>(3)
};

// Each text by itself: the downloaded one, or the built-in one where that is missing or damaged.
// False, and logged, when neither is good; the values from before then stay.
bool LoadTuning();
