#pragma once
// What the rest of the game may ask of statistics, adverts and the like.
#include <string_view>

struct Statistics
{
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
