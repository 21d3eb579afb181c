#pragma once
// Owns the player's current event, and is the only one who writes it. An action sends its request, takes over the answer, raises
// TimedEventUpdatedEvent, and then calls back:
//
//     Service<TimedEventManager>().TicketsRepairToFull([self = Ref<MyClass>(this)](auto&) { ... }, [](const ServerError& error) { ... });
//
// Exactly one of the two callbacks is called, in a later frame. Either may be empty.
//
// It is one class because every answer ends in UpdateStateFromRequest, and has three files, which the headings below name.
#include "persistence/Protocol.h"
#include "timedevents/TimedEventEconomy.h"
#include "timedevents/TimedEventTime.h"
#include "timedevents/TimedEventsEvents.h"

struct TimedEventSaveData;

struct TimedEventConversion                            // what was left in the event's wallet, and what it became
{
    int eventHard = 0, eventSoft = 0, mainHard = 0, mainSoft = 0;
};

class TimedEventManager : public Component
{
public:
    template<class Answer>
    using On = std::function<void(const Answer&)>;
    using OnEvent = On<TimedEventPtr>;

    TimedEventMoney moneyManager;
    TimedEventTime timeManager;

    // These also answer in a game that has no manager.
    static bool IsInited();                            // it has asked for the state
    static TimedEventPtr currentEventData();
    static bool IsCurrentEventActive();
    static bool IsCampaignEnabled();
    static std::span<const UpgradeName> GetCurrentlyAvailableUpgrades();       // empty without an event

    const TimedEventWrapper& eventWrapper() const { return m_eventWrapper; }   // the event and the calendar
    const TimedEventMeta* eventMeta() const { return m_eventMeta.get(); }

    // The state: TimedEventManager.cpp

    void Init(bool force);
    void RequestState();                               // unless it is being asked for already
    void EventState(On<TimedEventWrapper> onSuccess, OnServerError onFailed);
    void UpdatePrivileges();

    // What the player does: TimedEventActions.cpp

    void EventEnter(OnEvent onSuccess = {}, OnServerError onFailed = {});
    void EventStarted(OnEvent onSuccess = {}, OnServerError onFailed = {});
    void SetPrivileges(bool value, OnEvent onSuccess = {}, OnServerError onFailed = {});       // nothing at all without an event
    void HardExchange(int value, OnEvent onSuccess = {}, OnServerError onFailed = {});
    void TicketsNextTimeLeftReduce(OnEvent onSuccess = {}, OnServerError onFailed = {});
    void TicketsRepairToFull(OnEvent onSuccess = {}, OnServerError onFailed = {});
    void DayLockedTimerSkip(OnEvent onSuccess = {}, OnServerError onFailed = {});
    void SetCarProfile(int costSoft, const TimedEventEventCarProfile& carProfile, OnEvent onSuccess = {}, OnServerError onFailed = {});

    // Runs `upgradeAction`, which changes the car and the wallet here, and sends the car. A failure puts both back.
    void RequestCarUpgrade(int cost, const std::function<void()>& upgradeAction, OnEvent onSuccess = {}, OnServerError onFailed = {});

    void RaceStart(const TimedEventStageMeta& stage, On<RestTeRaceStartResult> onSuccess = {}, OnServerError onFailed = {});
    void RaceFinishAndSaveResult(const RaceSummary& summary);
    void GetRaceFinishResults(On<RestTeRaceFinishResult> onSuccess = {}, OnServerError onFailed = {});     // may be tried again
    void RaceFinish(const std::string& raceId, bool isCompletionSuccessful, int rewardBonusSoft, int rewardBonusHard,
                    On<RestTeRaceFinishResult> onSuccess = {}, OnServerError onFailed = {});
    void RaceCancel(On<RestTeRaceFinishResult> onSuccess = {}, OnServerError onFailed = {});
    void RaceSkip(const TimedEventStageMeta& stage, On<RestTeRaceSkipResult> onSuccess = {}, OnServerError onFailed = {});

    // What he gets, each exactly once: TimedEventRewards.cpp

    void AddHardReward(int value, const std::string& transaction);     // gold that was paid for; it waits until an event can take it
    void EventEnded(std::function<void(const TimedEventPtr&, const DropReward&)> onSuccess, OnServerError onFailed = {});
    static std::optional<TimedEventConversion> EndEventAndConvertMoney(const TimedEventPtr& event, const DropReward& reward);
    static void AddEventEndedReward(const DropReward& reward, const TimedEventEventCarProfile* carProfile);
    bool AddEventEndedReward(const PurchaseableStoreItem& carOffer);

private:
    void Awake() override;
    void Start() override;
    void Update() override;
    void OnApplicationFocus(bool hasFocus) override;

    // The state: TimedEventManager.cpp

    static TimedEventSaveData& Saved();
    Task Initialize();
    Task Migrate();
    void UpdateStateFromRequest(TimedEventPtr event, OnEvent onSuccess, OnServerError onFailed);
    void EventConfig(int eventId, std::function<void()> onSuccess, OnServerError onFailed);
    void UpdateState(TimedEventPtr event);             // the only place that changes the current event
    void SetMeta(std::shared_ptr<const TimedEventMeta> meta);
    void SetClock();
    void AddEventEvents();
    void InviteToEvent();
    void GoOnFromHome();
    void RememberAtHome();
    OnServerError Failing(const RequestRow& request, OnServerError onFailed);      // logs, OnRequestFailed, then the caller's
    void OnRequestFailed(const ServerError& error);
    Task CatchUp();

    TimedEventPtr m_eventData;
    TimedEventPtr m_eventDataMigrated;                 // of an older version, until the server has taken it
    std::shared_ptr<const TimedEventMeta> m_eventMeta;
    std::vector<UpgradeName> m_availableUpgrades;      // of that meta's car
    TimedEventWrapper m_eventWrapper;
    RareUpdate m_untilNextLook{60};                    // seconds on the map without an event
    TimedEventUpgradeService m_upgrades;
    bool m_inited = false, m_bannerShowed = false;
    int m_stateRequestsUnderWay = 0;
    Task m_init, m_migration, m_catchingUp;
    Subscriptions m_subscriptions, m_clockSubscriptions;

    // What the player does: TimedEventActions.cpp

    template<class Answer>
    void Send(const RequestRow& request, WebForm fields, On<Answer> onSuccess, OnServerError onFailed);
    void SendForEvent(const RequestRow& request, WebForm fields, OnEvent onSuccess, OnServerError onFailed);
    Task FailSoon(OnServerError onFailed, ServerError error);

    std::optional<RestTeRaceStartResult> m_raceStartResult;            // of the latest race
    std::optional<TeRaceFinishResult> m_finishRaceResult;

    // What he gets: TimedEventRewards.cpp

    void ConfirmDayRewards();
    void ConfirmRewardClaimed(const RestTeRewardDescribed& reward);
    void SendBoughtGold();
    Task HardAdd();
    void PayForgottenEvent();

    std::set<int> m_rewardsSeen, m_rewardsBeingConfirmed;              // by id
    TimedEventPtr m_eventDataEnded;                    // whose car is offered for money
    Task m_sendingGold;
};
