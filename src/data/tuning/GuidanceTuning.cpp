/*
 * Describes the tutorial settings and turns the number of a tutorial race, counted from 1, into
 * its upgrade preset or its monologue. Both lookups cover the same three numbers, so a fourth race
 * needs a field, a description and a case in each.
 */
#include "data/tuning/GuidanceTuning.h"
#include "engine/Describe.h"

DESCRIBE(GuidanceTuning::DebugParams, FIELD(skipTutorials), FIELD(skipTutorialsBefore), FIELD(tutorsAnimationsOn));
DESCRIBE(GuidanceTuning::CarNode, FIELD(id));
DESCRIBE(GuidanceTuning::TutorsParams, FIELD(raceChainId), FIELD(firstCars), FIELD(race1CarUpgradesPreset),
         FIELD(race2CarUpgradesPreset), FIELD(race3CarUpgradesPreset), FIELD(stepInputDelay), FIELD(stepInputHintActive),
         FIELD(stepInputHintDelay), FIELD(stepNitroActive), FIELD(stepNitroDelay), FIELD(race1MonologueId),
         FIELD(race2MonologueId), FIELD(race3MonologueId));
DESCRIBE(GuidanceTuning, FIELD(debugParams), FIELD(tutorialParams));

std::string GuidanceTuning::TutorsParams::GetCarUpgradesPreset(int raceOrder) const
{
    switch (raceOrder)
    {
    case 1: return race1CarUpgradesPreset;
    case 2: return race2CarUpgradesPreset;
    case 3: return race3CarUpgradesPreset;
    default: return "";
    }
}

// With the initial values race 2 gives 54, while 0 or 4 gives -1, which a caller has to tell apart
// from an id.
int GuidanceTuning::TutorsParams::GetRaceMonologueId(int raceOrder) const
{
    switch (raceOrder)
    {
    case 1: return race1MonologueId;
    case 2: return race2MonologueId;
    case 3: return race3MonologueId;
    default: return -1;
    }
}
