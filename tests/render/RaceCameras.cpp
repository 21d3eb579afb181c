// The views of a race, on the small road of the driving tests.
#include "driving/TestRace.h"
#include "engine/Resources.h"
#include "engine/cameratracks/CameraTrack.h"
#include "engine/render/MeshRenderer.h"
#include "persistence/UserSettings.h"
#include "race/CutsceneManager.h"
#include "render/CameraEffects.h"
#include "render/CameraSwitch.h"
#include "render/CockpitCamera.h"
#include "render/RearCamera.h"
#include "render/RearCameraRotationLimit.h"
#include "vehicle/Surfaces.h"
#include <doctest/doctest.h>

namespace
{
// A set of cameras put together by hand. The switch sits on one object and the lens on a child of
// it, so whatever moves the object carries the picture along. The members are built in the order
// in which they are declared: object has to stay first, because both the camera and the switch are
// made on it.
struct Rig
{
    Rig() : object(NewObject("rig")), camera(NewObject("camera", &object).Add<Camera>()) {}

    template<class T>
    T& Add(float view)
    {
        // The order of the Add calls is the index by which the switch knows a camera: the first
        // added is 0. A view of 0 sets no angle of its own, so the lens keeps the one it had. Add
        // the cameras before SetTarget is called, as the tests here do.
        T& added = object.Add<T>();
        added.fieldOfViewOverride = view;
        cameras.raceCameras.emplace_back(added);
        return added;
    }

    SceneObject& object;
    Camera& camera;
    CameraSwitch& cameras = object.Add<CameraSwitch>();
};

CameraSwitch& MakeCamerasWithoutProfile()
{
    // The setting is static and outlives a test case, so a choice made in an earlier one would
    // otherwise decide which camera starts here.
    UserSettings::lastCameraSelected = 0;
    CameraSwitch& cameras = MakeRaceCameras();
    cameras.Get<TiltHorizon>()->SetEnabled(false);     // it asks how the player steers
    return cameras;
}

void ShowFrames(TestRace& race, int count)
{
    for (int i = 0; i < count; ++i)
        race.Step();
}

// A standing car at z = 50 with a single rear camera and its rotation limit, as the common start
// of several tests. The race has to be declared before the player, and the rig before its camera,
// since each is made out of the one before.
struct CarFromBehind
{
    TestRace race;
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 50, 0);
    Rig rig;
    RearCamera& rear = rig.Add<RearCamera>(0);

    CarFromBehind()
    {
        rig.object.Add<RearCameraRotationLimit>();
        rig.cameras.SetTarget(player.baseCar.get());
    }

    // The car stands still afterwards, as the velocity passed is empty. Switching the camera off
    // and on makes it drop what it remembers of the last place, so one case does not leak into the
    // next.
    void PutCar(Vector3 place, float heading)          // and the camera starts anew
    {
        player.baseCar->SetSpawnPosition(place, Euler(0, heading, 0), {});
        rear.SetEnabled(false);
        rear.SetEnabled(true);
    }
    // A signed angle: a view turned to the left reads below 0, so the tests can take its size with
    // abs and tell the sides apart by the sign.
    float Yaw() const { return DeltaAngle(0, EulerAngles(rear.transform().rotation()).y); }       // the road has 0
};
}

TEST_CASE("the camera button goes round, and the car shows its inside only to its driver")
{
    // The rig has only two cameras, so the stored 7 fits none of them, and the switch has to fall
    // back to index 0 instead of reaching past its list.
    UserSettings::lastCameraSelected = 7;              // of a game with more cameras
    TestRace race;
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 20, 0);
    CarCameraSwitchHandler& handler = player.object().Add<CarCameraSwitchHandler>();
    SceneObject& seats = NewObject("seats", &player.object());
    SceneObject& roof = NewObject("roof", &player.object());
    handler.AddToInsideViewObjects(seats);
    handler.AddToOutsideViewObjects(roof);

    Rig rig;
    RearCamera& rear = rig.Add<RearCamera>(50);
    CockpitCamera& cockpit = rig.Add<CockpitCamera>(0);
    rig.cameras.SetTarget(player.baseCar.get());
    ShowFrames(race, 1);
    CHECK(rig.cameras.GetCurrentCameraIndex() == 0);
    CHECK(rear.isActiveAndEnabled());
    CHECK(rig.camera.fieldOfView == 50);

    rig.cameras.NextRaceCamera(true);
    CHECK(cockpit.isActiveAndEnabled());
    CHECK_FALSE(rear.isActiveAndEnabled());
    CHECK(rig.camera.fieldOfView == 60);               // the lens that it had before any of them
    CHECK(CameraSwitch::IsCurrentlyInsideView());
    CHECK(seats.activeSelf());
    CHECK_FALSE(roof.activeSelf());
    // The cockpit is in use at this moment, so an object that is registered late must be hidden at
    // once and not only at the next switch.
    SceneObject& shadow = NewObject("shadow", &player.object());
    handler.AddToOutsideViewObjects(shadow);
    CHECK_FALSE(shadow.activeSelf());

    // This shows the car from outside without choosing another camera: the cockpit stays the
    // selected one, which the stored 1 below confirms.
    rig.cameras.UpdateView(true);                      // for an intro
    CHECK(roof.activeSelf());
    // With two cameras the valid indices are 0 and 1. An index outside them has to leave the
    // stored choice as it was.
    rig.cameras.SetRaceCameraIndex(2);                 // there is none
    CHECK(*std::optional<int>(UserSettings::lastCameraSelected) == 1);
    // From the last index, 1, the button goes round to 0, which is the rear camera again.
    rig.cameras.NextRaceCamera(true);
    CHECK(rear.isActiveAndEnabled());
}

TEST_CASE("the rear camera stands behind the car and follows where it goes")
{
    TestRace race;
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 20, 0);
    Rig rig;
    RearCamera& rear = rig.Add<RearCamera>(0);
    rig.cameras.SetTarget(player.baseCar.get());
    ShowFrames(race, 3);
    const Transform& car = player.transform();
    // In the car's own space, behind is negative z whatever the heading, so the place can be
    // compared with distance and height directly.
    Vector3 place = car.PointFromWorld(rear.transform().position());
    CHECK(place.z == doctest::Approx(-rear.distance).epsilon(0.05));
    CHECK(place.y == doctest::Approx(rear.height).epsilon(0.1));
    CHECK(std::abs(place.x) < 0.05f);

    // The car moves straight along the road while its nose is 40 degrees off. A camera that
    // followed the nose would stand about 0.64 of the distance to the side and 0.77 behind, and
    // would fail both checks below; one that follows the movement passes them.
    player.baseCar->SetSpawnPosition({0, 0, 100}, Euler(0, 40, 0), {0, 0, 25});       // slides: the nose points to the right
    ShowFrames(race, 12);
    // Measured along the axes of the world this time, because the direction of travel counts here
    // and not that of the nose.
    place = rear.transform().position() - car.position();
    CHECK(place.z < -rear.distance * 0.9f);
    CHECK(std::abs(place.x) < rear.distance * 0.3f);

    // Travelling towards smaller z, the car has its back at the larger z. Only one frame is given,
    // so the camera has to be there straight away and may not swing round.
    player.baseCar->SetSpawnPosition({0, 0, 200}, Euler(0, 180, 0), {0, 0, -15});     // back on the road, the other way
    ShowFrames(race, 1);
    CHECK(rear.transform().position().z > car.position().z + rear.distance * 0.9f);
}

TEST_CASE_FIXTURE(CarFromBehind, "however the car stands, the player sees the road")
{
    for (const float side : {1.0f, -1.0f})             // from one side to the other it swings instead of jumping
    {
        CAPTURE(side);
        PutCar({0, 0, 50}, side * 100);
        // Read after PutCar but before a frame is drawn: in the second pass this is still the view
        // that the first pass ended with.
        float before = Yaw(), fastest = 0;
        for (int i = 0; i < 40; ++i)
        {
            ShowFrames(race, 1);
            // In the first pass the first frame may jump to its place and is left out. In the
            // second it counts, because the view goes from about 60 to about -60: 120 degrees at
            // less than 15 a frame take more than 8 frames, and 40 are given.
            if (i > 0 || side < 0)
                fastest = std::max(fastest, std::abs(DeltaAngle(before, Yaw())));
            before = Yaw();
        }
        // The car stands at 100 degrees to the road, yet the view stops at 60, so the road stays
        // in the picture. The tolerance comes to about 0.6 degrees.
        CHECK(Yaw() == doctest::Approx(side * 60).epsilon(0.01));
        CHECK(fastest < 15);
    }
}

TEST_CASE_FIXTURE(CarFromBehind, "who drives backwards sees his car from behind, however he steers")
{
    Car& car = *player.baseCar->car;
    for (const float steer : {0.0f, 1.0f, -1.0f})
        for (const bool hitsWall : {false, true})      // thrown back, he is still in a forward gear
        {
            CAPTURE(steer);
            CAPTURE(hitsWall);
            PutCar({0, 0, 200}, 0);
            // Thrown back at 5 m/s with the nose still forward. No pedal is pressed in this case,
            // so the car just rolls.
            if (hitsWall)
                player.baseCar->SetSpawnPosition({0, 0, 200}, {}, {0, 0, -5});
            float farthest = 0;                        // degrees
            for (int i = 0; i < 200; ++i)
            {
                // Set anew in each frame, because AutoReverse takes both by reference and may
                // change them before they go to the car.
                float accel = 0, brake = hitsWall ? 0 : 1;
                CarUtils::AutoReverse(*player.baseCar, accel, brake);
                // For the first 100 frames he goes straight, so the car already has its backward
                // speed when the steering begins.
                player.ApplyInputControl(i < 100 ? 0 : steer, accel, brake, 0, false, false, 0);
                ShowFrames(race, 1);
                // The height is dropped from the direction, otherwise the camera's look down at
                // the car would count as a turn.
                const Vector3 looks = rear.transform().forward();
                farthest = std::max(farthest, Angle({looks.x, 0, looks.z}, player.transform().forward()));
            }
            CHECK(farthest < 55);                      // it is slower than a car that turns on the spot
            // This proves that the car really went backwards at more than 3 m/s; a car that stood
            // still would pass the check on the angle too easily. One that was thrown back only
            // rolls out, so nothing is asked of its speed.
            if (!hitsWall)
                CHECK(Dot(car.velocity(), player.transform().forward()) < -3);
        }
}

TEST_CASE_FIXTURE(CarFromBehind, "the view keeps its side of a car that points against the road, and its way through a spin")
{
    PutCar({0, 0, 300}, 170);
    ShowFrames(race, 1);
    int swaps = 0;
    float before = Yaw();
    for (int i = 0; i < 300; ++i)                      // he drives back along the road, weaving a little
    {
        // The heading runs between 195 and 165 degrees and passes 180 every 52 frames or so, six
        // times in all. At 180 both sides are equally near, so a camera that always took the
        // nearer one would flip at each pass.
        const Quaternion heading = Euler(0, 180 + 15 * std::cos(float(i) * 0.06f), 0);
        player.baseCar->SetSpawnPosition(player.transform().position(), heading, heading * Vector3(0, 0, 8));
        ShowFrames(race, 1);
        // A product below 0 means that the view went from one side to the other between two
        // frames.
        swaps += Yaw() * before < 0;
        before = Yaw();
    }
    CHECK(swaps == 0);

    PutCar({0, 0, 50}, 0);
    float farthest = 0;
    for (int i = 0; i < 100; ++i)
    {
        // One turn in 100 frames, up to 356.4 degrees, while the car slides on down the road at 30
        // m/s. The place is the car's own, so only heading and velocity are forced on it, and the
        // view must follow the slide and not the nose.
        player.baseCar->SetSpawnPosition(player.transform().position(), Euler(0, float(i) * 3.6f, 0), {0, 0, 30});
        ShowFrames(race, 1);
        farthest = std::max(farthest, std::abs(Yaw()));
    }
    CHECK(farthest < 15);
}

TEST_CASE_FIXTURE(CarFromBehind, "the camera stays with a car that leaves the road and comes back")
{
    // A heading of 50 points away from the road's middle and -50 back towards it, tried at twenty
    // places from 0 to 38 m to the right.
    for (const float heading : {50.0f, -50.0f})
        for (float x = 0; x < 40; x += 2)
        {
            CAPTURE(heading);
            CAPTURE(x);
            PutCar({x, 0, 50}, heading);
            ShowFrames(race, 1);
            const float distance = Distance(rear.transform().position(), player.transform().position());
            // The bounds keep the camera from being pushed into the car or left behind, and the
            // angle below makes sure that it still looks at the car.
            CHECK(distance > rear.distance * 0.4f);
            CHECK(distance < rear.distance * 1.3f);
            CHECK(Angle(rear.transform().forward(), player.transform().position() - rear.transform().position()) < 5);
        }
}

TEST_CASE_FIXTURE(CarFromBehind, "who is put back on the road looks down it at once")
{
    for (const float heading : {50.0f, 110.0f, 170.0f})
    {
        CAPTURE(heading);
        PutCar({4, 0, 100}, heading);
        // PutCar leaves the car standing, so it is placed once more with 30 m/s along its nose.
        // Over the next 40 frames the view can settle on the wrong direction.
        player.baseCar->SetSpawnPosition({4, 0, 100}, Euler(0, heading, 0), Euler(0, heading, 0) * Vector3(0, 0, 30));
        ShowFrames(race, 40);
        // The handler ends its own subscription first, so the car is put back once and not after
        // every step. It holds reset by reference, which works because the first call comes only
        // from ShowFrames, when reset has been assigned.
        Subscription reset = player.baseCar->PostUpdateEvent.Subscribe([&]         // where the game does it, after the physics
        {
            reset.End();
            player.baseCar->SetSpawnPosition({3, 0, 50}, {}, {0, 0, 16});
        });
        // Too short for a swing: at less than 15 degrees a frame, two frames would bring a view
        // from 50 no lower than 20, and the check asks for less than 5.
        ShowFrames(race, 2);
        CHECK(std::abs(Yaw()) < 5);
    }
}

TEST_CASE("the view from the bonnet turns with a spinning car")
{
    TestRace race;
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 50, 0);
    Rig rig;
    rig.Add<StaticCamera>(0);
    // The limit is present here too, but it must leave this camera alone: the view has to reach
    // the full 120 degrees, where the rear camera would stop at 60.
    rig.object.Add<RearCameraRotationLimit>();
    rig.cameras.SetTarget(player.baseCar.get());
    player.baseCar->SetSpawnPosition({0, 0, 50}, Euler(0, 120, 0), {});
    ShowFrames(race, 3);
    CHECK(Angle(rig.object.transform().forward(), player.transform().forward()) < 1);
}

TEST_CASE("speed widens the view, and nitro widens it more")
{
    TestRace race;
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 20, 0);
    CameraSwitch& cameras = MakeCamerasWithoutProfile();
    cameras.SetTarget(player.baseCar.get());
    // Puts the car at a speed and returns the angle of view once it has settled. The nitro is
    // filled before it is switched, so that there is something to burn, and it is switched off
    // explicitly when it is not wanted, because the calls share one car.
    const auto viewAt = [&](float speed, bool nitro)
    {
        player.baseCar->SetSpawnPosition({0, 0, 20}, {}, {0, 0, speed});
        player.baseCar->cachedRacerCar->nitro->AddNitro(1000, false);
        player.baseCar->cachedRacerCar->nitro->SetActivatedState(nitro, true, true);
        race.Run(3);
        return cameras.camera()->fieldOfView;
    };
    const float atRest = viewAt(0, false), fast = viewAt(55, false);
    CHECK(fast > atRest + 6);
    CHECK(viewAt(55, true) > fast + 6);
    // Asked again after the nitro run, so nothing of the widening may be left over.
    CHECK(viewAt(0, false) == doctest::Approx(atRest).epsilon(0.01));
}

TEST_CASE("soft ground shakes the view, a smooth road does not")
{
    TestRace race;
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 20, 0);
    CameraSwitch& cameras = MakeCamerasWithoutProfile();
    cameras.SetTarget(player.baseCar.get());
    REZOSurface& ground = FindObject("ground")->Add<REZOSurface>();
    const auto swayOn = [&](const char* kind)          // metres to both sides of the car
    {
        ground.SetTemplate(kind);
        player.baseCar->SetSpawnPosition({0, 0, 20}, {}, {0, 0, 30});
        // One run that is not measured, so the settling after the move and the sway of the last
        // surface stay out of the result.
        race.Run(1);
        // Both start at 0, the middle of the car, so a camera that stood steadily off to one side
        // would count as swaying too.
        float left = 0, right = 0;
        for (int i = 0; i < 100; ++i)
        {
            race.Step();
            const float side = player.transform().PointFromWorld(cameras.transform().position()).x;
            left = std::min(left, side);
            right = std::max(right, side);
        }
        return right - left;
    };
    CHECK(swayOn("asphalt") < 0.01f);
    const float onGrass = swayOn("grass");
    CHECK(onGrass > 0.03f);
    CHECK(onGrass < 0.15f);                            // and never makes anyone sick
}

TEST_CASE("every film shows the whole car, from over the road and outside all cars")
{
    // The sizes are width, height and length in metres, and turned is the heading in degrees.
    // Together they take the car to both sides of the road, and stand it along, against and across
    // it.
    const struct { const char* name; float x; Vector3 size; bool amongTrucks; float turned; } cases[] = {
        {"a small car on the left", -3.6f, {1.65f, 1.55f, 3.5f}, false, 0},
        {"a long car on the right", 3.6f, {2.05f, 1.45f, 5.1f}, false, 0},
        {"between trucks", 0, {1.8f, 1.45f, 4.3f}, true, 0},
        {"spun round on the right", 3.6f, {1.8f, 1.45f, 4.3f}, false, 180},
        {"across the left lane", -3, {1.8f, 1.45f, 4.3f}, false, 95},
    };
    for (const char* name : {"RaceIntro1", "RaceIntro2", "RaceIntro3", "RaceFinish1", "RaceFinish2"})
        for (const auto& c : cases)
        {
            const std::shared_ptr<const CameraTrack> film = LoadResource<CameraTrack>(std::string("Cutscenes/") + name);
            if (c.turned != 0 && film->wrap == TrackWrap::None)
                continue;                              // nobody is spun round before the start
            INFO(std::string(name), ": ", std::string(c.name));
            TestRace race;
            BaseCar& car = *race.AddRacer<PlayerCar>(c.x, 100, 25).baseCar;
            // The box stands on the ground: for a height of 1.55 its centre is 0.775 up and it
            // reaches 0.775 both ways. The half lengths are set to match, so that both
            // descriptions of the car agree.
            car.bounds = {Up * c.size.y / 2.0f, c.size / 2.0f};
            car.dimensions.lengthFront = car.dimensions.lengthRear = c.size.z / 2;
            if (c.amongTrucks)
                for (const int lane : {0, 2})
                    for (const float z : {104.0f, 120.0f})
                        race.AddTraffic(lane, z, 18).bounds = {Up * 1.7f, {1.25f, 1.7f, 4.5f}};
            CutsceneManager& films = NewObject("films").Add<CutsceneManager>();
            CameraSwitch& cameras = MakeCamerasWithoutProfile();
            cameras.SetTarget(&car);
            if (c.turned != 0)                         // and stands where he came to rest
            {
                race.drivers->Shutdown();
                car.SetSpawnPosition({c.x, 0, 100}, Euler(0, c.turned, 0), {});
            }
            race.Run(0.1f);
            bool isOver = false;
            // The callback is what ends the loop below, so the film must come to its end by
            // itself.
            films.Play(film, car.object(), [&] { isOver = true; });
            // Fetched after Play, as the checks are about the camera that shows the film; the
            // race's own one is reached through the switch.
            Camera& camera = *Camera::Main();
            camera.SetAspect(1.6f);

            // Each value starts on the good side of its limit and only gets worse, so the checks
            // see the worst frame of the whole film.
            float beyondPicture = -1, beyondRoad = -1, lowest = 99, nearestCar = 99;
            Vector3 last;
            for (race.Step(); !isOver; race.Step())
            {
                const Vector3 eye = camera.transform().position();
                // The gap to the camera of the race. It is overwritten in each frame, and only the
                // one from the last frame is checked.
                last = eye - cameras.camera()->transform().position();
                beyondRoad = std::max(beyondRoad, std::abs(eye.x) - TestRace::roadWidth / 2);
                lowest = std::min(lowest, eye.y);
                for (int i = 0; i < race.cars.allCarsCount(); ++i)
                {
                    const BaseCar& other = *race.cars.GetBaseCar(i);
                    const Vector3 place = other.transform().PointFromWorld(eye);
                    // How far the eye is outside the box along each axis, negative within it. One
                    // positive axis is enough to be outside, so the largest counts: 1.5 m beside
                    // the middle of a car 2.05 m wide gives 0.475.
                    const Vector3 out = glm::abs(place - other.bounds.center) - other.bounds.extents;
                    nearestCar = std::min(nearestCar, std::max({out.x, out.y, out.z}));
                }
                for (int i = 0; i < 8 && !c.amongTrucks; ++i)
                {
                    // The three bits of i pick the corner: 5 gives right, bottom and front. The
                    // height runs from 0 to 1 and not around 0, because the car's origin is on the
                    // ground.
                    const Vector3 corner = c.size * Vector3(i & 1 ? 0.5f : -0.5f, i & 2 ? 1 : 0, i & 4 ? 0.5f : -0.5f);
                    const Vector3 seen = camera.WorldToViewport(car.transform().PointToWorld(corner));
                    // The picture runs from 0 to 1 both ways, so a corner at 1.1 is 0.1 beyond the
                    // edge. Between trucks the corners are not looked at, and the value stays at
                    // -1.
                    beyondPicture = std::max({beyondPicture, std::abs(seen.x - 0.5f) - 0.5f, std::abs(seen.y - 0.5f) - 0.5f});
                }
            }
            CHECK(beyondPicture < 0);
            CHECK(beyondRoad < 0.05f);
            CHECK(lowest > 0.3f);
            CHECK(nearestCar > 0.25f);
            if (film->wrap == TrackWrap::None)
                CHECK(Length(last) < 0.01f);           // no jump into the race
        }
}

TEST_CASE("the film of the finish leaves out a rival who has stopped before the player's car")
{
    const struct { const char* name; float x, z; bool isSeen; } cases[] = {
        {"bumper to bumper",  0,    105, false},
        {"beside it",         3.6f, 101, true},
        {"further down",      0,    120, true},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        TestRace race;
        PlayerCar& player = race.AddRacer<PlayerCar>(0, 100, 0);
        // The renderer stands for the rival's body; whether it is still enabled tells if the film
        // has left him out.
        const MeshRenderer& body = race.AddRacer<RivalCar>(c.x, c.z, 0).object().Add<MeshRenderer>();
        race.drivers->Shutdown();                      // or he would drive on
        CutsceneManager& films = NewObject("films").Add<CutsceneManager>();
        MakeCamerasWithoutProfile().SetTarget(player.baseCar.get());
        films.Play(CutsceneType::RaceFinish, player.object(), [] {});
        race.Run(5);
        CHECK(body.enabled() == c.isSeen);
    }
}

TEST_CASE("the film of the finish stays on the car's side of the strip between the directions, where a hedge may stand")
{
    constexpr float side = 1.5f;                       // metres from the road's middle to the strip's edges
    const auto makeDivided = [](float length) -> TrackItem&
    {
        TrackItem& piece = TestRace::MakeThreeLanes(length);
        piece.hasSoftMiddle = true;
        // Start, middle and end of the piece, all at the same distance from the road's middle.
        // With the other border mirrored, the strip is 3 m wide.
        piece.fwdLeftBorder->SetLocalPoints(std::vector<Vector3>{{side, 0, 0}, {side, 0, length / 2}, {side, 0, length}});
        piece.invRightBorder->SetLocalPoints(std::vector<Vector3>{{-side, 0, 0}, {-side, 0, length / 2}, {-side, 0, length}});
        return piece;
    };
    for (const float x : {2.6f, -2.6f, 5.0f, -5.0f})
    {
        CAPTURE(x);
        TestRace race(1000, makeDivided);
        PlayerCar& player = race.AddRacer<PlayerCar>(x, 100, 0);
        race.drivers->Shutdown();
        CutsceneManager& films = NewObject("films").Add<CutsceneManager>();
        MakeCamerasWithoutProfile().SetTarget(player.baseCar.get());
        race.Run(0.1f);
        films.Play(CutsceneType::RaceFinish, player.object(), [] {});
        float nearest = 99, nearestToCar = 99;
        for (int step = 0; step < 500; ++step)
        {
            race.Step();
            // Mirrored for cars on the left, so positive means the car's own side: a camera at
            // -1.8 with the car at -2.6 gives 1.8. A camera that crossed the middle would come out
            // negative.
            nearest = std::min(nearest, Camera::Main()->transform().position().x * (x > 0 ? 1 : -1));
            nearestToCar = std::min(nearestToCar, Distance(Camera::Main()->transform().position(), player.transform().position()));
        }
        CHECK(nearest > side - 0.05f);
        CHECK(nearestToCar > 2.5f);                    // it never flies over the roof, which would fill the picture
    }
}
