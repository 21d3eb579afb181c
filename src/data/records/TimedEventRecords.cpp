/*
 * Describes the setup of a timed event field by field and answers small questions about it. The
 * data is a tree: an event has days, a day has stages, and the event's car has kinds of upgrades
 * with levels. The lookups walk these vectors and return a pointer into them, or null, so a result
 * lasts only while the event lives and the vector is not changed.
 */
#include "data/records/TimedEventRecords.h"
#include "data/records/UpgradeRecords.h"
#include "data/texts/LocDB.h"
#include "foundation/Lists.h"

DESCRIBE(TrackCustomData, FIELD(scaleSlope), FIELD(scaleTurn), FIELD(scaleBanking), FIELD(scaleTraffic));
DESCRIBE(TimedEventMoneyMeta, FIELD(startingSoft), FIELD(startingHard), FIELD(exchangeRateHardToSoft),
         FIELD(exchangeRateEventHardToMainHard), FIELD(exchangeRateEventSoftToMainSoft));
DESCRIBE(TimedEventTicketsMeta, FIELD(maxCount), FIELD(maxPrivilegesCount), FIELD(fullRecoveryCostInHard),
         FIELD(oneRecoveryDurationInSeconds), FIELD(timeLeftReduceFactor), FIELD(timeLeftReduceMinTimeSeconds),
         FIELD(timeLeftReduceDailyAttempts));
DESCRIBE(TimedEventRaceBonusesMeta, FIELD(roundSoftUpTo), FIELD(multiplierOvertakes), FIELD(multiplierNitro), FIELD(multiplierDrift),
         FIELD(multiplierCleanRide));
DESCRIBE(TimedEventRewardDays, FIELD(day), FIELD(reward));
DESCRIBE(TimedEventStageMeta, FIELD(id), FIELD(number), FIELD(dayNumber), FIELD(stageId), FIELD(stageRequiredRating),
         FIELD(carRatingMin), FIELD(raceCostTickets), FIELD(skipCostInHard), FIELD(secondRacesCount), FIELD(reward), FIELD(rewardSecond));
DESCRIBE(TimedEventDayMeta, FIELD(id), FIELD(number), FIELD(nameTag), FIELD(blockedTimeSeconds), FIELD(blockedTimeSkipCostInHard),
         FIELD(reward), FIELD(stages));
DESCRIBE(TimedEventCarUpgradeLevelMeta, FIELD(level), FIELD(cost), FIELD(rating));
DESCRIBE(TimedEventCarUpgradeTypeMeta, FIELD(type), FIELD(levels));
DESCRIBE(TimedEventCarMeta, FIELD(id), FIELD(upgrades));
DESCRIBE(TimedEventMeta, FIELD(id), FIELD(minGameVersion), FIELD(nameTag), FIELD(type), FIELD(campaignId), FIELD(enterTimeInSeconds),
         FIELD(durationInSeconds), FIELD(firstEntryMonologueId), FIELD(secondRacesAttemptsRecoveryInSeconds), FIELD(days),
         FIELD(reward), FIELD(secondReward), FIELD(car), FIELD(money), FIELD(tickets), FIELD(raceBonuses), FIELD(trackCustomData),
         FIELD(contentId), FIELD(endedOfferMinDay));
// It adds no fields of its own, so the base alone describes it.
DESCRIBE(TimedEventData, BASE(TimedEventMeta));
DESCRIBE(TimedEventMetaVask, BASE(DbItem), FIELD(name), FIELD(eventData));
// The stored name is spelled out, so renaming the struct does not change it.
DESCRIBE(TimedEventStageStats, STORED_AS("DB.Meta.NonStatic.TimedEventStageStats"), BASE(StageStats), FIELD(stageId));

template<class Record>
static const Record* FindInEventBy(const std::vector<Record>& records, int Record::*field, int value)
{
    // Compares one member of each record in turn; if a value occurs twice, the first record wins.
    const auto found = std::ranges::find(records, value, field);
    return found == records.end() ? nullptr : &*found;
}

int TimedEventTicketsMeta::GetTimeLeftReducePercent() const
{
    // The factor is what remains of the wait, so the cut is the rest: 0.8 gives 20. Rounding
    // matters, as 1 - 0.8f is slightly below 0.2 and a bare cast would give 19. The clamp keeps
    // the result within 0 to 100 for a factor outside 0 to 1.
    return int(std::nearbyint((1 - std::clamp(timeLeftReduceFactor, 0.0f, 1.0f)) * 100));
}

std::string TimedEventStageMeta::GetStringNumber() const
{
    return FormatText(LocDB::Get("#te_stage_n"), number);
}

std::string TimedEventStageMeta::GetStringDayNumber() const
{
    // Uses the same text key as TimedEventDayMeta::GetNumber, so a stage and its day are labelled
    // alike.
    return FormatText(LocDB::Get("#te_day_n"), dayNumber);
}

std::string TimedEventDayMeta::GetNumber() const
{
    return FormatText(LocDB::Get("#te_day_n"), number);
}

const TimedEventStageMeta* TimedEventDayMeta::FindStageMetaById(int stageId) const
{
    // Despite its name, the argument is matched with the stage's id within the event, not with its
    // stageId field.
    return FindInEventBy(stages, &TimedEventStageMeta::id, stageId);
}

const TimedEventCarUpgradeLevelMeta* TimedEventCarUpgradeTypeMeta::GetLevelMeta(int level) const
{
    return FindInEventBy(levels, &TimedEventCarUpgradeLevelMeta::level, level);
}

int TimedEventCarUpgradeTypeMeta::GetLevelCost(int level) const
{
    const TimedEventCarUpgradeLevelMeta* part = GetLevelMeta(level);
    // The same -1 marks a level that is not for sale, so a caller cannot tell that from a missing
    // level. A cost of 0 is a real price.
    return part ? part->cost : -1;
}

std::vector<UpgradeName> TimedEventCarMeta::GetCurrentlyAvailableUpgrades() const
{
    std::vector<UpgradeName> kinds;
    // The levels are not looked at: a kind is listed even when it has none.
    for (const TimedEventCarUpgradeTypeMeta& kind : upgrades)
        AddOnce(kinds, kind.type);
    return kinds;
}

const TimedEventCarUpgradeLevelMeta* TimedEventCarMeta::GetUpgradeMeta(UpgradeName kind, int level) const
{
    // A kind may be split over several entries. If the first Turbo entry has levels 1 and 2 and a
    // second has 3, asking for 3 goes on to the second.
    for (const TimedEventCarUpgradeTypeMeta& entry : upgrades)
        if (const TimedEventCarUpgradeLevelMeta* part = entry.type == kind ? entry.GetLevelMeta(level) : nullptr)
            return part;
    return nullptr;
}

std::string TimedEventMeta::GetName() const
{
    return LocDB::Get(nameTag);
}

const TimedEventDayMeta* TimedEventMeta::FindDayMetaById(int dayId) const
{
    // Takes the id, which counts from 0, and not the number shown to the player, which counts from
    // 1.
    return FindInEventBy(days, &TimedEventDayMeta::id, dayId);
}
