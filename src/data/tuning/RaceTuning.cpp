/*
 * Describes the settings of a race, from the start positions to the rewards, as ten inner groups
 * that RaceTuning then gathers. The outer description uses member names, which can differ from the
 * type names: ScoreParams appears as finishScores and DoubleRewardTimerParams as
 * rewardTimerParams.
 */
#include "data/tuning/RaceTuning.h"
#include "engine/Describe.h"

DESCRIBE(RaceTuning::RatingParams, FIELD(maxTimeMod), FIELD(maxTrafficDensityMod), FIELD(rivalRatingDifference),
         FIELD(minHelpStageDifference), FIELD(rubberTargetCurveModStepUp), FIELD(rubberTargetCurveModStepDn),
         FIELD(rubberTargetCurveMinMod), FIELD(rubberTargetCurveMaxMod), FIELD(rubberTableSafeDeltaModStep),
         FIELD(rubberTableSafeDeltaMaxMod));
DESCRIBE(RaceTuning::CompensatorParams, FIELD(enabled), FIELD(coeffMinValue), FIELD(coeffMaxValue), FIELD(numRestartsEqalsFail));
// These are step sizes: a step of 10 takes 123 up to 130, a step of 5 takes it to 125.
DESCRIBE(RaceTuning::ScoreParams, FIELD(roundRewardUpTo), FIELD(roundExpUpTo));
DESCRIBE(RaceTuning::TimeParams, FIELD(collisionNoTricksTime), FIELD(cleanRideTouchInvulnerabilitySec),
         FIELD(autoCalcGoldTimeFactor));
DESCRIBE(RaceTuning::RivalsParams, FIELD(ratingDeltaVariationMin), FIELD(ratingDeltaVariationMax), FIELD(minRivalCopyRatio),
         FIELD(maxRivalCopyRatio), FIELD(allowCarBodyTypeRestrictions));
// The values are shares, not percents: at 0.01 a score of 500 is worth 5 coins, at 0.2 it is worth
// 100.
DESCRIBE(RaceTuning::Coins, FIELD(overtakePercentage), FIELD(driftPercentage), FIELD(cleanRidePercentage),
         FIELD(nitroPercentage));
DESCRIBE(RaceTuning::StartPositionsParams, FIELD(playerDistanceFromStart), FIELD(leftNormalizedX), FIELD(middleNormalizedX),
         FIELD(rightNormalizedX), FIELD(distanceIncrease));
// The ends of the nitro ranges are described as single numbers. The getters pair them anew on each
// call, so they follow loaded values, but they don't sort them: a minimum of 5 and a maximum of 2
// would give {5, 2}.
DESCRIBE(RaceTuning::RubberBandingParams, FIELD(prediction), FIELD(throttleCorrectionEnabled), FIELD(nitroControlEnabled),
         FIELD(brakeControlEnabled), FIELD(throttleScale), FIELD(throttleMaxProgress), FIELD(throttleNearDistance),
         FIELD(throttleFarDistance), FIELD(nitroDistanceRangeMin), FIELD(nitroDistanceRangeMax), FIELD(nitroRatioRangeMin),
         FIELD(nitroRatioRangeMax), FIELD(brakeStartDistance), FIELD(brakeStartValue), FIELD(brakeEndValue),
         FIELD(availableInPoliceMode));
DESCRIBE(RaceTuning::PoliceModeParams, FIELD(carColorId), FIELD(damageScaleEnter), FIELD(damageScaleStayContact),
         FIELD(damageStayContactTimeout), FIELD(damageScaleNonPlayerContact), FIELD(useOnlyPlayerDamage),
         FIELD(negotationRangeMinSeconds), FIELD(negotationRangeMaxSeconds), FIELD(effectsGainFactor));
// With 20 seconds and a share of 0.2, the blinking covers the last 4 seconds.
DESCRIBE(RaceTuning::DoubleRewardTimerParams, FIELD(showTimeInSeconds), FIELD(timerBlinkPercentage));
DESCRIBE(RaceTuning, FIELD(rating), FIELD(compensator), FIELD(finishScores), FIELD(timeParams), FIELD(rivalsParams),
         FIELD(coins), FIELD(startPositionsParams), FIELD(rubberBandingParams), FIELD(policeModeParams),
         FIELD(rewardTimerParams));
