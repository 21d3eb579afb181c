// Lines up all cars and saves pictures of them: near, from the side, and as black silhouettes, by which they must differ.
#include "carmodel/CarShape.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"

namespace
{
struct Shown
{
    const char* name;
    Color paint;
};
const Shown cars[] = {
    {"Pico", {0.95f, 0.72f, 0.12f}},   {"Kestrel", {0.12f, 0.34f, 0.78f}}, {"Bandit", {0.78f, 0.16f, 0.1f}},   {"Vanta", {0.16f, 0.17f, 0.2f}},
    {"Halcyon", {0.93f, 0.4f, 0.08f}}, {"Hatchback", {0.5f, 0.66f, 0.7f}}, {"Saloon", {0.75f, 0.74f, 0.7f}},   {"Police", {0.08f, 0.09f, 0.12f}},
    {"Van", {0.92f, 0.92f, 0.9f}},     {"Truck", {0.2f, 0.42f, 0.36f}},    {"Bus", {0.9f, 0.6f, 0.14f}},
};

SceneObject& ShowCar(const Shown& shown, CarDetail detail, bool black)
{
    const std::shared_ptr<const CarShape> shape = LoadCarShape(shown.name);
    if (!shape)
        throw std::runtime_error(std::string("No shape for ") + shown.name);
    SceneObject& car = NewObject(shown.name);
    const auto material = [](const char* shader, Color color)
    {
        auto made = std::make_shared<Material>(shader);
        made->SetColor("_Color", color);
        return made;
    };
    const Color none{0, 0, 0, 1};
    const std::vector<std::shared_ptr<const Material>> parts{
        material(black ? "Plain" : "Paint", black ? none : shown.paint), material(black ? "Plain" : "Paint", black ? none : Color{0.035f, 0.045f, 0.06f, 1}),
        material(black ? "Plain" : "Lit", black ? none : Color{}), material(black ? "Plain" : "Lit", black ? none : Color{})};
    MeshRenderer& body = car.Add<MeshRenderer>();
    body.mesh = BuildCarBody(*shape, detail);
    body.materials = parts;
    const std::shared_ptr<Mesh> wheel = BuildWheel(*shape, detail);
    for (const float side : {1.0f, -1.0f})
        for (const float end : {1.0f, -1.0f})
        {
            SceneObject& object = NewObject("wheel", &car);
            object.transform().SetLocalPose({side * (shape->width / 2 - shape->wheelWidth / 2 - 0.01f), shape->wheelRadius, end * shape->wheelbase / 2},
                                            Euler(0, side > 0 ? 0.0f : 180.0f, 0));
            MeshRenderer& renderer = object.Add<MeshRenderer>();
            renderer.mesh = wheel;
            renderer.materials = parts;
        }
    LogInfo(fmt::format("{}: {} triangles, wheel {}", shown.name, body.mesh->TriangleCount(), wheel->TriangleCount()));
    return car;
}

void Save(const std::string& name)
{
    RenderCameras();
    RenderCameras();
    WriteFileWhole(GetFolders().made.parent_path() / "pictures" / name, EncodePng(ReadScreen()));
}
}

int main()
{
    if (!OpenWindow({.width = 1600, .height = 900, .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    Light().sunDirection = {-0.6f, -0.6f, 0.45f};
    SceneObject& eye = NewObject("camera");
    Camera& camera = eye.Add<Camera>();
    KeepAcrossLoads(eye);

    const auto ground = []
    {
        MeshRenderer& floor = NewObject("ground").Add<MeshRenderer>();
        const std::shared_ptr<Mesh> plane = Shapes::Plane(400, 400, 20);
        plane->colors.assign(plane->positions.size(), Color32(118, 116, 114));
        plane->Changed();
        floor.mesh = plane;
        floor.materials = {std::make_shared<Material>("Lit")};
    };

    // Five that the player drives, from the front and from the back
    ground();
    for (int i = 0; i < 5; ++i)
        ShowCar(cars[i], CarDetail::Near, false).transform().SetPose({float(i - 2) * 2.9f, 0, std::abs(float(i - 2)) * 0.8f}, Euler(0, 150, 0));
    camera.fieldOfView = 32;
    eye.transform().SetPose({0, 3.1f, -15}, Euler(10, 0, 0));
    Save("cars-front.png");
    eye.transform().SetPose({0, 2.2f, 17}, Euler(6, 180, 0));
    Save("cars-back.png");
    for (int i = 0; i < 5; ++i)
    {
        const Vector3 at = FindObject(cars[i].name)->transform().position();
        eye.transform().SetPose(at + Vector3(0.8f, 1.5f, -7), Euler(7, -6, 0));
        Save(fmt::format("car-{}.png", cars[i].name));
    }
    UnloadScene("Empty");

    // All, from the side: as they are, and black
    for (const bool black : {false, true})
    {
        ActiveScene();
        ground();
        float x = 0, y = 0;
        for (const Shown& car : cars)
        {
            const std::shared_ptr<const CarShape> shape = LoadCarShape(car.name);
            const float length = shape->Front() - shape->Rear();
            if (x + length > 24)
            {
                x = 0;
                y += 9;
            }
            SceneObject& object = ShowCar(car, black ? CarDetail::Far : CarDetail::Near, black);
            object.transform().SetPose({x - shape->Rear() - 12, 0, y}, Euler(0, 90, 0));
            x += length + 1;
        }
        camera.fieldOfView = 30;
        eye.transform().SetPose({0, 12, -36}, Euler(16, 0, 0));
        Save(black ? "cars-silhouettes.png" : "cars-side.png");
        while (!ActiveScene().roots().empty())
            DestroyNow(*ActiveScene().roots().front());
        FreeDestroyed();
    }
}
