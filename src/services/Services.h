#pragma once
// What the rest of the game may ask of statistics, adverts and the like.
#include <functional>
#include <string_view>

class ContextOwner;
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

struct BugReportingManager                             // the player tells us what went wrong
{
    enum class Source : int { Common, Purchase, Sync, Multiplayer };

    static bool IsEnabled() { return false; }
};

struct UIBugReportContext
{
    // Whether the screen comes. `onEnd` hears whether a report was sent.
    static bool Show(ContextOwner* screens, bool needScreenshot, std::function<void(bool)> onEnd, BugReportingManager::Source source)
    {
        if (onEnd)
            onEnd(false);
        return false;
    }
};
