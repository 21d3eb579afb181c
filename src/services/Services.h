#pragma once
// What the rest of the game may ask of adverts, analytics and the like. Statistics are in Statistics.h.
#include <functional>
#include <string_view>

class ContextOwner;
enum class StageResultType : int { Win, Lose, Left };

enum class CustomShowAdResult : int { Shown, Failed, Skipped };

struct AdsManager
{
    static bool IsRewardedVideoReady() { return false; }
    static void ShowRewardedVideoAd(const std::function<void(CustomShowAdResult)>& onResult, bool lockUI) { onResult(CustomShowAdResult::Failed); }
    static void ProcessRaceWin() {}
};

struct QualityInfo;

struct RezoAnalyticsEventHandler
{
    static void SendQualitySettings(const QualityInfo& info) {}
    static void SendCompensatorWin(std::string_view eventName, std::string_view factor) {}
    static void SendItem(std::string_view eventName, std::string_view itemId, int count) {}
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
