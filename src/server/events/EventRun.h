#pragma once
// One player in one turn of an event: what the server keeps of him, and the rules by which it changes. Prices and rewards come
// from the event's meta, never from a request. What is not allowed throws a Refusal, with a code that the game can live with.
//
// A purchase of what he has already is answered as done and costs nothing: the game asks again when it has lost an answer.
#include "server/events/EventCalendar.h"

struct EventProgress                                   // times as in EventCalendar.h
{
    struct Race
    {
        std::string raceId;
        int stageId = 0;
        int secondTries = 0;                           // 0: the stage had not been won before
        bool isOver = false, isWon = false;
    };

    int64_t startedAt = 0;                             // 0: he has not been in it yet
    int stagesWon = 0;                                 // they open one after another, through all days
    int daysOpenedEarly = 0;                           // so many days, from the first, have no lock of time
    int soft = 0, hard = 0, tickets = 0;
    int64_t nextTicketAt = 0;                          // 0: he has them all
    int64_t dayOfReduces = 0;
    int reducesUsed = 0;
    std::map<std::string, int> parts;                  // the installed level of each kind
    std::map<int, int> secondRacesUsed;                // by stage
    int64_t secondRacesBackAt = 0;
    std::vector<Race> races;                           // the latest few; only the last can still be open
    std::set<int> unconfirmedDays;                     // by id
    TimedEventStatistics statistics;
    int64_t seenAt = 0;                                // when it was last stored
};

class EventRun
{
public:
    EventTurn turn;
    EventProgress progress;

    // Brings tickets and attempts up to `now`. Without progress he is new to it.
    EventRun(EventTurn turn, std::optional<EventProgress> progress, int64_t now, bool hasPrivileges);

    TimedEventEventState state() const;
    TimedEvent Report(const std::function<bool(int carId)>& ownsCar) const;    // asked only when it has ended

    void Start();
    void TakeOver(const TimedEvent& older);            // its stages and parts, as far as the event's own money goes
    void AddHard(int value);
    void ExchangeHard(int value);
    void RepairTickets();
    void ReduceTicketWait();
    void SkipDayLock();
    void BuyParts(const TimedEventEventCarProfile& wanted);
    void ConfirmReward(int rewardId);

    // The answers come without their event.
    RestTeRaceStartResult StartRace(int stageId);
    RestTeRaceFinishResult EndRace(const std::string& raceId, StageStatsType outcome, int claimedBonusSoft);
    void SkipStage(int stageId);

private:
    struct Place                                       // of a stage
    {
        const TimedEventDayMeta* day;
        const TimedEventStageMeta* stage;
        int dayIndex;
    };

    const TimedEventMeta& meta() const { return *turn.meta; }
    int64_t startedAt() const { return progress.startedAt ? progress.startedAt : std::min(m_now, turn.startsAtTheLatest()); }
    int64_t passedTime() const { return std::clamp<int64_t>(m_now - startedAt(), 0, meta().durationInSeconds); }
    bool isWon() const { return progress.stagesWon >= int(m_places.size()); }
    const Place& current() const { return m_places[size_t(std::min(progress.stagesWon, int(m_places.size()) - 1))]; }
    int ticketsMax() const;
    int carRating() const;
    int InstalledLevel(UpgradeName kind) const;
    int64_t LockTimeLeft(int dayIndex) const;
    int IndexOfStage(int stageId) const;
    bool IsRaceOpen(int stageId) const;                // begun and not ended, as after a crash: he may go on for nothing
    int SecondRacesLeft(const TimedEventStageMeta& stage) const;
    int RewardIdOf(int dayId) const;

    void KeepTickets();
    void RequireRunning() const;
    void RequireOpen(int stageIndex) const;
    void Pay(const RestReward& reward);
    void SpendHard(int price);
    void WinCurrentStage();

    void ReportDays(TimedEvent& event) const;
    void ReportCar(TimedEvent& event) const;
    void ReportRewards(TimedEvent& event, const std::function<bool(int carId)>& ownsCar) const;

    int64_t m_now;
    bool m_hasPrivileges;
    std::vector<Place> m_places;
};
