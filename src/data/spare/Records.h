#pragma once
// Kinds of game data that no table holds at present, and that nobody asks for.
#include "data/records/SideModeRecords.h"
#include "data/records/UpgradeRecords.h"

enum class RewardType : int { None, OneStar, TwoStars, ThreeStars };
enum class BlockableGameFeatureType : int { None, Multiplayer, ClubContent, Trion, WorkshopVisual, WorkshopTuning, TimedEvents };
enum class TotalUpgradeLevel : int { Level0, Level1, Level2, Level3, Level4, Level5 };

struct CountryPointStagesData                          // the stages that are shown at one point of the map
{
    CountryPointType country = CountryPointType::None;
    std::vector<std::string> stagesNames;
};

struct LocalNotificationMetaVask : DbItem {};

struct StageAndCarData
{
    StageType stageType = StageType::Race;
    CarClassAcceptance carClassAcceptance = CarClassAcceptance::AnyClass;
    int hardcodedCarId = 0;
    TotalUpgradeLevel carTotalUpgradeLevel = TotalUpgradeLevel::Level0;

    bool operator==(const StageAndCarData& other) const       // whatever the upgrades
    {
        return stageType == other.stageType && carClassAcceptance == other.carClassAcceptance && hardcodedCarId == other.hardcodedCarId;
    }
};

struct SpecialRaceStageInfo
{
    StageType type = StageType::Race;
    int id = 10000001;
};

struct SpecialRaceMaxNumberOfAvailableRaces
{
    int minLevel = 0, maxLevel = 0;
    int raceChainId = 0;
    int amount = 1;
    std::vector<SpecialRaceStageInfo> stagesInfo{{StageType::Race}, {StageType::CleanRide}, {StageType::Duel},
                                                 {StageType::Knockout}, {StageType::SoloRace}};
};

struct TimedEventRaceTricksMeta                        // coins for tricks, in shares of what the stage pays
{
    float overtakePercentage = 0.002f, driftPercentage = 0.009f, cleanRidePercentage = 0.2f, nitroPercentage = 0.0003f;
};

struct ItemChance
{
    std::string itemStringId;
    int count = 1;
    int wins = 1, attempts = 1;

    float chancePercent() const { return float(wins) * 100 / float(attempts); }
    std::string ToString() const;
};

struct PlayerCarAvailableUpgrade
{
    UpgradeName name{};
    int maxLevel = 0;
};

struct CarColorData
{
    int id = 0;
    bool unlocked = false;
    bool purchased = false;
};

struct MpStageStatistics
{
    int stageId = 0;
    float bestTime = -1;                   // seconds, -1 for none yet
};

// Of stages

const StageDifficultyMeta* GetNormalDifficulty();      // null for an empty table
bool IsLastStageInRaceChain(const StageMetaVask& stage);
inline int GetGoldTime(const StageMetaVask& stage) { return stage.raceTimeSetup.goldTime; }            // seconds
inline int StageIdToRaceChainId(int order, int stageId) { return (stageId - order) / 100; }
