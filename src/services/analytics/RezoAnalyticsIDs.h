#pragma once
// The parameters that many events share. Whoever reads the analytics goes by these keys, so they stay letter for letter.
#include "services/analytics/RezoAnalytics.h"
#include "services/analytics/StatisticsTiers.h"

namespace RezoAnalyticsIDs
{
using Fact = AnalyticsFact;

inline constexpr Fact userLevel{"User_Level", StatisticsTiers::currentPlayerLevelAsTier};
inline constexpr Fact daysSinceFirstLaunch{"Days_Since_First_Launch", StatisticsTiers::daysSinceFirstLaunchAsTier};
inline constexpr Fact coinsBefore{"Coins_Before", StatisticsTiers::softAsTier};
inline constexpr Fact goldsBefore{"Golds_Before", StatisticsTiers::hardAsTier};
inline constexpr Fact purchasesSuccessful{"Purchases_Successful", StatisticsTiers::numberOfPurchasesSuccessfulAsTier};
inline constexpr Fact carName{"Car_Name", Statistics::currentCarName};
inline constexpr Fact carsUnlocked{"Cars_Unlocked", StatisticsTiers::numberOfUnlockedCarsAsTier};
inline constexpr Fact racesPlayed{"Total_Races_Played", StatisticsTiers::totalRacesPlayedAsTier};
inline constexpr Fact racesFinished{"Total_Races_Finished", StatisticsTiers::totalRacesFinishedAsTier};
inline constexpr Fact racesWon{"Total_Races_Won", StatisticsTiers::totalRacesWonAsTier};
inline constexpr Fact stagesCompleted{"Total_Stages_Completed", StatisticsTiers::totalCompletedStagesAsTier};

// Of the race that is about to start, or was the last
inline constexpr Fact chapter{"Chapter", [] { return std::to_string(Statistics::currentRaceChainId()); }, true};
inline constexpr Fact stageName{"Stage_Name", Statistics::currentStageName, true};
inline constexpr Fact stageType{"Stage_Type", Statistics::currentStageTypeAsString, true};
inline constexpr Fact stageMode{"Stage_Mode", [] { return Statistics::currentStageMode(); }, true};
inline constexpr Fact raceType{"Race Type", Statistics::currentRaceTypeAsString, true};

// Spare
inline int GetDimensionNumber(std::string_view key)    // by which reports can be split; 0: it is none
{
    return key == stageType.key ? 1 : key == stageName.key ? 2 : key == stageMode.key ? 3 : 0;
}
}
