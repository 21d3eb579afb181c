#pragma once
// The card of one race in a list of races. Style "raceCard"; another layout may leave out any of its widgets.
#include "campaign/screens/StageWidgets.h"
#include "garage/screens/CarWidgets.h"

class RaceChainTemplate : public Component
{
public:
    const std::shared_ptr<StageMetaWrapper>& linkedStageMeta() const { return m_race; }

    void LinkToStageMeta(std::shared_ptr<StageMetaWrapper> race, bool lockIsCompleted);    // true: one that is won cannot be pressed
    void Refresh();                                    // only the time that is left
    void SetTimer(float seconds);
    void OnClick();

    void OnEnable() override;
    void OnDisable() override { m_raceChanged.End(); }

    // Spare
    void RefreshAll() { if (m_race) LinkToStageMeta(m_race, false); }

private:
    Ref<StageDetails> m_stageDetails{this, "stageDetails?"};
    Ref<StageTypeImage> m_raceImage{this, "raceImage?"};
    Ref<CarHardcodedImage> m_carHardcodedImage{this, "hardcodedCar?"};
    Ref<Text> m_rating{this, "rating?"}, m_raceNumberText{this, "raceNumber?"}, m_timeText{this, "timeLeft?"};
    Ref<Text> m_debugStageInfo{this, "debugStageInfo?"};
    Ref<SceneObject> m_timer{this, "timer?"}, m_ratingStar{this, "ratingStar?"}, m_frameParent{this, "newFrame?"};
    Ref<SceneObject> m_newBadge{this, "newBadge?"}, m_completedBadge{this, "completedBadge?"}, m_lockBadge{this, "lockBadge?"};

    std::shared_ptr<StageMetaWrapper> m_race;
    bool m_isCurrentlyLocked = true;
    Subscription m_raceChanged;
};
