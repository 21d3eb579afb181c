/*
 * Takes a race from loading to result as a chain of game states. LoadRaceState prepares and loads
 * the scene, RaceRootState builds the race and takes it apart on exit, and in between the start,
 * play and end states are moved on by the intro film, RaceEndedEvent and the finish film. They
 * share RaceContextData, which must know the race before loading begins, and RaceGameCtx, which
 * BuildRace creates and DestroyRace removes. SceneReload shows the loading picture and then sends
 * the player down the same path again.
 */
#include "raceui/RaceStates.h"
#include "audio/Audio.h"
#include "audio/MusicPlayer.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/WorldMapRootState.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/DependencyInjector.h"
#include "core/FloatingOrigin.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "driving/Driving.h"
#include "driving/input/InputControlManager.h"
#include "driving/input/PlayerCarControl.h"
#include "driving/input/UIInputControl.h"
#include "economy/boosters/BoostersManager.h"
#include "economy/fuel/FuelService.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/ui/controls/Focus.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"
#include "flow/widgets/TexturePreloader.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "multiplayer/screens/UIMultiplayerRaceContext.h"
#include "multiplayer/screens/UIRaceResultsMultiplayer.h"
#include "persistence/Persistence.h"
#include "race/CurrentLevelData.h"
#include "race/CutsceneManager.h"
#include "race/RaceEvents.h"
#include "race/RaceManager.h"
#include "race/RacePreparation.h"
#include "race/RaceScores.h"
#include "race/modes/BaseRace.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceUI.h"
#include "raceui/UIFreeRideRaceOverlayContext.h"
#include "raceui/freerace/UIFreeRaceContext.h"
#include "raceui/results/UIRaceResultsDetailed.h"
#include "render/CameraSwitch.h"
#include "render/MainRender.h"
#include "render/RealtimeReflections.h"
#include "render/TrackRender.h"
#include "services/AdsManager.h"
#include "services/Analytics.h"
#include "services/Statistics.h"
#include "timedevents/TimedEventView.h"
#include "track/course/RacingLine.h"

namespace
{
// Takes a method of the car, so that one loop serves both StartIntro and StartRace. The context
// and its cars must exist.
void ForEachRacer(void (RacerCar::*act)())
{
    const CarsManager& cars = *RaceGameCtx::instance->carsManager;
    for (int i = 0; i < cars.racerCarsCount(); ++i)
        (cars.GetRacerCar(i)->*act)();
}

// Back to the map, with a word about why.
Task GiveUp(TaskOwner& states)
{
    // Callers may still be inside a state's OnEnter; the change to the map has to wait until that
    // is over.
    co_await NextFrame();
    WorldMapRootState::OpenWorldMap([] { UIModalWindowContext::Show("#race_not_loaded_title", "#race_not_loaded_message", "#ui_ok"); });
}

// Needs a race with a player car. What is passed as then carries the states onward when the film
// is done: to play after the intro, to the result after the finish.
void PlayFilm(CutsceneType type, std::function<void()> then)
{
    RaceGameCtx::instance->cutsceneManager->Play(type, RaceGameCtx::SafeGetPlayerCar()->object(), std::move(then));
}

void ShowControls(bool show)
{
    if (UIInputControl* controls = DependencyInjector::Resolve<UIInputControl>())
        controls->object().SetActive(show);
}

// The race of RaceContextData in the scene that is loaded: road, drivers, cars, rules. False, and logged, when it cannot be.
bool BuildRace()
{
    // Must have been filled by Init before, in LoadRace or BuildRaceForFilm, since the stage is
    // dereferenced right away.
    const CurrentLevelData& level = *DynamicModelManager::Get<CurrentLevelData>();
    RaceGameCtx::Create(*level.stageMeta, level.trackCustomData);
    RaceGameCtx& context = *RaceGameCtx::instance;
    TrackRender::CreateInstance();
    RealtimeReflections::CreateInstance();
    // What exists by now is not undone here. DestroyRace does that, and it copes with a missing
    // manager or missing drivers.
    if (!context.InitTrack())
        return false;
    // Only a message; the race is built all the same.
    if (const StageMetaVask& stage = *context.stageMeta; RaceContextData::IsFreeRace() && stage.levelSeed == 0)
        LogError(fmt::format("[Free Race] The value of 'seed' must be greater than 0 to ensure a stable run for the ghost. "
                             "Current Stage: {}, Path: {}", stage.id(), stage.levelResourcePath));
    SceneObject& race = NewObject("race");
    RezoAIManager& drivers = race.Add<RezoAIManager>();
    context.aiManager = drivers;
    drivers.Init();
    context.cutsceneManager = race.Add<CutsceneManager>();
    // A racing line that the scene brings along is preferred, else the race gets one of its own.
    // Either is generated from the track.
    RacingLine* ofScene = FindComponent<RacingLine>();
    RacingLine& line = ofScene ? *ofScene : race.Add<RacingLine>();
    line.Generate(*context.track);
    context.racingLine = line.spline;
    context.speedMapCalculator.Init(*context.track, *context.stageMeta);
    // RacePlayState applies them to the player's car later, once the race starts.
    BoostersManager::SwitchSelectedBoostersToActive();
    // Comes last, when track, drivers, racing line and speed map are already in the context.
    return race.Add<RaceManager>().Init();
}

// Only a race that could be built counts. What was paid for it is spent from now on, also if the game is killed on the way.
void CountTry()
{
    FuelService::OnRaceBegan();
    Service<SaveDataProxy>().WriteSoon();
    Statistics::IncreaseNumberOfRacesPlayed();
    Statistics::SetCurrentStageMode(ActiveScene().name);
    Statistics::stageSaves().AddOneTry(RaceContextData::lastStageId());
    // A special race is counted twice, under its stage and under its type.
    if (RaceContextData::IsLastRaceSpecial())
        Statistics::stageSaves().AddSpecialOneTry(RaceContextData::lastRaceType);
}

// Chases and the league have lists of their own. Else the road's name begins with that of its list: "Levels/ParisRiver" plays
// "Paris". A race that is tried again goes on with the song that is on.
void PlayRaceMusic(const StageMetaVask& stage)
{
    // Without a slash rfind gives npos, and npos + 1 is 0, so the whole path is taken.
    std::string list = stage.levelResourcePath.substr(stage.levelResourcePath.rfind('/') + 1);
    if (Info(stage.stageType).isPursuit)
        list = "Pursuit";
    if (stage.stageType == StageType::Multiplayer)
        list = "League";
    // Cuts one letter from the end until a playlist is accepted, so the longest fitting name wins:
    // "ParisRiver" reaches "Paris" at the sixth try. When nothing fits, the list runs empty and
    // the loop ends without a choice.
    while (!list.empty() && !Service<MusicPlayer>().SetPlaylist(list, true))
        list.pop_back();
}

// The way back to the chapter, and whoever has something to say. Both wait for the result, but are saved together with the win:
// a kill during the film would take the story's end from the player.
void QueueWhatFollows(bool isWin)
{
    const bool isLesson = CampaignsIds::IsTutorial(RaceContextData::lastStage->raceChainId), isLastStage = ChapterManager::IsLastStage();
    // Nothing is queued after lessons, timed events and multiplayer races, nor after a chapter's
    // last stage when it was driven as a MonoRace.
    if (isLesson || RaceContextData::IsTimedEvent() || RaceContextData::IsMultiplayer() ||
        (isLastStage && RaceContextData::lastRaceType == RaceType::MonoRace))
        return;
    // After a chapter's end the way on is the newest chapter, which its reward will have opened by then.
    const bool endsChapter = isLastStage && CampaignsIds::IsStoryCampaign(RaceContextData::lastCampaignId);
    if (isWin)
        GameNotifyManager::Add<GameEvent_ShowRaceChainWindow>(endsChapter ? -1 : RaceContextData::lastStageId(), RaceContextData::lastCampaignId);
    if (isWin || !(RaceContextData::IsFreeRace() || RaceContextData::IsFreeRide()))       // which nobody loses
        GameStoryManager::ProcessCampaignRaceFinished(*RaceContextData::lastStage, isWin);
}

void ShowLoadingPicture()
{
    LoadingScreen::Show();
    // LoadRaceState also comes here when no stage is remembered, just before it gives up.
    if (RaceContextData::lastStage)
        UIRaceLoadingScreen::ShowCommon();
    if (RaceContextData::IsMultiplayer())
        UIRaceLoadingScreen::ShowMultiplayer();
}

// May run twice for one race, first when a scene begins to load and again when RaceRootState
// exits. The second call finds no context and returns.
void DestroyRace()
{
    if (!RaceGameCtx::instance)
        return;
    if (const Ref<RaceManager> manager = RaceGameCtx::instance->raceManager)
        manager->Cleanup();
    if (const Ref<RezoAIManager> drivers = RaceGameCtx::instance->aiManager)
        drivers->Shutdown();
    RealtimeReflections::DeleteInstance();
    TrackRender::DestroyInstance();
    // Raised while the context still exists, so listeners can read the race one last time.
    // Destroying the context has to stay the final step.
    GlobalEventSystem<AfterRaceFinishedEvent>::Raise({});
    RaceGameCtx::Destroy();
}
}

// Ways in and out

void LoadRace()
{
    // BuildRace reads the stage from CurrentLevelData, so it is filled before the state changes.
    // Without a remembered stage the change happens anyway, and LoadRaceState logs the error and
    // leads back to the map.
    if (RaceContextData::lastStage)
        DynamicModelManager::Get<CurrentLevelData>()->Init(*RaceContextData::lastStage, RaceContextData::lastTrackCustomData);
    States::Change<LoadRaceState>();
}

void LoadChosenRace()
{
    // Behind a result the old race is still standing, so the way goes through a state that covers
    // it with the loading picture first. From elsewhere loading can begin at once.
    if (States::IsCurrent<RaceResultState>())
        States::Change<RaceReloadState>();
    else
        LoadRace();
}

void RestartRace()
{
    ForceExitAndChangeState<RaceRestartState>();
}

void LeaveRace()
{
    ForceExitAndChangeState<WorldMapRootState>();
}

// Does in one call what the loading, root and start states spread over several frames, but loads
// no scene, counts no try and never goes on to play. The stage is remembered as a story race, so
// code that asks RaceContextData gets an answer.
bool BuildRaceForFilm(const StageMetaVask& stage)
{
    RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(stage), CampaignsIds::STORY);
    DynamicModelManager::Get<CurrentLevelData>()->Init(stage, {});
    // No frame passes between these steps, so the loading picture is moved by hand after each one.
    for (const auto& step : StepsBeforeRace(stage, CarSelection::GetRaceSelectedCarId()))
    {
        step();
        LoadingScreen::KeepMoving();
    }
    // After a failure the parts built so far remain until DestroyRaceForFilm is called.
    if (!BuildRace())
        return false;
    GlobalEventSystem<BeforeRaceStartedEvent>::Raise({});
    ForEachRacer(&RacerCar::StartIntro);
    CameraSwitch& cameras = MakeRaceCameras();
    cameras.SetTarget(RaceGameCtx::SafeGetPlayerCar()->baseCar.get());
    cameras.ActivateRaceCamera();
    cameras.UpdateView(true);
    return true;
}

void DestroyRaceForFilm()
{
    DestroyRace();
}

// Loading

void LoadRaceState::OnEnter()
{
    // Load sets this once the scene is there. OnExit reads it to leave the loading picture up for
    // RaceRootState, which hides it when the race is built.
    m_leadsToRace = false;
    ShowLoadingPicture();
    Load();
}

void LoadRaceState::OnExit()
{
    if (!m_leadsToRace)
        LoadingScreen::Hide();
}

Task LoadRaceState::Load()
{
    co_await NextFrame();                              // the player sees the loading picture first
    const StageMetaVask* stage = RaceContextData::lastStage;
    if (!stage)
        LogError("A race was to be loaded, but none is remembered: call RaceContextData::RememberRace first");
    else if (!stage->lightPresets.empty())
    {
        constexpr float shareOfSteps = 0.7f;           // of the bar; scene, road and rules come in one frame after them
        const std::string scene = CurrentLevelData::LevelStableRandom(stage->lightPresets);
        const auto steps = StepsBeforeRace(*stage, CarSelection::GetRaceSelectedCarId());
        // A frame follows each step so that the bar can be drawn. With seven steps it stands at
        // 0.1 after the first and at 0.7 after the last.
        for (size_t done = 0; done < steps.size();)
        {
            steps[done]();
            LoadingScreen::SetProgress(shareOfSteps * float(++done) / float(steps.size()));
            co_await NextFrame();
        }
        const auto load = States::InitiateSceneLoading(scene);
        LoadingScreen::SetProgress(shareOfSteps);
        co_await Loaded(load);
        if (!load->failed)
        {
            NewRootCanvas();
            // Set before the change of state, because OnExit looks at it.
            m_leadsToRace = true;
            States::Change<RaceRootState>();
            co_return;
        }
    }
    // Reached when no stage is remembered, when it has no light presets, or when its scene failed
    // to load.
    GiveUp(*States::instance);
}

// The race

void RaceRootState::OnEnter()
{
    BaseGameState::OnEnter();
    m_sceneGoes = States::SceneLoadingEvent.Subscribe(DestroyRace);
    if (!BuildRace())
    {
        // LoadRaceState left the picture up in the belief that a race would follow, so it has to
        // be hidden here as well.
        LoadingScreen::Hide();
        GiveUp(*States::instance);
        return;
    }
    CameraSwitch& cameras = MakeRaceCameras();
    cameras.SetTarget(RaceGameCtx::SafeGetPlayerCar()->baseCar.get());
    if (Focus::LastDevice() == MenuDevice::Gamepad && InputControlManager::IsGamepadConnected())
        InputControlManager::SelectControlProfile(SteeringType::Gamepad);      // so the start shows its buttons, not the keys
    SceneObject& controls = NewScreen<UIInputControl>(contextOwner->canvas->object()).object();
    controls.SetSiblingIndex(0);
    CountTry();
    GlobalEventSystem<BeforeRaceStartedEvent>::Raise({});
    LoadingScreen::Hide();
    Begin();
}

Task RaceRootState::Begin()
{
    // This state's OnEnter must be finished before the next change of state.
    co_await EndOfFrame();
    States::Change<RaceStartState>();
    co_await NextFrame();                              // lamps have their glow by now, and the loading picture still hides the race
    // Walks over a copy, so a change to the scene's own list of roots during preloading does not
    // upset the loop.
    for (const SceneObject* root : std::vector(ActiveScene().roots()))
        TexturePreloader::PreloadObject(*root);        // also what waits in pools, and effects that nothing has set off yet
    TexturePreloader::PreloadScreen();
    if (TrackRender* render = TrackRender::instance())             // null when the player has left again
        render->Prepare(LoadingScreen::KeepMoving);
}

void RaceRootState::OnExit()
{
    m_sceneGoes.End();
    BaseGameState::OnExit();
    DestroyRace();
}

void RaceRootState::OnApplicationPause(bool paused)
{
    // Only going away matters; coming back does not resume anything here.
    if (paused && contextOwner)
        contextOwner->HandlePause();
}

void RaceStartState::OnEnter()
{
    // Gathers whether the window lost focus during the countdown; RacePlayState reads it when it
    // enters.
    hasPlayerLeft = false;
    ForEachRacer(&RacerCar::StartIntro);
    ShowControls(false);
    CameraSwitch::instance->ActivateRaceCamera();
    CameraSwitch::instance->UpdateView(true);
    ContextOwner::current()->Push<UIStartCountdownPanelContext>();
    // The film's length decides when the race begins, since its end is what changes to
    // RacePlayState.
    PlayFilm(CutsceneType::RaceIntro, []
    {
        CameraSwitch::instance->UpdateView(false);
        States::Change<RacePlayState>();
    });
    GlobalEventSystem<StageStartedEvent>::Raise({RaceContextData::raceMetaWrapper.get()});
}

void RaceStartState::OnExit()
{
    if (ContextOwner* screens = ContextOwner::current())
        screens->UnsafeRemove<UIStartCountdownPanelContext>();
    // Raised on every exit, also when the player leaves before the film has ended.
    GlobalEventSystem<CountdownEndsEvent>::Raise({});
}

// Behind the loading picture a frame may take seconds, as if the computer had slept.
void RaceStartState::OnApplicationFocus(bool focused)
{
    // Once set it stays set: regaining focus before the start does not clear it.
    hasPlayerLeft |= !focused && !LoadingScreen::isShown();
}

void RacePlayState::OnEnter()
{
    // The player's car answers to the controls from here until OnExit takes it away again.
    if (PlayerCarControl* control = DependencyInjector::Resolve<PlayerCarControl>())
        control->SetPlayerCar(RaceGameCtx::SafeGetPlayerCar());
    ContextOwner& screens = *ContextOwner::current();
    UIRaceWindowContext& display = screens.Push<UIRaceWindowContext>();    // and the controls
    if (RaceContextData::IsStageType(StageType::Free))
        screens.Push<UIFreeRaceContext>();
    if (RaceContextData::IsStageType(StageType::FreeRide))
        screens.Push<UIFreeRideRaceOverlayContext>();
    if (RaceContextData::IsStageType(StageType::Multiplayer))
        screens.Push<UIMultiplayerRaceContext>();
    screens.MakeCurrentSetupUnescapable();
    RaceGameCtx::instance->raceManager->BeforeRaceInit();
    ForEachRacer(&RacerCar::StartRace);
    RaceGameCtx::instance->raceManager->StartRace();
    PlayRaceMusic(*RaceGameCtx::instance->stageMeta);
    BoostersManager::ApplyBoostersIfAny(*RaceGameCtx::SafeGetPlayerCar());
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([](const RaceEndedEvent&) { States::TryChange<RaceEndState>(); });
    RezoAnalyticsEventHandler::OnRaceStart();
    // The display did not exist yet when focus was lost during the countdown, so it is told now.
    if (!WindowHasFocus() || States::State<RaceStartState>()->hasPlayerLeft)
        display.OnApplicationFocus(false);
}

void RacePlayState::OnExit()
{
    // Ended first, so that a late event cannot ask for RaceEndState again.
    m_raceEnded.End();
    if (PlayerCarControl* control = DependencyInjector::Resolve<PlayerCarControl>())
        control->SetPlayerCar(nullptr);
}

void RaceEndState::OnEnter()
{
    if (FloatingOrigin* origin = FloatingOrigin::instance())
        origin->SetEnabled(false);
    RaceGameCtx::instance->carsManager->ClearTraffic(true);
    // Bonuses and unlocked stages come before WriteSoon below, so that save can hold them.
    if (RaceScores* scores = DynamicModelManager::Get<RaceScores>())
        scores->AddDropBonusesAndUnlockStagesIfPossible();
    RezoAnalyticsEventHandler::OnRaceEnd();
    if (const FreeRaceInfo* race = RaceContextData::freeRaceInfo())
        RezoAnalyticsEventHandler::OnFreeRaceResult(race->order(), race->progressValue, race->progressMax(), race->isNewRecord);
    ShowControls(false);
    // A race that was left gets no film and no result, and nothing is queued for it.
    // ForceExitAndChangeState moves on as soon as ForceExit returns.
    if (RaceSummary::current->forceExit)
        return ContextOwner::current()->ClearAll();    // who left changes the state next
    QueueWhatFollows(RaceSummary::current->isCompletionSuccessful);
    Service<SaveDataProxy>().WriteSoon();
    CameraSwitch::instance->UpdateView(true);
    PlayFilm(CutsceneType::RaceFinish, [this] { ShowResult(); });
}

Task RaceEndState::ShowResult()
{
    // Lets the film return from its callback before the screens are cleared and the state changes.
    co_await NextFrame();
    ContextOwner* screens = ContextOwner::current();
    screens->ClearAll();
    InputControlManager::LetHandsRest(1, 0.5f);
    // When this returns true, the tutorial decides what comes next and no result is shown.
    if (!TutorialHelper::ProcessEndRace(screens, RaceSummary::current->isCompletionSuccessful))
        States::Change<RaceResultState>();
}

void RaceResultState::OnEnter()
{
    // A timed event saves its result before showing its own page, and skips both the ads and the
    // usual result screens.
    if (RaceContextData::IsTimedEvent())
    {
        TimedEvents::RaceFinishAndSaveResult(*RaceSummary::current);
        return TimedEventView::ShowRaceResult(*ContextOwner::current());
    }
    if (!RaceContextData::IsMultiplayer() && RaceSummary::current->isCompletionSuccessful)
        AdsManager::ProcessRaceWin();
    ContextOwner& screens = *ContextOwner::current();
    if (RaceContextData::IsMultiplayer())
        screens.Push<UIRaceResultsMultiplayer>();
    else
        screens.Push<UIRaceResultsDetailed>();
    screens.MakeCurrentSetupUnescapable();
}

// The car rolls on behind the numbers, but steps back behind the music. It falls silent behind a page that hides it.
void RaceResultState::OnUpdate()
{
    constexpr float quiet = 0.12f, fade = 3;           // share; seconds from full volume to none
    // Unscaled time keeps the fade going while game time stands still. From full volume to 0.12 it
    // takes 0.88 of three seconds, about 2.6; from there to silence another 0.36.
    m_worldVolume = MoveTowards(m_worldVolume, MainRender::isPaused ? 0 : quiet, Time::UnscaledDelta() / fade);
    SoundManagerFmod::SetWorldVolume(m_worldVolume);
}

void RaceResultState::OnExit()
{
    // Resets the remembered volume too, so the next result fades from full volume again.
    SoundManagerFmod::SetWorldVolume(m_worldVolume = 1);
}

// Once more

void SceneReload::OnEnter()
{
    ShowLoadingPicture();                              // the race behind it is taken apart
    LoadSoon();
}

void SceneReload::OnExit()
{
    // If LoadRaceState comes next, its OnEnter shows the picture again.
    LoadingScreen::Hide();
}

Task SceneReload::LoadSoon()
{
    // LoadRace must not run inside a change of state, and the loading picture needs a frame to
    // appear before the work starts.
    co_await NextFrame();
    co_await NextFrame();
    if (isCurrent())                                   // else the way leads elsewhere by now
        LoadRace();
}

// Entered from RestartRace, after the running race was given up; only the report differs from a
// retry.
void RaceRestartState::OnPostEnter()
{
    RezoAnalyticsEventHandler::OnRaceRestart();
}

// Entered from LoadChosenRace while the last race's result is still on.
void RaceReloadState::OnPostEnter()
{
    RezoAnalyticsEventHandler::OnRaceRetry();
}
