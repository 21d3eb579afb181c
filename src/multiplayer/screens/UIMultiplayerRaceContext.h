#pragma once
// Over the display of a battle: who is where, the word that it is a qualification, and the place at the finish.
#include "economy/screens/items/DropRewardPanel.h"
#include "flow/ContextOwner.h"
#include "multiplayer/screens/MpPlayerRows.h"
#include "raceui/PopupAnimators.h"

// On a banner with a CanvasGroup.
class MpQualificationAnimator : public Component
{
public:
    float fadeDuration = 0.5f, showDuration = 2;       // seconds; it goes half as fast as it comes

    void PlaySequence();
    void Kill();
};

// A bar for each racer. A bar stays with its racer, and moves when he overtakes.
class MpPlayersStateBarsPanel : public Component
{
public:
    void UpdateState(const MpRacers& racers);          // the leader first

    void OnEnable() override;
    void OnDisable() override { m_standingsChanged.End(); }

private:
    Ref<MpRacerInfoTemplate> m_playerInfoTemplate{this, "racerBar"};
    std::vector<Ref<MpRacerInfoTemplate>> m_playerStateBars;
    Subscription m_standingsChanged;
};

class UIMultiplayerRaceContext : public BaseContext
{
public:
    void ShowFinishMessage(int position);

    bool IsBlockingGoingBack(bool) override { return true; }
    bool TryGoBack() override;

private:
    void OnActivate() override;
    void OnDeactivate() override;

    Ref<FinishMessageAnimator> m_finishMessage{this, "finishPlace"};
    Ref<Text> m_finishMessageText{this, "messageText"};
    Ref<MpQualificationAnimator> m_animator{this, "qualification"};
    Ref<DropRewardPanel> m_qualificationRewardPanel{this, "qualificationReward"};
    Ref<SceneObject> m_bars{this, "racerBars"};
    bool m_wasShown = false;                           // after a pause the banner does not come again
    Subscription m_raceEnded;
};
