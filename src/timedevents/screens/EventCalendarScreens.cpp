/*
 * Shows the state of timed events on the world map and leads the player into them. The map button
 * redraws on event updates and connection changes, and links either the current panel or the
 * nearest future event from the manager's wrapper. A press then opens the lock dialog, the event
 * or the calendar. The calendar sorts past, present and future events into three cards, while the
 * poster follows one waiting event. Running countdowns come from the signals of TimedEventTime,
 * and their subscriptions must end with the screen that they write to.
 */
#include "timedevents/screens/EventCalendarScreens.h"
#include "campaign/Campaign.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "flow/UIUtils.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/screens/TimedEventStates.h"

DESCRIBE_ENUM(TimedEventIconType, None, Cover, CoverSmall, Background);
DESCRIBE(UITimedEventActivityTemplate, FIELD(imageType));
TEMPLATE_COMPONENT(UITimedEventActivityTemplate);
DESCRIBE(UITimedEventCurrentPanel, BASE(Component));
TEMPLATE_COMPONENT(UITimedEventCurrentPanel);
DESCRIBE(UITimedEventButton, BASE(Component));
TEMPLATE_COMPONENT(UITimedEventButton);
HANDLERS(UITimedEventButton, HANDLER(OnEnterButton));
HANDLERS(UITimedEventActivityContext, HANDLER(OnCurrentButton), HANDLER(OnBackButton));
HANDLERS(UITimedEventEnterBannerContext, HANDLER(OnEnterButton), HANDLER(OnCancelButton));

void UITimedEventActivityTemplate::Link(const TimedEventActivity& activity, std::string_view title)
{
    if (activity.id < 1)
        return;
    m_titleBadge->Set(title);
    m_nameBadge->Set(LocDB::Get(activity.nameTag));
    m_periodActivityBadge->Set(activity.periodActivity);
    ShowEventPicture(*m_image, ResourcesUtils::GetTimedEvent(activity.contentId, imageType));
}

// The card on the map

void UITimedEventCurrentPanel::Link(const TimedEventWrapper& wrapper)
{
    using enum TimedEventEventState;
    // A legacy event goes before the present one when the wrapper holds both. The button tests
    // only eventData, so the event chosen here needs its own check.
    const TimedEventPtr event = wrapper.eventDataLegacy ? wrapper.eventDataLegacy : wrapper.eventData;
    const bool isValid = event && event->IsValid();
    // The old countdown ends before anything else. Otherwise a panel linked anew to an ended or
    // invalid event would still have its badge rewritten by the previous clock.
    m_clock.End();
    m_eventNameText->SetText(isValid && event->meta ? event->GetName() : LocDB::Get("#timed_event"));
    ShowEventPicture(*m_eventCoverImage, isValid ? event->GetCoverSmall() : nullptr);
    if (!isValid)
        return;
    m_car->Set(event->carId());
    m_stateAvailable->SetActive(event->IsState(AVAILABLE));
    m_stateWaiting->SetActive(event->IsState(WAITING));
    m_stateStarted->SetActive(event->IsState(STARTED, AUTO_STARTED));
    m_stateEnded->SetActive(event->IsState(ENDED));
    m_periodActivityBadge->Set(event->periodActivity);
    m_ticketsBadge->Set(std::to_string(event->resources.tickets));
    // On day 2 of an event with 5 days the text is filled with 2 and 5. An event without days gets
    // an empty badge instead of a count out of 0.
    m_progressBadge->Set(event->days.empty() ? "" : FormatText(LocDB::Get("#te_progress_days_full"), event->currentDay, event->days.size()));

    // When either runs out the manager asks the server, and its answer links the panel anew.
    const TimedEventTime& time = Service<TimedEventManager>().timeManager;
    if (event->IsState(WAITING))
        FollowClock(TimedEventTime::WaitingTimeLeftEvent, time.waitingTimeLeft(), *m_timeLeftWaitingBadge);
    else if (event->IsState(STARTED, AUTO_STARTED))
        FollowClock(TimedEventTime::EventTimeLeftEvent, time.eventTimeLeft(), *m_timeLeftStartedBadge);
}

void UITimedEventCurrentPanel::FollowClock(Signal<int64_t>& clock, float secondsLeft, TextBadge& badge)
{
    // The badge is captured by reference, so the subscription must not outlive the panel;
    // OnDisable and the next Link both end it. Seconds below zero are shown as 0, since a clock
    // may pass its end before the server has answered.
    const auto show = [&badge](int64_t seconds) { badge.Set(UIUtils::FormatTimeWithLetters(std::max<int64_t>(seconds, 0))); };
    // The first value is drawn by hand, because the signal brings nothing until its next tick.
    show(int64_t(secondsLeft));
    m_clock = clock.Subscribe(show);
}

void UITimedEventButton::OnEnable()
{
    // An update that came while the button was disabled has been missed, so the subscription is
    // followed by a full redraw.
    m_eventUpdated = GlobalEventSystem<TimedEventUpdatedEvent>::Subscribe([this](auto&) { UpdateState(); });
    UpdateState();
}

void UITimedEventButton::Update()
{
    // UpdateState makes the offline mark the opposite of IsOnline. When the two are equal the
    // picture is stale: both true means the connection is back, both false that it is lost. The
    // redraw makes them differ again, so it costs one call for each change and not one each frame.
    if (m_stateOffline->activeSelf() == Protocol::GetProtocol().IsOnline())    // nobody announces the connection
        UpdateState();
}

void UITimedEventButton::UpdateState()
{
    const TimedEventWrapper& wrapper = Service<TimedEventManager>().eventWrapper();
    m_lockedBadge->Set(CampaignsManager::GetCampaignLockDescription(CampaignsIds::TIMED_EVENT_ID_BASE));
    m_lockedBadge->SetActive(!TimedEventManager::IsCampaignEnabled());

    const bool isOnline = Protocol::GetProtocol().IsOnline(), hasEvent = wrapper.eventData && wrapper.eventData->IsValid();
    m_stateOffline->SetActive(!isOnline);
    m_note->SetActive(isOnline);
    m_currentPanel->object().SetActive(isOnline && hasEvent);
    m_activityPanel->object().SetActive(isOnline && !hasEvent && !wrapper.futureEvents.empty());
    // The flags just set decide which panel is linked, so a hidden one is left alone. The activity
    // panel is active only with a non-empty futureEvents, which is what makes front() valid below.
    if (m_currentPanel->object().activeSelf())
        m_currentPanel->Link(wrapper);
    else if (m_activityPanel->object().activeSelf())
        m_activityPanel->Link(wrapper.futureEvents.front(), LocDB::Get("#te_activity_nearest"));
}

// Without an event no clock runs out. The manager looks for the next one now and then, but who opens the calendar sees it at once.
static void OpenEventCalendar()
{
    TimedEventManager& manager = Service<TimedEventManager>();
    // The server may answer after the player has closed the calendar. The callback therefore holds
    // a Ref and tests it before linking, where a plain pointer could dangle.
    const Ref<UITimedEventActivityContext> calendar(ContextOwner::current()->Push<UITimedEventActivityContext>());
    // What the manager already knows is shown at once, so the calendar is not blank while the
    // request is under way.
    calendar->Link(manager.eventWrapper());
    if (TimedEventManager::IsInited() && !manager.eventWrapper().eventData)
        manager.EventState([calendar](const TimedEventWrapper& fresh) { if (calendar) calendar->Link(fresh); }, {});
}

void UITimedEventButton::OnEnterButton()
{
    if (!Protocol::GetProtocol().IsOnline())
        return;
    const TimedEventWrapper& wrapper = Service<TimedEventManager>().eventWrapper();
    // The lock is tested first, so a locked player gets the dialog even while an event is on. An
    // event that still waits cannot be entered from here and leads to the calendar, as does having
    // no event.
    if (!TimedEventManager::IsCampaignEnabled())
        TimedEventBaseState::ShowLockDialog();
    else if (wrapper.eventData && !wrapper.eventData->IsState(TimedEventEventState::WAITING))
        WorldMapRootState::OpenTimedEvent();
    else
        OpenEventCalendar();
}

// The calendar

void UITimedEventActivityContext::Link(const TimedEventWrapper& wrapper)
{
    // An index past the end hides the card, so lists of any length can be passed without a check
    // by the caller.
    const auto show = [](UITimedEventActivityTemplate& card, const std::vector<TimedEventActivity>& list, size_t index, const char* title)
    {
        card.object().SetActive(index < list.size());
        if (index < list.size())
            card.Link(list[index], LocDB::Get(title));
    };
    std::vector<TimedEventActivity> coming = wrapper.futureEvents;
    m_hasEvent = wrapper.eventData != nullptr;
    // The present event is put in front of a copy, and the wrapper's own list stays as it was.
    // With an event E and future events A and B the list is E, A, B: E is the current card, A the
    // next, and B is not shown. Without E, A becomes the current card under the title for the
    // nearest event, and B the next.
    if (const TimedEventPtr& event = wrapper.eventData)
        coming.insert(coming.begin(), {event->id, event->meta->contentId, event->meta->nameTag, event->periodActivity});

    show(*m_prevCard, wrapper.pastEvents, 0, "#te_activity_prev");
    show(*m_currentCard, coming, 0, m_hasEvent ? "#te_activity_current" : "#te_activity_nearest");
    show(*m_nextCard, coming, 1, "#te_activity_next");
    m_takePart->SetActive(m_hasEvent);
    // The present event counts among the coming ones here, so the notice appears only when all
    // three cards are hidden.
    m_noEventsPanel->SetActive(coming.empty() && wrapper.pastEvents.empty());
}

void UITimedEventActivityContext::OnCurrentButton()
{
    // The flag dates from the last Link, so a calendar linked anew by the server's answer also
    // changes what this button does.
    if (m_hasEvent)
        WorldMapRootState::OpenTimedEvent();
}

// The poster

void UITimedEventEnterBannerContext::OnActivate()
{
    // Both handlers capture this, so they must be dropped in OnDeactivate. Each update links the
    // poster anew, and that is how it closes once the event has started or gone.
    m_subscriptions += GlobalEventSystem<TimedEventUpdatedEvent>::Subscribe([this](auto& update)
    {
        Link(update.eventFullData->eventData);
    });
    m_subscriptions += TimedEventTime::WaitingTimeLeftEvent.Subscribe([this](int64_t seconds) { OnTimeChanged(seconds); });
}

void UITimedEventEnterBannerContext::Link(const TimedEventPtr& eventData)
{
    // A missing event and one in any state but WAITING end here, before a field is touched, so the
    // code below can use eventData freely.
    if (!eventData || !eventData->IsState(TimedEventEventState::WAITING))
        return Close();
    ShowEventPicture(*m_coverImage, eventData->IsValid() ? eventData->GetCover() : nullptr);
    m_nameText->SetText(eventData->GetName());
    const std::string car = eventData->GetCarName();
    // The text about winning the car is used only when the event brings the car itself; otherwise
    // the bare name is shown.
    m_carNameText->SetText(eventData->BringsItsCar() ? FormatText(LocDB::Get("#te_win_car"), car) : car);
    m_car->Set(eventData->carId());
    OnTimeChanged(int64_t(Service<TimedEventManager>().timeManager.waitingTimeLeft()));
}

void UITimedEventEnterBannerContext::OnTimeChanged(int64_t seconds)
{
    m_timeLeftText->SetText(UIUtils::FormatTimeWithLetters(std::max<int64_t>(seconds, 0)));
}

void UITimedEventEnterBannerContext::OnEnterButton()
{
    Close();
    WorldMapRootState::OpenTimedEvent();
}
