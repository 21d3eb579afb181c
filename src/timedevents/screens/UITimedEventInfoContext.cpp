/*
 * Keeps a screen in step with its timed event and draws the parts that such screens share. On
 * activation the screen subscribes to updates, and each update passes through Link, which stores
 * the event and calls the virtual UpdateState, where derived screens add their own drawing. The
 * top bar is built on the same class but is a child object, so it does its subscribing when it is
 * enabled instead of when a screen is activated. Subscriptions last until OnDeactivate clears
 * them, so they are made anew each time.
 */
#include "timedevents/screens/UITimedEventInfoContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "flow/UIUtils.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/screens/EventMoneyScreens.h"
#include "timedevents/screens/EventRewardScreens.h"

HANDLERS(UITimedEventInfoContext, HANDLER(OnGarageButton), HANDLER(OnRewardButton), HANDLER(OnBackButton));
HANDLERS(UITimedEventTopPanelContext, HANDLER(OnTicketsButton), HANDLER(OnHardButton), HANDLER(OnSoftButton));

void UITimedEventInfoContext::OnActivate()
{
    if (updateStateOnEventUpdated())
        FollowEvent();
    // The bar is made on the first activation and kept for later ones. The bar itself answers
    // false to showTopPanel, which keeps it from making a bar of its own.
    if (showTopPanel() && !m_topPanel)
    {
        m_topPanel = NewScreen<UITimedEventTopPanelContext>(object());
        // The bar is not on the stack, so it is given its screen's owner; its buttons push their
        // screens through it.
        m_topPanel->owner = owner;
    }
}

void UITimedEventInfoContext::FollowEvent()
{
    Keep(GlobalEventSystem<TimedEventUpdatedEvent>::Subscribe([this](auto& update) { Link(update.eventFullData->eventData); }));
}

void UITimedEventInfoContext::Link(TimedEventPtr timedEvent)
{
    // Stored before UpdateState, which reads the event from the member.
    m_timedEvent = std::move(timedEvent);
    UpdateState();
}

void UITimedEventInfoContext::UpdateLink()
{
    Link(TimedEventManager::currentEventData());
}

void UITimedEventInfoContext::UpdateState()
{
    // With no event the widgets keep what they last showed.
    if (!m_timedEvent)
        return;
    const TimedEvent& event = *m_timedEvent;
    if (m_heading)
        m_heading->Get<ScreenHeading>()->Set(LocDB::Get("#timed_event"), event.GetName());
    m_nameBadge->Set(event.GetName());
    m_carRoleBadge->Set(LocDB::Get(event.BringsItsCar() ? "#te_grand_prize" : "#te_event_car"));
    m_carNameBadge->Set(event.GetCarName());
    m_storyBadge->Set(EventStoryLine(event.meta->nameTag, "story"));
    m_progressBadge->Set(event.GetProgressAsString());
    // Progress is kept in percent and the bar takes a fraction: 45 becomes 0.45.
    if (m_progressBar)
        m_progressBar->Get<ProgressBar>()->Set(float(event.currentProgress) / 100);
    if (m_car)
        m_car->Set(event.carId());
    if (m_coverImage)
        ShowEventPicture(*m_coverImage, event.GetCover());
    if (m_coverSmallImage)
        ShowEventPicture(*m_coverSmallImage, event.GetCoverSmall());
    if (m_backgroundImage)
        ShowEventPicture(*m_backgroundImage, ResourcesUtils::GetTimedEvent(event.contentId, TimedEventIconType::Background));
}

void UITimedEventInfoContext::SetTitle(std::string_view title)
{
    // Puts the event's name first and the title second, where UpdateState had put the general
    // caption and the event's name. It must therefore run after the base UpdateState, which would
    // otherwise overwrite it.
    m_heading->Get<ScreenHeading>()->Set(m_timedEvent ? m_timedEvent->GetName() : "", title);
}

void UITimedEventInfoContext::OnOpenGarage()
{
    WorldMapRootState::OpenTimedEventGarage();
}

void UITimedEventInfoContext::OnOpenReward()
{
    owner->Push<UITimedEventRewardContext>().Link(m_timedEvent, false);
}

// The top bar

void UITimedEventTopPanelContext::OnEnable()
{
    FollowEvent();
    Keep(TimedEventTime::EventTimeLeftEvent.Subscribe([this](int64_t seconds) { OnSeasonTimeLeft(seconds); }));
    // Comes last, so that the bar has an event, and with it a time to show, before the first tick
    // arrives.
    UpdateLink();
}

void UITimedEventTopPanelContext::UpdateState()
{
    // Does not call the base version: the bar shows the time left and none of the event's shared
    // widgets.
    OnSeasonTimeLeft(int64_t(Service<TimedEventManager>().timeManager.eventTimeLeft()));
}

void UITimedEventTopPanelContext::OnSeasonTimeLeft(int64_t seconds)
{
    // Before the event has started and after it has ended, ticks leave the badge unchanged.
    if (m_timedEvent && m_timedEvent->IsState(TimedEventEventState::STARTED))
        m_timeLeftBadge->Set(UIUtils::FormatTimeWithLetters(seconds));
}

void UITimedEventTopPanelContext::OnTicketsButton()
{
    owner->Push<UITimedEventTicketsContext>();
}

void UITimedEventTopPanelContext::OnHardButton()
{
    owner->Push<UITimedEventShopContext>();
}

void UITimedEventTopPanelContext::OnSoftButton()
{
    UITimedEventExchangeContext::Open(m_timedEvent, 1);
}
