/*
 * Moves the player between the event's map, its garage, its end and the world map. Enter keeps a
 * callback and changes the state; the map, first entry and end states then put a request to
 * TimedEventManager, and the answer decides which screen or state follows. Answers pass through
 * InThisVisit, which compares m_visit, so OnExit makes late ones harmless by raising that number.
 * Ways out are stored in m_nextStep and run a frame later. Derived OnEnter and OnExit must call
 * the base versions, which hold the subscription and this shared clean-up.
 */
#include "timedevents/screens/TimedEventStates.h"
#include "account/Account.h"
#include "campaign/Campaign.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/UIModalWindowContext.h"
#include "garage/GarageEvents.h"
#include "garage/GarageState.h"
#include "guidance/Guidance.h"
#include "services/Constants.h"
#include "timedevents/EventFigures.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/TimedEventPlace.h"
#include "timedevents/TimedEventView.h"

// For the rules

void MapScreens::OpenTimedEvent(Action afterCallback)
{
    WorldMapRootState::OpenTimedEvent(std::move(afterCallback));
}

void MapScreens::ContinueTimedEvent()
{
    TimedEventView::ContinueCampaign(*ContextOwner::current());
}

bool TimedEventPlace::RunsClock()
{
    // The garage base is abstract, so it stands here for the states derived from it, the first
    // entry included. The end state is not in the list and gives false.
    return States::IsCurrent<TimedEventState, TimedEventGarageStateBase, WorldMapState>();
}

void TimedEventPlace::LeaveEndedEvent()
{
    // Does nothing in other states, so a caller need not know where the player is.
    if (States::IsCurrent<TimedEventEndedState>())
        WorldMapRootState::OpenWorldMap();
}

// What all have in common

void TimedEventBaseState::ShowLockDialog()
{
    const std::string how = CampaignsManager::GetCampaignLockDescription(CampaignsIds::TIMED_EVENT_ID_BASE);
    if (UIModalWindowContext* dialog = UIModalWindowContext::ShowPreformattedMessage("#ui_locked", how, "#ui_ok"))
        dialog->HideCrossCloseButton();
}

void TimedEventBaseState::Enter(Action enterCallback)
{
    if (!TimedEventManager::IsCampaignEnabled())       // the root has no screens of its own to go back to
        return States::IsCurrent<WorldMapRootState>() ? WorldMapRootState::OpenWorldMap(ShowLockDialog) : ShowLockDialog();
    // Stored before the change of state, because OnEnter can reach CallAfterCallback at once, as
    // on the way back from the garage.
    m_enterCallback = std::move(enterCallback);
    // When the state is already current, a held lock means that an answer is still due and will
    // run the callback. A waiting next step means that the state is being left, and OnExit drops
    // the callback. With neither, it runs now.
    if (!isCurrent())
        States::Change(*this);
    else if (!m_lock && !m_nextStep)
        CallAfterCallback();
}

void TimedEventBaseState::OnEnter()
{
    GameSpace::SetSpace(GameSpaceType::TimedEvent);
    m_eventUpdated = GlobalEventSystem<TimedEventUpdatedEvent>::Subscribe([this](const TimedEventUpdatedEvent& news)
    {
        // A step already waiting is left alone, or this news would replace the chosen way out with
        // another.
        if (!IsEventDataValidForThisState(news.eventFullData->eventData) && !m_nextStep)
            LeaveInvalidEvent(news.eventFullData->eventData);
    });
}

void TimedEventBaseState::OnExit()
{
    // Ends the visit for requests still on their way: a callback made in visit 3 finds 4 here and
    // does nothing.
    ++m_visit;
    m_eventUpdated.End();
    // Has to be released here, since an answer ignored as late no longer reaches its own reset.
    m_lock.reset();
    // GoOn may still wake after this; it finds no step and ends quietly.
    m_enterCallback = m_nextStep = {};
}

bool TimedEventBaseState::IsEventDataValidForThisState(const TimedEventPtr& event) const
{
    return event && event->IsValid() && !event->IsState(TimedEvent::State::ENDED);
}

void TimedEventBaseState::CallAfterCallback()
{
    // The member is emptied before the call, so the callback runs once, and one that calls Enter
    // again can store a successor without losing it.
    if (const Action callback = std::exchange(m_enterCallback, {}))
        callback();
}

void TimedEventBaseState::ExitFromState(Action callback)
{
    GoOnInNextFrame([callback] { WorldMapRootState::OpenWorldMap(callback); });
}

OnServerError TimedEventBaseState::ExitWithError()
{
    // The error is copied into the step, because the window opens only after the change to the
    // world map, when the server's answer is gone.
    return InThisVisit([this](const ServerError& error) { ExitFromState([error] { GameErrors::ShowWindow(nullptr, error, "Enter"); }); });
}

void TimedEventBaseState::GoOnInNextFrame(Action step)
{
    // Two calls in one frame start two waits but share this one field. The first to wake takes the
    // later step, the second finds nothing.
    m_nextStep = std::move(step);
    GoOn();
}

Task TimedEventBaseState::GoOn()
{
    co_await NextFrame();
    // Taken out of the member first: the step usually leaves this state, and OnExit clears
    // m_nextStep while the step is still running.
    if (const Action step = std::exchange(m_nextStep, {}))
        step();
}

// The event's map

static void ShowUserTokenHint()
{
    const auto signIn = []
    {
        UIModalWindowContext::CloseCurrentModalWindow();
        ProfileSync::SignIn(*ContextOwner::current());
    };
    UIModalWindowContext::Show("#ui_sync_for_mp_title", "#ui_sync_for_mp_message", "#ui_sync_for_mp_button", "#ui_cancel", signIn,
                               UIModalWindowContext::CloseCurrentModalWindow)->SetCancelableByButtonOnly(true);
}

static void ShowWrongVersionOfEvent()
{
    const char *title = "#error_te_wrong_version_title", *message = "#error_te_wrong_version_message";
    if (Constants::HasStorePage())
        UIModalWindowContext::Show(title, message, Constants::StoreName, "#ui_cancel", Constants::OpenStorePage);
    else
        UIModalWindowContext::Show(title, message, "#ui_ok");
}

void TimedEventState::OnEnter()
{
    // Read and cleared before anything can return, so an offline exit does not leave the flag set
    // for a later visit.
    const bool isBackFromGarage = std::exchange(m_backFromGarage, false);
    if (!Protocol::GetProtocol().IsOnline())
        return ExitFromState();
    TimedEventBaseState::OnEnter();
    // No lock is held yet, so the check demands a STARTED event. If it fails, the server is asked
    // as on a normal entry.
    if (isBackFromGarage && IsEventDataValidForThisState(TimedEventManager::currentEventData()))
        return OpenForce();
    // Taken before the request, as it also tells IsEventDataValidForThisState that the entry is
    // still going on.
    m_lock = GameUI::LockWithUI();
    Service<TimedEventManager>().EventEnter(InThisVisit([this](const TimedEventPtr& event) { OnEntered(event); }), ExitWithError());
}

// On a server that has gone back to an older backup he may have to take part again.
bool TimedEventState::IsEventDataValidForThisState(const TimedEventPtr& event) const
{
    // The lock doubles as the sign of an open request. Until the answer, an event still WAITING is
    // accepted; afterwards only STARTED is.
    const bool isEntering = m_lock.has_value();
    return TimedEventBaseState::IsEventDataValidForThisState(event) && (isEntering || event->IsState(TimedEvent::State::STARTED));
}

void TimedEventState::LeaveInvalidEvent(const TimedEventPtr& event)
{
    // These two states lead to the first entry, as in OnEntered. Anything else, a null event
    // included, leads to the world map.
    if (event && event->IsState(TimedEvent::State::WAITING, TimedEvent::State::AUTO_STARTED))
        GoOnInNextFrame([] { WorldMapRootState::OpenTimedEventFirstEntry(); });
    else
        ExitFromState();
}

void TimedEventState::OnEntered(const TimedEventPtr& event)
{
    using enum TimedEventEventState;
    m_lock.reset();
    // A null event is handled as NOT_AVAILABLE, so the cases below may rely on having one.
    switch (event ? event->GetState() : NOT_AVAILABLE)
    {
    case AVAILABLE: return ExitFromState(ShowUserTokenHint);
    case WAITING:
    case AUTO_STARTED: return GoOnInNextFrame([] { WorldMapRootState::OpenTimedEventFirstEntry(); });
    case STARTED: return OpenForce();
    case ENDED: return GoOnInNextFrame([] { WorldMapRootState::OpenTimedEventEnded(); });
    case NOT_AVAILABLE: return ExitFromState();
    case INVALID_VERSION: return ExitFromState(ShowWrongVersionOfEvent);
    }
}

void TimedEventState::OpenForce()
{
    // Needs a current event, since its id is read below without a test.
    const TimedEventPtr event = TimedEventManager::currentEventData();
    TimedEventView::ShowEventMap(*ContextOwner::ofState(), event);
    GameStoryManager::ProcessTimedEventOpened(event->id);
    CallAfterCallback();
}

void TimedEventState::ExitFromGarage(Action afterCallback, Action beforeCallback)
{
    // Set before the state is opened, since OnEnter reads it to skip the request.
    m_backFromGarage = true;
    TimedEventView::ClearTimedEventUI(*ContextOwner::ofState());
    WorldMapRootState::OpenTimedEvent(std::move(afterCallback), std::move(beforeCallback));
}

// In the workshop

void TimedEventGarageStateBase::OnEnter()
{
    TimedEventBaseState::OnEnter();
    ContextOwner::ofState()->UnsafeRemoveAll();
    GarageState::SetGarageViewActive(true);
    m_carCreated = GlobalEventSystem<GarageCarCreatedEvent>::Subscribe([this](auto&)   // first: the car may be there at once
    {
        // One car builds the screens once per visit; further cars would push them again.
        m_carCreated.End();
        // The UpdateView of the garage state reads carId without a test and relies on this one.
        if (TimedEventManager::currentEventData())
            UpdateView(*ContextOwner::ofState());
        else
            ExitFromState();
    });
    GlobalEventSystem<GarageLoadedEvent>::Raise({});
}

void TimedEventGarageStateBase::OnExit()
{
    TimedEventBaseState::OnExit();
    GarageState::SetGarageViewActive(false);
    GlobalEventSystem<GarageExitEvent>::Raise({});
    m_carCreated.End();
    CarServiceManager::SetOverrideGarageCarList({});
    Service<UpgradeService>().MarkProcessedUpgradesAsSeenForAllCars();
}

void TimedEventEntryState::OnEnter()
{
    // The base goes first, so the car and its screen do not wait for the server's answer to the
    // start.
    TimedEventGarageStateBase::OnEnter();
    Service<TimedEventManager>().EventStarted(InThisVisit([this](const TimedEventPtr& event)
    {
        if (!event)
            return;
        RezoAnalyticsEventHandler::TimedEvent_Started(FiguresOf(*event));
        CallAfterCallback();
    }), ExitWithError());
}

void TimedEventEntryState::UpdateView(ContextOwner& screens)
{
    TimedEventView::ShowEntry(screens, TimedEventManager::currentEventData());
    screens.MakeCurrentSetupUnescapable();
}

void TimedEventGarageState::UpdateView(ContextOwner& screens)
{
    TimedEventView::ShowGarage(screens, TimedEventManager::currentEventData()->carId());
    screens.MakeCurrentSetupUnescapable();
}

// The end

void TimedEventEndedState::OnEnter()
{
    // The base would leave on news of an ENDED event; this state's own validity check accepts
    // everything, so it stays.
    TimedEventBaseState::OnEnter();
    m_lock = GameUI::LockWithUI();
    Service<TimedEventManager>().EventEnded(InThisVisit([this](const TimedEventPtr& event, const DropReward& reward)
    {
        m_lock.reset();
        const std::optional<TimedEventConversion> money = TimedEventManager::EndEventAndConvertMoney(event, reward);
        // Without a conversion there is nothing to show: the state goes to the world map, and
        // neither the report nor the entry callback runs.
        if (!money)
            return ExitFromState();
        RezoAnalyticsEventHandler::TimedEvent_Ended(FiguresOf(*event));
        TimedEventView::ShowEnded(*ContextOwner::ofState(), event, reward, *money);
        Service<TimedEventManager>().RequestState();   // the world map shall show what comes next, however he leaves
        CallAfterCallback();
    }), ExitWithError());
}
