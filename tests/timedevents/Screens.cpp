// Timed events as the player meets them: through their screens, against the game's own server.
#include "app/ServerLink.h"
#include "campaign/CampaignEvents.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/device/LocalServices.h"
#include "playtester/Career.h"
#include "race/RaceManager.h"
#include "raceui/RaceStates.h"
#include "server/GameServer.h"
#include "services/PlatformServices.h"
#include "store/Store.h"
#include "timedevents/EventPlayer.h"

namespace
{
// Works the screens with one chosen device, so that the same test can run by mouse, keys or
// gamepad. After a press it waits until the interface is unlocked again, so the next step never
// meets a screen that is still changing.
struct EventVisitor : EventPlayer
{
    // Nothing here opens the poster: it has to come by itself, once interruptions are allowed and
    // the server has told of the event.
    void AwaitPoster()
    {
        Service<SalesService>().interrupts = true;
        Service<TimedEventManager>().EventState([](auto&) {}, {});
        Await("UITimedEventEnterBannerContext");
    }

    using EventPlayer::EventPlayer;

    void Await(const char* screen)
    {
        // A wait that fails then names the screen that did not come.
        INFO(screen);
        REQUIRE(RunUntil([screen] { return IsOpen(screen) && !GameUI::IsLocked(); }, 60));
        Run(0.3f);
    }

    void Tap(std::string_view widget)
    {
        Press(widget, device);
        // The press needs a moment to lock the interface. Without this the wait below could pass
        // before anything has begun.
        Run(0.1f);
        REQUIRE(RunUntil([] { return !GameUI::IsLocked(); }, 60));
        Run(0.3f);
    }

    void OpenDay(int number)
    {
        // A day that is open already is taken for the right one, whatever its number; a caller who
        // wants another has to go back first.
        if (!IsOpen("UITimedEventDayContext"))
            Tap(fmt::format("day{}/openDay", number));
    }

    // The summary is replaced only once the race has ended, so that the race's own result does not
    // overwrite it, and before the event's result screen has been awaited. A test can thus win or
    // lose without driving.
    void EndRaceAs(bool isWon)                         // the race that is loading
    {
        REQUIRE(RunUntil<RacePlayState>(30));
        RaceGameCtx::instance->raceManager->EndRace();
        REQUIRE(RunUntil<RaceEndState>(5));
        *RaceSummary::current = {.isCompletionSuccessful = isWon};
    }

    void BuyPartsUpTo(int rating)                      // in the event's garage
    {
        while (event()->GetCarRating() < rating)
        {
            const int before = event()->GetCarRating();
            // The cards are named after the parts, so the weakest part gives the name of its card.
            const std::string card = "card-" + std::string(ToString(WeakestPart()));
            Tap(card);
            if (event()->GetCarRating() == before)     // a click only selects
                Tap("stateBuy/buy");
            // Without a higher rating the loop would go on for ever, so a purchase that changes
            // nothing stops the test here.
            REQUIRE(event()->GetCarRating() > before);
            Run(2);
        }
    }

    // From the event's map or the day to the race of the current stage, by way of the garage if the car is too slow.
    void StartCurrentStage()
    {
        const TimedEventStageMeta stage = StageOf(event()->GetCurrentStageId());
        const std::string card = fmt::format("stage{}", stage.number);
        OpenDay(stage.dayNumber);
        Tap(card);
        // The way back from the garage ends on the event's map, so the day and the stage have to
        // be opened again.
        if (event()->GetCarRating() < stage.carRatingMin)
        {
            Tap("UITimedEventNavigatorContext/garageButton");
            Await("UITimedEventGarageContext");
            BuyPartsUpTo(stage.carRatingMin);
            GoBack();
            Await("UITimedEventContext");
            OpenDay(stage.dayNumber);
            Tap(card);
        }
        if (resources().tickets == 0)
        {
            // Without a ticket this button leads to the tickets instead of a race. Three hours
            // bring new ones, and going back shows the button again.
            Tap("start");
            REQUIRE(IsOpen("UITimedEventTicketsContext"));
            Wait(3 * hour);
            GoBack();
        }
        // Not Tap, which would wait for an unlocked interface: a race may be loading now, or an
        // error may come. What to wait for is up to the caller.
        Press("start", device);
    }

    void WinCurrentStage()
    {
        StartCurrentStage();
        EndRaceAs(true);
        Await("UITimedEventRaceResultContext");
        CHECK(Says("verdict", "Victory"));
        // A stage that is won offers no second try.
        CHECK(!Shown("again"));
        Tap("leave");
        REQUIRE(RunUntil([] { return States::IsCurrent<TimedEventBaseState>() && !GameUI::IsLocked(); }, 30));
        Run(2);
    }

    void WinDay(int number)
    {
        for (int i = 0; i < 4; ++i)
            WinCurrentStage();
        // Only where a later day follows is there a finished day to click through. After the last
        // one the event itself ends, and the caller waits for that; it may even be gone already,
        // hence the check for null.
        if (event() && event()->currentDay > number)
        {
            Await("UITimedEventDayCompleteContext");
            CHECK(Says("titleText", fmt::format("Day {}", number)));
            Tap("ok");
            Tap("nextButton");
        }
    }
};
}

TEST_CASE_FIXTURE(EventVisitor, "a whole event through its screens")
{
    // The whole test runs three times, each time from a new player.
    SUBCASE("by mouse") { device = MenuDevice::Mouse; }
    SUBCASE("by keys") { device = MenuDevice::Keys; }
    SUBCASE("by gamepad") { device = MenuDevice::Gamepad; }

    AwaitPoster();
    Tap("enter");
    Await("UITimedEventEntryContext");
    Tap("startEvent");
    Await("UITutorMonologuePanelContext");
    // The guide may take several steps. Each has to be possible with the chosen device, or the
    // loop stops at REQUIRE.
    while (IsOpen("UITutorMonologuePanelContext"))
        REQUIRE(FollowGuide(device));
    Tap("nextButton");
    CHECK(!Shown("day2/openDay"));
    // The event has a purse of its own. The main one must stay the same through a day's wins and
    // grow only with the prize at the end.
    const int mainCoins = MoneyManager::main().totalSoft();

    WinDay(1);
    CHECK(MoneyManager::main().totalSoft() == mainCoins);

    const int gold = resources().hard;
    // Day 2 is still locked by time, and opening it early costs 15 gold after a question.
    Tap("day2/skipLockedTimer");
    Tap("UIModalWindowContext/ok");
    CHECK(resources().hard == gold - 15);
    WinDay(2);

    // Day 3 is reached by waiting instead, with the game closed. The end of day 2 has been seen
    // already and must not be shown again after the restart.
    Restart(2 * day);
    REQUIRE(RunUntil([] { return Says("timedEvent", "Day 3 of 3"); }, 30));
    Tap("timedEvent");
    Await("UITimedEventContext");
    CHECK(!IsOpen("UITimedEventDayCompleteContext"));
    WinDay(3);

    Await("UITimedEventEndedContext");
    CHECK(Says("verdict", "Champion"));
    CHECK(CarServiceManager::IsCarOwned(sidewinder));
    CHECK(MoneyManager::main().totalSoft() > mainCoins);
    // Escape must not close this screen: the next line still needs its button.
    Type("escape");
    Tap("UITimedEventEndedContext/ok");
    CHECK(States::IsCurrent<WorldMapState>());
    CHECK(Says("timedEvent", "Northern Lights Run"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventVisitor, "the result of an event's race")
{
    Enter();
    // Taken before the race starts, so that the ticket it costs shows in the comparisons below.
    const int tickets = resources().tickets, coins = resources().soft;
    StartCurrentStage();

    SUBCASE("a race that is really driven pays what its result says")
    {
        // The autopilot may win or lose. The checks therefore compare the event with the race's
        // own summary: its coins are added, and the second stage is open exactly when the race was
        // won.
        DriveToEnd();
        Await("UITimedEventRaceResultContext");
        CHECK(resources().soft == coins + RaceSummary::current->totalCoinsReward);
        CHECK((event()->currentDayStage == 2) == RaceSummary::current->isCompletionSuccessful);
    }
    SUBCASE("a lost one can be tried again, for another ticket")
    {
        EndRaceAs(false);
        Await("UITimedEventRaceResultContext");
        Tap("again");
        Press("start");
        EndRaceAs(true);
        Await("UITimedEventRaceResultContext");
        // One ticket for the lost race and one for the second try.
        CHECK(resources().tickets == tickets - 2);
        Run(1.5f);
        Type("escape");                                // leads on, as after any race
        Await("UITimedEventDayContext");
        // The focus is on the next stage, so a player with keys or a gamepad can go straight on.
        CHECK(Focus::Get() == Shown("stage2"));
    }
    SUBCASE("one that is left is lost, with its ticket")
    {
        // A race can be left only once it runs, so its loading is waited for.
        REQUIRE(RunUntil<RacePlayState>(30));
        Run(1);
        Type("escape");
        Press("exit");
        Await("UITimedEventRaceResultContext");
        CHECK(Says("verdict", "Defeat"));
        CHECK(!Says("UITimedEventRaceResultContext", "Time is up"));
        // Leaving is reported exactly once; a second report could cost more than the one ticket
        // checked below.
        CHECK(network.Count("/event/teRaceCancel") == 1);
        CHECK(resources().tickets == tickets - 1);
    }
    SUBCASE("whoever still steers when it comes moves nothing")
    {
        EndRaceAs(false);
        Await("UITimedEventRaceResultContext");
        // Six presses at 0.2 seconds cover the first 1.2 seconds of the screen, in which the focus
        // must stay on "leave". A second later the same key has to move it to "again".
        for (const char* key : {"leftArrow", "rightArrow", "leftArrow", "upArrow", "leftArrow", "leftArrow"})
        {
            Type(key);
            Run(0.2f);
            CHECK(Focus::Get() == Shown("leave"));
        }
        Run(1);
        Type("leftArrow");
        CHECK(Focus::Get() == Shown("again"));
    }
    SUBCASE("it is skipped for gold, and by way of the shop when that is short")
    {
        EndRaceAs(false);
        Await("UITimedEventRaceResultContext");
        Tap("raceSkip");
        REQUIRE(IsOpen("UITimedEventShopContext"));
        // Counted before the purchase, which brings 30 gold. The skip is then paid from that sum.
        const int gold = resources().hard + 30;
        Tap("racing.event_hard_1/itemPrice");
        Tap("confirmPurchase");
        Await("UIModalWindowContext");
        Tap("UIModalWindowContext/ok");
        REQUIRE(RunUntil([&] { return resources().hard == gold; }, 30));
        GoBack();
        Tap("raceSkip");
        CHECK(resources().hard == gold - StageOf(1).skipCostInHard);
        Await("UITimedEventDayContext");
        CHECK(event()->currentDayStage == 2);
    }
    SUBCASE("without the server it asks, and pays once when that is back")
    {
        EndRaceAs(true);
        // Broken only after the race, so that the start gets through. The server counts the result
        // and its answer is lost; asking again has to show the victory and must not pay the reward
        // twice.
        network.Break(Trouble::AnswerLost, "/event/teRaceFinish");
        Await("UIModalWindowContext");
        network.Mend();
        Tap("UIModalWindowContext/ok");
        CHECK(Says("verdict", "Victory"));
        CHECK(resources().soft == coins + StageOf(1).reward.soft);
    }
    SUBCASE("or lets the player go")
    {
        EndRaceAs(true);
        // Here the request itself does not arrive, so the player is told that the race is not
        // counted yet, and may go to the map instead of waiting.
        network.Break(Trouble::Gone);
        Await("UIModalWindowContext");
        CHECK(Says("UIModalWindowContext", "not counted yet"));
        Tap("UIModalWindowContext/cancel");
        CHECK(RunUntil<WorldMapState>(10));
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventVisitor, "an event's race that cannot begin says what to do, and begins once the server is back")
{
    Enter();
    for (const Trouble trouble : {Trouble::Gone, Trouble::CutOff, Trouble::LoginPage})
    {
        CAPTURE(int(trouble));
        // Only the start of a race fails, so the way there, with its garage and purchases, still
        // works.
        network.Break(trouble, "teRaceStart");
        // The first time the way leads from the event's map. Afterwards the stage is still open
        // with its button, and pressing that is enough: the error has to leave the player where he
        // was.
        Shown("start") ? Press("start", device) : StartCurrentStage();
        Await("UIModalWindowContext");
        CHECK(Says("UIModalWindowContext/title", "Error"));
        CHECK(Says("UIModalWindowContext/message", "Check your connection"));
        Tap("UIModalWindowContext/ok");
        network.Mend();
    }
    // Every answer is replaced by this error, which has its own message; a full disk is no matter
    // of the connection. The forging ends before the last press, which has to start the race.
    network.forge = [](std::string& answer) { answer = R"({"e":{"code":"server_full"}})"; };
    Press("start", device);
    Await("UIModalWindowContext");
    network.forge = {};
    CHECK(Says("UIModalWindowContext/message", "Your disk is full"));
    Tap("UIModalWindowContext/ok");
    Press("start", device);
    CHECK(RunUntil<RacePlayState>(30));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventVisitor, "where the server no longer knows that he takes part, he can take part again")
{
    for (const bool hearsOfIt : {true, false})         // before he presses
    {
        CAPTURE(hearsOfIt);
        Enter();
        // The server forgets that he takes part while the game still believes it. In the first
        // round the game learns this by asking for the state, in the second only from the refused
        // race; both have to lead to the entry.
        Service<ServerLink>().ownServer()->WithDatabase([](Sql& sql) { sql.Run("DELETE FROM eventRuns"); });
        if (hearsOfIt)
            manager().EventState({}, {});
        else
            StartCurrentStage();
        REQUIRE(RunUntil<TimedEventEntryState>(10));
        Run(1);
        Enter();
        StartCurrentStage();
        REQUIRE(RunUntil<RacePlayState>(30));
        // Leaves the running race, so that the next round begins from the map.
        Restart();
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventVisitor, "the event's money in its screens")
{
    Enter();
    // A copy, since resources() refers to the event's own values, which change during the test.
    const TimedEventResources before = resources();

    SUBCASE("the exchange stops at the gold that he has")
    {
        Tap("eventCoins");
        // Ten more than he has would be too many: the question is declined, and the amount stays
        // at all his gold. At 200 coins each, 10 gold then give 2000 coins.
        Tap("plusTen");
        Tap("UIModalWindowContext/cancel");
        CHECK(Words("hardCountText") == std::to_string(before.hard));
        Tap("exchange");
        CHECK(resources().soft == before.soft + before.hard * 200);
        CHECK(!IsOpen("UITimedEventExchangeContext"));

        Tap("eventCoins");                             // with none left it leads to the shop, and asks the server nothing
        Tap("exchange");
        CHECK(IsOpen("UITimedEventShopContext"));
        // The second try found no gold and must not have reached the server.
        CHECK(network.Count("/event/teHardExchange") == 1);
    }
    SUBCASE("a skip that he cannot pay leads to the shop, and works afterwards")
    {
        OpenDay(1);
        int selected = 0;
        const Subscription heard = GlobalEventSystem<StageSelectedEvent>::Subscribe([&selected](auto&) { ++selected; });
        Tap("stage1");
        CHECK(selected == 1);                          // the story may have something to say of it
        Tap("raceSkip");
        Tap("racing.event_hard_1/itemPrice");
        Tap("confirmPurchase");
        Await("UIModalWindowContext");
        Tap("UIModalWindowContext/ok");
        REQUIRE(RunUntil([&] { return resources().hard == before.hard + 30; }, 30));
        GoBack();
        // With enough gold the skip fails for want of a connection, so the error has to be shown
        // and not the shop. Once the server is back, the same button works.
        network.Break(Trouble::Gone);
        Tap("raceSkip");
        CHECK(Says("UIModalWindowContext/message", "Check your connection"));
        Tap("UIModalWindowContext/ok");
        network.Mend();
        Tap("raceSkip");
        CHECK(IsOpen("UITimedEventDayContext"));
        CHECK(event()->currentDayStage == 2);
    }
    SUBCASE("tickets are refilled for gold")
    {
        // A race costs a ticket, so there is one to refill; with five of five the button is
        // hidden.
        WinStages(1);
        Tap("tickets");
        Tap("repairToFull");
        CHECK(Says("currentTicketsBadge", "5 of 5"));
        CHECK(!Shown("repairToFull"));
        CHECK(resources().hard == before.hard - 10);
    }
    SUBCASE("only a video that is watched to its end shortens the wait for a ticket")
    {
        WinStages(1);
        Tap("tickets");
        // The skipped video comes first and has to leave more than 1440 seconds. After a watched
        // one the wait would be short already, and the check for the skipped one would fail.
        for (const AdResult outcome : {AdResult::Skipped, AdResult::Shown})
        {
            // Stands in for the advertisement and answers at once with the wanted outcome.
            PlatformServices::answers().playAd = [outcome](AdKind, auto answer) { answer(outcome); };
            Tap("reduceTimeLeftButton");
            Run(3);
            CHECK((resources().ticketsTimeLeftSeconds <= 1440) == (outcome == AdResult::Shown));
        }
    }
    SUBCASE("a part that the server never hears of is taken off again")
    {
        const int rating = event()->GetCarRating();
        Tap("eventGarage");
        Await("UITimedEventGarageContext");
        network.Break(Trouble::Gone);
        Tap("stateBuy/buy");
        // The part was fitted before the server answered. Rating, coins and the buy button all
        // have to be as before.
        CHECK(event()->GetCarRating() == rating);
        CHECK(resources().soft == before.soft);
        CHECK(Says("UIModalWindowContext/message", "Check your connection"));
        Tap("UIModalWindowContext/ok");
        CHECK(Shown("stateBuy/buy"));
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventVisitor, "without the server, who would spend event gold is told so, and led to no shop")
{
    Enter();
    // The widgets on the way to spending gold, the spending one last. The server goes only just
    // before that one, so the screens on the way still open.
    std::vector<const char*> way;
    SUBCASE("on the exchange") { way = {"eventCoins", "exchange"}; }
    SUBCASE("on tickets")
    {
        WinStages(1);
        way = {"tickets", "repairToFull"};
    }
    SUBCASE("to open a day earlier")
    {
        // Four wins finish the first day, and only then can the next be opened early; the finished
        // day has to be clicked away first.
        WinStages(4);
        Await("UITimedEventDayCompleteContext");
        Tap("ok");
        Tap("nextButton");
        way = {"day2/skipLockedTimer", "UIModalWindowContext/ok"};
    }
    const int gold = resources().hard;
    for (const char* widget : way)
    {
        if (widget == way.back())
            network.Break(Trouble::Gone);
        Tap(widget);
    }
    CHECK(Says("UIModalWindowContext/message", "Check your connection"));
    CHECK(!IsOpen("UITimedEventShopContext"));
    CHECK(resources().hard == gold);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventVisitor, "from the event's garage the player comes back to his day")
{
    Enter();
    WinStages(3);
    OpenDay(1);
    Tap("eventGarage");
    Await("UITimedEventGarageContext");

    SUBCASE("by the back button") { GoBack(); }
    SUBCASE("or by a race that pays again, when he is out of coins")
    {
        // Buys until the server refuses or the screen shows that the coins are short, whichever
        // comes first.
        while (BuyPart(WeakestPart()) == "" && !Shown("stateNoMoney/buy"))
            Run(2);
        Tap("stateNoMoney/buy");
        CHECK(Shown("source2"));                       // all that he has won, the latest first
        // Three races are won, so the third is source0 and the first is source2.
        CHECK(Says("source0", "Day 1, race 3"));
        Tap("source0");
        Await("UITimedEventDayContext");
        CHECK(Focus::Get() == Shown("stage3"));
    }
    // Both ways have to end on the day, and from there two steps back lead over the event's map to
    // the world map.
    Await("UITimedEventDayContext");
    GoBack();
    GoBack();
    CHECK(States::IsCurrent<WorldMapState>());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventVisitor, "an event that runs out offers its car to one who got far")
{
    Enter();
    WinStages(4);
    // By now the event is over. Four wins are not all of it, so the car is offered for sale and
    // not given.
    Wait(5 * day);
    Await("WorldMapState");
    CHECK(Says("timedEvent", "Collect your prize"));
    Tap("timedEvent");
    Await("UITimedEventEndedContext");
    Tap("UITimedEventEndedContext/ok");
    // The offer cannot be closed at first, and Escape must not get round that. Two seconds later
    // the button is there, and the first subcase uses it.
    CHECK(!Shown("closeButton"));
    Type("escape");
    Run(2);

    bool buys = false;
    SUBCASE("he refuses") { Tap("closeButton"); }
    SUBCASE("he only wants to get on") { Career(*this, 1).GoToMap(); }
    SUBCASE("he buys it")
    {
        buys = true;
        Tap("offerCard/itemPrice");
        Tap("confirmPurchase");
    }
    Run(2);
    // Not every one of the three ways ends with a message, so it is closed only if it is there.
    if (Shown("UIModalWindowContext/ok"))
        Tap("UIModalWindowContext/ok");
    CHECK(States::IsCurrent<WorldMapState>());
    CHECK(CarServiceManager::IsCarOwned(sidewinder) == buys);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventVisitor, "the champion hears of the keys, unless the car is in his garage already")
{
    const char* words = "the keys";
    SUBCASE("it is new to him") {}
    SUBCASE("he has one")
    {
        CarServiceManager::TrySetCarPurchased(sidewinder, true);
        words = "one of those already";
    }
    Enter();
    // Twelve wins are the whole event, three days of four stages; the waits for locked days are
    // made by PrepareStage.
    WinStages(12);
    Enter();
    Await("UITimedEventEndedContext");
    CHECK(Says("endStory", words));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventVisitor, "the poster of an event waits for the race that opens events")
{
    int& gate = GlobalParams::current.general.timedEventUnlockStageId;
    // The player has already won the stage that opens events, so the gate is moved to another one
    // for a while. The old value is kept, because these parameters are global and have to be put
    // back.
    const int opened = std::exchange(gate, 1);
    Service<SalesService>().interrupts = true;
    Service<TimedEventManager>().EventState([](auto&) {}, {});
    Run(60);
    // A whole minute with interruptions allowed: only the gate can still hold the poster back.
    CHECK(!IsOpen("UITimedEventEnterBannerContext"));
    Tap("story");
    gate = opened;                                     // by a race there
    WorldMapRootState::OpenWorldMap();
    CHECK(RunUntil([] { return IsOpen("UITimedEventEnterBannerContext"); }, 5));
}

TEST_CASE_FIXTURE(EventVisitor, "the poster of an event comes once, and goes when the event starts without the player")
{
    AwaitPoster();
    SUBCASE("put off, the calendar leads in")
    {
        Tap("cancel");
        // An hour later the event is still open to him, and yet the poster must not come a second
        // time. The calendar on the map remains as the way in.
        Wait(hour);
        Run(5);
        CHECK(!IsOpen("UITimedEventEnterBannerContext"));
        Tap("timedEvent");
        CHECK(Says("currentCard", "Red Canyon Week"));
        CHECK(Says("nextCard", "Northern Lights Run"));
        Tap("currentCard");
        Await("UITimedEventEntryContext");
    }
    SUBCASE("left open")
    {
        // Two days pass with the poster open and the player not taking part, so it has to close by
        // itself.
        Wait(2 * day);
        CHECK(!IsOpen("UITimedEventEnterBannerContext"));
    }
    CHECK(errors == 0);
}
