/*
 * Describes the general settings to the engine and picks the last finishing place that still
 * counts as a success for a type of race. The limits are ordinary described fields, so
 * raceMaxSuccessPosition answers with whatever they hold at the moment of the call. The header
 * only declares RaceType ahead, while the switch needs its enumerators, hence the further include.
 */
#include "data/tuning/GeneralTuning.h"
#include "data/records/StageRecords.h"
#include "engine/Describe.h"

// Nothing in the struct itself ties a field to this list, so a field added to GeneralParams has to
// be named here too before the description knows it.
DESCRIBE(GeneralTuning::GeneralParams, FIELD(showWhatsNew), FIELD(privacyPolicyUrl), FIELD(privacyPolicyCoppaUrl),
         FIELD(termsOfUseUrl), FIELD(crossPromoGame), FIELD(crossPromoUrlIOS), FIELD(crossPromoUrlAndroid),
         FIELD(crossPromoUrlAndroidHuawei), FIELD(googlePlayGamesUrlAndroid), FIELD(huaweiAppGalleryUrlAndroid),
         FIELD(useAnalyticsEngine), FIELD(useAnalyticsFlurry), FIELD(loadSyncMaxWaitingTimeSeconds), FIELD(loginToServerPeriod),
         FIELD(startingCreditsNumber), FIELD(startingGoldNumber), FIELD(collisionShakeStrength), FIELD(collisionShakeDecay),
         FIELD(collisionShakeRandomness), FIELD(carRadarSwitchOffDistance), FIELD(carRadarClampFactor), FIELD(carRadarFOVFactor),
         FIELD(carRadarOverlapOffset), FIELD(carRadarNearDistance), FIELD(carRadarNearDistancePrecision),
         FIELD(carRadarFarDistance), FIELD(carRadarFarDistancePrecision), FIELD(careerRaceMaxSuccessPosition),
         FIELD(xRaceMaxSuccessPosition), FIELD(monoRaceMaxSuccessPosition), FIELD(steerFactor), FIELD(targetFrameRate),
         FIELD(purchaseTimeout), FIELD(ownedCarDrawingCompensation), FIELD(racePointMissDistance), FIELD(prizeForRacePoint),
         FIELD(soundFXPriority), FIELD(xRaceUnlockStageId), FIELD(monoRaceUnlockStageId), FIELD(randomRaceUnlockStageId),
         FIELD(timedEventUnlockStageId), FIELD(freeRideUnlockStageId), FIELD(timedEventSyncOnEventEnded), FIELD(maxRiseAngleDeg),
         FIELD(profileNameChangeCost), FIELD(socialGetTokenDelaySecAndroid), FIELD(socialGetTokenDelaySecIOS),
         FIELD(steeringAssistentType), FIELD(easyDriveActiveForRelease), FIELD(easyDriveActiveForStory),
         FIELD(easyDriveActiveForSpecialRaces), FIELD(easyDriveActiveForFreeRace), FIELD(easyDriveActiveForFreeRide),
         FIELD(easyDriveActiveForMultiplayer), FIELD(easyDriveActiveForTimedEvent),
         FIELD(easyDriveActiveForTimedEventSecondRaces), FIELD(hintsMaxCount), FIELD(carUpgradesChangeInstalledStateDelay),
         FIELD(ghostTransparencyFarFadeDist), FIELD(ghostTransparencyNearFadeDist), FIELD(ghostTransparencyMinAlpha),
         FIELD(overrideGhostVersion), FIELD(saleOwnedCarsEnabled), FIELD(saleOwnedCarsCostFactor),
         FIELD(raceRearViewMirrorEnabled), FIELD(gameNotifyUpdatePeriod));
DESCRIBE(GeneralTuning, FIELD(general));

// With a career limit of 3 and an xRaceMaxSuccessPosition of 1, third place passes in a career
// race and fails in an XRace.
int GeneralTuning::GeneralParams::raceMaxSuccessPosition(RaceType race) const
{
    switch (race)
    {
    case RaceType::XRace: return xRaceMaxSuccessPosition;
    case RaceType::MonoRace: return monoRaceMaxSuccessPosition;
    // Types without a case share the career limit, and so would one added to RaceType later.
    default: return careerRaceMaxSuccessPosition;
    }
}
