#pragma once
// The two texts that tune the game: GlobalParams.h, and the rims that a car can wear.
#include "data/records/CarRecords.h"

struct TuningData
{
    std::vector<WheelRimMeta> wheelRims;   // afterwards asked for like a table: BaseModel::GetById<WheelRimMeta>(3)
};

bool LoadTuning();                         // the built-in texts

// Texts that take the place of what is loaded, each by itself. An empty one changes nothing, nor does a damaged one, which
// is logged. True when none was damaged.
bool ApplyTuning(const std::string& carTuning, const std::string& globalParams);
