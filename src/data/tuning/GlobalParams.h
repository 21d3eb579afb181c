#pragma once
// What designers tune about the whole game, in groups:
//
//     const float full = GlobalParams::instance().nitroParams.nitroMax;
//
// The values in use stand in content/DB/GlobalParams.xml; what that text leaves out has the value given here.
#include "foundation/Range.h"
#include <string>
#include <vector>

enum class RaceType : int;
enum class SteeringType : int;

struct GlobalParams
{
    // Read when the program starts and good for the whole run; before that all values are the ones given here.
    static const GlobalParams& instance() { return current; }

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

    struct InputParams
    {
        // For buttons: change of steering in a physics step.
        float buttonsReturnSteeringSensitivityMultiplier = 2;
        float buttonsDefaultSteeringSensitivityPerFrame = 0.07f;
        float buttonsSteeringSensitivityPerFrameMin = 0.01f;
        float buttonsSteeringSensitivityPerFrameMax = 0.1f;
        float deviceTiltDefaultSteeringSensitivity = 1;
        float deviceTiltSteeringSensitivityMin = 0.1f;
        float deviceTiltSteeringSensitivityMax = 2;
        float gamepadDefaultSteeringSensitivity = 0.7f;
        float gamepadSteeringSensitivityMin = 0.2f;
        float gamepadSteeringSensitivityMax = 1.7f;
        float defaultSteeringLinearity = 1;
        float accelerationPerFrame = 0.05f;            // of pedals on the screen, in a physics step
        float brakePerFrame = 0.05f;

        float GetDefaultSteeringSensitivity(SteeringType steering) const;
        float GetSteeringSensitivityPerFrameMin(SteeringType steering) const;
        float GetSteeringSensitivityPerFrameMax(SteeringType steering) const;
        float ClampedSteeringSensitivity(float value, SteeringType steering) const;
    };

    struct RemoteControlParams
    {
        bool newVersion = false;
        bool serverMaintenance = false;
        bool versionBadControl = true;
        bool versionDowngradeControl = true;
        bool sendGetClientVersionToServer = false;
        bool sendPostClientVersionToServer = false;
        bool sendMultiplayerClientVersionToServer = true;
        bool sendTimedEventClientVersionToServer = true;
    };

    struct AntiCheatParams
    {
        std::string timeRequestUrl = "https://www.wikipedia.org/";               // asked for the time when the game server is silent
        int updateStateRequestPeriodSeconds = 65;
        int focusWaitInternetSecondsMax = 10;
        int requestDateWaitTimeSeconds = 30;
    };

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

    struct SkipNode
    {
        int time = 0;                                  // seconds left
        int cost = 0;                                  // gold
    };

    struct AdsParams
    {
        bool interstitialEnabled = true;
        bool admobRewardedVideo = true;                // else by the engine's own service
        float upgradeSkipTimeSec = 0;                  // what one video takes off
        float deliverySkipTimeSec = 0;
        float goldSkipUpdatePeriod = 0;                // seconds
        std::vector<SkipNode> skipFunctionTable;       // price of not waiting, by growing time
        int admobAthWin = 1;                           // wins before the first advert,
        int admobBthWin = 4;                           // the second,
        int admobCthWin = 5;                           // and each further one; -1: after every win, 0: none
        bool admobResetOnRefuel = true;
        int admobStageIdWithAds = 500006;              // no advert before this stage is won; below 0: always
        bool admobSkipForVIP = false;
        float noAdsDurationHoursAfterPurchase = 168;
    };

    struct StageFarmingRewardRatioParams               // shares of a reward
    {
        float customFirstSuccessful = 1;
        float customSecond = 0.2f;
        float customStageLose = 0;
        float timedEventFirstSuccessful = 1;
        float timedEventSecond = 1;
        float freeRaceFirstSuccessful = 1;
        float freeRaceSecond = 0.04f;
    };

    struct SpecialOffersParams
    {
        int categoryProgressRestartTimerSeconds = 420;
        int categoryBasicRestartTimerSeconds = 900;
        int categorySecondRestartTimerCrossPromo = 10000;                        // seconds
        int bannerFullscreenShowMinStageId = 500003;
        int timedOfferReturnGlobalTimerDays = 2;
        float buttonBannerShowTime = 5;                // seconds
        float buttonBannerPreShowDelay = 15;
        float buttonBannerShowWaitingTime = 900;
        float buttonBannerPreShowDelayRandomRange = 10;
    };

    struct CompensatorParams                           // makes a stage easier for who fails, and harder for who wins
    {
        bool enabled = true;
        float coeffMinValue = -40;
        float coeffMaxValue = 40;
        int numRestartsEqalsFail = 3;
    };

    struct PushNotesParams
    {
        float timeScale = 1;
        bool useTitles = false;
        int instantSpecOffersNotesDelaySec = 60;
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

    struct CarParams
    {
        // Both ends of the bars that compare cars: km/h, seconds, horse power, m/s².
        float maxTopSpeed = 300;
        float maxZeroToHundred = 30;
        float maxHorsePower = 500;
        float maxSideAccel = 10;
        float minTopSpeed = 100;
        float minZeroToHundred = 2;
        float minHorsePower = 100;
        float minSideAccel = 0.6f;
        float standingStartRPMDownScale = 0.9f;
    };

    struct TrickInfo
    {
        float minTrickTimeSec = 0.5f;
        float baseRewardNitro = 0.3f;
        float comboRewardMult = 2;
        float comboRewardMaxMult = 2;
        int comboStepsMax = 3;
    };

    struct TrickParams
    {
        float sideSensorWidth = 1.5f;                  // metres
        float sideSensorLength = 5;
        float fwdSensorWidth = 1.5f;
        float fwdSensorLength = 2;
        float backSensorWidth = 1.5f;
        float backSensorLength = 2;
        float minSpeedKPH = 80;
        float trickComboTime = 1;                      // seconds in which the next trick must follow
        float oppositeTrickK = 2;                      // in an oncoming lane
        float withDriftTrickK = 2;
        TrickInfo trickSideClose, trickSlipStream;
    };

    struct FuelParams
    {
        static constexpr int DEFAULT_MAX_FUEL = 10;

        int maxAllowedCurFuel = 400;
        int initialFuelMaxSize = 10;
        float restoreFuelMinutes = 10;                 // for one unit
        int fuelForRace = 1;
        int fuelForXRace = 1;
        int fuelForMonoRace = 1;
        int fuelForRandomRace = 1;
        int fuelForFreeRace = 1;
        int fuelForTimedEvent = 1;
        int fuelForFreeRide = 0;
        int fuelForFreeRideDuel = 1;
    };

    struct DebugParams
    {
        bool skipTutorials = true;
        std::string skipTutorialsBefore;               // empty: none
        bool tutorsAnimationsOn = true;
    };

    struct CarNode
    {
        int id = 0;                                    // of a player's car
    };

    struct TutorsParams
    {
        int raceChainId = 999;
        std::vector<CarNode> firstCars;                // a new player chooses one of them
        std::string race1CarUpgradesPreset = "tutorial_race";
        std::string race2CarUpgradesPreset = "tutorial_race";
        std::string race3CarUpgradesPreset = "tutorial_race";
        float stepInputDelay = 7;                      // seconds
        bool stepInputHintActive = true;
        float stepInputHintDelay = 2;
        bool stepNitroActive = true;
        float stepNitroDelay = 12;
        int race1MonologueId = 53;
        int race2MonologueId = 54;
        int race3MonologueId = 55;

        std::string GetCarUpgradesPreset(int raceOrder) const;                   // empty for races that are no tutorial
        int GetRaceMonologueId(int raceOrder) const;                             // -1 for them
    };

    struct NitroParams
    {
        float recoverySpeed = 10;                      // a second
        float baseDriftRewardNitro = 10;               // for a second of drift
        float oppositeDriftK = 2;                      // in an oncoming lane
        float maxTorque = 0;                           // factors at full power, above 1 to be of use
        float revLimiter = 0;
        float maxClutchTorque = 0;
        float frictionMultiplier = 0;
        float spendSpeed = 0;                          // a second; must be above 0
        float nitroMax = 0;                            // must be above 0
        float minimumRatioToActivate = 0.5f;           // of a full store
        float accelPerSec = 10;                        // m/s² that a second of steps adds up to
        int maxComboCount = 5;
    };

    struct NitroZoomParams                             // for cameras outside and inside the car
    {
        float extCamZoomOutSmoothTime = 2;             // seconds
        float extCamZoomInSmoothTime = 0.5f;
        float extCamZoomMax = 2;
        float extCamShakeStrength = 1;
        float intCamZoomOutSmoothTime = 2;
        float intCamZoomInSmoothTime = 0.5f;
        float intCamZoomMax = 2;
        float intCamShakeStrength = 1;
    };

    struct CopsParams
    {
        float powerUpMaxTorque = 2.5f;                 // factors on the car that the police took
        float powerUpMaxTorqueRPM = 2.5f;
        float powerUpMaxClutchTorque = 2.5f;
        float powerUpRevLimiter = 2.5f;
        float powerUpFrictionMultiplier = 1.2f;
        float pursuitActivateDistance = 80;            // metres
        float pursuitDeactivateDistance = 150;
        float copBlinkersRadius = 100;
        bool allowFirstRivalAttack = true;
        int maxBehaviourType = 2;                      // 0 passive, 1 normal, 2 aggressive
    };

    struct RivalsParams
    {
        int ratingDeltaVariationMin = 1;
        int ratingDeltaVariationMax = 10;
        float minRivalCopyRatio = 0.5f;
        float maxRivalCopyRatio = 1.5f;
        bool allowCarBodyTypeRestrictions = false;
    };

    struct ResetParams                                 // when a car is put back on the road; metres, degrees, seconds
    {
        float backTraverseDistance = 10;
        float forwardOffset = 10;
        float standTimeSec = 2;
        float upsideDownTimeSec = 5;
        float upsideDownShowButtonRatio = 0.4f;        // of that time
        float upsideDownAbsoluteAngleForward = 70;
        float upsideDownAbsoluteAngleSide = 70;
        float upsideDownMaxAngularMagnitudeForResetTimer = 1;                    // rad/s
        float standMaxSpeedKPH = 0;
        float resetSpeedKPH = 0;                       // the car goes on with it
        float laneMaxDistance = 0;                     // 0: however far from the lanes
        float fallMaxDistance = 0;                     // 0: however deep below the road
        float arsyVersyMinSpeedKPH = 30;               // the wrong way round
        float arsyVersyMinAngle = 135;
        float speedThresholdTestHiKPH = 100;           // from this speed to the next within the test's time: a crash
        float speedThresholdTestLoKPH = 40;
        float speedThresholdTestTime = 0.3f;
        float speedThresholdExitTime = 2;
        float slowMoveTime = 2;
        float slowMoveSpeedKPH = 20;
        float respawnSuggestionSec = 2;                // the player may ask for it before it happens by itself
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

    struct TrafficSpawnParams
    {
        float frontSpawnDistance = 350;                // metres
        float frontDespawnDistance = 400;
        float backDespawnDistance = 100;
        float startupSpawnMinRadius = 200;
        float speedLimitMultiplier = 1;
        bool useDensityLimit = false;
        float limitMinDensity = 0;
        float limitMaxDensity = 0.2f;
        bool limitNormalizeOthers = false;
        float globalDensityFactor = 1;
        float globalDensityFactorMp = 1;               // in multiplayer
        int freeLanes2SpawnPercent = 10;               // cars that leave no lane free, on roads with 2, 3 and more lanes
        int freeLanes3SpawnPercent = 0;
        int freeLanes4SpawnPercent = 0;
        float minDistToNextCar = 2.4f;                 // metres
        float maxDistToNextCar = 4;
        float oneLaneTrafficSpread = 0.5f;
        int dependenceOnRivalCarsMinCount = 2;         // each rival above this takes density off
        float dependenceOnRivalsDecreaseDensityForOne = 0.05f;
    };

    struct BoxColliderScalingParams                    // metres between which traffic cars shrink for collisions
    {
        float maxSizeThresholdDistanceBehind = 20;
        float minSizeThresholdDistanceBehind = 100;
        float maxSizeThresholdDistanceAhead = 20;
        float minSizeThresholdDistanceAhead = 100;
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

    struct SteerNoiseParams                            // of a damaged car
    {
        float minVelocity = 0;
        float maxVelocity = 500;
        float durationMax = 2;                         // seconds
        float strengthMax = 5;
        float roughnessMax = 2;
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

    struct SalesParams
    {
        int carPartsPackOfferTime = 86400;             // seconds
        int carPartsPackDiscountPercent = 55;
        int carPartsPack3RatingMin = 25;
        int carPartsPack3RatingMax = 100;
        int carPartsPack4RatingMin = 101;
        int carPartsPack4RatingMax = 170;
        int carPartsPack5RatingMin = 171;
        int carPartsPack5RatingMax = 250;
    };

    struct MpCarDrawings
    {
        int carId = 0;
        int count = 0;
        int subLeagueIndex = 0;                        // who reaches it gets them
    };

    struct MultiplayerParams
    {
        std::vector<MpCarDrawings> carDrawings;
        int requestGetStateTimeoutSeconds = 120;
        int maxOpponentsCount = 4;
        int loadGhostAttemps = 3;
        int nicknameShortLength = 14;
        int numberOfPredefinedAvatars = 15;
        int connectAttempts = 5;
        int fbLoginAttempts = 2;
        int nicknameMinLength = 4;
        int nicknameMaxLength = 32;
        std::string nicknameDisableSymbols = ",/?|!@#$%^&*()='";
        int emptyGhostBytesLength = 10;
        bool nicknameShowInRace = true;
        int chronologyMaxTopPlayersCount = 3;
        int ratingsCurrentPlayersCountBefore = 50;
        int ratingsCurrentPlayersCountAfter = 50;
        int ratingsCurrentPlayerFocusOffset = -5;      // lines
        int ratingsTopCount = 100;
    };

    struct SubscriptionParams
    {
        bool showBannerOnFirstLaunch = true;
        int rewardMaxDays = 30;
        int rewardStepSeconds = 86400;
        int showCloseButtonAfterSeconds = 5;
        int freeTrialDays = 3;
        int advantageSoft = 35000;                     // coins a day
        int advantageHard = 10;                        // gold a day
        int advantageUpgradesTimeMultiplier = 10;
        int advantageMechanics = 5;
        int advantageTimedEventTicketsCount = 7;
        bool advantageFuel = true;
        bool advantageBoosters = true;
        bool advantageNoAds = true;
        bool advantageTimedEventTickets = true;
        bool advantageFreeRideTrackSettings = true;
        std::string storeIOS = "iTunes";
        std::string storeAndroid = "Google";
    };

    struct AppRatingParams                             // when the player is asked to rate the game
    {
        bool showNativePopup = true;
        int appEveryLaunch = 4;
        int unlockStageId = 500006;
        int anyWinsCount = 3;                          // in a row
        int daysLeft = 3;                              // since the first start
        int daysLeftUpdateTimeSeconds = 60;
        bool anyCarOwned = true;
        bool multiplayerLeagueUp = true;
        bool anyFreeRaceCompleted = true;
    };

    struct FmodParams                                  // factors on the volume of a bus
    {
        float volumeMultiplierFX = 1;
        float volumeMultiplierMusic = 1;
        float volumeMultiplierUI = 1;
        float volumeMultiplierEngine = 1;
    };

    struct MoneyParams
    {
        int currencyExchangeRate = 450;                // coins for a piece of gold
    };

    struct DoubleRewardTimerParams
    {
        float showTimeInSeconds = 20;
        float timerBlinkPercentage = 0.2f;             // of that time, at its end
    };

    GeneralParams general;
    InputParams input;
    RemoteControlParams remoteControl;
    AntiCheatParams antiCheat;
    RatingParams rating;
    AdsParams ads;
    StageFarmingRewardRatioParams stageFarmingRewardRatio;
    SpecialOffersParams specOffers;
    CompensatorParams compensator;
    PushNotesParams pushNotes;
    ScoreParams finishScores;
    TimeParams timeParams;
    CarParams car;
    TrickParams tricks;
    FuelParams fuelParams;
    DebugParams debugParams;
    TutorsParams tutorialParams;
    NitroParams nitroParams;
    NitroZoomParams nitroZoomParams;
    CopsParams copsParams;
    RivalsParams rivalsParams;
    ResetParams resetParams;
    Coins coins;
    StartPositionsParams startPositionsParams;
    TrafficSpawnParams trafficSpawnParams;
    BoxColliderScalingParams boxScalingParams;
    RubberBandingParams rubberBandingParams;
    SpecialRacesParams specialRacesParams;
    PoliceModeParams policeModeParams;
    SteerNoiseParams steerNoiseParams;
    FreeRaceParams freeRaceParams;
    FreeRideParams freeRideParams;
    SalesParams salesParams;
    MultiplayerParams multiplayer;
    SubscriptionParams subscription;
    AppRatingParams appRating;
    FmodParams fmod;
    MoneyParams money;
    DoubleRewardTimerParams rewardTimerParams;

    static GlobalParams current;                       // for who loads the tuning, and for tests
};
