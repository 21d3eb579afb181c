#include "data/tuning/GlobalParams.h"
#include "data/records/StageRecords.h"
#include "persistence/InputControlSaveData.h"

GlobalParams GlobalParams::current;

DESCRIBE(GlobalParams::GeneralParams, FIELD(showWhatsNew), FIELD(privacyPolicyUrl), FIELD(privacyPolicyCoppaUrl),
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
DESCRIBE(GlobalParams::InputParams, FIELD(buttonsReturnSteeringSensitivityMultiplier),
         FIELD(buttonsDefaultSteeringSensitivityPerFrame), FIELD(buttonsSteeringSensitivityPerFrameMin),
         FIELD(buttonsSteeringSensitivityPerFrameMax), FIELD(deviceTiltDefaultSteeringSensitivity),
         FIELD(deviceTiltSteeringSensitivityMin), FIELD(deviceTiltSteeringSensitivityMax),
         FIELD(gamepadDefaultSteeringSensitivity), FIELD(gamepadSteeringSensitivityMin), FIELD(gamepadSteeringSensitivityMax),
         FIELD(defaultSteeringLinearity), FIELD(accelerationPerFrame), FIELD(brakePerFrame));
DESCRIBE(GlobalParams::RemoteControlParams, FIELD(newVersion), FIELD(serverMaintenance), FIELD(versionBadControl),
         FIELD(versionDowngradeControl), FIELD(sendGetClientVersionToServer), FIELD(sendPostClientVersionToServer),
         FIELD(sendMultiplayerClientVersionToServer), FIELD(sendTimedEventClientVersionToServer));
DESCRIBE(GlobalParams::AntiCheatParams, FIELD(timeRequestUrl), FIELD(updateStateRequestPeriodSeconds),
         FIELD(focusWaitInternetSecondsMax), FIELD(requestDateWaitTimeSeconds));
DESCRIBE(GlobalParams::RatingParams, FIELD(maxTimeMod), FIELD(maxTrafficDensityMod), FIELD(rivalRatingDifference),
         FIELD(minHelpStageDifference), FIELD(rubberTargetCurveModStepUp), FIELD(rubberTargetCurveModStepDn),
         FIELD(rubberTargetCurveMinMod), FIELD(rubberTargetCurveMaxMod), FIELD(rubberTableSafeDeltaModStep),
         FIELD(rubberTableSafeDeltaMaxMod));
DESCRIBE(GlobalParams::SkipNode, FIELD(time), FIELD(cost));
DESCRIBE(GlobalParams::AdsParams, FIELD(interstitialEnabled), FIELD(admobRewardedVideo), FIELD(upgradeSkipTimeSec),
         FIELD(deliverySkipTimeSec), FIELD(goldSkipUpdatePeriod), FIELD(skipFunctionTable), FIELD(admobAthWin),
         FIELD(admobBthWin), FIELD(admobCthWin), FIELD(admobResetOnRefuel), FIELD(admobStageIdWithAds), FIELD(admobSkipForVIP),
         FIELD(noAdsDurationHoursAfterPurchase));
DESCRIBE(GlobalParams::StageFarmingRewardRatioParams, FIELD(customFirstSuccessful), FIELD(customSecond), FIELD(customStageLose),
         FIELD(timedEventFirstSuccessful), FIELD(timedEventSecond), FIELD(freeRaceFirstSuccessful), FIELD(freeRaceSecond));
DESCRIBE(GlobalParams::SpecialOffersParams, FIELD(categoryProgressRestartTimerSeconds), FIELD(categoryBasicRestartTimerSeconds),
         FIELD(categorySecondRestartTimerCrossPromo), FIELD(bannerFullscreenShowMinStageId),
         FIELD(timedOfferReturnGlobalTimerDays), FIELD(buttonBannerShowTime), FIELD(buttonBannerPreShowDelay),
         FIELD(buttonBannerShowWaitingTime), FIELD(buttonBannerPreShowDelayRandomRange));
DESCRIBE(GlobalParams::CompensatorParams, FIELD(enabled), FIELD(coeffMinValue), FIELD(coeffMaxValue),
         FIELD(numRestartsEqalsFail));
DESCRIBE(GlobalParams::PushNotesParams, FIELD(timeScale), FIELD(useTitles), FIELD(instantSpecOffersNotesDelaySec));
DESCRIBE(GlobalParams::ScoreParams, FIELD(roundRewardUpTo), FIELD(roundExpUpTo));
DESCRIBE(GlobalParams::TimeParams, FIELD(collisionNoTricksTime), FIELD(cleanRideTouchInvulnerabilitySec),
         FIELD(autoCalcGoldTimeFactor));
DESCRIBE(GlobalParams::CarParams, FIELD(maxTopSpeed), FIELD(maxZeroToHundred), FIELD(maxHorsePower), FIELD(maxSideAccel),
         FIELD(minTopSpeed), FIELD(minZeroToHundred), FIELD(minHorsePower), FIELD(minSideAccel),
         FIELD(standingStartRPMDownScale));
DESCRIBE(GlobalParams::TrickInfo, FIELD(minTrickTimeSec), FIELD(baseRewardNitro), FIELD(comboRewardMult),
         FIELD(comboRewardMaxMult), FIELD(comboStepsMax));
DESCRIBE(GlobalParams::TrickParams, FIELD(sideSensorWidth), FIELD(sideSensorLength), FIELD(fwdSensorWidth),
         FIELD(fwdSensorLength), FIELD(backSensorWidth), FIELD(backSensorLength), FIELD(minSpeedKPH), FIELD(trickComboTime),
         FIELD(oppositeTrickK), FIELD(withDriftTrickK), FIELD(trickSideClose), FIELD(trickSlipStream));
DESCRIBE(GlobalParams::FuelParams, FIELD(maxAllowedCurFuel), FIELD(initialFuelMaxSize), FIELD(restoreFuelMinutes),
         FIELD(fuelForRace), FIELD(fuelForXRace), FIELD(fuelForMonoRace), FIELD(fuelForRandomRace), FIELD(fuelForFreeRace),
         FIELD(fuelForTimedEvent), FIELD(fuelForFreeRide), FIELD(fuelForFreeRideDuel));
DESCRIBE(GlobalParams::DebugParams, FIELD(skipTutorials), FIELD(skipTutorialsBefore), FIELD(tutorsAnimationsOn));
DESCRIBE(GlobalParams::CarNode, FIELD(id));
DESCRIBE(GlobalParams::TutorsParams, FIELD(raceChainId), FIELD(firstCars), FIELD(race1CarUpgradesPreset),
         FIELD(race2CarUpgradesPreset), FIELD(race3CarUpgradesPreset), FIELD(stepInputDelay), FIELD(stepInputHintActive),
         FIELD(stepInputHintDelay), FIELD(stepNitroActive), FIELD(stepNitroDelay), FIELD(race1MonologueId),
         FIELD(race2MonologueId), FIELD(race3MonologueId));
DESCRIBE(GlobalParams::NitroParams, FIELD(recoverySpeed), FIELD(baseDriftRewardNitro), FIELD(oppositeDriftK), FIELD(maxTorque),
         FIELD(revLimiter), FIELD(maxClutchTorque), FIELD(frictionMultiplier), FIELD(spendSpeed), FIELD(nitroMax),
         FIELD(minimumRatioToActivate), FIELD(accelPerSec), FIELD(maxComboCount));
DESCRIBE(GlobalParams::NitroZoomParams, FIELD(extCamZoomOutSmoothTime), FIELD(extCamZoomInSmoothTime), FIELD(extCamZoomMax),
         FIELD(extCamShakeStrength), FIELD(intCamZoomOutSmoothTime), FIELD(intCamZoomInSmoothTime), FIELD(intCamZoomMax),
         FIELD(intCamShakeStrength));
DESCRIBE(GlobalParams::CopsParams, FIELD(powerUpMaxTorque), FIELD(powerUpMaxTorqueRPM), FIELD(powerUpMaxClutchTorque),
         FIELD(powerUpRevLimiter), FIELD(powerUpFrictionMultiplier), FIELD(pursuitActivateDistance),
         FIELD(pursuitDeactivateDistance), FIELD(copBlinkersRadius), FIELD(allowFirstRivalAttack), FIELD(maxBehaviourType));
DESCRIBE(GlobalParams::RivalsParams, FIELD(ratingDeltaVariationMin), FIELD(ratingDeltaVariationMax), FIELD(minRivalCopyRatio),
         FIELD(maxRivalCopyRatio), FIELD(allowCarBodyTypeRestrictions));
DESCRIBE(GlobalParams::ResetParams, FIELD(backTraverseDistance), FIELD(forwardOffset), FIELD(standTimeSec),
         FIELD(upsideDownTimeSec), FIELD(upsideDownShowButtonRatio), FIELD(upsideDownAbsoluteAngleForward),
         FIELD(upsideDownAbsoluteAngleSide), FIELD(upsideDownMaxAngularMagnitudeForResetTimer), FIELD(standMaxSpeedKPH),
         FIELD(resetSpeedKPH), FIELD(laneMaxDistance), FIELD(fallMaxDistance), FIELD(arsyVersyMinSpeedKPH),
         FIELD(arsyVersyMinAngle), FIELD(speedThresholdTestHiKPH), FIELD(speedThresholdTestLoKPH), FIELD(speedThresholdTestTime),
         FIELD(speedThresholdExitTime), FIELD(slowMoveTime), FIELD(slowMoveSpeedKPH), FIELD(respawnSuggestionSec));
DESCRIBE(GlobalParams::Coins, FIELD(overtakePercentage), FIELD(driftPercentage), FIELD(cleanRidePercentage),
         FIELD(nitroPercentage));
DESCRIBE(GlobalParams::StartPositionsParams, FIELD(playerDistanceFromStart), FIELD(leftNormalizedX), FIELD(middleNormalizedX),
         FIELD(rightNormalizedX), FIELD(distanceIncrease));
DESCRIBE(GlobalParams::TrafficSpawnParams, FIELD(frontSpawnDistance), FIELD(frontDespawnDistance), FIELD(backDespawnDistance),
         FIELD(startupSpawnMinRadius), FIELD(speedLimitMultiplier), FIELD(useDensityLimit), FIELD(limitMinDensity),
         FIELD(limitMaxDensity), FIELD(limitNormalizeOthers), FIELD(globalDensityFactor), FIELD(globalDensityFactorMp),
         FIELD(freeLanes2SpawnPercent), FIELD(freeLanes3SpawnPercent), FIELD(freeLanes4SpawnPercent), FIELD(minDistToNextCar),
         FIELD(maxDistToNextCar), FIELD(oneLaneTrafficSpread), FIELD(dependenceOnRivalCarsMinCount),
         FIELD(dependenceOnRivalsDecreaseDensityForOne));
DESCRIBE(GlobalParams::BoxColliderScalingParams, FIELD(maxSizeThresholdDistanceBehind), FIELD(minSizeThresholdDistanceBehind),
         FIELD(maxSizeThresholdDistanceAhead), FIELD(minSizeThresholdDistanceAhead));
DESCRIBE(GlobalParams::RubberBandingParams, FIELD(prediction), FIELD(throttleCorrectionEnabled), FIELD(nitroControlEnabled),
         FIELD(brakeControlEnabled), FIELD(throttleScale), FIELD(throttleMaxProgress), FIELD(throttleNearDistance),
         FIELD(throttleFarDistance), FIELD(nitroDistanceRangeMin), FIELD(nitroDistanceRangeMax), FIELD(nitroRatioRangeMin),
         FIELD(nitroRatioRangeMax), FIELD(brakeStartDistance), FIELD(brakeStartValue), FIELD(brakeEndValue),
         FIELD(availableInPoliceMode));
DESCRIBE(GlobalParams::SpecialRacesParams, FIELD(replayRewardRatio), FIELD(timedlifeTimeSeconds), FIELD(showCompletedStages),
         FIELD(showResetTimerButton), FIELD(timedResetCostHards), FIELD(deltaRatingForBooster), FIELD(unlockRaceChainId),
         FIELD(unlockStageOrder), FIELD(limitMaxCarClassAsInStory));
DESCRIBE(GlobalParams::PoliceModeParams, FIELD(carColorId), FIELD(damageScaleEnter), FIELD(damageScaleStayContact),
         FIELD(damageStayContactTimeout), FIELD(damageScaleNonPlayerContact), FIELD(useOnlyPlayerDamage),
         FIELD(negotationRangeMinSeconds), FIELD(negotationRangeMaxSeconds), FIELD(effectsGainFactor));
DESCRIBE(GlobalParams::SteerNoiseParams, FIELD(minVelocity), FIELD(maxVelocity), FIELD(durationMax), FIELD(strengthMax),
         FIELD(roughnessMax));
DESCRIBE(GlobalParams::FreeRaceParams, FIELD(endRaceDelay), FIELD(brakeWithoutFuel), FIELD(ghostRecordingEnabled),
         FIELD(coinsPercentage), FIELD(secondsForBuying));
DESCRIBE(GlobalParams::FreeRideParams, FIELD(isRivalsAvailable), FIELD(unlockStageId), FIELD(forwardDuelActivationZone),
         FIELD(backwardDuelActivationZone), FIELD(timeToFillUpStartBar), FIELD(timeToFillDownStartBar),
         FIELD(distanceToDespawnRival), FIELD(spawnDistanceForNewRival), FIELD(distanceToEndDuel), FIELD(secondsForHoldDistance),
         FIELD(secondsToStartDuel), FIELD(rivalCalmSpeedMPH));
DESCRIBE(GlobalParams::SalesParams, FIELD(carPartsPackOfferTime), FIELD(carPartsPackDiscountPercent),
         FIELD(carPartsPack3RatingMin), FIELD(carPartsPack3RatingMax), FIELD(carPartsPack4RatingMin),
         FIELD(carPartsPack4RatingMax), FIELD(carPartsPack5RatingMin), FIELD(carPartsPack5RatingMax));
DESCRIBE(GlobalParams::MpCarDrawings, FIELD(carId), FIELD(count), FIELD(subLeagueIndex));
DESCRIBE(GlobalParams::MultiplayerParams, FIELD(carDrawings), FIELD(requestGetStateTimeoutSeconds), FIELD(maxOpponentsCount),
         FIELD(loadGhostAttemps), FIELD(nicknameShortLength), FIELD(numberOfPredefinedAvatars), FIELD(connectAttempts),
         FIELD(fbLoginAttempts), FIELD(nicknameMinLength), FIELD(nicknameMaxLength), FIELD(nicknameDisableSymbols),
         FIELD(emptyGhostBytesLength), FIELD(nicknameShowInRace), FIELD(chronologyMaxTopPlayersCount),
         FIELD(ratingsCurrentPlayersCountBefore), FIELD(ratingsCurrentPlayersCountAfter), FIELD(ratingsCurrentPlayerFocusOffset),
         FIELD(ratingsTopCount));
DESCRIBE(GlobalParams::SubscriptionParams, FIELD(showBannerOnFirstLaunch), FIELD(rewardMaxDays), FIELD(rewardStepSeconds),
         FIELD(showCloseButtonAfterSeconds), FIELD(freeTrialDays), FIELD(advantageSoft), FIELD(advantageHard),
         FIELD(advantageUpgradesTimeMultiplier), FIELD(advantageMechanics), FIELD(advantageTimedEventTicketsCount),
         FIELD(advantageFuel), FIELD(advantageBoosters), FIELD(advantageNoAds), FIELD(advantageTimedEventTickets),
         FIELD(advantageFreeRideTrackSettings), FIELD(storeIOS), FIELD(storeAndroid));
DESCRIBE(GlobalParams::AppRatingParams, FIELD(showNativePopup), FIELD(appEveryLaunch), FIELD(unlockStageId), FIELD(anyWinsCount),
         FIELD(daysLeft), FIELD(daysLeftUpdateTimeSeconds), FIELD(anyCarOwned), FIELD(multiplayerLeagueUp),
         FIELD(anyFreeRaceCompleted));
DESCRIBE(GlobalParams::FmodParams, FIELD(volumeMultiplierFX), FIELD(volumeMultiplierMusic), FIELD(volumeMultiplierUI),
         FIELD(volumeMultiplierEngine));
DESCRIBE(GlobalParams::MoneyParams, FIELD(currencyExchangeRate));
DESCRIBE(GlobalParams::DoubleRewardTimerParams, FIELD(showTimeInSeconds), FIELD(timerBlinkPercentage));
DESCRIBE(GlobalParams, FIELD(general), FIELD(input), FIELD(remoteControl), FIELD(antiCheat), FIELD(rating), FIELD(ads),
         FIELD(stageFarmingRewardRatio), FIELD(specOffers), FIELD(compensator), FIELD(pushNotes), FIELD(finishScores),
         FIELD(timeParams), FIELD(car), FIELD(tricks), FIELD(fuelParams), FIELD(debugParams), FIELD(tutorialParams),
         FIELD(nitroParams), FIELD(nitroZoomParams), FIELD(copsParams), FIELD(rivalsParams), FIELD(resetParams), FIELD(coins),
         FIELD(startPositionsParams), FIELD(trafficSpawnParams), FIELD(boxScalingParams), FIELD(rubberBandingParams),
         FIELD(specialRacesParams), FIELD(policeModeParams), FIELD(steerNoiseParams), FIELD(freeRaceParams),
         FIELD(freeRideParams), FIELD(salesParams), FIELD(multiplayer), FIELD(subscription), FIELD(appRating), FIELD(fmod),
         FIELD(money), FIELD(rewardTimerParams));

int GlobalParams::GeneralParams::raceMaxSuccessPosition(RaceType race) const
{
    switch (race)
    {
    case RaceType::XRace: return xRaceMaxSuccessPosition;
    case RaceType::MonoRace: return monoRaceMaxSuccessPosition;
    default: return careerRaceMaxSuccessPosition;
    }
}

float GlobalParams::InputParams::GetDefaultSteeringSensitivity(SteeringType steering) const
{
    switch (steering)
    {
    case SteeringType::Gamepad: return gamepadDefaultSteeringSensitivity;
    case SteeringType::DeviceTilt: return deviceTiltDefaultSteeringSensitivity;
    default: return buttonsDefaultSteeringSensitivityPerFrame;
    }
}

float GlobalParams::InputParams::GetSteeringSensitivityPerFrameMin(SteeringType steering) const
{
    switch (steering)
    {
    case SteeringType::Gamepad: return gamepadSteeringSensitivityMin;
    case SteeringType::DeviceTilt: return deviceTiltSteeringSensitivityMin;
    default: return buttonsSteeringSensitivityPerFrameMin;
    }
}

float GlobalParams::InputParams::GetSteeringSensitivityPerFrameMax(SteeringType steering) const
{
    switch (steering)
    {
    case SteeringType::Gamepad: return gamepadSteeringSensitivityMax;
    case SteeringType::DeviceTilt: return deviceTiltSteeringSensitivityMax;
    default: return buttonsSteeringSensitivityPerFrameMax;
    }
}

float GlobalParams::InputParams::ClampedSteeringSensitivity(float value, SteeringType steering) const
{
    return std::min(std::max(value, GetSteeringSensitivityPerFrameMin(steering)), GetSteeringSensitivityPerFrameMax(steering));
}

std::string GlobalParams::TutorsParams::GetCarUpgradesPreset(int raceOrder) const
{
    switch (raceOrder)
    {
    case 1: return race1CarUpgradesPreset;
    case 2: return race2CarUpgradesPreset;
    case 3: return race3CarUpgradesPreset;
    default: return "";
    }
}

int GlobalParams::TutorsParams::GetRaceMonologueId(int raceOrder) const
{
    switch (raceOrder)
    {
    case 1: return race1MonologueId;
    case 2: return race2MonologueId;
    case 3: return race3MonologueId;
    default: return -1;
    }
}
