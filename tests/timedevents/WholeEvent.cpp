// Whole events against the real server, in good weather and bad.
#include "app/ServerLink.h"
#include "economy/Economy.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/stores/Preferences.h"
#include "garage/Garage.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "server/GameServer.h"
#include "server/Visitor.h"
#include "services/PlatformServices.h"
#include "store/PurchaseMetaInfo.h"
#include "store/Store.h"
#include "support/Folder.h"
#include "timedevents/EventPlayer.h"
#include "timedevents/TimedEventSaveData.h"
#include "timedevents/TimedEventStageMetaWrapper.h"

namespace
{
// Each of his steps meets the trouble first, and he simply does it again.
struct TroubledPlayer : EventPlayer
{
    // Empty means that the network holds, and each step is taken once.
    std::optional<Trouble> trouble;
    // Ends the game after each step, so the next one has to work from what was stored. It can be
    // combined with a trouble.
    bool restarts = false;

    void RestartAndEnter()
    {
        Restart();
        Run(0.5f);
        Enter();
    }

    // With a trouble set, the step runs twice: it must fail while the named request is broken,
    // without leaving the screen locked, and succeed once the network is mended. The step must
    // therefore be something that can be repeated, and a lost answer must not make it count double
    // on the server.
    void Take(const std::function<std::string()>& step, const char* request)
    {
        if (trouble)
        {
            network.Break(*trouble, request);
            CHECK(step() != "");
            network.Mend();
            CHECK(!GameUI::IsLocked());
        }
        // The text is compared through std::string, since two char pointers would compare only
        // their addresses. This second break lies under the repeated step, which must succeed all
        // the same; the reward's confirmation may fail without spoiling the finish.
        if (trouble && request == std::string("teRaceFinish"))         // and so does the day's reward that it may bring
            network.Break(*trouble, "teConfirmRewardClaimed");
        REQUIRE(step() == "");
        network.Mend();
        Run(trouble ? 11 : 0);
        if (restarts)
            RestartAndEnter();
        else if (trouble)
            Wait(0);
    }

    // Start and finish are two steps, each with its own trouble. Every result claims a bonus of
    // 100 coins, which the final sum of the whole event includes.
    void TakeRace(int stageId, bool wins)
    {
        Take([=, this] { return StartRace(stageId); }, "teRaceStart");
        if (restarts)                                  // the race has gone with the game
            REQUIRE(StartRace(stageId) == "");
        Take([=, this] { return FinishRace({.isCompletionSuccessful = wins, .bonusCoinsReward = 100}); }, "teRaceFinish");
    }

    // Buys parts until the car meets the stage's minimum rating, then wins the race. The rating is
    // read again on each turn, because each part raises it.
    void TakeStage(int stageId)
    {
        while (event()->GetCarRating() < StageOf(stageId).carRatingMin)
            Take([this, kind = WeakestPart()] { return BuyPart(kind); }, "teSetCarProfile");
        TakeRace(stageId, true);
    }

    // The first try runs into the broken request and has to end on the world map with the screen
    // free; the second goes through. Without a trouble there is only the second.
    void EnterInSpiteOf(const char* request)
    {
        if (trouble)
        {
            network.Break(*trouble, request);
            Enter();
            CHECK(RunUntil<WorldMapState>(60));
            CHECK(!GameUI::IsLocked());
            network.Mend();
        }
        restarts ? RestartAndEnter() : Enter();
    }
};
}

// The troubles differ, the expected numbers do not: every check is the same for all rows, except
// for the car that is selected at the end. A request that was counted twice or lost would show in
// the tickets, the tries or the money.
TEST_CASE("a whole event ends the same, whatever goes wrong on the way")
{
    const struct { const char* name; std::optional<Trouble> trouble; bool restarts; } cases[] = {
        {"nothing", {}, false},
        {"a restart after each step", {}, true},
        {"each answer is lost", Trouble::AnswerLost, false},
        {"each answer is lost, and a restart", Trouble::AnswerLost, true},
        {"the server is gone at each step", Trouble::Gone, false},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        TroubledPlayer player;
        player.trouble = c.trouble;
        player.restarts = c.restarts;
        constexpr int fastest = 12;                    // the Firecrest
        // Only the rows with restarts own this car, which is what makes the selected car at the
        // end come out differently.
        if (c.restarts)
            CarServiceManager::TrySetCarPurchased(fastest, true);
        // What the player had before, since all the rewards below are counted as differences.
        const int coins = player.wallet().totalSoft(), gold = player.wallet().totalHard();
        const int crates = player.inventory().GetCount("container_11"), cases = player.inventory().GetCount("container_12");

        player.EnterInSpiteOf("teEnter");
        REQUIRE(States::IsCurrent<TimedEventState>());
        // One race is lost on purpose. With the four wins that follow, it uses up the five tickets
        // and gives stage 1 its second try.
        player.TakeRace(1, false);
        for (int stage = 1; stage <= 4; ++stage)
            player.TakeStage(stage);
        CHECK(player.resources().tickets == 0);
        CHECK(player.event()->statistics.GetNumberOfTries(1) == 2);
        CHECK(player.resources().hard == 10 + 2 + 10);

        CHECK(player.event()->FindDay(2)->IsState(TimedEventDayState::LOCKED_BY_TIMER));
        // Opens the second day for 15 gold instead of waiting for it.
        player.Take([&] { return player.Do([&](auto done, auto failed) { player.manager().DayLockedTimerSkip(done, failed); }); }, "teDayLocked");
        CHECK(player.resources().hard == 22 - 15);
        CHECK(player.StartRace(5) == GameErrors::TE_STAGE_WRONG);
        // One ticket takes 1800 seconds, so two hours bring four, just enough for stages 5 to 8.
        player.Wait(2 * player.hour);
        CHECK(player.resources().tickets == 4);
        for (int stage = 5; stage <= 8; ++stage)
            player.TakeStage(stage);

        player.Wait(2 * player.day);
        // Stops one stage short, so that the state before the end of the event can be looked at.
        for (int stage = 9; stage <= 11; ++stage)
            player.TakeStage(stage);
        // Buys what the last stage needs. After all these purchases the wallet, the garage and the
        // car's own upgrades must still be untouched, because the event keeps its money and parts
        // apart until it closes.
        player.PrepareStage();
        CHECK(player.wallet().totalSoft() == coins);
        CHECK(player.wallet().totalHard() == gold);
        CHECK(!CarServiceManager::IsCarOwned(player.sidewinder));
        for (const int car : {player.pico, player.sidewinder})
            CHECK(Service<UpgradeService>().main.GetCarPrefs(car).upgrades.GetInstalledUpgradeLevel(UpgradeName::Turbo) == 0);

        // Wins the twelfth stage and with it the event, but pays nothing yet; the payment comes
        // with the entry below.
        player.WinStages(1);
        CHECK(States::IsCurrent<WorldMapState>());
        player.EnterInSpiteOf("teEnded");
        CHECK(States::IsCurrent<TimedEventEndedState>());
        // What was paid must survive a restart, and must not be paid again by it.
        player.Restart();
        player.Run(1);

        // Earned is 600 + 18300 + 1200 + 3000 = 23100 and spent is 8 * 2100 = 16800, so 6300 coins
        // go over to the wallet.
        constexpr int earned = 600 + 18300 + 12 * 100 + 1000 + 2000, spent = 8 * (300 + 600 + 1200);
        CHECK(player.wallet().totalSoft() == coins + earned - spent);
        // The 15 gold for the skipped timer is taken off again, which leaves 26 more than before.
        CHECK(player.wallet().totalHard() == gold + 10 + 3 * 2 + 10 + 15 - 15);
        CHECK(player.inventory().GetCount("container_11") == crates + 1);
        CHECK(player.inventory().GetCount("container_12") == cases + 1);
        CHECK(CarServiceManager::IsCarOwned(player.sidewinder));
        CHECK(Economy::lastSelectedCarId() == (c.restarts ? fastest : player.sidewinder));     // the prize only if it is the better car
        // Drawings are for those who did not finish; the car itself was won here.
        CHECK(player.inventory().GetCount("car_drawing_6") == 0);
        CHECK(Service<UpgradeService>().GetInstalledUpgradeLevel(player.sidewinder, UpgradeName::Turbo) == 3);
        CHECK(Service<UpgradeService>().GetInstalledUpgradeLevel(player.sidewinder, UpgradeName::Clutch) == 5);
        // Once it has been paid out the event is gone, and the other one is the next to come.
        CHECK(!player.event());
        CHECK(player.manager().eventWrapper().futureEvents.at(0).id == 2);
        CHECK(player.errors == 0);
    }
}

TEST_CASE("the autopilot wins each event with no more parts than its stages ask for")
{
    // The ids come from the game's own tables, so an added event is tested as well. The Driver
    // that loads them lives only in the inner block and is gone before the first player is made.
    std::vector<int> eventIds;
    {
        const Driver tables({.offline = true});
        for (const TimedEventMetaVask& row : BaseModel::QueryAll<TimedEventMetaVask>())
            eventIds.push_back(row.eventData.id);
    }
    for (const int eventId : eventIds)
    {
        EventPlayer player(eventId, {.autopilot = true});
        player.Enter();
        // Counts the tries at one stage, not in the whole event: a win sets the counter to 0, and
        // the loop's increment makes it 1 for the next stage.
        for (int tries = 1; !player.event()->IsState(TimedEventEventState::ENDED); ++tries)
        {
            player.PrepareStage();
            // Read before the race, to compare the two purses afterwards: the race may pay into
            // the event's but not into the wallet.
            const int stageId = player.event()->GetCurrentStageId(), coins = player.wallet().totalSoft(), soft = player.resources().soft;
            INFO("event ", eventId, " stage ", stageId);
            REQUIRE(tries <= 15);                      // a slide may fail him a few times in a row
            REQUIRE(player.StartRace(stageId) == "");
            // The race is put together and loaded by hand here, from the stage and the car of the
            // event.
            const auto race = TimedEventStageMetaWrapper::Create(*player.event()->GetStage(stageId), player.event());
            CarSelection::SetRaceSelectedCarId(player.event()->carId(), true);
            RaceContextData::RememberRace(race, player.event()->campaignId());
            LoadRace();
            REQUIRE(player.RunUntil<RacePlayState>(30));
            CHECK(RaceGameCtx::playerCarId() == player.event()->carId());
            // The race must be driven with the event's parts, not with those of the player's
            // garage.
            CHECK(Economy::GetOveralCarRating(RaceGameCtx::playerCarId()) == player.event()->carProfile.carRating);
            REQUIRE(player.RunUntil<RaceResultState>(400));
            REQUIRE(player.Do([&](auto done, auto failed) { player.manager().GetRaceFinishResults(done, failed); }) == "");
            CHECK(player.wallet().totalSoft() == coins);
            // Every fourth stage completes a day, whose reward would be mixed into the sum.
            if (stageId % 4 != 0)                      // else the day pays too
                CHECK(player.resources().soft == soft + RaceSummary::current->totalCoinsReward);
            if (RaceSummary::current->isCompletionSuccessful)
                tries = 0;
            WorldMapRootState::OpenWorldMap();
            REQUIRE(player.RunUntil<WorldMapState>(30));
            // The race ends on the world map, so he has to go back into the event unless that was
            // its last stage.
            if (!player.event()->IsState(TimedEventEventState::ENDED))
                player.Enter();
        }
        CHECK(player.errors == 0);
    }
}

TEST_CASE("an event that runs out pays for the days that were completed, and offers its car")
{
    // Four stages make a day and each completed day pays 5 drawings: 3 stages give none, 4 give 5,
    // and 11 give 10, because the third day is not complete.
    const struct { int stages, drawings; bool isOffered; } cases[] = {{3, 0, false}, {4, 5, true}, {11, 10, true}};
    for (const auto& c : cases)
    {
        INFO(c.stages);
        EventPlayer player(2);
        player.Enter();
        player.WinStages(c.stages);
        player.Wait(9 * player.day);                   // the next event is on by now, and waits behind it
        // Held before the next entry closes the event, for after that player.event() is already
        // the following one, while the offer is still asked from this one.
        const TimedEventPtr ended = player.event();
        REQUIRE(ended->id == 2);
        player.Enter();
        CHECK(player.inventory().GetCount("car_drawing_7") == c.drawings);
        CHECK(player.event()->id == 1);

        const auto offer = ended->GetEndedOffer();
        REQUIRE(bool(offer) == c.isOffered);
        if (!offer)
            continue;
        const TemporaryFolder career;
        // With this other profile in use the same event must make no offer. The empty path
        // switches back, and has to do so before the folder goes away at the end of the turn.
        UseCopyOfProfile(career.path);                 // as on a server with content of its own
        CHECK(!ended->GetEndedOffer());
        UseCopyOfProfile({});
        CHECK(offer->carId == player.aurora);
        // The store item itself names no car. Which car is bought, and with which parts, comes
        // from the offer and the purchase information.
        CHECK(PurchaseService::FindStoreItem(offer->storeItemId)->carId == -1);
        CHECK(ShopManager::OnBoughtItem({offer.get(), PurchaseMetaInfo::Create(player.aurora, 2, ended->carProfile)}));
        CHECK(player.RunUntil<WorldMapState>(1));
        CHECK(CarServiceManager::IsCarOwned(player.aurora));
        CHECK(Economy::GetOveralCarRating(player.aurora) == ended->carProfile.carRating + 3 * 9);  // three kinds at their best
        CHECK(player.errors == 0);
    }
}

TEST_CASE_FIXTURE(EventPlayer, "an event's reward is paid also when the server has forgotten the event by then")
{
    Enter();
    WinStages(4);
    Wait(5 * day);
    // The total is taken before the event closes. The event's soft money moves into the wallet, so
    // this is what the wallet must hold in the end.
    const int coins = wallet().totalSoft() + resources().soft;
    // The end cannot be reported, so the event stays behind in the save data as one that is still
    // to be closed.
    network.Break(Trouble::Gone, "teEnded");
    Enter();
    REQUIRE(Record<TimedEventSaveData>().closingEvent);
    // Another id makes it an event that the server does not know. It must be saved, as the restart
    // reads it again.
    Record<TimedEventSaveData>().closingEvent->id = 4711;
    Record<TimedEventSaveData>().Save();
    network.Mend();
    // The first start closes the event, pays and tells the player; the second must show nothing
    // and leave the amounts as they are, which proves that it was paid once.
    for (int start = 0; start < 2; ++start)
    {
        Restart();
        Run(2);
        CHECK((Shown("ok") != nullptr) == (start == 0));
        CHECK(inventory().GetCount("car_drawing_6") == 5);
        CHECK(wallet().totalSoft() == coins);
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(EventPlayer, "who owns the event's car is paid in money, and in drawings of another")
{
    // The car has to be his before he enters, so that the server counts him as its owner.
    CarServiceManager::TrySetCarPurchased(sidewinder, true);
    Run(15);                                           // the profile is uploaded
    Enter();
    WinStages(4);
    Wait(5 * day);
    const int coins = wallet().totalSoft() + resources().soft;
    Enter();
    // One completed day, as in the test above, but the drawings of his own car are replaced by
    // 15000 coins and 3 drawings of another.
    CHECK(wallet().totalSoft() == coins + 15000);
    CHECK(inventory().GetCount("car_drawing_6") == 0);
    CHECK(inventory().GetCount("car_drawing_8") == 3);
}

// Changes the database behind the game's back, without any request, so the game learns of it only
// from later answers.
static void OnServer(const char* change)
{
    Service<ServerLink>().ownServer()->WithDatabase([change](Sql& sql) { sql.Run(change); });
}

TEST_CASE_FIXTURE(EventPlayer, "a subscriber has his tickets also where the server knows nothing of his subscription")
{
    PlatformServices::answers().purchase = {};         // he pays without being asked
    ShopManager::Buy({SubscriptionManager::GetMonthlyStoreItem()}, {}, {}, false);
    REQUIRE(RunUntil([] { return SubscriptionManager::IsSubscribed(); }, 60));
    Run(1);
    Enter();
    const char* lost[] = {"DELETE FROM purchases", "UPDATE purchases SET account = account + 1"};      // a backup; another address
    for (const char* change : lost)
    {
        // The order of the two changes matters: the update finds a row only if the game has
        // reported its purchase again after the deletion.
        OnServer(change);
        Restart();
        Run(5);
        // A day is time enough to fill the tickets up to the subscriber's 7.
        Wait(day);
        CHECK(resources().tickets == 7);
    }
}

TEST_CASE_FIXTURE(EventPlayer, "who shows somebody else's subscription takes no tickets from its owner")
{
    PlatformServices::answers().purchase = {};
    ShopManager::Buy({SubscriptionManager::GetMonthlyStoreItem()}, {}, {}, false);
    REQUIRE(RunUntil([] { return SubscriptionManager::IsSubscribed(); }, 60));
    Run(1);
    Enter();
    const std::string paid = PlatformServices::Get().store->SubscriptionTransaction();         // which every server hears that he plays on
    const Visitor stranger{Service<ServerLink>().ownServer()->address()};
    // A second account on the same server, which then sends the owner's transaction as its own.
    const std::string token = stranger.SignIn(std::string(32, 's')).svLoginToken;
    // The requests are answered with success, so the stranger cannot be told apart by the answer;
    // what counts is that the owner keeps his 7 tickets.
    for (const RequestRow& request : {Requests::PURCHASES_CONFIRM_RECEIVE, Requests::TE_SET_PRIVILEGES})
        CHECK(stranger.Post(request.path, {{"svLoginToken", token}, {"value", "True"}, {"transactionId", paid}}).Succeeded());
    Wait(day);
    CHECK(resources().tickets == 7);

    OnServer("DELETE FROM purchases");                 // on another one the stranger is first, and says that it is over
    CHECK(stranger.Post(Requests::PURCHASES_SUBSCRIPTION.path,
                        {{"svLoginToken", token}, {"transactionId", paid}, {"secondsLeft", "-2000000000"}}).Succeeded());
    // Now the owner comes back to a server where the stranger has already claimed the transaction
    // and called it expired. His own report must still win.
    Restart();
    Run(5);
    Wait(day);
    CHECK(resources().tickets == 7);
}

TEST_CASE("event gold for money arrives once")
{
    // comesTooLate lets the event run out between the order and the payment, and isForgotten also
    // removes the purchase from the server before the gold is delivered to the next event.
    const struct { const char* name; std::optional<Trouble> trouble; bool restarts, comesTooLate, isForgotten; } cases[] = {
        {"at once", {}, false, false, false},
        {"the server is gone", Trouble::Gone, false, false, false},
        {"the answer is lost", Trouble::AnswerLost, false, false, false},
        {"the answer is lost, and the game ends", Trouble::AnswerLost, true, false, false},
        {"the event has run out meanwhile", {}, false, true, false},
        {"the same, and the server has gone back to a backup", {}, false, true, true},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        EventPlayer player;
        player.Enter();
        // Broken only after the entry, so that the trouble meets the delivery of the gold and
        // nothing before it.
        if (c.trouble)
            player.network.Break(*c.trouble, "teHardAdd");
        ShopManager::Buy({PurchaseService::FindStoreItem("racing.event_hard_2")}, {}, {}, false);
        player.AwaitControl("confirmPurchase");
        // The clock moves while the purchase waits for its confirmation, so the money is paid when
        // the event is already over.
        player.Later(c.comesTooLate ? 8 * player.day : 0);
        player.Use("confirmPurchase");
        if (c.restarts)
            player.Restart();
        player.network.Mend();
        // Time for the game to try the delivery again now that the network is back.
        player.Run(25);
        if (c.isForgotten)
            OnServer("DELETE FROM purchases");
        for (int i = 0; i < 2 && c.comesTooLate; ++i)  // closes that one, and begins the next
            player.Enter();
        player.Run(1);
        // Also in the next event, which begins with 10 gold of its own, the bought 100 arrive
        // exactly once.
        CHECK(player.resources().hard == 10 + 100);
        // Nothing may stay noted as bought and undelivered, or it could be handed out another
        // time.
        CHECK(Record<TimedEventSaveData>().boughtGold.empty());
        CHECK(player.errors == 0);
    }
}
