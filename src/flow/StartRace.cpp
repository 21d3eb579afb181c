/*
 * Runs a single race from the program's options, without the tree of states. StartRaceFromOptions
 * loads the stage and builds the race, RaceCourse leads it from the intro to the finish, and
 * EndRaceFromOptions writes the report and clears up. The raceLog links both ends: while it is
 * null, no race has been started.
 */
#include "flow/StartRace.h"
#include "core/Events.h"
#include "core/Program.h"
#include "core/ProgramOptions.h"
#include "data/StageRecords.h"
#include "data/Tuning.h"
#include "driving/Driving.h"
#include "driving/input/PlayerCarControl.h"
#include "driving/input/UIInputControl.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "flow/RaceReport.h"
#include "flow/RaceStates.h"
#include "persistence/Persistence.h"
#include "race/CurrentLevelData.h"
#include "race/CutsceneManager.h"
#include "race/RaceManager.h"
#include "race/modes/BaseRace.h"
#include "render/CameraSwitch.h"

namespace
{
std::unique_ptr<RaceLog> raceLog;

// Rolls to the start line, races, and ends the program where nobody watches.
class RaceCourse : public Component
{
public:
    bool quitsAtEnd = false;

    void Start() override
    {
        ForEachRacer(&RacerCar::StartIntro);
        // The cars and the rules start together when the intro is over. The callback is a plain
        // function pointer, so it reaches the race through RaceGameCtx.
        Film(CutsceneType::RaceIntro, []
        {
            ForEachRacer(&RacerCar::StartRace);
            Race().StartRace();
        });
        m_ended = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](auto&)
        {
            // Read when the race ends, not when Start runs, so it can be set after the component
            // is added.
            if (quitsAtEnd)
                RequestQuit();
            else
                Film(CutsceneType::RaceFinish, [] {});
        });
    }

private:
    static RaceManager& Race() { return *RaceGameCtx::instance->raceManager; }
    static void Film(CutsceneType type, void (*then)())
    {
        RaceGameCtx::instance->cutsceneManager->Play(type, RaceGameCtx::SafeGetPlayerCar()->object(), then);
    }
    static void ForEachRacer(void (RacerCar::*act)())
    {
        for (int i = 0; i < Race().cars.racerCarsCount(); ++i)
            (Race().cars.GetRacerCar(i)->*act)();
    }

    Subscription m_ended;
};

void TakeControls(PlayerCar& player)
{
    // With the autopilot none of this is made.
    SceneObject& input = NewObject("input");
    input.Add<HardwareManager>();
    input.Add<InputControlManager>();
    input.Add<PlayerCarControl>().SetPlayerCar(&player);
    NewScreen<UIInputControl>(NewObject("controls").Add<Canvas>().object());
}

// False, and logged, when there can be no such race.
bool LoadChosenRace(const ProgramOptions& options)
{
    // Stricter than MakeGame: here a damaged tuning text also prevents the race.
    if (!LoadTables() || !LoadTuning())
        return false;
    const int stageId = options.stage.value_or(500001);
    const StageMetaVask* record = BaseModel::GetById<StageMetaVask>(stageId);
    if (!record || !HasRaceMode(record->stageType))
    {
        LogError(record ? fmt::format("Stage {} is of a kind that cannot be raced yet", stageId) : fmt::format("There is no stage {}", stageId));
        return false;
    }
    RaceContextData::RememberRace(*record, record->raceChainId, RaceType::Race);
    // A copy, so that a seed from the options does not alter the table's record; static, so that
    // pointers to it stay valid after the return.
    static StageMetaVask stage;
    stage = *record;
    stage.levelSeed = options.seed.value_or(stage.levelSeed);

    SceneObject& services = NewObject("services");
    services.Add<SaveDataProxy>();
    services.Add<DynamicModelManager>();
    // Has to come before LoadScene, or the services would go with the old scene.
    KeepAcrossLoads(services);
    DynamicModelManager::Get<CurrentLevelData>()->Init(stage, {});
    if (options.seed)
    {
        // Seeded before the scene is picked and the race built, so that random draws from here on
        // start from the given seed.
        Random::Seed(*options.seed);
        CurrentLevelData::SaveStableRandom();
    }
    LoadScene(CurrentLevelData::LevelStableRandom(stage.lightPresets));
    // Carries out the load now instead of in a later frame, because BuildRace needs the scene at
    // once.
    ApplySceneLoads();
    return BuildRace();
}
}

void StartRaceFromOptions(const ProgramOptions& options)
{
    // The log stays null, which makes EndRaceFromOptions return 1.
    if (!LoadChosenRace(options))
        return RequestQuit();
    GlobalEventSystem<BeforeRaceStartedEvent>::Raise({});
    raceLog = std::make_unique<RaceLog>();
    NewObject("course").Add<RaceCourse>().quitsAtEnd = options.HasStepClock();
    MakeRaceCameras().SetTarget(RaceGameCtx::SafeGetPlayerCar()->baseCar.get());
    if (!options.autopilot)
        TakeControls(*RaceGameCtx::SafeGetPlayerCar());
    RestartPlayTime();
}

int EndRaceFromOptions(const ProgramOptions& options)
{
    if (!raceLog)
        return 1;
    int exitCode = 0;
    // An empty path means no report and exit code 0. A failed write gives 1, but the race is still
    // cleared up below.
    if (!options.report.empty() && !raceLog->Write(options.report))
    {
        LogError(fmt::format("Cannot write the report {}: is its folder there and writable?", options.report));
        exitCode = 1;
    }
    raceLog = nullptr;
    DestroyRace();
    return exitCode;
}
