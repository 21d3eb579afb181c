#pragma once
// What the rest of the game may ask of consent, analytics and the like. See also Statistics.h and AdsManager.h.
#include <functional>
#include <string_view>

class BaseContext;
class ContextOwner;
enum class StageResultType : int { Win, Lose, Left };

struct UserPolicy                                      // the questions about age and personal data
{
    static void OpenForm();                            // for the settings: forgets both answers, and asks again
    static BaseContext& ShowDialog(ContextOwner& screens);             // for the queue of notifications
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
