// A stranger's first minutes.
#include "flow/Game.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/records/StoryRecords.h"
#include "driving/CarUtils.h"
#include "driving/input/InputControlManager.h"
#include "economy/Economy.h"
#include "economy/cars/CarServiceManager.h"
#include "flow/widgets/Stage.h"
#include "garage/Garage.h"
#include "garage/GarageState.h"
#include "guidance/screens/UIMovieContext.h"
#include "guidance/tutorials/BasicTutorsFSM.h"
#include "guidance/tutorials/MovieState.h"
#include "persistence/PersistenceEvents.h"
#include "raceui/RaceStates.h"

namespace
{
// The car that someone who follows the guide through, or who skips the lessons, is expected to
// own. Another can be bought instead, as the test of the short list shows.
constexpr int starterCar = 36;

// A game with the guide switched on. The helpers either do what the guide asks or mark lessons as
// done and restart, so a test can begin at the lesson it is about.
struct Stranger : Game
{
    Stranger() : Game({.guided = true}) {}

    // He does as he is told until that widget is on the screen.
    bool PlayUntilShown(const char* widget, MenuDevice device = MenuDevice::Keys)
    {
        // Looks before it follows, so that a widget already there is not pressed away, and again
        // afterwards, because the step just taken may have brought it up. When the limit of 60
        // runs out it returns false.
        return RunUntil([&] { return Shown(widget) || (FollowGuide(device) && Shown(widget)); }, 60);
    }

    void StartWith(std::initializer_list<TutorialKeys> keys)
    {
        // The marks must be in the save data before the restart, which then begins at the first
        // lesson without one: with Intro, TutorialStage1 and TutorialStage2 marked, that is stage
        // 99903.
        for (const TutorialKeys key : keys)
            TutorialHelper::GetSaveData().SetTutorialShown(key, true);
        Restart();
    }

    void StartAfterTheRaces()
    {
        using enum TutorialKeys;
        // BuyCar is left out on purpose, so what comes next is the purchase in the garage.
        StartWith({Intro, TutorialStage1, TutorialStage2, TutorialStage3});
    }

    void CrossTheLine()
    {
        // FollowGuide comes first in the condition, so that open steps are worked off. The car is
        // brought to its finish only when nothing is left to follow and the race is under way.
        REQUIRE(RunUntil([this] { return !FollowGuide() && States::IsCurrent<RacePlayState>(); }, 30));
        RaceGameCtx::EndRaceForOneCar(*RaceGameCtx::SafeGetPlayerCar()->racerCar);
        REQUIRE(RunUntil([] { return !States::IsCurrent<RaceEndState>(); }, 30));
    }

    // A lesson can hold the game by slowing time or by locking the interface, so both have to be
    // undone. The scale is compared exactly: 0.99 would still count as held.
    static bool IsRunningFreely() { return Time::GetTimeScale() == 1 && !InterfaceLock::IsLocked(); }
};
}

TEST_CASE("a stranger drives within half a minute, and has a car and a story race within ten")
{
    for (const MenuDevice device : {MenuDevice::Keys, MenuDevice::Gamepad, MenuDevice::Mouse})
    {
        // Printed with a failed check, as the same checks run for three devices.
        CAPTURE(int(device));
        Stranger game;
        // Unscaled, because the lesson slows the game's own clock. At a scale of 0.01, thirty
        // seconds on that clock would last fifty minutes, and the limits below would mean nothing.
        const double start = Time::UnscaledNow();
        const int coins = Economy::totalSoft();
        REQUIRE(States::IsCurrent<MovieState>());
        REQUIRE(game.PlayUntilShown("go", device));
        CHECK(Time::GetTimeScale() == doctest::Approx(0.01));
        CHECK(game.Shown(device == MenuDevice::Keys ? "steeringKeys" : device == MenuDevice::Mouse ? "steeringButtons" : "steeringGamepad"));
        game.Press("go", device);
        game.Run(0.2f);
        CHECK(game.IsRunningFreely());
        // The autopilot has the car until "go" is pressed, so this shows that the press really
        // hands over the wheel.
        CHECK_FALSE(CarUtils::IsControlledByAI(*RaceGameCtx::SafeGetPlayerCar()->baseCar));
        CHECK(Time::UnscaledNow() - start < 30);

        game.DriveToEnd(device);
        // Ends the game between two lessons, so that PlayTutorials has to go on from what was
        // saved.
        game.Restart();
        game.PlayTutorials(device);
        CHECK(game.IsOpen("UICampaignMapContext"));
        CHECK(Economy::IsCarOwned(starterCar));
        CHECK(Economy::totalSoft() >= coins);          // the lessons leave him no poorer than one who skips them
        // The nitro has to be on whichever way the lessons end; the test with the server's profile
        // asks the same where they are cut short.
        CHECK(InputControlManager::GetCurrentProfile().nitroActive);
        game.StartStage(device);
        CHECK(game.RunUntil<RacePlayState>(10));
        // A stage of the story. Had the button led back into the lessons, this would be one of
        // theirs, such as 99903.
        CHECK(RaceContextData::lastStageId() == 500001);
        CHECK(Time::UnscaledNow() - start < 600);
        CHECK(game.errors == 0);
    }
}

TEST_CASE_FIXTURE(Stranger, "who skips the lessons has a car, meets Nora and Finn all the same, and races for real")
{
    Type("escape");
    Type("escape");                                    // a second skip of the film changes nothing
    // Declines the lessons, which leaves the map as the only place to go.
    Press("cancel", MenuDevice::Keys);
    REQUIRE(RunUntil<WorldMapState>(2));
    CHECK(Economy::IsCarOwned(starterCar));
    Restart();                                         // before anybody has spoken
    REQUIRE(States::IsCurrent<WorldMapState>());
    REQUIRE(PlayUntilShown("speakerRight"));
    REQUIRE(PlayUntilShown("speakerLeft"));
    PlayTutorials();
    CHECK(Economy::totalSoft() == 3500);               // Nora's advance; all else went for the car
    StartStage();
    REQUIRE(RunUntil<RacePlayState>(10));
    RaceGameCtx::EndRaceForOneCar(*RaceGameCtx::SafeGetPlayerCar()->racerCar);
    CHECK(RunUntil<RaceResultState>(10));
    CHECK(errors == 0);
}

TEST_CASE("who quits before Nora has spoken hears her out first, and only then answers a question")
{
    // Not the fixture, as this game has interruptions switched on too: the question about the
    // policy then competes with Nora for the first place.
    Game game({.interruptions = true, .guided = true});
    game.Type("escape");
    game.Press("cancel");
    REQUIRE(game.RunUntil<WorldMapState>(2));
    game.Restart();
    // Waits for whichever comes first, and the check below tells which it was. Waiting for the
    // speaker alone would also pass if the question had come before her.
    REQUIRE(game.RunUntil([] { return Game::Shown("speakerRight") || Game::IsOpen("UIModalUserPolicyContext"); }, 10));
    CHECK(Game::Shown("speakerRight"));
}

TEST_CASE_FIXTURE(Stranger, "ended at any step, the game goes on from the start of that lesson")
{
    // All of these belong to the first lesson. Every restart leads back to the film, so each round
    // plays the lesson again from there up to its own step.
    for (const char* step : {"skipMovie", "ok", "answer", "steerByKeys", "go"})
    {
        INFO(step);
        REQUIRE(PlayUntilShown(step));
        Restart();
        CHECK(States::IsCurrent<MovieState>());
        // The step at which the game was ended may have held time or input, and neither may last
        // into the new start.
        CHECK(IsRunningFreely());
    }
    CrossTheLine();
    REQUIRE(PlayUntilShown("tipBox_Custom1"));
    // The first restart comes at the nitro tip, in the middle of 99902. The second follows a
    // crossed finish line, so the saved progress must have moved on to 99903.
    for (const int stageId : {99902, 99903})
    {
        Restart();
        CHECK(RaceContextData::lastStageId() == stageId);
        CrossTheLine();
    }
    // All three come before the purchase is made. Even with the question for confirmation open, a
    // restart must find the car not yet bought.
    for (const char* step : {"answer", "nextCar", "confirm"})
    {
        INFO(step);
        REQUIRE(PlayUntilShown(step));
        Restart();
        CHECK(States::IsCurrent<GarageState>());
        CHECK_FALSE(Economy::IsCarOwned(starterCar));
    }
    REQUIRE(PlayUntilShown("confirm"));
    Press("confirm");
    // Counted after the confirming press, so the price is already taken off. The restarts below
    // may neither charge it again nor give it back.
    const int coins = Economy::totalSoft();
    for (const char* step : {"celebration", "speakerLeft"})
    {
        INFO(step);
        REQUIRE(PlayUntilShown(step));
        Restart();
        CHECK(States::IsCurrent<WorldMapState>());
        CHECK(Economy::IsCarOwned(starterCar));
        CHECK(Economy::totalSoft() == coins);
    }
    REQUIRE(PlayUntilShown("decoration"));
    Restart();
    // Gives a notice time to turn up again, if the restart had left one waiting.
    Run(2);
    CHECK_FALSE(GameNotifyManager::IsBusy());
    CHECK(Economy::totalSoft() == coins + 3500);       // Nora's advance, once
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Stranger, "who presses on before anybody speaks still gets the advance for his first parts")
{
    using enum TutorialKeys;
    // With BuyCar marked as well, the game starts on the map and only the conversation is still to
    // come.
    StartWith({Intro, TutorialStage1, TutorialStage2, TutorialStage3, BuyCar});
    const int coins = Economy::totalSoft();
    // Enter could start whatever the map offers at that moment. He must still be on the map
    // afterwards, or he would miss the advance.
    Type("enter");
    CHECK(States::IsCurrent<WorldMapState>());
    PlayTutorials();
    CHECK(Economy::totalSoft() == coins + 3500);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Stranger, "who leaves the first lesson open for minutes is still on the road when he takes the wheel")
{
    // At both steps the lesson waits for him, and he leaves it waiting for three minutes each
    // time.
    for (const char* step : {"steerByKeys", "go"})
    {
        REQUIRE(PlayUntilShown(step));
        Run(180);
    }
    const BaseCar& car = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
    CHECK(CarUtils::IsControlledByAI(car));
    Press("go");
    Run(0.2f);
    CHECK_FALSE(CarUtils::IsControlledByAI(car));
    // pos2dX is measured sideways from the middle of the road, so half the width is the edge: on a
    // road 12 wide, 6 to either side.
    CHECK(std::abs(car.positionOnTrack->pos2dX) < car.positionOnTrack->trackItem->GetRoadWidth() / 2);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Stranger, "who comes last in a lesson is told so, and learns on")
{
    StartWith({TutorialKeys::Intro, TutorialKeys::TutorialStage1});
    REQUIRE(RunUntil([this] { return !FollowGuide() && States::IsCurrent<RacePlayState>(); }, 30));
    // Only his car is brought to its finish, right at the start of the race, and that leaves him
    // fourth.
    RaceGameCtx::EndRaceForOneCar(*RaceGameCtx::SafeGetPlayerCar()->racerCar);
    Run(0.5f);
    CHECK(Words("failedMessage") == "Race over You finished in position 4");
    CHECK_FALSE(Shown("finishMessage"));
    // The lesson counts as done in spite of the place: the next stage comes, not the same one
    // again.
    REQUIRE(RunUntil([] { return RaceContextData::lastStageId() == 99903; }, 30));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Stranger, "the nitro lesson waits for the nitro, and a short press fires it")
{
    StartWith({TutorialKeys::Intro, TutorialKeys::TutorialStage1});
    REQUIRE(PlayUntilShown("tipBox_Custom1"));
    const CarNitro& nitro = *RaceGameCtx::SafeGetPlayerCar()->racerCar->nitro;
    // Neither Escape nor three seconds of waiting may close the tip. The checks below find it
    // still there and the nitro still full.
    Type("escape");
    Run(3);
    CHECK(Words("tipBox_Custom1").ends_with("Shift"));
    CHECK(nitro.nitroRatio() == doctest::Approx(1));
    Type("leftShift");
    Run(0.3f);
    CHECK(nitro.activated());
    CHECK(IsRunningFreely());

    // With the nitro fired the lesson has let go of the keys, so Escape opens the menu again; but
    // while lessons remain, that menu has no "exit".
    Type("escape");
    CHECK(IsOpen("UIInGameMenuWindowContext"));
    CHECK_FALSE(Shown("exit"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Stranger, "the nitro lesson waits for one who drives backwards")
{
    StartWith({TutorialKeys::Intro, TutorialKeys::TutorialStage1});
    REQUIRE(RunUntil([this] { return !FollowGuide() && States::IsCurrent<RacePlayState>(); }, 30));
    const BaseCar& car = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
    // The key goes down here and comes up only with the second event, whose value is 0, so the car
    // reverses all the while between.
    FeedInput({InputEvent::Kind::Key, KeyboardId, "s", {1, 0}});
    float fastest = 0;                                 // km/h
    // The false result is the one wanted: the whole 20 seconds must pass without the tip.
    CHECK_FALSE(RunUntil([&]
    {
        // Speed along the car's nose, negated so that reversing counts as positive; 3.6 makes km/h
        // of m/s. Going back at 14 m/s gives 50.4.
        fastest = std::max(fastest, -Dot(car.state.front, car.state.velocity) * 3.6f);
        return Shown("tipBox_Custom1");
    }, 20));
    // Without this a car that merely stood still would pass the check above.
    CHECK(fastest > 50);
    FeedInput({InputEvent::Kind::Key, KeyboardId, "s", {0, 0}});
    // Once the key is released the tip has to come, so the lesson was put off and not lost.
    CHECK(RunUntil([] { return Shown("tipBox_Custom1"); }, 30));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Stranger, "who puts off buying his first car is told of no key that does nothing there")
{
    const auto hints = [] { return Words("UIBottomGarageRowContext"); };
    StartAfterTheRaces();
    REQUIRE(PlayUntilShown("confirm"));
    Press("cancel");
    Run(0.5f);
    CHECK(hints().find("Select") != std::string::npos);
    // There is no way out of the garage before a car is bought, so the row must not offer Esc.
    // Further down, with a car owned, it must.
    CHECK(hints().find("Esc") == std::string::npos);
    CHECK(Shown("nextCar"));

    Press("buy");
    Press("confirm");
    PlayTutorials();
    Restart();
    Press("garage");
    REQUIRE(RunUntil<GarageState>(5));
    CHECK(hints().find("Next car Tab Top bar Esc Back") != std::string::npos);
    CHECK(Shown("nextCar"));
}

TEST_CASE_FIXTURE(Stranger, "the first car is chosen from a short list, after a look at each, and nothing else can be had meanwhile")
{
    StartAfterTheRaces();
    const std::vector<int> cars = BasicTutorsFSM::firstCars();
    REQUIRE(cars.size() > 1);
    std::vector<int> seen;
    // Notes a car only when it differs from the last one noted. It runs at every step of the wait,
    // and would otherwise list the same car over and over.
    const auto look = [&] { if (const int car = CarSelection::Get().GetCurrentCarId(); seen.empty() || seen.back() != car) seen.push_back(car); };
    REQUIRE(RunUntil([&] { look(); return Shown("confirm") || (FollowGuide() && Shown("confirm")); }, 60));
    // The tour ends where it began: for three cars A, B and C the expected list is A, B, C, A.
    std::vector<int> round = cars;
    round.push_back(cars.front());
    CHECK(seen == round);
    Press("cancel");
    // The tour has left him at the first car, so one step on is cars[1], for which the list must
    // hold at least two.
    Type("e");                                         // to the next one
    CHECK(CarSelection::Get().currentCarId == cars[1]);
    Press("buy");
    Press("confirm");
    PlayTutorials();
    // The whole list is compared, so the starter car must not have been given to him on top of the
    // one he chose.
    CHECK(CarServiceManager::GetOwnedCarIds() == std::vector{cars[1]});
    CHECK(CarSelection::GetRaceSelectedCarId() == cars[1]);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Stranger, "a profile from the server ends a lesson that it does not need, and disturbs nobody afterwards")
{
    REQUIRE(PlayUntilShown("steerByKeys"));
    // The save data is unchanged here, so the event brings nothing new and must leave the lesson
    // as it stands.
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    Run(0.5f);
    CHECK(Shown("steerByKeys"));                       // it stands where this one did

    TutorialHelper::GetSaveData().SetAllTutorialsShown();
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    REQUIRE(RunUntil<WorldMapState>(2));
    CHECK(RunUntil(IsRunningFreely, 5));               // the map may first ask the server
    CHECK(InputControlManager::GetCurrentProfile().nitroActive);

    Press("garage");
    // The event that has just ended a lesson now comes when none is running. It must not take him
    // out of the garage to the map.
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    Run(0.5f);
    CHECK(States::IsCurrent<GarageState>());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Stranger, "a profile from the server that still has lessons before it goes on with them")
{
    using enum TutorialKeys;
    TutorialHelper::GetSaveData().SetAllTutorialsShown();
    Restart();
    REQUIRE(States::IsCurrent<WorldMapState>());
    // Stands in for a profile with less progress. There is no restart after it, so the event alone
    // has to bring the third lesson.
    TutorialHelper::GetSaveData().shownTutorials = {};
    for (const TutorialKeys key : {Intro, TutorialStage1, TutorialStage2})
        TutorialHelper::GetSaveData().SetTutorialShown(key, true);
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    CHECK(RunUntil<RacePlayState>(20));
    CHECK(RaceContextData::lastStageId() == 99903);
    CHECK_FALSE(TutorialHelper::IsFullyCompleted());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Stranger, "a monologue that is not shown pauses nothing")
{
    // The row belongs to the shared data, so its type is put back right after the call, before the
    // check; later tests would otherwise read the changed one.
    auto& row = const_cast<MonologueMetaVask&>(*BaseModel::GetById<MonologueMetaVask>(54));
    row.type = MonologueType::Ordinary;
    BasicTutorsFSM::PushMonologueAndPauseGame(*ContextOwner::ofState(), 54);
    row.type = MonologueType::Tutorial;
    CHECK(IsRunningFreely());
}

TEST_CASE_FIXTURE(WidgetStage, "subtitles come in capitals and go again")
{
    // The line mixes Latin and Cyrillic, so capitals made for ASCII letters alone would not do.
    Open(R"({"SubtitlesSwitcher": {"lines": ["go, ёжик!"], "subtitlesText": "line"}, "children": [{"name": "line", "Text": {}}]})");
    CHECK_FALSE(IsShown("line"));
    The<SubtitlesSwitcher>().OnSubtitlesEvent(0);
    CHECK(The<Text>("line").text().find("GO, ЁЖИК!") != std::string::npos);
    // The list holds one line, number 0, so for 1 there is nothing to show and the widget has to
    // go.
    The<SubtitlesSwitcher>().OnSubtitlesEvent(1);
    CHECK_FALSE(IsShown("line"));
}
