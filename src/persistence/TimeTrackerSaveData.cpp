/*
 * Describes the timer records for storing and brings older ones up to version 5. The steps of the
 * migration add up: a record of version 1 goes through all of them, one of version 3 only through
 * the new durations, and one of version 4 just gets the new number and is saved.
 */
#include "persistence/TimeTrackerSaveData.h"
#include "core/TimeTracker.h"
#include "engine/DateTime.h"
#include "engine/Time.h"

DESCRIBE(TimeTrackerInfoNode, STORED_AS("SaveData.TimeTrackerInfoNode"), FIELD(duration), FIELD(startTime),
         FIELD(startTimeGlobal));
DESCRIBE(TimeTrackerSaveData, STORED_AS("SaveData.TimeTrackerSaveData"), BASE(SaveDataBase), FIELD(SaveTime),
         FIELD(saveDate), FIELD(estimatedTimes));

bool TimeTrackerSaveData::Keep(const std::function<bool(const std::string& name)>& stays)
{
    OrderedMap<std::string, TimeTrackerInfoNode> kept;
    for (const auto& [name, node] : estimatedTimes)
        if (stays(name))
            kept[name] = node;
    const bool someWent = kept.size() < estimatedTimes.size();
    estimatedTimes = std::move(kept);
    return someWent;
}

void TimeTrackerSaveData::OnMigrate()
{
    if (version >= 5)
        return;
    if (version <= 1)                                  // starts were kept in UTC
    {
        const int64_t now = Time::UtcTicks() / DateTime::TicksPerSecond;
        // The timer's age is carried over to the uptime clock: begun 100 seconds ago, at an uptime
        // of 5000, it gets the start 4900. A start that lies in the future counts as now.
        for (auto& [name, node] : estimatedTimes)
            node.startTime = TimeTracker::GetUptimeInSec() - std::max<int64_t>(0, now - node.startTime);
    }
    if (version <= 2)
        Keep([](const std::string& name) { return name.find("Banner_StoreItem_") == name.npos; });
    if (version <= 3)
    {
        if (TimeTrackerInfoNode* fuel = estimatedTimes.Find(TimerNames::FUEL))
            fuel->duration = 10 * TimeTracker::TIME_MINUTE;
        if (TimeTrackerInfoNode* reward = estimatedTimes.Find(TimerNames::SUBSCRIPTION_REWARD))
            reward->duration = 30 * TimeTracker::TIME_DAY;
    }
    version = 5;
    Save();
}
