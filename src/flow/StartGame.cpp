/*
 * Builds the game and enters the map. MakeGame loads the tables, puts the services on one object
 * that survives scene loads, and makes the tree of states; StartGame then makes the first change,
 * and EndGame leaves all states again.
 */
#include "flow/StartGame.h"
#include "core/ProgramOptions.h"
#include "core/TimeSyncer.h"
#include "core/TimeTracker.h"
#include "data/ContentCache.h"
#include "data/ContentUpdate.h"
#include "data/Database.h"
#include "data/LocDB.h"
#include "data/Tuning.h"
#include "driving/input/PlayerCarControl.h"
#include "driving/input/InputControlManager.h"
#include "engine/Scene.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "flow/GameManager.h"
#include "flow/LoadSceneState.h"
#include "flow/NavigationHistoryManager.h"
#include "flow/RaceStates.h"
#include "flow/WorldMapRootState.h"
#include "persistence/Persistence.h"
#include "persistence/UserSettings.h"
#include "race/DynamicModel.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"

static void AddStates()
{
    States& states = NewObject("States").Add<States>();
    // Only the map names a scene, so a change to it may load one first; the others are entered in
    // whatever scene is there.
    states.AddState<WorldMapRootState>(nullptr, WorldMapRootState::sceneName);
    states.AddState<LoadRaceState>();
    states.AddState<LoadTutorialRaceState>();
    states.AddState<RaceReloadState>();
    states.AddState<RaceRestartState>();
    // Start, play, end and result hang below this state. Moving between them keeps it entered, and
    // with it the race it has built.
    RaceRootState& race = states.AddState<RaceRootState>();
    race.disableAllocActions = true;
    for (BaseState* state : std::initializer_list<BaseState*>{&states.AddState<RaceStartState>(&race), &states.AddState<RacePlayState>(&race)})
        state->disableAllocActions = true;
    states.AddState<RaceEndState>(&race);
    states.AddState<RaceResultState>(&race);
    states.AddPopupState<LoadSceneState>();
    states.AddPopupState<WaitGOState>();
}

// Without its files the game has no texts and no font of its own, so the desktop tells it.
static void TellFilesAreMissing()
{
    ShowMessageBox(DeviceLanguage() == "Russian" ? "Файлы игры отсутствуют или повреждены. Установите её заново."
                                                 : "The game's files are missing or damaged. Please install it again.");
}

void MakeGame()
{
    if (!LoadTables())
    {
        TellFilesAreMissing();
        // Nothing has been made yet at this point, so there is nothing to undo.
        throw std::runtime_error("the game's own tables are missing or damaged; install it again");
    }
    LoadTuning();                                      // logs a damaged text; the game starts with the defaults
    // Must precede the first change, which asks for this scene by name.
    RegisterScene(WorldMapRootState::sceneName, WorldMapRootState::BuildScene);
    SceneObject& services = NewObject("services");
    // Without this the first scene load would take the services away.
    KeepAcrossLoads(services);
    services.Add<SaveDataProxy>();
    services.Add<TimeTracker>();
    services.Add<TimeSyncer>();
    services.Add<UserSettings>();
    ApplyDownloadedContent();
    LocDB::Instance().SetInitLang();
    services.Add<QualityManager>();
    services.Add<MainRender>();
    services.Add<DynamicModelManager>();
    services.Add<GameManager>();
    services.Add<NavigationHistoryManager>();
    services.Add<HardwareManager>();
    services.Add<InputControlManager>();
    services.Add<PlayerCarControl>();
    AddStates();
}

void StartGame(const ProgramOptions& options)
{
    // Runs before MakeGame, which loads the tables and applies downloaded content.
    if (options.IsForPlayer())
        UpdateContent();
    MakeGame();
    // MakeGame leaves the root current, and RootState::OnUpdate throws, so this has to follow
    // before the next update.
    States::Change<WorldMapRootState>();
}

int EndGame(const ProgramOptions&)
{
    // Every entered state gets its OnExit, the topmost first, so a race under way is destroyed
    // too. No update may follow.
    States::Change<RootState>();
    return 0;
}
