#pragma once
// Named countdown timers that run on while the game is closed: fuel, deliveries, offers.
//
//     Service<TimeTracker>().SetupTimer(TimerNames::FUEL, 10 * TimeTracker::TIME_MINUTE);
//     if (Service<TimeTracker>().GetTimeLeft(TimerNames::FUEL) == 0)
//         Refuel();
//
// All times are whole seconds. Each timer remembers its start on two clocks: the game's uptime, which goes on from run to run
// (GameClock.h), and the global clock, which follows the game server. It runs on the global clock as long as the last try to
// ask for the time succeeded. docs/saving.md tells what the date of the computer can do to it.
// A timer that has run out stays until it is removed.
//
// Where tables say how long a wait is, name that as `longest` when you ask what is left: it may have been longer when the timer was
// started, by an older version.
#include "engine/DateTime.h"
#include "engine/Object.h"
#include "persistence/TimeTrackerSaveData.h"

struct TimeSyncCompleteEvent;

struct TimerNames
{
    static constexpr const char* FUEL = "FuelTimer";
    static constexpr const char* SUBSCRIPTION_REWARD = "SubscriptionRewardTimer";
    static constexpr const char* SPECIAL_RACES = "timed_special_races_timer";
    static constexpr const char* NO_ADS = "NoAdsTimer";
    static constexpr const char* VIP = "VIPTimer";
    static constexpr const char* APP_RATING = "AppRatingDaysLeftTimer";
    static constexpr const char* MP_GET_STATE = "mp_get_state";
    static constexpr const char* TE_GET_STATE = "te_get_state";
    static constexpr const char* TE_TIMER_WAITING = "te_event_state_waiting";
    static constexpr const char* TE_TIMER_ACTIVE = "te_event_state_active";
    static constexpr const char* TE_TIMER_TICKETS = "te_tickets";
};

class TimeTracker : public Component
{
public:
    static constexpr int64_t TIME_MINUTE = 60;
    static constexpr int64_t TIME_HOUR = 60 * TIME_MINUTE;
    static constexpr int64_t TIME_DAY = 24 * TIME_HOUR;

    // A timer that does not exist has 0 of everything.
    bool HasTimer(const std::string& name) const { return DoesTimerExist(*m_saves, name); }
    int64_t GetTimeLeft(const std::string& name, int64_t longest = INT64_MAX) const;   // never below 0
    int64_t GetElapsedTime(const std::string& name) const;             // goes on after the end; below 0 before the start
    int64_t GetTimeSetupDuration(const std::string& name) const;

    void SetupTimer(const std::string& name, int64_t duration) { SetupTimer(*m_saves, name, duration); }   // starts it (anew)
    void ShiftTimerStart(const std::string& name, int64_t shiftDelta);                 // later, by so many seconds
    void SpeedupTimer(const std::string& name, float multiplier);                      // of its whole duration
    void RemoveTimer(const std::string& name);

    // On the timers of a profile that is not in use.
    static bool DoesTimerExist(const TimeTrackerSaveData& record, const std::string& name);
    static int64_t GetTimeLeft(const TimeTrackerSaveData& record, const std::string& name, int64_t longest = INT64_MAX);
    static void SetupTimer(TimeTrackerSaveData& record, const std::string& name, int64_t duration);

    // On those of a copy from a server, perhaps of another computer, whose uptime means nothing here. What had passed at its last save
    // has passed; what came then is known where the server saw the timer begin.
    static int64_t GetElapsedTime(const TimeTrackerSaveData& copy, const TimeTrackerInfoNode& timer);
    static void TakeOver(TimeTrackerSaveData& copy);                   // onto the clocks of this game

    // The clocks, read now
    static int64_t GetUptimeInSec();
    static int64_t GetGlobalTimeInSec();                               // since 0001-01-01 00:00 UTC
    static DateTime GetGlobalTime() { return {GetGlobalTimeInSec() * DateTime::TicksPerSecond}; }
    static int64_t GetTimeInSec() { return isGlobal ? GetGlobalTimeInSec() : GetUptimeInSec(); }
    static inline bool isGlobal = false;

    // Spare: spare/TimeTracker.cpp
    static constexpr int64_t TIME_WEEK = 7 * TIME_DAY;
    static constexpr int64_t TIME_MONTH = 31 * TIME_DAY;
    int64_t GetTimePassed(const std::string& name) const;              // like GetElapsedTime, but never below 0
    const OrderedMap<std::string, TimeTrackerInfoNode>& GetAllTimers() const { return m_saves->estimatedTimes; }
    void RestoreTimer(const std::string& name, int64_t startTime, int64_t duration);   // the start in uptime
    void FilterByName(const std::function<bool(const std::string& name)>& stays) { m_saves->FilterByName(stays); }
    void ForceReload() { Load(); }

private:
    void Awake() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override { Save(); }
    void Load();
    void Save();
    void OnTimeSync(const TimeSyncCompleteEvent& result);

    TimeTrackerSaveData* m_saves = nullptr;
    Subscription m_timeSynced;
};
