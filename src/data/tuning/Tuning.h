#pragma once
// The two texts that tune the game: GlobalParams.h, and the rims that a car can wear.
#include "data/records/CarRecords.h"

struct TuningData
{
    std::vector<WheelRimMeta> wheelRims;   // afterwards asked for like a table: BaseModel::GetById<WheelRimMeta>(3)
};

bool LoadTuning();                         // the built-in texts

// Texts that take the place of what is loaded, each by itself; global parameters that are left out stay as they are. An empty
// text changes nothing, nor does one that is damaged or would break the game, which is logged. True when none was refused.
bool ApplyTuning(const std::string& carTuning, const std::string& globalParams);
