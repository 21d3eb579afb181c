// The requests of timed events. Each finds the player's run, lets events/EventRun.h change it, and stores it.
#include "data/records/EconomyRecords.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "engine/Random.h"
#include "server/Purchases.h"
#include "server/events/EventRun.h"
#include "store/Store.h"

namespace
{
// The key allows one run for each account and turn. A closed run keeps its row, which is how
// FindEventRun knows that this turn has been played.
constexpr const char* eventTables = R"(
    CREATE TABLE IF NOT EXISTS eventRuns (account INTEGER NOT NULL, opensAt INTEGER NOT NULL, eventId INTEGER NOT NULL,
                                          progress TEXT NOT NULL, isClosed INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (account, opensAt));
    CREATE TABLE IF NOT EXISTS eventSubscribers (account INTEGER PRIMARY KEY);
)";
// 262,144 bytes, for the two fields that carry a whole record; Text would otherwise stop at 256.
constexpr size_t mostEventRecordBytes = 256 << 10;

Refusal NoActiveEvent()
{
    return {{GameErrors::TE_NO_ACTIVE_EVENT_CODE, GameErrors::TE_NO_ACTIVE_EVENT}};
}

// The game says that he subscribes, and his purchases bear it out.
bool HasEventPrivileges(Call& call)
{
    // Without a purchase the end counts as 0, which is long past, so the row alone gives no
    // privileges.
    return call.sql.Row("SELECT 1 FROM eventSubscribers WHERE account = ?", call.account) && call.nowSeconds() < SubscribedUntil(call).value_or(0);
}

// By the copy of his profile. It only picks one of two rewards, so there is nothing to gain by a false one.
bool ProfileHasCar(Call& call, int carId)
{
    const std::optional<SqlRow> profile = call.sql.Row("SELECT state FROM copies WHERE account = ?", call.account);
    const std::optional<PlayerCarsSaveData> cars =
        profile ? JSON::TryParseNodeObject<PlayerCarsSaveData>(profile->Text(0), "SaveData.PlayerCarsSaveData", false) : std::nullopt;
    // No copy, one that cannot be parsed and a car that is not in it all count as not owned.
    return cars && cars->GetCarsData().contains(carId) && cars->GetCarsData().at(carId).isPurchased;
}

// One that he has begun stays his until he has closed it. Then comes that of the calendar, once.
std::optional<EventRun> FindEventRun(Call& call)
{
    for (const SqlRow& row : call.sql.Rows("SELECT eventId, opensAt, progress FROM eventRuns WHERE account = ? AND NOT isClosed", call.account))
    {
        EventProgress progress;
        // A row whose event can no longer be played, or whose progress cannot be read, is passed
        // over and left as it is.
        if (const TimedEventMeta* meta = FindPlayableEvent(row.Int(0)); meta && FromPlainJson(row.Text(2), progress))
            return EventRun({meta, row.Long(1)}, progress, call.nowSeconds(), HasEventPrivileges(call));
    }
    const std::optional<EventTurn> turn = EventTurn::At(call.nowSeconds());
    // Looks for a row of this turn whether closed or not; asking for open ones alone would let him
    // play the same turn twice.
    if (!turn || call.sql.Row("SELECT 1 FROM eventRuns WHERE account = ? AND opensAt = ?", call.account, turn->opensAt))
        return {};
    // Without stored progress EventRun begins with the starting money and full tickets.
    // StoreAndReport writes nothing before the start, so until then each request builds this anew.
    return EventRun(*turn, {}, call.nowSeconds(), HasEventPrivileges(call));
}

bool IsGameTooOldFor(Call& call, const EventRun& run)
{
    // A request without the version field passes as new enough.
    return call.Has(Requests::FIELD_GAME_VERSION) && call.Int(Requests::FIELD_GAME_VERSION) < run.turn.meta->minGameVersion;
}

TimedEventActivity AsActivity(const Call& call, const EventTurn& turn)
{
    // The gap between the player's calendar and the server's clock, in seconds. Two hours ahead
    // gives 7200, which EventTurn::AsActivity rounds to no day at all.
    return turn.AsActivity((call.date.ticks - call.now.ticks) / DateTime::TicksPerSecond);
}

TimedEvent StoreAndReport(Call& call, const EventRun& run)
{
    // REPLACE writes a whole new row, in which isClosed falls back to 0. So a closed run must not
    // come here: FindEventRun returns none, and MigrateEvent refuses a turn that has a row.
    if (run.progress.startedAt != 0)
        call.sql.Run("REPLACE INTO eventRuns (account, opensAt, eventId, progress) VALUES (?, ?, ?, ?)", call.account, run.turn.opensAt,
                     run.turn.meta->id, ToPlainJson(run.progress));
    TimedEvent event = run.Report([&call](int carId) { return ProfileHasCar(call, carId); });
    event.periodActivity = AsActivity(call, run.turn).periodActivity;
    // Comes after Report, which has set the state of the run itself.
    if (IsGameTooOldFor(call, run))
        event.TrySetState(TimedEvent::State::INVALID_VERSION);
    return event;
}

// Makes a handler of what a request does to the run. It answers with the event, or with its own answer and the event in it.
template<class Change>
auto OnEventRun(Change change)
{
    // Holds its own copy of the change, because the route is called long after
    // AddTimedEventRequests has returned.
    return [change](Call& call)
    {
        std::optional<EventRun> run = FindEventRun(call);
        if (!run)
            throw NoActiveEvent();
        // Decided when compiled, by what the change returns. Either way the run is stored after
        // the change, so a change that throws leaves the stored run as it was.
        if constexpr (std::is_void_v<decltype(change(call, *run))>)
        {
            change(call, *run);
            return StoreAndReport(call, *run);
        }
        else
        {
            auto answer = change(call, *run);
            // Filled in after the change, so the event in the answer shows the new tickets, money
            // and stages.
            answer.eventData = std::make_shared<TimedEvent>(StoreAndReport(call, *run));
            return answer;
        }
    };
}

TimedEventMeta EventConfig(Call& call)
{
    // Any playable event may be asked for, not just the one whose turn it is.
    const TimedEventMeta* meta = FindPlayableEvent(call.Int("eventId"));
    return meta ? *meta : throw NoActiveEvent();
}

TimedEventWrapper EventStateAndCalendar(Call& call)
{
    TimedEventWrapper state;
    const std::optional<EventRun> run = FindEventRun(call);
    if (run)
        state.eventData = std::make_shared<TimedEvent>(StoreAndReport(call, *run));
    if (const std::optional<EventTurn> turn = EventTurn::At(call.nowSeconds()))
    {
        state.futureEvents = {AsActivity(call, turn->Next()), AsActivity(call, turn->Next().Next())};
        // With no run to report, the turn of the calendar is itself listed as past; otherwise the
        // one before it is.
        state.pastEvents = {AsActivity(call, run ? turn->Previous() : *turn)};
    }
    return state;
}

// Also confirms what is closed already: the game asks until it has heard so.
ServerPostResponse CloseEvent(Call& call)
{
    // A run that has not ended stays open, though the answer is the same. Once closed, it is
    // passed over by FindEventRun, which then looks at the calendar.
    if (const std::optional<EventRun> run = FindEventRun(call); run && run->state() == TimedEventEventState::ENDED)
        call.sql.Run("UPDATE eventRuns SET isClosed = 1 WHERE account = ? AND opensAt = ?", call.account, run->turn.opensAt);
    return {._type = ServerPostResponse::CONFIRM};
}

void StartEvent(Call& call, EventRun& run)
{
    // A game that is too old is not refused: the run stays unchanged, and the answer carries
    // INVALID_VERSION.
    if (!IsGameTooOldFor(call, run))
        run.Start();
}

TimedEvent SetEventPrivileges(Call& call)
{
    if (call.Flag("value"))
    {
        TakePurchase(call, call.Text("transactionId"));
        // He may send this again while subscribed, so a row that is there already is no error.
        call.sql.Run("INSERT OR IGNORE INTO eventSubscribers (account) VALUES (?)", call.account);
    }
    else
        call.sql.Run("DELETE FROM eventSubscribers WHERE account = ?", call.account);
    // The run is built only now, after the table has changed, so that its privileges and highest
    // number of tickets are the new ones.
    return OnEventRun([](Call&, EventRun&) {})(call);
}

void AddBoughtEventGold(Call& call, EventRun& run)
{
    const int value = call.Int("value");
    TakePurchase(call, call.Text("transactionId"));
    // Booked before the purchase is found. That holds because the refusal below leaves OnEventRun
    // before it stores the run.
    run.AddHard(value);
    // The amount must match an item exactly: a claim of 500 needs a delivered item with a
    // goldBonus of 500.
    const auto isThatGold = [value](const StoreItemMetaVask& item) { return item.itemType == StoreItemType::TimedEvent && item.goldBonus == value; };
    if (!UseDeliveredPurchase(call, isThatGold))
        throw Refusal{{GameErrors::TE_HARD_NOT_ENOUGH_CODE, GameErrors::TE_HARD_NOT_ENOUGH, "", "no such gold was bought"}};
}

// "costSoft" is not looked at.
void BuyEventParts(Call& call, EventRun& run)
{
    TimedEventEventCarProfile wanted;
    // The game sends the whole car as it should become; BuyParts works out which levels are new
    // and what they cost.
    if (!FromPlainJson(call.Text("carProfile", mostEventRecordBytes), wanted))
        throw Refusal::BadRequest("carProfile is damaged");
    run.BuyParts(wanted);
}

// No trick pays gold, so "rewardBonusHard" is not looked at.
RestTeRaceFinishResult FinishEventRace(Call& call, EventRun& run)
{
    const StageStatsType outcome = call.Flag("isCompletionSuccessful") ? StageStatsType::TriesSuccess : StageStatsType::TriesFailed;
    // A missing bonus counts as 0 and a negative one is refused here; EndRace sets the upper
    // limit.
    return run.EndRace(call.Text("raceId"), outcome, call.Has("rewardBonusSoft") ? call.Int("rewardBonusSoft", 0) : 0);
}

RestTeRaceSkipResult SkipEventStage(Call& call, EventRun& run)
{
    run.SkipStage(call.Int("stageId"));
    return {{}, RandomName()};
}

// Only into the event of the calendar, and only as long as he has not begun it here.
TimedEvent MigrateEvent(Call& call)
{
    const std::optional<TimedEvent> older = JSON::TryParse<TimedEvent>(call.Text("eventProfile", mostEventRecordBytes), false);
    const std::optional<EventTurn> turn = EventTurn::At(call.nowSeconds());
    if (!older || !turn || older->id != turn->meta->id ||
        call.sql.Row("SELECT 1 FROM eventRuns WHERE account = ? AND opensAt = ?", call.account, turn->opensAt))
        throw Refusal{{400, GameErrors::TE_MIGRATION_ERROR}};
    // Begins as a new run, on which TakeOver replays the stages and parts of the older one. The
    // sums of money in that record are not read.
    EventRun run(*turn, {}, call.nowSeconds(), HasEventPrivileges(call));
    run.TakeOver(*older);
    return StoreAndReport(call, run);
}
}

void AddTimedEventRequests(Routes& routes)
{
    // For requests that change a run. The five above the first use of it are added directly, as
    // they do their own search or need no run.
    const auto add = [&routes](const RequestRow& request, auto change) { routes.Add(request, OnEventRun(change)); };
    routes.AddTables(eventTables);
    routes.Add(Requests::TE_CONFIG_GET, EventConfig);
    routes.Add(Requests::TE_STATE, EventStateAndCalendar);
    routes.Add(Requests::TE_ENDED, CloseEvent);
    routes.Add(Requests::TE_SET_PRIVILEGES, SetEventPrivileges);
    routes.Add(Requests::TE_MIGRATE_EVENT_PROFILE, MigrateEvent);
    // Changes nothing itself, yet the run is still found, brought up to date, stored if begun, and
    // reported.
    add(Requests::TE_ENTER, [](Call&, EventRun&) {});
    add(Requests::TE_STARTED, StartEvent);
    add(Requests::TE_HARD_ADD, AddBoughtEventGold);
    // The least of 0 matters: SpendHard takes nothing for a negative price, while the exchange
    // would still book a negative sum.
    add(Requests::TE_HARD_EXCHANGE, [](Call& call, EventRun& run) { run.ExchangeHard(call.Int("value", 0)); });
    add(Requests::TE_SET_CAR_PROFILE, BuyEventParts);
    add(Requests::TE_TICKETS_NEXT_TIME_LEFT_REDUCE, [](Call&, EventRun& run) { run.ReduceTicketWait(); });
    add(Requests::TE_TICKETS_REPAIR_TO_FULL, [](Call&, EventRun& run) { run.RepairTickets(); });
    add(Requests::TE_DAY_LOCKED_TIMER_SKIP, [](Call&, EventRun& run) { run.SkipDayLock(); });
    add(Requests::TE_CONFIRM_REWARD_CLAIMED, [](Call& call, EventRun& run) { run.ConfirmReward(call.Int("rewardId")); });
    add(Requests::TE_RACE_START, [](Call& call, EventRun& run) { return run.StartRace(call.Int("stageId")); });
    add(Requests::TE_RACE_FINISH, FinishEventRace);
    // TriesLeft is not a success, so the race ends as lost, and with a bonus of 0 it pays nothing.
    add(Requests::TE_RACE_CANCEL, [](Call& call, EventRun& run) { return run.EndRace(call.Text("raceId"), StageStatsType::TriesLeft, 0); });
    add(Requests::TE_RACE_SKIP, SkipEventStage);
}
