/*
 * Holds the rules of one player's run through an event. The constructor brings the stored progress
 * up to the present, one method then changes it, and Report describes the result to the game.
 * Progress is one count, stagesWon, which is also the index in m_places of the stage to play next.
 * Methods check first and throw a Refusal; since the caller stores the run only afterwards, a
 * half-made change is dropped with the object.
 */
#include "server/events/EventRun.h"
#include "economy/Amounts.h"
#include "economy/upgrades/CarUpgrades.h"
#include "engine/Random.h"
#include "server/Routes.h"

DESCRIBE(EventProgress::Race, FIELD(raceId), FIELD(stageId), FIELD(secondTries), FIELD(isOver), FIELD(isWon));
DESCRIBE(EventProgress, FIELD(startedAt), FIELD(stagesWon), FIELD(daysOpenedEarly), FIELD(soft), FIELD(hard), FIELD(tickets),
         FIELD(nextTicketAt), FIELD(dayOfReduces), FIELD(reducesUsed), FIELD(parts), FIELD(secondRacesUsed), FIELD(secondRacesBackAt),
         FIELD(races), FIELD(unconfirmedDays), FIELD(statistics), FIELD(seenAt));

constexpr int64_t secondsOfEventDay = 24 * 3600;
// A finish for a race that has dropped out of these is refused by EndRace as unknown.
constexpr size_t eventRacesKept = 8;
constexpr int mostTrickShares = 2;                     // tricks cannot be checked, so they pay at most so many times the stage's coins

// The game keeps its event at this code, so it also stands for tickets, ratings and times that do not fit.
static Refusal NotNowInEvent(const char* why)
{
    return {{GameErrors::TE_STAGE_WRONG_CODE, GameErrors::TE_STAGE_WRONG, "", why}};
}

EventRun::EventRun(EventTurn eventTurn, std::optional<EventProgress> stored, int64_t now, bool hasPrivileges)
    : turn(eventTurn), m_now(now), m_hasPrivileges(hasPrivileges)
{
    // Lays the stages of all days in one row, so that a stage's index can be compared with
    // stagesWon.
    for (int day = 0; day < meta().maxDays(); ++day)
        for (const TimedEventStageMeta& stage : meta().days[size_t(day)].stages)
            m_places.push_back({&meta().days[size_t(day)], &stage, day});
    progress = stored.value_or(EventProgress{.soft = meta().money.startingSoft, .hard = meta().money.startingHard, .tickets = ticketsMax()});

    // When the clock was put back, each wait goes on from where it was.
    if (const int64_t back = std::max(progress.seenAt, progress.startedAt) - now; back > 0)
        for (int64_t* moment : {&progress.startedAt, &progress.nextTicketAt, &progress.secondRacesBackAt})
            *moment -= *moment == 0 ? 0 : back;
    // Written after the comparison above, which needs the time of the previous request.
    progress.seenAt = now;
    KeepTickets();
    // Puts today in and compares the day that was there. Days change at midnight UTC.
    if (std::exchange(progress.dayOfReduces, now / secondsOfEventDay) != now / secondsOfEventDay)
        progress.reducesUsed = 0;
    if (progress.secondRacesBackAt != 0 && now >= progress.secondRacesBackAt)
    {
        progress.secondRacesUsed.clear();
        progress.secondRacesBackAt = 0;
    }
}

// Questions

TimedEventEventState EventRun::state() const
{
    using enum TimedEventEventState;
    // Both states come before the start, and RequireRunning refuses both. AUTO_STARTED merely says
    // that the time for entering has run out.
    if (progress.startedAt == 0)
        return m_now < turn.startsAtTheLatest() ? WAITING : AUTO_STARTED;
    return isWon() || passedTime() >= meta().durationInSeconds ? ENDED : STARTED;
}

int EventRun::ticketsMax() const
{
    // Privileges can raise the limit but not lower it: 5 and 8 give 8, 5 and 3 give 5.
    return std::max(meta().tickets.maxCount, m_hasPrivileges ? meta().tickets.maxPrivilegesCount : 0);
}

int EventRun::InstalledLevel(UpgradeName kind) const
{
    const auto level = progress.parts.find(ToString(kind));
    return level == progress.parts.end() ? 0 : level->second;
}

int EventRun::carRating() const
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(meta().car->id);
    int rating = car ? car->baseRating : 0;
    // Each level adds to those below it: a base of 100 with levels worth 10 and 15 gives 125. A
    // level that the table lacks adds nothing.
    for (const UpgradeName kind : meta().car->GetCurrentlyAvailableUpgrades())
        for (int level = 1; level <= InstalledLevel(kind); ++level)
            if (const TimedEventCarUpgradeLevelMeta* part = meta().car->GetUpgradeMeta(kind, level))
                rating += part->rating;
    return rating;
}

int64_t EventRun::LockTimeLeft(int dayIndex) const
{
    // daysOpenedEarly counts from the first day, so 3 opens the indexes 0 to 2. For the others, a
    // block of 86,400 seconds with 80,000 passed leaves 6,400.
    return dayIndex < progress.daysOpenedEarly ? 0 : std::max<int64_t>(meta().days[size_t(dayIndex)].blockedTimeSeconds - passedTime(), 0);
}

int EventRun::IndexOfStage(int stageId) const
{
    const auto place = std::ranges::find(m_places, stageId, [](const Place& each) { return each.stage->id; });
    if (place == m_places.end())
        throw NotNowInEvent("the event has no such stage");
    return int(place - m_places.begin());
}

bool EventRun::IsRaceOpen(int stageId) const
{
    // Looking at the last race is enough, because StartRace ends the one before it when it adds
    // another.
    return !progress.races.empty() && !progress.races.back().isOver && progress.races.back().stageId == stageId;
}

// One that is still open counts as left, or the game would not let him go on with it.
int EventRun::SecondRacesLeft(const TimedEventStageMeta& stage) const
{
    const auto used = progress.secondRacesUsed.find(stage.id);
    const int begun = used == progress.secondRacesUsed.end() ? 0 : used->second;
    // With 3 allowed, 3 begun and the last still open, the answer is 1 and not 0.
    return std::max(stage.secondRacesCount - begun, IsRaceOpen(stage.id) ? 1 : 0);
}

// No two rewards of one player have the same, so a late confirmation cannot claim one of a later turn.
int EventRun::RewardIdOf(int dayId) const
{
    // The hour in which the turn opens, then two digits for the day: 63,900,000,000 seconds are
    // hour 17,750,000, which leaves 7,750,000, so day 3 gets 775,000,003. The remainder keeps the
    // result within an int. Day ids must stay below 100, or they would run into the next hour.
    return int(turn.opensAt / 3600 % 10'000'000) * 100 + dayId;
}

void EventRun::RequireRunning() const
{
    if (state() != TimedEventEventState::STARTED)
        throw NotNowInEvent("the event is not running");
}

void EventRun::RequireOpen(int stageIndex) const
{
    // The first half makes sure that the stage asked for is the next one, so the lock of the
    // current day is the right one to look at.
    if (stageIndex != progress.stagesWon || LockTimeLeft(current().dayIndex) > 0)
        throw NotNowInEvent("the stage is locked");
}

// Entering

void EventRun::Start()
{
    progress.startedAt = startedAt();
}

void EventRun::TakeOver(const TimedEvent& older)
{
    Start();
    for (const TimedEventDay& day : older.days)
        for (const TimedEventStage& stage : day.stages)
            if (!isWon() && stage.id == current().stage->id && stage.IsState(TimedEventStageState::COMPLETED))
            {
                // He had already reached this day, so its timer must not lock it again.
                progress.daysOpenedEarly = current().dayIndex + 1;
                WinCurrentStage();
            }
    // WinCurrentStage has just noted these days. Their money is paid here, and the emptied set
    // keeps Report from offering the rewards again.
    for (const int dayId : std::exchange(progress.unconfirmedDays, {}))                // he has had their items
        Pay(meta().FindDayMetaById(dayId)->reward);

    const CarUpgrades table = older.carProfile.AsCarUpgrades();
    // The outer loop goes by level, so all kinds get level 1 before any gets level 2. The parts
    // are paid from the money of this run: with 500 left and prices of 200, 200 and 300, the third
    // is left out.
    for (int level = 1; level <= CarServiceUpgradeInfo::LEVEL_MAX; ++level)
        for (const UpgradeName kind : meta().car->GetCurrentlyAvailableUpgrades())
        {
            const TimedEventCarUpgradeLevelMeta* part = meta().car->GetUpgradeMeta(kind, level);
            // A level counts only on top of the one below it, so a part that could not be paid
            // also holds back the higher ones of its kind.
            const bool isNext = table.GetInstalledUpgradeLevel(kind) >= level && InstalledLevel(kind) == level - 1;
            if (part && isNext && part->cost >= 0 && part->cost <= progress.soft)
            {
                progress.soft -= part->cost;
                progress.parts[ToString(kind)] = level;
            }
        }
}

// Money

void EventRun::Pay(const RestReward& reward)
{
    // Books the money alone. Items and drawings in a reward reach the game through the rewards in
    // Report.
    progress.soft = AddAmounts(progress.soft, reward.soft);
    progress.hard = AddAmounts(progress.hard, reward.hard);
}

void EventRun::SpendHard(int price)
{
    if (progress.hard < price)
        throw Refusal{{GameErrors::TE_HARD_NOT_ENOUGH_CODE, GameErrors::TE_HARD_NOT_ENOUGH}};
    // A negative price passes the check above and then takes nothing, rather than adding to his
    // gold.
    progress.hard -= std::max(price, 0);
}

void EventRun::AddHard(int value)
{
    RequireRunning();
    Pay({.hard = value});
}

void EventRun::ExchangeHard(int value)
{
    RequireRunning();
    // Taken before the coins are paid, so too little gold ends it here.
    SpendHard(value);
    // Multiplied in 64 bits, so that the product cannot overflow before it is clamped. At a rate
    // of 50, 20 gold give 1,000 coins.
    Pay({.soft = ClampAmount(int64_t(value) * meta().money.exchangeRateHardToSoft)});
}

void EventRun::BuyParts(const TimedEventEventCarProfile& wanted)
{
    RequireRunning();
    const CarUpgrades table = wanted.AsCarUpgrades();
    for (const auto& [kind, step] : table.upgradesDictionary)
        for (int level = InstalledLevel(kind) + 1; level <= table.GetInstalledUpgradeLevel(kind); ++level)
        {
            const TimedEventCarUpgradeLevelMeta* part = meta().car->GetUpgradeMeta(kind, level);
            if (!part || part->cost < 0)
                throw NotNowInEvent("the event does not sell that part");
            if (progress.soft < part->cost)
                throw Refusal{{GameErrors::TE_SOFT_NOT_ENOUGH_CODE, GameErrors::TE_SOFT_NOT_ENOUGH}};
            progress.soft -= part->cost;
            progress.parts[ToString(kind)] = level;
        }
}

void EventRun::SkipDayLock()
{
    RequireRunning();
    const Place& place = current();
    // An open day costs nothing, so a request that comes twice is charged once.
    if (LockTimeLeft(place.dayIndex) == 0)
        return;
    if (place.day->blockedTimeSkipCostInHard < 1)
        throw NotNowInEvent("this day cannot be opened early");
    SpendHard(place.day->blockedTimeSkipCostInHard);
    progress.daysOpenedEarly = place.dayIndex + 1;
}

void EventRun::ConfirmReward(int rewardId)
{
    // Does not ask whether the event is running, since the last rewards are confirmed after its
    // end. The erase succeeds once for each day, so a repeated confirmation pays nothing.
    for (const TimedEventDayMeta& day : meta().days)
        if (RewardIdOf(day.id) == rewardId && progress.unconfirmedDays.erase(day.id) > 0)
            Pay(day.reward);
}

// Tickets

void EventRun::KeepTickets()
{
    // At least 1, because it divides below.
    const int64_t period = std::max(meta().tickets.oneRecoveryDurationInSeconds, 1);
    if (progress.nextTicketAt != 0 && m_now >= progress.nextTicketAt)
    {
        // Counts all tickets that fell due since the last request. Due at 1000 with a period of
        // 600 and now 2300: 1300 / 600 + 1 = 3 tickets, and the next is due at 2800.
        const int64_t due = (m_now - progress.nextTicketAt) / period + 1;
        progress.tickets = ClampAmount(progress.tickets + due);
        progress.nextTicketAt += due * period;
    }
    // Also cuts what is above the limit when privileges have ended.
    progress.tickets = std::min(progress.tickets, ticketsMax());
    // A full stock has no wait. The first ticket spent from it starts one, through the branch
    // below.
    if (progress.tickets == ticketsMax())
        progress.nextTicketAt = 0;
    else if (progress.nextTicketAt == 0)
        progress.nextTicketAt = m_now + period;
}

void EventRun::RepairTickets()
{
    RequireRunning();
    if (progress.tickets == ticketsMax())
        return;
    // The price is the same however many tickets are missing.
    SpendHard(meta().tickets.fullRecoveryCostInHard);
    progress.tickets = ticketsMax();
    KeepTickets();
}

void EventRun::ReduceTicketWait()
{
    RequireRunning();
    if (progress.nextTicketAt == 0)
        return;
    if (progress.reducesUsed >= meta().tickets.timeLeftReduceDailyAttempts)
        throw NotNowInEvent("the wait was shortened often enough today");
    ++progress.reducesUsed;
    // The factor is the part of the wait that remains: 600 seconds at 0.25 become 150. At 0 the
    // ticket is due now, and KeepTickets hands it out at once. The clamp keeps the wait from
    // growing.
    progress.nextTicketAt = m_now + int64_t(float(progress.nextTicketAt - m_now) * std::clamp(meta().tickets.timeLeftReduceFactor, 0.0f, 1.0f));
    KeepTickets();
}

// Races

RestTeRaceStartResult EventRun::StartRace(int stageId)
{
    RequireRunning();
    const int index = IndexOfStage(stageId);
    const TimedEventStageMeta& stage = *m_places[size_t(index)].stage;
    std::vector<EventProgress::Race>& races = progress.races;
    // Starting the open race again returns the same raceId and takes no ticket.
    if (!IsRaceOpen(stageId))
    {
        const bool isSecond = index < progress.stagesWon;
        if (!isSecond)
            RequireOpen(index);
        else if (SecondRacesLeft(stage) == 0)
            throw NotNowInEvent("the stage has no second races left");
        if (carRating() < stage.carRatingMin)
            throw NotNowInEvent("the car is too weak");
        if (progress.tickets < stage.raceCostTickets)
            throw NotNowInEvent("there are not enough tickets");

        // Nothing is taken before all checks have passed. KeepTickets then starts the wait if the
        // stock was full.
        progress.tickets -= stage.raceCostTickets;
        KeepTickets();
        progress.statistics.AddOneTry(stageId);
        if (isSecond)
            ++progress.secondRacesUsed[stageId];
        // The wait starts with the first second race and is not prolonged by later ones. When it
        // is over, the constructor gives back those of all stages together.
        if (isSecond && progress.secondRacesBackAt == 0 && meta().secondRacesAttemptsRecoveryInSeconds > 0)
            progress.secondRacesBackAt = m_now + meta().secondRacesAttemptsRecoveryInSeconds;

        if (!races.empty())
            races.back().isOver = true;                // one that he never ended is lost
        if (races.size() >= eventRacesKept)
            races.erase(races.begin());
        // A secondTries of 0 marks a race for the stage itself; EndRace tells the two kinds apart
        // by it.
        races.push_back({RandomName(), stageId, isSecond ? progress.statistics.Increase(stageId, StageStatsType::SecondRacesTries) : 0});
    }
    return {{}, races.back().raceId, stageId, progress.statistics.GetNumberOfTries(stageId), stage.stageId};
}

// A race that began in time counts, also when the event has run out meanwhile.
RestTeRaceFinishResult EventRun::EndRace(const std::string& raceId, StageStatsType outcome, int claimedBonusSoft)
{
    const auto race = std::ranges::find(progress.races, raceId, &EventProgress::Race::raceId);
    if (race == progress.races.end())
        throw NotNowInEvent("there is no such race");
    const TimedEventStageMeta& stage = *m_places[size_t(IndexOfStage(race->stageId))].stage;
    const bool isSecond = race->secondTries > 0;
    // Marks the race as over and pays only if it was not. A repeated finish gets its answer from
    // the stored isWon, and a race that was given up for another one counts as lost.
    if (!std::exchange(race->isOver, true))
    {
        race->isWon = outcome == StageStatsType::TriesSuccess;
        progress.statistics.Increase(stage.id, outcome);
        // Paid for a lost race too. With a stage reward of 300 coins the limit is 600, so a claim
        // of 900 pays 600.
        Pay({.soft = std::min(claimedBonusSoft, ClampAmount(int64_t(stage.reward.soft) * mostTrickShares))});
        if (race->isWon && isSecond)
            Pay(stage.rewardSecond);
        else if (race->isWon)
            WinCurrentStage();
    }
    return {{}, raceId, stage.id, stage, race->isWon, !race->isWon ? RestReward() : isSecond ? stage.rewardSecond : stage.reward,
            race->secondTries};
}

void EventRun::SkipStage(int stageId)
{
    const int index = IndexOfStage(stageId);
    // Comes before RequireRunning, because skipping the last stage ends the event, and the same
    // request sent again should not be refused.
    if (index < progress.stagesWon)
        return;
    RequireRunning();
    RequireOpen(index);
    if (current().stage->skipCostInHard < 1)
        throw NotNowInEvent("this stage cannot be skipped");
    SpendHard(current().stage->skipCostInHard);
    progress.statistics.Increase(stageId, StageStatsType::TriesSkip);
    if (!progress.races.empty())
        progress.races.back().isOver = true;           // or its finish would win the next stage
    WinCurrentStage();
}

void EventRun::WinCurrentStage()
{
    // Taken before stagesWon goes up, as the day and stage are still needed afterwards.
    const Place& won = current();
    const RestReward& ofDay = won.day->reward;
    Pay(won.stage->reward);
    ++progress.stagesWon;
    // After the last stage of a day its reward is only noted; ConfirmReward pays it. A day that
    // gives nothing is left out, as there would be nothing to confirm.
    if (won.stage == &won.day->stages.back() && (ofDay.soft > 0 || ofDay.hard > 0 || !ofDay.dropItems.empty() || !ofDay.carDrawings.empty()))
        progress.unconfirmedDays.insert(won.day->id);
}

// What the game is told

TimedEvent EventRun::Report(const std::function<bool(int carId)>& ownsCar) const
{
    using enum TimedEventEventState;
    TimedEvent event;
    event.id = meta().id;
    event.contentId = meta().contentId;
    // Set early, because the times below and ReportRewards ask the event for its state.
    event.TrySetState(state());
    event.hasPrivileges = m_hasPrivileges;
    event.passedTime = passedTime();
    event.timeLeftWaitingSeconds = event.IsState(WAITING) ? turn.startsAtTheLatest() - m_now : 0;
    event.timeLeftStartedSeconds = event.IsState(ENDED) ? 0 : meta().durationInSeconds - passedTime();
    event.timeLeftResetAttemptsSecondRacesSeconds = std::max<int64_t>(progress.secondRacesBackAt - m_now, 0);
    event.currentDay = current().day->number;
    event.currentDayStage = current().stage->number;
    // Whole percent, rounded down: 7 of 12 stages give 58.
    event.currentProgress = std::min(progress.stagesWon * 100 / int(m_places.size()), 100);
    event.statistics = progress.statistics;

    TimedEventResources& resources = event.resources;
    resources.soft = progress.soft;
    resources.hard = progress.hard;
    resources.tickets = progress.tickets;
    resources.ticketsMax = ticketsMax();
    resources.ticketsTimeLeftSeconds = std::max<int64_t>(progress.nextTicketAt - m_now, 0);
    resources.ticketNextTimeLeftReduceAttempts = std::max(meta().tickets.timeLeftReduceDailyAttempts - progress.reducesUsed, 0);

    ReportDays(event);
    ReportCar(event);
    ReportRewards(event, ownsCar);
    return event;
}

void EventRun::ReportDays(TimedEvent& event) const
{
    using Day = TimedEventDayState;
    using Stage = TimedEventStageState;
    int index = 0;                                     // of a stage, through all days
    for (const TimedEventDayMeta& dayMeta : meta().days)
    {
        // Read before the day is added, while the size still equals the index of this day.
        const int64_t lock = LockTimeLeft(int(event.days.size()));
        TimedEventDay& day = event.days.emplace_back();
        day.id = dayMeta.id;
        // The order decides: a day that is held by both its timer and an unfinished day before it
        // reports the timer. With 4 stages from index 4 on, it is completed at 8 stages won.
        day.state = progress.stagesWon >= index + dayMeta.maxStages() ? Day::COMPLETED
                    : lock > 0                                        ? Day::LOCKED_BY_TIMER
                    : progress.stagesWon < index                      ? Day::LOCKED_BY_DAY : Day::ACTIVE;
        day.lockedTimeLeft = day.IsState(Day::LOCKED_BY_TIMER) ? lock : 0;
        for (const TimedEventStageMeta& stage : dayMeta.stages)
        {
            const bool isOpen = index == progress.stagesWon && day.IsState(Day::ACTIVE);
            // The index moves on here, after isOpen has used it.
            day.stages.push_back({stage.id, index++ < progress.stagesWon ? Stage::COMPLETED : isOpen ? Stage::ACTIVE : Stage::LOCKED});
            if (stage.HasSecondRaces())
                event.secondRaces.push_back({stage.id, SecondRacesLeft(stage)});
        }
    }
}

void EventRun::ReportCar(TimedEvent& event) const
{
    CarUpgrades table;
    table.Init(meta().car->id);
    for (const UpgradeName kind : meta().car->GetCurrentlyAvailableUpgrades())
        table.SetUpgradeState(kind, InstalledLevel(kind), CarUpgradeState::Installed);
    event.carProfile.Init(table.carId, carRating(), &table);
}

void EventRun::ReportRewards(TimedEvent& event, const std::function<bool(int carId)>& ownsCar) const
{
    const bool hasEnded = event.IsState(TimedEventEventState::ENDED);
    for (const TimedEventDayMeta& day : meta().days)
        if (progress.unconfirmedDays.contains(day.id))
        {
            // Listed in each report until it is confirmed, so an answer that got lost does no
            // harm.
            event.lastObtainedRewards.push_back({RewardIdOf(day.id), ToString(RestTeRewardReason::DAY), day.reward, event.id, day.id});
            if (!hasEnded)
                continue;
            // The game converts the wallet as it sees it now, and will not wait for the confirmation.
            event.resources.soft = AddAmounts(event.resources.soft, day.reward.soft);
            // Added to the report alone; progress gets the money in ConfirmReward.
            event.resources.hard = AddAmounts(event.resources.hard, day.reward.hard);
        }
    if (!hasEnded)
        return;

    // In an event that ran out, the day he was still in does not count, just those before it.
    const int daysCompleted = isWon() ? meta().maxDays() : current().dayIndex;
    const TimedEventRewardDays* best = nullptr;
    for (const TimedEventRewardDays& milestone : ownsCar(meta().car->id) ? meta().secondReward : meta().reward)
        if (milestone.day <= daysCompleted && (!best || milestone.day > best->day))
            best = &milestone;
    if (best)
        event.lastObtainedRewards.push_back({RewardIdOf(meta().maxDays()), ToString(RestTeRewardReason::EVENT), best->reward, event.id, best->day - 1});
}
