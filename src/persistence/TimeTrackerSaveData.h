#pragma once
#include "core/SaveData.h"
#include <cstdint>
#include <functional>

struct TimeTrackerInfoNode                             // whole seconds
{
    int64_t duration = 0;
    int64_t startTime = 0;                             // on the clock of the game's uptime
    int64_t startTimeGlobal = -1;                      // below 1: not known yet

    int64_t GetStartTime(bool isGlobal) const { return isGlobal ? startTimeGlobal : startTime; }
};

// The timers of core/TimeTracker.h.
struct TimeTrackerSaveData : SaveDataBase
{
    int64_t SaveTime = 0;                              // uptime at the tracker's last save
    int64_t saveDate = 0;                              // the same by the game's date, seconds; 0: not known
    OrderedMap<std::string, TimeTrackerInfoNode> estimatedTimes;

    void OnMigrate() override;

    // Spare: spare/Records.cpp
    void AddTimerNode(const std::string& name, const TimeTrackerInfoNode& node);   // throws when there is one of that name
    void FilterByName(const std::function<bool(const std::string& name)>& stays);

private:
    bool Keep(const std::function<bool(const std::string& name)>& stays);          // true when one went
};
