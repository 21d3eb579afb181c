/*
 * Checks that waits survive restarts, reboots, changed dates and profiles from elsewhere. A test
 * moves the fake clocks by hand, builds a new tracker with Start or GoOn as a restarted program
 * would, and raises a sync result in place of a server. Start adds no GameClock; GoOn adds one
 * before the tracker, and it keeps its memory in the settings under "GameClock", so loops that use
 * it clear that entry or all settings between cases. Start and GoOn set the tracker pointer anew,
 * and a test must go on with that one.
 */
#include "core/CoreEvents.h"
#include "core/GameClock.h"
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
    void GoOn(bool isServerShared = true)              // with the game's own clock
    {
        Load();
        NewObject("clock").Add<GameClock>().GoOn(isServerShared);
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
    // Started at uptime 1000 and left at 1300, the timer of 600 has 300 to go. At 1360 it has run
    // for 360, so 240 are left; 4900 is past the end. An uptime of 50 is below the earlier one,
    // which shows a reboot, and the 300 stay as they were.
    const struct { std::string name; int64_t uptimeAtStart, timeLeft; } cases[] = {
        {"closed for a minute", 1360, 240},
        {"closed for an hour", 4900, 0},
        {"its clock has begun anew, so nothing tells how long it was closed", 50, 300},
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
        // Written straight into the record and followed by a restart without Leave, as when the
        // program is killed. The start at 5000 lies ahead of either uptime, so it is pulled back
        // to now; 100 seconds later 500 of 600 are left.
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
    // The start moves from 1000 to 1060, a minute ahead. Elapsed time goes below zero, but time
    // passed stops at 0 and time left at the full 1800, so the shift does not lengthen the wait
    // shown.
    tracker->ShiftTimerStart("a", 60);
    CHECK(tracker->GetElapsedTime("a") == -60);
    CHECK(tracker->GetTimePassed("a") == 0);
    CHECK(tracker->GetTimeLeft("a") == 1800);
    Wait(2000);
    // 2000 seconds later 1940 have elapsed, while time left stops at 0. An ended timer stays until
    // it is removed, and a missing one also has 0 left, so HasTimer is needed to tell them apart.
    CHECK(tracker->GetTimeLeft("a") == 0);
    CHECK(tracker->GetElapsedTime("a") == 1940);
    CHECK(tracker->HasTimer("a"));
    tracker->RemoveTimer("a");
    CHECK_FALSE(tracker->HasTimer("a"));
    CHECK(tracker->GetTimeLeft("a") == 0);
}

TEST_CASE_FIXTURE(Timers, "the clocks change, and no timer jumps")
{
    // Started at 900 and asked at 1000, it has 500 left; the shift of 50 makes that 550.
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

    for (const int64_t date : {63'700'000'100, 63'600'000'000, 63'800'000'000})   // the server's owner turns his
    {
        Sync(true, date, "home");
        CHECK(tracker->GetTimeLeft("a") == 540);
        Sync(false);
        CHECK(tracker->GetTimeLeft("a") == 540);
    }
    Sync(true, 63'900'000'000, "elsewhere");
    CHECK(tracker->GetTimeLeft("a") == 540);
    for (const std::string name : {"a", "b"})          // one that is there already, and a new one
    {
        tracker->RestoreTimer(name, TimeTracker::GetUptimeInSec() - 100, 600);
        CHECK(tracker->GetTimeLeft(name) == 500);
    }
}

TEST_CASE_FIXTURE(Timers, "a shared server tells how long the computer was off, but its date that is put right ends no wait")
{
    constexpr int64_t anHour = TimeTracker::TIME_HOUR, aDay = TimeTracker::TIME_DAY, noBattery = -19 * 365 * aDay;
    // The wait of four days may lose the seconds in counted; away is the true absence, and the two
    // moved columns are jumps of the clocks. After a boot a jump of 30 days in one date is held
    // against the other, so an hour counts. With the computer's date lost and the server's jumping
    // ahead, no more than a day is taken.
    const struct { std::string name; bool boots; int64_t away, computerMoved, serverMoved, counted; } cases[] = {
        {"he stays, it is put right",             false, 0,        0,         30 * aDay,  0},
        {"he closes the game meanwhile",          false, anHour,   0,         30 * aDay,  anHour},
        {"and sets his own date forward",         false, anHour,   30 * aDay, 0,          anHour},
        {"he boots",                              true,  anHour,   0,         0,          anHour},
        {"he boots, it is put right",             true,  anHour,   0,         30 * aDay,  anHour},
        {"he boots, it is put back",              true,  anHour,   0,         -30 * aDay, 0},
        {"he boots and sets his date forward",    true,  anHour,   30 * aDay, 0,          anHour},
        {"his computer forgets the date",         true,  anHour,   noBattery, 0,          anHour},
        {"and the server's is put right",         true,  anHour,   noBattery, 30 * aDay,  aDay},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        constexpr int64_t server = 63'700'000'000;
        clocks.Advance(0);
        GoOn();
        Sync(true, server, "a friend's");
        tracker->SetupTimer("VIP", 4 * aDay);
        if (c.away > 0)
        {
            UnloadAllScenes();
            clocks.Advance(double(c.away));
            if (c.boots)
                clocks.Boot();
            clocks.utcTicks += c.computerMoved * DateTime::TicksPerSecond;
            GoOn();
        }
        // The second, equal answer must not count the absence again.
        for (int i = 0; i < 2; ++i)
        {
            Sync(true, server + c.away + c.serverMoved, "a friend's");
            CHECK(std::abs(tracker->GetTimeLeft("VIP") - (4 * aDay - c.counted)) <= 2);
        }
        Sync(true, server + c.away + c.serverMoved + 40 * aDay, "a friend's");         // and once more while he plays
        Sync(false);
        CHECK(std::abs(tracker->GetTimeLeft("VIP") - (4 * aDay - c.counted)) <= 2);
        SettingsStore().Delete("GameClock");
    }
}

TEST_CASE_FIXTURE(Timers, "a power cut ends no wait, though the timers may be saved later than the clock")
{
    constexpr int64_t aDay = TimeTracker::TIME_DAY, server = 63'700'000'000;
    for (const bool isServerShared : {true, false})
        for (const int64_t computerMoved : {int64_t(0), -aDay})
        {
            CAPTURE(isServerShared);
            CAPTURE(computerMoved);
            SettingsStore().DeleteAll();
            clocks.Advance(9 * aDay);                  // since the last boot
            GoOn(isServerShared);
            Sync(isServerShared, server, "a friend's");
            tracker->SetupTimer("VIP", aDay);
            // This copy from before the last 20 seconds is put back after Leave, so the clock's
            // settings are older than the saved timers. Those 20 seconds still count, and the
            // tolerance of 5 leaves open whether the 5 seconds before the boot do.
            const std::string keptClock = SettingsStore().GetText("GameClock");
            clocks.Advance(20);
            Leave();

            UnloadAllScenes();
            SettingsStore().SetText("GameClock", keptClock);
            clocks.Advance(5);
            clocks.Boot();
            clocks.utcTicks += computerMoved * DateTime::TicksPerSecond;
            GoOn(isServerShared);
            CHECK(std::abs(tracker->GetTimeLeft("VIP") - (aDay - 20)) <= 5);
            Sync(isServerShared, server + 25, "a friend's");
            CHECK(std::abs(tracker->GetTimeLeft("VIP") - (aDay - 20)) <= 5);
        }
}

TEST_CASE_FIXTURE(Timers, "who loses the settings, or brings only his profile to another computer, keeps his waits")
{
    constexpr int64_t aDay = TimeTracker::TIME_DAY;
    SettingsStore().DeleteAll();
    GoOn(false);
    tracker->SetupTimer("VIP", 7 * aDay);
    Leave();
    UnloadAllScenes();
    // Without the settings nothing links the timer's start to the present, so the 40 days are not
    // taken off and the 7 stay whole.
    SettingsStore().DeleteAll();
    clocks.Advance(40 * aDay);                         // for so long that one has been on
    GoOn(false);
    CHECK(tracker->GetTimeLeft("VIP") == 7 * aDay);
}

TEST_CASE_FIXTURE(Timers, "the hours for which the computer was off count on a server that cannot know them")
{
    constexpr int64_t anHour = TimeTracker::TIME_HOUR, server = 63'700'000'000, noBattery = -19 * 365 * TimeTracker::TIME_DAY;
    const auto start = [this](const std::string& connected)
    {
        GoOn();
        if (!connected.empty())
            Sync(true, server, connected);
    };
    const auto night = [this](int64_t computerMoved = 0)
    {
        clocks.Advance(60);
        UnloadAllScenes();
        clocks.Advance(9 * anHour);
        clocks.Boot();
        clocks.utcTicks += computerMoved * DateTime::TicksPerSecond;
    };
    // Rounding hides the minutes spent in play around the nights.
    const auto hoursLeft = [this](const char* timer) { return std::lround(double(tracker->GetTimeLeft(timer)) / anHour); };

    for (const int64_t computerMoved : {int64_t(0), noBattery})
        for (const char* before : {"a friend's", "another friend's", ""})              // the last: his computer was off
        {
            CAPTURE(computerMoved);
            CAPTURE(before);
            SettingsStore().DeleteAll();
            start(before);
            tracker->SetupTimer("a", 10 * anHour);
            night(computerMoved);
            start("");
            clocks.Advance(60);
            // Begun after the boot but before the server answers, so a night that is counted late
            // must not be taken from it.
            tracker->SetupTimer("just begun", 10 * anHour);
            for (int i = 0; i < 2; ++i)
                Sync(true, server + 9 * anHour, "a friend's");
            // 10 hours less a night of 9 leaves 1. With the computer's date right that needs no
            // known server; with the date lost, just the server seen before the night can tell,
            // and otherwise all 10 remain.
            CHECK(hoursLeft("a") == (computerMoved == 0 || before == std::string("a friend's") ? 1 : 10));
            CHECK(hoursLeft("just begun") == 10);
        }

    // Two nights without a server: when one is reached at last, the first timer has lost 18 of its
    // 20 hours and the second 9.
    start("");
    tracker->SetupTimer("first evening", 20 * anHour);
    night();
    start("");
    clocks.Advance(60);
    tracker->SetupTimer("second evening", 20 * anHour);
    night();
    start("a friend's");
    CHECK(hoursLeft("first evening") == 2);
    CHECK(hoursLeft("second evening") == 11);
}

TEST_CASE_FIXTURE(Timers, "the waits of a profile from another computer go on, whatever its uptime was")
{
    constexpr int64_t server = 63'700'000'000;
    // The record is saved 20 seconds after the timer began, so its own clock gives 580. A start
    // 100 seconds before the server's present gives 500 instead; an unknown start, or one 50
    // seconds ahead of the server, falls back to 580.
    const struct { const char* name; int64_t startTimeGlobal, timeLeft; } cases[] = {
        {"the server saw it begin",                          server - 100, 500},
        {"no server told the time then",                     -1,           580},
        {"the server's date was put back since its last save", server + 50, 580},
    };
    for (const auto& c : cases)
        for (const int64_t uptime : {50, 90'000})
        {
            INFO(std::string(c.name));
            Sync(true, server, "home");
            auto& record = Get<TimeTrackerSaveData>();
            record.SaveTime = uptime;
            record.estimatedTimes["a"] = {.duration = 600, .startTime = uptime - 20, .startTimeGlobal = c.startTimeGlobal};
            // Fits the record to this device, whose uptime of 1000 lies between the two foreign
            // ones, 50 and 90,000. Afterwards the answer is the same with the server and without.
            TimeTracker::TakeOver(record);
            for (const bool isOnline : {true, false})
            {
                Sync(isOnline, server, "home");
                CHECK(tracker->GetTimeLeft("a") == c.timeLeft);
            }
        }
}

TEST_CASE_FIXTURE(TestProfile, "timers of older versions")
{
    const int64_t utc = clocks.utcTicks / DateTime::TicksPerSecond;
    // Version 1 kept starts in UTC seconds: one 70 seconds ago becomes uptime 1000 - 70 = 930, and
    // one 70 seconds ahead becomes 1000, which is now. The banner's timer is dropped at version 2
    // but stays at version 3. Two timers get a new duration on the way, though a FuelTimer of
    // version 4 keeps its 5.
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
        // Migrating twice must do the work, and ask for a save, just once.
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
