// Before a race: the preview, the choice of the car, and the fuel that a start takes.
#include "campaign/SideModesSaveData.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/WorldMapRootState.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "data/records/CarRecords.h"
#include "economy/Customer.h"
#include "economy/Economy.h"
#include "economy/boosters/BoostersManager.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "engine/stores/Preferences.h"
#include "flow/GameUI.h"
#include "garage/Garage.h"
#include "race/RacePreparation.h"
#include "race/RaceSummary.h"
#include "raceui/RaceStates.h"
#include "raceui/RaceUI.h"
#include "raceui/preview/UIRacePreviewPanelContext.h"
#include "track/road/TrackSegmentList.h"

namespace
{
// The fixture of the cases below. Use and GoBack send their input through the one device that a
// case has chosen, and then let half a second pass, so that a window has time to open or close
// before the next check looks at it.
struct BeforeRace : Customer
{
    MenuDevice device = MenuDevice::Mouse;

    // The list is static and so outlives a test. Without this, a car and stage that were warned
    // about in one case would stay silent in a later one, and the outcome would hang on the order
    // of the cases.
    BeforeRace() { UIRacePreviewPanelContext::s_lowRatingCarAndStages.clear(); }

    static FuelService& fuel() { return Service<FuelService>(); }
    static bool Says(std::string_view widget, std::string_view words) { return Words(widget).find(words) != std::string::npos; }
    // The widget has to be shown first. Otherwise one that is missing could pass as focused while
    // nothing has the focus, since both sides would be empty.
    static bool IsFocused(std::string_view widget) { return Shown(widget) && Focus::Get() == Shown(widget); }

    // Shows the preview on whatever owns the current context, without the way through the map. The
    // race has to carry its type and car in the wrapper, because the preview gets nothing else but
    // the campaign id.
    void Open(const StageMetaVask& stage, RaceType type = RaceType::Race, int carId = -1)
    {
        const auto race = std::make_shared<StageMetaWrapper>(stage, type, carId);
        RacePreview::Show(*ContextOwner::current(), race, race->campaignId());
        Run(0.5f);
    }

    void Open(int stageId, RaceType type = RaceType::Race, int carId = -1) { Open(*StageUtils::GetStageMeta(stageId), type, carId); }

    void Use(std::string_view widget)
    {
        Press(widget, device);
        Run(0.5f);
    }

    // Each device has its own way back: the mouse needs a button on the screen, while keys and
    // gamepad send an input that belongs to no widget.
    void GoBack()
    {
        if (device == MenuDevice::Mouse)
            Press("back");
        else
            device == MenuDevice::Keys ? Type("escape") : Pad("buttonEast");
        Run(0.5f);
    }
};
}

// doctest runs the body once for each subcase, each time with a new fixture, so the amounts of
// fuel below count from the start for each device.
TEST_CASE_FIXTURE(BeforeRace, "a race is started in another car and restarted with one device, and its fuel stays spent")
{
    SUBCASE("mouse") { device = MenuDevice::Mouse; }
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }

    // Both cars are owned and pico is the selected one, so that picking car37 in the list is a
    // real change.
    CarServiceManager::TrySetCarPurchased(kestrel, true);
    CarSelection::SetRaceSelectedCarId(pico);
    ChooseStage(device);
    Run(0.5f);
    CHECK(IsFocused("start"));
    CHECK(Says("heading", fmt::format("Race 1/{}", ChapterManager::GetChainStageList(5000).size())));
    CHECK_FALSE(Shown("boosters"));
    for (const char* card : {"car37", "car37"})        // the same one again closes the list, too
    {
        Use("changeCar");
        Use(card);
        CHECK_FALSE(IsOpen("UIRaceCarSelectionPanelContext"));
    }
    CHECK(Says("carPanel", "Kestrel"));
    CHECK(IsFocused("start"));
    Use("start");
    REQUIRE(RunUntil<RacePlayState>(9));
    CHECK(RaceGameCtx::playerCarId() == kestrel);
    // remainingFuel counts what is missing from a full tank, not what is left in it: 0 when
    // nothing is spent, 1 after this start, and 2 after the restart below.
    CHECK(fuel().remainingFuel() == 1);

    // A restart says what it takes. Back from it leads to the pause, and costs nothing
    Type("escape");
    CHECK(Words("restart") == "Start again 1");
    Use("restart");
    CHECK(IsFocused("start"));
    GoBack();
    CHECK(IsOpen("UIInGameMenuWindowContext"));
    // The pause menu has to come back over the race that waits. The garage row belongs to the
    // menus outside a race, and a time scale of 0 shows that the race still stands.
    CHECK_FALSE(IsOpen("UITopGarageRowContext"));
    CHECK(Time::GetTimeScale() == 0);

    Use("restart");
    Use("start");
    // A restart from the pause passes through RaceRestartState before the race is played again.
    // The pause had set the time scale to 0, so the new race has to set it back to 1 or nothing
    // would move.
    REQUIRE(RunUntil<RaceRestartState>(2));
    REQUIRE(RunUntil<RacePlayState>(8));
    CHECK(Time::GetTimeScale() == 1);
    // This starts the game anew, not the race. Both starts have to be in the saved data: 1 for the
    // first and 1 for the second make 2.
    Restart();
    CHECK(fuel().remainingFuel() == 2);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(BeforeRace, "cars, rivals too, and road of a race get ready while the engine revs")
{
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        CarResourceProvider::Prepare(car.prefabName, *LoadCarShape(car.prefabName));
    CarResourceProvider::MakeRoom({});                 // so many that it forgets all, also those of earlier races
    ChooseStage();
    Run(0.5f);
    // A copy, so that clearing its segments below leaves the loaded track as it is.
    TrackData road = *TrackData::Load(RaceContextData::lastStage->levelResourcePath);
    const std::string season = fmt::format("{} with {}", road.segmentPrefabsData.front().seasonName, road.road);
    // ForgetUnusedResources can drop only what nobody holds, so the copy lets go of its segments
    // first. The REQUIRE then proves that the list is gone, and finding it again later shows that
    // the start of the race has brought it back.
    road.segmentPrefabs.clear();
    ForgetUnusedResources();
    REQUIRE_FALSE(FindLoaded(typeid(SeasonSegmentList), season));

    Press("start");
    REQUIRE(RunUntil<LoadRaceState>(4));
    // No step may be left when loading begins, so all of the preparation has to fit between the
    // press and LoadRaceState.
    CHECK(StepsBeforeRace(*RaceContextData::lastStage, CarSelection::GetRaceSelectedCarId()).empty());
    CHECK(FindLoaded(typeid(SeasonSegmentList), season));
    // The names are gathered now, before the race puts its cars on the road. Later a rival would
    // be ready in any case, and the check would prove nothing.
    std::set<std::string> ready;
    for (const RivalCarMetaVask& car : BaseModel::QueryAll<RivalCarMetaVask>())
        if (CarResourceProvider::IsReady(car.prefabName))
            ready.insert(car.prefabName);
    REQUIRE(RunUntil<RaceStartState>(4));
    REQUIRE(RaceGameCtx::racerCarsCount() > 1);
    // Counting starts at 1, as the set holds rivals only and the player's car is not among them.
    // The REQUIRE above keeps the loop from passing without a single check.
    for (int i = 1; i < RaceGameCtx::racerCarsCount(); ++i)
        CHECK(ready.contains(RaceGameCtx::GetRacerCar(i)->object().name));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(BeforeRace, "a replay from the result reloads the race, and offers less for a stage that is won")
{
    ChooseStage();
    Run(0.5f);
    // Read before the stage is won, to be compared with the offer after the win.
    const std::string firstReward = Words("reward");
    Use("start");
    DriveToEnd();
    REQUIRE(RaceSummary::current->isCompletionSuccessful);
    RacePreview::ShowForReplay(*ContextOwner::current());
    Run(0.5f);
    // The path limits the search to the preview, since it is opened from the result of the race.
    CHECK(Words("UIRacePreviewPanelContext/reward") != firstReward);
    Use("start");
    // A replay from the result goes through RaceReloadState, unlike a restart from the pause,
    // which goes through RaceRestartState.
    CHECK(RunUntil<RaceReloadState>(2));
    CHECK(RunUntil<RacePlayState>(8));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(BeforeRace, "an empty tank starts nothing, and offers a can if there is one")
{
    // Taking away just what is there leaves 0, however large the tank is.
    fuel().ChangeFuel(-fuel().currentFuel());
    Open(500001);
    Use("start");
    // Without a can the window only tells of the empty tank, and its button leads on to the fuel
    // packs.
    CHECK(Says("UIModalWindowContext", "Out of fuel"));
    Use("ok");
    CHECK(Shown("fuelPacks"));
    GoBack();

    // With one can in stock the same window becomes an offer. Cancel keeps the can and leads to
    // the packs, while ok turns it into 1 fuel but does not start the race yet.
    Give("fuel", 1);
    Use("start");
    Use("cancel");
    CHECK(inventory().GetCount("fuel") == 1);
    CHECK(Shown("fuelPacks"));
    GoBack();
    Use("start");
    Use("ok");
    CHECK(inventory().GetCount("fuel") == 0);
    CHECK(fuel().currentFuel() == 1);

    // The 1 fuel from the can pays for this start, so the tank is at 0 again once the race is on.
    Use("start");
    CHECK(RunUntil<RacePlayState>(9));
    CHECK(fuel().currentFuel() == 0);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(BeforeRace, "a start button that goes away unlocks the interface, and gives the fuel back only at first")
{
    // Both rounds share one tank. The first leaves 0 spent, so the 1 of the second round comes
    // from that round alone. Only the first pair names its type, and the other takes it over.
    for (const auto& [seconds, spent] : {std::pair(0.3f, 0), {1.2f, 1}})
    {
        CAPTURE(seconds);
        Open(500001);
        Press("start");
        Run(seconds);
        CHECK(GameUI::IsLocked());
        // The panel goes while its start is still under way and the interface is locked. Unless
        // the lock is lifted then, the player could press nothing more.
        ContextOwner::current()->Hide<UIRacePreviewPanelContext>();
        // Long enough for a start that is still running to show itself. No race may come of it.
        Run(3);
        CHECK_FALSE(GameUI::IsLocked());
        CHECK(fuel().remainingFuel() == spent);
        CHECK(RaceGameCtx::instance == nullptr);
    }
}

TEST_CASE_FIXTURE(BeforeRace, "fuel for a race that never began comes back with the next start, that of one that began does not")
{
    Open(500001);
    Press("start");
    REQUIRE(RunUntil<LoadRaceState>(4));
    CHECK(fuel().remainingFuel() == 1);
    // The fuel was already taken when loading began, but the race was not yet played, so the next
    // launch of the game has to give it back.
    Restart();
    Run(1);
    CHECK(fuel().isFuelFull());

    wallet().SetHard(20);
    ChooseStage();
    Service<BoostersManager>().Buy(*BoostersManager::GetOffer(StageType::Race)[0]);
    Use("start");
    REQUIRE(RunUntil<RacePlayState>(9));
    // The store is read before Restart, so that nothing written by the restart can make up for a
    // save that came too late. Of 20 gold the booster took 2, which leaves 18.
    const std::string gold = ProfileStore().GetText("SaveData.MoneySaveData"), held = ProfileStore().GetText("SaveData.BoostersSaveData");
    CHECK(gold.find(R"("gold":"18")") != std::string::npos);           // so much is known if the game is killed now
    CHECK(held.find("RPM") == std::string::npos);
    Restart();
    Run(1);
    CHECK(fuel().remainingFuel() == 1);
    CHECK(wallet().totalHard() == 18);
}

TEST_CASE_FIXTURE(BeforeRace, "a race that the player's car may not enter takes his best other one, and leaves him his own for the rest")
{
    constexpr int halcyon = 5, nightjar = 9;
    for (const int carId : {kestrel, halcyon, nightjar})
        CarServiceManager::TrySetCarPurchased(carId, true);
    // The case needs a selected car that stage 500001 does not admit. Were another one selected
    // here, the checks below could pass without any replacement.
    REQUIRE(CarSelection::GetRaceSelectedCarId() == nightjar);
    Open(500001);
    // Kestrel is owned as well, so Halcyon shows that the choice goes by more than being the
    // player's.
    CHECK(Says("carPanel", "Halcyon"));
    GoBack();
    CHECK(CarSelection::GetRaceSelectedCarId() == nightjar);

    Open(500001);
    Use("start");
    REQUIRE(RunUntil<RacePlayState>(9));
    CHECK(RaceGameCtx::playerCarId() == halcyon);
    Type("escape");
    Use("restart");                                    // the same car, and still only for this race
    Use("start");
    REQUIRE(RunUntil<RaceRestartState>(2));
    REQUIRE(RunUntil<RacePlayState>(8));
    CHECK(RaceGameCtx::playerCarId() == halcyon);
    // Leaving for the map ends the loan: the replacement lasted through the race and its restart,
    // and now the player's own choice counts again.
    WorldMapRootState::OpenWorldMap();
    REQUIRE(RunUntil<WorldMapState>(9));
    CHECK(CarSelection::GetRaceSelectedCarId() == nightjar);
}

TEST_CASE_FIXTURE(BeforeRace, "a special race allows the cars of the chapter beside which it lies")
{
    constexpr int nightjar = 9;
    // Each stage lies beside one chapter. The player owns Nightjar in both rounds, yet beside
    // chapter 5000 he has to be offered Pico, and only beside 5002 Nightjar.
    const struct { int chapterId, stageId; const char* car; } cases[] = {{5000, 300001, "Pico"}, {5002, 300002, "Nightjar"}};
    WinSampleChapters(2, 1);
    CarServiceManager::TrySetCarPurchased(nightjar, true);
    // Only the stages set below may remain, so that the first random one of a chapter is the one
    // that is meant.
    Record<SpecialRacesSaveData>().specialRacesDatas.clear();
    for (const auto& [chapterId, stageId, car] : cases)
    {
        const SpecialStageData stage{stageId, StageUtils::GetStageMeta(stageId)->levelResourcePath, SpecialRaceSubType::RandomEasy};
        Record<SpecialRacesSaveData>().SetStagesData(chapterId, {.chapterId = chapterId, .randomStages = {stage}}, true);
    }
    // The records were written behind the back of the running service, so the game is started
    // again to read them.
    Restart();
    Run(1);
    for (const auto& [chapterId, stageId, car] : cases)
    {
        CAPTURE(chapterId);
        const auto race = std::make_shared<StageMetaWrapper>(Service<TimedSpecialRaces>().GetStages(chapterId)->random.at(0));
        RacePreview::Show(*ContextOwner::current(), race, race->campaignId());
        Run(0.5f);
        CHECK(Says("carPanel", car));
        CHECK(TimedSpecialRaces::FindStoryChapterId(stageId) == chapterId);
        Use("changeCar");
        CHECK_FALSE(Says("UIRaceCarSelectionPanelContext", "best rating"));
        CHECK(Says("UIRaceCarSelectionPanelContext", "match for any car"));
        // Two steps back, the first out of the list of cars and the second out of the preview, so
        // that the next round begins where this one did.
        GoBack();
        GoBack();
    }
}

TEST_CASE_FIXTURE(BeforeRace, "a race for one of the player's cars sells it to him again when he has sold it")
{
    CarServiceManager::TrySetCarPurchased(kestrel, true);
    CarServiceManager::TrySetCarPurchased(pico, false);
    wallet().SetSoft(100'000);
    Open(300001, RaceType::MonoRace, pico);
    CHECK(Says("carPanel", "No car for this race"));
    // TryPress answers with a text instead of failing the test, and an empty one means that the
    // press went through. Here the start is barred, and the full tank shows that the attempt cost
    // nothing.
    CHECK_FALSE(TryPress("start").empty());
    CHECK(fuel().isFuelFull());
    Use("changeCar");
    Use("car36");
    REQUIRE(IsOpen("UIModalBuyForCashContext"));
    Use("ok");
    CHECK(CarServiceManager::IsCarOwned(pico));
    // The race admits this one car, so once it is owned there is nothing left to choose.
    CHECK_FALSE(Shown("changeCar"));
    Use("start");
    REQUIRE(RunUntil<RacePlayState>(9));
    CHECK(RaceGameCtx::playerCarId() == pico);
}

TEST_CASE_FIXTURE(BeforeRace, "a race's own car starts though it is not the player's, and does not become his race car")
{
    Open(300001, RaceType::XRace, vanta);
    CHECK_FALSE(Shown("changeCar"));
    Use("start");
    REQUIRE(RunUntil<RacePlayState>(9));
    CHECK(RaceGameCtx::playerCarId() == vanta);
    // The race's car was used in the race but must not be remembered as the player's last choice.
    CHECK(Economy::lastSelectedCarId() == pico);
}

TEST_CASE_FIXTURE(BeforeRace, "without an allowed car the start is barred, and the way leads to the list of cars")
{
    static StageMetaVask stage;                        // it is remembered beyond this test
    // A copy of the row, so that the car demanded here does not change the stage in the table for
    // other tests.
    stage = *StageUtils::GetStageMeta(500001);
    stage.hardcodedCarId = kestrel;
    Open(stage);
    CHECK(Shown("permittedCars"));
    CHECK_FALSE(TryPress("start").empty());
    CHECK(fuel().isFuelFull());

    CarServiceManager::TrySetCarPurchased(kestrel, true);
    Use("changeCar");
    Use("car37");
    CHECK_FALSE(Shown("permittedCars"));
    Use("start");
    // The fuel is taken within the half second that Use waits, so the race need not be loaded for
    // this check.
    CHECK(fuel().remainingFuel() == 1);
}

TEST_CASE_FIXTURE(BeforeRace, "the list of cars leads to the garage, but not out of a race that waits")
{
    ChooseStage();
    Use("start");
    REQUIRE(RunUntil<RacePlayState>(9));
    Type("escape");
    Use("restart");
    Use("changeCar");
    // The garage would lead away from the race that is paused behind the list. After the restart
    // of the game no race waits, and the same list has the button.
    CHECK_FALSE(Shown("UIRaceCarSelectionPanelContext/garage"));
    Restart();
    Open(500001);
    Use("changeCar");
    Use("UIRaceCarSelectionPanelContext/garage");
    Run(2);
    CHECK(Garage::IsOpen());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(BeforeRace, "the player hears once for each car and stage that the car is too slow")
{
    // The second visit to 500201 is silent, but 500202 warns again with the same car, so it is the
    // pair that is remembered and not the car alone.
    for (const auto& [stageId, isWarned] : {std::pair(500001, false), {500201, true}, {500201, false}, {500202, true}})
    {
        CAPTURE(stageId);
        Open(stageId);
        // A REQUIRE, because the steps after it depend on it: an open window has to be closed with
        // ok before the way back is free.
        REQUIRE(IsOpen("UIModalWindowContext") == isWarned);
        CHECK(Says("UIModalWindowContext", "faster car") == isWarned);
        if (isWarned)
            Use("ok");
        GoBack();
    }
    StageMetaVask oneMake = *StageUtils::GetStageMeta(500001);
    // Stage 500001 gave no warning above, so none is remembered for it. The raised rating on this
    // copy makes pico too slow.
    oneMake.requiredRating = 200;
    Open(oneMake, RaceType::MonoRace, pico);
    REQUIRE(IsOpen("UIModalWindowContext"));
    CHECK_FALSE(Says("UIModalWindowContext", "faster car"));           // he may take no other
}
