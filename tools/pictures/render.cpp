// Draws a made-up stretch of road with everything the renderer can do, and saves the pictures beside the program.
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/Assets.h"
#include "engine/render/Effects.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include <malloc.h>

namespace
{
using MaterialPtr = std::shared_ptr<Material>;
using MeshPtr = std::shared_ptr<Mesh>;

// The seed is fixed, so each run of the same program scatters the bushes and mesas alike and its
// pictures can be compared with earlier ones. All draws share this one sequence: one more call to
// Between shifts everything placed after it.
RandomSequence dice(7);
float Between(float low, float high)
{
    return low + (high - low) * float(dice.NextDouble());
}

// Colours the given mesh itself and returns it, with no copy made. Colours are appended, one for
// each point, so the mesh must not have any yet. Each channel is mixed by height: with 90 at the
// foot and 190 at the top, a point halfway up gets 140.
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

// The middle of the road for a given z. It sways by 14 to each side, and past z = 0 a growing bend
// to the right is added: at z = 200 the sway gives about 11.3 and the bend 14. Strips, posts,
// cars, bushes and cameras all take their places from here, so a change moves them together.
float RoadX(float z)
{
    return 14 * std::sin(z * 0.011f) + 0.00035f * z * z * (z > 0 ? 1 : 0);
}

float RoadY(float z)
{
    return 2.2f * std::sin(z * 0.017f);
}

// The ground follows the road 0.25 below it up to 9 from the middle, then blends into the hills,
// which count in full from 79 on. At 44 from the middle, (44 - 9) / 70 = 0.5 gives half their
// height. Hollows are cut off at -2.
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
    // Each piece has four points of its own, so pieces can be set apart by a gap. The middle line,
    // with step 3 and gap 5, is painted from -60 to -57 and again from -52 to -49.
    for (float z = from; z < to; z += step + gap)
    {
        const uint32_t first = uint32_t(mesh->positions.size());
        for (const float end : {z, z + step})
            for (const float side : {left, right})
                mesh->positions.emplace_back(RoadX(end) + side, RoadY(end) + height, end);
        // The points come as near left, near right, far left, far right. Both triangles go round
        // in the same direction, so the strip faces upwards as a whole.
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
            // `side` goes from -1 to 1. `across` must be even, so that a column of points lies on
            // the middle of the road.
            const float side = float(i - across / 2) / (across / 2), z = -60 + float(j) * 14;
            // The cubic term packs the points closely near the road and spreads them far out: side
            // 0.5 lies 15 + 65 = 80 from the middle, side 1 lies 550 away.
            const float x = RoadX(z) + Sign(side) * (std::abs(side) * 30 + std::pow(std::abs(side), 3.0f) * 520);
            mesh->positions.emplace_back(x, GroundY(x, z), z);
            const float dry = SmoothNoise(x * 0.05f, z * 0.05f);
            mesh->colors.push_back(Color(0.86f - dry * 0.18f, 0.62f - dry * 0.08f, 0.38f - dry * 0.1f));
        }
    for (uint32_t j = 0; j < along; ++j)
        for (uint32_t i = 0; i < across; ++i)
        {
            // Each row holds across + 1 points, so b is the point straight after a in the next row
            // along the road.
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
    // The balls further from the middle are smaller: the one at x = 0.45 is scaled by 0.65, the
    // middle one by 1.1. The tint comes after joining them, so that it runs over the height of the
    // whole bush and not of each ball.
    for (const Vector3& place : {Vector3(0, 0.4f, 0), Vector3(0.45f, 0.3f, 0.2f), Vector3(-0.35f, 0.28f, -0.25f)})
        mesh->Append(*ball, Pose(place, Euler(0, place.x * 90, 0), Vector3(1, 0.85f, 1) * (1.1f - std::abs(place.x))));
    return Tint(mesh, {60, 66, 36}, {148, 142, 74});
}

// A body lofted through cross-sections along z: half width, height of the floor, the shoulder and the roof.
struct Section
{
    float z, half, floor, shoulder, roof, roofHalf;
};

// Builds a closed body from rings of eight points, one ring for each section. The sections must be
// in order of rising z, and there must be at least two for a solid body; an empty span would break
// the count of the last ring. Neighbouring faces share their points, so the computed normals shade
// the body smoothly.
MeshPtr Body(std::span<const Section> sections)
{
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    constexpr uint32_t around = 8;
    // The ring starts at the left of the floor, goes up over the roof and down to the right of the
    // floor. The widest points lie between floor and shoulder: for a floor of 0.24 and a shoulder
    // of 0.9 they are at 0.54 + 0.096 = 0.636.
    for (const Section& s : sections)
        for (const Vector2& p : {Vector2(-s.half * 0.9f, s.floor), Vector2(-s.half, s.shoulder * 0.6f + s.floor * 0.4f), Vector2(-s.half * 0.95f, s.shoulder),
                                 Vector2(-s.roofHalf, s.roof), Vector2(s.roofHalf, s.roof), Vector2(s.half * 0.95f, s.shoulder),
                                 Vector2(s.half, s.shoulder * 0.6f + s.floor * 0.4f), Vector2(s.half * 0.9f, s.floor)})
            mesh->positions.emplace_back(p, s.z);
    std::vector<uint32_t>& indices = mesh->subMeshes[0];
    for (uint32_t i = 0; i + 1 < sections.size(); ++i)
        for (uint32_t j = 0; j < around; ++j)
        {
            // a and b are neighbours in one ring, c and d the same two in the next. The remainder
            // joins point 7 back to point 0, which closes the floor.
            const uint32_t a = i * around + j, b = i * around + (j + 1) % around, c = a + around, d = b + around;
            indices.insert(indices.end(), {a, c, d, a, d, b});
        }
    // Both ends are closed by a fan of triangles around the ring's first point. The second fan
    // goes round the other way, so that each end faces outwards.
    const uint32_t last = uint32_t(sections.size() - 1) * around;
    for (uint32_t j = 1; j + 1 < around; ++j)
        indices.insert(indices.end(), {0, j, j + 1, last, last + j + 1, last + j});
    mesh->RecalculateNormals();
    mesh->Changed();
    return mesh;
}

struct CarShape
{
    MeshPtr body, glass, dark;
};

CarShape MakeCar()
{
    constexpr Section body[] = {{-2.1f, 0.72f, 0.42f, 0.8f, 0.86f, 0.6f}, {-1.95f, 0.84f, 0.3f, 0.88f, 0.95f, 0.7f}, {-1.2f, 0.9f, 0.24f, 0.9f, 0.96f, 0.74f},
                                {0.6f, 0.9f, 0.22f, 0.86f, 0.92f, 0.74f}, {1.7f, 0.86f, 0.25f, 0.72f, 0.78f, 0.66f}, {2.15f, 0.7f, 0.34f, 0.58f, 0.62f, 0.5f}};
    // The glass starts slightly lower than the roof line of the body, so that no gap shows between
    // them.
    constexpr Section glass[] = {{-1.75f, 0.74f, 0.85f, 0.93f, 0.95f, 0.66f}, {-1.0f, 0.76f, 0.85f, 0.95f, 1.3f, 0.56f}, {-0.1f, 0.76f, 0.85f, 0.95f, 1.33f, 0.56f},
                                 {0.95f, 0.74f, 0.82f, 0.88f, 0.9f, 0.66f}};
    CarShape car{Tint(Body(body), {110, 110, 118}, {255, 255, 255}), Tint(Body(glass), {28, 32, 38}, {40, 46, 54}), std::make_shared<Mesh>()};
    // The cylinders are laid on their sides and raised by their radius of 0.33, so the wheels
    // touch the ground at the car's own height 0.
    for (const float z : {1.3f, -1.3f})
        for (const float x : {0.74f, -0.74f})
            car.dark->Append(*Shapes::Cylinder(0.33f, 0.24f, 16), Pose({x, 0.33f, z}, Euler(0, 0, 90)));
    car.dark->colors.assign(car.dark->positions.size(), Color32(34, 34, 38));
    return car;
}

void PlaceCar(const CarShape& shape, Vector3 position, Quaternion rotation, const Color& color)
{
    // Created at the first call and shared by all cars, so the first call must come after the
    // graphics have started. Each car's colour is set on its renderer and leaves the shared paint
    // alone.
    static const auto paint = std::make_shared<const Material>("Paint"), plain = std::make_shared<const Material>("Lit");
    SceneObject& car = NewObject("car");
    car.transform().SetPose(position, rotation);
    const auto add = [&car](const char* name, const MeshPtr& mesh, const std::shared_ptr<const Material>& material) -> MeshRenderer&
    {
        MeshRenderer& renderer = NewObject(name, &car).Add<MeshRenderer>();
        renderer.mesh = mesh;
        renderer.materials = {material};
        // main relies on this number: it leaves layer 9 out of the surroundings picture and uses
        // it as the shadow layer. A change here needs the same change there.
        renderer.object().SetLayer(9);
        return renderer;
    };
    add("body", shape.body, paint).Properties().SetColor("_Color", color);
    add("glass", shape.glass, paint);
    add("wheels", shape.dark, plain);
    MeshRenderer& shadow = add("shadow", Shapes::Plane(2.3f, 4.9f), LoadResource<Material>("Materials/BlobShadow"));
    shadow.castsShadow = false;
    // Lifted slightly, so that the flat shadow and the road do not fight for the same depth.
    shadow.transform().SetLocalPosition({0, 0.03f, 0});
}

void AddEffects()
{
    // Matches the second car placed by BuildScene, at z = 25 and 2.4 left of the middle. The smoke
    // starts at its tail and the marker hangs over its roof, so both must be moved along with that
    // car.
    const float x = RoadX(24) - 2.4f, y = RoadY(24);
    for (const float side : {-0.8f, 0.8f})
    {
        SceneObject& smoke = NewObject("smoke");
        smoke.transform().SetPose({x + side, y + 0.2f, 23.2f}, Euler(-15, 180, 0));
        ParticleSystem& system = smoke.Add<ParticleSystem>();
        system.rate = 45;
        system.lifetime = {0.9f, 1.8f};
        system.speed = {2, 5};
        system.size = {0.5f, 0.8f};
        system.drag = 1.2f;
        // Negative gravity makes the smoke rise, while the sparks below fall with 9.81.
        system.gravity = -0.8f;
        system.spin = {-40, 40};
        // Each puff grows to 3.6 times its size while its alpha sinks to 0, so it fades away
        // before it is removed.
        system.sizeOverLife = {1, 2.5f, 3.6f};
        system.colorOverLife = {{1, 1, 1, 0.3f}, {1, 1, 1, 0.22f}, {1, 1, 1, 0}};
    }
    SceneObject& sparks = NewObject("sparks");
    sparks.transform().SetPose({RoadX(13) + 5.9f, RoadY(13) + 0.5f, 13}, Euler(-25, 200, 0));
    ParticleSystem& system = sparks.Add<ParticleSystem>();
    system.materials = {std::make_shared<Material>("Glow", RenderQueue::Transparent)};
    system.rate = 160;
    system.lifetime = {0.2f, 0.6f};
    system.speed = {5, 11};
    system.size = {0.03f, 0.05f};
    system.spread = 35;
    system.gravity = 9.81f;
    system.stretch = 0.04f;
    system.color = {1, 0.72f, 0.3f};

    LineRenderer& cable = NewObject("cable").Add<LineRenderer>();
    std::vector<Vector3> points;
    // The cable hangs lowest at z = 32 and rises towards both ends: at z = 60 it is 0.0022 * 28 *
    // 28, about 1.7, higher.
    for (float z = 5; z <= 60; z += 2.5f)
        points.emplace_back(RoadX(z) - 9, RoadY(z) + 6 + 0.0022f * Square(z - 32), z);
    cable.startWidth = cable.endWidth = 0.05f;
    cable.startColor = cable.endColor = {0.12f, 0.12f, 0.14f};
    cable.SetPoints(points);

    // Clear pixels get the arrow's colour too, with alpha 0, so filtering and mipmaps do not mix a
    // foreign colour into its edges.
    std::vector<Color32> arrow(64 * 64, Color32(255, 190, 40, 0));
    // The arrow widens as v grows: row 20 is filled from u = 23 to 41, and row 55 from 6 to 58.
    // The rows at the top and bottom stay clear.
    for (int v = 0; v < 64; ++v)
        for (int u = 0; u < 64; ++u)
            if (std::abs(u - 32) < v / 2 && v > 4 && v < 56)
                arrow[size_t(v * 64 + u)].a = 255;
    SpriteRenderer& marker = NewObject("marker").Add<SpriteRenderer>();
    marker.Show(std::make_shared<Texture>(64, 64, TextureOptions{.filter = TextureFilter::Trilinear, .mipmaps = true}, std::as_bytes(std::span(arrow))), {0.8f, 0.8f});
    marker.transform().SetPosition({x, y + 2.2f, 25});
}

void BuildScene()
{
    const auto solid = std::make_shared<Material>("Lit");
    Place("ground", Ground(), solid, {});
    Place("road", Strip(-5.2f, 5.2f, 0, {92, 88, 88}, -60, 900, 8), solid, {});
    // Lines lie 0.02 above the road, so that the two surfaces do not flicker through each other.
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

    // One mesh serves all 700 bushes; only position, turn and size differ.
    const MeshPtr bush = Bush();
    for (int i = 0; i < 700; ++i)
    {
        // Squaring the random number crowds the bushes near the road: half of them fall within 8 +
        // 0.25 * 160 = 48 of the middle. None stands closer than 8, which keeps the road and its
        // rails free.
        const float z = Between(-40, 800), x = RoadX(z) + Sign(Between(-1, 1)) * (8 + Square(Between(0, 1)) * 160);
        Place("bush", bush, solid, {x, GroundY(x, z), z}, Euler(0, Between(0, 360), 0), Vector3(Between(0.7f, 2.2f)));
    }
    const MeshPtr mesa = Tint(Shapes::Cylinder(0.5f, 1, 9), {150, 84, 54}, {206, 130, 84});
    for (int i = 0; i < 14; ++i)
    {
        // The mesas stand in an arc from about -62 to 68 degrees, each up to 3 degrees off its
        // place, and 620 to 900 from the origin.
        const float angle = -62 + float(i) * 10 + Between(-3, 3), size = Between(50, 150);
        Place("mesa", mesa, solid, Euler(0, angle, 0) * Vector3(0, size * 0.12f, Between(620, 900)), Euler(0, Between(0, 360), 0),
              {size * 2, size * Between(0.4f, 0.9f), size * 1.4f});
    }
    const CarShape car = MakeCar();
    const Color paints[] = {{0.85f, 0.13f, 0.1f}, {0.12f, 0.34f, 0.72f}, {0.97f, 0.7f, 0.12f}, {0.9f, 0.9f, 0.88f}};
    for (int i = 0; i < 4; ++i)
    {
        const float z = 9 + float(i) * 16, ahead = z + 1;
        // The road's change over one unit of z gives its direction, slope included, so each car
        // points along its lane and sits level with the road.
        const Vector3 along(RoadX(ahead) - RoadX(z), RoadY(ahead) - RoadY(z), 1);
        PlaceCar(car, {RoadX(z) + (i % 2 ? -2.4f : 2.4f), RoadY(z), z}, LookRotation(along), paints[i]);
    }
    AddEffects();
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
    // With glibc, setting either value also stops the mmap threshold from adjusting itself. Blocks
    // from 32 MiB up are still mapped singly and returned when freed; smaller ones stay in the
    // heap for reuse.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    if (!OpenWindow({.width = 1280, .height = 720, .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    Light().sunDirection = {-0.75f, -0.42f, 0.5f};
    Light().sun = {1.3f, 1.05f, 0.74f};            // late gold light
    Light().skyHorizon = Light().fog = {0.95f, 0.84f, 0.7f};
    Light().skyTop = {0.3f, 0.5f, 0.76f};
    Light().fogStart = 60;
    Light().fogEnd = 980;
    BuildScene();

    SceneObject& eye = NewObject("camera");
    Camera& camera = eye.Add<Camera>();
    RenderTexture surroundings(128, 128, {.filter = TextureFilter::Trilinear, .mipmaps = true}, 0);
    // Drawn after the scene is built and without the cars' layer, so the cars do not appear in the
    // reflections that they themselves show.
    DrawSurroundings(surroundings, {RoadX(20), RoadY(20) + 1.5f, 20}, ~(1u << 9));
    Save("surroundings.png", {128, 128, surroundings.Read()});
    // This pointer owns nothing, because `surroundings` lives on the stack of main. It must
    // therefore be cleared before main ends, which happens after the last picture.
    Light().reflection = std::shared_ptr<const Texture>(std::shared_ptr<void>(), &surroundings);
    Light().shadowLayers = 1u << 9;

    FakeClocks clocks;
    Time::UseClocks(&clocks);
    // Sixty frames of 1/30 s make 2 s, longer than the 1.8 s that the oldest puff lives, so the
    // trail has its full length.
    for (int i = 0; i < 60; ++i)                   // until the smoke has grown
    {
        clocks.Advance(1.0 / 30);
        RunFrame();
    }
    const struct { const char* name; Vector3 position; Vector3 angles; float fieldOfView; } shots[] = {
        {"road.png", {RoadX(0) + 1.2f, RoadY(0) + 1.9f, 0}, {3, 4, 0}, 60},
        {"above.png", {RoadX(30) - 20, 17, 10}, {22, 30, 0}, 70},
        {"near.png", {RoadX(9) - 1.5f, RoadY(9) + 1.6f, 4.5f}, {9, 38, 0}, 50},
        {"smoke.png", {RoadX(24) - 6, RoadY(24) + 1.2f, 18}, {2, 32, 0}, 60},
        {"sun.png", {RoadX(30), RoadY(30) + 1.7f, 30}, {-14, 124, 0}, 70},
    };
    // The clocks are not advanced here, so all pictures show the same moment from different
    // places.
    for (const auto& shot : shots)
    {
        eye.transform().SetPose(shot.position, Euler(shot.angles));
        camera.fieldOfView = shot.fieldOfView;
        RenderCameras();
        Save(shot.name, ReadScreen());
        RenderCameras();
        const FrameStatistics& frame = LastFrame();
        LogInfo(fmt::format("{}: {} draws, {} instances, {} triangles, {} culled", shot.name, frame.draws, frame.instances, frame.triangles, frame.culled));
    }
    Light().reflection = nullptr;
    UnloadAllScenes();
}
