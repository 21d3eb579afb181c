// The screens of a race in the whole game: from its loading to its pause, with keys, mouse and gamepad.
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarResetToTrack.h"
#include "driving/Driving.h"
#include "driving/DrivingEvents.h"
#include "driving/input/InputControlManager.h"
#include "economy/boosters/BoostersManager.h"
#include "engine/render/Camera.h"
#include "flow/Game.h"
#include "persistence/UserSettings.h"
#include "race/RaceEvents.h"
#include "race/RaceManager.h"
#include "race/RacePoints.h"
#include "race/RaceSummary.h"
#include "race/modes/BaseRace.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "raceui/RaceUI.h"
#include "raceui/UIRaceRearviewMirror.h"
#include "render/CameraSwitch.h"
#include "render/CockpitCamera.h"
#include "support/Stages.h"

namespace
{
// Plays races in a running game and checks what the race screens show and which state each input
// leads to. A test loads or starts a stage, lets game time pass with Run or RunUntil, feeds keys,
// clicks or pad buttons, and reads widgets by name through Words and Shown. The race is handed
// over through RaceContextData, and from RacePlayState on it is reached through
// RaceGameCtx::instance. Some settings are static, so a test that depends on who drives sets that
// flag before it loads. The mirror tests build their own Game instead, because they need
// constructor options.
struct RaceOnScreen : Game
{
    // LoadRace takes no argument, so the stage and the campaign must be remembered before it is
    // called. Load returns while the race is still loading; the caller has to run on to the state
    // it wants.
    void Load(int stageId, int campaignId = CampaignsIds::STORY)
    {
        RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(*BaseModel::GetById<StageMetaVask>(stageId)), campaignId);
        LoadRace();
    }
    // REQUIRE ends the test if the race isn't being played in time, so callers may use the
    // player's car and the current race straight after this.
    void Start(int stageId, int campaignId = CampaignsIds::STORY)
    {
        Load(stageId, campaignId);
        REQUIRE(RunUntil<RacePlayState>(10));
    }
    static bool IsPaused() { return IsOpen("UIInGameMenuWindowContext"); }
};
}

TEST_CASE_FIXTURE(RaceOnScreen, "a race is named, counted down and called, and tells what to press")
{
    PlayerCar::isDrivenByAI = false;
    Load(FirstStage(StageType::SoloRace));
    CHECK(Words("raceName") == "Against the clock");
    CHECK(Words("raceDescription") == "Time trial");
    CHECK(Shown("screenImage"));

    REQUIRE(RunUntil<RaceStartState>(5));
    std::string counted;
    // The count is sampled every 0.1 seconds, so each number is read many times and is added only
    // when the string doesn't end with it yet: 3, 3, 2, 2, 1 becomes 321. An empty text adds
    // nothing, since every string ends with the empty one.
    for (; States::IsCurrent<RaceStartState>(); Run(0.1f))
        if (!counted.ends_with(Words("count")))
            counted += Words("count");
    CHECK(counted == "321");
    CHECK(Words("raceStarting") == "GO!");
    CHECK(Words("controlsBanner").find("Nitro Shift Handbrake Space") != std::string::npos);
    Run(5);
    // The two texts are joined so that one comparison shows that both are gone.
    CHECK(Words("raceStarting") + Words("controlsBanner") == "");
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(RaceOnScreen, "the clock starts with the race, and no key starts it earlier")
{
    constexpr float film = 3;                          // seconds
    const struct { int stageId, campaignId; } cases[] = {{1000001, CampaignsIds::FREE_RIDE}, {800001, CampaignsIds::MULTIPLAYER}};
    for (const auto& c : cases)
    {
        INFO(c.stageId);
        Load(c.stageId, c.campaignId);
        REQUIRE(RunUntil<RaceStartState>(5));
        Run(0.2f);
        Type("escape");
        // The film must last its whole length in spite of the key. 0.2 seconds have been run
        // already and 2.3 more may not reach the race, while the next 0.7 must: the start has to
        // fall between about 2.5 and 3.2 seconds.
        CHECK_FALSE(RunUntil<RacePlayState>(film - 0.7f));
        REQUIRE(RunUntil<RacePlayState>(0.7f));
        Step();
        // Only the end of the text is compared, after a single step of the race. A clock that had
        // been running during the film would be past zero here.
        CHECK(Words("countdownTimer").ends_with("0 : 0 0 . 0"));
        // The first race has to be left before the second case loads its own.
        LeaveRace();
        Run(1);
    }
}

TEST_CASE_FIXTURE(RaceOnScreen, "the goal of a race is on the screen")
{
    // doctest runs the test once for each subcase with a new fixture, so each of them starts its
    // own race.
    SUBCASE("none beside the place")
    {
        Start(500001);
        CHECK(Words("aim") == "Finish first");
        CHECK(Words("goal") == "");
    }
    SUBCASE("touches")
    {
        Start(FirstStage(StageType::CleanRide));
        Run(0.1f);
        CHECK(Words("goal").starts_with("TOUCHES ALLOWED 0"));
    }
    SUBCASE("drift points")
    {
        Start(FirstStage(StageType::Drift));
        // The cast to a reference throws if the stage doesn't run a drift race, so a wrong stage
        // can't pass unnoticed.
        auto& race = dynamic_cast<DriftRace&>(*RaceGameCtx::instance->raceManager->currentRace());
        // A half shows how the figure is rounded: 17.5 has to appear as 17, where rounding to the
        // nearest would give 18.
        race.currentTotalDriftPoints = 17.5f;
        Run(0.04f);
        CHECK(Words("goal") == fmt::format("DRIFT POINTS 17 / {}", race.targetPoints()));
    }
    SUBCASE("the way to the next gate is in the player's unit, and at its end when somebody is knocked out")
    {
        Start(FirstStage(StageType::Knockout));
        Run(0.1f);
        // The leading zero means that the gate is less than a mile away.
        CHECK(Words("goal").starts_with("YOU ARE OUT IN 0."));
        CHECK(Words("goal").ends_with(" mi"));
        const float miles = std::stof(Words("figure"));
        UserSettings::SetSpeedUnit(SpeedUnit::KMH);
        Run(0.1f);
        // The ending asks for whole tens of metres as well as for the unit.
        CHECK(Words("goal").ends_with("0 m"));
        int metres = std::stoi(Words("figure"));
        // A mile is 1609 metres, so 0.31 mi is about 499 m and may be shown as 500 m. The
        // tolerance covers the rounding of both figures and the way driven in the 0.1 seconds
        // between the readings.
        CHECK(std::abs(metres - 1609 * miles) < 30);
        const RaceManager& race = *RaceGameCtx::instance->raceManager;
        // The condition is tested after each step and before the next reading, so when a racer
        // drops out metres still holds the figure from just before. The limit on steps ends the
        // loop even if nobody is knocked out.
        for (int step = 0; step < 5000 && race.activeRacersCount() == race.racersCount(); ++step, Run(Time::FixedStep))
            metres = std::stoi(Words("figure"));
        CHECK(metres <= 20);
    }
}

TEST_CASE_FIXTURE(RaceOnScreen, "a booster that forgives stands there until it is used up")
{
    // Each row names the sign that must appear and the one that belongs to the other kind of race,
    // which must stay hidden.
    const struct { StageType race; BoosterType booster; const char *sign, *other; } cases[] = {
        {StageType::CleanRide, BoosterType::CleanRideTouch, "cleanrideBooster", "racePointsBooster"},
        {StageType::Points, BoosterType::RacePointSkip, "racePointsBooster", "cleanrideBooster"},
    };
    for (const auto& c : cases)
    {
        INFO(c.sign);
        const auto isIt = [&c](const BoosterMetaVask& row) { return row.type == c.booster; };
        // The booster is selected before Start, so that the race begins with it. The result of Get
        // is dereferenced, so the table must have a row of this type.
        Service<BoostersManager>().SelectBooster(*BaseModel::Get<BoosterMetaVask>(isIt), true);
        Start(FirstStage(c.race));
        Run(0.1f);
        CHECK(Words(c.sign) == "x 1");
        CHECK_FALSE(Shown(c.other));
        // The use is announced by hand, so no car has to touch anything. The two kinds are
        // reported in different ways, one by a global event and one by an event of the points
        // manager.
        if (c.race == StageType::CleanRide)
            GlobalEventSystem<CleanrideTouchesChangeEvent>::Raise({1});
        else
            Service<RacePointsManager>().RacePointBoostedEvent.Raise();
        Run(1.2f);
        CHECK(Words(c.sign) == "x 0");
        // The used sign is still found by Shown and still has its text; it is its opacity that has
        // gone to zero, after the time given above to fade.
        CHECK(Shown(c.sign)->Get<CanvasGroup>()->alpha == 0);
        LeaveRace();
        REQUIRE(RunUntil<WorldMapState>(2));
    }
}

TEST_CASE_FIXTURE(RaceOnScreen, "the pause menu with keys, mouse and gamepad")
{
    Start(500001);
    SUBCASE("keys")
    {
        Type("escape");
        REQUIRE(IsPaused());
        CHECK(Words("buttons") == "Continue Start again 1 Controls Settings Leave the race");      // nothing that leads nowhere
        Run(1);
        const SceneObject* first = Focus::Get();
        Service<InputControlManager>().object().Send(&Component::OnApplicationFocus, true);        // he has looked elsewhere,
        Type("downArrow");                             // and still holds the brake
        CHECK(Focus::Get() == first);
        // After this half second the menu takes keys again. Enter then closes it, which also shows
        // that the focus had stayed on Continue.
        Run(0.5f);
        Type("enter");
        CHECK_FALSE(IsPaused());
        Run(2);
        Type("escape");
        Run(0.5f);                                     // the arrows have just steered
        // This time the menu has been open for half a second, so the key moves from Continue to
        // Start again, and enter opens the preview.
        Type("downArrow");
        Type("enter");
        Run(0.5f);
        Type("enter");                                 // the preview's start
        CHECK(RunUntil<RaceStartState>(5));
    }
    SUBCASE("mouse")
    {
        Press("pauseButton");
        REQUIRE(IsPaused());
        Press("exit");
        CHECK(RunUntil<WorldMapState>(2));
    }
    SUBCASE("gamepad")
    {
        PlayerCar::isDrivenByAI = false;
        PlugGamepad(true);
        Run(0.1f);
        CHECK(IsPaused());                             // it has just been plugged in
        // From here the pad is the chosen control, and its start button both closes the pause and,
        // after two seconds of driving, opens it again.
        InputControlManager::SelectControlProfile(SteeringType::Gamepad);
        Pad("start");
        CHECK_FALSE(IsPaused());
        Run(2);
        Pad("start");
        REQUIRE(IsPaused());
        Press("exit", MenuDevice::Gamepad);
        CHECK(RunUntil<WorldMapState>(2));
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(RaceOnScreen, "after the computer has slept the race waits for its player")
{
    PlayerCar::isDrivenByAI = false;
    Start(500001);
    Run(1);
    // A second of ordinary running must not pause the race, so the pause below can be put down to
    // the gap of a minute.
    CHECK_FALSE(IsPaused());
    Later(60);
    CHECK(IsPaused());
}

TEST_CASE_FIXTURE(RaceOnScreen, "after the computer has slept in the film before it the race waits for its player")
{
    PlayerCar::isDrivenByAI = false;
    Load(500001);
    REQUIRE(RunUntil<RaceStartState>(5));
    Run(1);
    Later(60);
    REQUIRE(RunUntil<RacePlayState>(5));
    // The gap fell in the film, where no race could be paused yet, so it has to be remembered
    // until the race is played. One step is enough for the menu to open.
    Step();
    CHECK(IsPaused());
}

TEST_CASE_FIXTURE(RaceOnScreen, "where leaving a race leads")
{
    // The campaign alone decides the outcome, as the stage is the same in each row: whether the
    // pause menu offers a restart, whether a result follows, and whether the summary counts the
    // end as forced.
    const struct { int campaign; bool mayRestart, hasResult, isForced; } cases[] = {
        {CampaignsIds::STORY,               true,  false, true},
        {CampaignsIds::TIMED_EVENT_ID_BASE, false, true,  true},
        {CampaignsIds::FREE,                true,  true,  false},
    };
    for (const auto& c : cases)
    {
        INFO(c.campaign);
        Start(500001, c.campaign);
        Type("escape");
        CHECK(bool(Shown("restart")) == c.mayRestart);
        Press("exit");
        CHECK(Time::GetTimeScale() == 1);
        CHECK(RaceSummary::current->forceExit == c.isForced);
        // RunUntil returns false when its time runs out, so for the story row the whole 8 seconds
        // must pass without a result.
        CHECK(RunUntil<RaceResultState>(8) == c.hasResult);
    }
}

TEST_CASE_FIXTURE(RaceOnScreen, "keys change the camera, and bring the car back when that is offered")
{
    Start(500001);
    const auto cameraDistance = []
    {
        return Distance(RaceGameCtx::SafeGetPlayerCar()->transform().position(), Camera::Main()->transform().position());
    };
    Run(1);
    const float before = cameraDistance();
    Type("c");
    // The view follows a moving car, so its distance varies a little by itself; only a change of
    // more than 0.5 counts as another camera.
    CHECK(std::abs(cameraDistance() - before) > 0.5f);

    RaceGameCtx::SafeGetPlayerCar()->Get<CarResetToTrack>()->SetEnabled(false);    // it would take the offer back
    GlobalEventSystem<SuggestRespawnToPlayerEvent>::Raise({true});
    Run(0.1f);
    REQUIRE(Shown("respawnButton"));
    Type("r");
    CHECK_FALSE(Shown("respawnButton"));
}

TEST_CASE_FIXTURE(RaceOnScreen, "easy drive hands the wheel over, and is remembered")
{
    // The tables are handed out as const. The reference lets the test change the values that the
    // game itself reads, which is why they are put back at the end.
    auto& general = const_cast<GlobalParams&>(GlobalParams::instance()).general;
    const auto isDriven = [] { return RaceGameCtx::SafeGetPlayerCar()->baseCar->aiAgent->enabled(); };
    PlayerCar::isDrivenByAI = false;
    Start(500001);
    CHECK_FALSE(Shown("easyDriveToggle"));

    // This is a copy and not a second reference, so it keeps the old values while the switches
    // below are changed.
    const auto before = general;
    general.easyDriveActiveForRelease = general.easyDriveActiveForStory = true;
    // In the first round the car isn't driven after the restart and the press hands it over. The
    // second restart must find it still handed over, and the press takes it back, so easy drive is
    // off after the loop.
    for (const bool remembered : {false, true})
    {
        RestartRace();
        RunUntil<RacePlayState>(10);
        CHECK(isDriven() == remembered);
        Press("easyDriveToggle");
        CHECK(isDriven() != remembered);
    }
    CHECK_FALSE(RaceContextData::IsEasyDriveActive());

    LeaveRace();
    REQUIRE(RunUntil<WorldMapState>(10));
    Start(FirstStage(StageType::Drift));
    Press("easyDriveToggle");
    // Nobody steers here, so the race can be finished successfully only if the toggle has given
    // the car to its agent.
    CHECK(RunUntil<RaceResultState>(200));
    CHECK(RaceSummary::current->isCompletionSuccessful);
    general = before;
}

TEST_CASE("the mirror looks back from behind the car in every view that rides with it, while the race runs and the player wants it")
{
    Game game({.display = Display::Pictures, .autopilot = true, .stage = 500001, .seed = 7});
    REQUIRE(game.RunUntil<RacePlayState>(20));
    game.Run(3);                                       // past the arch at the start, for which the mirror makes way
    const BaseCar& car = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
    StaticCamera& added = CameraSwitch::instance->object().Add<StaticCamera>();        // a new view, which has no mirrorPositions
    added.anchorTag = "bonnet";
    added.SetCamera(CameraSwitch::instance->camera());
    added.SetTarget(car.car.get());
    // The new view goes to the end of the list, so the loop below reaches it last, after the
    // game's own views.
    CameraSwitch::instance->raceCameras.emplace_back(added);
    for (size_t view = 0; view < CameraSwitch::instance->raceCameras.size(); ++view)
    {
        INFO("view ", view, ": mirrorPositions and mirrorRotations in Layouts/raceui/UIRaceWindowContext.json");
        CameraSwitch::instance->SetRaceCameraIndex(int(view));
        game.Run(1);
        // Exactly one of the two must hold: a trackside view has no mirror, and any other view has
        // one.
        REQUIRE(bool(game.Shown("mirrorBody")) != CameraSwitch::instance->IsTrackside());
        if (CameraSwitch::instance->IsTrackside())
            continue;
        game.Look();
        const Transform& lens = UIRaceRearviewMirror::instance->camera()->transform();
        // Both are directions of length one, so a product of -1 means looking straight back, and
        // -0.97 allows about 14 degrees off it.
        CHECK(Dot(lens.forward(), car.state.front) < -0.97f);
        // This is how far the lens lies behind the car's position, measured along its front. With
        // a rear length of 2 it must lie between 2 and 5, clear of the bodywork but close to it.
        const float behind = Dot(car.transform().position() - lens.position(), car.state.front);
        CHECK(behind > car.lengthRear());
        CHECK(behind < car.lengthRear() + 3);
    }

    // The loop has ended on the added view. The first one rides with the car, as the mirror is
    // expected in it below.
    CameraSwitch::instance->SetRaceCameraIndex(0);
    for (const bool isWanted : {false, true})
    {
        game.Type("escape");
        CHECK_FALSE(UIRaceRearviewMirror::instance->camera()->enabled());
        // The setting changes while the pause is open, and the mirror must follow it once the race
        // goes on. The round with true comes last, so the mirror is on when the race is ended
        // below.
        UserSettings::rearviewMirrorOn = isWanted;
        game.Type("escape");
        game.Run(3);
        CHECK(bool(game.Shown("mirrorBody")) == isWanted);
    }
    RaceGameCtx::instance->raceManager->EndRace();
    game.Step();
    CHECK_FALSE(game.Shown("mirrorBody"));
}

TEST_CASE("the mirror makes way for the words on an arch")
{
    Game game({.autopilot = true, .stage = 500001, .seed = 7});
    REQUIRE(game.RunUntil<RacePlayState>(20));
    constexpr float startArch = 128;                           // metres
    int hidden = 0, shown = 0;
    while (RaceGameCtx::instance->isPlaying)
    {
        game.Run(0.1f);
        const float place = RaceGameCtx::SafeGetPlayerCar()->baseCar->positionOnTrack->distanceFromStart;
        // Between 30 and 8 metres before an arch the mirror must be off; for the arch at 128 that
        // is from 98 to 120. One sample with the mirror on takes away as much as a hundred right
        // ones add.
        for (const float arch : {startArch, RaceGameCtx::instance->finishDistance})
            if (arch - place > 8 && arch - place < 30)
                hidden += !UIRaceRearviewMirror::instance->camera()->enabled() ? 1 : -100;
        // The margins of 40 and 60 metres leave the mirror room to return after the first arch and
        // to go before the last.
        if (place > startArch + 40 && place < RaceGameCtx::instance->finishDistance - 60)
            shown += UIRaceRearviewMirror::instance->camera()->enabled() ? 1 : -100;
    }
    // A sum of zero fails too, so the test can't pass without a sample near an arch.
    CHECK(hidden > 0);
    CHECK(shown > 0);
}

TEST_CASE_FIXTURE(RaceOnScreen, "a pause keeps the horizon as it leans")
{
    // The height of the camera's right-hand direction is zero while the horizon is level and grows
    // with the roll to either side.
    const auto lean = [] { return CameraSwitch::instance->transform().right().y; };
    Start(500001);
    InputControlManager::SelectControlProfile(SteeringType::DeviceTilt);
    FeedInput({InputEvent::Kind::Key, KeyboardId, "rightArrow", {1, 0}});
    Run(0.5f);
    const float before = lean();
    CHECK(std::abs(before) > 0.1f);
    // The key is let go before the pause, so a camera that still followed the steering would
    // straighten during the next second.
    FeedInput({InputEvent::Kind::Key, KeyboardId, "rightArrow", {0, 0}});
    Type("escape");
    Run(1);
    CHECK(lean() == doctest::Approx(before).epsilon(0.15));
}
