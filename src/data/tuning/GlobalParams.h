#pragma once
// What designers tune about the whole game, in groups:
//
//     const float full = GlobalParams::instance().nitroParams.nitroMax;
//
// The values in use stand in content/DB/GlobalParams.xml; what that text leaves out has the value given in its group.
// Each subsystem keeps its groups in a file of its own.
#include "data/tuning/AudioTuning.h"
#include "data/tuning/CampaignTuning.h"
#include "data/tuning/DrivingTuning.h"
#include "data/tuning/EconomyTuning.h"
#include "data/tuning/GeneralTuning.h"
#include "data/tuning/GuidanceTuning.h"
#include "data/tuning/MultiplayerTuning.h"
#include "data/tuning/RaceTuning.h"
#include "data/tuning/ServicesTuning.h"
#include "data/tuning/StoreTuning.h"
#include "data/tuning/TrackTuning.h"

struct GlobalParams : AudioTuning, CampaignTuning, DrivingTuning, EconomyTuning, GeneralTuning, GuidanceTuning,
                      MultiplayerTuning, RaceTuning, ServicesTuning, StoreTuning, TrackTuning
{
    // Read when the program starts and good for the whole run; before that all values are the ones given in the groups.
    static const GlobalParams& instance() { return current; }

    static GlobalParams current;                       // for who loads the tuning, and for tests
};
