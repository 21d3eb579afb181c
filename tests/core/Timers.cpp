#include "core/CoreEvents.h"
#include "core/TimeTracker.h"
#include "foundation/RecordJson.h"
#include "support/Profile.h"
#include <doctest/doctest.h>

namespace
{
struct Timers : TestProfile
{
    TimeTracker* tracker = nullptr;

    Timers() { Start(1000); }
    ~Timers() { Sync(false); }

    void Start(int64_t uptime)                         // the program, so many seconds after the device
    {
        clocks.uptimeMs = uptime * 1000;
        Load();
        tracker = &NewObject("timers").Add<TimeTracker>();
    }
    void Leave()
    {
        static_cast<Component*>(tracker)->OnApplicationPause(true);
    }
    void Wait(int seconds)
    {
        clocks.realTime += seconds;
        clocks.uptimeMs += seconds * 1000;
        clocks.utcTicks += seconds * DateTime::TicksPerSecond;
    }
    void Sync(bool success, int64_t online = 63'700'000'000, const std::string& server = "")
    {
        GlobalEventSystem<TimeSyncCompleteEvent>::Raise({.success = success, .onlineSecondsUtc = online, .server = server});
    }
};
}

TEST_CASE_FIXTURE(Timers, "a timer runs on while the game is closed")
{
    const struct { std::string name; int64_t uptimeAtStart, timeLeft; } cases[] = {
        {"closed for a minute", 1360, 240},
        {"closed for an hour", 4900, 0},
        {"the device was off: only what ran counts", 50, 250},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        Start(1000);
        tracker->SetupTimer("a", 600);
        Wait(300);
        Leave();
        Start(c.uptimeAtStart);
        CHECK(tracker->GetTimeLeft("a") == c.timeLeft);
        tracker->RemoveTimer("a");
    }
}

TEST_CASE_FIXTURE(Timers, "a start in the future begins now, also when the program was killed before it could save")
{
    for (const int64_t uptime : {1200, 50})            // without and with a new boot
    {
        Start(1000);
        tracker->SetupTimer("a", 600);
        Get<TimeTrackerSaveData>().estimatedTimes["a"].startTime = 5000;
        Start(uptime);
        Wait(100);
        CHECK(tracker->GetTimeLeft("a") == 500);
    }
}

TEST_CASE_FIXTURE(Timers, "operations on timers")
{
    tracker->SetupTimer("a", 3601);
    tracker->SpeedupTimer("a", 0.5f);
    CHECK(tracker->GetTimeSetupDuration("a") == 1800);
    tracker->ShiftTimerStart("a", 60);
    CHECK(tracker->GetElapsedTime("a") == -60);
    CHECK(tracker->GetTimePassed("a") == 0);
    CHECK(tracker->GetTimeLeft("a") == 1800);
    Wait(2000);
    CHECK(tracker->GetTimeLeft("a") == 0);
    CHECK(tracker->GetElapsedTime("a") == 1940);
    CHECK(tracker->HasTimer("a"));
    tracker->RemoveTimer("a");
    CHECK_FALSE(tracker->HasTimer("a"));
    CHECK(tracker->GetTimeLeft("a") == 0);
}

TEST_CASE_FIXTURE(Timers, "the clocks change, and no timer jumps")
{
    tracker->RestoreTimer("a", 900, 600);              // its global start is not known
    tracker->ShiftTimerStart("a", 50);
    CHECK(tracker->GetTimeLeft("a") == 550);
    clocks.utcTicks += 100'000 * DateTime::TicksPerSecond;   // the player turns the date
    CHECK(tracker->GetTimeLeft("a") == 550);

    Sync(true);
    CHECK(tracker->GetTimeLeft("a") == 550);
    CHECK(TimeTracker::GetGlobalTimeInSec() == 63'700'000'000);
    Wait(10);
    CHECK(tracker->GetTimeLeft("a") == 540);
    CHECK(TimeTracker::GetGlobalTimeInSec() == 63'700'000'010);

    Sync(true, 63'700'000'100);                        // as if the device had slept
    CHECK(tracker->GetTimeLeft("a") == 450);
    Sync(false);                                       // uptime again, which has heard of it
    CHECK(tracker->GetTimeLeft("a") == 450);
    Sync(true, 63'600'000'000, "home");                // the server was wrong before
    CHECK(tracker->GetTimeLeft("a") == 450);
    Sync(true, 63'800'000'000, "elsewhere");
    CHECK(tracker->GetTimeLeft("a") == 450);
}

TEST_CASE_FIXTURE(TestProfile, "timers of older versions")
{
    const int64_t utc = clocks.utcTicks / DateTime::TicksPerSecond;
    const struct { int version; std::string name; int64_t startTime; bool stays; int64_t newStart, newDuration; } cases[] = {
        {1, "a", utc - 70, true, 930, 5},
        {1, "a", utc + 70, true, 1000, 5},
        {1, "FuelTimer", utc, true, 1000, 600},
        {2, "x_Banner_StoreItem_y", 400, false, 0, 0},
        {2, "StoreItem_y", 400, true, 400, 5},
        {3, "x_Banner_StoreItem_y", 400, true, 400, 5},
        {3, "SubscriptionRewardTimer", 400, true, 400, 2'592'000},
        {4, "FuelTimer", 400, true, 400, 5},
    };
    for (const auto& c : cases)
    {
        CAPTURE(c.version);
        CAPTURE(c.name);
        TimeTrackerSaveData record;
        record.version = c.version;
        record.estimatedTimes[c.name] = {.duration = 5, .startTime = c.startTime};
        int saves = 0;
        const Subscription saved = SaveDataBase::DataInvalidatedEvent.Subscribe([&saves](auto&) { ++saves; });
        record.OnMigrate();
        record.OnMigrate();
        CHECK(record.version == 5);
        CHECK(saves == 1);
        REQUIRE(record.estimatedTimes.contains(c.name) == c.stays);
        if (c.stays)
        {
            CHECK(record.estimatedTimes[c.name].startTime == c.newStart);
            CHECK(record.estimatedTimes[c.name].duration == c.newDuration);
        }
    }
}
