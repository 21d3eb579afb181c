// The garage as a player finds it, in the whole game.
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/CarTrade.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Image.h"
#include "flow/Game.h"
#include "flow/States.h"
#include "flow/UIUtils.h"
#include "foundation/ResourcesUtils.h"
#include "garage/Garage.h"
#include "garage/workshop/CameraRotation.h"
#include "persistence/Persistence.h"
#include "playtester/Widgets.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"

namespace
{
// Puts the player in the garage before a test's first line, so that the tests begin from the same
// place. Entering and leaving each let the game run 0.2 seconds and then require the result, which
// ends the test case at once if the garage did not open or close.
struct GarageVisit : Game
{
    // The tests rely on the first being owned from the start and the second not: it can be looked
    // at, but a later visit without an id falls back to 36.
    static constexpr int starter = 36, second = 37;
    CarSelection& selection = CarSelection::Get();

    explicit GarageVisit(std::optional<int> carId = {}) { Enter(carId); }

    void Enter(std::optional<int> carId = {})
    {
        WorldMapRootState::OpenGarageCarViewSubState(carId);
        Run(0.2f);
        REQUIRE(Garage::IsOpen());
    }

    void Leave()
    {
        WorldMapRootState::OpenWorldMap();
        Run(0.2f);
        REQUIRE(!Garage::IsOpen());
    }

    // Sends one event of finger 0 at half the screen's height. The seconds run after the event, so
    // a long time behind a move means that the finger rests there.
    void Touch(InputEvent::Kind kind, float across, float seconds)     // across: a share of the screen's width
    {
        FeedInput({.kind = kind, .device = 0, .value = WindowSize() * Vector2(across, 0.5f)});
        Run(seconds);
    }
};
}

TEST_CASE("a car that the player only looks at is shown once, and not remembered")
{
    GarageVisit visit(GarageVisit::second);
    CHECK(visit.selection.visibleCarId() == visit.second);
    visit.Leave();
    CHECK(!visit.selection.visibleCar);
    visit.Enter();
    CHECK(visit.selection.visibleCarId() == visit.starter);
    CHECK(CarSelection::GetRaceSelectedCarId() == visit.starter);
    // Two seconds let the car come to rest before its height is measured.
    visit.Run(2);
    CHECK(std::abs(visit.selection.visibleCar->transform().position().y) < 0.3f);      // it stands on the turntable
    CHECK(visit.errors == 0);
}

TEST_CASE("the map calls for a part within reach as long as there is one")
{
    GarageVisit visit;
    IGameMoney& wallet = MoneyManager::main();
    // Asking takes four seconds of play, because the mark follows the wallet with a delay. The
    // same call therefore serves to see it come and to see it go.
    const auto isCalled = [&visit] { visit.Run(4); return visit.Shown("partWithinReach/availableUpgradesBody") != nullptr; };
    wallet.SubSoft(wallet.totalSoft());
    visit.Leave();
    CHECK(!isCalled());
    wallet.AddSoft(250);                               // for the cheapest parts
    CHECK(isCalled());
    // The wallet still holds the 250, so a visit to the garage alone must not silence the mark.
    visit.Enter();
    visit.Leave();
    CHECK(isCalled());
    wallet.SubSoft(wallet.totalSoft());
    CHECK(!isCalled());
}

TEST_CASE("a car that came while the player was elsewhere is celebrated when he first sees it")
{
    GarageVisit visit;
    visit.Leave();
    constexpr int given = 3;
    CarTrade::BuyAndDeliver(given);
    // The same car is visited twice: the first time one celebration is up as soon as the car is
    // visible, the second time none. Four seconds later it has to be gone by itself in both
    // rounds.
    for (const bool isNew : {true, false})
    {
        visit.Enter(given);
        REQUIRE(visit.RunUntil([&] { return visit.selection.visibleCarId() == given; }, 5));
        CHECK(FindWidgets("celebration").size() == (isNew ? 1 : 0));
        visit.Run(4);
        CHECK(FindWidgets("celebration").empty());
        visit.Leave();
    }
}

TEST_CASE("of cars that are asked for in a hurry only the last one comes, and none after leaving")
{
    GarageVisit visit;
    const std::vector<int> cars = CarServiceManager::currentVisibleCarsIds();
    // One step forward and two back make one step back, and from the front of the list that wraps
    // round to its last car. No frame runs in between, which is why there are no specs to be had
    // yet.
    visit.selection.ChangeToNextCar();
    visit.selection.ChangeToPrevCar();
    visit.selection.ChangeToPrevCar();
    CarSpecs specs;
    CHECK(!visit.selection.GetCurrentCarSpecs(specs));
    visit.Run(0.1f);
    CHECK(FindComponents<PlayerCar>().size() == 1);
    REQUIRE(visit.selection.GetCurrentCarSpecs(specs));
    CHECK(specs.carId == cars.back());
    // An id that belongs to no car leaves the choice as it was.
    visit.selection.SetCurrentCar(123456);
    CHECK(visit.selection.currentCarId == cars.back());

    // The step past the end leads to the front again. The state changes before a frame has run, so
    // this car is still on its way and must not appear on the map.
    visit.selection.ChangeToNextCar();
    CHECK(visit.selection.currentCarId == cars.front());
    States::Change<WorldMapRootState>();
    visit.Run(0.2f);
    CHECK(FindComponents<PlayerCar>().empty());
}

TEST_CASE("a car that a race imposes wins until the player chooses again")
{
    Game game;
    // The flag marks the car as imposed by the race. The later call without it counts as the
    // player's own choice and replaces 7, yet the last selected car stays 36.
    CarSelection::SetRaceSelectedCarId(7, true);
    CHECK(CarSelection::GetRaceSelectedCarId() == 7);
    CarSelection::SetRaceSelectedCarId(GarageVisit::second);
    CHECK(CarSelection::GetRaceSelectedCarId() == GarageVisit::second);
    CHECK(CarSelection::Get().GetLastSelectedCarId() == GarageVisit::starter);         // he does not own the other
}

TEST_CASE("leaving the garage marks only the cars as seen that the player could have")
{
    GarageVisit visit;
    visit.Leave();
    const PlayerCarsSaveData& cars = Record<PlayerCarsSaveData>();
    CHECK(cars.IsCarSeen(visit.starter));
    // Taken from the list of all visible cars, not of the current ones, so that its last entry is
    // a car out of the player's reach.
    CHECK(!cars.IsCarSeen(CarServiceManager::allVisibleCarsIds().back()));
}

TEST_CASE("the view circles, follows a drag, holds where it was left and circles again")
{
    GarageVisit visit;
    CameraRotation& camera = *FindComponent<CameraRotation>();
    float before = camera.GetCurrentDirectionAndElevation().direction;
    // Gives the turn since the previous call and starts measuring anew. Calls whose result is
    // dropped are there for that restart.
    const auto turned = [&]
    {
        const float now = camera.GetCurrentDirectionAndElevation().direction;
        return now - std::exchange(before, now);
    };
    // Five seconds for 30 makes 6 a second. The tolerance is relative, about 0.3 here.
    visit.Run(5);
    CHECK(turned() == doctest::Approx(30).epsilon(0.01));

    visit.Touch(InputEvent::Kind::FingerDown, 0.5f, 0.1f);
    turned();
    // The finger rests for 1.5 seconds before it is lifted, so this is a drag and not a swipe. The
    // 108 covers the drag over a fifth of the width and the 14 seconds after the release.
    visit.Touch(InputEvent::Kind::FingerMove, 0.7f, 1.5f);
    visit.Touch(InputEvent::Kind::FingerUp, 0.7f, 14);
    CHECK(turned() == doctest::Approx(108).epsilon(0.01));
    visit.Run(2);
    CHECK(camera.state() == CameraRotation::State::Idle);

    visit.Touch(InputEvent::Kind::FingerDown, 0.7f, 0.1f);
    visit.Touch(InputEvent::Kind::FingerMove, 0.5f, 0.06f);
    visit.Touch(InputEvent::Kind::FingerUp, 0.5f, 0.1f);
    // Measured from after the release, so that what is counted below is the coasting and not the
    // finger's own movement.
    turned();
    visit.Run(0.3f);
    CHECK(turned() < -10);                             // a swipe coasts on

    constexpr int pad = 7;
    FeedInput({.kind = InputEvent::Kind::DeviceAdded, .device = pad, .control = "pad"});
    FeedInput({.kind = InputEvent::Kind::Axis, .device = pad, .control = "rightStick/x", .value = {1, 0}});
    visit.Run(1);
    CHECK(turned() > 90);
    // The stick was never let go, so the removal of the device has to end the turning.
    FeedInput({.kind = InputEvent::Kind::DeviceRemoved, .device = pad});
    visit.Run(0.1f);
    CHECK(camera.state() == CameraRotation::State::ForcedFixPosition);
}

TEST_CASE("every car has its pictures, also where nothing is drawn")
{
    Game game;
    Image& image = NewObject("card").Add<Image>();
    for (const int carId : CarServiceManager::allVisibleCarsIds())
    {
        for (const CarIconType type : {CarIconType::Covers, CarIconType::Small, CarIconType::Big})
            CHECK(ResourcesUtils::GetCarIcon(type, carId));
        // Cleared for each car, or the picture of the one before would pass the check below.
        image.sprite = nullptr;
        // The last argument follows the id's parity, so both ways of loading are used across the
        // list, though not for one and the same car.
        CHECK(UIUtils::LoadCarPreviewImage(carId, image, carId % 2 == 0));
        CHECK(image.sprite);
    }
    CHECK(game.errors == 0);
    CHECK(!ResourcesUtils::GetCarIcon(CarIconType::Small, 123456));
}

TEST_CASE("a car's upgrades open from the map, and from the garage with another car on the floor")
{
    Game game;
    // The order matters: the first car is asked for from the map, the second while the first one's
    // panel is still open. Panel and car have to be right in the same frame.
    for (const int carId : {GarageVisit::second, GarageVisit::starter})
    {
        WorldMapRootState::OpenGarageCarUpgradeView(carId);
        CHECK(game.RunUntil([&] { return Game::IsOpen("UICarUpgradeDetailsPanel") && CarSelection::Get().visibleCarId() == carId; }, 5));
    }
    CHECK(game.errors == 0);
}

TEST_CASE("a race starts from the garage, and the garage opens from a race")
{
    GarageVisit visit;
    // LoadRace takes no argument, so the race has to be remembered before it.
    RaceContextData::RememberRace(*BaseModel::GetById<StageMetaVask>(500001), 5000, RaceType::Race);
    LoadRace();
    REQUIRE(visit.RunUntil<RacePlayState>(30));
    CHECK(!FindComponent<CameraRotation>());
    CHECK(Light().fogMode != FogMode::None);           // the workshop's light stays behind

    // Straight from the race, without the map in between. The main camera must then be the
    // garage's and no longer that of the race.
    WorldMapRootState::OpenGarageCarViewSubState(visit.second);
    REQUIRE(visit.RunUntil([&] { return visit.selection.visibleCarId() == visit.second; }, 5));
    CHECK(Camera::Main() == FindComponent<CameraRotation>()->Get<Camera>());
    CHECK(visit.errors == 0);
}
