/*
 * Lists the stages behind the player that still pay for another race, and takes him to the one he
 * clicks. Link picks those stages out of the event, makes a card for each and decides which of the
 * garage and exchange buttons are shown. A card copies the day and stage numbers it needs, and its
 * click chooses a route to the map according to the game state the player is in.
 */
#include "timedevents/screens/UITimedEventNavigatorContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "timedevents/screens/EventMoneyScreens.h"
#include "timedevents/screens/EventNotifications.h"
#include "timedevents/screens/TimedEventStates.h"
#include "timedevents/screens/UITimedEventContext.h"

DESCRIBE(TimedEventNavigationSourceCardTemplate, BASE(Component));
TEMPLATE_COMPONENT(TimedEventNavigationSourceCardTemplate);
HANDLERS(TimedEventNavigationSourceCardTemplate, HANDLER(OnClick));
HANDLERS(UITimedEventNavigatorContext, HANDLER(OnClose), HANDLER(OnGarageButton), HANDLER(OnExchangeButton));

void TimedEventNavigationSourceCardTemplate::Link(const TimedEvent& timedEvent, const TimedEventStage& stage)
{
    m_dayNumber = stage.meta->dayNumber;
    m_stageNumber = stage.meta->number;
    m_nameText->SetText(FormatText(LocDB::Get("#te_navigation_stage_farm_format"), m_dayNumber, m_stageNumber));
    // Covers are asked for by a number that starts at 0, so day 1 takes cover 0.
    ShowEventPicture(*m_iconImage, ResourcesUtils::GetTimedEventDayCover(timedEvent.contentId, m_dayNumber - 1));
    m_dayBadge->Set(stage.GetStringDayNumber());
    m_stageBadge->Set(stage.GetStringNumber());
    // These stages have been won before, so the card shows what a repeat pays and not the first
    // reward.
    m_dropRewardPanel->Link(AsDropReward(stage.meta->rewardSecond));
}

void TimedEventNavigationSourceCardTemplate::OnClick()
{
    // Captures the two numbers by value and not the card, because OpenTimedEvent is given this
    // function to call and the card may be gone by then.
    const auto openDay = [day = m_dayNumber, stage = m_stageNumber]
    {
        if (UITimedEventContext* map = ContextOwner::current()->Get<UITimedEventContext>())
            map->Open(day, stage);
    };
    // On the event's map the day opens at once. From the event's garage it has to wait for the way
    // back, so it is queued before ExitFromGarage is called. From elsewhere the event is opened
    // first, with openDay handed along.
    if (States::IsCurrent<TimedEventState>())
        openDay();
    else if (States::IsCurrent<TimedEventGarageState>())
    {
        GameEvent_TimedEventOpenDay::QueueAlone(m_dayNumber, m_stageNumber);
        States::State<TimedEventState>()->ExitFromGarage();
    }
    else
        WorldMapRootState::OpenTimedEvent(openDay);
}

static std::vector<const TimedEventStage*> FindFarmStages(const TimedEvent& event)     // the latest first
{
    std::vector<const TimedEventStage*> found;
    // Day and stage are compared as a pair, the day first. With day 3, stage 2 current, 2/9 and
    // 3/1 qualify, while 3/2 itself does not.
    for (const TimedEventDay& day : event.days)
        for (const TimedEventStage& stage : day.stages)
            if (stage.HasSecondRaces() && std::pair(day.meta->number, stage.meta->number) < std::pair(event.currentDay, event.currentDayStage))
                found.push_back(&stage);
    std::ranges::sort(found, std::greater(), &TimedEventStage::id);
    return found;
}

void UITimedEventNavigatorContext::Link(TimedEventPtr timedEvent, bool showGarageButton, bool showExchangeButton,
                                        std::string_view caption)
{
    // Stored first, because the pointers collected below lead into this event and the cards are
    // linked from the member.
    m_timedEvent = std::move(timedEvent);
    m_window->SetTitle(caption);
    // Without an event the list is simply empty, and the cards' callback, which dereferences the
    // event, is not run.
    const auto stages = m_timedEvent ? FindFarmStages(*m_timedEvent) : std::vector<const TimedEventStage*>();
    m_sources->Fill<TimedEventNavigationSourceCardTemplate>(stages, [this](auto& card, auto* stage) { card.Link(*m_timedEvent, *stage); });
    m_sources->Get<ScrollView>()->SetNormalizedPosition({0, 1});
    m_garageButton->SetActive(showGarageButton);
    m_exchangeButton->SetActive(showExchangeButton);
}

void UITimedEventNavigatorContext::OnGarageButton()
{
    WorldMapRootState::OpenTimedEventGarage();
}

void UITimedEventNavigatorContext::OnExchangeButton()
{
    // This window is hidden first, so the exchange does not open on top of it.
    owner->Hide(*this);
    UITimedEventExchangeContext::Open(m_timedEvent, 1);
}
