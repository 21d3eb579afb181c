/*
 * Describes the settings for the spawning of traffic and makes them the one described member of
 * TrackTuning.
 */
#include "data/tuning/TrackTuning.h"
#include "engine/Describe.h"

// Each name has to match a member of TrafficSpawnParams, so a rename there has to be repeated
// here.
DESCRIBE(TrackTuning::TrafficSpawnParams, FIELD(frontSpawnDistance), FIELD(frontDespawnDistance), FIELD(backDespawnDistance),
         FIELD(startupSpawnMinRadius), FIELD(speedLimitMultiplier), FIELD(useDensityLimit), FIELD(limitMinDensity),
         FIELD(limitMaxDensity), FIELD(limitNormalizeOthers), FIELD(globalDensityFactor), FIELD(globalDensityFactorMp),
         FIELD(freeLanes2SpawnPercent), FIELD(freeLanes3SpawnPercent), FIELD(freeLanes4SpawnPercent), FIELD(minDistToNextCar),
         FIELD(maxDistToNextCar), FIELD(oneLaneTrafficSpread), FIELD(dependenceOnRivalCarsMinCount),
         FIELD(dependenceOnRivalsDecreaseDensityForOne));
DESCRIBE(TrackTuning, FIELD(trafficSpawnParams));
