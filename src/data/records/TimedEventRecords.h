#pragma once
// How a timed event is set up (docs/events.md). The server reads these from its table; the game gets them from the server.
// All money in them is the event's own, except that of `reward` and `secondReward`, which is paid when the event is over.
#include "data/records/StageRecords.h"
#include "data/records/TrackCustomData.h"
#include "persistence/RestReward.h"

enum class UpgradeName : int;

struct TimedEventMoneyMeta
{
    int startingSoft = 0, startingHard = 0;
    int exchangeRateHardToSoft = 100;
    float exchangeRateEventHardToMainHard = 1, exchangeRateEventSoftToMainSoft = 1;    // for what is left at the end
};

struct TimedEventTicketsMeta
{
    int maxCount = 0, maxPrivilegesCount = 0;          // the second for a subscriber
    int fullRecoveryCostInHard = 60;
    int oneRecoveryDurationInSeconds = 3600;
    float timeLeftReduceFactor = 0.8f;                 // what a video leaves of the wait for the next ticket
    int timeLeftReduceMinTimeSeconds = 120;            // a shorter wait is not worth one
    int timeLeftReduceDailyAttempts = 5;

    int GetTimeLeftReducePercent() const;
};

struct TimedEventRaceBonusesMeta                       // coins for tricks, whatever the stage pays
{
    int roundSoftUpTo = 10;
    float multiplierOvertakes = 50;                    // for each
    float multiplierNitro = 1;                         // for a unit burned
    float multiplierDrift = 100;                       // for a second
    float multiplierCleanRide = 0.05f;                 // once
};

struct TimedEventRewardDays                            // what the event pays to one who has completed that day, and no later one
{
    int day = 0;
    RestReward reward;
};

struct TimedEventStageMeta
{
    int id = 0;                                        // within the event
    int number = 0, dayNumber = 0;                     // both from 1
    int stageId = 0;                                   // StageMetaVask
    int stageRequiredRating = 0;                       // how hard it is
    int carRatingMin = -1;                             // a weaker car may not start
    int raceCostTickets = 1;
    int skipCostInHard = 0;                            // below 1: it cannot be skipped
    int secondRacesCount = 0;                          // races for money once it is won; they come back with time
    RestReward reward, rewardSecond;

    std::string GetStringNumber() const;               // "Stage 2"
    std::string GetStringDayNumber() const;            // "Day 1"
    bool HasSecondRaces() const { return secondRacesCount > 0; }
};

struct TimedEventDayMeta
{
    int id = 0;                                        // from 0
    int number = 0;                                    // from 1
    std::string nameTag;                               // text key
    int blockedTimeSeconds = 0;                        // it opens so long after the event's start
    int blockedTimeSkipCostInHard = 0;                 // below 1: never earlier
    RestReward reward;
    std::vector<TimedEventStageMeta> stages;

    std::string GetNumber() const;                     // "Day 2"
    int blockedDayNumber() const { return std::max(number, 1) - 1; }   // of the day that must be completed first
    int maxStages() const { return int(stages.size()); }
    const TimedEventStageMeta* FindStageMetaById(int stageId) const;
};

struct TimedEventCarUpgradeLevelMeta
{
    int level = 0;
    int cost = 0;                                      // coins; -1: not for sale
    int rating = 0;                                    // on top of the levels below
};

struct TimedEventCarUpgradeTypeMeta
{
    UpgradeName type{};
    std::vector<TimedEventCarUpgradeLevelMeta> levels;

    const TimedEventCarUpgradeLevelMeta* GetLevelMeta(int level) const;
    int GetLevelCost(int level) const;                 // -1 without that level
};

struct TimedEventCarMeta
{
    int id = 0;                                        // PlayerCarMetaVask
    std::vector<TimedEventCarUpgradeTypeMeta> upgrades;

    std::vector<UpgradeName> GetCurrentlyAvailableUpgrades() const;    // each kind once
    const TimedEventCarUpgradeLevelMeta* GetUpgradeMeta(UpgradeName kind, int level) const;
};

struct TimedEventMeta
{
    int id = 0;
    int minGameVersion = -1;
    std::string nameTag;                               // text key
    std::string type;
    int campaignId = 0;
    int enterTimeInSeconds = 0;                        // it waits so long for the player, then starts without him
    int durationInSeconds = 0;                         // from its start
    int firstEntryMonologueId = -1;
    int secondRacesAttemptsRecoveryInSeconds = -1;     // below 1: they never come back
    std::vector<TimedEventDayMeta> days;
    std::vector<TimedEventRewardDays> reward, secondReward;            // the second for one who owns the car already
    std::optional<TimedEventCarMeta> car;
    TimedEventMoneyMeta money;
    TimedEventTicketsMeta tickets;
    TimedEventRaceBonusesMeta raceBonuses;
    TrackCustomData trackCustomData;
    int contentId = -1;                                // of its pictures
    int endedOfferMinDay = 1;                          // who got that far without winning the car may buy it

    bool IsNotValid() const { return id < 0; }
    std::string GetName() const;                       // in the player's language
    int maxDays() const { return int(days.size()); }
    const TimedEventDayMeta* FindDayMetaById(int dayId) const;

    // Spare: data/spare/Records.cpp
    std::string ToString() const;
};

struct TimedEventData : TimedEventMeta {};

struct TimedEventMetaVask : DbItem
{
    std::string name;
    TimedEventData eventData;
};

struct TimedEventStageStats : StageStats
{
    int stageId = 0;

    TimedEventStageStats() = default;
    explicit TimedEventStageStats(int id) : stageId(id) {}
};
