#pragma once
// What the rest of the game may ask of statistics, adverts and the like.
#include <string_view>

enum class StageResultType : int { Win, Lose, Left };

struct Statistics
{
    static void CommitRaceResult(int stageId, StageResultType result) {}
    static int GetNumberOfStageSuccessfulTries(int stageId) { return 1; }      // nothing is counted yet: each win is the first
    static void IncreaseNumberOfRacesPlayed() {}
    static void SetCurrentStageMode(std::string_view trackScene) {}
};

struct AdsManager
{
    static void ProcessRaceWin() {}
};

struct QualityInfo;

struct RezoAnalyticsEventHandler
{
    static void SendQualitySettings(const QualityInfo& info) {}
};
