/*
 * Shows one day of an event as a list of stage cards and starts a race from the card that is
 * clicked. The screen keeps the event and a day number and looks the day up afresh, so an updated
 * event can replace the old one without the day being chosen again. UpdateState fills in the texts
 * and pictures and passes the screen to its view, for which Fill supplies the cards. A card
 * decides from its stage's state what to offer, and sends a player whose car is rated too low to
 * the navigator instead of the race.
 */
#include "timedevents/screens/UITimedEventDayContext.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "foundation/Numbers.h"
#include "timedevents/TimedEventStageMetaWrapper.h"
#include "timedevents/screens/EventNotifications.h"
#include "timedevents/screens/UITimedEventNavigatorContext.h"

DESCRIBE(UITimedEventStageTemplate, BASE(Component));
TEMPLATE_COMPONENT(UITimedEventStageTemplate);

// A stage's card

void UITimedEventStageTemplate::Link(const TimedEventStage& stage, TimedEventPtr timedEvent)
{
    m_stage = &stage;
    m_timedEvent = std::move(timedEvent);
    object().name = fmt::format("stage{}", stage.meta->number);
    UpdateState();
}

static std::string EventMoneyAsText(const RestReward& reward)
{
    std::string text = fmt::format("<sprite name=\"event_soft\"> {}", FormatCash(reward.soft));
    // The soft amount is written even when it is 0, the hard one just when there is some.
    if (reward.hard > 0)
        text += fmt::format("   <sprite name=\"event_hard\"> {}", FormatCash(reward.hard));
    return text;
}

void UITimedEventStageTemplate::UpdateState()
{
    using enum TimedEventStageState;
    UICampaignChapterStageCardTemplateBase::UpdateState();
    if (!m_stage)
        return;
    const TimedEventStage& stage = *m_stage;
    // A completed stage that can be raced again counts as on offer, so it looks active and not
    // completed.
    const bool isOnOffer = stage.IsState(ACTIVE) || stage.ShowSecondRaces();
    stateLocked->SetActive(stage.IsState(LOCKED));
    stateActive->SetActive(isOnOffer);
    stateCompleted->SetActive(stage.IsState(COMPLETED) && !isOnOffer);
    m_stageDetails->Set(stage.GetStringNumber(), stage.GetStageType());
    m_stageSecondRacesPanel->Set(stage.ShowSecondRaces() ? stage.secondRacesMax() : 0, stage.secondRacesTriesLeft());

    // Three cases: the first win still pays the full reward, a repeat pays rewardSecond, and a
    // stage with nothing left to pay says that it is completed.
    if (!stage.IsState(COMPLETED))
        m_reward->SetText(EventMoneyAsText(stage.meta->reward));
    else if (isOnOffer)
        m_reward->SetText(FormatText(LocDB::Get("#te_again_for"), EventMoneyAsText(stage.meta->rewardSecond)));
    else
        m_reward->SetText(LocDB::Get("#te_completed"));

    m_stageRatingBadge->Set(FormatText(LocDB::Get("#te_rating_required"), stage.meta->carRatingMin));
    // The required rating is shown just when the event's car falls short of it.
    m_stageRatingBadge->SetActive(!stage.AvailableByRating(m_timedEvent->GetCarRating()));
}

void UITimedEventStageTemplate::OnClickButton()
{
    if (!m_stage || !m_stage->CanRace())
        return;
    ContextOwner& screens = *ContextOwner::current();
    // The rating is checked after CanRace, so a stage that cannot be raced at all does not send
    // the player to the navigator. There he is offered the garage but not the exchange.
    if (!m_stage->AvailableByRating(m_timedEvent->GetCarRating()))
        screens.Push<UITimedEventNavigatorContext>().Link(m_timedEvent, true, false, LocDB::Get("#te_not_enough_rating"));
    else if (const auto race = TimedEventStageMetaWrapper::Create(*m_stage, m_timedEvent))
        race->OnSelect(screens);
}

// The screen

void UITimedEventDayContext::OnActivate()
{
    UITimedEventInfoContext::OnActivate();
    // Takes the current event again on each activation and leaves m_dayNumber alone, so the screen
    // comes back to the same day.
    UpdateLink();
}

void UITimedEventDayContext::Link(TimedEventPtr timedEvent, int dayNumber)
{
    // The number has to be set first, because the base Link runs UpdateState at once and that
    // looks the day up by it.
    m_dayNumber = dayNumber;
    UITimedEventInfoContext::Link(std::move(timedEvent));
}

void UITimedEventDayContext::UpdateState()
{
    UITimedEventInfoContext::UpdateState();
    m_view->Link(this);
    // True before a day is chosen, and also when the event is null or has no such day; the widgets
    // below then keep what they had.
    if (!day())
        return;
    const TimedEvent& event = *m_timedEvent;
    const TimedEventDayMeta& meta = *day()->meta;
    SetTitle(LocDB::Get(meta.nameTag));
    m_dayNumberBadge->Set(meta.GetNumber());
    m_story->SetText(EventStoryLine(meta.nameTag, "story"));
    // The parent is switched off rather than the text itself, so whatever surrounds an empty story
    // disappears with it.
    m_story->object().parent()->SetActive(!m_story->text().empty());
    ShowEventPicture(*m_dayCover, ResourcesUtils::GetTimedEventDayCover(event.contentId, meta.id));

    const std::vector<TimedEventRewardDays>& milestones = event.GetEventRewardsForPreview();
    // On the event's last day the card of the final milestone takes the place of the day's own
    // reward. Without milestones the day's reward stays.
    const bool showsPrize = event.IsLastDay(m_dayNumber) && !milestones.empty();
    m_view->SetRewardActive(!showsPrize);
    m_eventRewardCard->object().SetActive(showsPrize);
    if (showsPrize)
        m_eventRewardCard->Link(milestones.back(), event.contentId, event.currentDay, event.carId());
}

void UITimedEventDayContext::Fill()
{
    if (!day())
        return;
    for (const TimedEventStage& stage : day()->stages)
        m_view->AddCard<UITimedEventStageTemplate>().Link(stage, m_timedEvent);
    m_view->SetChapterReward(&day()->meta->reward, false);
}

void UITimedEventDayContext::OnOpenGarage()
{
    UITimedEventInfoContext::OnOpenGarage();
    // Queues this day's number with -1 for the stage, so that the day is asked for again without a
    // stage in particular.
    GameEvent_TimedEventOpenDay::QueueAlone(m_dayNumber, -1);
}
