#pragma once
// The groups of GlobalParams that tune the start, rivals, times and scores of a race.
#include "foundation/Range.h"

struct RaceTuning
{
    struct RatingParams
    {
        float maxTimeMod = 20;
        float maxTrafficDensityMod = 0.1f;
        float rivalRatingDifference = 0.33f;           // between a rival and the stage, as a share
        int minHelpStageDifference = 20;               // a car this much too weak is told where to get better
        float rubberTargetCurveModStepUp = 4;
        float rubberTargetCurveModStepDn = 0.5f;
        float rubberTargetCurveMinMod = -30;
        float rubberTargetCurveMaxMod = 300;
        float rubberTableSafeDeltaModStep = 0.1f;
        float rubberTableSafeDeltaMaxMod = 10;
    };

    struct CompensatorParams                           // makes a stage easier for who fails, and harder for who wins
    {
        bool enabled = true;
        float coeffMinValue = -40;
        float coeffMaxValue = 40;
        int numRestartsEqalsFail = 3;
    };

    struct ScoreParams                                 // rewards are rounded up to a multiple
    {
        int roundRewardUpTo = 10;
        int roundExpUpTo = 5;
    };

    struct TimeParams
    {
        float collisionNoTricksTime = 1;               // seconds
        float cleanRideTouchInvulnerabilitySec = 1;
        float autoCalcGoldTimeFactor = 1.08f;
    };

    struct RivalsParams
    {
        int ratingDeltaVariationMin = 1;
        int ratingDeltaVariationMax = 10;
        float minRivalCopyRatio = 0.5f;
        float maxRivalCopyRatio = 1.5f;
        bool allowCarBodyTypeRestrictions = false;
    };

    struct Coins                                       // what a point of each score is worth
    {
        float overtakePercentage = 0.01f;
        float driftPercentage = 0.01f;
        float cleanRidePercentage = 0.2f;
        float nitroPercentage = 0.01f;
    };

    struct StartPositionsParams
    {
        float playerDistanceFromStart = 0;             // metres
        float leftNormalizedX = 0.25f;                 // 0 is the left side of the road, 1 the right
        float middleNormalizedX = 0.5f;
        float rightNormalizedX = 0.75f;
        float distanceIncrease = 15;                   // metres from row to row
    };

    struct RubberBandingParams                         // rivals wait for the player, and catch up
    {
        float prediction = 2;                          // seconds
        bool throttleCorrectionEnabled = true;
        bool nitroControlEnabled = true;
        bool brakeControlEnabled = true;
        float throttleScale = 0.5f;
        float throttleMaxProgress = 0.8f;              // of the race; the end is driven fairly
        float throttleNearDistance = 0;                // metres
        float throttleFarDistance = 70;
        float nitroDistanceRangeMin = 2;
        float nitroDistanceRangeMax = 5;
        float nitroRatioRangeMin = 0.3f;
        float nitroRatioRangeMax = 0.6f;
        float brakeStartDistance = 300;
        float brakeStartValue = 0.2f;
        float brakeEndValue = 1;
        bool availableInPoliceMode = true;

        RangeF GetNitroDistanceRange() const { return {nitroDistanceRangeMin, nitroDistanceRangeMax}; }
        RangeF GetNitroRatioRange() const { return {nitroRatioRangeMin, nitroRatioRangeMax}; }
    };

    struct PoliceModeParams
    {
        int carColorId = 3;
        float damageScaleEnter = 1;
        float damageScaleStayContact = 0.05f;
        float damageStayContactTimeout = 0.1f;         // seconds
        float damageScaleNonPlayerContact = 0.1f;
        bool useOnlyPlayerDamage = false;
        float negotationRangeMinSeconds = 5;           // between two calls on the radio
        float negotationRangeMaxSeconds = 25;
        float effectsGainFactor = 4;
    };

    struct DoubleRewardTimerParams
    {
        float showTimeInSeconds = 20;
        float timerBlinkPercentage = 0.2f;             // of that time, at its end
    };

    RatingParams rating;
    CompensatorParams compensator;
    ScoreParams finishScores;
    TimeParams timeParams;
    RivalsParams rivalsParams;
    Coins coins;
    StartPositionsParams startPositionsParams;
    RubberBandingParams rubberBandingParams;
    PoliceModeParams policeModeParams;
    DoubleRewardTimerParams rewardTimerParams;
};
