/*
 * Holds the one set of tuning values and joins its eleven groups, as bases, into a single
 * description.
 */
#include "data/tuning/GlobalParams.h"
#include "engine/Describe.h"

GlobalParams GlobalParams::current;

DESCRIBE(GlobalParams, BASE(AudioTuning), BASE(CampaignTuning), BASE(DrivingTuning), BASE(EconomyTuning), BASE(GeneralTuning),
         BASE(GuidanceTuning), BASE(MultiplayerTuning), BASE(RaceTuning), BASE(ServicesTuning), BASE(StoreTuning),
         BASE(TrackTuning));
