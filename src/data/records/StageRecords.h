#pragma once
// Stages are the races a player can start; a race chain is a chapter of them. What follows from them: StageRules.h.
#include "data/records/CarRecords.h"
#include "data/records/RewardRecords.h"
#include "data/records/RivalRecords.h"
#include "engine/Math.h"
#include "engine/OrderedMap.h"

enum class StageType : int
{
    Race, Knockout, SoloRace, Duel, CleanRide, Drift, Points, Police, Elimination,
    Free = 100, Multiplayer = 200, TimedEvent = 300, FreeRide = 400, None = 1000,
};

enum class RaceType : int
{
    Race, XRace, MonoRace, RandomRace, FreeRace = 99, TimedEvent = 101, FreeRide = 102, Multiplayer = 200,
};

enum class StageTypeInfo : int { Caption, Description };      // which text of a stage type a label shows

enum class RatingComparasionViewType : int                    // how the car is compared with the stage
{
    None, StaticVeryEasy, StaticEasy, StaticNormal, StaticHard, StaticVeryHard, Full = 100, OnlyBadge = 200, OnlyRating = 300,
};

enum class CarClassAcceptance : int { AnyClass, SpecifiedClasses, SpecificCar, HardcodedCar };
enum class SpecialRaceSubType : int { None, RandomEasy = 100, RandomNormal = 101, RandomHard = 102, Mono = 200, X = 300 };
enum class CountryPointType : int { None, Texas = 100, Texas2 = 101, Paris = 200, Australia = 300, Russia = 400, NewYork = 500, Canada = 600 };
enum class CopBehaviourType : int { Passive, Normal, Agressive };

// What a stage is built from

struct SoloRaceTimeSetup
{
    int goldTime = 0;                      // seconds
    int deltaTime = 0;                     // seconds added for the time limit
    int m_extraTime = 0;                   // seconds granted in this race; not stored

    int GetTime() const { return std::max(0, goldTime + deltaTime + m_extraTime); }   // the time limit
    void SetExtraTime(int seconds) { m_extraTime = seconds; }

    // Spare
    int GetExtraTime() const { return m_extraTime; }
    int goldTimeWithExtraTime() const { return goldTime + m_extraTime; }
};

struct DriftRaceScoresSetup
{
    int goldScore = 0, silverScore = 0, bronzeScore = 0;

    int GetScoreByRank(int rank) const { return rank == 1 ? goldScore : rank == 2 ? silverScore : bronzeScore; }
    int GetMaxScore() const;               // what a success takes
};

struct RacePointLocation
{
    float distance = 300;                  // metres from the start
    float horzDistance = 0.5f;             // -1 to 1: from the left edge of the road to the right one
};

struct TrafficGenParams                    // of one side of the road
{
    float trafficDensity = 0;
    bool smallCars = true, fastCars = true, lightTrucks = true, heavyTrucks = true;
    int freeLaneIgnorePercent = -1;
};

struct TrafficGenSector
{
    float sectorLength = 1000;             // metres
    TrafficGenParams forwardSide, oppositeSide;
};

struct TrafficPoliceSpawnPoint
{
    float distance = 1000;                 // metres
    int policeCars = 1;
    float offset = 0;
    CopBehaviourType behaviourType = CopBehaviourType::Agressive;
};

struct PoliceModeRivalData                 // one pursuer
{
    int startingDistance = 10;             // metres ahead of the player
    int health = 100;

    static const PoliceModeRivalData Default;
};

struct PoliceModeData
{
    std::vector<PoliceModeRivalData> rivalData;
};

struct AdvancedTrackSegmentsParams
{
    float turn1Radius = 1000, turn2Radius = 500, turn3Radius = 250;             // metres
    float raise1AngleDeg = 3, raise2AngleDeg = -3, raise3AngleDeg = 5;
    float banking1AngleDeg = 10, banking2AngleDeg = 15;

    AdvancedTrackSegmentsParams Clone(bool reversed) const;
    void Reverse();                        // what went up goes down
};

struct CheckPointInfo                      // of a free race
{
    float distanceRatio = 0;               // 0 to 1 of the way to the finish
    float timeLimit = -1;                  // seconds, -1 for none
    DropReward reward;
    int number = 0;
};

struct SpecialRacesSubTypeCount
{
    SpecialRaceSubType subType = SpecialRaceSubType::None;
    int count = 0;
};

// Records

// Stages and their rewards are known by their place: stage 3 of chain 5000 is 500003.
inline int OrderAndRaceChainIdToStageId(int order, int raceChainId) { return order + raceChainId * 100; }

// A race drives a copy of its own, since it fills in times, cars and how rivals behave.
struct StageMetaVask
{
    std::string name;
    int order = 0;                         // in its chain, from 1
    int raceChainId = 0;
    int requiredRating = -1;               // of the car; below 0 it follows from the chain
    int bossId = -1;
    StageType stageType = StageType::Race;
    std::vector<std::string> lightPresets; // track scenes, of which one is picked
    CarClassAcceptance carClassAcceptance = CarClassAcceptance::AnyClass;
    std::vector<CarBodyType> acceptedCarBodyTypes;            // not read
    std::vector<CarBodyType> acceptedRivalCarBodyTypes;       // empty: all
    int hardcodedCarId = 0;
    int finishDistance = 0;                // metres; 0 for an endless road
    bool spawnTraffic = true;
    int trafficBlockLen = 0, trafficCarCount = 0, trafficOppoCarCount = 0;       // not read, as the next
    std::string trafficDataName;
    std::vector<TrafficGenSector> trafficSectors;             // the last one goes on
    std::vector<RacePointLocation> racePoints;
    std::vector<TrafficPoliceSpawnPoint> policeSpawnPoints;
    std::vector<RivalData> rivalsData;
    PoliceModeData policeMode;
    float turn1Radius = 0, turn2Radius = 0, turn3Radius = 0;  // metres
    float verticalRadius = 0, verticalRadius2 = 0;            // metres
    AdvancedTrackSegmentsParams segmentsParams;
    float aiCopyRatio = 1;
    int aiForceCarId = -1;                 // the only car that rivals drive
    bool smallCars = true, fastCars = true, lightTrucks = true, heavyTrucks = true, policeCars = true;   // trafficSectors decide
    int startMonologueId = 0;              // not read
    int endMonologueId = 0;
    std::string levelResourcePath;
    int levelSeed = 0;                     // below 1: that of the track data
    float startingNitro = 0;
    SoloRaceTimeSetup raceTimeSetup;
    DriftRaceScoresSetup driftScoreSetup;
    SpecialRaceSubType raceSubType = SpecialRaceSubType::None;

    int id() const { return OrderAndRaceChainIdToStageId(order, raceChainId); }
    int GetPlayerCarID() const { return carClassAcceptance == CarClassAcceptance::HardcodedCar ? hardcodedCarId : -1; }

    // Spare
    bool CompareMetaTag(SpecialRaceSubType value) const { return raceSubType == value; }
    const std::vector<RivalData>& GetRivalsData() const { return rivalsData; }
    bool isInitiallyUnlocked() const;      // campaign/spare/Stages.cpp
};

struct RaceChainUnlockData
{
    enum class LockType : int { Unlocked, LockedByPrevChapter, LockedByLinkedStage };

    int chainId = -1;                      // the chain after which this one opens
    int linkedStageId = 0;                 // the stage that opens it, if any

    bool IsEmtpy() const { return chainId == -1 && linkedStageId == 0; }
};

struct RaceChainMetaVask : DbItem
{
    std::string name;
    int requiredRating = 0;
    std::string mapFoneName;               // background of its map
    int bossId = 0;
    RaceChainUnlockData unlock;
    int campaignId = 0;
    CountryPointType mapCountryPoint = CountryPointType::None;
    CarClass maxCarClass = CarClass::None; // None allows every class
    std::vector<int> onlyCarIds;           // empty: every car
    std::vector<SpecialRacesSubTypeCount> specialRaces;

    bool IsCarAvailable(const PlayerCarMetaVask* car) const;
    bool IsLockedByPermittedCars(int carId) const;
    bool IsLockedByMaxClass(const PlayerCarMetaVask& car) const;
    bool IsLinearLinkedToChapter(int raceChainId) const { return unlock.chainId == raceChainId && unlock.linkedStageId == 0; }

    // Spare: data/spare/Records.cpp
    std::vector<const StageMetaVask*> stages() const;         // by their order
    bool IsLinkedToStage(int stageId) const { return unlock.linkedStageId == stageId; }
};

struct CountryPointStagesMetaVask : DbItem
{
    std::string name;
    CountryPointType countryType = CountryPointType::None;
    std::vector<std::string> stagesNames;
};

struct StageDropMetaVask                   // the reward of the stage with the same id
{
    std::string name;
    int order = 0;
    int raceChainId = 0;
    DropReward reward;

    int id() const { return OrderAndRaceChainIdToStageId(order, raceChainId); }
};

struct ChapterRewardMeta : DbItem
{
    std::string name;
    int chapterId = 0;                     // the race chain
    DropReward dropReward;

    int money() const { return dropReward.dropCoins.amount; }
    int gold() const { return dropReward.dropGold.amount; }
    int experience() const { return dropReward.dropExperience.amount; }
};

struct SoloStagesDifficultyModsMeta : DbItem   // steps for each point between the car's rating and the stage's
{
    std::string name;
    StageType stageType = StageType::Race;
    float bonusTimeModStep = 0;            // seconds; bonus steps are for a car that rates above the stage
    float penaltyTimeModStep = 0;
    float bonusTrafficModStep = 0;
    float penaltyTrafficModStep = 0;

    float ChooseTimeModStep(int ratingDelta) const { return ratingDelta > 0 ? bonusTimeModStep : penaltyTimeModStep; }
    float ChooseTrafficModStep(int ratingDelta) const { return ratingDelta > 0 ? bonusTrafficModStep : penaltyTrafficModStep; }
};

enum class UnifiedDifficulty : int { Easy, Normal, Hard };

struct StageDifficultyMeta : DbItem        // what a stage is called for a car, by the difference of their ratings
{
    std::string name;
    int ratingDeltaMin = 0, ratingDeltaMax = 0;
    std::string difficultyLocKey = "#difficulty_normal";
    Color color{1, 1, 1, 0};
    UnifiedDifficulty unifiedDifficulty = UnifiedDifficulty::Easy;

    std::string GetLocDifficulty() const;  // in the player's language
};

// What the player's profile keeps of each stage

struct StageStatistics                     // as older profiles have it
{
    int finishRank = 0;
    int numberOfTries = 0, numberOfSuccessfullTries = 0, numberOfFailedTries = 0, numberOfLeftTries = 0;
    int winsNoBoosters = 0, winsFirstAttempt = 0, usedVIPBoosters = 0;
};

enum class StageStatsType : int            // keys in stored profiles
{
    FinishRank, WinsFirstAttempt, WinsNoBoosters, VipBoosters,
    Tries = 10, TriesSuccess, TriesFailed, TriesLeft, TriesSkip, SecondRacesTries = 20,
};

struct StageStats
{
    OrderedMap<int, int> stats;            // by StageStatsType

    StageStats() = default;
    explicit StageStats(const StageStatistics& older);

    int Get(StageStatsType type) const;
    void Set(StageStatsType type, int value) { stats[int(type)] = std::max(value, 0); }
    void Increase(StageStatsType type, int add) { stats[int(type)] += add; }
    bool IsEmpty() const;
};

struct StageUnlockData
{
    int raceChainId = 0;
    int stageOrder = 0;

    static StageUnlockData Create(int raceChainId) { return {raceChainId, 1}; }
    static StageUnlockData Create(int stageOrder, int raceChainId) { return {raceChainId, stageOrder}; }
    static StageUnlockData Create(const StageMetaVask& stage) { return {stage.raceChainId, stage.order}; }
    int stageId() const { return OrderAndRaceChainIdToStageId(stageOrder, raceChainId); }

    // Spare: data/spare/Records.cpp
    std::string ToString() const;
};
