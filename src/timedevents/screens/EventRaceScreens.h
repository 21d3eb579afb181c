/*
 * Declares a preview of one stage and a result screen, both built on UITimedEventInfoContext,
 * which holds the event. The preview shows no stage until Link gives it a race, while the result
 * screen takes no link of its own and learns its stage from the server. For another try the result
 * screen pushes a new preview and gives it its own step to take after a skip.
 */
#pragma once
// Before and after a race of the event. The server takes the ticket at the start, and pays at the finish.
#include "campaign/screens/StageWidgets.h"
#include "economy/screens/items/DropRewardPanel.h"
#include "persistence/server/GameErrors.h"
#include "timedevents/screens/UITimedEventInfoContext.h"

// Named only inside a shared_ptr here, so its full definition is needed just where it is used.
class TimedEventStageMetaWrapper;

class UITimedEventRacePreviewContext : public UITimedEventInfoContext
{
public:
    void Link(std::shared_ptr<TimedEventStageMetaWrapper> race);
    void OverrideSkipStageAction(std::function<void()> action) { m_skipStageAction = std::move(action); }  // after Link; else it goes back
    void UpdateState() override;

private:
    DESCRIBED;
    void OnActivate() override;
    const TimedEventStage* stage() const;              // as the event has it now

    void OnRaceStartButton();
    void OnRaceSkipButton();
    void RaceStartSuccess();
    void RaceSkipSuccess();

    Ref<StageDetails> m_stageDetails{this, "stageDetails"}, m_stageDescription{this, "stageDescription"};
    Ref<TextBadge> m_dayNumberBadge{this, "dayNumberBadge"};
    Ref<PriceButton> m_ticketsCostBadge{this, "start"}, m_raceSkipCostBadge{this, "raceSkip"};
    Ref<CarAndStageRatingComparisionView> m_ratingComparision{this, "ratingComparision"};
    Ref<RaceTargetPreviewPanel> m_stageTarget{this, "stageTarget"};
    Ref<DropRewardPanel> m_rewardPanel{this, "rewardPanel"};
    Ref<UITimedEventStageSecondRaces> m_stageSecondRacesPanel{this, "stageSecondRacesPanel"};
    // Null until Link. It is kept for its id and ratings; the stage that is shown comes from the
    // event through stage().
    std::shared_ptr<TimedEventStageMetaWrapper> m_race;
    // Empty means that a skip goes back. The skip that runs it also empties it.
    std::function<void()> m_skipStageAction;
};

// It reports the race to the server, and shows what that answers.
class UITimedEventRaceResultContext : public UITimedEventInfoContext
{
public:
    void UpdateState() override;
    // Back is handed to the leave button, so that there is one way of leaving and not two that
    // could differ.
    bool TryGoBack() override { return m_leave->PressByBack(); }

private:
    DESCRIBED;
    bool showTopPanel() const override { return false; }
    void OnActivate() override;

    void RequestFinishRaceResults();
    void OnFinishRaceResultSuccess(const RestTeRaceFinishResult& result);
    void OnFinishRaceResultFailed(const ServerError& error);
    void ShowScore(const RestReward& stageReward);

    void OnNextButton();
    void OnRaceRestartButton();
    void OnRaceSkipButton();

    Ref<StageDetails> m_stageDetails{this, "stageDetails"};
    Ref<Button> m_leave{this, "leave"};
    Ref<SceneObject> m_rewardPanel{this, "rewardPanel"}, m_restartButton{this, "restartButton"}, m_confetti{this, "confetti"};
    Ref<PriceButton> m_restartCost{this, "again"}, m_skipCost{this, "raceSkip"};
    Ref<Text> m_verdict{this, "verdict"}, m_remark{this, "remark"};
    Ref<TextBadge> m_dayBadge{this, "dayBadge"}, m_stageSoftBadge{this, "stageSoftBadge"}, m_stageHardBadge{this, "stageHardBadge"};
    Ref<TextBadge> m_bonusOvertakeBadge{this, "bonusOvertakeBadge"}, m_bonusOvertakeX2Badge{this, "bonusOvertakeX2Badge"};
    Ref<TextBadge> m_bonusDriftBadge{this, "bonusDriftBadge"}, m_bonusNitroBadge{this, "bonusNitroBadge"};
    Ref<TextBadge> m_bonusCleanRideBadge{this, "bonusCleanRideBadge"}, m_bonusPointsBadge{this, "bonusPointsBadge"};
    // These take the plain number, unlike the badges above, whose text is formatted beforehand.
    Ref<CountingText> m_totalSoftBadge{this, "totalSoftBadge"}, m_totalHardBadge{this, "totalHardBadge"};
    // A copy and not a pointer into the event, so it still holds when the event is gone.
    std::optional<TimedEventStageMeta> m_stageMeta;    // once the server has answered
};
