#pragma once
// The player tells us what went wrong.
#include <functional>

class ContextOwner;

struct BugReportingManager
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
