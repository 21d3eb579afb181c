/*
 * Describes the settings of special races, free races and free rides by field name, each group
 * first and then the struct that holds them. A new field of the header needs its FIELD here to be
 * described.
 */
#include "data/tuning/CampaignTuning.h"
#include "engine/Describe.h"

// Times count in seconds: the default timedlifeTimeSeconds of 21600 is 6 hours.
DESCRIBE(CampaignTuning::SpecialRacesParams, FIELD(replayRewardRatio), FIELD(timedlifeTimeSeconds), FIELD(showCompletedStages),
         FIELD(showResetTimerButton), FIELD(timedResetCostHards), FIELD(deltaRatingForBooster), FIELD(unlockRaceChainId),
         FIELD(unlockStageOrder), FIELD(limitMaxCarClassAsInStory));
DESCRIBE(CampaignTuning::FreeRaceParams, FIELD(endRaceDelay), FIELD(brakeWithoutFuel), FIELD(ghostRecordingEnabled),
         FIELD(coinsPercentage), FIELD(secondsForBuying));
// Distances are relative to the player, so distanceToDespawnRival is negative for a rival behind.
DESCRIBE(CampaignTuning::FreeRideParams, FIELD(isRivalsAvailable), FIELD(unlockStageId), FIELD(forwardDuelActivationZone),
         FIELD(backwardDuelActivationZone), FIELD(timeToFillUpStartBar), FIELD(timeToFillDownStartBar),
         FIELD(distanceToDespawnRival), FIELD(spawnDistanceForNewRival), FIELD(distanceToEndDuel), FIELD(secondsForHoldDistance),
         FIELD(secondsToStartDuel), FIELD(rivalCalmSpeedMPH));
DESCRIBE(CampaignTuning, FIELD(specialRacesParams), FIELD(freeRaceParams), FIELD(freeRideParams));
