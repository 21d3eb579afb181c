/*
 * Carries a race from the chosen stage to its result and out again. LoadRaceState loads a scene,
 * RaceRootState builds the race in it, and the states below that one run the intro, the driving,
 * the finish and the result. They share RaceGameCtx::instance, which BuildRace creates and
 * DestroyRace removes when RaceRootState is left, so helpers that dereference it work only in
 * between. A restart leaves the race root first and then loads anew.
 */
#include "flow/RaceStates.h"
#include "core/DependencyInjector.h"
#include "data/StageRecords.h"
#include "driving/Driving.h"
#include "driving/input/PlayerCarControl.h"
#include "driving/input/UIInputControl.h"
#include "engine/Scene.h"
#include "engine/ui/Focus.h"
#include "flow/LoadSceneState.h"
#include "flow/RaceFlow.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIRaceResultContext.h"
#include "flow/WorldMapRootState.h"
#include "race/CurrentLevelData.h"
#include "race/CutsceneManager.h"
#include "race/RaceManager.h"
#include "race/RaceScores.h"
#include "raceui/RaceUI.h"
#include "race/modes/BaseRace.h"
#include "render/CameraSwitch.h"
#include "track/RacingLine.h"

namespace
{
void ForEachRacer(void (RacerCar::*act)())
{
    const CarsManager& cars = *RaceGameCtx::instance->carsManager;
    for (int i = 0; i < cars.racerCarsCount(); ++i)
        (cars.GetRacerCar(i)->*act)();
}

// Back to the map, with a word about why.
Task GiveUp(TaskOwner& states)
{
    // RaceRootState calls this from its OnEnter, where a state change would throw, so the change
    // waits a frame. The task belongs to States, which outlives scene loads, and not to the state
    // that is being left.
    co_await NextFrame();
    States::Change<WorldMapRootState>();
    // The map may need its scene loaded first; the message waits until the map is the current
    // state, so that it appears there.
    co_await Until([] { return States::IsCurrent<WorldMapRootState>(); });
    UIModalWindowContext::Show("#race_not_loaded_title", "#race_not_loaded_message", "#ui_ok");
}

void PlayFilm(CutsceneType type, void (*then)())
{
    RaceGameCtx::instance->cutsceneManager->Play(type, RaceGameCtx::SafeGetPlayerCar()->object(), then);
}

void ShowControls(bool show)
{
    if (UIInputControl* controls = DependencyInjector::Resolve<UIInputControl>())
        controls->object().SetActive(show);
}

// The race of RaceContextData in the scene that is loaded: road, drivers, cars, rules. False, and logged, when it cannot be.
bool BuildRace()
{
    const CurrentLevelData& level = *DynamicModelManager::Get<CurrentLevelData>();
    RaceGameCtx::Create(*level.stageMeta, level.trackCustomData);
    RaceGameCtx& context = *RaceGameCtx::instance;
    // On failure the context stays behind half filled; DestroyRace removes it when RaceRootState
    // is left.
    if (!context.InitTrack())
        return false;
    SceneObject& race = NewObject("race");
    RezoAIManager& drivers = race.Add<RezoAIManager>();
    context.aiManager = drivers;
    drivers.Init();
    context.cutsceneManager = race.Add<CutsceneManager>();
    RacingLine& line = race.Add<RacingLine>();
    line.Generate(*context.track);
    context.racingLine = line.spline;
    context.speedMapCalculator.Init(*context.track, *context.stageMeta);
    // Comes last, when the context already holds the track, drivers, cutscenes, racing line and
    // speed map.
    return race.Add<RaceManager>().Init();
}

void DestroyRace()
{
    if (!RaceGameCtx::instance)
        return;
    // Both pointers are tested because BuildRace may have stopped before they were set. The
    // manager and the drivers end, and the event is heard, while the context still exists.
    if (const Ref<RaceManager> manager = RaceGameCtx::instance->raceManager)
        manager->Cleanup();
    if (const Ref<RezoAIManager> drivers = RaceGameCtx::instance->aiManager)
        drivers->Shutdown();
    GlobalEventSystem<AfterRaceFinishedEvent>::Raise({});
    RaceGameCtx::Destroy();
}
}

// Ways in and out

void LoadRace()
{
    // lastStage must be set by now. The level data come before the state change because BuildRace
    // reads them.
    DynamicModelManager::Get<CurrentLevelData>()->Init(*RaceContextData::lastStage, RaceContextData::lastTrackCustomData);
    States::Change<LoadRaceState>();
}

void RestartRace()
{
    // Ending the race can bring in RaceEndState, which sees forceExit and plays no film; the next
    // line then leads on.
    RaceManager::ForceExit();
    States::Change<RaceRestartState>();
}

void LeaveRace()
{
    RaceManager::ForceExit();
    States::Change<WorldMapRootState>();
}

// Loading

void LoadRaceState::OnEnter()
{
    LoadingScreen::Show();
    UIRaceLoadingScreen::ShowCommon();
    Load();
}

void LoadRaceState::OnExit()
{
    LoadingScreen::Hide();
}

Task LoadRaceState::Load()
{
    co_await NextFrame();                              // the player sees the loading picture first
    const std::vector<std::string>& scenes = RaceContextData::lastStage->lightPresets;
    // A stage without scenes and a scene that fails to load both end in GiveUp.
    if (!scenes.empty())
    {
        const auto load = States::InitiateSceneLoading(CurrentLevelData::LevelStableRandom(scenes));
        co_await Loaded(load);
        if (!load->failed)
        {
            NewRootCanvas();
            States::Change<RaceRootState>();
            co_return;
        }
    }
    GiveUp(*States::instance);
}

// The race

void RaceRootState::OnEnter()
{
    BaseGameState::OnEnter();
    const bool built = BuildRace();
    if (!built)
    {
        // The state stays entered until GiveUp changes it, and its OnExit then clears what was
        // built.
        GiveUp(*States::instance);
        return;
    }
    CameraSwitch& cameras = MakeRaceCameras();
    cameras.SetTarget(RaceGameCtx::SafeGetPlayerCar()->baseCar.get());
    SceneObject& controls = NewScreen<UIInputControl>(contextOwner->canvas->object()).object();
    // First among the canvas's children, so that what is added later lies over the controls.
    controls.SetSiblingIndex(0);
    GlobalEventSystem<BeforeRaceStartedEvent>::Raise({});
    Begin();
}

Task RaceRootState::Begin()
{
    // RaceRootState is still being entered when this is called, and a change nested in another
    // throws.
    co_await EndOfFrame();
    States::Change<RaceStartState>();
}

void RaceRootState::OnExit()
{
    BaseGameState::OnExit();
    // The states below have been left by now, so none of them still uses the race.
    DestroyRace();
    Focus::UseKeys(true);
}

void RaceRootState::OnApplicationPause(bool paused)
{
    if (paused && contextOwner)
        contextOwner->HandlePause();
}

void RaceStartState::OnEnter()
{
    ForEachRacer(&RacerCar::StartIntro);
    ShowControls(false);
    CameraSwitch::instance->ActivateRaceCamera();
    CameraSwitch::instance->UpdateView(true);
    ContextOwner::current()->Push<UIStartCountdownPanelContext>();
    // The end of the film, not a timer here, starts the driving. PlayFilm takes a plain function
    // pointer, so the callback captures nothing.
    PlayFilm(CutsceneType::RaceIntro, []
    {
        CameraSwitch::instance->UpdateView(false);
        States::Change<RacePlayState>();
    });
}

void RaceStartState::OnExit()
{
    if (ContextOwner* screens = ContextOwner::current())
        screens->UnsafeRemove<UIStartCountdownPanelContext>();
    // Raised on every way out, also when the player leaves during the intro.
    GlobalEventSystem<CountdownEndsEvent>::Raise({});
}

void RacePlayState::OnEnter()
{
    if (PlayerCarControl* control = DependencyInjector::Resolve<PlayerCarControl>())
        control->SetPlayerCar(RaceGameCtx::SafeGetPlayerCar());
    ContextOwner& screens = *ContextOwner::current();
    screens.Push<UIRaceWindowContext>();               // and the controls
    screens.MakeCurrentSetupUnescapable();
    ForEachRacer(&RacerCar::StartRace);
    RaceGameCtx::instance->raceManager->StartRace();
    // TryChange, because the race may end while another change is under way, when Change would
    // throw.
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([](const RaceEndedEvent&) { States::TryChange<RaceEndState>(); });
}

void RacePlayState::OnExit()
{
    // From here on a RaceEndedEvent can no longer bring in RaceEndState.
    m_raceEnded.End();
    Focus::UseKeys(true);
    if (PlayerCarControl* control = DependencyInjector::Resolve<PlayerCarControl>())
        control->SetPlayerCar(nullptr);
}

void RaceEndState::OnEnter()
{
    ShowControls(false);
    RaceGameCtx::instance->carsManager->ClearTraffic(true);
    // Stands before the forceExit test, so bonuses and unlocks are also handled for a race that
    // was left early.
    if (RaceScores* scores = DynamicModelManager::Get<RaceScores>())
        scores->AddDropBonusesAndUnlockStagesIfPossible();
    const RaceSummary* summary = CurrentSummary();
    if (summary && summary->forceExit)
        return;                                        // who left changes the state next
    CameraSwitch::instance->UpdateView(true);
    PlayFilm(CutsceneType::RaceFinish, [] { States::Change<RaceResultState>(); });
}

void RaceResultState::OnEnter()
{
    ContextOwner& screens = *ContextOwner::current();
    screens.HideStackAndPush<UIRaceResultContext>();
    screens.MakeCurrentSetupUnescapable();
}

void RaceRestartState::OnEnter()
{
    LoadAgain();
}

Task RaceRestartState::LoadAgain()
{
    // By the next frame the old race is destroyed and the change to this state is over, so
    // LoadRace may set the level data and change the state again.
    co_await NextFrame();
    LoadRace();
}
