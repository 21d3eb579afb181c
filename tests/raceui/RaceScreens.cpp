// What the player reads during a race, and how he pauses it.
#include "campaign/StageMetaWrapper.h"
#include "data/records/StageRecords.h"
#include "driving/CarHealth.h"
#include "driving/DrivingEvents.h"
#include "driving/TestRace.h"
#include "driving/nitro/TrickDetector.h"
#include "engine/Tween.h"
#include "engine/render/Camera.h"
#include "engine/ui/controls/Button.h"
#include "flow/GameManager.h"
#include "flow/GameUI.h"
#include "flow/NavigationHistoryManager.h"
#include "race/RaceEvents.h"
#include "race/RaceManager.h"
#include "race/RaceSummary.h"
#include "raceui/CarMarkers.h"
#include "raceui/RaceUI.h"
#include "raceui/UIRacePopupsNew.h"
#include <doctest/doctest.h>

namespace
{
// Third of four, on a road of a kilometre.
struct RaceScreens : TestRace
{
    PlayerCar& player = AddRacer<PlayerCar>(0, 200, 30);
    GameManager& game = NewObject("game").Add<GameManager>();
    NavigationHistoryManager& navigation = NewObject("navigation").Add<NavigationHistoryManager>();
    SceneObject& canvas = NewObject("canvas");
    // The comma expression adds the Canvas first and hands the RootCanvas, its last value, to the
    // owner. canvas has to be declared above, since members are built in order of declaration.
    ContextOwner screens{(canvas.Add<Canvas>(), canvas.Add<RootCanvas>())};

    RaceScreens()
    {
        ContextOwner::SetCurrent(&screens);
        // A plain pointer to the fixture's own stage: a case that changes the stage's type changes
        // what is read through it. The destructor clears it before the stage is gone.
        RaceContextData::lastStage = context.stageMeta.get();
        context.finishDistance = 1000;
        for (const float z : {260.0f, 230.0f, 150.0f})
            context.racers.push_back({.racerCar = AddRacer<RivalCar>(3.6f, z, 30).racerCar});
        // Put in at index 2, the player at 200 stands between the rivals at 230 and 150, so the
        // list is in race order and each index is the place minus one.
        context.racers.insert(context.racers.begin() + 2, {.racerCar = player.racerCar});
        for (int i = 0; i < 4; ++i)
            context.racers[size_t(i)].position = i + 1;
    }
    ~RaceScreens()
    {
        // The screens go while the race they show still exists. After that the time scale is set
        // back, since a case may leave a pause behind, and the shared pointers are emptied so that
        // they do not outlive the fixture.
        screens.ClearAll();
        Time::SetTimeScale(1);
        RaceContextData::lastStage = nullptr;
        RaceContextData::raceMetaWrapper = nullptr;
    }

    // The window is made one that going back cannot leave; the pause case relies on GoBack opening
    // the menu instead.
    UIRaceWindowContext& ShowRace()
    {
        UIRaceWindowContext& window = screens.Push<UIRaceWindowContext>();
        screens.MakeCurrentSetupUnescapable();
        return window;
    }

    std::string Shown(const char* widget) const { return ShownOn(canvas, widget); }
    static std::string ShownOn(const SceneObject& screen, const char* widget) { return screen.FindInChildren(widget)->Get<Text>()->text(); }
    bool IsShown(const char* widget) const { return canvas.FindInChildren(widget)->activeInHierarchy(); }

    CarMarkerBase& Marker(size_t racer) const { return *context.racers[racer].racerCar->object().GetInChildren<CarMarkerBase>(); }
    // The alphas of the marker's groups multiply as they do on the screen: two halves give 0.25,
    // and one group at zero hides the whole marker.
    float Opacity(size_t racer) const
    {
        float opacity = 1;
        for (const CanvasGroup* group : Marker(racer).object().GetAllInChildren<CanvasGroup>(true))
            opacity *= group->alpha;
        return opacity;
    }

    // Each frame steps the race and then the tweens. Adding a half rounds to the nearest whole
    // frame: a quotient of 14.99 gives 15 frames and not 14.
    void Frames(float seconds)
    {
        for (int i = 0; i < int(seconds / Time::FixedStep + 0.5f); ++i)
        {
            Step();
            RunTweens();
        }
    }
};
}

TEST_CASE_FIXTURE(RaceScreens, "place and progress")
{
    UIRaceWindowContext& window = ShowRace();
    Step();
    CHECK(Shown("progressTextPro") == "3/4");
    CHECK(Shown("trackProgressTextPro") == "20");

    context.racers[3].failed = true;
    GlobalEventSystem<RacerCarDroppedOutEvent>::Raise({context.racers[3].racerCar.get(), false, 4});
    Step();
    CHECK(Shown("progressTextPro") == "3/3");
    context.racers[2].failed = true;                   // who has dropped out is third of three, not of two
    Step();
    CHECK(Shown("progressTextPro") == "3/3");

    // The player is at 99.5 percent of the way. It reads 99, for a rounded value would claim 100
    // before the line.
    context.finishDistance = player.baseCar->positionOnTrack->distanceFromStart / 0.995f;
    Step();
    CHECK(Shown("trackProgressTextPro") == "99");
    SUBCASE("a failed race keeps it")
    {
        GlobalEventSystem<RaceEndedEvent>::Raise({});
        CHECK(Shown("trackProgressTextPro") == "99");
    }
    SUBCASE("the finish makes it whole")
    {
        context.racers[2].failed = false;
        context.racers[2].finishTime = 60;
        GlobalEventSystem<RaceEndedEvent>::Raise({});
        Step();
        CHECK(Shown("trackProgressTextPro") == "100");
        window.Pause();
        CHECK_FALSE(game.gamePaused());
    }
}

TEST_CASE_FIXTURE(RaceScreens, "which kinds of races show a clock")
{
    const struct { StageType type; const char* time; } cases[] = {
        {StageType::Race, ""}, {StageType::SoloRace, "1:05.2"}, {StageType::Drift, "1:05.2"}, {StageType::TimedEvent, ""},
        {StageType::Multiplayer, "0:42.5"},
    };
    // Solo and drift races show the time limit, 65.25 seconds as 1:05.2, and multiplayer the
    // player's time, 42.5 seconds as 0:42.5.
    context.racers[2].timeLimit = 65.25f;
    context.racers[2].finishTime = 42.5f;
    for (const auto& c : cases)
    {
        INFO(ToString(c.type));
        context.stageMeta->stageType = c.type;
        ShowRace();
        Step();
        std::string shown;
        if (IsShown("countdownTimer"))
            shown = Shown("minutes") + ":" + Shown("seconds1") + Shown("seconds2") + "." + Shown("tenthsOfSecond");
        CHECK(shown == c.time);
        screens.UnsafeRemove<UIRaceWindowContext>();
    }
}

TEST_CASE_FIXTURE(RaceScreens, "the way back to the road is offered when the car is in trouble")
{
    ShowRace();
    const float shows = GlobalParams::instance().resetParams.upsideDownShowButtonRatio;
    CHECK_FALSE(IsShown("respawnButton"));
    GlobalEventSystem<PlayerCarUpsideDownEvent>::Raise({true, shows - 0.1f});
    CHECK_FALSE(IsShown("respawnButton"));
    // The button comes at the ratio itself, not just below it.
    GlobalEventSystem<PlayerCarUpsideDownEvent>::Raise({true, shows});
    CHECK(IsShown("respawnButton"));
    GlobalEventSystem<PlayerCarUpsideDownEvent>::Raise({false, 0});
    CHECK_FALSE(IsShown("respawnButton"));
    context.stageMeta->stageType = StageType::Police;
    GlobalEventSystem<SuggestRespawnToPlayerEvent>::Raise({true});
    CHECK_FALSE(IsShown("respawnButton"));
}

TEST_CASE_FIXTURE(RaceScreens, "a pause, and the count after it")
{
    UIRaceWindowContext& window = ShowRace();
    Step();
    navigation.GoBack();
    CHECK(game.gamePaused());
    CHECK(screens.IsActive<UIInGameMenuWindowContext>());
    CHECK_FALSE(window.object().activeInHierarchy());

    // The first step back pauses the race, this one leaves the menu and starts the count. The race
    // stays paused and the interface locked until the count has run out.
    navigation.GoBack();
    CHECK(game.gamePaused());
    CHECK(GameUI::IsLocked());
    UIRaceResumeCounterContext& counter = *screens.Get<UIRaceResumeCounterContext>();
    // The three numbers take between 1.7 and 1.9 seconds together, as the last part shows, so the
    // 2 is up after one second.
    Frames(1.0f);
    CHECK(ShownOn(counter.object(), "counter") == "2");
    navigation.GoBack();                               // not now
    CHECK(screens.IsActive<UIRaceResumeCounterContext>());

    // Whoever looks elsewhere gets the whole count again
    counter.OnApplicationFocus(false);
    // Time without focus does not count, or the race would go on unseen.
    Frames(3);
    CHECK(game.gamePaused());
    counter.OnApplicationFocus(true);
    CHECK(ShownOn(counter.object(), "counter") == "3");
    Frames(1.7f);
    CHECK(game.gamePaused());
    Frames(0.2f);
    CHECK_FALSE(game.gamePaused());
    CHECK_FALSE(GameUI::IsLocked());
    CHECK(Time::GetTimeScale() == 1);
    CHECK(window.object().activeInHierarchy());
}

TEST_CASE_FIXTURE(RaceScreens, "the dial tells when to shift")
{
    // Turns a filled arc back into engine speed: the dial spans 270 of 360 degrees, so a fill of
    // 0.75 gives MAX_RPM.
    const auto filled = [this](const char* band) { return canvas.FindInChildren(band)->Get<Arc>()->fillAmount() * 360 / 270 * CarDashboard::MAX_RPM; };
    CarDesc slow = player.baseCar->car->GetCarDesc();
    // With the limiter at 7000 the sectors stand at 50, 60 and 80 percent of it before the start
    // and at 81, 92 and 98 percent once the cars are off.
    slow.engine.revLimiter = 7000;
    player.baseCar->car->SetCarDesc(slow);
    RaceGameCtx::isCarsStarted = false;
    ShowRace();
    Frames(0.6f);
    CHECK(filled("graySector") == doctest::Approx(3500));
    CHECK(filled("yellowSector") == doctest::Approx(4200));
    CHECK(filled("greenSector") == doctest::Approx(5600));
    RaceGameCtx::isCarsStarted = true;
    Frames(0.6f);
    CHECK(filled("graySector") == doctest::Approx(5670));
    CHECK(filled("yellowSector") == doctest::Approx(6440));
    CHECK(filled("greenSector") == doctest::Approx(6860));
    CHECK(GearLabel(-1) + GearLabel(0) + GearLabel(6) == "RN6");
}

TEST_CASE_FIXTURE(RaceScreens, "rivals ahead carry their place, those beside and behind do not")
{
    ShowRace();
    Frames(0.1f);
    GlobalEventSystem<RaceStartedEvent>::Raise({});    // so soon after its hiding that it must wait
    Frames(0.2f);
    CHECK(Opacity(0) == 0);
    Frames(0.8f);
    CHECK(Opacity(0) == 1);
    CHECK(ShownOn(Marker(0).object(), "positionText") == "1");
    CHECK(Opacity(3) == 0);

    context.racers[0].position = 7;
    Frames(0.3f);
    CHECK(ShownOn(Marker(0).object(), "positionText") == "?");
    // SetVisible tells whether the change was taken: showing a marker right after hiding it is
    // refused unless the second argument forces it.
    CHECK(Marker(0).SetVisible(false));
    CHECK_FALSE(Marker(0).SetVisible(true));
    CHECK(Marker(0).SetVisible(true, true));
}

TEST_CASE_FIXTURE(RaceScreens, "each kind of race has its badge")
{
    const struct { StageType type; int bossId; const std::type_info& badge; const char *shown, *hidden; } cases[] = {
        {StageType::Knockout,    -1, typeid(CarPositionMarker), "positionText", "bossIcon"},
        {StageType::Duel,         1, typeid(CarPositionMarker), "bossIcon",     "positionText"},
        {StageType::Police,      -1, typeid(CarHealthBar),      "fill",         "positionText"},
        {StageType::Multiplayer, -1, typeid(CarGhostMarker),    "nicknameText", "bossIcon"},
        {StageType::FreeRide,    -1, typeid(DuelCarMarker),     "rivalIcon",    "positionText"},
    };
    for (const auto& c : cases)
    {
        INFO(ToString(c.type));
        context.stageMeta->stageType = c.type;
        context.stageMeta->bossId = c.bossId;
        CarMarkerBase* marker = AddCarMarker(context.racers[0].baseCar());
        REQUIRE(marker);
        CHECK(typeid(*marker) == c.badge);
        CHECK(marker->object().FindInChildren(c.shown)->activeSelf());
        // A badge may lack the widget altogether, which is as good as hidden.
        const SceneObject* hidden = marker->object().FindInChildren(c.hidden);
        CHECK((!hidden || !hidden->activeSelf()));
    }
}

TEST_CASE_FIXTURE(RaceScreens, "the names of ghosts that drive side by side stand one above the other")
{
    NewObject("camera").Add<Camera>().transform().SetPosition({0, 3, 190});
    context.stageMeta->stageType = StageType::Multiplayer;
    std::vector<CarGhostMarker*> ghosts;
    // The three cars are a lane apart across the road and one apart along it, so each name has its
    // own distance from the camera.
    for (const float x : {-1.0f, 0.0f, 1.0f})
    {
        BaseCar& car = *AddRacer<RivalCar>(x * laneWidth, 230 + x, 30).baseCar;
        ghosts.push_back(dynamic_cast<CarGhostMarker*>(AddCarMarker(car)));
        ghosts.back()->object().FindInChildren("nicknameText")->Get<Text>()->SetText("Alexandra Pavlovna");
    }
    Frames(0.6f);
    GlobalEventSystem<RaceStartedEvent>::Raise({});
    Frames(1.5f);
    const Rect near = ghosts[0]->NameOnScreen(), middle = ghosts[1]->NameOnScreen(), far = ghosts[2]->NameOnScreen();
    // These two make sure that the names do overlap across the screen; otherwise the checks of
    // their heights would prove nothing.
    CHECK(near.XMax() > middle.x);
    CHECK(middle.XMax() > far.x);
    CHECK(middle.y >= near.YMax() - 0.001f);
    CHECK((far.y >= middle.YMax() - 0.001f || far.YMax() <= middle.y + 0.001f));
}

TEST_CASE_FIXTURE(RaceScreens, "a health bar follows the damage, and goes with the car")
{
    context.stageMeta->stageType = StageType::Elimination;
    BaseCar& rival = context.racers[0].baseCar();
    CarHealth& health = rival.object().Add<CarHealth>();
    health.Set(rival, 200, 1);
    const Ref<CarMarkerBase> marker = AddCarMarker(rival);
    GlobalEventSystem<RaceStartedEvent>::Raise({});
    // 50 of 200 is a quarter: the bar is filled to 0.25, and its colour has 0.75 red and 0.25
    // green.
    health.SetHealth(50);
    Frames(0.6f);
    const Image& fill = *marker->object().FindInChildren("fill")->Get<Image>();
    CHECK(fill.fillAmount() == 0.25f);
    CHECK(fill.color() == Color{0.75f, 0.25f, 0, 1});
    // The event alone is raised, without a call to SetHealth; the bar goes by what the event tells
    // it, and the Ref is then empty.
    health.HealthChangedEvent.Raise(0, 200);
    Step();
    CHECK_FALSE(marker);
}

TEST_CASE_FIXTURE(RaceScreens, "a hunt has its own words")
{
    using How = CarDroppedOutType;
    const struct { StageType type; How how; const char *message, *banner; } cases[] = {
        {StageType::Police,      How::Damaged,     "policeRivalDamaged",          "policeFinishMessage"},
        {StageType::Police,      How::Neutralized, "policeRivalNeutralized",      "policeFinishMessage"},
        {StageType::Elimination, How::Damaged,     "eliminationRivalDamaged",     "eliminationFinishMessage"},
        {StageType::Elimination, How::Neutralized, "eliminationRivalNeutralized", "eliminationFinishMessage"},
    };
    RaceContextData::raceMetaWrapper = std::make_shared<StageMetaWrapper>(*context.stageMeta);
    RaceSummary::current = std::make_shared<RaceSummary>(RaceSummary{.isCompletionSuccessful = true});
    for (const auto& c : cases)
    {
        INFO(c.message);
        context.stageMeta->stageType = c.type;
        ShowRace();
        // The general message stays away in a hunt; the text comes with the violator's event
        // below, which tells how he was stopped.
        GlobalEventSystem<RacerCarDroppedOutEvent>::Raise({context.racers[0].racerCar.get(), false, 1});
        CHECK_FALSE(IsShown("rivalDroppedOut"));
        GlobalEventSystem<ViolatorCarDroppedOutEvent>::Raise({context.racers[0].racerCar.get(), c.how});
        CHECK(IsShown(c.message));
        GlobalEventSystem<RaceEndedEvent>::Raise({});
        CHECK(IsShown(c.banner));
        CHECK_FALSE(IsShown("finishMessage"));
        // The widgets are found by name under one canvas, so this window has to be gone before the
        // next pass shows its own.
        screens.ClearAll();
        FreeDestroyed();
    }
    RaceSummary::current = nullptr;
}

TEST_CASE_FIXTURE(RaceScreens, "a message waits through a pause and then goes; a banner leaves the race's dice alone")
{
    UIRaceWindowContext& window = ShowRace();
    window.Get<UIRacePopupsNew>()->ShowRivalDroppedOutMessage();
    Frames(0.5f);
    window.Pause();
    Frames(3);
    navigation.GoBack();
    // The pause and the count after it do not wear the message out: with a count of at least 1.7
    // seconds, it has been up for at most 0.5 + 0.3 = 0.8 seconds of the race when it is checked.
    Frames(2);
    CHECK(IsShown("rivalDroppedOut"));
    Frames(2);
    CHECK_FALSE(IsShown("rivalDroppedOut"));

    // Both draws start from the same seed. If the banner took a number from Random, the draw after
    // it would be a different one, and a race would no longer repeat itself.
    const auto drawAfter = [&](bool banner)
    {
        Random::Seed(5);
        if (banner)
            window.Get<UIRacePopupsNew>()->ShowFinishMessage(StageType::Race);
        return Random::RangeInt(0, 1000000);
    };
    CHECK(drawAfter(true) == drawAfter(false));
}

TEST_CASE_FIXTURE(RaceScreens, "police lights shine while a chasing car is near")
{
    ShowRace();
    CopCar& cop = context.racers[1].racerCar->object().Add<CopCar>();
    cop.SetEnabled(false);
    Frames(0.6f);
    CHECK_FALSE(IsShown("leftBlinker"));
    GlobalEventSystem<CopActivatedEvent>::Raise({true, &cop});
    Frames(0.1f);
    CHECK(IsShown("leftBlinker"));
    GlobalEventSystem<AllCopsDeactivatedEvent>::Raise({});
    Frames(1.1f);
    CHECK_FALSE(IsShown("leftBlinker"));
}

TEST_CASE_FIXTURE(RaceScreens, "what is called out")
{
    // A car that drops out raises its own event instead of the race's end. The car is racer 0 each
    // time; the player flag alone makes it the player's failure.
    const struct { const char* name; bool success, forceExit, dropsOut, player; const char* shown; } cases[] = {
        {"won",                true,  false, false, false, "finishMessage"},
        {"lost",               false, false, false, false, "failedMessage"},
        {"left",               false, true,  false, false, "failedMessage"},
        {"the player is out",  false, false, true,  true,  "failedMessage"},
        {"a rival is out",     false, false, true,  false, "rivalDroppedOut"},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        ShowRace();
        RaceSummary::current = std::make_shared<RaceSummary>();
        RaceSummary::current->isCompletionSuccessful = c.success;
        RaceSummary::current->forceExit = c.forceExit;
        if (c.dropsOut)
            GlobalEventSystem<RacerCarDroppedOutEvent>::Raise({context.racers[0].racerCar.get(), c.player, 1});
        else
            GlobalEventSystem<RaceEndedEvent>::Raise({});
        Frames(0.5f);
        for (const std::string popup : {"finishMessage", "failedMessage", "rivalDroppedOut"})
            CHECK(IsShown(popup.c_str()) == (popup == c.shown));
        Frames(3);
        CHECK_FALSE(IsShown("rivalDroppedOut"));       // it goes by itself
        screens.ClearAll();
        FreeDestroyed();
    }
    RaceSummary::current = nullptr;
}

TEST_CASE_FIXTURE(RaceScreens, "tricks add up while they follow each other")
{
    ShowRace();
    const auto nearMiss = [](float nitro)
    {
        const TrickInfo trick{.type = TrickType::SideClose, .totalComboRewardNitro = nitro};
        GlobalEventSystem<PlayerCarTrickComboEvent>::Raise({&trick});
    };
    // A near miss brings its own amount, which is added, while a drift brings its running total,
    // which replaces the last one: 10 + 15 + 30 = 55, and with the drift at 45 it is 70.
    const auto drift = [](float total)
    {
        const TrickInfo trick{.type = TrickType::Drift};
        const DriftData data{.totalPoints = total};
        GlobalEventSystem<PlayerCarDriftTrickEvent>::Raise({&trick, &data});
    };
    drift(1);
    CHECK_FALSE(IsShown("itemTrick"));
    nearMiss(10);
    nearMiss(15);
    CHECK(Shown("trickMessageText") == "25");
    const std::string name = Shown("trickTypeText");
    drift(30);
    CHECK(Shown("trickMessageText") == "55");
    CHECK(Shown("trickTypeText") == name);             // it does not cut off what is still coming up
    Frames(1);
    drift(45);
    CHECK(Shown("trickMessageText") == "70");
    CHECK(Shown("trickTypeText") != name);
    // The message outlives the last trick by between 1.9 and 2.6 seconds. After that the sum
    // starts from nothing, so 4 is shown and not 74.
    Frames(1.9f);
    CHECK(IsShown("itemTrick"));
    Frames(0.7f);
    CHECK_FALSE(IsShown("itemTrick"));
    nearMiss(4);
    CHECK(Shown("trickMessageText") == "4");
}

TEST_CASE_FIXTURE(RaceScreens, "radars show the three nearest cars behind, side by side")
{
    RectOf(canvas).SetSize({1920, 1080});              // there is no window to give it a size
    ShowRace();
    std::vector<RacerCar*> cars;
    // The player is at 200, so the others are 20, 40, 60 and 140 behind.
    for (const float z : {260.0f, 180.0f, 160.0f, 140.0f, 60.0f})     // the first is ahead
        cars.push_back(AddRacer<RivalCar>(0, z, 30).racerCar.get());
    for (RacerCar* car : cars)
        GlobalEventSystem<RadarWantedEvent>::Raise({car});
    Step();
    std::vector<BaseRadar*> radars = canvas.GetAllInChildren<BaseRadar>();
    REQUIRE(radars.size() == 5);
    // One value for each car in the order above: the one ahead gets none, the three nearest behind
    // fade by thirds, and the fourth is left out.
    const float opacities[] = {0, 1, 2 / 3.0f, 1 / 3.0f, 0};
    for (size_t i = 0; i < radars.size(); ++i)
        CHECK(radars[i]->Get<CanvasGroup>()->alpha == doctest::Approx(opacities[i]).epsilon(0.001));
    CHECK(ShownOn(radars[1]->object(), "info") == std::to_string(int(20 - player.baseCar->length())));
    CHECK(ShownOn(radars[4]->object(), "info") == "130");
    CHECK(RectOf(*radars[1]).anchoredPosition().x == doctest::Approx(0));      // right behind, and shown there; the others give way
    for (const size_t i : {1u, 2u})
        CHECK(RectOf(*radars[i + 1]).anchoredPosition().x > RectOf(*radars[i]).anchoredPosition().x + RectOf(*radars[i]).size().x);

    // With no offset a radar cannot move out of the way, and the step must still come to an end.
    // The value belongs to the shared parameters, so it is kept and put back.
    const float way = std::exchange(GlobalParams::current.general.carRadarOverlapOffset, 0.0f);
    Step();                                            // they lie over each other, and the race goes on
    GlobalParams::current.general.carRadarOverlapOffset = way;

    GlobalEventSystem<RacerCarDroppedOutEvent>::Raise({cars[1], false, 4});
    Step();
    CHECK_FALSE(radars[1]->object().activeSelf());
    CHECK(radars[2]->Get<CanvasGroup>()->alpha == 1);
}

TEST_CASE_FIXTURE(RaceScreens, "a radar that makes way for one does not land on another")
{
    RectOf(canvas).SetSize({1920, 1080});
    ShowRace();
    // The first car is off to the side and the other two are straight behind, so the third has to
    // make way for the second without covering the first.
    for (const Vector2& place : {Vector2(3.6f, 180), {0, 160}, {0, 140}})
        GlobalEventSystem<RadarWantedEvent>::Raise({AddRacer<RivalCar>(place.x, place.y, 30).racerCar.get()});
    Step();
    const std::vector<BaseRadar*> radars = canvas.GetAllInChildren<BaseRadar>();
    for (const size_t i : {0u, 1u})
        CHECK(std::abs(RectOf(*radars[2]).anchoredPosition().x - RectOf(*radars[i]).anchoredPosition().x) > RectOf(*radars[i]).size().x);
}

TEST_CASE("the lane radar's arrows")
{
    using enum LaneRadarBase::RadarArrow;
    // The offsets fit half a road as the unit, where a lane is 2 / lanes wide: 0.5 with four
    // lanes, a third with six. One lane aside gives an arrow and two a double one, so -0.7 with
    // six is Left2x. A single lane gives none, even at 5.
    const struct { float offset; int lanes; LaneRadarBase::RadarArrow arrow; } cases[] = {
        {0.49f, 4, None}, {0.5f, 4, Right}, {1, 4, Right2x}, {-0.4f, 6, Left}, {-0.7f, 6, Left2x}, {5, 1, None},
    };
    for (const auto& c : cases)
        CHECK(LaneRadarBase::ChooseArrow(c.offset, c.lanes) == c.arrow);
}

TEST_CASE_FIXTURE(RaceScreens, "the lane radar of a pursuit follows the nearest rival who is still on the run")
{
    context.stageMeta->stageType = StageType::Police;
    ShowRace();
    CHECK(ShownOn(*canvas.FindInChildren("laneRivalRadar"), "laneDistance") == "30");
    context.racers[1].failed = true;
    Frames(0.12f);
    // With racer 1 out, the next nearest is racer 3 at 150, fifty behind, and not racer 0, sixty
    // ahead. The tolerance lets the cars move a little in the meantime.
    CHECK(std::stoi(ShownOn(*canvas.FindInChildren("laneRivalRadar"), "laneDistance")) == doctest::Approx(-50).epsilon(0.03));
    CHECK_FALSE(IsShown("lanePointRadar"));
}
