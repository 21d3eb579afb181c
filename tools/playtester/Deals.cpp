#include "playtester/Deals.h"
#include "app/ServerLink.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "flow/GameUI.h"
#include "multiplayer/MultiplayerManager.h"
#include "persistence/server/Requests.h"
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
constexpr double day = 24 * 3600;                      // seconds

int64_t Coins() { return Economy::totalSoft(); }
int64_t Gold() { return Economy::totalHard(); }
int64_t GoldSpent() { return -Gold(); }

// It only grows when something is given to him.
int64_t Belongings()
{
    int64_t sum = Coins() + Gold() + Economy::ownedCarsCount();
    for (const auto& item : Service<Inventory>().items())
        if (!item->stringId.starts_with("container"))
            sum += item->count;
    return sum;
}

void OnServer(const std::function<void(Sql&)>& use)
{
    Service<ServerLink>().ownServer()->WithDatabase(use);
}

template<class... Values>
int64_t OnServersBooks(const char* question, const Values&... values)
{
    int64_t answer = 0;
    OnServer([&](Sql& sql) { answer = sql.Row(question, values...)->Long(0); });
    return answer;
}

void Await(Driver& game, const char* screen)
{
    if (!game.RunUntil([screen] { return Driver::IsOpen(screen) && !GameUI::IsLocked(); }, 60))
        throw std::runtime_error(fmt::format("{} does not come, in {}", screen, Whereabouts()));
    game.Run(0.3f);
}

// `ask` sends a request with the two callbacks that it is given.
template<class Ask>
void AwaitServer(Driver& game, Ask ask)
{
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
    game.Press("gold");
    game.Press("racing.hard_2");
    game.AwaitControl("confirmPurchase");
}

void AskForCoins(Driver& game)
{
    MoneyManager::main().AddHard(10);
    game.Press("coins");
    game.AwaitControl("racing.soft_1");
}

void AskForContainer(Driver& game)
{
    MoneyManager::main().AddHard(90);
    game.Press("containers");
    game.Press("container_13/details");
    game.AwaitControl("buy1");
}

void TakeContainer(Driver& game)
{
    Service<Inventory>().Add(InventoryUtils::Create("container_12", 1));
    game.Press("containers");
    game.Press("container_12/open");
    game.AwaitControl("buttons/open");
}

void Subscribe(Driver& game)
{
    if (SubscriptionManager::info().remainingSeconds < 2 * day)
    {
        game.Later(2 * day);
        game.RunUntil([] { return !SubscriptionManager::IsSubscribed(); }, 60);
        PlatformServices::answers().purchase = {};     // he pays without being asked
        ShopManager::Buy({SubscriptionManager::GetWeeklyStoreItem()}, {}, {}, false);
    }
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
        const int64_t now = Time::UtcTicks() / DateTime::TicksPerSecond;
        game.Later(double(EventTurn::At(now)->Next().opensAt - now + 60));
        AskForEvent(game);
    }
    AwaitServer(game, [](auto done, auto failed) { Service<TimedEventManager>().EventStarted(done, failed); });
    OnServer([count](Sql& sql)
    {
        sql.Run(R"(UPDATE eventRuns SET progress = json_set(progress, '$.stagesWon', ?, '$.tickets', 5, '$.parts',
                   json('{"Turbo":5,"Ecu":5,"PistonBlock":5,"Exhaust":5,"Gearbox":5,"Dampers":5,"AntiRoll":5,"Wheels":5}'))
                   WHERE NOT isClosed)", count);
    });
    AskForEvent(game);
}

void RaceForEventsDay(Driver& game)
{
    WinEventStages(game, 3);
    TimedEventManager& manager = Service<TimedEventManager>();
    const TimedEventPtr event = TimedEventManager::currentEventData();
    AwaitServer(game, [&](auto done, auto failed) { manager.RaceStart(*event->GetStage(event->GetCurrentStageId())->meta, done, failed); });
    manager.RaceFinishAndSaveResult({.isCompletionSuccessful = true});
}

void WinWholeEvent(Driver& game)
{
    WinEventStages(game, 12);
}

// The league

void EnterLobby(Driver& game)
{
    WorldMapRootState::OpenMultiplayer();
    Await(game, "UIMultiplayerContext");
    if (Driver::IsOpen("UIPlayerProfileContext"))      // the first time
        game.Press("close");
    game.Run(1);
}

void RaceInLeague(Driver& game)
{
    Service<FuelService>().ChangeFuel(1);
    EnterLobby(game);
    game.Press("start");
    game.network.Break(Trouble::Gone, std::string(Requests::MP_BATTLE_FINISH.path));
    game.DriveToEnd();
    Await(game, "UIModalWindowContext");               // its button sends the result again
    game.network.Mend();
}

void EndSeason(Driver& game)
{
    EnterLobby(game);
    OnServer([](Sql& sql) { sql.Run("UPDATE mpStandings SET hasRaced = 1, isPaid = season < (SELECT MAX(season) FROM mpStandings) "
                                    "WHERE account > 0"); });
    WorldMapRootState::OpenWorldMap();
    game.Run(1);
    game.Later(7 * day);
    game.Run(1);
}

const Deal deals[] = {
    {"gold for money", AskForGold, [](Driver& game) { game.Press("confirmPurchase"); }, nullptr,
     [] { return OnServersBooks("SELECT COUNT(*) FROM purchases"); }, Gold, 1, 100},
    {"coins for gold", AskForCoins, [](Driver& game) { game.Press("racing.soft_1"); }, nullptr, GoldSpent, Coins, 10, 10'000},
    {"a container for gold", AskForContainer, [](Driver& game) { game.Press("buy1"); }, nullptr,
     GoldSpent, [] { return int64_t(Service<Inventory>().GetCount("container_13")); }, 90, 1},
    {"what a container holds", TakeContainer, [](Driver& game) { game.Press("buttons/open"); }, nullptr,
     [] { return -int64_t(Service<Inventory>().GetCount("container_12")); }, Belongings, 1, 0},
    {"the day's gift", Subscribe, [](Driver& game) { game.Later(day); }, nullptr, [] { return int64_t(0); }, Coins, 0, 5000},
    {"the day of an event", RaceForEventsDay, [](Driver&) { Service<TimedEventManager>().GetRaceFinishResults(); }, nullptr,
     [] { return OnServersBooks("SELECT SUM(json_extract(progress, '$.stagesWon') = 4) FROM eventRuns"); },
     [] { return int64_t(Service<Inventory>().GetCount("container_11")); }, 1, 1},
    {"the prize of an event", WinWholeEvent, CloseEvent, CloseEvent,
     [] { return OnServersBooks("SELECT SUM(isClosed) FROM eventRuns"); }, Belongings, 1, 0},
    {"a race in the league", RaceInLeague, [](Driver& game) { game.Press("UIModalWindowContext/ok"); }, EnterLobby,
     [] { return OnServersBooks(R"(SELECT MAX(rowid) FROM mpBattles WHERE answer NOT LIKE '%"score":0,%')"); }, Coins, 1, 0},
    {"the prize of a season", EndSeason, EnterLobby, EnterLobby,
     [] { return OnServersBooks("SELECT SUM(isPaid) FROM mpStandings WHERE account > 0"); }, Belongings, 1, 0},
};
}

std::span<const Deal> AllDeals() { return deals; }
Tally Count(const Deal& deal) { return {deal.given(), deal.got()}; }

bool Agrees(const Deal& deal, Tally before, Tally after)
{
    const int64_t given = after.given - before.given, got = after.got - before.got;
    if (deal.goods == 0)
        return (given == 0) == (got == 0);
    return deal.price == 0 ? got == deal.goods : given % deal.price == 0 && got == given / deal.price * deal.goods;
}
