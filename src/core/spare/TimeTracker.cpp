/*
 * Reads passed time and puts back a named timer, whose global start is rebuilt from the uptime
 * clock: at uptime 500, a startTime of 440 lands 60 seconds before the present global time.
 */
#include "core/TimeTracker.h"

int64_t TimeTracker::GetTimePassed(const std::string& name) const
{
    return std::max<int64_t>(0, GetElapsedTime(name));
}

void TimeTracker::RestoreTimer(const std::string& name, int64_t startTime, int64_t duration)
{
    TimeTrackerInfoNode& timer = m_saves->estimatedTimes[name];
    timer.duration = duration;
    timer.startTime = startTime;
    if (isGlobal)
        timer.startTimeGlobal = GetGlobalTimeInSec() - (GetUptimeInSec() - startTime);
    Save();
}
