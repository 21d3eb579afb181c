// The views of a race, on the small road of the driving tests.
#include "driving/TestRace.h"
#include "persistence/UserSettings.h"
#include "render/CameraSwitch.h"
#include "render/CockpitCamera.h"
#include "render/RearCamera.h"
#include "render/RearCameraRotationLimit.h"
#include <doctest/doctest.h>

namespace
{
struct Rig
{
    Rig() : object(NewObject("rig")), camera(NewObject("camera", &object).Add<Camera>()) {}

    template<class T>
    T& Add(float view)
    {
        T& added = object.Add<T>();
        added.fieldOfViewOverride = view;
        cameras.raceCameras.emplace_back(added);
        return added;
    }

    SceneObject& object;
    Camera& camera;
    CameraSwitch& cameras = object.Add<CameraSwitch>();
};

void ShowFrames(TestRace& race, int count)
{
    for (int i = 0; i < count; ++i)
        race.Step();
}
}

TEST_CASE("the camera button goes round, and the car shows its inside only to its driver")
{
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
    SceneObject& shadow = NewObject("shadow", &player.object());
    handler.AddToOutsideViewObjects(shadow);
    CHECK_FALSE(shadow.activeSelf());

    rig.cameras.UpdateView(true);                      // for an intro
    CHECK(roof.activeSelf());
    rig.cameras.SetRaceCameraIndex(2);                 // there is none
    CHECK(*std::optional<int>(UserSettings::lastCameraSelected) == 1);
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
    Vector3 place = car.PointFromWorld(rear.transform().position());
    CHECK(place.z == doctest::Approx(-rear.distance).epsilon(0.05));
    CHECK(place.y == doctest::Approx(rear.height).epsilon(0.1));
    CHECK(std::abs(place.x) < 0.05f);

    player.baseCar->SetSpawnPosition({0, 0, 100}, Euler(0, 40, 0), {0, 0, 25});       // slides: the nose points to the right
    ShowFrames(race, 12);
    place = rear.transform().position() - car.position();
    CHECK(place.z < -rear.distance * 0.9f);
    CHECK(std::abs(place.x) < rear.distance * 0.3f);
}

TEST_CASE("however the car stands, the player sees the road")
{
    TestRace race;
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 50, 0);
    Rig rig;
    RearCamera& rear = rig.Add<RearCamera>(0);
    rig.object.Add<RearCameraRotationLimit>();
    rig.cameras.SetTarget(player.baseCar.get());
    const auto yaw = [&] { return DeltaAngle(0, EulerAngles(rear.transform().rotation()).y); };

    for (const float side : {1.0f, -1.0f})             // from one side to the other it swings instead of jumping
    {
        CAPTURE(side);
        player.baseCar->SetSpawnPosition({0, 0, 50}, Euler(0, side * 100, 0), {});
        rear.SetEnabled(false);
        rear.SetEnabled(true);
        float before = yaw(), fastest = 0;
        for (int i = 0; i < 40; ++i)
        {
            ShowFrames(race, 1);
            if (i > 0 || side < 0)
                fastest = std::max(fastest, std::abs(DeltaAngle(before, yaw())));
            before = yaw();
        }
        CHECK(yaw() == doctest::Approx(side * 60).epsilon(0.01));
        CHECK(fastest < 15);
    }
}
