/*
 * Runs small scene parts frame by frame and checks what they have done to their objects. The
 * fixture replaces the clocks for the length of a test, so time passes only when Run advances it.
 */
#include "track/spare/TemplateParts.h"
#include "core/Layers.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/ui/ClipPlayer.h"
#include <doctest/doctest.h>

namespace
{
struct TemplatePartsFixture
{
    FakeClocks clocks;

    TemplatePartsFixture() { Time::UseClocks(&clocks); }
    ~TemplatePartsFixture()
    {
        // The scenes go while the fake clocks are still in use, since the clocks end with the
        // fixture.
        UnloadAllScenes();
        Time::UseClocks(nullptr);
    }
    // Time moves in tenths of a second, one frame each, so Run(0.1f) is exactly one frame.
    // Rounding may add a frame to a longer run.
    void Run(float seconds)
    {
        for (float time = 0; time < seconds; time += 0.1f)
        {
            clocks.Advance(0.1);
            RunFrame();
        }
    }
};
}

TEST_CASE_FIXTURE(TemplatePartsFixture, "a far thing gets its cheap mesh and shader, and its own back")
{
    NewObject("camera").Add<Camera>();
    SceneObject& thing = NewObject("thing");
    const auto shared = std::make_shared<Material>("Lit");
    const std::shared_ptr<const Mesh> near = Shapes::Sphere(1), far = Shapes::Box();
    MeshRenderer& renderer = thing.Add<MeshRenderer>();
    renderer.mesh = near;
    renderer.materials = {shared};
    LODSwitcher& lod = thing.Add<LODSwitcher>();
    lod.lodMesh = far;
    lod.lodShader = "Plain";
    lod.distance = 200;
    // 200 itself still counts as near. The last step back from 300 shows that the mesh and shader
    // are restored.
    for (const float distance : {200.0f, 200.01f, 300.0f, 200.0f})
    {
        thing.transform().SetPosition({0, 0, distance});
        Run(0.1f);
        CHECK(renderer.mesh == (distance > 200 ? far : near));
        CHECK(renderer.materials[0]->shader() == (distance > 200 ? "Plain" : "Lit"));
        // Other things may use the same material, so the switch must not change it.
        CHECK(shared->shader() == "Lit");
    }
}

TEST_CASE_FIXTURE(TemplatePartsFixture, "a cabin sets off for racers only, and turns back at its target")
{
    SceneObject& lift = NewObject("lift");
    // Kept inactive until the cabin and both points are set, so that the mover does not wake
    // without them.
    lift.SetActive(false);
    FunicularCabinMover& mover = lift.Add<FunicularCabinMover>();
    mover.cabin = NewObject("cabin", &lift);
    mover.startingPoint = NewObject("start", &lift);
    mover.targetPoint = NewObject("target", &lift);
    mover.targetPoint->transform().SetPosition({20, 0, 0});
    lift.SetActive(true);
    Collider& car = NewObject("car").Add<BoxCollider>();
    // The cases build on each other: traffic leaves the cabin at 0, a racer gets it to about 15 in
    // three seconds, and in the next three it reaches 20 and comes back to about 9.
    const struct { int layer; float seconds, x; } cases[] = {{LayerTraffic, 1, 0}, {LayerCars, 3, 15}, {LayerCars, 3, 9}};
    for (const auto& c : cases)
    {
        car.object().SetLayer(c.layer);
        mover.OnTriggerEnter(car);
        Run(c.seconds);
        CHECK(std::abs(mover.cabin->transform().position().x - c.x) < 1.1f);
    }
}

TEST_CASE_FIXTURE(TemplatePartsFixture, "equal clips do not play in step")
{
    const Template flag = NewTemplate("flag");
    ClipPlayer& player = flag->Add<ClipPlayer>();
    player.clips = {{.name = "wave", .length = 4, .loop = true}};
    player.playOnEnable = "wave";
    flag->Add<AnimationOffsetRandomizer>();
    const ClipPlayer &first = Instantiate(player), &second = Instantiate(player);
    CHECK(first.IsPlaying());
    // No frame has run since the copies were made, so the difference comes from their starting
    // points, which must lie within the clip's length of 4.
    CHECK(first.time() != second.time());
    CHECK(std::max(first.time(), second.time()) < 4);
}
