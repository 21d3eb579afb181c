#pragma once
// One tutorial. Only one runs at a time, and each starts the next: film, three races, first car, first race of the story.
// Its steps are tasks of its own, so they end with it, and so do the locks and pauses that they hold.
#include "data/tuning/GuidanceTuning.h"
#include "flow/ContextOwner.h"
#include "flow/States.h"
#include "guidance/Guidance.h"

class BaseGameState;
enum class TutorHighlightShape : int;
enum class TutorHintPreset : int;

class BasicTutorsFSM : public TaskOwner
{
public:
    using Action = std::function<void()>;              // may be empty

    virtual ~BasicTutorsFSM() = default;

    virtual float pauseTimeScale() const { return 0; } // how fast the game goes on while something is explained
    virtual bool IsTeaching() const { return true; }   // false: the player is left to himself
    virtual void Start();                              // who overrides it or Free calls it first
    virtual void Free();
    virtual void ProcessSceneUnload() {}
    virtual bool CanBack() const { return true; }
    virtual bool ProcessEndRace(ContextOwner*, bool isWin) { return false; }
    virtual bool CanExitRace(ContextOwner*) { return true; }
    virtual bool TryExitRace(ContextOwner* screens) { return CanExitRace(screens); }
    virtual void ProcessRaceStarted(int stageId) {}
    virtual void ProcessRaceRestart(ContextOwner*) {}
    virtual void ProcessIntroMovieCompleted() {}
    virtual void ProcessRaceWindowOpened(ContextOwner*) {}
    virtual void ProcessMeetPolice(ContextOwner*) {}

    template<class T>
    static void StartFSM();                            // nothing when it runs already, or tutorials are skipped

    static const GuidanceTuning::TutorsParams& tutorialParams();
    static std::vector<int> firstCars();

    static bool IsShown(TutorialKeys key) { return TutorialHelper::IsComplete(key); }
    static void SetShown(TutorialKeys key);
    static void ResetShown(TutorialKeys key);

    static bool PushMonologue(ContextOwner& screens, int id, Action callback = {}, const std::vector<std::string>& messageParams = {});
    static void PushMonologueAndPauseGame(ContextOwner& screens, int id, Action callback = {});    // no panel, no pause
    static void ShowCannotExitRaceMsgBox(ContextOwner* screens);
    static void EnsurePlayerHasMoney(int money);

    // Spare
    static int MonologueId(std::string_view key);      // of the row whose message is "#tut_<key>"; -1 without one
    static void RestartWithMsgBox(ContextOwner& screens);
    static void ShowPoliceTutor(ContextOwner& screens);
    static void EnsurePlayerHasGold(int gold);
    static void ToRaceResultState();
    static void PrependState(ContextOwner& screens, BaseGameState& state);     // back leads to it
    Task PushMonologueLater(Ref<ContextOwner> screens, int id, Action callback, float delay);          // seconds of game time
    void ShowHintAndPauseGame(ContextOwner& screens, SceneObject& target, std::string_view tipKey, TutorHintPreset preset,
                              TutorHighlightShape shape, Action onClose);
    template<class T>
    Task ChangeStateLater()                            // in the next frame
    {
        co_await NextFrame();
        States::Change<T>();
    }

protected:
    Subscriptions m_subscriptions;                     // end with Free
};

class EmptyTutorFSM : public BasicTutorsFSM
{
    bool IsTeaching() const override { return false; }
};

struct SkipTutorials
{
    static void ShowSkipDialog(ContextOwner& screens, TutorialsSkipType when, BasicTutorsFSM::Action onSkip, BasicTutorsFSM::Action onTutor);
    static void DoSkip(TutorialsSkipType when);        // he gets the first car and the story's opening, and is never taught
};

template<class T>
void BasicTutorsFSM::StartFSM()
{
    BasicTutorsFSM* running = TutorialHelper::GetFSM();
    if (!TutorialHelper::IsSkipTutorials() && typeid(*running) != typeid(T))
        TutorialHelper::s_instance->Run(std::make_shared<T>());
}
