#pragma once
// Races beside the campaigns: special races, free races and free ride.
#include "data/records/StageRecords.h"

enum class CostType : int;

struct SpecialRaceMetaVask : DbItem
{
    std::string name;
    SpecialRaceSubType subType = SpecialRaceSubType::None;
    int ratingDeltaMin = 0, ratingDeltaMax = 0;               // drawn from min to below max
};

struct SpecialRaceDropMetaVask : DbItem
{
    std::string name;
    SpecialRaceSubType subType = SpecialRaceSubType::None;
    int chapterId = 0;                     // of the story: while it is the latest that is open. 0: in any
    DropReward reward;
    DropReward rewardSecond;               // once the stage has been won
};

struct FreeRaceMetaVask : DbItem
{
    std::string stringId;
    int order = 0;
    CostType costType{};                   // RealMoney
    int costValue = 0;
    std::string storeItemId;               // for real money
    std::vector<CheckPointInfo> checkPoints;

    const std::string& Label() const { return stringId; }
};

struct FreeRideMetaVask : DbItem
{
    std::string stringId;
    CostType costType{};                   // RealMoney
    int costValue = 0;
    int stageId = 0;
    std::string storeItemId;

    const std::string& Label() const { return stringId; }
};

struct FreeRideRivalsDifficultyMeta : DbItem   // of a duel on the open road
{
    UnifiedDifficulty Difficulty = UnifiedDifficulty::Easy;
    int chapterId = 0;                     // as in SpecialRaceDropMetaVask
    Color MarkerColor{0.2849741f, 0.5f, 0, 1};
    int BetMultiplier = 1;
    int BetAmount = 0;                     // coins
    int RatingDeltaMax = 0, RatingDeltaMin = 0;
    std::vector<RivalData> RivalsData;

    std::string Label() const { return ToString(Difficulty); }
};
