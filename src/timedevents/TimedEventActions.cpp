// What the player does in an event: each action is a request, whose answer becomes the current event.
#include "core/Service.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "race/RaceSummary.h"
#include "services/PlatformServices.h"
#include "store/Store.h"
#include "timedevents/EventFigures.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/TimedEventSaveData.h"
#include "timedevents/TimedEventView.h"

// For answers that have the event in them.
template<class Answer>
void TimedEventManager::Send(const RequestRow& request, WebForm fields, On<Answer> onSuccess, OnServerError onFailed)
{
    // The caller's onSuccess runs only after UpdateStateFromRequest has accepted the event, so by
    // then the manager, wallet and parts already agree with the answer.
    Protocol::GetProtocol().Ask<Answer>(request, std::move(fields), [=, this](const Answer& answer)
    {
        // onFailed is needed here as well: the request itself may succeed and the configuration of
        // a new event still fail to load, and then onSuccess is not called.
        UpdateStateFromRequest(answer.eventData, [=](const TimedEventPtr& event)
        {
            // The event that was accepted can differ from the one sent, being a copy of the stored
            // closing event or null, so a copy of the answer carries it to the caller.
            Answer taken = answer;
            taken.eventData = event;
            if (onSuccess)
                onSuccess(taken);
        }, onFailed);
    }, Failing(request, onFailed));
}

// For answers that are the event.
void TimedEventManager::SendForEvent(const RequestRow& request, WebForm fields, OnEvent onSuccess, OnServerError onFailed)
{
    Protocol::GetProtocol().Ask<TimedEvent>(request, std::move(fields), [=, this](const TimedEvent& event)
    {
        // The new object makes UpdateState see a new event even when the id is the same, so the
        // metadata, clock and subscriptions are set again from each answer.
        UpdateStateFromRequest(std::make_shared<TimedEvent>(event), onSuccess, onFailed);
    }, Failing(request, onFailed));
}

// These two overloads let Told treat both kinds of answer alike. The pointer belongs to the answer
// and must not be kept beyond it.
static const TimedEvent* EventIn(const TimedEventPtr& answer) { return answer.get(); }
static const TimedEvent* EventIn(const RestTeResultBase& answer) { return answer.eventData.get(); }

// The analytics hear of a success before the caller does.
template<class Answer, class Tell>
static TimedEventManager::On<Answer> Told(TimedEventManager::On<Answer> onSuccess, Tell tell)
{
    return [=](const Answer& answer)
    {
        // An answer without an event has no figures to report, but the caller is still told of the
        // success below.
        if (const TimedEvent* event = EventIn(answer))
            tell(FiguresOf(*event), answer);
        if (onSuccess)
            onSuccess(answer);
    };
}

Task TimedEventManager::FailSoon(OnServerError onFailed, ServerError error)
{
    // The wait lets the calling method return before its failure arrives, as it would with a real
    // request. Both parameters are taken by value so that they live on in the coroutine while it
    // is suspended.
    co_await NextFrame();
    if (onFailed)
        onFailed(error);
}

// Entering

void TimedEventManager::EventEnter(OnEvent onSuccess, OnServerError onFailed)
{
    // The detour through EventState ends in UpdateStateFromRequest, which puts a copy of the
    // closing event in place of the server's, so the caller gets that one for as long as it is
    // stored.
    if (Saved().closingEvent)                          // the server may have closed it, and would refuse
        EventState([=](const TimedEventWrapper& state) { if (onSuccess) onSuccess(state.eventData); }, onFailed);
    else
        SendForEvent(Requests::TE_ENTER, {}, onSuccess, onFailed);
}

void TimedEventManager::EventStarted(OnEvent onSuccess, OnServerError onFailed)
{
    SendForEvent(Requests::TE_STARTED, {}, [=, this](const TimedEventPtr& event)
    {
        TimedEventView::RemoveEnterBanners();
        // AddEventEvents follows subscription changes only for a started event. If a subscription
        // was bought during the wait, hasPrivileges is still false while IsSubscribed() is true,
        // and the difference is sent now.
        if (event && event->hasPrivileges != SubscriptionManager::IsSubscribed())      // nobody listens while an event waits
            UpdatePrivileges();
        if (onSuccess)
            onSuccess(event);
    }, onFailed);
}

void TimedEventManager::SetPrivileges(bool value, OnEvent onSuccess, OnServerError onFailed)
{
    // In these cases nothing is sent and neither callback is called, so a caller must not wait for
    // one.
    if (!m_eventData || Saved().closingEvent)
        return;
    WebForm form = {FormFlag("value", value)};
    // The store transaction goes along only when privileges are granted; taking them away needs
    // just the flag.
    if (value)
        form.push_back(FormField("transactionId", PlatformServices::Get().store->SubscriptionTransaction()));
    SendForEvent(Requests::TE_SET_PRIVILEGES, std::move(form), onSuccess, onFailed);
}

// Spending

void TimedEventManager::HardExchange(int value, OnEvent onSuccess, OnServerError onFailed)
{
    // The amount is captured by value because the answer comes after this method has returned.
    const auto tell = [value](auto event, auto&) { RezoAnalyticsEventHandler::TimedEvent_HardExchange(event, value); };
    SendForEvent(Requests::TE_HARD_EXCHANGE, {FormField("value", value)}, Told(onSuccess, tell), onFailed);
}

void TimedEventManager::TicketsNextTimeLeftReduce(OnEvent onSuccess, OnServerError onFailed)
{
    SendForEvent(Requests::TE_TICKETS_NEXT_TIME_LEFT_REDUCE, {}, onSuccess, onFailed);
}

void TimedEventManager::TicketsRepairToFull(OnEvent onSuccess, OnServerError onFailed)
{
    SendForEvent(Requests::TE_TICKETS_REPAIR_TO_FULL, {}, onSuccess, onFailed);
}

void TimedEventManager::DayLockedTimerSkip(OnEvent onSuccess, OnServerError onFailed)
{
    const auto tell = [](auto event, auto&) { RezoAnalyticsEventHandler::TimedEvent_DayLockedTimerSkipped(event); };
    SendForEvent(Requests::TE_DAY_LOCKED_TIMER_SKIP, {}, Told(onSuccess, tell), onFailed);
}

void TimedEventManager::SetCarProfile(int costSoft, const TimedEventEventCarProfile& carProfile, OnEvent onSuccess, OnServerError onFailed)
{
    SendForEvent(Requests::TE_SET_CAR_PROFILE, {FormField("costSoft", costSoft), FormField("carProfile", ToPlainJson(carProfile))}, onSuccess,
                 onFailed);
}

void TimedEventManager::RequestCarUpgrade(int cost, const std::function<void()>& upgradeAction, OnEvent onSuccess, OnServerError onFailed)
{
    // Holding the pointer keeps this very event alive for the rollback and lets it be compared
    // with whatever is current when the failure comes.
    const TimedEventPtr event = m_eventData;
    if (!event)
    {
        FailSoon(onFailed, RestError{GameErrors::TE_NO_ACTIVE_EVENT_CODE, GameErrors::TE_NO_ACTIVE_EVENT}.GetException());
        return;
    }
    // Both copies must be taken before upgradeAction runs. If soft was 500 and the action leaves
    // 300, a refusal writes 500 back.
    const TimedEventEventCarProfile carBefore = event->carProfile;
    const int softBefore = event->resources.soft;
    upgradeAction();
    // This moves the parts from m_upgrades into event->carProfile, which the next call turns into
    // the request. Sent before this step, the profile would still be the old one.
    m_upgrades.SaveCarPrefs(event->carId());
    SetCarProfile(cost, event->carProfile, onSuccess, [=, this](const ServerError& error)
    {
        event->carProfile = carBefore;
        event->resources.soft = softBefore;
        // Failing has already run OnRequestFailed, which drops the event for many error codes. In
        // that case only the captured object is restored and nothing is announced.
        if (event == m_eventData)                      // else a later answer has put things right
        {
            // The pointer is unchanged, so UpdateState leaves the clock alone but loads the parts
            // and the wallet again from the restored values.
            UpdateState(event);
            Service<UpgradeService>().PresetsInstalledEvent.Raise(event->carId());     // the car on the floor takes the part off
        }
        if (onFailed)
            onFailed(error);
    });
}

// Races

void TimedEventManager::RaceStart(const TimedEventStageMeta& stage, On<RestTeRaceStartResult> onSuccess, OnServerError onFailed)
{
    // The answer is taken by value because it is completed below, and stageId is copied because
    // the caller's stage may be gone by then.
    const auto onStarted = [=, this, stageId = stage.stageId](RestTeRaceStartResult answer)
    {
        answer.stageMetaVaskId = stageId;
        m_raceStartResult = answer;
        // A result left from an earlier race must not be handed in for the one that has just
        // begun.
        m_finishRaceResult.reset();
        if (answer.eventData)
            RezoAnalyticsEventHandler::TimedEvent_RaceStart(FiguresOf(*answer.eventData), answer.stageId, stageId, answer.attempts);
        if (onSuccess)
            onSuccess(answer);
    };
    // The server is asked by stage.id, while stage.stageId is the one kept for the result and the
    // analytics.
    Send<RestTeRaceStartResult>(Requests::TE_RACE_START, {FormField("stageId", stage.id)}, onStarted, onFailed);
}

void TimedEventManager::RaceFinishAndSaveResult(const RaceSummary& summary)
{
    // Without a started race there are no ids to record, so no result is saved.
    if (!m_raceStartResult)
        return;
    // The ids are copied from the start answer, so the result can be sent later from this record
    // alone. The score is the time in thousandths, cut to a whole number: a timeSpent of 83.5
    // gives 83500.
    m_finishRaceResult = {.raceId = m_raceStartResult->raceId,
                          .stageId = m_raceStartResult->stageId,
                          .stageMetaVaskId = m_raceStartResult->stageMetaVaskId,
                          .isCompletionSuccessful = summary.isCompletionSuccessful,
                          .leftFromRace = summary.forceExit,
                          .rewardBonusSoft = summary.bonusCoinsReward,
                          .rewardBonusHard = summary.bonusGoldReward,
                          .score = int(summary.timeSpent * 1000)};
}

void TimedEventManager::GetRaceFinishResults(On<RestTeRaceFinishResult> onSuccess, OnServerError onFailed)
{
    // The record is not cleared here, so after a failed request the same race can be handed in
    // again by another call. A race that was left goes to RaceCancel, whatever its other fields
    // say.
    if (!m_finishRaceResult)
    {
        LogError("[TE] OnFinishRace s_finishRaceResult is null!");
        FailSoon(onFailed, RestError{GameErrors::TE_STAGE_WRONG_CODE, GameErrors::TE_STAGE_WRONG}.GetException());
    }
    else if (const TeRaceFinishResult& race = *m_finishRaceResult; race.leftFromRace)
        RaceCancel(onSuccess, onFailed);
    else
        RaceFinish(race.raceId, race.isCompletionSuccessful, race.rewardBonusSoft, race.rewardBonusHard, onSuccess, onFailed);
}

void TimedEventManager::RaceFinish(const std::string& raceId, bool isCompletionSuccessful, int rewardBonusSoft, int rewardBonusHard,
                                   On<RestTeRaceFinishResult> onSuccess, OnServerError onFailed)
{
    WebForm fields{FormField("raceId", raceId)};
    // Bonuses of zero or less are left out of the form. With 50 soft and 0 hard, only
    // rewardBonusSoft is sent beside the race id and the flag.
    if (rewardBonusSoft > 0)
        fields.push_back(FormField("rewardBonusSoft", rewardBonusSoft));
    if (rewardBonusHard > 0)
        fields.push_back(FormField("rewardBonusHard", rewardBonusHard));
    fields.push_back(FormFlag("isCompletionSuccessful", isCompletionSuccessful));
    const auto tell = [](auto event, const RestTeRaceFinishResult& race)
    {
        // Stage and outcome are taken from the server's answer, not from the arguments of the
        // request.
        RezoAnalyticsEventHandler::TimedEvent_RaceEnd(event, race.stageId, race.stageMeta.stageId, race.isCompletionSuccessful);
    };
    Send(Requests::TE_RACE_FINISH, std::move(fields), Told(onSuccess, tell), onFailed);
}

void TimedEventManager::RaceCancel(On<RestTeRaceFinishResult> onSuccess, OnServerError onFailed)
{
    const auto tell = [](auto event, auto& race) { RezoAnalyticsEventHandler::TimedEvent_RaceCancel(event, race.stageId, race.stageMeta.stageId); };
    Send(Requests::TE_RACE_CANCEL, {FormField("raceId", m_raceStartResult ? m_raceStartResult->raceId : "")}, Told(onSuccess, tell), onFailed);
}

void TimedEventManager::RaceSkip(const TimedEventStageMeta& stage, On<RestTeRaceSkipResult> onSuccess, OnServerError onFailed)
{
    // The whole stage is copied into the callback, since the reference need not last until the
    // answer.
    const auto tell = [stage](auto event, auto&) { RezoAnalyticsEventHandler::TimedEvent_RaceSkip(event, stage.id, stage.stageId); };
    Send(Requests::TE_RACE_SKIP, {FormField("stageId", stage.id)}, Told(onSuccess, tell), onFailed);
}
