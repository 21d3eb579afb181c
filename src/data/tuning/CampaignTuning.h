#pragma once
// The groups of GlobalParams that tune the modes beside the story.

struct CampaignTuning
{
    struct SpecialRacesParams
    {
        float replayRewardRatio = 0.1f;
        int timedlifeTimeSeconds = 21600;
        bool showCompletedStages = false;
        bool showResetTimerButton = true;
        int timedResetCostHards = 10;
        int deltaRatingForBooster = 3;
        int unlockRaceChainId = 5000;                  // the stage that opens them
        int unlockStageOrder = 4;
        bool limitMaxCarClassAsInStory = true;
    };

    struct FreeRaceParams
    {
        float endRaceDelay = 3;                        // seconds
        float brakeWithoutFuel = 0.5f;
        bool ghostRecordingEnabled = true;
        float coinsPercentage = 0.2f;
        int secondsForBuying = 10;
    };

    struct FreeRideParams
    {
        bool isRivalsAvailable = false;
        int unlockStageId = 500003;
        float forwardDuelActivationZone = 2;           // metres
        float backwardDuelActivationZone = 1;
        float timeToFillUpStartBar = 5;                // seconds
        float timeToFillDownStartBar = 5;
        float distanceToDespawnRival = -100;           // metres; behind the player
        float spawnDistanceForNewRival = 100;
        int distanceToEndDuel = 150;                   // metres ahead, for the seconds of the next
        int secondsForHoldDistance = 5;
        int secondsToStartDuel = 3;
        float rivalCalmSpeedMPH = 40;
    };

    SpecialRacesParams specialRacesParams;
    FreeRaceParams freeRaceParams;
    FreeRideParams freeRideParams;
};
