#pragma once
// The player's event as the server reports it, and the server's other answers. Each answer brings a new record: who holds a
// TimedEventPtr keeps that one, and with it its days, its stages and all their metas.
#include "data/records/TimedEventRecords.h"
#include "economy/fuel/FuelStateSaveData.h"
#include "economy/money/MoneySaveData.h"
#include "foundation/ResourcesUtils.h"
#include "timedevents/TimedEvents.h"

struct StoreItemMetaVask;

enum class TimedEventEventState : int
{
    AVAILABLE,                                         // to one who signs in
    WAITING,                                           // for the player to start it
    AUTO_STARTED,                                      // its time runs, and he has not been in it yet
    STARTED,
    ENDED,                                             // won or run out; its reward waits
    NOT_AVAILABLE,
    INVALID_VERSION,
};
enum class TimedEventDayState : int { LOCKED_BY_TIMER, LOCKED_BY_DAY, ACTIVE, COMPLETED };
enum class TimedEventStageState : int { LOCKED, ACTIVE, COMPLETED };
enum class RestTeRewardReason : int { UNKNOWN, STAGE, DAY, EVENT };

inline DropReward AsDropReward(const RestReward& reward) { return DropReward::Create(&reward, false); }    // events pay no VIP bonus

struct TimedEventSecondRace
{
    int stageId = 0;
    int attemptsSecondRaces = 0;                       // that are left
};

struct TimedEventStage
{
    int id = 0;
    TimedEventStageState state = TimedEventStageState::LOCKED;
    const TimedEventStageMeta* meta = nullptr;         // both from LoadMeta; in an event of the manager never null
    std::optional<TimedEventSecondRace> secondRace;

    bool IsState(TimedEventStageState other) const { return state == other; }
    bool IsState(TimedEventStageState a, TimedEventStageState b) const { return state == a || state == b; }
    int secondRacesMax() const { return meta->secondRacesCount; }
    int secondRacesTriesLeft() const { return secondRace ? secondRace->attemptsSecondRaces : 0; }
    bool HasSecondRaces() const { return meta && meta->HasSecondRaces(); }
    bool ShowSecondRaces() const { return IsState(TimedEventStageState::COMPLETED) && HasSecondRaces(); }
    bool CanRaceAsSecondRaces() const { return ShowSecondRaces() && secondRacesTriesLeft() > 0; }
    bool CanRace() const { return IsState(TimedEventStageState::ACTIVE) || CanRaceAsSecondRaces(); }
    bool AvailableByRating(int carRating) const { return carRating >= meta->carRatingMin; }
    DropReward GetDropReward() const;                  // of the next race on it
    const StageMetaVask* GetStageMeta() const;         // null: this game lacks that stage
    StageType GetStageType() const;
    std::string GetStringNumber() const { return meta->GetStringNumber(); }
    std::string GetStringDayNumber() const { return meta->GetStringDayNumber(); }
};

struct TimedEventDay
{
    int id = 0;
    TimedEventDayState state = TimedEventDayState::LOCKED_BY_TIMER;
    std::vector<TimedEventStage> stages;
    int64_t lockedTimeLeft = 0;                        // seconds; counted down with the event's time
    int64_t lockedTimeLeftOffset = 0;                  // by which the server's lock is shorter than the meta's
    const TimedEventDayMeta* meta = nullptr;           // from LoadMeta; in an event of the manager never null

    bool IsState(TimedEventDayState other) const { return state == other; }
    std::string GetNumber() const { return meta->GetNumber(); }
    std::string GetBlockedDayNumber() const;
    bool UpdateTimeLeft(int64_t passedTime);           // whether its lock has run out
};

// The event's money and tickets. What is changed here holds until the server's next answer.
struct TimedEventResources : IMoneySaveData, IFuelSaveData
{
    int soft = 0, hard = 0;
    int tickets = 0, ticketsMax = 0;
    int64_t ticketsTimeLeftSeconds = 0;                // until the next one
    int ticketNextTimeLeftReduceAttempts = 0;          // left today

    int GetSoft() const override { return soft; }
    int GetHard() const override { return hard; }
    void SetSoft(int value) override;                  // all three tell the bus
    void SetHard(int value) override;
    void SetTickets(int value);

    int GetCurrentFuel() const override { return tickets; }
    int GetMaxFuel() const override { return ticketsMax; }
    void AddFuel(int amount, bool clampMax) override;
    void UpgradeFuelMax(int amount) override { AddFuel(amount, true); }
    bool IsTicketsFull() const { return ticketsMax >= 1 && tickets == ticketsMax; }
    bool IsReduceTimeLeftEnabled() const { return !IsTicketsFull() && ticketNextTimeLeftReduceAttempts > 0; }

    // Spare: spare/TimedEvent.cpp
    void AddSoft(int value);
    void AddHard(int value);
    void AddReward(const RestReward& reward);
    bool TrySpendSoft(int value);
    bool TrySpendHard(int value);
    bool TrySpendTickets(int value);
    bool TryExchangeHard(int value, int rate);
};

struct TimedEventStatistics                            // the server counts
{
    std::map<int, TimedEventStageStats> stageStats;    // by the stage's id within the event

    const TimedEventStageStats* GetStageStats(int stageId) const;
    int Increase(int stageId, StageStatsType kind);    // the new count
    int IncreaseTries(int stageId) { return Increase(stageId, StageStatsType::Tries); }
    void AddOneTry(int stageId) { IncreaseTries(stageId); }
    int GetNumberOf(int stageId, StageStatsType kind) const;
    int GetNumberOfTries(int stageId) const { return GetNumberOf(stageId, StageStatsType::Tries); }
};

struct RestTeRewardDescribed
{
    int rewardId = 0;
    std::string reason;                                // the name of a RestTeRewardReason
    RestReward reward;
    int eventId = 0, dayId = 0;

    // Spare: spare/TimedEvent.cpp
    bool operator==(const RestTeRewardDescribed& other) const;         // whatever it holds
    std::string ToString() const;
};

struct TimedEvent
{
    using State = TimedEventEventState;

    int id = -1;
    std::shared_ptr<const TimedEventMeta> meta;        // from LoadMeta; in an event of the manager never null
    std::vector<TimedEventDay> days;
    std::string state;                                 // the name of a State
    bool hasPrivileges = false;                        // of a subscriber
    TimedEventResources resources;
    int64_t timeLeftWaitingSeconds = 0, timeLeftStartedSeconds = 0, timeLeftResetAttemptsSecondRacesSeconds = 0;
    int currentDay = 0, currentDayStage = 0;           // their numbers
    int currentProgress = 0;                           // per cent
    TimedEventEventCarProfile carProfile;
    TimedEventStatistics statistics;
    std::vector<RestTeRewardDescribed> lastObtainedRewards;
    int64_t passedTime = 0;                            // seconds since its start
    std::string periodActivity;                        // its dates, ready to be shown
    int contentId = 0;
    std::vector<TimedEventSecondRace> secondRaces;

    void LoadMeta(std::shared_ptr<const TimedEventMeta> config);       // days and stages that it does not know are left out

    bool IsNotValid() const { return id < 0; }
    bool IsValid() const { return id >= 1 && !state.empty(); }
    State GetState() const;                            // WAITING for a name that is none
    bool IsState(State other) const { return GetState() == other; }
    bool IsState(State a, State b) const { return IsState(a) || IsState(b); }
    bool TrySetState(State other);                     // whether it changed

    int campaignId() const { return meta->campaignId; }
    int carId() const { return meta && meta->car ? meta->car->id : -1; }
    std::string GetName() const { return meta ? meta->GetName() : ""; }
    std::string GetCarName() const;
    std::string GetProgressAsString() const { return std::to_string(currentProgress) + "%"; }
    SpriteRef GetCover() const;
    SpriteRef GetCoverSmall() const;

    const TimedEventDay* FindDay(int number) const;
    bool IsLastDay(int number) const { return !days.empty() && days.back().meta->number == number; }
    int GetCurrentStageId() const;                     // -1: there is none
    const TimedEventStage* GetStage(int id) const;
    const TimedEventStage* GetStageByStageMetaVaskId(int stageId) const;
    DropReward GetStageReward(int stageId) const;      // of a StageMetaVask; empty for one that is not the event's

    int GetCarRating() const;                          // with the parts of the current game space
    bool HasAnyAvailableCarUpgrade() const;            // that the player can pay for
    std::shared_ptr<const StoreItemMetaVask> GetEndedOffer() const;    // null: the car is not offered
    bool BringsItsCar() const;                         // false for one who owns it already: he is paid in money
    const std::vector<TimedEventRewardDays>& GetEventRewardsForPreview() const;
    const RestTeRewardDescribed* FindReward(RestTeRewardReason reason) const;          // that of the latest day

    void UpdatePassedTime(int64_t eventTimeLeft);
    bool UpdateTimeLeft(int64_t eventTimeLeft);        // whether the lock of a day has run out

    // Spare
    void UpdatePrivileges();
    std::string ToString() const;
};

using TimedEventPtr = std::shared_ptr<TimedEvent>;     // null: there is no event

struct TimedEventActivity                              // an entry of the calendar
{
    int id = 0, contentId = 0;
    std::string nameTag, periodActivity;
};

// Answers

struct RestTeResultBase
{
    TimedEventPtr eventData;
    TimedEventPtr eventDataLegacy;                     // of an older version, until the server has taken it; it has no metas

    bool IsNotValid() const { return !eventData; }
};

struct TimedEventWrapper : RestTeResultBase
{
    std::vector<TimedEventActivity> futureEvents, pastEvents;          // the nearest first

    bool IsNotValid() const { return false; }
};

struct RestTeRaceStartResult : RestTeResultBase
{
    std::string raceId;
    int stageId = 0;
    int attempts = 0;                                  // on this stage, with this one
    int stageMetaVaskId = 0;

    bool IsNotValid() const { return !eventData || raceId.empty() || stageId == -1; }
};

struct RestTeRaceFinishResult : RestTeResultBase
{
    std::optional<std::string> raceId;
    int stageId = 0;
    TimedEventStageMeta stageMeta;
    bool isCompletionSuccessful = false;
    RestReward reward;                                 // of the stage, without the tricks
    int secondTries = 0;                               // 0: the stage had not been won before

    bool IsNotValid() const { return !eventData || stageId == -1 || raceId == ""; }
};

struct RestTeRaceSkipResult : RestTeResultBase
{
    std::string raceId;

    bool IsNotValid() const { return !eventData || raceId.empty(); }
};

struct TeRaceFinishResult                              // what the game keeps of a race until the server has it
{
    std::string raceId;
    int stageId = 0, stageMetaVaskId = 0;
    bool isCompletionSuccessful = false, leftFromRace = false;
    int rewardBonusSoft = 0, rewardBonusHard = 0;
    int score = 0;                                     // milliseconds
};

struct TimedEventUtils
{
    static std::shared_ptr<const StoreItemMetaVask> GetOfferByCar(int carId);          // a copy of the item, which names the car

    // Spare: spare/TimedEvent.cpp
    static const TimedEventMeta* GetEventMeta(int eventId);            // of the game's own table; null, and logged
};
