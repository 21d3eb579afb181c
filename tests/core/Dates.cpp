// What the date of the computer does to a player who waits.
#include "core/TimeTracker.h"
#include "store/Store.h"
#include "support/Folder.h"
#include "support/ServerProgram.h"
#include "timedevents/EventPlayer.h"

namespace
{
constexpr int64_t anHour = 3600, aDay = 24 * anHour, aYear = 365 * aDay;

// Shifts the date alone, by a negative number to go back; no time passes for the game by this.
void MoveDate(FakeClocks& clocks, int64_t seconds)
{
    clocks.utcTicks += seconds * DateTime::TicksPerSecond;
}

// Half an hour is added before the division, so 166 hours and 59 minutes count as 167 and not 166.
int64_t VIPHours()                                     // that are left, rounded
{
    return (VIPService::remainingVIPTime() + anHour / 2) / anHour;
}
}

TEST_CASE("between two runs a wrong date neither lengthens a wait nor freezes an event")
{
    // The hours counted are those taken off after the first restart, which lasts two hours; the
    // others are the total after one more hour, a boot and the date put right. A day forward with
    // a boot costs 24 + 2 = 26 and stays at that, while a day back counts nothing until the date
    // is right, then all 3.
    const struct { const char* name; bool boots; int64_t moved, hoursCounted, hoursOnceRight; } cases[] = {
        {"nobody touches it",             false, 0,          2,  3},
        {"a boot",                        true,  0,          2,  3},
        {"forward without a boot",        false, aYear,      2,  2},
        {"back without a boot",           false, -aYear,     2,  3},
        {"a day forward",                 true,  aDay,       26, 26},  // this is what he can gain
        {"a day back",                    true,  -aDay,      0,  3},
        {"a year back",                   true,  -aYear,     0,  3},
        {"to the first days of Unix",     true,  -49 * aYear, 0, 3},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        EventPlayer game;
        game.Enter();
        REQUIRE(game.event()->IsState(TimedEventEventState::STARTED));
        const int64_t eventHours = game.event()->timeLeftStartedSeconds / anHour;
        VIPService::AddVIPLevel(1, false, 7 * aDay, false);

        game.Restart(2 * anHour, [&]
        {
            if (c.boots)
                game.clocks.Boot();
            MoveDate(game.clocks, c.moved);
        });
        game.Wait(0);
        CHECK(VIPHours() == 7 * 24 - c.hoursCounted);
        REQUIRE(game.event());
        CHECK(game.event()->IsState(TimedEventEventState::STARTED));
        // Both values were cut down to whole hours, so they may differ by one.
        CHECK(std::abs(game.event()->timeLeftStartedSeconds / anHour - (eventHours - c.hoursCounted)) <= 1);

        game.Restart(anHour, [&]
        {
            game.clocks.Boot();
            MoveDate(game.clocks, -c.moved);
        });
        game.Wait(0);
        CHECK(VIPHours() == 7 * 24 - c.hoursOnceRight);
        CHECK(game.event()->IsState(TimedEventEventState::STARTED));
        CHECK(game.errors == 0);
    }
}

TEST_CASE("no row of wrong dates puts the game ahead of what the player has lived")
{
    constexpr int64_t emptyBattery = -19 * aYear;      // back to the year 2000
    constexpr int64_t betweenBoots = 600;              // seconds
    // Each entry is how far the date is off at that boot, not how far it moves. The limit is what
    // the wait may lose beyond the time really lived: three hours fast may cost 3, but a century
    // fast must cost nothing.
    const struct { const char* name; std::vector<int64_t> wrongBy; int hoursAhead; } cases[] = {       // the first is that of a new game
        {"fast, right, empty, right",            {0, 3 * anHour, 0, emptyBattery, 0}, 3},
        {"fast, empty, right",                   {0, 3 * anHour, emptyBattery, 0}, 3},
        {"fast, a month slow, right",            {0, 3 * anHour, -30 * aDay, 0}, 3},
        {"empty, fast, empty twice, right",      {0, emptyBattery, 3 * anHour, emptyBattery, emptyBattery, 0}, 3},
        {"a century fast, right",                {0, 100 * aYear, 0}, 0},
        {"empty since the game was new, right",  {emptyBattery, emptyBattery, 0, 0}, 0},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        Customer game;
        MoveDate(game.clocks, c.wrongBy[0]);
        // Set before the new game starts, so that its very first date is already the wrong one.
        Time::UseClocks(&game.clocks);
        game.StartAnew();
        VIPService::AddVIPLevel(1, false, 7 * aDay, false);
        for (size_t boot = 1; boot < c.wrongBy.size(); ++boot)
            game.Restart(betweenBoots, [&]
            {
                game.clocks.Boot();
                // Moves by the difference between two errors: from 3 hours fast to right is -3
                // hours.
                MoveDate(game.clocks, c.wrongBy[boot] - c.wrongBy[boot - 1]);
            });
        // At most five boots of 600 seconds make 50 minutes, which the extra hour allows for.
        CHECK(7 * 24 - VIPHours() <= c.hoursAhead + 1);
    }
}

TEST_CASE_FIXTURE(EventPlayer, "whoever sets the date while the game runs changes nothing, but reads it in the calendar of events")
{
    Enter();
    VIPService::AddVIPLevel(1, false, 7 * aDay, false);
    const std::string dates = event()->periodActivity;
    // The moves add up to 40 days ahead, 40 behind, right, an hour behind and an hour ahead. An
    // hour off still gives the same calendar, 40 days do not.
    const struct { int64_t moved; bool isRight; } dateChanges[] = {
        {40 * aDay, false}, {-80 * aDay, false}, {40 * aDay, true}, {-anHour, true}, {2 * anHour, true},
    };
    for (const auto& change : dateChanges)
    {
        MoveDate(clocks, change.moved);
        Wait(anHour);
        CHECK(event()->IsState(TimedEventEventState::STARTED));
        CHECK((event()->periodActivity == dates) == change.isRight);
    }
    // One hour was waited after each of the five changes, and only those hours count.
    CHECK(VIPHours() == 7 * 24 - 5);
}

TEST_CASE("with a shared server its time rules, and another server goes on with the same waits")
{
    // Declared outside the block, so the player's data outlives the first game and the second can
    // open it.
    const TemporaryFolder data, serverData;
    {
        const ServerProgram server(serverData.path);   // by the date of today, years after the driver's
        Customer game({.data = data.path, .server = server.address()});
        VIPService::AddVIPLevel(1, false, 7 * aDay, false);
        for (const int64_t moved : {aYear, -aYear})
        {
            game.Restart(anHour, [&]
            {
                game.clocks.Boot();
                MoveDate(game.clocks, moved);
            });
            // The hour passed on the game's clocks and not on the server's, so nothing is taken
            // off, neither before the server's time is known nor after.
            CHECK(VIPHours() == 7 * 24);
            REQUIRE(game.RunUntil([] { return TimeTracker::isGlobal; }, 5));
            CHECK(VIPHours() == 7 * 24);
        }
    }
    Customer game({.data = data.path});
    REQUIRE(game.RunUntil([] { return TimeTracker::isGlobal; }, 5));
    CHECK(VIPHours() == 7 * 24);
    game.Later(2 * anHour);
    // Without the shared server the wait follows the game's clocks again, so these two hours
    // count.
    CHECK(VIPHours() == 7 * 24 - 2);
}
