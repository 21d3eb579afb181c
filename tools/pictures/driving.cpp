// Burning nitro, sparks and smoke, from behind and beside the player's car.
#include "../../tests/driving/TestRace.h"
#include "Staging.h"
#include "app/Loop.h"
#include "driving/CarHealth.h"
#include "driving/CollisionResponses.h"
#include "driving/nitro/CarNitroEffects.h"
#include "engine/Resources.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"

// Puts a player's car on a flat test road, drives it in fixed steps and saves four pictures: nitro
// from behind and from beside, sparks along a rail, and smoke at low health. Two lambdas share the
// car and the camera: drive moves the race on under given controls, and save places the camera by
// the car and writes the screen to a file. Each picture shows the state that the drives before it
// left, so their order matters.
int main()
{
    if (!OpenWindow({.width = 1280, .height = 720, .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    TestRace race(2000);
    SetGameLoop();
    Show(*FindObject("ground"), Shapes::Plane(60, 2400, 120), {104, 102, 106});
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 50, 40);
    BaseCar& car = *player.baseCar;
    Show(car.object(), Shapes::Box({1.7f, 0.45f, 4.2f}), {196, 52, 36}, {0, 0.55f, 0});
    Show(car.object(), Shapes::Box({1.4f, 0.45f, 2}), {40, 44, 52}, {0, 1, -0.3f});
    for (int i = 0; i < 4; ++i)
        Show(*car.car->GetWheelObject(i), Shapes::Cylinder(0.338f, 0.23f, 18), {40, 39, 41}, {}, Euler(0, 0, 90));
    SceneObject& effects = NewObject("nitro", &car.object());
    // The object stays inactive until both lists below are filled, so the effect is switched on
    // with its exhausts and lamps in place.
    effects.SetActive(false);
    CarNitroEffects& nitro = effects.Add<CarNitroEffects>();
    for (const float side : {-0.5f, 0.5f})
    {
        nitro.exhaustPoints.push_back(Show(car.object(), Shapes::Box({0.1f, 0.08f, 0.1f}), {60, 60, 64}, {side, 0.38f, -2.1f}));
        nitro.tailLights.push_back(Show(car.object(), Shapes::Box({0.35f, 0.1f, 0.06f}), {255, 60, 40}, {side * 1.3f, 0.68f, -2.1f}));
    }
    effects.SetActive(true);
    car.object().Add<CarCollideEffects>();
    CarHealth& health = car.object().Add<CarHealth>();
    health.Set(car, 100, 1);

    SceneObject& rail = NewObject("rail");
    rail.SetLayer(LayerRails);
    rail.transform().SetPosition({3, 0.5f, 400});
    rail.Add<BoxCollider>().size = {0.2f, 1, 400};
    Show(rail, Shapes::Box({0.2f, 0.3f, 400}), {206, 206, 204});

    SceneObject& eye = NewObject("camera");
    eye.Add<Camera>();
    const auto save = [&](const char* name, Vector3 from)
    {
        // The offset is in the car's own axes, so a z of -5 stays behind the car however it has
        // turned.
        const Vector3 target = car.transform().position() + Up * 0.6f, place = target + car.transform().DirectionToWorld(from);
        eye.transform().SetPose(place, LookRotation(target - place));
        RenderCameras();
        WriteFileWhole(GetFolders().made.parent_path() / "pictures" / name, EncodePng(ReadScreen()));
    };
    const auto drive = [&](float seconds, float steer, bool burn)
    {
        for (float time = 0; time < seconds; time += Time::FixedStep)
        {
            player.ApplyInputControl(steer, 1, 0, 0, true, burn, 0);
            race.Step();
        }
    };
    drive(1.5f, 0, true);
    save("nitro-behind.png", {0.6f, 1.1f, -5});
    save("nitro-beside.png", {-5, 0.9f, -1.5f});
    while (car.state.position.z < 230)
        drive(0.02f, 0, false);
    // The rail's near face is at x = 2.9 and the body is 0.85 wide to each side, so at 1.95 the
    // car is 0.1 short of touching. The limit of 560 stops the search before the rail ends at 600.
    while (car.state.position.x < 1.95f && car.state.position.z < 560)
        drive(0.02f, -0.3f, false);
    drive(0.06f, -0.3f, false);
    save("sparks.png", {-3.5f, 1.6f, 3.5f});
    health.SetHealth(15);
    drive(1.5f, 0, false);
    save("smoke.png", {-4, 1.6f, 4});
    return 0;
}
