// Draws a made-up stretch of road with everything the renderer can do, and saves the pictures beside the program.
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include <malloc.h>

namespace
{
using MaterialPtr = std::shared_ptr<Material>;
using MeshPtr = std::shared_ptr<Mesh>;

RandomSequence dice(7);
float Between(float low, float high)
{
    return low + (high - low) * float(dice.NextDouble());
}

MeshPtr Tint(MeshPtr mesh, Color32 low, Color32 high)      // darker at the foot, as if the ground shaded it
{
    const Bounds& bounds = mesh->bounds();
    for (const Vector3& position : mesh->positions)
    {
        const float t = InverseLerp(bounds.Min().y, bounds.Max().y, position.y);
        const auto mix = [t](int a, int b) { return uint8_t(Lerp(float(a), float(b), t)); };
        mesh->colors.emplace_back(mix(low.r, high.r), mix(low.g, high.g), mix(low.b, high.b));
    }
    mesh->Changed();
    return mesh;
}

SceneObject& Place(const char* name, const MeshPtr& mesh, const MaterialPtr& material, Vector3 position, Quaternion rotation = {}, Vector3 scale = {1, 1, 1})
{
    SceneObject& object = NewObject(name);
    object.transform().SetLocalPose(position, rotation);
    object.transform().SetLocalScale(scale);
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.mesh = mesh;
    renderer.materials = {material};
    return object;
}

float RoadX(float z)
{
    return 14 * std::sin(z * 0.011f) + 0.00035f * z * z * (z > 0 ? 1 : 0);
}

float RoadY(float z)
{
    return 2.2f * std::sin(z * 0.017f);
}

float GroundY(float x, float z)
{
    const float off = std::abs(x - RoadX(z));
    const float hills = SmoothNoise(x * 0.012f + 40, z * 0.012f) * 26 - 9;
    return RoadY(z) - 0.25f + std::max(hills, -2.0f) * SmoothStep(0, 1, (off - 9) / 70);
}

// A strip along the road from `left` to `right` of its middle.
MeshPtr Strip(float left, float right, float height, Color32 color, float from, float to, float step, float gap = 0)
{
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    for (float z = from; z < to; z += step + gap)
    {
        const uint32_t first = uint32_t(mesh->positions.size());
        for (const float end : {z, z + step})
            for (const float side : {left, right})
                mesh->positions.emplace_back(RoadX(end) + side, RoadY(end) + height, end);
        mesh->subMeshes[0].insert(mesh->subMeshes[0].end(), {first, first + 2, first + 3, first, first + 3, first + 1});
    }
    mesh->colors.assign(mesh->positions.size(), color);
    mesh->normals.assign(mesh->positions.size(), Up);
    mesh->Changed();
    return mesh;
}

MeshPtr Ground()
{
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    constexpr int across = 44, along = 80;
    for (int j = 0; j <= along; ++j)
        for (int i = 0; i <= across; ++i)
        {
            const float side = float(i - across / 2) / (across / 2), z = -60 + float(j) * 14;
            const float x = RoadX(z) + Sign(side) * (std::abs(side) * 30 + std::pow(std::abs(side), 3.0f) * 520);
            mesh->positions.emplace_back(x, GroundY(x, z), z);
            const float dry = SmoothNoise(x * 0.05f, z * 0.05f);
            mesh->colors.push_back(Color(0.78f - dry * 0.16f, 0.58f - dry * 0.04f, 0.34f - dry * 0.06f));
        }
    for (uint32_t j = 0; j < along; ++j)
        for (uint32_t i = 0; i < across; ++i)
        {
            const uint32_t a = j * (across + 1) + i, b = a + across + 1;
            mesh->subMeshes[0].insert(mesh->subMeshes[0].end(), {a, b, b + 1, a, b + 1, a + 1});
        }
    mesh->RecalculateNormals();
    mesh->Changed();
    return mesh;
}

MeshPtr Bush()
{
    auto mesh = std::make_shared<Mesh>();
    const MeshPtr ball = Shapes::Sphere(0.5f, 7);
    for (const Vector3& place : {Vector3(0, 0.4f, 0), Vector3(0.45f, 0.3f, 0.2f), Vector3(-0.35f, 0.28f, -0.25f)})
        mesh->Append(*ball, Pose(place, Euler(0, place.x * 90, 0), Vector3(1, 0.85f, 1) * (1.1f - std::abs(place.x))));
    return Tint(mesh, {60, 66, 36}, {148, 142, 74});
}

MeshPtr Car()
{
    auto mesh = std::make_shared<Mesh>();
    mesh->Append(*Shapes::Box({1.8f, 0.55f, 4.3f}), Pose({0, 0.6f, 0}, {}));
    mesh->Append(*Shapes::Box({1.5f, 0.5f, 2.1f}), Pose({0, 1.1f, -0.3f}, {}));
    Tint(mesh, {120, 120, 120}, {255, 255, 255});
    auto wheels = std::make_shared<Mesh>();
    for (const Vector3& place : {Vector3(0.85f, 0.32f, 1.35f), Vector3(-0.85f, 0.32f, 1.35f), Vector3(0.85f, 0.32f, -1.35f), Vector3(-0.85f, 0.32f, -1.35f)})
        wheels->Append(*Shapes::Cylinder(0.32f, 0.24f, 14), Pose(place, Euler(0, 0, 90)));
    mesh->Append(*wheels, {}, 1);
    mesh->colors.resize(mesh->positions.size() - wheels->positions.size());
    mesh->colors.resize(mesh->positions.size(), Color32(30, 30, 32));
    mesh->Changed();
    return mesh;
}

void BuildScene()
{
    const auto solid = std::make_shared<Material>("Lit");
    Place("ground", Ground(), solid, {});
    Place("road", Strip(-5.2f, 5.2f, 0, {82, 80, 84}, -60, 900, 8), solid, {});
    for (const float side : {-4.8f, 4.8f})
        Place("edge line", Strip(side - 0.08f, side + 0.08f, 0.02f, {236, 232, 220}, -60, 900, 8), solid, {});
    Place("middle line", Strip(-0.07f, 0.07f, 0.02f, {240, 196, 70}, -60, 900, 3, 5), solid, {});

    const MeshPtr post = Tint(Shapes::Box({0.1f, 0.75f, 0.1f}), {90, 84, 80}, {190, 186, 180});
    for (float z = -40; z < 500; z += 4)
        for (const float side : {-6.2f, 6.2f})
            Place("post", post, solid, {RoadX(z) + side, RoadY(z) + 0.35f, z});
    for (const float side : {-6.2f, 6.2f})
        for (const float height : {0.5f, 0.62f})
            Place("rail", Strip(side - 0.05f, side + 0.05f, height, {200, 198, 196}, -40, 500, 4), solid, {});

    const MeshPtr bush = Bush();
    for (int i = 0; i < 700; ++i)
    {
        const float z = Between(-40, 800), x = RoadX(z) + Sign(Between(-1, 1)) * (8 + Square(Between(0, 1)) * 160);
        Place("bush", bush, solid, {x, GroundY(x, z), z}, Euler(0, Between(0, 360), 0), Vector3(Between(0.7f, 2.2f)));
    }
    const MeshPtr mesa = Tint(Shapes::Cylinder(0.5f, 1, 9), {150, 84, 54}, {206, 130, 84});
    for (int i = 0; i < 14; ++i)
    {
        const float angle = -62 + float(i) * 10 + Between(-3, 3), size = Between(50, 150);
        Place("mesa", mesa, solid, Euler(0, angle, 0) * Vector3(0, size * 0.12f, Between(620, 900)), Euler(0, Between(0, 360), 0),
              {size * 2, size * Between(0.4f, 0.9f), size * 1.4f});
    }
    const MeshPtr car = Car();
    const Color paints[] = {{0.85f, 0.16f, 0.12f}, {0.16f, 0.36f, 0.7f}, {0.95f, 0.75f, 0.2f}, {0.9f, 0.9f, 0.88f}};
    for (int i = 0; i < 4; ++i)
    {
        const float z = 9 + float(i) * 16, ahead = z + 1;
        const Vector3 along(RoadX(ahead) - RoadX(z), RoadY(ahead) - RoadY(z), 1);
        SceneObject& object = Place("car", car, solid, {RoadX(z) + (i % 2 ? -2.4f : 2.4f), RoadY(z), z}, LookRotation(along));
        object.Get<MeshRenderer>()->Properties().SetColor("_Color", paints[i]);
    }
}

void Save(const char* name, const Picture& picture)
{
    WriteFileWhole(GetFolders().made.parent_path() / "pictures" / name, EncodePng(picture));
}
}

int main()
{
    // Fresh memory pages are slow. Both lines or none.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    if (!OpenWindow({.width = 1280, .height = 720, .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    Light().sunDirection = {-0.75f, -0.42f, 0.5f};
    BuildScene();

    SceneObject& eye = NewObject("camera");
    Camera& camera = eye.Add<Camera>();
    eye.transform().SetPose({RoadX(0) + 1.2f, RoadY(0) + 1.9f, 0}, Euler(3, 4, 0));
    RenderCameras();
    Save("road.png", ReadScreen());
    eye.transform().SetPose({RoadX(30) - 20, 17, 10}, Euler(22, 30, 0));
    camera.fieldOfView = 70;
    RenderCameras();
    Save("above.png", ReadScreen());
    RenderCameras();
    const FrameStatistics& frame = LastFrame();
    LogInfo(fmt::format("{} draws, {} instances, {} triangles, {} culled", frame.draws, frame.instances, frame.triangles, frame.culled));
}
