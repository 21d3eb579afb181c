/*
 * Runs a single race chosen by the program options and turns its outcome into an exit code.
 * Starting makes the game, checks the stage, hands a copy of it to the race context, sets up the
 * watcher held in course and then loads the race. The watcher's log becomes the report when the
 * race is over. Ending relies on course, so it must follow a start that got past making it.
 */
#include "app/StartRace.h"
#include "app/Program.h"
#include "app/ProgramOptions.h"
#include "app/RaceReport.h"
#include "app/StartGame.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/records/StageRecords.h"
#include "engine/Log.h"
#include "engine/device/Window.h"
#include "race/CurrentLevelData.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include "race/modes/BaseRace.h"
#include "raceui/RaceFlow.h"

namespace
{
// Watches the race from its first step on, and ends the program with it where nobody else watches.
struct Course
{
    // Null until a race begins, which Report takes as not raced.
    std::unique_ptr<RaceLog> log;
    bool quitsAtEnd = false;
    Subscription begun, ended, left;

    explicit Course(bool quits) : quitsAtEnd(quits)
    {
        begun = GlobalEventSystem<BeforeRaceStartedEvent>::Subscribe([this](auto&)
        {
            // A race begun again replaces the log, so the report covers the latest one.
            log = std::make_unique<RaceLog>();
            RestartPlayTime();
        });
        ended = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](auto&) { Quit(); });
        left = States::EnterToNewStateEvent.Subscribe([this](BaseState&)
        {
            if (States::IsCurrent<WorldMapRootState>())    // the race could not be loaded
                Quit();
        });
    }

    void Quit() const
    {
        if (quitsAtEnd)
            RequestQuit();
    }
};
std::unique_ptr<Course> course;
}

void StartRaceFromOptions(const ProgramOptions& options)
{
    MakeGame(false, false, options.driven ? options.driven->editTables : nullptr);
    const int stageId = options.stage.value_or(500001);
    const StageMetaVask* record = BaseModel::GetById<StageMetaVask>(stageId);
    if (!record || !HasRaceMode(record->stageType))
        throw std::runtime_error(record ? fmt::format("stage {} is of a kind that cannot be raced yet", stageId) : fmt::format("there is no stage {}", stageId));
    // A copy, so that the seed set below does not change the shared record.
    static StageMetaVask stage;                            // the screens behind the finish still read it
    stage = *record;
    stage.levelSeed = options.seed.value_or(stage.levelSeed);
    const int ofChain = CampaignsIds::ChapterIdToCampaignIdFast(stage.raceChainId);
    const int campaignId = ofChain == CampaignsIds::INVALID ? CampaignsIds::STORY : ofChain;       // the lessons are in none
    const RaceType type = Info(stage.stageType).isModeOfItsOwn ? RaceTypeOfCampaign(campaignId) : RaceType::Race;
    RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(stage, type), campaignId);
    // Made before LoadRace, so that it hears both the start of the race and a failed load that
    // leads to the map.
    course = std::make_unique<Course>(options.HasStepClock());
    CurrentLevelData::attemptsRepeat = options.seed.has_value();
    LoadRace();
    if (options.seed)
    {
        // Seeded once LoadRace has returned, so that numbers drawn during that call cannot shift
        // the sequence.
        Random::Seed(*options.seed);
        CurrentLevelData::SaveStableRandom();
    }
}

// Whether it was raced, and told to whoever asked.
static bool Report(const RaceLog* log, const std::string& file)
{
    // A log alone counts as success here: with no file name given, a race that began yields true
    // and exit code 0, while a missing log yields false and 1.
    if (!log || file.empty() || !RaceGameCtx::instance)    // never begun, nobody asked, or left for the map
        return log;
    if (log->Write(file))
        return true;
    LogError(fmt::format("Cannot write the report {}: is its folder there and writable?", file));
    return false;
}

int EndRaceFromOptions(const ProgramOptions& options)
{
    // The log belongs to course, so it is reported before course goes. Course goes before EndGame,
    // so that its handlers do not run while the states are being left.
    const bool isTold = Report(course->log.get(), options.report);
    course = nullptr;
    EndGame(options);
    return isTold ? 0 : 1;
}
