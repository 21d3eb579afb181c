/*
 * Declares a screen whose state moves one way: no summary, then set up and counting, perhaps
 * hurried, then finished. OnActivate sets m_summary and, through Prepare, the current picture and
 * panel, the lines and the experience values, on which the coroutines then work. The handlers
 * bound by name and the ad button act on the same state from outside the sequence.
 */
#pragma once
// After a race: the finish picture, then coins, loot and experience one by one, then the ways on. All of it is paid already.
#include "campaign/screens/sidemodes/FreeRaceScreens.h"
#include "flow/BaseContext.h"
#include "raceui/results/FinishAnimations.h"
#include "raceui/results/ResultWidgets.h"
#include "raceui/results/UIFinishAdButton.h"

struct RaceSummary;

class UIRaceResultsDetailed : public BaseContext
{
public:
    static inline bool s_skipAnimationsOnActivate = false;             // who left the last result for the garage is in a hurry

    bool isAnimationFinished() const { return m_isAnimationFinished; } // notifications wait for it

    // Writes the two texts only; the ad button uses it for the doubled pay, which it has added to
    // the player's money itself.
    void ShowTotals(int coins, int gold);

    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Hide; }
    bool IsBlockingGoingBack(bool isPhysicalKey) override { return isPhysicalKey; }
    // Presses the leave button of the panel picked in Prepare, so it needs that to have run.
    bool TryGoBack() override { return m_curPanel->leave().PressByBack(); }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;
    void OnEnable() override;
    void Update() override;

    FinishAnimationBase& GetFinishAnimation(bool isWin, bool isFreeRace) const;
    void Prepare();
    void MakeLines();
    Task ShowSequence();
    Task ShowScore();
    Task CountLines(size_t first, size_t end);
    Task CountExperience();
    void ShowButtons();
    void ShowAll();
    // On a loss outside free races 0.4 s becomes 0.24 s; otherwise times stay as they are.
    float ApplyTimeScale(float seconds) const { return m_effectTimeScale * seconds; }

    void StepBackForSpeakers();
    void OnSkipAnimations();
    void OnTapToContinue();
    void OnReplay();
    void OnClickToGarage();

    Ref<FinishWinAnimation> m_finishWinAnimation{this, "winPicture"}, m_finishFreeRaceAnimation{this, "freeRacePicture"};
    Ref<FinishFailAnimation> m_finishFailAnimation{this, "failPicture"};
    Ref<ResultPanel> m_winPanel{this, "winPanel"}, m_failPanel{this, "failPanel"}, m_freeRacePanel{this, "freeRacePanel"};
    Ref<SceneObject> m_skipControls{this, "hurry"}, m_newRecordBadge{this, "newRecord"};
    Ref<FreeRaceCardPanel> m_freeRaceCardPanel{this, "freeRaceCard"};
    Ref<CanvasGroup> m_bonusGroup{this, "score"}, m_gachaGroup{this, "loot"}, m_expGroup{this, "experience"};
    Ref<SceneObject> m_bonusPanel{this, "lines"}, m_noCoins{this, "noCoins"}, m_gold{this, "gold"};
    Ref<Text> m_vipPercent{this, "vip"}, m_totalMoneyValue{this, "totalCoins"}, m_totalGoldValue{this, "totalGold"};
    Ref<AnimatedGachaViewer> m_gachaItems{this, "items"};
    Ref<ResultExperienceBar> m_experience{this, "experience"};
    Ref<UIFinishAdButton> m_finishAdButton{this, "doubleReward"};

    std::shared_ptr<const RaceSummary> m_summary;
    Ref<FinishAnimationBase> m_curAnimation;
    Ref<ResultPanel> m_curPanel;
    // In the order shown; the race bonus, if it paid, is the first.
    std::vector<Ref<RaceResultLine>> m_lines;
    int m_startExpValue = 0, m_endExpValue = 0;
    float m_effectTimeScale = 1;
    // Hurried means faster, not finished: the ad button still waits for the second flag.
    bool m_isHurried = false, m_isAnimationFinished = false;
};
