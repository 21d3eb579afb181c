#pragma once
// A page of the story has special races too: their cards lie along its line, below their clock.
#include "campaign/screens/RaceChainTemplate.h"
#include "campaign/screens/UIChapter.h"
#include "core/Waits.h"

struct GeneratedSpecialStages;

// How one try went, by its children "empty", "failed" and "won".
class SpecalRaceAttemptIndicator : public Component
{
public:
    enum class IndicatorState : int { Empty, Failed, Won };

    void SetState(std::optional<IndicatorState> state);
    void Hide() { SetState({}); }

    // Spare
    void SetEmpty() { SetState(IndicatorState::Empty); }
    void SetFailed() { SetState(IndicatorState::Failed); }
    void SetWon() { SetState(IndicatorState::Won); }

private:
    Ref<SceneObject> m_empty{this, "empty"}, m_failed{this, "failed"}, m_won{this, "won"};
};

// Beside a RaceChainTemplate: which kind of special race it is, and what it pays. The page tells more while it has the focus.
class SpecialRaceCard : public Component, public IFocusable
{
public:
    void Link(std::shared_ptr<StageMetaWrapper> race);
    void OnFocus(bool focused) override;

private:
    Ref<Text> m_kind{this, "specialKind"}, m_coins{this, "specialCoins"};
    Ref<SpecalRaceAttemptIndicator> m_lastTry{this, "lastTry"};
};

class TimedSpecialRacesPanel : public Component
{
public:
    float pointsUpperYOffset = 200, pointsLowerYOffset = -100;         // units from the line, for places above and below it
    float pointsRandomRangeYOffset = 50;

    static bool IsStageForShow(int stageId);
    void Link(int chapterId, const std::vector<Vector2>& line);
    void OnReset();

    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }

private:
    void Show();
    void ShowCards(const GeneratedSpecialStages& stages);
    void OnTimerChanged(int64_t seconds);
    std::vector<Vector2> PlacesAlongLine(RandomSequence& random) const;

    Ref<SceneObject> m_body{this, "specialBody"}, m_places{this, "specialPlaces"}, m_cards{this, "specialCards"};
    Ref<TextBadge> m_timerBadge{this, "timerBadge"};
    Ref<PriceButton> m_resetTimerButton{this, "newRaces"};

    int m_chapterId = -1;
    std::vector<Vector2> m_line;
    Subscriptions m_subscriptions;
};

class UIStoryChapter : public UIChapter
{
public:
    void ShowSpecialRace(SceneObject& card, const StageMetaWrapper& race);          // in words, below the line
    void ForgetSpecialRace();                                  // it may be gone: a race of the story takes its place there

private:
    void InitChapterContent() override;

    Ref<TimedSpecialRacesPanel> m_specialRacesPanel{this, "specialRaces"};
};

// On whatever leads to special races of one kind: its child "notifier" is shown until the player has looked at one.
class SpecialRaceMapNodeNotifier : public Component
{
public:
    RaceType raceType = RaceType::RandomRace;

    static bool HasNews(RaceType raceType);
    static void MarkAsSeen(const StageMetaWrapper& race);

    void OnEnable() override;
    void Update() override;

private:
    Ref<SceneObject> m_notifier{this, "notifier"};
    RareUpdate m_poll{RareUpdate::ONE_SECOND};
};
