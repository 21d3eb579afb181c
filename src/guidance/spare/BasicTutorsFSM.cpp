/*
 * Carries out what the tutorial steps ask of the game: monologues found by key, a gold top-up,
 * changes of state, and hints that hold the race. Steps that end later take a callback, which goes
 * on from there.
 */
#include "guidance/tutorials/BasicTutorsFSM.h"
#include "data/records/StoryRecords.h"
#include "economy/money/MoneyManager.h"
#include "flow/NavigationHistoryManager.h"
#include "guidance/screens/GamePause.h"
#include "guidance/spare/TutorHighlightUtils.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"

// The key "Restart" finds the row whose message is "#tut_Restart"; without such a row the answer
// is -1.
int BasicTutorsFSM::MonologueId(std::string_view key)
{
    const std::string message = "#tut_" + std::string(key);
    const auto* monologue = BaseModel::Get<MonologueMetaVask>([&](const MonologueMetaVask& row) { return row.message == message; });
    return monologue ? monologue->id() : -1;
}

void BasicTutorsFSM::RestartWithMsgBox(ContextOwner& screens)
{
    PushMonologueAndPauseGame(screens, MonologueId("Restart"), []
    {
        if (States::canChangeState() && States::IsCurrent<RacePlayState>())    // else the panel went with its race
            ForceExitAndChangeState<RaceReloadState>();
    });
}

void BasicTutorsFSM::ShowPoliceTutor(ContextOwner& screens)
{
    if (IsShown(TutorialKeys::MeetPolice))
        return;
    // Marked before the monologue opens, so a further call finds it shown and returns.
    SetShown(TutorialKeys::MeetPolice);
    PushMonologueAndPauseGame(screens, MonologueId("Meet_police"));
}

void BasicTutorsFSM::EnsurePlayerHasGold(int gold)
{
    // Fills up to the amount and no further: with 3 owned and 10 asked it adds 7, with 12 owned
    // nothing.
    if (IGameMoney& wallet = MoneyManager::main(); wallet.totalHard() < gold)
        wallet.AddHard(gold - wallet.totalHard());
}

// Race and screens

void BasicTutorsFSM::ToRaceResultState()
{
    if (!States::IsCurrent<RaceResultState>())
        States::Change<RaceResultState>();
}

void BasicTutorsFSM::PrependState(ContextOwner& screens, BaseGameState& state)
{
    if (NavigationHistoryManager* history = DependencyInjector::Resolve<NavigationHistoryManager>())
        history->StateLoadedWithContext(state, &screens);
}

// Waits one frame even without a delay. The screens may go meanwhile, so the Ref is tested again;
// if they are gone, the callback is dropped too.
Task BasicTutorsFSM::PushMonologueLater(Ref<ContextOwner> screens, int id, Action callback, float delay)
{
    co_await NextFrame();
    if (delay > 0)
        co_await Seconds(delay);
    if (screens)
        PushMonologue(*screens, id, std::move(callback));
}

void BasicTutorsFSM::ShowHintAndPauseGame(ContextOwner& screens, SceneObject& target, std::string_view tipKey, TutorHintPreset preset,
                                          TutorHighlightShape shape, Action onClose)
{
    GamePause::Set(true, pauseTimeScale());
    TutorHighlightUtils::Tip(screens, target, tipKey, preset, [onClose = std::move(onClose)]
    {
        // The pause ends before onClose runs, so a callback that pauses again is not undone here.
        GamePause::Set(false);
        if (onClose)
            onClose();
    }, shape);
}
