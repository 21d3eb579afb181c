/*
 * Describes the volume factors by name, the inner group before its owner.
 */
#include "data/tuning/AudioTuning.h"
#include "engine/Describe.h"

DESCRIBE(AudioTuning::FmodParams, FIELD(volumeMultiplierFX), FIELD(volumeMultiplierMusic), FIELD(volumeMultiplierUI),
         FIELD(volumeMultiplierEngine));
DESCRIBE(AudioTuning, FIELD(fmod));
