/*
 * Describes the ways in which a player's goods change, each as functions that bring the game to
 * the brink of a deal, do it, and reckon what is due from the server's books or other records.
 * Tally::Of sets what he owns beside that reckoning, and one deal should move both by the same
 * amount. Debts still unpaid count as negative and rise to zero on payment. The steps share one
 * game, server and clock, so several first clear away what may be left from before, such as a
 * subscription or an ended event.
 */
#include "app/ServerLink.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/ContainerUtils.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventorySaveData.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "engine/PlainJson.h"
#include "flow/GameUI.h"
#include "multiplayer/MultiplayerManager.h"
#include "persistence/Persistence.h"
#include "persistence/server/Requests.h"
#include "playtester/Deals.h"
#include "playtester/Driver.h"
#include "playtester/Widgets.h"
#include "race/RaceSummary.h"
#include "raceui/RaceStates.h"
#include "server/GameServer.h"
#include "server/events/EventCalendar.h"
#include "services/PlatformServices.h"
#include "store/Store.h"
#include "timedevents/TimedEventManager.h"

namespace
{
constexpr int64_t day = 24 * 3600;                     // seconds
int64_t Now() { return Time::UtcTicks() / DateTime::TicksPerSecond; }
int64_t Gold() { return Economy::totalHard(); }

// A drawing that he cannot use becomes coins sooner or later, so each counts as these, also when he has made a car of it.
Goods Drawings(int64_t count)
{
    return {.coins = count * CarDrawingsAndPartsUtils::GetOwnedCarDrawingCompensation()};
}

// Whatever is neither money nor a drawing is merely counted, so a container and a part weigh the
// same.
Goods Worth(const InventoryItem& item)
{
    switch (item.type)
    {
    case InventoryItemType::Soft: return {.coins = item.count};
    case InventoryItemType::Hard: return {.gold = item.count};
    case InventoryItemType::CarDrawing: return Drawings(item.count);
    default: return {.things = item.count};
    }
}

Goods Worth(const DropReward& reward)
{
    Goods sum{.coins = reward.actualCoins(), .gold = reward.actualGold()};
    for (const InventoryItemPtr& item : reward.GetInventoryItems(true))
        sum += Worth(*item);
    return sum;
}

void OnServer(const std::function<void(Sql&)>& use)
{
    Service<ServerLink>().ownServer()->WithDatabase(use);
}

// The question must yield a row with a number in its first column. An aggregate without GROUP BY
// does so even over an empty table.
int64_t OnServersBooks(const char* question)
{
    int64_t answer = 0;
    OnServer([&](Sql& sql) { answer = sql.Row(question)->Long(0); });
    return answer;
}

void Await(Driver& game, const char* screen)
{
    // An open screen is not enough: while the interface is locked, the next press could be lost.
    if (!game.RunUntil([screen] { return Driver::IsOpen(screen) && !GameUI::IsLocked(); }, 60))
        throw std::runtime_error(fmt::format("{} does not come, in {}", screen, Whereabouts()));
    game.Run(0.3f);
}

// `ask` sends a request with the two callbacks that it is given.
template<class Ask>
void AwaitServer(Driver& game, Ask ask)
{
    // Shared with both callbacks, since an answer may still arrive after the wait has ended and
    // this function has been left. It holds no value until one of them has run, which tells
    // silence from a refusal.
    const auto outcome = std::make_shared<std::optional<std::string>>();
    ask([outcome](const auto&...) { *outcome = ""; },
        [outcome](const ServerError& error) { *outcome = "The server refuses: " + error.message; });
    if (!game.RunUntil([&] { return outcome->has_value(); }, 60) || **outcome != "")
        throw std::runtime_error(outcome->value_or("The server does not answer") + ", in " + Whereabouts());
    game.Run(0.2f);
}

// The shop

void AskForGold(Driver& game)
{
    // Stops at the last button, so that the payment itself is a single press that can be tallied
    // before and after.
    game.Press("gold");
    game.Press("racing.hard_2/itemPrice");
    game.AwaitControl("confirmPurchase");
}

void AskForCoins(Driver& game)
{
    // Makes sure that he can pay. The table reckons 1,000 coins to each gold, so if he spends 10,
    // the coins due rise by 10,000 while the gold due falls by 10.
    MoneyManager::main().AddHard(10);
    game.Press("coins");
    game.AwaitControl("racing.soft_1/itemPrice");
}

void AskForContainer(Driver& game)
{
    // The price is also the divisor in the table: with 135 gold before and 45 after, -Gold() / 90
    // goes from -1 to 0, so one container is due whatever he had at first.
    MoneyManager::main().AddHard(90);
    game.Press("containers");
    game.Press("container_13/details");
    game.AwaitControl("buy1");
}

ContainerStateSaveData& ContainerBags() { return Record<ContainerStateSaveData>(); }

// A bag remembers what it has given since it was shuffled.
Goods FromContainers(Driver&)
{
    const ContainerMetaVask& container = *ContainerUtils::FindContainerMetaVask("container_12");
    const std::vector<IndexGenerator>& bags = ContainerBags().GetOrCreate(container).indexGenerators;
    // With `next` at 2 in the first cell, two containers have been opened: minus two things,
    // before the items drawn are added.
    Goods due{.things = -bags[0].next};                // the containers themselves
    for (size_t cell = 0; cell < bags.size(); ++cell)
        for (int draw = 0; draw < bags[cell].next; ++draw)
        {
            // `hits` holds places in the cell's list in the order of drawing, so the entries
            // before `next` are what he has been given.
            const GenItem& item = container.cellGenerators[cell].items[bags[cell].hits[size_t(draw)]];
            due += Worth(*InventoryUtils::Create(item.name, item.count));
        }
    return due;
}

void TakeContainer(Driver& game)
{
    // A shuffle during the deal would set the bags back, and the reckoning would lose what they
    // gave before.
    ContainerBags().states.clear();                    // none may be used up, or it would be shuffled
    ContainerBags().Save();
    Service<Inventory>().Add(InventoryUtils::Create("container_12", 1));
    game.Press("containers");
    game.Press("container_12/open");
    game.AwaitControl("buttons/open");
}

void LetSubscriptionEnd(Driver& game)                  // with the gifts of its last days
{
    game.Later(double(SubscriptionManager::info().remainingSeconds));
    game.RunUntil([] { return !SubscriptionManager::IsSubscribed(); }, 60);
}

void Subscribe(Driver& game)
{
    LetSubscriptionEnd(game);
    // Reckoned only after the old subscription has ended, as that moves the clock. At 20:00 UTC it
    // skips 86,400 - 72,000 = 14,400 seconds. The deal then skips one whole day, which raises the
    // day number in the table by one, and so the due by one gift.
    game.Later(double(day - Now() % day));             // of a new one the gifts come at midnight, and can be counted; later they drift
    PlatformServices::answers().purchase = {};         // he pays without being asked
    ShopManager::Buy({SubscriptionManager::GetWeeklyStoreItem()}, {}, {}, false);
    game.RunUntil([] { return SubscriptionManager::IsSubscribed(); }, 60);
    game.Run(10);                                      // with the first day's gift
}

// Timed events

void AskForEvent(Driver& game)
{
    AwaitServer(game, [](auto done, auto failed) { Service<TimedEventManager>().EventState(done, failed); });
}

void CloseEvent(Driver& game)
{
    AskForEvent(game);
    // With no ended event there is nothing to do, so this can be called at any time, also before a
    // new event is begun.
    if (const TimedEventPtr event = TimedEventManager::currentEventData(); !event || !event->IsState(TimedEvent::State::ENDED))
        return;
    WorldMapRootState::OpenTimedEvent();
    Await(game, "UITimedEventEndedContext");
    game.Press("UITimedEventEndedContext/ok");
    game.Run(1);
}

// In a running event he has won so many stages, with a car that may start in all of them.
void WinEventStages(Driver& game, int count)
{
    CloseEvent(game);
    AskForEvent(game);
    if (!TimedEventManager::currentEventData())
    {
        // The extra minute puts the clock inside the next turn and not on its very edge.
        game.Later(double(EventTurn::At(Now())->Next().opensAt - Now() + 60));
        AskForEvent(game);
    }
    AwaitServer(game, [](auto done, auto failed) { Service<TimedEventManager>().EventStarted(done, failed); });
    // Written straight into the server's database, to spare the races. It changes every run that
    // is not closed, and gives tickets and parts along with the stages.
    OnServer([count](Sql& sql)
    {
        sql.Run(R"(UPDATE eventRuns SET progress = json_set(progress, '$.stagesWon', ?, '$.tickets', 5, '$.parts',
                   json('{"Turbo":5,"Ecu":5,"PistonBlock":5,"Exhaust":5,"Gearbox":5,"Dampers":5,"AntiRoll":5,"Wheels":5}'))
                   WHERE NOT isClosed)", count);
    });
    // The game still has the state from before the database was changed, so it has to ask again.
    AskForEvent(game);
}

void RaceForEventsDay(Driver& game)
{
    WinEventStages(game, 3);
    TimedEventManager& manager = Service<TimedEventManager>();
    const TimedEventPtr event = TimedEventManager::currentEventData();
    // With three stages won, this starts the fourth, and its win is reported without a drive. The
    // table counts the runs that stand at exactly four, so that win raises the due from 0 to 1;
    // any other number of stages here would break the count.
    AwaitServer(game, [&](auto done, auto failed) { manager.RaceStart(*event->GetStage(event->GetCurrentStageId())->meta, done, failed); });
    manager.RaceFinishAndSaveResult({.isCompletionSuccessful = true});
}

void WinWholeEvent(Driver& game)
{
    WinEventStages(game, 12);
    const std::string drawing = InventoryIDs::GetCarDrawingStringId(TimedEventManager::currentEventData()->carId());
    Service<Inventory>().Spend(drawing, Service<Inventory>().GetCount(drawing));       // the car takes also those that are too many
}

Goods UnpaidEvent(Driver&)
{
    const TimedEventPtr event = TimedEventManager::currentEventData();
    if (!event || !event->IsState(TimedEvent::State::ENDED))
        return {};
    // The event's own money is changed at these rates into the main kinds, and fractions are
    // dropped.
    const TimedEventMoneyMeta& rates = event->meta->money;
    const Goods money{.coins = int64_t(rates.exchangeRateEventSoftToMainSoft * float(event->resources.soft)),
                      .gold = int64_t(rates.exchangeRateEventHardToMainHard * float(event->resources.hard))};
    // A debt of 2,000 coins counts as -2,000. Once the event is closed the function returns
    // nothing due, a rise of 2,000 that his belongings must match.
    return Goods() - money - Worth(AsDropReward(event->FindReward(RestTeRewardReason::EVENT)->reward));
}

// The league

void EnterLobby(Driver& game)
{
    WorldMapRootState::OpenMultiplayer();
    Await(game, "UIMultiplayerContext");
    if (Driver::IsOpen("UIPlayerProfileContext"))      // the first time
        game.Press("close");
    // Either may be missing, so each gets a second to appear and is closed only if it is open.
    for (const char* news : {"UIMultiplayerRewardingContext", "UIMultiplayerLeagueUpContext"})     // of the season before; a higher league
    {
        game.Run(1);
        if (Driver::IsOpen(news))
            game.Press(std::string(news) + "/ok");
    }
}

void DriveInLeague(Driver& game)
{
    Service<FuelService>().ChangeFuel(1);
    EnterLobby(game);
    game.Press("start");
    game.DriveToEnd();
}

// The first race on a track is alone.
void Qualify(Driver& game)
{
    // Only the request that carries the result is cut off, so the race itself runs as usual. It
    // must be broken before the drive and mended only once the dialog is there; SendResult then
    // completes the deal with one press.
    game.network.Break(Trouble::Gone, std::string(Requests::MP_BATTLE_FINISH.path));
    DriveInLeague(game);
    Await(game, "UIModalWindowContext");               // its button sends the result again
    game.network.Mend();
}

void SendResult(Driver& game) { game.Press("UIModalWindowContext/ok"); }

// He is about to rise to the next sub-league, which pays too.
void RaceOpponents(Driver& game)
{
    // The first race reaches the server and uses up the qualification. The rating is changed after
    // it, in the newest season only, and the way over the map makes him enter the lobby afresh.
    // The second race then has its result held back, as in Qualify.
    DriveInLeague(game);
    game.RunUntil([] { return !GameUI::IsLocked(); }, 60);
    OnServer([](Sql& sql)
    {
        sql.Run("UPDATE mpStandings SET rating = 99 WHERE account > 0 AND season = (SELECT MAX(season) FROM mpStandings)");
    });
    WorldMapRootState::OpenWorldMap();
    game.Run(1);
    Qualify(game);
}

Goods FromRaces(Driver&)
{
    Goods due;
    OnServer([&due](Sql& sql)
    {
        // Sums up all battles that the server has answered, not just the last, so only the growth
        // between two tallies has a meaning.
        for (const SqlRow& row : sql.Rows("SELECT answer FROM mpBattles WHERE answer IS NOT NULL"))
        {
            RestMpFinishBattleResult race;
            if (!FromPlainJson(row.Text(0), race))
                throw std::runtime_error("A stored battle is damaged");
            for (const RestMpRewardReason reason : {RestMpRewardReason::BATTLE, RestMpRewardReason::SL_ENTER})
                due += Worth(race.projection->FindReward(reason));
            // A race against others is paid in full by the two rewards above. A lone race with a
            // score also earns the qualification money of its sub-league.
            if (race.raceResults->size() > 1 || race.raceResults->front().score == 0)
                continue;
            const int league = race.projection->playerSubLeagueIndex;
            const auto& money = Service<MultiplayerManager>().GetSubLeagueConfig(league)->qualiReward;
            const RestReward reward{money.soft, money.hard};
            due += Worth(DropReward::Create(&reward, true));
        }
    });
    return due;
}

void EndSeason(Driver& game)
{
    // Otherwise its daily gifts would fall into the week that is skipped below and be mixed with
    // the prize.
    LetSubscriptionEnd(game);
    EnterLobby(game);
    // Entering the lobby first gives him a standing to change. With seasons 3, 4 and 5 on the
    // books, 3 and 4 become paid and 5 unpaid, so a week later only the prize of 5 is owed.
    OnServer([](Sql& sql) { sql.Run("UPDATE mpStandings SET hasRaced = 1, isPaid = season < (SELECT MAX(season) FROM mpStandings) "
                                    "WHERE account > 0"); });
    WorldMapRootState::OpenWorldMap();
    game.Run(1);
    game.Later(7 * day);
    game.Run(1);
}

Goods UnpaidSeason(Driver& game)
{
    Goods due;
    AwaitServer(game, [&due](auto done, auto failed)
    {
        Service<MultiplayerManager>().Enter([&due, done](const RestMpEnterResult& answer)
        {
            // Negative while the prize is open, as in UnpaidEvent; without a reward in the answer
            // the due stays at zero.
            if (answer.prevPlayedReward && answer.prevPlayedReward->HasReward())
                due = Goods() - Worth(DropReward::Create(&*answer.prevPlayedReward->seasonReward, true));
            done();
        }, failed);
    });
    return due;
}

// Where nobody else keeps books, what he has got must fit the gold that he has spent.
const Deal deals[] = {
    {"gold for money", AskForGold, [](Driver& game) { game.Press("confirmPurchase"); }, nullptr,
     [](Driver&) { return Goods{.gold = 100 * OnServersBooks("SELECT COUNT(*) FROM purchases")}; }},
    {"coins for gold", AskForCoins, [](Driver& game) { game.Press("racing.soft_1/itemPrice"); }, nullptr,
     [](Driver&) { return Goods{.coins = -1000 * Gold(), .gold = Gold()}; }},
    {"a container for gold", AskForContainer, [](Driver& game) { game.Press("buy1"); }, nullptr,
     [](Driver&) { return Goods{.gold = Gold(), .things = -Gold() / 90}; }},
    {"what a container holds", TakeContainer, [](Driver& game) { game.Press("buttons/open"); }, nullptr, FromContainers},
    {"the day's gift", Subscribe, [](Driver& game) { game.Later(day); }, nullptr,
     [](Driver&) { return Goods{.coins = 5000, .gold = 10} * (Now() / day); }},
    {"the day of an event", RaceForEventsDay, [](Driver&) { Service<TimedEventManager>().GetRaceFinishResults(); }, nullptr,
     [](Driver&) { return Goods{.things = OnServersBooks("SELECT SUM(progress ->> '$.stagesWon' = 4) FROM eventRuns")}; }},
    {"the prize of an event", WinWholeEvent, CloseEvent, CloseEvent, UnpaidEvent},
    {"a qualification", Qualify, SendResult, EnterLobby, FromRaces},
    {"a race in the league", RaceOpponents, SendResult, EnterLobby, FromRaces},
    {"the prize of a season", EndSeason, EnterLobby, EnterLobby, UnpaidSeason},
};
}

Goods Belongings()
{
    Goods sum{.coins = Economy::totalSoft(), .gold = Gold()};
    for (const InventoryItemPtr& item : Service<Inventory>().items())
        sum += Worth(*item);
    for (const int carId : CarServiceManager::GetOwnedCarIds())
    {
        const int drawings = CarDrawingsAndPartsUtils::GetDrawingsMaxCount(carId);
        // A car made from drawings counts as the coins for the drawings it takes, so making one
        // from 20 drawings leaves the sum unchanged. Any other car is one thing.
        sum += drawings > 0 ? Drawings(drawings) : Goods{.things = 1};
    }
    return sum;
}

std::span<const Deal> AllDeals() { return deals; }
// Braces evaluate from left to right, so his belongings are counted before `due`, which may run
// the game while it asks the server. A single tally says little, as many dues are running totals
// or debts; compare two, taken before and after the deal.
Tally Tally::Of(const Deal& deal, Driver& game) { return {Belongings(), deal.due(game)}; }
