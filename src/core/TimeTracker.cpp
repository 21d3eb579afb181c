#include "core/TimeTracker.h"
#include "core/CoreEvents.h"
#include "core/GameClock.h"
#include "core/Service.h"
#include "engine/Time.h"
#include "engine/stores/Preferences.h"
#include "persistence/Persistence.h"

namespace
{
struct OnlineTime
{
    int64_t seconds;                                   // on the global clock
    int64_t at;                                        // since the program started
};
std::optional<OnlineTime> lastOnlineTime;              // stays good when a later try fails
}

// Clocks

int64_t TimeTracker::GetUptimeInSec()
{
    return Time::UptimeMs() / 1000;
}

int64_t TimeTracker::GetGlobalTimeInSec()
{
    if (lastOnlineTime)
        return lastOnlineTime->seconds + int64_t(Time::RealTime()) - lastOnlineTime->at;
    return Time::UtcTicks() / DateTime::TicksPerSecond;
}

// Timers

bool TimeTracker::DoesTimerExist(const TimeTrackerSaveData& record, const std::string& name)
{
    return record.estimatedTimes.contains(name);
}

int64_t TimeTracker::GetTimeLeft(const std::string& name, int64_t longest) const
{
    return GetTimeLeft(*m_saves, name, longest);
}

int64_t TimeTracker::GetTimeLeft(const TimeTrackerSaveData& record, const std::string& name, int64_t longest)
{
    const TimeTrackerInfoNode* timer = record.estimatedTimes.Find(name);
    if (!timer)
        return 0;
    const int64_t passed = std::max<int64_t>(0, GetTimeInSec() - timer->GetStartTime(isGlobal));
    return std::max<int64_t>(0, std::min(timer->duration, longest) - passed);
}

void TimeTracker::SetupTimer(TimeTrackerSaveData& record, const std::string& name, int64_t duration)
{
    // The server may have another date than this device, so without its time there is no global start yet.
    const int64_t startTimeGlobal = lastOnlineTime ? GetGlobalTimeInSec() : -1;
    record.estimatedTimes[name] = {.duration = duration, .startTime = GetUptimeInSec(), .startTimeGlobal = startTimeGlobal};
    record.Save();
}

int64_t TimeTracker::GetElapsedTime(const std::string& name) const
{
    const TimeTrackerInfoNode* timer = m_saves->estimatedTimes.Find(name);
    return timer ? GetTimeInSec() - timer->GetStartTime(isGlobal) : 0;
}

int64_t TimeTracker::GetTimeSetupDuration(const std::string& name) const
{
    const TimeTrackerInfoNode* timer = m_saves->estimatedTimes.Find(name);
    return timer ? timer->duration : 0;
}

void TimeTracker::ShiftTimerStart(const std::string& name, int64_t shiftDelta)
{
    TimeTrackerInfoNode* timer = m_saves->estimatedTimes.Find(name);
    if (!timer)
        return;
    timer->startTime += shiftDelta;
    if (timer->startTimeGlobal >= 1)                   // else it is not known yet
        timer->startTimeGlobal += shiftDelta;
    Save();
}

void TimeTracker::SpeedupTimer(const std::string& name, float multiplier)
{
    TimeTrackerInfoNode* timer = m_saves->estimatedTimes.Find(name);
    if (!timer)
        return;
    timer->duration = int64_t(float(timer->duration) * multiplier);
    Save();
}

void TimeTracker::RemoveTimer(const std::string& name)
{
    if (m_saves->estimatedTimes.erase(name))
        Save();
}

// The record

void TimeTracker::Awake()
{
    isGlobal = false;                                  // of a run before this one
    lastOnlineTime.reset();
    m_timeSynced = GlobalEventSystem<TimeSyncCompleteEvent>::Subscribe(Bind<&TimeTracker::OnTimeSync>(this));
    m_saves = &Record<TimeTrackerSaveData>();
    Load();
}

void TimeTracker::OnApplicationPause(bool paused)
{
    if (paused)
        Save();
}

void TimeTracker::Save()
{
    m_saves->SaveTime = GetUptimeInSec();
    m_saves->saveDate = Time::UtcTicks() / DateTime::TicksPerSecond;
    m_saves->Save();
}

void TimeTracker::Load()
{
    const int64_t now = GetUptimeInSec();
    // After a power cut the clock may go on from before the last save (GameClock.h): each timer goes on from where it was then.
    const int64_t behind = std::max<int64_t>(m_saves->SaveTime - now, 0);
    for (auto& [name, timer] : m_saves->estimatedTimes)
        timer.startTime = std::min(now, timer.startTime - behind);
    Save();
}

int64_t TimeTracker::GetElapsedTime(const TimeTrackerSaveData& copy, const TimeTrackerInfoNode& timer)
{
    const int64_t untilSaved = std::max<int64_t>(0, copy.SaveTime - timer.startTime);
    if (!lastOnlineTime || timer.startTimeGlobal < 1)
        return untilSaved;
    // The server's date may have been changed since, so the computers' own set the limit, and where they make no sense, a day.
    const int64_t sinceSaved = Time::UtcTicks() / DateTime::TicksPerSecond - copy.saveDate;
    return std::clamp(GetGlobalTimeInSec() - timer.startTimeGlobal, untilSaved, untilSaved + (sinceSaved > 0 ? sinceSaved : TIME_DAY));
}

void TimeTracker::TakeOver(TimeTrackerSaveData& copy)
{
    const int64_t uptime = GetUptimeInSec();
    for (auto& [name, timer] : copy.estimatedTimes)
    {
        const int64_t elapsed = GetElapsedTime(copy, timer);
        timer.startTime = uptime - elapsed;
        if (lastOnlineTime)
            timer.startTimeGlobal = GetGlobalTimeInSec() - elapsed;
    }
    copy.SaveTime = uptime;
    copy.saveDate = Time::UtcTicks() / DateTime::TicksPerSecond;
}

void TimeTracker::OnTimeSync(const TimeSyncCompleteEvent& result)
{
    isGlobal = result.success;
    if (!result.success)
        return;
    lastOnlineTime = {result.onlineSecondsUtc, int64_t(Time::RealTime())};

    constexpr const char* serverKey = "TimersGoByServer";
    const std::string serverBefore = SettingsStore().GetText(serverKey);
    const bool isOtherServer = !serverBefore.empty() && !result.server.empty() && serverBefore != result.server;
    if (!result.server.empty())
        SettingsStore().SetText(serverKey, result.server);

    // The server's date may be put right at any moment. So it only tells of the time that the uptime has missed. Where it did not
    // see the timer begin, the computer's date tells.
    GameClock* clock = DependencyInjector::Resolve<GameClock>();
    const std::vector<MissedTime> missedTimes = clock ? clock->TakeMissedTimes() : std::vector<MissedTime>();
    constexpr int64_t rounding = 2;                    // seconds
    const int64_t now = GetGlobalTimeInSec(), uptime = GetUptimeInSec();
    bool someChanged = false;
    for (auto& [name, timer] : m_saves->estimatedTimes)
    {
        const int64_t startByUptime = now - std::max<int64_t>(0, uptime - timer.startTime);
        const bool isStartKnown = !isOtherServer && timer.startTimeGlobal >= 1;
        int64_t mostMissed = 0, missedByDate = 0;
        for (const MissedTime& time : missedTimes)
        {
            mostMissed += time.most;
            missedByDate += timer.startTime < time.uptime ? time.byDate : 0;
        }
        const int64_t missed =
            isStartKnown ? std::clamp<int64_t>(startByUptime - timer.startTimeGlobal, 0, mostMissed) : missedByDate;
        if (missed <= rounding && std::abs(startByUptime - timer.startTimeGlobal) <= rounding)
            continue;
        timer.startTime -= missed;
        timer.startTimeGlobal = startByUptime - missed;
        someChanged = true;
    }
    if (someChanged)
        Save();
}
