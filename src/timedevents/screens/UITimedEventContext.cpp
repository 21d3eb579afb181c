/*
 * Turns an event's days into cards on a map and leads from a card to that day's screen. Linking an
 * event runs UpdateState, which hands the screen to its view as the provider of cards; Fill then
 * makes one card per day and keeps them in a list for FindCard and the timer tick. A click, Open
 * and ContinueCampaign come together in OnSelect, which turns away a locked day. Cards point into
 * the event they were linked with, so a new event means new cards.
 */
#include "timedevents/screens/UITimedEventContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/screens/EventMoneyScreens.h"
#include "timedevents/screens/ServerWait.h"
#include "timedevents/screens/TimedEventStates.h"
#include "timedevents/screens/UITimedEventDayContext.h"

DESCRIBE(UITimedEventDayTemplate, BASE(Component));
TEMPLATE_COMPONENT(UITimedEventDayTemplate);
HANDLERS(UITimedEventDayTemplate, HANDLER(OnLockedTimerSkipButton));

// A day's card

void UITimedEventDayTemplate::Link(const TimedEventDay& day, TimedEventPtr timedEvent)
{
    // A bare pointer into the event's list of days, so the day and the event it belongs to have to
    // be set together.
    m_day = &day;
    m_timedEvent = std::move(timedEvent);
    object().name = fmt::format("day{}", dayNumber());
    UpdateState();
}

bool UITimedEventDayTemplate::IsOpen() const
{
    // A completed day stays open, so its stages can still be visited.
    return m_day->IsState(TimedEventDayState::ACTIVE) || m_day->IsState(TimedEventDayState::COMPLETED);
}

void UITimedEventDayTemplate::UpdateState()
{
    using enum TimedEventDayState;
    // A card that has no day yet shows just what its base class shows.
    if (!m_day)
        return UICampaignChapterCardTemplateBase::UpdateState();
    const TimedEventDay& day = *m_day;
    m_dayNumberBadge->Set(day.GetNumber());
    nameBadge->Set(LocDB::Get(day.meta->nameTag));
    ShowEventPicture(*m_dayCover, ResourcesUtils::GetTimedEventDayCover(m_timedEvent->contentId, day.meta->id));
    // Counts the day's completed stages: two won out of five read "2/5".
    const auto won = std::ranges::count(day.stages, TimedEventStageState::COMPLETED, &TimedEventStage::state);
    m_stagesWon->SetText(fmt::format("{}/{}", won, day.stages.size()));

    stateActive->SetActive(day.IsState(ACTIVE));
    stateCompleted->SetActive(day.IsState(COMPLETED));
    stateLocked->SetActive(!IsOpen());
    m_openButton->SetActive(IsOpen());
    m_stateLockedByDay->Set(day.GetBlockedDayNumber());
    m_stateLockedByDay->SetActive(day.IsState(LOCKED_BY_DAY));
    m_stateLockedByTimer->SetActive(day.IsState(LOCKED_BY_TIMER));
    // A day can wait for its timer without being the current one. The skip price is passed on for
    // the current day alone; other cards pass 0.
    const bool isAwaited = day.IsState(LOCKED_BY_TIMER) && dayNumber() == m_timedEvent->currentDay;
    EventPrice::ShowSkip(*m_skipLockedTimerBadge, isAwaited ? day.meta->blockedTimeSkipCostInHard : 0);
    UpdateTimer();
}

void UITimedEventDayTemplate::UpdateTimer()
{
    // Runs at each tick of the event's clock, so it touches the text of the countdown and leaves
    // the rest of the card as it is.
    if (m_day && m_day->IsState(TimedEventDayState::LOCKED_BY_TIMER))
        m_stateLockedByTimer->Set(UIUtils::FormatTimeWithLetters(m_day->lockedTimeLeft));
}

void UITimedEventDayTemplate::OnClickButton()
{
    // With day 3 and stage 4 current, the card of day 3 asks for stage 4, while the card of day 2
    // passes -1 and its screen is not scrolled.
    OnSelect(dayNumber() == m_timedEvent->currentDay ? m_timedEvent->currentDayStage : -1);
}

void UITimedEventDayTemplate::OnSelect(int scrollToStageNumber)
{
    if (!IsOpen())
        return;
    const int number = dayNumber();                    // the map links its cards anew when it comes back
    ContextOwner& screens = *ContextOwner::current();
    // The map is brought up first and the day's screen is then put over it, so that going back
    // from the day finds the map.
    screens.PushOrActivatFromStack<UITimedEventContext>();
    UITimedEventDayContext& day = screens.SubstitutePush<UITimedEventContext, UITimedEventDayContext>();
    // Link has to come before ScrollToStage: the day's screen has no number, and thus no stages to
    // scroll to, until it is linked.
    day.Link(TimedEventManager::currentEventData(), number);
    if (scrollToStageNumber > 0)
        day.ScrollToStage(scrollToStageNumber);
}

void UITimedEventDayTemplate::OnLockedTimerSkipButton()
{
    // A day whose skip costs nothing in its data gets no question, and so cannot be skipped here.
    if (m_day && m_day->meta->blockedTimeSkipCostInHard > 0)
        UIModalWindowContext::Show("#te_speed_up", "#te_speed_up_opening_day", "#ui_yes", "#ui_no", [this] { SkipLockedTimer(); });
}

void UITimedEventDayTemplate::SkipLockedTimer()
{
    if (!m_day->IsState(TimedEventDayState::LOCKED_BY_TIMER))          // it has opened while he was being asked
        return;
    const ServerWait wait(*this);
    Service<TimedEventManager>().DayLockedTimerSkip(wait.Then(), wait.Then(UITimedEventShopContext::ExplainRefusal));
}

// All of them

void UITimedEventDaysContext::OnActivate()
{
    UITimedEventInfoContext::OnActivate();
    // Kept with the screen's other subscriptions, which OnDeactivate clears, so hidden cards are
    // not ticked.
    Keep(TimedEventTime::EventTimeLeftEvent.Subscribe([this](int64_t)
    {
        for (const Ref<UITimedEventDayTemplate>& card : m_cards)
            card->UpdateTimer();
    }));
}

void UITimedEventDaysContext::UpdateState()
{
    UITimedEventInfoContext::UpdateState();
    m_view->Link(this);
}

void UITimedEventDaysContext::Fill()
{
    // Fill runs again when the event is updated. Without this, FindCard could return a card of the
    // previous event, since it takes the first match.
    m_cards.clear();
    if (m_timedEvent)
        for (const TimedEventDay& day : m_timedEvent->days)
            m_cards.emplace_back(m_view->AddCard<UITimedEventDayTemplate>([&](auto& card) { card.Link(day, m_timedEvent); }));
}

UITimedEventDayTemplate* UITimedEventDaysContext::FindCard(int dayNumber) const
{
    const auto found = std::ranges::find(m_cards, dayNumber, [](const auto& card) { return card->dayNumber(); });
    return found == m_cards.end() ? nullptr : found->get();
}

// The map

void UITimedEventContext::OnActivate()
{
    UITimedEventDaysContext::OnActivate();
    // Forgets the last scroll, so that each return to the map brings the active day into view
    // again.
    m_scrolledToDay = -1;
    UpdateLink();
}

void UITimedEventContext::Fill()
{
    UITimedEventDaysContext::Fill();
    if (!m_timedEvent)
        return;
    // If several days are active, the last one in the list is taken; if none is, the -1 finds no
    // card.
    int activeDay = -1;
    for (const TimedEventDay& day : m_timedEvent->days)
        if (day.IsState(TimedEventDayState::ACTIVE))
            activeDay = day.meta->number;
    // Scrolls once per active day. With day 3 active, the first Fill changes -1 to 3 and scrolls;
    // the next finds 3 already there and does nothing. The card is tested first, so a day without
    // a card is not marked as scrolled to.
    if (const UITimedEventDayTemplate* card = FindCard(activeDay); card && std::exchange(m_scrolledToDay, activeDay) != activeDay)
    {
        m_view->ScrollTo(*card, 0.5f, 2);
        Focus::Set(&card->button());
    }
}

void UITimedEventContext::Open(int dayNumber, int stageNumber)
{
    // OnDeactivate has dropped the subscription to updates, so the cards may be out of date and
    // are rebuilt before one is looked up.
    if (!isActive())                                   // behind a day it does not follow the event
        UpdateLink();
    if (UITimedEventDayTemplate* card = FindCard(dayNumber))
        card->OnSelect(stageNumber);
}

void UITimedEventContext::ContinueCampaign(bool openDayForce)
{
    // At stage 1 the player stays on the map unless openDayForce is set; from stage 2 on, the
    // current day opens at that stage.
    if (m_timedEvent && (openDayForce || m_timedEvent->currentDayStage > 1))
        Open(m_timedEvent->currentDay, m_timedEvent->currentDayStage);
}

bool UITimedEventContext::TryGoBack()
{
    return TryLeaveEventMap();
}

bool TryLeaveEventMap()
{
    if (!States::IsCurrent<TimedEventState>())
        return false;
    WorldMapRootState::TryOpenWorldMap();
    return true;
}
