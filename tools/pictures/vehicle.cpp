// A handbrake turn, seen from above and from beside the car: wheels, tyre forces and marks, body roll.
#include "../../tests/vehicle/TestCar.h"
#include "Staging.h"
#include "app/Program.h"
#include "app/ProgramOptions.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "vehicle/Skidmarks.h"
#include "vehicle/Surfaces.h"

static Car& MakeShownCar()
{
    Car& car = MakeSleepingCar(SportsCar());
    Show(car.object(), Shapes::Box({1.3f, 0.45f, 4.2f}), {196, 52, 36}, {0, 0.55f, 0});
    Show(car.object(), Shapes::Box({1.3f, 0.45f, 2}), {40, 44, 52}, {0, 1, -0.3f});
    for (int i = 0; i < 4; ++i)
    {
        SceneObject& wheel = *car.GetWheelObject(i);
        Show(wheel, Shapes::Cylinder(0.338f, 0.23f, 18), {40, 39, 41}, {}, Euler(0, 0, 90));
        // A light bar across the wheel, which makes its turning visible on an otherwise even
        // cylinder. At 0.12 it sticks out a little beyond the tyre's half width of 0.115.
        Show(wheel, Shapes::Box({0.03f, 0.5f, 0.08f}), {210, 210, 214}, {0.12f, 0, 0});
        wheel.Add<WheelAccessor>();
        wheel.Add<REZOWheelSkidmark>();
        wheel.Add<REZOWheelForces>();
    }
    // Switched on last, when the wheels have all their components.
    car.object().SetActive(true);
    return car;
}

int main()
{
    if (!OpenProgram({.window = {.width = 1280, .height = 720, .offscreen = true}}))
        return 1;
    SceneObject& ground = MakeGround(300, 300, 30);
    Show(ground, Shapes::Plane(300, 300, 30), {104, 102, 106});
    ground.Add<REZOSurface>().SetTemplate("asphalt");
    Car& car = MakeShownCar();
    SceneObject& eye = NewObject("camera");
    eye.Add<Camera>();

    FakeClocks clocks;
    // From here on time moves only through Advance, one fixed step before each frame, so the drive
    // does not depend on how fast the machine draws. The clocks must live as long as the program
    // uses them.
    Time::UseClocks(&clocks);
    SetRolling(car, 22);
    // Back over the origin and facing straight ahead, but at the height the car already has.
    car.transform().SetPose({0, car.transform().position().y, 0}, {});
    const struct { const char* name; float time; Vector3 from; } shots[] = {
        {"turn-in.png", 0.5f, {-3.5f, 1, 3}}, {"slide.png", 1.5f, {4, 2, -5}}, {"marks.png", 4, {0, 22, -16}}};
    // Not reset between shots: all three come from one drive, at 0.5, 1.5 and 4 seconds.
    float time = 0;
    for (const auto& shot : shots)
    {
        for (; time < shot.time; time += Time::FixedStep)
        {
            // The handbrake holds from 0.3 to 1.4 s, then the accelerator takes over. So the first
            // picture comes 0.2 s into the braking and the second 0.1 s after its end, while the
            // steering stays full throughout.
            car.SetHandbrake(time > 0.3f && time < 1.4f ? 1.0f : 0.0f);
            car.SetAccelerate(time > 1.4f ? 1.0f : 0.0f);
            car.SetSteer2(1, true, true, Time::FixedStep);
            clocks.Advance(Time::FixedStep);
            RunFrame();
        }
        const Vector3 target = car.transform().position() + Up * 0.5f;
        // The offset is in the car's own directions, so the camera goes round with the car and
        // sees the same side of it however far it has turned.
        const Vector3 place = target + car.transform().DirectionToWorld(shot.from);
        eye.transform().SetPose(place, LookRotation(target - place));
        RenderCameras();
        WriteFileWhole(GetFolders().made.parent_path() / "pictures" / shot.name, EncodePng(ReadScreen()));
    }
    UnloadAllScenes();
}
