// How the manager comes by the event's state, and keeps it fresh.
#include "timedevents/TimedEventManager.h"
#include "account/Account.h"
#include "campaign/Campaign.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "flow/Flow.h"
#include "flow/States.h"
#include "guidance/Guidance.h"
#include "guidance/GuidanceEvents.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include "timedevents/TimedEventPlace.h"
#include "timedevents/TimedEventSaveData.h"
#include "timedevents/TimedEventView.h"
#include <fmt/format.h>

// Questions

bool TimedEventManager::IsInited()
{
    // The static questions may be asked before a manager exists, and then give false, null or an
    // empty list.
    const TimedEventManager* manager = DependencyInjector::Resolve<TimedEventManager>();
    return manager && manager->m_inited;
}

TimedEventPtr TimedEventManager::currentEventData()
{
    const TimedEventManager* manager = DependencyInjector::Resolve<TimedEventManager>();
    return manager ? manager->m_eventData : nullptr;
}

bool TimedEventManager::IsCurrentEventActive()
{
    const TimedEventManager* manager = DependencyInjector::Resolve<TimedEventManager>();
    const TimedEventPtr event = currentEventData();
    // While an event from the profile is still held for migration it counts as active, although
    // m_eventData may be null.
    return (manager && manager->m_eventDataMigrated) || (event && event->IsState(TimedEvent::State::STARTED, TimedEvent::State::ENDED));
}

bool TimedEventManager::IsCampaignEnabled()
{
    // An active event keeps its campaign enabled even when the campaign itself is switched off.
    return CampaignsManager::IsEnabled(CampaignsIds::TIMED_EVENT_ID_BASE) || IsCurrentEventActive();
}

std::span<const UpgradeName> TimedEventManager::GetCurrentlyAvailableUpgrades()
{
    const TimedEventManager* manager = DependencyInjector::Resolve<TimedEventManager>();
    // The span looks into the manager's own list, which SetMeta replaces, so it must not be kept
    // across a change of event.
    return manager ? manager->m_availableUpgrades : std::span<const UpgradeName>();
}

TimedEventSaveData& TimedEventManager::Saved()
{
    return Record<TimedEventSaveData>();
}

// The start

void TimedEventManager::Awake()
{
    // The service gets a bare pointer to a member, which is good only as long as this manager
    // lives.
    Service<UpgradeService>().timedEvent = &m_upgrades;
    m_subscriptions += GlobalEventSystem<TutorialFullyCompletedEvent>::Subscribe([this](auto&) { Init(false); });
    // The start is forced here because the profile may have been replaced, and with it the saved
    // event and all that was concluded from it.
    m_subscriptions += GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { Init(true); });
    m_subscriptions += GlobalEventSystem<SyncStateChanged>::Subscribe([this](auto&) { Init(true); });
    m_subscriptions += States::EnterToNewStateEvent.Subscribe([this](BaseState&)
    {
        timeManager.SetEnabled(TimedEventPlace::RunsClock());
        InviteToEvent();                               // the last race may have opened the events
    });
}

void TimedEventManager::Start()
{
    Init(false);
}

void TimedEventManager::Update()
{
    if (!m_inited)
        return;
    timeManager.Update(Time::Delta());
    // The order of the conditions matters: the countdown advances only while there is no event and
    // the player is on the world map.
    if (!m_eventData && IsOnWorldMap() && m_untilNextLook.IsReady(Time::Delta()))      // no clock runs that would tell of the next event
        RequestState();
}

void TimedEventManager::OnApplicationFocus(bool hasFocus)
{
    if (hasFocus && m_inited && IsOnWorldMap())
        RequestState();
}

void TimedEventManager::Init(bool force)
{
    if (m_inited && !force)
        return;
    // A start still under way is stopped first, so that two of them do not run side by side. A
    // migration is a task of its own and goes on.
    m_init.Stop();
    m_init = Initialize();
}

Task TimedEventManager::Initialize()
{
    co_await Until([] { return !ProfileSync::IsStartingUp(); });       // nothing is granted to a profile that is about to be replaced
    // m_inited is not set on this way out, so the event for the completed tutorial can start it
    // again without force.
    if (!TutorialHelper::IsFullyCompleted())
        co_return;
    // This must come before Migrate, which reads the saved event that is put there.
    GoOnFromHome();
    // If a stopped start left a migration running, the new one joins it instead of sending the
    // same profile twice.
    if (!m_migration.IsRunning())
        m_migration = Migrate();
    if (m_migration.IsRunning())
        co_await m_migration;
    m_inited = true;
    // Privileges are compared only once the state is known, since SetPrivileges does nothing
    // without an event.
    EventState([this](const TimedEventWrapper&) { UpdatePrivileges(); }, {});
}

// Who comes to a server in the middle of an event goes on there from what he has won at home. Each server is asked once for each event,
// and takes it from those who have not begun it there.
void TimedEventManager::GoOnFromHome()
{
    const EventAtHomeSaveData& home = Record<EventAtHomeSaveData>();
    TimedEventSaveData& here = Saved();
    // The list of named servers is empty at home, where there is nothing to take over. An event
    // whose end has passed is not taken either.
    if (Protocol::GetProtocol().NamedServers().empty() || !home.event || Time::UtcTicks() >= home.endsAt || here.takenFromHome == home.endsAt)
        return;
    here.takenFromHome = home.endsAt;
    // Placed in the saved state, the event from home goes to the server by the same path as one
    // from an older profile.
    here.Logic_SetEventState(home.event);
}

void TimedEventManager::RememberAtHome()
{
    if (!Protocol::GetProtocol().NamedServers().empty())
        return;
    EventAtHomeSaveData& home = Record<EventAtHomeSaveData>();
    // Only a started event is remembered. Any other state counts as none and clears what was kept.
    const TimedEventPtr event = m_eventData && m_eventData->IsState(TimedEvent::State::STARTED) ? m_eventData : nullptr;
    const auto progress = [](const TimedEventPtr& of)
    {
        // The time left is not compared, as it differs with each answer. Moving from stage 1 to
        // stage 2 of the same day is a change and leads to a save.
        return of ? std::tuple(of->id, of->currentDay, of->currentDayStage, of->carProfile.carRating) : std::tuple(0, 0, 0, 0);
    };
    if (progress(event) == progress(home.event))       // else each answer would change the profile
        return;
    home.event = event;
    // The remaining time becomes a fixed moment, so that GoOnFromHome can later tell whether the
    // event is over. With an hour left, 3600 times TicksPerSecond is added to the present.
    home.endsAt = event ? Time::UtcTicks() + event->timeLeftStartedSeconds * DateTime::TicksPerSecond : 0;
    home.Save();
}

// Older versions kept the event in the profile. It stays there until the server has taken or refused it.
Task TimedEventManager::Migrate()
{
    m_eventDataMigrated = Saved().Logic_GetEventState();
    if (!m_eventDataMigrated || !m_eventDataMigrated->IsState(TimedEvent::State::STARTED, TimedEvent::State::ENDED))
        co_return;
    const AwaitedAnswer answer;
    // Success and failure go to the same receiver, so the coroutine wakes up either way and judges
    // the answer itself.
    Protocol::GetProtocol().Send(Requests::TE_MIGRATE_EVENT_PROFILE, {FormField("eventProfile", JSON::Serialize(*m_eventDataMigrated))},
                                 answer.Receiver(), answer.Receiver());
    co_await answer.Arrival();
    // The saved event is given up only if the answer reads as an event or is the migration error.
    // After any other failure, such as a lost connection, it stays for the next start.
    if (!GameErrors::ReadResult<TimedEvent>(answer->body) && !GameErrors::HandleSystemError(*answer).Is(GameErrors::TE_MIGRATION_ERROR))
        co_return;
    Saved().Logic_SetEventState(nullptr);
    m_eventDataMigrated = nullptr;
    for (const char* timer : {TimerNames::TE_GET_STATE, TimerNames::TE_TIMER_WAITING, TimerNames::TE_TIMER_ACTIVE})
        Service<TimeTracker>().RemoveTimer(timer);
    ProfileSync::Request();
}

// Asking

void TimedEventManager::RequestState()
{
    // The timers, the focus and the world map may all ask at once, and one answer serves them all.
    // Callers that need a callback use EventState, which sends every time.
    if (m_stateRequestsUnderWay == 0)
        EventState({}, {});
}

void TimedEventManager::EventState(On<TimedEventWrapper> onSuccess, OnServerError onFailed)
{
    const auto onAnswer = [=, this](const TimedEventWrapper& answer)
    {
        // The count is lowered before the answer is processed, because that may itself lead to
        // RequestState, which would otherwise do nothing.
        --m_stateRequestsUnderWay;
        m_eventWrapper.futureEvents = answer.futureEvents;
        m_eventWrapper.pastEvents = answer.pastEvents;
        // The caller gets the manager's wrapper, not the raw answer, since the event in it may
        // have been replaced or dropped.
        UpdateStateFromRequest(answer.eventData, [=, this](const TimedEventPtr&) { if (onSuccess) onSuccess(m_eventWrapper); }, onFailed);
    };
    ++m_stateRequestsUnderWay;
    Protocol::GetProtocol().Ask<TimedEventWrapper>(Requests::TE_STATE, {}, onAnswer, [=, this](const ServerError& error)
    {
        // Failures must lower the count too, or RequestState would stay silent from then on.
        --m_stateRequestsUnderWay;
        Failing(Requests::TE_STATE, onFailed)(error);
    });
}

void TimedEventManager::UpdatePrivileges()
{
    SetPrivileges(SubscriptionManager::IsSubscribed());
}

OnServerError TimedEventManager::Failing(const RequestRow& request, OnServerError onFailed)
{
    return [=, this](const ServerError& error)
    {
        if (!error.Is(GameErrors::OFFLINE))
            LogInfo(fmt::format("[TE] {}: {}", request.name, GameErrors::ForLog(error.restError ? error.restError->code : error.message)));
        // The manager settles its own state first, so the caller's onFailed already sees whether
        // the event was kept or dropped.
        OnRequestFailed(error);
        // The state request is excepted, or a server that keeps giving this error would be asked
        // without end.
        if (error.Is(GameErrors::TE_STAGE_WRONG) && request.path != Requests::TE_STATE.path)
            RequestState();                            // a restored backup may have changed the event
        if (onFailed)
            onFailed(error);
    };
}

void TimedEventManager::OnRequestFailed(const ServerError& error)
{
    // These codes say nothing against the event itself, so it stays as it is.
    const auto harmless = {GameErrors::OFFLINE, GameErrors::TOKEN_NULL, GameErrors::TOKEN_INVALID, GameErrors::SERVER_FULL,
                           GameErrors::TE_HARD_NOT_ENOUGH, GameErrors::TE_SOFT_NOT_ENOUGH};
    // Without a restError there is no verdict from the server, so the event is kept and the state
    // is asked for later. Several failures in a row share one wait.
    if (!error.restError && !m_catchingUp.IsRunning())
        m_catchingUp = CatchUp();
    if (!error.restError || std::ranges::count(harmless, error.restError->code) > 0)
        return;
    // The event is kept and only announced again; Failing then asks for a fresh state.
    if (error.Is(GameErrors::TE_STAGE_WRONG))
        return UpdateState(m_eventData);
    // Any other code ends the event here. The metadata goes first, so those told by UpdateState
    // find neither.
    SetMeta(nullptr);
    UpdateState(nullptr);
}

// The server may have done what was asked although its answer was lost. If this is lost too, it comes again.
Task TimedEventManager::CatchUp()
{
    constexpr double secondsToRecover = 10;
    co_await RealSeconds(secondsToRecover);
    // The task ends once the question is sent, without waiting for the answer, so a later failure
    // finds it no longer running and can start it anew.
    RequestState();
}

// Taking the answer

void TimedEventManager::UpdateStateFromRequest(TimedEventPtr event, OnEvent onSuccess, OnServerError onFailed)
{
    // A copy is used, so that loading metadata into the event does not touch the saved record.
    if (const TimedEventPtr closing = Saved().closingEvent)            // whatever the server has by now must wait for it
        event = std::make_shared<TimedEvent>(*closing);
    if (event && event->IsNotValid())
    {
        // An invalid event is treated as no event: it is accepted as null, and the caller is told
        // of a success.
        SetMeta(nullptr);
        event = nullptr;
    }
    const auto accept = [=, this]
    {
        UpdateState(event);
        ConfirmDayRewards();
        SendBoughtGold();
        if (onSuccess)
            onSuccess(event);
    };
    // Metadata is reused while the id stays the same. If event 8 arrives while that of event 7 is
    // held, the configuration is fetched first and accept waits for it.
    if (!event || (m_eventMeta && m_eventMeta->id == event->id))
        accept();
    else
        EventConfig(event->id, accept, onFailed);
}

// The days, stages and prices of an event that is new here.
void TimedEventManager::EventConfig(int eventId, std::function<void()> onSuccess, OnServerError onFailed)
{
    const auto onConfig = [=, this](const TimedEventMeta& meta)
    {
        // The metadata must be in place before onSuccess, which leads to UpdateState and its
        // LoadMeta.
        SetMeta(std::make_shared<TimedEventMeta>(meta));
        onSuccess();
    };
    const auto onNoConfig = [=, this](const ServerError& error)
    {
        // The finding is kept in a local because it is needed again after the payment and the
        // failure handling, which may change what it was drawn from.
        const bool isForgotten = error.Is(GameErrors::TE_NO_ACTIVE_EVENT) && Saved().closingEvent;
        if (isForgotten)
            PayForgottenEvent();
        Failing(Requests::TE_CONFIG_GET, onFailed)(error);
        // This has to follow Failing, which for this error drops the current event; the answer
        // then fills the gap.
        if (isForgotten)
            RequestState();                            // of the event that had to wait behind it
    };
    Protocol::GetProtocol().Ask<TimedEventMeta>(Requests::TE_CONFIG_GET, {}, onConfig, onNoConfig, {FormField("eventId", eventId)});
}

void TimedEventManager::SetMeta(std::shared_ptr<const TimedEventMeta> meta)
{
    m_eventMeta = std::move(meta);
    // The list is derived from the metadata and must change with it. Without a car it is empty,
    // and the parts service falls back to the general list.
    m_availableUpgrades = m_eventMeta && m_eventMeta->car ? m_eventMeta->car->GetCurrentlyAvailableUpgrades() : std::vector<UpgradeName>();
}

void TimedEventManager::UpdateState(TimedEventPtr event)
{
    // Pointers are compared, not ids: each answer is a new object, whereas a rollback or a wrong
    // stage announces the same one again. This must be decided before m_eventData is overwritten.
    const bool isNew = event != m_eventData;
    m_eventData = m_eventWrapper.eventData = event;
    m_eventWrapper.eventDataLegacy = m_eventDataMigrated;
    if (!event)
    {
        TimedEventView::RemoveEnterBanners();
        // The next look for an event comes after a full period.
        m_untilNextLook.Reset(m_untilNextLook.period());
    }
    else
    {
        if (isNew)                                     // the times of one that is only announced again have gone stale
        {
            event->LoadMeta(m_eventMeta);
            AddEventEvents();
            SetClock();
        }
        // This is done for an event announced again as well, which is how a refused upgrade gets
        // out of the parts and the wallet.
        m_upgrades.SetCarUpgrades(event->carId(), event->carProfile.AsCarUpgrades());
        moneyManager.Update(event);
        InviteToEvent();
    }
    RememberAtHome();
    // Listeners are told last, when the wallet, parts and clock already match the event.
    GlobalEventSystem<TimedEventUpdatedEvent>::Raise({&m_eventWrapper});
}

void TimedEventManager::InviteToEvent()
{
    const bool isDue = Service<SalesService>().interrupts && m_eventData && m_eventData->IsState(TimedEvent::State::WAITING) && IsCampaignEnabled();
    // The flag is touched only when an invitation is due, so calls that come too early do not use
    // it up, and later ones do not queue a second banner.
    if (isDue && !std::exchange(m_bannerShowed, true))
        TimedEventView::QueueEnterBanner(m_eventData);
}

void TimedEventManager::SetClock()
{
    using enum TimedEventEventState;
    const TimedEvent& event = *m_eventData;
    // A waiting or available event leaves the event clock as it was; one that is neither of these
    // nor started sets it to -1.
    if (event.IsState(WAITING))
        timeManager.SetWaitingTimeLeft(event.timeLeftWaitingSeconds);
    else if (event.IsState(AUTO_STARTED, STARTED))
    {
        timeManager.SetEventTimeLeft(event.timeLeftStartedSeconds);
        timeManager.SetEventSecondRacesRecoveryTimeLeft(event.timeLeftResetAttemptsSecondRacesSeconds);
    }
    else if (!event.IsState(AVAILABLE))
        timeManager.SetEventTimeLeft(-1);
    timeManager.SetTicketsTimeLeft(event.resources.ticketsTimeLeftSeconds);
}

// Whenever a wait runs out, the server says what comes next.
void TimedEventManager::AddEventEvents()
{
    using enum TimedEventEventState;
    const auto ask = [this] { RequestState(); };
    // Without this, each answer would add another set of subscriptions beside those of the event
    // before.
    m_clockSubscriptions.clear();
    if (m_eventData->IsState(AVAILABLE, WAITING))
        m_clockSubscriptions += TimedEventTime::WaitingTimeIsUpEvent.Subscribe(ask);
    if (!m_eventData->IsState(AUTO_STARTED, STARTED))
        return;
    m_clockSubscriptions += TimedEventTime::EventTimeLeftEvent.Subscribe([this](int64_t seconds)
    {
        // Dropping the event does not clear these subscriptions, so m_eventData may be null here.
        if (m_eventData && m_eventData->UpdateTimeLeft(seconds))
            RequestState();
    });
    // If several waits run out together, RequestState sends no second question while the first is
    // under way.
    m_clockSubscriptions += TimedEventTime::EventTimeIsUpEvent.Subscribe(ask);
    m_clockSubscriptions += TimedEventTime::TicketsTimeIsUpEvent.Subscribe(ask);
    m_clockSubscriptions += TimedEventTime::StagesSecondRacesRecoveryTimeIsUpEvent.Subscribe(ask);
    m_clockSubscriptions += GlobalEventSystem<SubscribeChangeEvent>::Subscribe([this](auto&) { UpdatePrivileges(); });
}
