/*
 * Passes log messages of level Error, and the player's id, to the platform's crash reports.
 */
#include "services/CrashReporting.h"
#include "core/DependencyInjector.h"
#include "engine/Log.h"
#include "services/PlatformServices.h"

void CrashReporting::Awake()
{
    // Asking for the pointer here makes the services before the first error arrives, not in the
    // middle of logging it.
    m_logged = Logged().Subscribe([this, reports = PlatformServices::Get().crashReports.get()](LogLevel level, std::string_view message)
    {
        if (level == LogLevel::Error)
            reports->Report(std::string(message));
    });
}

void CrashReporting::SetUserData(const std::string& userId)
{
    if (DependencyInjector::Resolve<CrashReporting>())
        PlatformServices::Get().crashReports->SetUser(userId);
}
