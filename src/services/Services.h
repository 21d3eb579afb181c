#pragma once
// What the rest of the game may ask of consent, ratings and bug reports. See also Analytics.h, Statistics.h and AdsManager.h.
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

struct AppRatingScreens
{
    static void Queue();                               // the question for stars, unless it waits already or is answered
};

struct BugReportingManager                             // the player tells us what went wrong; the work is done by BugReports.h
{
    enum class Source : int { Common, Purchase, Sync, Multiplayer };

    static bool IsEnabled();
};

struct UIBugReportContext                              // its screen is UIBugReportScreenContext
{
    // Whether the screen comes. `onEnd` hears whether a report was sent.
    static bool Show(ContextOwner* screens, bool needScreenshot, std::function<void(bool)> onEnd, BugReportingManager::Source source);
};
