/*
 * Declares the screen on which a race is prepared and started. Its widgets are filled by Link, and
 * those about the car again by ShowCar whenever the car may have changed.
 */
#pragma once
// The last step before a race: the car and the boosters. Q and E or the shoulder buttons go through the player's cars.
#include "campaign/screens/StageWidgets.h"
#include "economy/screens/items/BoostersChoiceFrame.h"
#include "flow/ContextOwner.h"
#include "flow/kit/Kit.h"
#include "garage/screens/CarWidgets.h"

class UIRaceChoiceContext : public BaseContext, public IPageTurner
{
public:
    void Link(std::shared_ptr<StageMetaWrapper> race);

    void TurnPage(int step) override;
    bool TryGoBack() override;
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    DESCRIBED;
    void OnActivate() override;
    // Without this, each activation would add three more subscriptions to the old ones.
    void OnDeactivate() override { m_subscriptions.clear(); }
    void ShowCar();
    void OpenCarChoice();
    void StartRace();

    Ref<ScreenHeading> m_heading{this, "heading"};
    Ref<StageDetails> m_description{this, "stageDescription"};
    Ref<RaceTargetPreviewPanel> m_target{this, "stageTarget"};
    Ref<GameStoryPreviewPanel> m_story{this, "scene"};
    Ref<CarInfoSetter> m_carInfo{this, "car"};
    Ref<Image> m_carPicture{this, "raceCar"};
    Ref<CarAndStageRatingComparisionView> m_rating{this, "stageRating"};
    Ref<BoostersChoiceFrame> m_boosters{this, "boosters"};
    // Null until Link. ShowCar allows for that, OpenCarChoice and StartRace do not.
    std::shared_ptr<StageMetaWrapper> m_race;
    std::vector<Subscription> m_subscriptions;
};
