/*
 * Declares the screen between picking a race and driving it. Link or LinkRestart has to come
 * before any update, because the updates read m_race without a test for null. Rating, warning,
 * focus and start share m_choice, so whatever may alter the car must go through UpdateCarInfo
 * first.
 */
#pragma once
// Before a race: what it is about, what it pays, which car starts. It is opened through RacePreview (raceui/RaceUI.h).
#include "campaign/screens/StageWidgets.h"
#include "campaign/screens/sidemodes/FreeRideScreens.h"
#include "economy/screens/items/BoostersChoiceFrame.h"
#include "economy/screens/items/DropRewardPanel.h"
#include "flow/ContextOwner.h"
#include "flow/kit/Frames.h"
#include "garage/screens/CarWidgets.h"
#include "raceui/freerace/UICheckPointsPanel.h"
#include "raceui/preview/RaceCarChoice.h"
#include "raceui/preview/RacePreviewPanel.h"
#include "raceui/preview/StageFuelButton.h"
#include <set>

class UIRacePreviewPanelContext : public BaseContext
{
public:
    // Cars and stages of which the player has heard in this run that they do not match.
    static inline std::set<std::pair<int, int>> s_lowRatingCarAndStages;

    void Link(std::shared_ptr<StageMetaWrapper> race, int campaignId);
    // The same as Link, but the start button then restarts the race instead of loading one.
    void LinkRestart(std::shared_ptr<StageMetaWrapper> race, int campaignId, bool reloadFromMenuMode);

    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    // Gives back boosters and takes away the top row if this preview brought it.
    bool TryGoBack() override;

private:
    DESCRIBED;
    // RacePreview writes m_broughtTopRow, which is private, after it has linked the screen.
    friend struct RacePreview;
    void OnActivate() override;
    // The handlers capture this, so none may outlive the active screen.
    void OnDeactivate() override { m_subscriptions.clear(); }

    void UpdateHeading();
    void UpdateStageInfo();
    void UpdateRewardInfo();
    // Renews m_choice, then all that depends on it, the rating included.
    void UpdateCarInfo();
    void UpdateRatingInfo();
    // False without a car and where the rating does not count, so callers need not test for
    // either.
    bool IsCarTooSlow() const;
    void WarnOfLowRating();
    void FocusWayForward();

    void OnSelectCar();
    void OnHelpRating();
    void OnStartRace();

    Ref<Image> m_backdrop{this, "place"};
    Ref<ScreenHeading> m_heading{this, "heading"};
    Ref<SceneObject> m_xRacePanel{this, "xRace"}, m_stagePanel{this, "stage"};
    Ref<StageDetails> m_stageKind{this, "stageKind"}, m_stageDetails{this, "stageDetails"};
    Ref<RacePreviewPanel> m_racePreviewPanel{this, "chapterBoss"}, m_stageBoss{this, "stageBoss"};
    Ref<GameStoryPreviewPanel> m_storyPanel{this, "storyLine"};
    Ref<UICheckPointsPanel> m_checkPointsPanel{this, "checkPointsPanel"};
    Ref<RaceTargetPreviewPanel> m_raceTargetPreviewPanel{this, "target"};
    Ref<DropRewardPanel> m_rewardPanel{this, "reward"};
    Ref<Text> m_rewardTitleText{this, "rewardTitle"};
    Ref<BoostersChoiceFrame> m_boostersFrame{this, "boosters"};
    Ref<UIFreeRidePanel> m_freeRidePanel{this, "freeRidePanel"};
    Ref<CarPreviewButton> m_carPanel{this, "car"};
    Ref<SceneObject> m_carFacts{this, "carFacts"}, m_changeCarButton{this, "changeCar"}, m_helpRatingButton{this, "helpRating"};
    Ref<CarsPanel> m_permittedCarsPanel{this, "permittedCars"};
    Ref<CarAndStageRatingComparisionView> m_ratingComparision{this, "rating"};
    Ref<CanvasGroup> m_raceButtonParent{this, "startPlace"};
    Ref<StageFuelButton> m_stageFuelButton{this, "start"};

    std::shared_ptr<StageMetaWrapper> m_race;
    // -1 until Link.
    int m_campaignId = -1;
    // Its carId is -1 when no car can start; allowedCars is what the selection list is filled
    // with.
    RaceCarChoice m_choice;
    bool m_reloadFromMenuMode = false;                 // the race is still on, behind its pause
    bool m_broughtTopRow = false;                      // a race has none, so it goes again with the preview
    Subscriptions m_subscriptions;
};
