#pragma once
// The groups of GlobalParams that tune what belongs to no one feature.
#include <string>

enum class RaceType : int;

struct GeneralTuning
{
    struct GeneralParams
    {
        bool showWhatsNew = true;
        std::string privacyPolicyUrl, privacyPolicyCoppaUrl, termsOfUseUrl;      // the second one is for children
        std::string crossPromoGame, crossPromoUrlIOS, crossPromoUrlAndroid, crossPromoUrlAndroidHuawei;
        std::string googlePlayGamesUrlAndroid, huaweiAppGalleryUrlAndroid;
        bool useAnalyticsEngine = true;
        bool useAnalyticsFlurry = true;
        int loadSyncMaxWaitingTimeSeconds = 30;        // for signing in and the profile from the server
        int loginToServerPeriod = 10;                  // seconds between two tries

        int startingCreditsNumber = 5000;
        int startingGoldNumber = 5;

        float collisionShakeStrength = 2;
        float collisionShakeDecay = 0.9f;
        float collisionShakeRandomness = 1;

        float carRadarSwitchOffDistance = 5;           // metres; nearer cars have no marker
        float carRadarClampFactor = 0.85f;
        float carRadarFOVFactor = 2;
        float carRadarOverlapOffset = 10;
        int carRadarNearDistance = 25;                 // metres; up to here they are shown in steps of the next
        int carRadarNearDistancePrecision = 5;
        int carRadarFarDistance = 100;
        int carRadarFarDistancePrecision = 10;

        int careerRaceMaxSuccessPosition = 1;          // the last place that wins the stage
        int xRaceMaxSuccessPosition = 1;
        int monoRaceMaxSuccessPosition = 1;

        float steerFactor = 1;                         // of the steering that is shown
        int targetFrameRate = 60;
        int purchaseTimeout = 90;                      // seconds
        int ownedCarDrawingCompensation = 50000;       // coins for the drawing of a car that the player has
        float racePointMissDistance = 5;               // metres
        int prizeForRacePoint = 10;                    // coins
        int soundFXPriority = 64;

        // The stage that opens a mode; -1: open from the start, 0: closed for ever.
        int xRaceUnlockStageId = 500011;
        int monoRaceUnlockStageId = 500006;
        int randomRaceUnlockStageId = 500004;
        int timedEventUnlockStageId = 500011;
        int freeRideUnlockStageId = 500011;

        bool timedEventSyncOnEventEnded = true;
        float maxRiseAngleDeg = 4;                     // steepest road that is built
        int profileNameChangeCost = 55;
        float socialGetTokenDelaySecAndroid = 1;
        float socialGetTokenDelaySecIOS = 0;
        int steeringAssistentType = 1;                 // of new controls

        bool easyDriveActiveForRelease = false;        // without it none of the others counts
        bool easyDriveActiveForStory = false;
        bool easyDriveActiveForSpecialRaces = true;
        bool easyDriveActiveForFreeRace = false;
        bool easyDriveActiveForFreeRide = false;
        bool easyDriveActiveForMultiplayer = false;
        bool easyDriveActiveForTimedEvent = false;
        bool easyDriveActiveForTimedEventSecondRaces = true;

        int hintsMaxCount = 11;                        // one more than there are hints on the loading screen
        float carUpgradesChangeInstalledStateDelay = 0.3f;                       // seconds
        float ghostTransparencyFarFadeDist = 50;       // metres
        float ghostTransparencyNearFadeDist = 2;
        float ghostTransparencyMinAlpha = 0.15f;
        int overrideGhostVersion = -1;                 // -1: the program's own
        bool saleOwnedCarsEnabled = false;
        float saleOwnedCarsCostFactor = 0.7f;          // of the price that was paid
        bool raceRearViewMirrorEnabled = true;
        float gameNotifyUpdatePeriod = 0.5f;           // seconds

        int raceMaxSuccessPosition(RaceType race) const;
    };

    GeneralParams general;
};
