// What the server makes of requests that the game's own screens would never send.
#include "app/ServerLink.h"
#include "engine/PlainJson.h"
#include "server/GameServer.h"
#include "server/events/EventRun.h"
#include "timedevents/EventPlayer.h"

namespace
{
// Sent with the gold and subscription claims below that name no transaction of their own.
const WebField noPurchase = FormField("transactionId", "");

// Stands between the test and the server in place of the game's screens. The constructor enters
// the event, so a test begins inside a started one; the steps inherited from EventPlayer stay
// available next to the raw requests.
struct EventCheat : EventPlayer
{
    EventCheat() { Enter(); }

    // Asks through the Protocol directly and so skips whatever the manager would do first. Do
    // turns the two callbacks into one text, empty for success and otherwise the error. The
    // outcome is kept before Wait(0), because the caller compares the refreshed state only after
    // this returns.
    std::string Post(const RequestRow& request, WebForm fields)        // and looks at the state afterwards
    {
        const std::string outcome = Do([&](auto done, auto failed) { Protocol::GetProtocol().Ask<ServerPostResponse>(request, fields, done, failed); });
        Wait(0);
        return outcome;
    }

    // A car profile as a client might claim it, with a rating of 999 and a single part. The tests
    // expect 60 or 61 afterwards, so neither the claimed rating nor the claimed price may find its
    // way into the event.
    static WebField Car(const char* kind, int nextLevel, const char* state = "Unlocked")
    {
        return FormField("carProfile", ToPlainJson(TimedEventEventCarProfile{sidewinder, 999, {{sidewinder, state, kind, nextLevel}}}));
    }
};
}

// Bad requests come in two kinds here. Some are refused with an error, others are answered with
// success and change nothing; a row with an empty error and the default numbers is of the second
// kind.
TEST_CASE("numbers from the game are claims")
{
    using Errors = GameErrors;
    // The client says that the part costs nothing. The first case still expects 600 - 300 = 300
    // soft, since the price has to come from the server.
    const WebField free = FormField("costSoft", 0);
    // The defaults are the state just after entering, so a row that gives no numbers claims that
    // nothing moved. The exchange of 3 gold, for example, expects 600 + 3 * 200 = 1200 soft and 10
    // - 3 = 7 hard.
    const struct { const char* name; RequestRow request; WebForm fields; const char* error; int soft = 600, hard = 10, rating = 60; } cases[] = {
        {"a part for nothing", Requests::TE_SET_CAR_PROFILE, {free, EventCheat::Car("Turbo", 2)}, "", 300, 10, 61},
        {"more parts than he can pay", Requests::TE_SET_CAR_PROFILE, {free, EventCheat::Car("Turbo", 5, "Installed")}, Errors::TE_SOFT_NOT_ENOUGH},
        {"a part that the event has not", Requests::TE_SET_CAR_PROFILE, {free, EventCheat::Car("Clutch", 2)}, Errors::TE_STAGE_WRONG},
        {"gold that was never bought", Requests::TE_HARD_ADD, {FormField("value", 100), noPurchase}, Errors::TE_HARD_NOT_ENOUGH},
        {"an exchange", Requests::TE_HARD_EXCHANGE, {FormField("value", 3)}, "", 1200, 7},
        {"an exchange of more than he has", Requests::TE_HARD_EXCHANGE, {FormField("value", 11)}, Errors::TE_HARD_NOT_ENOUGH},
        {"an exchange backwards", Requests::TE_HARD_EXCHANGE, {FormField("value", -3)}, Errors::BAD_REQUEST},
        {"a locked stage", Requests::TE_RACE_START, {FormField("stageId", 2)}, Errors::TE_STAGE_WRONG},
        {"no stage at all", Requests::TE_RACE_START, {FormField("stageId", 99)}, Errors::TE_STAGE_WRONG},
        {"a skip without the gold", Requests::TE_RACE_SKIP, {FormField("stageId", 1)}, Errors::TE_HARD_NOT_ENOUGH},
        {"a finish without a start", Requests::TE_RACE_FINISH, {FormField("raceId", "1"), FormFlag("isCompletionSuccessful", true)}, Errors::TE_STAGE_WRONG},
        {"a reward that he has not won", Requests::TE_CONFIRM_REWARD_CLAIMED, {FormField("rewardId", 0)}, ""},
        {"tickets that he has", Requests::TE_TICKETS_REPAIR_TO_FULL, {}, ""},
        {"a day that is open", Requests::TE_DAY_LOCKED_TIMER_SKIP, {}, ""},
        {"an end before its time", Requests::TE_ENDED, {}, ""},
        {"a subscription that he has not paid", Requests::TE_SET_PRIVILEGES, {FormFlag("value", true), noPurchase}, ""},
        {"an older event on top of this one", Requests::TE_MIGRATE_EVENT_PROFILE, {FormField("eventProfile", R"({"id":"1"})")}, Errors::TE_MIGRATION_ERROR},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        // A new player for each row, because the expected numbers are counted from a fresh event
        // and must not carry over from the row before.
        EventCheat cheat;
        CHECK(cheat.Post(c.request, c.fields) == c.error);
        // This holds for the accepted requests too: asking for the end of the event must leave it
        // running.
        CHECK(cheat.event()->IsState(TimedEventEventState::STARTED));
        CHECK(cheat.resources().soft == c.soft);
        CHECK(cheat.resources().hard == c.hard);
        // Only the part that was paid for moves the rating, from 60 to 61.
        CHECK(cheat.event()->carProfile.carRating == c.rating);
        // No row may cost a ticket, since the refused race starts must not take one. The maximum
        // below stays at 5 as well; the unpaid subscription would otherwise raise it to 7.
        CHECK(cheat.resources().tickets == 5);
        CHECK(cheat.resources().ticketsMax == 5);
    }
}

TEST_CASE_FIXTURE(EventCheat, "a race has one outcome, and its tricks a limit")
{
    REQUIRE(StartRace(1) == "");
    // The result claims a win and a forced exit together. The exit decides: one teRaceCancel goes
    // out, and the win counts for nothing.
    REQUIRE(FinishRace({.isCompletionSuccessful = true, .forceExit = true, .bonusCoinsReward = 50}) == "");
    CHECK(network.Count("teRaceCancel") == 1);
    REQUIRE(FinishRace() == "");                       // the same race, now as a win
    // The late win is answered without an error, yet the stage and the coins stay where they were,
    // because the race already had its outcome.
    CHECK(event()->GetCurrentStageId() == 1);
    CHECK(resources().soft == 600);

    REQUIRE(StartRace(1) == "");
    // Both bonuses are far beyond anything a race could bring, to find the limit.
    REQUIRE(FinishRace({.isCompletionSuccessful = true, .bonusCoinsReward = 1'000'000, .bonusGoldReward = 500}) == "");
    // The stage pays 700, and the bonus is cut to twice that: 600 + 700 + 1400 = 2700. The claimed
    // gold is dropped altogether.
    CHECK(resources().soft == 600 + 700 + 2 * 700);
    CHECK(resources().hard == 10);
    // Two starts took two of the five tickets; the cancelled race did not give its ticket back.
    CHECK(resources().tickets == 3);
    CHECK(StartRace(2) == GameErrors::TE_STAGE_WRONG); // the car is too weak
}

TEST_CASE_FIXTURE(EventCheat, "a skip ends the race that was open on its stage")
{
    // Four stages complete the first day, and the wait of a day opens the next, so that stage 5
    // can be raced.
    WinStages(4);
    Wait(day);
    PrepareStage();
    Service<ServerLink>().ownServer()->WithDatabase([](Sql& sql)
    {
        // Puts the purchase straight into the database, one row for each account, since the
        // request below needs something bought to draw on.
        sql.Run("INSERT INTO purchases (account, transactionId, product, isDelivered) SELECT id, 'gift', 'racing.event_hard_1', 1 FROM accounts");
    });
    REQUIRE(Post(Requests::TE_HARD_ADD, {FormField("value", 30), noPurchase}) == "");
    // The same claim again must fail: one purchase covers 30 gold once, however often it is asked
    // for.
    CHECK(Post(Requests::TE_HARD_ADD, {FormField("value", 30), noPurchase}) == GameErrors::TE_HARD_NOT_ENOUGH);
    REQUIRE(StartRace(5) == "");
    // The skip is sent twice while the race is still open. Both calls must succeed, and the sum at
    // the end shows that together they take 28 gold.
    for (int i = 0; i < 2; ++i)
        REQUIRE(Do([](auto done, auto failed) { manager().RaceSkip(StageOf(5), done, failed); }) == "");
    // The race that the skip closed is now finished as a win. It gives no error, but the event
    // must stand at stage 6 and not go on to 7.
    REQUIRE(FinishRace() == "");
    CHECK(event()->GetCurrentStageId() == 6);
    CHECK(resources().hard == 22 + 30 - 28);
}

TEST_CASE_FIXTURE(EventCheat, "every race can be run again once it is won; that pays less, runs out and comes back")
{
    WinStages(2);
    // Taken after the two wins, so that the check below sees only what the repeated races pay.
    const int soft = resources().soft;
    for (const int stage : {1, 2})
    {
        REQUIRE(StartRace(stage) == "");
        const int tickets = resources().tickets;
        Restart();                                     // in the middle of it
        Wait(0);
        // The start before the restart must not have used up the repeat, or the race that was lost
        // with the game could not be run.
        REQUIRE(event()->GetStage(stage)->CanRaceAsSecondRaces());
        REQUIRE(StartRace(stage) == "");
        // The second start goes on with the race already paid for and takes no other ticket.
        CHECK(resources().tickets == tickets);
        // Gives 400 for stage 1 and 450 for stage 2, the two amounts that are added up after the
        // loop.
        CHECK(TimedEvents::GetStageReward(700100 + stage).actualCoins() == 350 + 50 * stage);
        REQUIRE(FinishRace() == "");
    }
    CHECK(resources().soft == soft + 400 + 450);
    // Repeats do not move the event forward; two won stages leave it at the third.
    CHECK(event()->GetCurrentStageId() == 3);
    CHECK(!event()->GetStage(2)->CanRace());
    CHECK(StartRace(2) == GameErrors::TE_STAGE_WRONG);
    // Six hours bring one try back.
    Wait(6 * hour);
    CHECK(event()->GetStage(2)->secondRacesTriesLeft() == 1);
}

TEST_CASE_FIXTURE(EventCheat, "tickets for videos, for gold and for subscribers")
{
    // Spends one of the reductions of the waiting time, and gives the error if there is none left.
    const auto reduce = [this] { return Do([](auto done, auto failed) { manager().TicketsNextTimeLeftReduce(done, failed); }); };
    WinStages(1);
    for (int i = 0; i < 5; ++i)
        REQUIRE(reduce() == "");
    // Each reduction leaves four fifths of the time, and 0.8 to the fifth power is 0.32768, so
    // 1800 seconds become about 590. The tolerance of two percent, about 12 seconds, allows for
    // the time that the steps themselves take.
    CHECK(resources().ticketsTimeLeftSeconds == doctest::Approx(1800 * 0.32768).epsilon(0.02));
    CHECK(!resources().IsReduceTimeLeftEnabled());
    CHECK(reduce() == GameErrors::TE_STAGE_WRONG);

    REQUIRE(Do([](auto done, auto failed) { manager().TicketsRepairToFull(done, failed); }) == "");
    CHECK(resources().IsTicketsFull());
    CHECK(resources().hard == 0);

    Service<ServerLink>().ownServer()->WithDatabase([this](Sql& sql)
    {
        // The time column is in seconds, so the ticks are divided first. The week was bought five
        // days ago and has two left: after the first wait of a day it still counts, after the
        // second it is over and the tickets go back from 7 to 5.
        sql.Run("INSERT INTO purchases (account, transactionId, product, time, isDelivered) "
                "SELECT id, 'week', 'racing.subscription_week', ?, 1 FROM accounts", clocks.utcTicks / DateTime::TicksPerSecond - 5 * day);
    });
    REQUIRE(Post(Requests::TE_SET_PRIVILEGES, {FormFlag("value", true), noPurchase}) == "");
    Wait(day);
    CHECK(resources().tickets == 7);
    // The five reductions that were used up above are there again.
    CHECK(resources().ticketNextTimeLeftReduceAttempts == 5);
    Wait(day);
    CHECK(resources().tickets == 5);
}

TEST_CASE_FIXTURE(EventPlayer, "the calendar")
{
    // The hours are waited one after another by the same player, so the rows stand at 0, 72, 168
    // and 336 hours. Together they describe a turn of 168 hours, 48 of waiting and 120 of running,
    // with events 1 and 2 alternating.
    const struct { int hoursLater, id; TimedEventEventState state; int hoursLeft; } cases[] = {
        {0, 1, TimedEventEventState::WAITING, 47},
        {72, 1, TimedEventEventState::AUTO_STARTED, 95},
        {96, 2, TimedEventEventState::WAITING, 47},    // he never went in, so nothing is left to close
        {168, 1, TimedEventEventState::WAITING, 47},
    };
    for (const auto& c : cases)
    {
        Wait(c.hoursLater * hour);
        CHECK(event()->id == c.id);
        CHECK(event()->IsState(c.state));
        // Whole hours, rounded down: a little less than 48 hours left reads as 47.
        CHECK((event()->IsState(TimedEventEventState::WAITING) ? event()->timeLeftWaitingSeconds : event()->timeLeftStartedSeconds) / hour == c.hoursLeft);
        // With only the ids 1 and 2, 3 - id is the other one.
        CHECK(manager().eventWrapper().futureEvents.at(0).id == 3 - c.id);
        CHECK(event()->periodActivity != manager().eventWrapper().futureEvents.at(0).periodActivity);
    }
}

TEST_CASE_FIXTURE(EventPlayer, "when the server's clock is put back, the event goes on from where it was")
{
    const int64_t now = clocks.utcTicks / DateTime::TicksPerSecond;
    // Works on the rules directly, without requests, so that the time can be given freely. There
    // is no earlier progress, so the run begins at this moment.
    EventRun run(*EventTurn::At(now), std::nullopt, now, false);
    run.Start();
    run.StartRace(1);
    // Makes the run anew from its stored turn and progress, as seen at another time. It holds run
    // by reference and therefore picks up whatever progress the latest assignment left.
    const auto at = [&run](int64_t time) { return EventRun(run.turn, run.progress, time, false); };
    const auto noCar = [](int) { return false; };
    run = at(now + hour / 4);
    const TimedEvent before = run.Report(noCar);
    // Replaces run, so its progress now belongs to the earlier clock. The last check builds on
    // this and would otherwise not measure from the moment of the change.
    run = at(now - 500 * day);
    const TimedEvent after = run.Report(noCar);
    CHECK(after.IsState(TimedEventEventState::STARTED));
    // The jump itself counts as no time at all; the event, the ticket and the locked day all stand
    // where they stood a quarter of an hour after the start.
    CHECK(after.timeLeftStartedSeconds == before.timeLeftStartedSeconds);
    CHECK(after.resources.ticketsTimeLeftSeconds == before.resources.ticketsTimeLeftSeconds);
    CHECK(after.days[1].lockedTimeLeft == before.days[1].lockedTimeLeft);
    // From then on the new clock counts as usual: one hour later, exactly one hour less is left.
    CHECK(at(now - 500 * day + hour).Report(noCar).timeLeftStartedSeconds == before.timeLeftStartedSeconds - hour);
}
