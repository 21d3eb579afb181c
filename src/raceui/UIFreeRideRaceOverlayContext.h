#pragma once
// Over the display of a free ride: how far the player has come, and the course of a duel. Its bars and its countdown tell the
// race when a duel begins and when it is decided.
#include "data/texts/LocalizedText.h"
#include "engine/ui/controls/Slider.h"
#include "flow/ContextOwner.h"
#include "flow/widgets/Badges.h"

class FreeRideRace;

class UIFreeRideRaceOverlayContext : public BaseContext
{
public:
    bool IsBlockingGoingBack(bool) override { return true; }
    bool TryGoBack() override;

    void Awake() override;
    void Update() override;

private:
    void FillStartBar(FreeRideRace& ride);
    bool TellWhatIsMissing(const FreeRideRace& ride);  // false: nothing, or nobody to challenge
    void CountDown(FreeRideRace& ride);
    void FillFinishBar(FreeRideRace& ride);
    void ShowDistance();
    void ShowDuel(float gap);
    void UpdateMoneyAndFuelInfo();
    void ShowBetAndFuelBadge(const char* prefix, int coins);

    void OnCarReadyToStartDuel();
    void OnDenyStartDuel();
    void OnFreeRideDuelEnd(bool isWin);

    Ref<Text> m_distanceCaption{this, "distanceCaption"}, m_distanceText{this, "distanceText"};
    Ref<SceneObject> m_purse{this, "purse"}, m_duel{this, "duel"}, m_fillBar{this, "fillBar"}, m_finishBar{this, "finishBar"};
    Ref<Text> m_currentMoney{this, "currentMoney"}, m_fuelText{this, "fuelText"}, m_positionText{this, "positionText"};
    Ref<Text> m_challenge{this, "challenge"}, m_counterToStart{this, "counterToStart"}, m_currentBet{this, "currentBet"};
    Ref<Image> m_fillImage{this, "fillImage"}, m_finishBarImage{this, "finishBarImage"};
    Ref<Slider> m_distanceSlider{this, "distanceSlider"};
    Ref<TextBadge> m_resultBadge{this, "resultBadge"};
    Ref<LocalizedText> m_verdict{this, "verdict"};

    bool m_isPlayerHoldDistance = false;
    float m_startBarDelay = 0;                         // seconds until it begins to fill: who only passes by sees none
    float m_wantsDuelFor = 0;                          // seconds for which he has followed a rival whom he cannot pay for
    float m_startBarFillPercentage = 0, m_finishBarFillPercentage = 0;     // 0 to 1
    float m_secondsToStartDuel = -1;                   // below 0: no countdown
    float m_goTime = 0, m_purseTime = 0, m_betTime = 0, m_resultTime = 0;  // seconds for which each is still shown
    Subscriptions m_subscriptions;
};
