/*
 * Passes events on to the platform's analytics for as long as a RezoAnalytics can be resolved.
 * Awake starts that service with key and version. Parameters stay unread until LogEvent turns them
 * into pairs of text, so a dropped event never looks up a fact.
 */
#include "services/analytics/RezoAnalytics.h"
#include "core/DependencyInjector.h"
#include "data/GameVersion.h"
#include "data/tuning/GlobalParams.h"
#include "race/Race.h"
#include "services/Constants.h"
#include "services/PlatformServices.h"

AnalyticsParameters operator+(AnalyticsParameters parameters, const AnalyticsParameter& last)
{
    parameters.push_back(last);
    return parameters;
}

void RezoAnalytics::Awake()
{
    PlatformServices::Get().analytics->Start(GetAPIKey(), GameVersion::versionAsString());
}

bool RezoAnalytics::IsRunning()
{
    return DependencyInjector::Resolve<RezoAnalytics>() != nullptr;
}

void RezoAnalytics::LogEvent(const std::string& action, const AnalyticsParameters& parameters)
{
    const auto& switches = GlobalParams::instance().general;
    if (!IsRunning() || !(switches.useAnalyticsEngine || switches.useAnalyticsFlurry))     // one stand-in serves both
        return;
    std::vector<std::pair<std::string, std::string>> texts;
    // A fact that needs a stage is skipped while there is none and takes up no place. Only what is
    // really added counts towards the limit, and what comes after the tenth is left out silently.
    for (const auto& [key, value, fact] : parameters)
        if (texts.size() < MAX_PARAMETERS_COUNT && (!fact || !fact->needsStage || RaceContextData::lastStage))
            texts.emplace_back(key, fact ? fact->read() : value);
    PlatformServices::Get().analytics->LogEvent(action, texts);
}

void RezoAnalytics::LogEvent(const std::string& action)
{
    if (IsRunning())
        PlatformServices::Get().analytics->LogEvent(action, {});
}

void RezoAnalytics::SetUserData(const std::string& userId)
{
    if (IsRunning())
        PlatformServices::Get().analytics->SetUser(userId);
}

std::string RezoAnalytics::GetAPIKey()
{
    return PublisherSettings::Read().analyticsKey;
}
