/*
 * Declares the day's screen and its stage cards. Both take their data through Link and redraw in
 * UpdateState; the screen also supplies the cards when its view asks for them.
 */
#pragma once
// One day of the event: its stages, and what winning them all brings.
#include "campaign/screens/CampaignViews.h"
#include "campaign/screens/StageWidgets.h"
#include "timedevents/screens/EventRewardScreens.h"

class UITimedEventStageTemplate : public UICampaignChapterStageCardTemplateBase        // style "eventStageCard"
{
public:
    void Link(const TimedEventStage& stage, TimedEventPtr timedEvent); // a stage of that event
    void UpdateState() override;
    void OnClickButton() override;

private:
    Ref<StageDetails> m_stageDetails{this, "stageDetails"};
    Ref<UITimedEventStageSecondRaces> m_stageSecondRacesPanel{this, "stageSecondRacesPanel"};
    Ref<TextBadge> m_stageRatingBadge{this, "stageRatingBadge"};
    Ref<Text> m_reward{this, "stageReward"};
    TimedEventPtr m_timedEvent;
    // Points into the event kept in m_timedEvent, so Link replaces both together.
    const TimedEventStage* m_stage = nullptr;
};

class UITimedEventDayContext : public UITimedEventInfoContext, public ICampaignViewProvider
{
public:
    void Link(TimedEventPtr timedEvent, int dayNumber);
    // Stages count from 1 and the view's cards from 0: stage 3 scrolls to card 2, while 0 or less
    // goes to the first card.
    void ScrollToStage(int stageNumber) { m_view->ScrollTo(std::max(0, stageNumber - 1), 0.5f, 2); }

    void UpdateState() override;
    void Fill() override;

private:
    void OnActivate() override;
    void OnOpenGarage() override;
    // Looked up at each call and not stored, since an update replaces the event and a kept pointer
    // would still lead into the old one.
    const TimedEventDay* day() const { return m_timedEvent ? m_timedEvent->FindDay(m_dayNumber) : nullptr; }

    Ref<TextBadge> m_dayNumberBadge{this, "dayNumberBadge"};
    Ref<Image> m_dayCover{this, "dayCover"};
    Ref<Text> m_story{this, "dayStory"};
    Ref<UICampaignChapterStagesView> m_view{this, "view"};
    Ref<TimedEventRewardCardTemplate> m_eventRewardCard{this, "eventRewardCard"};
    // Stays -1 until Link chooses a day.
    int m_dayNumber = -1;
};
