/*
 * Fills the screens that show what an event pays. The reward screen lays the event's milestones
 * over the cards of its layout, and each card hands its reward to a prize panel, which keeps the
 * car's drawings apart from other items. The screen for a won day leads on to the reward screen
 * once it is confirmed. The rewarding screen needs no event, just a car and a reward.
 */
#include "timedevents/screens/EventRewardScreens.h"
#include "data/records/StoryRecords.h"
#include "data/texts/LocDB.h"
#include "driving/CarUtils.h"
#include "engine/Template.h"
#include "foundation/Numbers.h"
#include "guidance/screens/Monologues.h"
#include "timedevents/TimedEventManager.h"

DESCRIBE(TimedEventDropRewardPanel, BASE(Component));
TEMPLATE_COMPONENT(TimedEventDropRewardPanel);
DESCRIBE(TimedEventRewardCardTemplate, BASE(Component));
TEMPLATE_COMPONENT(TimedEventRewardCardTemplate);
HANDLERS(UITimedEventDayCompleteContext, HANDLER(OnOkButton));
HANDLERS(UITimedEventRewardingContext, HANDLER(Close));

// The prizes

void TimedEventDropRewardPanel::Link(const RestReward* reward)
{
    // Hidden before anything else, so that a badge from an earlier reward doesn't stay beside an
    // empty one.
    m_carDrawingsBadge->SetActive(false);
    if (!reward)
        return LinkEmpty();
    // Only the drop items are turned into inventory items. Coins and gold are passed as numbers,
    // and the drawings are left out, since the badge below gives the count of their first entry.
    Link(reward->soft, reward->hard, 0, AsDropReward({.dropItems = reward->dropItems}).GetInventoryItems(true));
    if (!reward->carDrawings.empty())
        m_carDrawingsBadge->Set(fmt::format("×{}", reward->carDrawings.front().count));
}

void TimedEventRewardCardTemplate::Link(const TimedEventRewardDays& rewardInfo, int contentId, int currentDay, int carId)
{
    const std::string goal = FormatText(LocDB::Get("#te_reward_event_complete_day_n"), rewardInfo.day);
    m_stateActive->Set(goal);
    m_stateLocked->Set(goal);
    // Exactly one of the three shows: on day 2 the card for day 1 is completed, that for day 2
    // active and that for day 3 locked.
    m_stateCompleted->SetActive(rewardInfo.day < currentDay);
    m_stateActive->SetActive(rewardInfo.day == currentDay);
    m_stateLocked->SetActive(rewardInfo.day > currentDay);

    const bool bringsCar = !rewardInfo.reward.carDrawings.empty();     // who owns it is promised other things
    m_carNameBadge->Set(bringsCar ? CarUtils::GetCarName(carId) : "");
    m_car->Set(bringsCar ? carId : -1);
    ShowEventPicture(*m_coverSmallImage, ResourcesUtils::GetTimedEvent(contentId, TimedEventIconType::CoverSmall));
    m_dropRewardPanel->Link(&rewardInfo.reward);
}

void UITimedEventRewardContext::Link(TimedEventPtr timedEvent, bool showNextButton)
{
    UITimedEventDaysContext::Link(std::move(timedEvent));
    m_nextButton->SetActive(showNextButton);
    m_backButton->SetActive(!showNextButton);
}

void UITimedEventRewardContext::UpdateState()
{
    UITimedEventDaysContext::UpdateState();
    SetTitle(LocDB::Get("#te_rewards"));
    if (!m_timedEvent)
        return;
    const std::vector<TimedEventRewardDays>& milestones = m_timedEvent->GetEventRewardsForPreview();
    const std::vector<SceneObject*>& cards = m_rewardCards->children();
    // With 3 cards and 5 milestones the cards show the first, second and fifth. With 2 milestones
    // the third card is hidden.
    for (size_t i = 0; i < cards.size(); ++i)
    {
        cards[i]->SetActive(i < milestones.size());
        if (i < milestones.size())                     // however many there are, the last card has the greatest
            cards[i]->Get<TimedEventRewardCardTemplate>()->Link(i + 1 == cards.size() ? milestones.back() : milestones[i],
                                                                m_timedEvent->contentId, m_timedEvent->currentDay, m_timedEvent->carId());
    }
}

// A day is won

void UITimedEventDayCompleteContext::Link(TimedEventPtr eventData, int dayNumber, const DropReward& reward)
{
    UITimedEventInfoContext::Link(std::move(eventData));
    m_titleText->SetText(FormatText(LocDB::Get("#te_day_n"), dayNumber));
    // The event or the day may be missing. Then the story stays empty, but the reward still shows,
    // as it came with the call.
    const TimedEventDay* day = m_timedEvent ? m_timedEvent->FindDay(dayNumber) : nullptr;
    m_story->SetText(day ? EventStoryLine(day->meta->nameTag, "won") : "");
    m_rewardItems->Fill(reward.GetInventoryItems(true));
    m_softBadge->Set(FormatCash(reward.actualCoins()));
    m_hardBadge->Set(FormatCash(reward.actualGold()));
}

void UITimedEventDayCompleteContext::OnOkButton()
{
    owner->Hide(*this);
    // The manager's current event is preferred; the one kept since Link serves when there is none
    // any more.
    const TimedEventPtr current = TimedEventManager::currentEventData();
    owner->Push<UITimedEventRewardContext>().Link(current ? current : m_timedEvent, true);
}

void UITimedEventRewardingContext::Link(int carId, const DropReward& dropReward)
{
    m_rewardCarImage->object().SetActive(true);
    m_rewardCarImage->Set(carId);
    m_dropRewardPanel->object().SetActive(true);
    m_dropRewardPanel->Link(dropReward);
    const auto* host = BaseModel::GetById<MonologueCharacterMetaVask>(UITutorMonologuePanelContext::DEFAULT_CHARACTER_ID);
    // The character is looked up by id and may not be found; its picture is then hidden and no
    // avatar is read.
    m_characterAvatar->object().SetActive(host != nullptr);
    if (host)
        m_characterAvatar->sprite = ResourcesUtils::GetCharacterSprite(host->avatar);
}
