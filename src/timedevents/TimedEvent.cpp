/*
 * Turns the server's record of an event into something the game can query and count down. LoadMeta
 * comes first: it ties days and stages to the configuration, and most queries follow those
 * pointers without a check. After that UpdateTimeLeft is fed the event's remaining time and passes
 * it on to the locks of the days. Changes to money and tickets go through the setters, which clamp
 * the value and announce it on the event bus. States and reasons are kept as text and matched with
 * the enum names described here.
 */
#include "timedevents/TimedEvent.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "driving/CarUtils.h"
#include "economy/Amounts.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Log.h"
#include "persistence/Career.h"
#include "store/Store.h"
#include "timedevents/TimedEventsEvents.h"

DESCRIBE_ENUM(TimedEventEventState, AVAILABLE, WAITING, AUTO_STARTED, STARTED, ENDED, NOT_AVAILABLE, INVALID_VERSION);
DESCRIBE_ENUM(TimedEventDayState, LOCKED_BY_TIMER, LOCKED_BY_DAY, ACTIVE, COMPLETED);
DESCRIBE_ENUM(TimedEventStageState, LOCKED, ACTIVE, COMPLETED);
DESCRIBE_ENUM(RestTeRewardReason, UNKNOWN, STAGE, DAY, EVENT);

DESCRIBE(TimedEventCarServiceUpgradeInfo, FIELD(carId), FIELD(state), FIELD(type), FIELD(level), FIELD(setupTime));
DESCRIBE(TimedEventEventCarProfile, FIELD(carId), FIELD(carRating), FIELD(upgrades));
DESCRIBE(TimedEventSecondRace, FIELD(stageId), FIELD(attemptsSecondRaces));
DESCRIBE(TimedEventStage, FIELD(id), FIELD(state));
DESCRIBE(TimedEventDay, FIELD(id), FIELD(state), FIELD(stages), FIELD(lockedTimeLeft));
DESCRIBE(TimedEventResources, FIELD(soft), FIELD(hard), FIELD(tickets), FIELD(ticketsMax), FIELD(ticketsTimeLeftSeconds),
         FIELD(ticketNextTimeLeftReduceAttempts));
DESCRIBE(TimedEventStatistics, FIELD(stageStats));
DESCRIBE(RestTeRewardDescribed, FIELD(rewardId), FIELD(reason), FIELD(reward), FIELD(eventId), FIELD(dayId));
DESCRIBE(TimedEvent, STORED_AS("Server.TimedEvent.TimedEvent"), FIELD(id), FIELD(days), FIELD(state), FIELD(hasPrivileges),
         FIELD(resources), FIELD(timeLeftWaitingSeconds), FIELD(timeLeftStartedSeconds), FIELD(timeLeftResetAttemptsSecondRacesSeconds),
         FIELD(currentDay), FIELD(currentDayStage), FIELD(currentProgress), FIELD(carProfile), FIELD(statistics),
         FIELD(lastObtainedRewards), FIELD(passedTime), FIELD(periodActivity), FIELD(contentId), FIELD(secondRaces));
DESCRIBE(TimedEventActivity, FIELD(id), FIELD(contentId), FIELD(nameTag), FIELD(periodActivity));
DESCRIBE(RestTeResultBase, FIELD(eventData), FIELD(eventDataLegacy));
DESCRIBE(TimedEventWrapper, BASE(RestTeResultBase), FIELD(futureEvents), FIELD(pastEvents));
DESCRIBE(RestTeRaceStartResult, BASE(RestTeResultBase), FIELD(raceId), FIELD(stageId), FIELD(attempts), FIELD(stageMetaVaskId));
DESCRIBE(RestTeRaceFinishResult, BASE(RestTeResultBase), FIELD(raceId), FIELD(stageId), FIELD(stageMeta), FIELD(isCompletionSuccessful),
         FIELD(reward), FIELD(secondTries));
DESCRIBE(RestTeRaceSkipResult, BASE(RestTeResultBase), FIELD(raceId));

template<class Enum>
static Enum NamedOr(const std::string& name, Enum otherwise)
{
    Enum value = otherwise;
    // The result of SetEnum decides, so a name the enum does not have gives the fallback and not
    // an error.
    return SetEnum(*TypeOf<Enum>(), name, &value) ? value : otherwise;
}

// The car

CarUpgradeState TimedEventCarServiceUpgradeInfo::GetState() const { return NamedOr(state, CarUpgradeState::Locked); }
UpgradeName TimedEventCarServiceUpgradeInfo::GetUpgradeType() const { return NamedOr(type, UpgradeName::Turbo); }

void TimedEventCarServiceUpgradeInfo::Set(int car, UpgradeName kind, int stepLevel, float seconds, CarUpgradeState stepState)
{
    *this = {car, ::ToString(stepState), ::ToString(kind), stepLevel, seconds};
}

void TimedEventEventCarProfile::Init(int car, int rating, const CarUpgrades* table)
{
    carId = car;
    carRating = rating;
    // Without a table the id and rating are still replaced, while the upgrades stay as they were.
    if (!table)
        return;
    upgrades.clear();
    for (const auto& [kind, step] : table->upgradesDictionary)
        upgrades.emplace_back().Set(step.carId, kind, step.upgradeLevel, step.setupTime, step.upgradeState);
}

CarUpgrades TimedEventEventCarProfile::AsCarUpgrades() const
{
    CarUpgrades table;
    table.Init(carId);
    for (const TimedEventCarServiceUpgradeInfo& step : upgrades)
    {
        // The level comes from outside, so it is forced into the valid range before it enters the
        // table.
        const int level = std::clamp(step.level, CarServiceUpgradeInfo::LEVEL_MIN, CarServiceUpgradeInfo::LEVEL_MAX);
        table.AddUpgrade({step.GetState(), step.carId, step.GetUpgradeType(), level, step.setupTime});
    }
    return table;
}

// Stages and days

DropReward TimedEventStage::GetDropReward() const
{
    // The second reward applies only to a completed stage with second tries left; when those are
    // used up, the first reward is returned again.
    return meta ? AsDropReward(CanRaceAsSecondRaces() ? meta->rewardSecond : meta->reward) : DropReward();
}

const StageMetaVask* TimedEventStage::GetStageMeta() const
{
    return BaseModel::GetById<StageMetaVask>(meta->stageId);
}

StageType TimedEventStage::GetStageType() const
{
    const StageMetaVask* record = GetStageMeta();
    return record ? record->stageType : StageType::None;
}

std::string TimedEventDay::GetBlockedDayNumber() const
{
    return FormatText(LocDB::Get("#te_day_n"), meta->blockedDayNumber());
}

bool TimedEventDay::UpdateTimeLeft(int64_t passedTime)
{
    if (!IsState(TimedEventDayState::LOCKED_BY_TIMER))
        return false;
    // Worked out anew from the passed time, so missed or repeated calls do no harm. With a lock of
    // 86400, an offset of 2800 and 13600 seconds passed, 70000 are left.
    lockedTimeLeft = std::max<int64_t>(0, meta->blockedTimeSeconds - passedTime - lockedTimeLeftOffset);
    // The state is not changed here, so this stays true on every call until the day is no longer
    // LOCKED_BY_TIMER.
    return lockedTimeLeft == 0;
}

// Money and tickets

void TimedEventResources::SetSoft(int value)
{
    soft = ClampAmount(value);
    GlobalEventSystem<TimedEventResourcesSoftChangedEvent>::Raise({soft});
}

void TimedEventResources::SetHard(int value)
{
    hard = ClampAmount(value);
    GlobalEventSystem<TimedEventResourcesHardChangedEvent>::Raise({hard});
}

void TimedEventResources::SetTickets(int value)
{
    // The maximum caps the value: with 8 of 10 tickets, adding 5 ends at 10. Set ticketsMax before
    // calling this.
    tickets = ClampAmount(std::min(value, ticketsMax));
    GlobalEventSystem<TimedEventResourcesTicketsChangedEvent>::Raise({tickets, ticketsMax});
}

// The flag is ignored, because SetTickets cuts at the maximum in either case.
void TimedEventResources::AddFuel(int amount, bool) { SetTickets(AddAmounts(tickets, amount)); }

// Counts

const TimedEventStageStats* TimedEventStatistics::GetStageStats(int stageId) const
{
    return stageStats.contains(stageId) ? &stageStats.at(stageId) : nullptr;
}

int TimedEventStatistics::Increase(int stageId, StageStatsType kind)
{
    // try_emplace creates the counts under this id on the first use and leaves existing ones
    // untouched.
    TimedEventStageStats& counts = stageStats.try_emplace(stageId, stageId).first->second;
    counts.Increase(kind, 1);
    return counts.Get(kind);
}

int TimedEventStatistics::GetNumberOf(int stageId, StageStatsType kind) const
{
    const TimedEventStageStats* counts = GetStageStats(stageId);
    return counts ? counts->Get(kind) : 0;
}

// The event

template<class Part>
static void LeaveOutUnknown(std::vector<Part>& parts, const char* kind, int eventId)
{
    // Works for days and stages alike, as both have an id and a meta that is null when the
    // configuration lacks them. Only the first unknown part is logged, but all of them are
    // removed.
    const auto isUnknown = [](const Part& part) { return !part.meta; };
    if (const auto first = std::ranges::find_if(parts, isUnknown); first != parts.end())
        LogWarning(fmt::format("[TE] The configuration of event {} has no {} {}", eventId, kind, first->id));
    std::erase_if(parts, isUnknown);
}

void TimedEvent::LoadMeta(std::shared_ptr<const TimedEventMeta> config)
{
    // The metas of the days and stages point into this configuration, so the event shares its
    // ownership for as long as it lives.
    meta = std::move(config);
    contentId = meta->contentId;
    for (TimedEventDay& day : days)
        day.meta = meta->FindDayMetaById(day.id);
    // Must come before the next loop, which follows day.meta without a check.
    LeaveOutUnknown(days, "day", id);
    for (TimedEventDay& day : days)
    {
        for (TimedEventStage& stage : day.stages)
        {
            stage.meta = day.meta->FindStageMetaById(stage.id);
            const auto second = std::ranges::find(secondRaces, stage.id, &TimedEventSecondRace::stageId);
            // Cleared when the server lists no second races for the stage, so that no old count
            // survives a reload.
            stage.secondRace = second == secondRaces.end() ? std::nullopt : std::optional(*second);
        }
        LeaveOutUnknown(day.stages, "stage", id);
        // Needs passedTime to be current already. If the meta locks for 86400 seconds, 3600 have
        // passed and the server reports 80000 left, the offset is 82800 - 80000 = 2800, and the
        // countdown goes on from the server's figure.
        day.lockedTimeLeftOffset = std::max<int64_t>(0, day.meta->blockedTimeSeconds - passedTime) - day.lockedTimeLeft;
    }
}

TimedEventEventState TimedEvent::GetState() const
{
    return NamedOr(state, State::WAITING);
}

bool TimedEvent::TrySetState(State other)
{
    const std::string name = ::ToString(other);
    // exchange stores the new name and hands back the old one, so one line both sets and compares.
    return std::exchange(state, name) != name;
}

std::string TimedEvent::GetCarName() const
{
    return CarUtils::GetCarName(carId());
}

SpriteRef TimedEvent::GetCover() const
{
    // Events that share a contentId share their pictures; without one the event's own id is used.
    return ResourcesUtils::GetTimedEvent(contentId >= 1 ? contentId : id, TimedEventIconType::Cover);
}

SpriteRef TimedEvent::GetCoverSmall() const
{
    return ResourcesUtils::GetTimedEvent(contentId >= 1 ? contentId : id, TimedEventIconType::CoverSmall);
}

const TimedEventDay* TimedEvent::FindDay(int number) const
{
    const auto day = std::ranges::find(days, number, [](const TimedEventDay& each) { return each.meta->number; });
    return day == days.end() ? nullptr : &*day;
}

int TimedEvent::GetCurrentStageId() const
{
    if (const TimedEventDay* day = FindDay(currentDay))
        for (const TimedEventStageMeta& stage : day->meta->stages)
            if (stage.number == currentDayStage)
                return stage.id;
    return -1;
}

// The member pointer chooses which id is compared: the stage's id within the event, or that of its
// StageMetaVask. The result points into event.days and is valid only while those vectors stay
// unchanged.
static const TimedEventStage* FindStageOfEvent(const TimedEvent& event, int TimedEventStageMeta::*field, int value)
{
    for (const TimedEventDay& day : event.days)
        for (const TimedEventStage& stage : day.stages)
            if (stage.meta->*field == value)
                return &stage;
    return nullptr;
}

const TimedEventStage* TimedEvent::GetStage(int stageId) const
{
    return FindStageOfEvent(*this, &TimedEventStageMeta::id, stageId);
}

const TimedEventStage* TimedEvent::GetStageByStageMetaVaskId(int stageId) const
{
    return FindStageOfEvent(*this, &TimedEventStageMeta::stageId, stageId);
}

DropReward TimedEvent::GetStageReward(int stageId) const
{
    const TimedEventStage* stage = GetStageByStageMetaVaskId(stageId);
    return stage ? stage->GetDropReward() : DropReward();
}

int TimedEvent::GetCarRating() const
{
    return Service<UpgradeService>().GetOveralCarRating(carId());
}

bool TimedEvent::HasAnyAvailableCarUpgrade() const
{
    if (!meta || !meta->car)
        return false;
    const CarUpgrades table = carProfile.AsCarUpgrades();
    return std::ranges::any_of(meta->car->upgrades, [&](const TimedEventCarUpgradeTypeMeta& kind)
    {
        const CarServiceUpgradeInfo next = table.GetCurrentUpgrade(kind.type);
        const int cost = kind.GetLevelCost(next.upgradeLevel);
        // A cost of -1 means that the level has no price; without that test any balance would seem
        // to cover it.
        return next.upgradeState != CarUpgradeState::Installed && cost != -1 && resources.soft >= cost;
    });
}

std::shared_ptr<const StoreItemMetaVask> TimedEvent::GetEndedOffer() const
{
    // No offer once progress has reached 100, before the configured day, or while Career::IsAway
    // holds.
    if (currentProgress > 99 || (meta && currentDay < meta->endedOfferMinDay) || Career::IsAway())
        return nullptr;
    return TimedEventUtils::GetOfferByCar(carId());
}

bool TimedEvent::BringsItsCar() const
{
    return !CarServiceManager::IsCarOwned(carId());
}

const std::vector<TimedEventRewardDays>& TimedEvent::GetEventRewardsForPreview() const
{
    return BringsItsCar() ? meta->reward : meta->secondReward;
}

const RestTeRewardDescribed* TimedEvent::FindReward(RestTeRewardReason reason) const
{
    const RestTeRewardDescribed* latest = nullptr;
    // Of several rewards with the same reason the highest dayId wins, and on a tie the one listed
    // first.
    for (const RestTeRewardDescribed& reward : lastObtainedRewards)
        if (reward.reason == ::ToString(reason) && (!latest || reward.dayId > latest->dayId))
            latest = &reward;
    return latest;
}

void TimedEvent::UpdatePassedTime(int64_t eventTimeLeft)
{
    if (meta)
        passedTime = meta->durationInSeconds - eventTimeLeft;
}

bool TimedEvent::UpdateTimeLeft(int64_t eventTimeLeft)
{
    UpdatePassedTime(eventTimeLeft);
    bool hasRunOut = false;
    for (TimedEventDay& day : days)
        hasRunOut |= day.UpdateTimeLeft(passedTime);
    return hasRunOut;
}

std::shared_ptr<const StoreItemMetaVask> TimedEventUtils::GetOfferByCar(int carId)
{
    // Only a car whose drawings are still NotCollected gets an offer; any other answer ends here.
    if (CarDrawingsAndPartsUtils::CheckCarForDrawings(carId) != CarForDrawingsRefusal::NotCollected)
        return nullptr;
    const CarClass carClass = BaseModel::GetById<PlayerCarMetaVask>(carId)->carClass;
    // Items are sold by car class, so a class of value 3 looks up "racing.car_class_3".
    const StoreItemMetaVask* ofClass = PurchaseService::FindStoreItem(fmt::format("racing.car_class_{}", int(carClass)));
    if (!ofClass)
        return nullptr;
    // The found item stands for the whole class, so the car's id is written into a copy and the
    // shared record stays as it is.
    const auto offer = std::make_shared<StoreItemMetaVask>(*ofClass);
    offer->carId = carId;
    return offer;
}
