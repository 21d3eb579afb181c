/*
 * Keeps the books of a timed event: what the player earns, spends and exchanges, along with
 * lookups and log texts for its data. Changes to a balance go through its setter, and spending
 * checks the balance first, so a refused purchase changes nothing. An exchange is built from the
 * two: it spends hard and, if that succeeds, adds soft.
 */
#include "economy/Amounts.h"
#include "economy/upgrades/CarUpgrades.h"
#include "engine/Log.h"
#include "timedevents/TimedEventSaveData.h"
#include <fmt/format.h>

void TimedEventResources::AddSoft(int value) { SetSoft(AddAmounts(soft, value)); }
void TimedEventResources::AddHard(int value) { SetHard(AddAmounts(hard, value)); }

void TimedEventResources::AddReward(const RestReward& reward)
{
    // An amount of zero or less is passed over, so the setter is not called for it.
    if (reward.soft > 0)
        AddSoft(reward.soft);
    if (reward.hard > 0)
        AddHard(reward.hard);
}

bool TimedEventResources::TrySpendSoft(int value)
{
    // Spending the whole balance is allowed: 50 out of 50 leaves 0, while 51 is refused and leaves
    // the 50.
    if (soft < value)
        return false;
    SetSoft(soft - value);
    return true;
}

bool TimedEventResources::TrySpendHard(int value)
{
    if (hard < value)
        return false;
    SetHard(hard - value);
    return true;
}

bool TimedEventResources::TrySpendTickets(int value)
{
    if (tickets < value)
        return false;
    SetTickets(tickets - value);
    return true;
}

bool TimedEventResources::TryExchangeHard(int value, int rate)
{
    // The hard amount is taken first; if there is too little of it, no soft is given.
    if (!TrySpendHard(value))
        return false;
    // Multiplied in 64 bits and clamped afterwards: 100000 at a rate of 50000 makes 5000000000,
    // which a 32-bit int cannot hold.
    AddSoft(ClampAmount(int64_t(value) * rate));
    return true;
}

void TimedEvent::UpdatePrivileges()
{
    // Sets just the ticket limit; the number of tickets held is left alone. Without meta the old
    // limit stays.
    if (meta)
        resources.ticketsMax = hasPrivileges ? meta->tickets.maxPrivilegesCount : meta->tickets.maxCount;
}

const TimedEventMeta* TimedEventUtils::GetEventMeta(int eventId)
{
    const TimedEventMetaVask* row = BaseModel::GetById<TimedEventMetaVask>(eventId);
    if (!row)
        LogError(fmt::format("[TE] TimedEventUtils -> GetEventMeta: config not found for id {}", eventId));
    // The result points into the configuration row and is not a copy. It is null for an unknown
    // id, so callers have to check it.
    return row ? &row->eventData : nullptr;
}

void TimedEventCarServiceUpgradeInfo::SetState(CarUpgradeState value)
{
    // The leading :: is needed, because inside this struct a plain ToString finds the member,
    // which takes no arguments.
    state = ::ToString(value);
}

void TimedEventSaveData::Clear()
{
    endedEvents.clear();
    Logic_SetEventState(nullptr);
}

std::string TimedEventCarServiceUpgradeInfo::ToString() const
{
    return fmt::format("[TE UpgradeInfo: {}:{} - {}, carId={}]", type, level, state, carId);
}

bool RestTeRewardDescribed::operator==(const RestTeRewardDescribed& other) const
{
    // The reward itself is not compared: two entries for the same event, reason and day are equal
    // even if their amounts differ.
    return eventId == other.eventId && reason == other.reason && dayId == other.dayId;
}

std::string RestTeRewardDescribed::ToString() const
{
    return fmt::format("RestTeRewardDescribed: eventId {}, reason {}, dayId: {}, reward: {}", eventId, reason, dayId,
                       AsDropReward(reward).ToString());
}

std::string TimedEvent::ToString() const
{
    return fmt::format("TimedEvent: id {}, state {}, current day/stage {}/{}", id, state, currentDay, currentDayStage);
}
