#pragma once
// Where all analytics events go. A parameter is a key with its value, or one of the facts in RezoAnalyticsIDs.h:
//
//     RezoAnalytics::LogEvent("Unlock_Car", {{"ID", carId}, coinsBefore, chapter});
#include "engine/Object.h"
#include <concepts>
#include <string>
#include <vector>

struct AnalyticsFact                                   // about the player; only looked up when an event is really sent
{
    const char* key;
    std::string (*read)();
    bool needsStage = false;                           // it is left out until a race has been chosen
};

struct AnalyticsParameter
{
    AnalyticsParameter(const AnalyticsFact& known) : key(known.key), fact(&known) {}
    AnalyticsParameter(std::string name, std::string text) : key(std::move(name)), value(std::move(text)) {}
    AnalyticsParameter(std::string name, int number) : key(std::move(name)), value(std::to_string(number)) {}
    AnalyticsParameter(std::string name, std::same_as<bool> auto isSo) : key(std::move(name)), value(isSo ? "True" : "False") {}

    std::string key, value;
    const AnalyticsFact* fact = nullptr;
};

using AnalyticsParameters = std::vector<AnalyticsParameter>;

AnalyticsParameters operator+(AnalyticsParameters parameters, const AnalyticsParameter& last);

class RezoAnalytics : public Component
{
public:
    static constexpr size_t MAX_PARAMETERS_COUNT = 10; // the first ones stay

    static bool IsRunning();                           // else events are dropped
    static void LogEvent(const std::string& action, const AnalyticsParameters& parameters);
    static void LogEvent(const std::string& action);   // whatever the switches of the tuning say
    static void SetUserData(const std::string& userId);                // empty: the player does not want to be known
    static std::string GetAPIKey();

private:
    void Awake() override;
};
