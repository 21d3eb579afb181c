// Saves pictures of all cars, also of the story's rivals: each from seven sides, from inside and braking at dusk; all side by side:
// near, far, and as black silhouettes, by which they must differ. With names it shows only those cars:
//     pictures_cars Pico Bus
// pictures_kits shows the cars of parts.
#include "Arguments.h"
#include "carmodel/CarInterior.h"
#include "carmodel/CarLook.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "driving/CarUtils.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "render/CameraSwitch.h"
#include "render/CockpitCamera.h"
#include "track/scenery/Environment.h"

namespace
{
// The name finds the shape and the resources, and becomes part of the picture's file name.
struct Shown
{
    std::string name;
    Color paint;
};

std::vector<Shown> AllCars()
{
    // Only a list of colours: which cars exist is decided by the files in the folder. A car
    // without an entry here becomes grey, and an entry without a file has no effect.
    const std::map<std::string_view, Color> paints = {
        {"Pico", {0.85f, 0.26f, 0.12f}},  {"Kestrel", {0.12f, 0.37f, 0.75f}}, {"Bandit", {0.95f, 0.65f, 0.09f}},
        {"Vanta", {0.95f, 0.94f, 0.92f}}, {"Halcyon", {0.12f, 0.48f, 0.32f}}, {"Hatchback", {0.72f, 0.12f, 0.1f}},
        {"Saloon", {0.13f, 0.2f, 0.34f}}, {"Police", {1, 1, 1}},              {"Van", {0.9f, 0.9f, 0.88f}},
        {"Interceptor", {1, 1, 1}},
        {"Truck", {0.62f, 0.2f, 0.14f}},  {"Bus", {0.2f, 0.34f, 0.56f}},        {"RoadTrain", {0.72f, 0.16f, 0.1f}},
        {"Sidewinder", {0.95f, 0.42f, 0.07f}}, {"Aurora", {0.06f, 0.61f, 0.64f}},
        {"Bulwark", {0.34f, 0.36f, 0.24f}}, {"Nightjar", {0.61f, 0.32f, 0.16f}}, {"Monolith", {0.25f, 0.06f, 0.1f}},
        {"Lodestar", {0.09f, 0.16f, 0.36f}}, {"Firecrest", {0.55f, 0.8f, 0.17f}},
        {"KestrelFinn", {0.12f, 0.37f, 0.75f}}, {"VantaFinn", {0.12f, 0.37f, 0.75f}}, {"BanditRosa", {0.82f, 0.16f, 0.1f}},
        {"VantaMarcel", {0.12f, 0.48f, 0.32f}}, {"HalcyonMarcel", {0.12f, 0.48f, 0.32f}}, {"HalcyonElise", {0.42f, 0.17f, 0.57f}},
        {"NightjarElise", {0.42f, 0.17f, 0.57f}}, {"BanditGus", {0.76f, 0.4f, 0.16f}}, {"FirecrestNora", {0.95f, 0.65f, 0.09f}},
        {"NightjarDez", {0.95f, 0.78f, 0.1f}}, {"BulwarkGalya", {0.85f, 0.2f, 0.16f}}, {"MonolithWombat", {0.92f, 0.42f, 0.08f}},
        {"LodestarWalt", {0.95f, 0.94f, 0.92f}},
    };
    std::vector<Shown> cars;
    for (const std::string& file : ListResources("Cars"))
        if (FindResource(file, {".json"}))             // and no folder
        {
            // Keeps what follows the last slash: "Cars/Pico" gives "Pico". Without a slash, npos +
            // 1 is 0 and the whole name stays.
            const std::string name = file.substr(file.rfind('/') + 1);
            const auto paint = paints.find(name);
            cars.push_back({name, paint != paints.end() ? paint->second : Color{0.62f, 0.66f, 0.7f}});
        }
    return cars;
}

// Never returns null, so callers use the shape unchecked. main does not catch the exception, so a
// missing shape ends the program.
std::shared_ptr<const CarShape> ShapeOf(const Shown& shown)
{
    const std::shared_ptr<const CarShape> shape = LoadCarShape(shown.name);
    if (!shape)
        throw std::runtime_error("No shape for " + shown.name);
    return shape;
}

// The car stays in the scene until the caller destroys it, and would show up in later pictures.
SceneObject& ShowCar(const Shown& shown)
{
    SceneObject& car = NewObject(shown.name);
    AddCarLook(car, shown.name, *ShapeOf(shown));
    CarUtils::SetBodyColor(car, shown.paint);
    return car;
}

// Sets each value for both cases, so daylight fully undoes the dusk of an earlier picture.
void SetDaylight(bool isDusk)
{
    Environment& light = *Environment::instance();
    light.sun = {isDusk ? 7.0f : 28.0f, -62, 0};
    light.sunColor = isDusk ? Color{1, 0.5f, 0.3f} : Color{1.12f, 0.92f, 0.68f};
    light.Apply();
    Light().skyTop = isDusk ? Color{0.13f, 0.17f, 0.38f} : Color{0.24f, 0.43f, 0.68f};
    // Fog and horizon share one colour, so that distant ground fades into the sky without an edge.
    Light().skyHorizon = Light().fog = isDusk ? Color{0.96f, 0.58f, 0.4f} : Color{0.92f, 0.83f, 0.72f};
}

// Draws two frames and keeps the second. The folder "pictures" lies beside the one for made files.
void Save(const std::string& name)
{
    RenderCameras();
    RenderCameras();
    WriteFileWhole(GetFolders().made.parent_path() / "pictures" / (name + ".png"), EncodePng(ReadScreen()));
}

void SavePortraits(const Shown& shown, Camera& camera)
{
    // Yaw and pitch are in degrees; distance is a factor on the car's size. The one view that
    // brakes is also the one at dusk.
    const struct { const char* name; float yaw, pitch, distance; bool brakes = false; } views[] = {
        {"front", -145, 8, 1}, {"back", -38, 10, 1}, {"side", -90, 3, 1.1f}, {"left", 90, 3, 1.1f},
        {"passing", 50, 9, 1}, {"chase", 0, 11, 0.95f}, {"above", 130, 32, 1.1f},
        {"braking", 12, 10, 1, true}};
    const std::shared_ptr<const CarShape> shape = ShapeOf(shown);
    SceneObject& car = ShowCar(shown);
    camera.fieldOfView = 30;
    for (const auto& view : views)
    {
        SetDaylight(view.brakes);
        car.GetInChildren<StopLightFx>()->SetIntensity(view.brakes);
        const Quaternion look = Euler(view.pitch, view.yaw, 0);
        // Length plus roof height, so big and small cars fill the picture about equally. A car 4
        // long and 1.5 high, seen with factor 1.1, gets 5.5 * 1.1 = 6.05.
        const float distance = (shape->Front() - shape->Rear() + shape->roof) * view.distance;
        // Steps back along the line of sight from a point at 45% of the roof's height, which
        // therefore lies in the middle of the picture.
        camera.transform().SetPose(Up * shape->roof * 0.45f - look * Forward * distance, look);
        Save(fmt::format("car-{}-{}", shown.name, view.name));
    }
    const CarResources& parts = CarResourceProvider::Get(shown.name, *shape);
    // The body and four wheels, which share one mesh, hence the factor.
    LogInfo(fmt::format("{}: {} triangles, {} from afar", shown.name,
                        parts.body->TriangleCount() + 4 * parts.wheel->TriangleCount(),
                        parts.farBody->TriangleCount()));
    // The next car stands at the same place, so this one must be gone first.
    DestroyNow(car);
}

void SaveCockpit(const Shown& shown, Camera& camera)
{
    const std::shared_ptr<const CarShape> shape = ShapeOf(shown);
    if (!shape->drivable)
        return;
    // The portraits end at dusk, so the light has to be set again.
    SetDaylight(false);
    SceneObject& car = ShowCar(shown);
    const CarResources& parts = CarResourceProvider::Get(shown.name, *shape);
    MakeDriver(parts).SetParent(&AddCarInterior(car, *shape, parts), false);
    car.Get<CarCameraSwitchHandler>()->OnChangeCameraView(false);
    // At the driver's place, raised to the cockpit camera's height. The car is not turned, so an
    // empty rotation looks straight ahead.
    camera.transform().SetPose(car.FindInChildrenByTag("driver")->transform().position() + Up * CockpitCamera().height, {});
    camera.fieldOfView = 60;
    Save(fmt::format("car-{}-inside", shown.name));
    DestroyNow(car);
}

void SaveLineUp(const std::vector<Shown>& cars, Camera& camera)
{
    constexpr float width = 46, distance = 950;            // metres
    SetDaylight(false);
    std::vector<SceneObject*> all;
    float x = 0, z = 0;
    // Drivable cars come first. x and z run on between the two passes, so the others continue in
    // the row where the first group ends.
    for (const bool drivable : {true, false})
        for (const Shown& car : cars)
        {
            const std::shared_ptr<const CarShape> shape = ShapeOf(car);
            if (shape->drivable != drivable)
                continue;
            const float length = shape->Front() - shape->Rear();
            // Starts a new row when the car would stick out: at x = 43 a car of 4.5 would reach
            // 47.5, more than 46.
            if (x + length > width)
            {
                x = 0;
                z += 24;                       // a lorry's height in the picture
            }
            all.push_back(&ShowCar(car));
            // The quarter turn lays the car along x. Taking off its rear puts the tail at x, and
            // half the width centres the row: with a rear of -2 the first car stands at 0 + 2 - 23
            // = -21.
            all.back()->transform().SetPose({x - shape->Rear() - width / 2, 0, z}, Euler(0, 90, 0));
            x += length + 0.5f;
        }
    // Seen 10 degrees from above, depth shrinks to about 0.17. Rows up to z = 120 need 27.4 and
    // keep the minimum of 29; z = 144 needs about 31.5.
    const float height = std::max(29.0f, z * 0.17f + 7);   // metres that the picture shows
    // At so small an angle, height over distance is the angle in radians, and 57.3 turns it into
    // degrees: 29 / 950 gives about 1.75.
    camera.fieldOfView = height / distance * 57.3f;        // from far away, so that all have the same scale
    // The planes enclose the cars, which are about 950 away, and the fog begins only behind them.
    camera.nearPlane = 500;
    camera.farPlane = 1500;
    Light().fogStart = 1500;
    Light().fogEnd = 3000;
    camera.transform().SetPose(Vector3(0, 1, z / 2) - Euler(10, 0, 0) * Forward * distance, Euler(10, 0, 0));
    // A large value asks for the detailed forms and a tiny one for the coarse ones, though the
    // camera stays where it is.
    LodGroup::detail = 100;
    Save("cars-near");
    LodGroup::detail = 0.01f;
    Save("cars-far");
    LodGroup::detail = 100;
    const auto black = std::make_shared<Material>("Plain");
    black->SetColor("_Color", {0, 0, 0, 1});
    for (SceneObject* car : all)
    {
        // Lasting changes to the cars, so the silhouettes come last. The body's colour is set by a
        // call of its own, and the shadow is hidden because it would blur the outline.
        for (MeshRenderer* part : car->GetAllInChildren<MeshRenderer>())
            part->materials = {black};
        CarUtils::SetBodyColor(*car, {0, 0, 0, 1});
        car->FindInChildren("ShadowPlane")->SetActive(false);
    }
    Save("cars-silhouettes");
}
}

int main(int argc, char** argv)
{
    const std::vector<Shown> cars = AllCars();
    const std::vector<std::string_view> wanted(argv + 1, argv + argc);
    // Checked before the window opens: one unknown name ends the program, and nothing is drawn.
    for (const std::string_view name : wanted)
        Require(std::ranges::count(cars, name, &Shown::name) > 0, "car", name);
    if (!OpenWindow({.width = 1280, .height = 720, .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    NewObject("light").Add<Environment>();
    Camera& camera = NewObject("camera").Add<Camera>();
    // Near enough for the view from the driver's seat, where parts of the car are close to the
    // camera.
    camera.nearPlane = 0.1f;
    const std::shared_ptr<Mesh> plane = Shapes::Plane(2000, 2000, 40);
    plane->colors.assign(plane->positions.size(), Color32(118, 116, 114));
    plane->Changed();
    MeshRenderer& ground = NewObject("ground").Add<MeshRenderer>();
    ground.mesh = plane;
    ground.materials = {std::make_shared<Material>("Lit")};

    for (const Shown& car : cars)
        if (wanted.empty() || std::ranges::count(wanted, car.name))
        {
            SavePortraits(car, camera);
            SaveCockpit(car, camera);
        }
    // Must stay last: it changes the camera's planes, the fog and the level of detail, and leaves
    // its cars in the scene.
    if (wanted.empty())
        SaveLineUp(cars, camera);
}
