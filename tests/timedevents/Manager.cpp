// The game's end of an event: its record, its clock, its errors and its states.
#include "engine/PlainJson.h"
#include "garage/Garage.h"
#include "playtester/FullDisk.h"
#include "server/GameServer.h"
#include "support/Folder.h"
#include "timedevents/EventPlayer.h"
#include "timedevents/TimedEventSaveData.h"
#include "timedevents/TimedEventStageMetaWrapper.h"
#include <atomic>
#include <nlohmann/json.hpp>

TEST_CASE("the event's clock")
{
    std::string heard;
    const Subscription left = TimedEventTime::EventTimeLeftEvent.Subscribe([&heard](int64_t seconds) { heard += std::to_string(seconds); });
    const Subscription up = TimedEventTime::EventTimeIsUpEvent.Subscribe([&heard] { heard += "!"; });
    const Subscription waiting = TimedEventTime::WaitingTimeLeftEvent.Subscribe([&heard](int64_t) { heard += "w"; });
    // What is heard is run together: "210!" is 2, 1 and 0 seconds left, then the end, and the
    // frames after it add nothing. A single frame of 3 seconds takes 9 only to 8.
    const struct { const char* name; int seconds; float frame; int frames; const char* heard; } cases[] = {
        {"runs out once", 3, 1, 5, "210!"},
        {"what is over a second is dropped", 9, 0.6f, 5, "876"},
        {"a long frame is one second", 9, 3, 1, "8"},
        {"nothing to wait for", 0, 1, 3, ""},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        // The events belong to the class and not to one clock, so the subscriptions last through
        // all cases and the text has to start afresh.
        heard.clear();
        TimedEventTime clock;
        // The waiting time is set first, and no case expects a "w": setting the event's time has
        // to end the waiting, even when it sets 0 seconds.
        clock.SetWaitingTimeLeft(10);
        clock.SetEventTimeLeft(c.seconds);
        for (int i = 0; i < c.frames; ++i)
            clock.Update(c.frame);
        CHECK(heard == c.heard);
    }
}

TEST_CASE("an event leaves out what its configuration does not know")
{
    const auto meta = std::make_shared<TimedEventMeta>();
    REQUIRE(FromPlainJson(R"({"days": [{"id": 0, "number": 1, "stages": [{"id": 1, "secondRacesCount": 2}]}]})", *meta));
    // Day 7 and stage 9 are missing from the configuration, so LoadMeta has to drop them. The
    // state "soon" has to come out as WAITING, and a completed stage shows its second races but
    // cannot be raced again.
    TimedEvent event = *JSON::TryParse<TimedEvent>(
        R"({"id": 1, "state": "soon", "days": [{"id": 7}, {"id": 0, "stages": [{"id": 9}, {"id": 1, "state": "COMPLETED"}]}]})");
    event.LoadMeta(meta);
    REQUIRE(event.days.size() == 1);
    REQUIRE(event.days[0].stages.size() == 1);
    CHECK(event.IsState(TimedEventEventState::WAITING));
    CHECK(event.GetStage(1)->ShowSecondRaces());
    CHECK(!event.GetStage(1)->CanRace());
}

TEST_CASE_FIXTURE(EventPlayer, "the game asks by itself when a wait runs out, and once at a time")
{
    Enter();
    WinStages(4);
    // Four wins leave one ticket of five. The wait stops 3 seconds short of the next, so that it
    // comes during Run(6) without the test asking for it; over 1790 seconds left shows that the
    // count has begun anew.
    Wait(double(resources().ticketsTimeLeftSeconds - 3));
    CHECK(Service<TimedEventTicketsService>().currentFuel() == 1);
    Run(6);
    CHECK(Service<TimedEventTicketsService>().currentFuel() == 2);
    CHECK(resources().ticketsTimeLeftSeconds > 1790);

    Wait(double(event()->FindDay(2)->lockedTimeLeft - 2));
    // Wait has asked for the state too, and that request must not be counted below.
    network.sent.clear();
    network.slowSeconds = 8;
    network.Break(Trouble::Slow, "teState");
    // The lock runs out after about 2 seconds, but an answer takes 8. At 7 the first request is
    // still open, and a second one beside it would make the count 2.
    Run(7);
    CHECK(network.Count("teState") == 1);
    network.Mend();
    Run(7);
    CHECK(event()->FindDay(2)->IsState(TimedEventDayState::ACTIVE));

    Wait(double(event()->timeLeftStartedSeconds - 2));
    CHECK(RunUntil<WorldMapState>(5));
    CHECK(GameSpace::IsCurrent(GameSpaceType::Main));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventPlayer, "who has closed his event and stays on the map is told when the next one begins")
{
    Enter();
    WinStages(3);
    // Three stages do not finish the event, so it ends by time, and entering it afterwards closes
    // it.
    Wait(double(event()->timeLeftStartedSeconds + 1));
    Enter();
    REQUIRE_FALSE(event());
    const int64_t now = clocks.utcTicks / DateTime::TicksPerSecond;
    // Later only moves the clock, while Wait would also ask for the event's state. Here the game
    // has to find out about event 2 by itself.
    Later(double(EventTurn::At(now)->Next().opensAt - now + 1));
    WorldMapRootState::OpenWorldMap();
    CHECK(RunUntil([] { return event() && event()->id == 2; }, 70));
}

TEST_CASE_FIXTURE(EventPlayer, "tickets that came while the game was closed are counted once")
{
    Enter();
    WinStages(4);
    int most = 0;
    // Keeps the highest count ever announced: a ticket counted twice and then corrected would pass
    // the check of the final number, but not this one.
    const Subscription counted = GlobalEventSystem<TimedEventResourcesTicketsChangedEvent>::Subscribe([&most](auto& tickets) { most = tickets.value; });
    // A ticket takes about half an hour, so an hour and a minute bring two, and one becomes three.
    Restart(hour + 60);
    Run(3);
    CHECK(resources().tickets == 3);
    CHECK(most <= 3);
}

TEST_CASE_FIXTURE(EventPlayer, "two answers that list a day's reward grant it once")
{
    Enter();
    WinStages(3);
    PrepareStage();
    // The fourth win completes the day and brings its reward, but the confirmation cannot get
    // through. Until it does, nothing may be put into the inventory.
    network.Break(Trouble::Gone, "teConfirmRewardClaimed");
    WinStages(1);
    CHECK(inventory().GetCount("container_11") == 0);
    network.Mend();
    network.sent.clear();
    // Both requests go out before either is answered, so both answers can list the reward that is
    // still unconfirmed.
    manager().EventState({}, {});
    manager().EventState({}, {});
    Run(1);
    CHECK(network.Count("teConfirmRewardClaimed") == 1);
    CHECK(inventory().GetCount("container_11") == 1);
}

TEST_CASE_FIXTURE(EventPlayer, "rewards that a hostile server invents without end leave the profile small")
{
    using Json = nlohmann::json;
    Give("booster_rpm", 3);
    int invented = 0;
    // Adds 400 rewards to each answer that tells of the event, until 4000 are reached, and leaves
    // other answers as they are. The counter gives each reward an id and an item name of its own,
    // so none can be dropped as a repeat.
    network.forge = [&invented](std::string& answer)
    {
        // With false as the last argument, text that is no JSON gives a discarded value instead of
        // an exception, and is_object then turns it away.
        Json changed = Json::parse(answer, nullptr, false);
        if (invented >= 4000 || !changed.is_object() || !changed.contains("d") || !changed["d"].is_object())
            return;
        Json& result = changed["d"];
        Json& event = result.contains("eventData") ? result["eventData"] : result;
        if (!event.is_object() || !event.contains("lastObtainedRewards"))
            return;
        // Short names test the number of entries, long ones their size: 200 names of 19,000
        // characters make 3.8 million in one answer, while the profile has to stay under 150,000.
        for (const size_t length : {10, 19'000})
            for (int i = 0; i < 200; ++i)
            {
                const std::string name = std::to_string(++invented) + std::string(length, 'x');
                event["lastObtainedRewards"].push_back({{"rewardId", 1'000'000 + invented}, {"reason", "DAY"}, {"dayId", 0},
                    {"reward", {{"soft", 1}, {"dropItems", {{{"stringId", name}, {"count", 1}}}}}}});
            }
        answer = changed.dump();
    };
    // The whole test runs once for each subcase, with a new player each time. The empty one is the
    // run in which confirmations succeed.
    SUBCASE("which he gets") {}
    SUBCASE("which it never confirms") { network.Break(Trouble::Busy, "teConfirmRewardClaimed"); }
    for (int i = 0; i < 5; ++i)
        Wait(60);
    // At 400 an answer this takes three forged answers. Without it the test would also pass if
    // nothing had been forged.
    REQUIRE(invented > 1000);
    CHECK(Service<SaveDataProxy>().saveDataManager->GetCurrentJsonProfile().size() < 150'000);

    network.forge = {};
    network.Mend();
    Restart();
    Run(5);
    CHECK(inventory().GetCount("booster_rpm") == 3);
    CHECK(Service<SaveDataProxy>().saveDataManager->GetCurrentJsonProfile().size() < 150'000);
}

TEST_CASE_FIXTURE(EventPlayer, "a part that the server has not heard of is taken off and paid back")
{
    Enter();
    WorldMapRootState::OpenTimedEventGarage();
    REQUIRE(RunUntil([] { return bool(CarSelection::Get().visibleCar); }, 10));
    CHECK(CarSelection::Get().visibleCar->meta->id() == sidewinder);
    // Without a path every request fails, so the part is fitted at first and has to come off:
    // coins and rating must be back at 600 and 60.
    network.Break(Trouble::Gone);
    CHECK(BuyPart(UpgradeName::Turbo) == "lost");
    CHECK(MoneyManager::current().totalSoft() == 600);
    CHECK(event()->GetCarRating() == 60);
    CHECK(event()->HasAnyAvailableCarUpgrade());

    network.Mend();
    CHECK(BuyPart(UpgradeName::Turbo) == "");
    CHECK(BuyPart(UpgradeName::Ecu) == "");
    CHECK(!event()->HasAnyAvailableCarUpgrade());

    // Coming back from the garage must not enter the event a second time, so only what is sent
    // from here on counts.
    network.sent.clear();
    bool isBack = false;
    States::State<TimedEventState>()->ExitFromGarage([&isBack] { isBack = true; });
    Run(0.5f);
    CHECK(isBack);
    CHECK(network.Count("teEnter") == 0);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventPlayer, "an exchange is seen, although the server's answer was lost")
{
    Enter();
    // The server makes the exchange and only its answer is lost. The game therefore still shows 10
    // gold, and has to learn of the 6 from a later answer, once the connection is back.
    network.Break(Trouble::AnswerLost);
    CHECK(Do([](auto done, auto failed) { manager().HardExchange(4, done, failed); }) == "lost");
    CHECK(resources().hard == 10);
    Run(60);
    network.Mend();
    Run(60);
    CHECK(resources().hard == 6);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventPlayer, "a server whose disk is full says nothing of the event, so it stays")
{
    Enter();
    {
        // The disk is full only while this object lives, so the exchange after the block succeeds.
        const FullDisk disk;
        CHECK(Do([](auto done, auto failed) { manager().HardExchange(1, done, failed); }) == GameErrors::SERVER_FULL);
    }
    CHECK(event());
    CHECK(States::IsCurrent<TimedEventState>());
    CHECK(Do([](auto done, auto failed) { manager().HardExchange(1, done, failed); }) == "");
}

TEST_CASE_FIXTURE(EventPlayer, "an error that the game does not know drops the event, until the next answer")
{
    Enter();
    // Too little gold is an error that the game knows, so the event stays on the screen. The -1
    // below brings one that it does not know, which is logged and leads back to the map.
    CHECK(Do([](auto done, auto failed) { manager().HardExchange(99, done, failed); }) == GameErrors::TE_HARD_NOT_ENOUGH);
    CHECK(States::IsCurrent<TimedEventState>());
    std::string log;
    const Subscription logged = Logged().Subscribe([&log](LogLevel, std::string_view line) { (log += line) += '\n'; });
    CHECK(Do([](auto done, auto failed) { manager().HardExchange(-1, done, failed); }) == GameErrors::BAD_REQUEST);
    CHECK(log.find("[TE] HardExchange: bad_request") != log.npos);
    CHECK(!event());
    CHECK(States::IsCurrent<WorldMapState>());
    // This answer brings the event back without another Enter.
    CHECK(Do([](auto done, auto failed) { manager().HardExchange(1, done, failed); }) == "");
    CHECK(event()->carId() == sidewinder);

    CHECK(Do([](auto done, auto failed) { manager().GetRaceFinishResults(done, failed); }) != "");     // there was no race
}

TEST_CASE_FIXTURE(EventPlayer, "a race of the event leaves its stage's record alone")
{
    Enter();
    const auto race = TimedEventStageMetaWrapper::Create(*event()->GetStage(5), event());
    CHECK(race->hardcodedCarId() == sidewinder);
    CHECK(race->trackCustomData().value().scaleTraffic == 1);
    // The car is set for this race only; the stage's own record still has -1.
    CHECK(event()->GetStage(5)->GetStageMeta()->GetPlayerCarID() == -1);
}

TEST_CASE("ways into the event that lead back to the map")
{
    const struct { const char* name; bool isOpen, offline; bool tells; } cases[] = {{"locked", false, false, true}, {"offline", true, true, false}};
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        // A plain game, because EventPlayer would win the unlocking stage and wait for an event
        // before the test could begin.
        Game game({.offline = c.offline});
        if (c.isOpen)
            Statistics::CommitRaceResult(GlobalParams::instance().general.timedEventUnlockStageId, StageResultType::Win);
        bool isCalled = false;
        WorldMapRootState::OpenTimedEvent([&isCalled] { isCalled = true; });
        game.Run(1);
        CHECK(States::IsCurrent<WorldMapState>());
        CHECK(game.IsOpen("UIModalWindowContext") == c.tells);
        // The callback is for a player who got in. On the way back it must not be called, and the
        // interface must not stay locked.
        CHECK(!isCalled);
        CHECK(!GameUI::IsLocked());
    }
}

TEST_CASE_FIXTURE(EventPlayer, "an event that an older version kept goes to the server, but not its money")
{
    // A copy, so that the changes below do not touch the running event.
    const auto older = std::make_shared<TimedEvent>(*event());
    older->TrySetState(TimedEventEventState::STARTED);
    older->days[0].stages[0].state = older->days[0].stages[1].state = TimedEventStageState::COMPLETED;
    older->carProfile.upgrades[0].level = 2;
    older->resources.soft = 1'000'000;
    Record<TimedEventSaveData>().Logic_SetEventState(older);

    // If the event cannot be handed over it has to be kept for the next start, and may be deleted
    // only after the server has taken it.
    network.Break(Trouble::Gone, "teMigrate");
    Restart();
    Run(1);
    CHECK(manager().eventWrapper().eventDataLegacy);
    network.Mend();
    Restart();
    Run(1);
    CHECK(!Record<TimedEventSaveData>().currentEvent);
    CHECK(event()->GetCurrentStageId() == 3);
    CHECK(event()->carProfile.carRating == 61);
    // This makes 1850, counted by the server from the starting 600; the million in the old record
    // is ignored.
    CHECK(resources().soft == 600 + 700 + 850 - 300);
}

TEST_CASE("who comes to a server in the middle of an event goes on there from what he has won at home")
{
    const TemporaryFolder data, serverData;
    std::atomic<int64_t> date = FakeClocks().utcTicks;
    GameServer server({.folder = serverData.path, .clock = [&date] { return DateTime{date}; }, .waitsForDisk = false});
    const DriverOptions atHome{.data = data.path, .autopilot = true, .editTables = ForgetRowsAfter<TimedEventMetaVask, 2>};
    DriverOptions away = atHome;
    away.server = server.address();
    // Starts and leaves at once, so that the server has an account for the row below; with none,
    // the SELECT would insert nothing.
    Customer{away};
    server.WithDatabase([](Sql& sql)                   // he has been in an earlier event there
    {
        sql.Run("INSERT INTO eventRuns (account, opensAt, eventId, progress, isClosed) SELECT id, 1, 1, '{}', 1 FROM accounts");
    });
    {
        EventPlayer player(1, atHome);
        player.Enter();
        player.WinStages(2);
        // The server's date is moved to the one at home, so that both are in the same event.
        date = player.clocks.utcTicks;
    }
    // The first visit takes over two wins from home and finds stage 3. The second has to find 4:
    // starting again from what was won at home would give 3.
    for (int stage = 3; stage <= 4; ++stage)
    {
        EventPlayer guest(1, away);
        REQUIRE(guest.event());
        CHECK(guest.event()->IsState(TimedEventEventState::STARTED));
        CHECK(guest.event()->GetCurrentStageId() == stage);
        guest.Enter();
        guest.WinStages(1);
    }
}
