// The whole game without a window: from the map to the road and back.
#include "flow/Game.h"
#include "app/StartGame.h"
#include "campaign/Campaign.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/records/StageRecords.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Resources.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"
#include "garage/Garage.h"
#include "race/RaceSummary.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "support/Folder.h"
#include "support/Stages.h"

TEST_CASE_FIXTURE(Game, "a race from the map to its result, and once more")
{
    REQUIRE(States::IsCurrent<WorldMapState>());
    StartStage();
    CHECK(RunUntil<RacePlayState>(6));
    CHECK(RunUntil<RaceEndState>(200));
    CHECK(RaceSummary::current->timeSpent > 30);
    RaceSummary::current->isCompletionSuccessful = false;      // only a loss offers another try
    CHECK(RunUntil<RaceResultState>(10));
    Press("skip");
    Press("again");
    Press("start");
    CHECK(RunUntil<RaceReloadState>(3));
    CHECK(LoadingScreen::isShown());                   // nobody sees how the race is taken apart
    CHECK(RunUntil<RacePlayState>(6));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Game, "the player may leave or restart at any moment")
{
    // The time is spent twice, before the restart and again before leaving, so both orders come at
    // five different moments, from 0.02 s after the start up to 7 s.
    for (const float after : {0.02f, 0.1f, 2.0f, 4.5f, 7.0f})
    {
        CAPTURE(after);
        StartStage();
        Run(after);
        RestartRace();
        Run(after);
        LeaveRace();
        CHECK(RunUntil<WorldMapState>(2));
        // The race's context has to go with it, or the next round would start on top of its
        // remains.
        CHECK(RaceGameCtx::instance == nullptr);
        Run(0.1f);
    }
    CHECK(errors == 0);
}

TEST_CASE("cars take no further step once their race has been left")
{
    Game game({.autopilot = true, .stage = FirstStage(StageType::Drift)});   // whose autopilot asks the race in each step
    REQUIRE(game.RunUntil<RaceResultState>(200));
    // Since the click comes before the steps of its frame, those steps run when the race has
    // already been left. A car that still moved would ask a race that is gone.
    game.Press("skip", MenuDevice::Mouse);
    game.Press("leave", MenuDevice::Mouse);            // a click is heard before the frame's steps
    CHECK(game.RunUntil<WorldMapState>(2));
    CHECK(game.errors == 0);
}

TEST_CASE_FIXTURE(Game, "the pause leads back, again and out")
{
    StartStage();
    REQUIRE(RunUntil<RacePlayState>(6));
    // Every way out tried below, by resume, restart and exit, has to bring the time scale back to
    // 1 itself, or whatever follows would stand still.
    const auto pause = [this]
    {
        Press("pauseButton");
        Run(0.5f);
        CHECK(Time::GetTimeScale() == 0);
    };
    pause();
    Press("resume");
    Run(2);
    CHECK(Time::GetTimeScale() == 1);
    pause();
    Press("restart");
    Press("start");
    CHECK(RunUntil<RaceRestartState>(3));
    CHECK(RunUntil<RacePlayState>(8));
    CHECK(Time::GetTimeScale() == 1);
    pause();
    Press("exit");
    CHECK(RunUntil<WorldMapState>(2));
    CHECK(Time::GetTimeScale() == 1);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Game, "a race without a road ends in a word and the map")
{
    // A copy, so the stage in the table keeps its scenes and path while they are spoilt here.
    StageMetaVask stage = *BaseModel::GetById<StageMetaVask>(500001);
    // No scene at all, a name that nobody registered, and the map's own scene, which can be loaded
    // but has no road.
    for (const std::vector<std::string>& scenes : {std::vector<std::string>{}, {"Nowhere"}, {WorldMapRootState::sceneName}})
    {
        stage.lightPresets = scenes;
        stage.levelResourcePath = "Levels/Nowhere";
        RaceContextData::RememberRace(stage, 5000, RaceType::Race);
        LoadRace();
        // The map is still the current state right after LoadRace. Without this step RunUntil
        // could find it at once and prove nothing about the way back.
        Step();
        CHECK(RunUntil<WorldMapState>(6));
        CHECK(ContextOwner::current()->IsActive<UIModalWindowContext>());
    }
}

TEST_CASE_FIXTURE(Game, "a race without the player's car ends in a word and the map; one without rival cars starts")
{
    std::string error;
    // The table stays empty for both races. The first ends because there is no car 777, the second
    // starts with car 36, and the player is its one racer.
    REQUIRE(TableOf<RivalCarMetaVask>().Overwrite(R"({"m_database":[]})", error));
    RaceContextData::RememberRace(*BaseModel::GetById<StageMetaVask>(500001), 5000, RaceType::Race);
    CarSelection::SetRaceSelectedCarId(777);
    LoadRace();
    Step();
    CHECK(RunUntil<WorldMapState>(6));
    CHECK(ContextOwner::current()->IsActive<UIModalWindowContext>());

    CarSelection::SetRaceSelectedCarId(36);
    LoadRace();
    REQUIRE(RunUntil<RacePlayState>(6));
    CHECK(RaceGameCtx::instance->racers.size() == 1);
    // Unlike most races here, these are expected to complain, so the count has a lower bound
    // instead of being 0.
    CHECK(errors >= 2);
}

TEST_CASE_FIXTURE(Game, "keys alone choose a race and a car, and lead back from the result")
{
    CarServiceManager::TrySetCarPurchased(37, true);
    // Car 36 is chosen beforehand, so the 37 found in the race can have come from nothing but the
    // keys.
    CarSelection::SetRaceSelectedCarId(36);
    ChooseStage(MenuDevice::Keys);
    for (const char* widget : {"changeCar", "car37"})
        Press(widget, MenuDevice::Keys);
    Type("enter");
    REQUIRE(RunUntil<RacePlayState>(9));
    CHECK(RaceContextData::lastStageId() == 500001);   // the second stage is locked
    CHECK(CarSelection::GetRaceSelectedCarId() == 37);
    REQUIRE(RunUntil<RaceResultState>(200));
    Type("rightArrow");                                // any key hurries the result
    Press("leave", MenuDevice::Keys);
    CHECK(RunUntil<WorldMapState>(2));
    CHECK_FALSE(RaceSummary::current->forceExit);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Game, "a tutorial's race may be asked for from inside a change of state")
{
    RaceContextData::RememberRace(*BaseModel::GetById<StageMetaVask>(500001), 5000, RaceType::Race);
    States::Change<LoadTutorialRaceState>();
    CHECK(RunUntil<RacePlayState>(6));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Game, "a race that nobody remembered ends in a word and the map")
{
    LoadRace();
    Step();
    CHECK(RunUntil<WorldMapState>(6));
    CHECK(ContextOwner::current()->IsActive<UIModalWindowContext>());
}

TEST_CASE_FIXTURE(Game, "a scene that is missing or cannot be built leads back to the screens, with a word")
{
    struct Elsewhere : BaseState {};
    // This scene is known by its name but throws while it is built, whereas Nowhere is not known
    // at all. Both failures have to end on the map with a window.
    RegisterScene("Broken", [] { throw std::runtime_error("no floor"); });
    Elsewhere& elsewhere = States::instance->AddState<Elsewhere>();
    for (const char* scene : {"Nowhere", "Broken"})
    {
        elsewhere.stateScene = scene;
        States::Change(elsewhere);
        Run(0.3f);
        REQUIRE(States::IsCurrent<WorldMapState>());
        CHECK(ContextOwner::current()->IsActive<UIModalWindowContext>());
        UIModalWindowContext::CloseCurrentModalWindow();
        // With the window closed some screen must still be on top, or the player would be left
        // with nothing to press.
        CHECK(ContextOwner::current()->GetTopContextItem(false));
    }
}

TEST_CASE("the player hears once of a record that could not be read")
{
    Game game;
    game.Restart();                                    // all that a first start has to save is saved
    // The JSON breaks off inside a string, so it cannot be parsed. It is written once, before two
    // restarts: the first shows the window, the second must be silent.
    ProfileStore().SetText("SaveData.GeneralSaveData", R"({"rating":"7)");
    for (const bool isTold : {true, false})
    {
        game.Restart();
        game.Run(0.2f);
        CHECK(ContextOwner::current()->IsActive<UIModalWindowContext>() == isTold);
    }
}

TEST_CASE("a game whose tuning is damaged does not start, for no race could be driven")
{
    const TemporaryFolder damaged;
    const Folders whole = GetFolders();
    std::filesystem::copy(whole.content / "DB", damaged / "DB", std::filesystem::copy_options::recursive);
    // An opening tag that is never closed is not well-formed XML. The rest of the copied folder is
    // unchanged, so this file alone stops the start.
    WriteFileWhole(damaged / "DB/GlobalParams.xml", "<GlobalParams>");
    SetFolders({damaged.path, whole.made, whole.data});
    CHECK_THROWS(MakeGame());
    // The folders are shared by the whole program; left as they are, they would make the tests
    // that follow read the damaged copy.
    SetFolders(whole);
    UnloadAllScenes();
}
