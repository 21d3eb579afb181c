// What becomes of road pieces near the camera and far from it: baked shadows, and cards.
#include "engine/render/Stage.h"
#include "render/AlignToBounds.h"
#include "render/Frame.h"
#include "render/QualityManager.h"
#include "render/Render.h"
#include "render/TrackRender.h"
#include "track/scenery/Environment.h"

namespace
{
// White ground below a camera that looks down, and a sun that throws shadows 1 m to the right for each metre of height.
struct Pieces : Stage
{
    // Small maps keep the baking quick, and the cars' own moving shadows are off, so what a test
    // sees dark comes from the baked ones.
    QualitySettings quality{.lodBias = 1, .shadowmapBakery = {.depthMapSize = 256, .depthBias = 0.001f, .shadowMapSize = 64},
                            .carDynamicShadow = {.enabled = false}};

    Pieces()
    {
        camera->target = nullptr;
        // Looking straight down, the camera shows the ground as a map, and Seen can turn a place
        // on it into a pixel.
        camera->transform().SetPose({0, 35, 0}, Euler(90, 0, 0));
        Environment& light = NewObject("light").Add<Environment>();
        light.sun = {45, 90, 0};
        // The sun only gives the direction of the shadows. All light comes evenly from around, so
        // a surface does not get darker by the way it faces.
        light.sunColor = {0, 0, 0};
        light.ambientSkyColor = light.ambientGroundColor = {1, 1, 1};
        light.Apply();
        paint->tags = {sceneryTag};
        NewObject("render").Add<MainRender>();
        QualityManager::SetQualitySettings(quality);
        TrackRender::CreateInstance();
    }
    ~Pieces() { TrackRender::DestroyInstance(); }

    // 40 m square
    static SceneObject& Ground(Vector3 place)
    {
        // The second set of texture coordinates covers the piece exactly once: -20 m becomes 0 and
        // 20 m becomes 1.
        const std::shared_ptr<Mesh> mesh = Shapes::Plane(40, 40);
        for (const Vector3& point : mesh->positions)
            mesh->uvs[1].push_back(Vector2(point.x, point.z) / 40.0f + 0.5f);
        const auto material = std::make_shared<Material>("Ground");
        material->tags = {sceneryTag, drivenOnTag};
        MeshRenderer& ground = NewObject("ground").Add<MeshRenderer>();
        ground.transform().SetPosition(place);
        ground.mesh = mesh;
        ground.materials = {material};
        ground.receivesShadow = true;
        ground.castsShadow = false;
        return ground.object();
    }

    // With a roof whose shadow lies around the middle.
    SceneObject& LayRoofed()
    {
        SceneObject& piece = Ground({});
        // The roof is 12 m up and 12 m to the left, so its shadow falls around 0 and reaches 4 m
        // each way; a point 8 m off is in the light. It becomes a child before Init, so that it
        // belongs to the piece and moves with it.
        Add({-12, 12, 0}, {1, 0, 0}, {8, 0.2f, 8}).object().SetParent(&piece);
        TrackItemRenderer::Init(piece);
        return piece;
    }

    static void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
            DrawFrame();
    }

    Color32 Seen(Vector3 world) const
    {
        // Looking costs a frame, which also takes the baking one step further; keep this in mind
        // where a test counts frames.
        Frames(1);
        const Vector3 place = camera->WorldToViewport(world) * 64.0f;
        return ReadScreen().pixels[size_t(int(place.y) * 64 + int(place.x))];
    }
    bool IsShaded(Vector3 world) const { return Seen(world).g < 150; }

    static const ShadowmapObject& ShadowsOf(SceneObject& piece) { return *piece.Get<TrackItemRenderer>()->shadowmapObject; }
    static bool HasCard(MeshRenderer& piece) { return piece.Get<TrackItemRenderer>()->imposterObject->isCreated(); }

    static void Shift(Vector3 offset, std::initializer_list<SceneObject*> objects)
    {
        // The renderer hears of the shift first, then the objects follow. The offset is
        // subtracted: 1000 takes a piece from 0 to -1000. Name only the roots, as children move
        // with their parents.
        TrackRender::instance()->OnChangeWorldOrigin(offset);
        for (SceneObject* object : objects)
            object->transform().SetPosition(object->transform().position() - offset);
    }
};
}

TEST_CASE_FIXTURE(Pieces, "a piece is baked one step a frame, and its shadow lies where the sun throws it")
{
    // Blurring costs one step more: 7 frames instead of 6.
    for (const auto& [useBlur, frames] : {std::pair(true, 7), {false, 6}})
    {
        INFO(useBlur);
        quality.shadowmapBakery.useBlur = useBlur;
        QualityManager::SetQualitySettings(quality);
        // A piece without anything to draw must not take up a step, or the count of frames below
        // would be off.
        TrackItemRenderer::Init(NewObject("nothing to draw"));
        SceneObject& piece = LayRoofed();
        // One frame short of the end the piece still has to wait, and the next one finishes it.
        // Both checks together pin the exact number.
        Frames(frames - 1);
        CHECK(ShadowsOf(piece).requireComputing);
        Frames(1);
        CHECK_FALSE(ShadowsOf(piece).requireComputing);
        Frames(12);
        CHECK(IsShaded({0, 0, 0}));
        CHECK_FALSE(IsShaded({8, 0, 0}));
        CHECK_FALSE(IsShaded({0, 0, 8}));
        DestroyNow(piece);
    }
}

TEST_CASE_FIXTURE(Pieces, "a race begins with the shadows around its start")
{
    const SceneObject* const pieces[] = {&LayRoofed(), &LayRoofed()};
    // Static, so that the lambda can count without capturing anything; it is therefore set back to
    // 0 by hand.
    static int steps;
    steps = 0;
    // No frame is drawn in this test: Prepare has to finish both pieces within the one call, and
    // it calls back in between.
    TrackRender::instance()->Prepare([] { ++steps; });
    for (const SceneObject* piece : pieces)
        CHECK_FALSE(piece->Get<TrackItemRenderer>()->shadowmapObject->requireComputing);
    CHECK(steps > 10);                             // the loading picture moved on in between
}

TEST_CASE_FIXTURE(Pieces, "a neighbour that is only a card throws its shadow too, unless it casts none")
{
    for (const bool casts : {true, false})
    {
        // The tower is about 65 m from the camera and so turns into a card, while the ground is 35
        // m away and stays as it is.
        quality.imposterSettings.minViewDistance = 40;
        QualityManager::SetQualitySettings(quality);
        SceneObject& piece = Ground({});
        TrackItemRenderer::Init(piece);
        // 60 m up and 60 m to the left, so its shadow lands in the middle of the neighbouring
        // piece.
        MeshRenderer& tower = Add({-60, 60, 0}, {}, {8, 0.2f, 8});
        tower.castsShadow = casts;
        TrackItemRenderer::Init(tower.object());
        Frames(20);
        CHECK_FALSE(tower.enabled());
        CHECK(IsShaded({0, 0, 0}) == casts);
        DestroyNow(piece);
        DestroyNow(tower.object());
    }
}

TEST_CASE_FIXTURE(Pieces, "the world may shift at any step of the baking")
{
    // One pass for each moment at which the shift can come, from before the first step of the
    // baking to after its last.
    for (int step = 0; step < 8; ++step)
    {
        INFO(step);
        // The pass before has moved the camera along with the world, so it goes back to the start.
        camera->transform().SetPosition({0, 35, 0});
        SceneObject& piece = LayRoofed();
        Frames(step);
        Shift({1000, 0, 0}, {&piece, &camera->object()});
        Frames(22);
        CHECK(IsShaded({-1000, 0, 0}));
        CHECK_FALSE(IsShaded({-992, 0, 0}));
        DestroyNow(piece);
    }
}

TEST_CASE_FIXTURE(Pieces, "a car takes the shadows of its piece through a shift of the world, and loses them with the piece")
{
    SceneObject& piece = LayRoofed();
    // The plate is 1 m up, where the roof's shadow has travelled only 11 m to the right: from -12
    // to -1.
    MeshRenderer& car = Add({-1, 1, 0}, {}, {3, 0.1f, 3});
    car.materials = {std::make_shared<Material>("Paint")};
    car.object().Add<ShadowmapRendererReciever>();
    // Measured before the piece has been baked, as the brightness to compare with.
    const int sunlit = Seen({-1, 1, 0}).g;
    Frames(10);
    CHECK(Seen({-1, 1, 0}).g < sunlit - 40);
    Shift({1000, 0, 0}, {&piece, &camera->object(), &car.object()});
    // The very next frame after the shift still has to show the shadow on the car, now 1000 m
    // further left.
    CHECK(Seen({-1001, 1, 0}).g < sunlit - 40);

    // The test starts over for each of the three ways to lose the shadows, so they do not affect
    // one another. All of them end in the check below, which wants the full brightness back.
    SUBCASE("despawned")
    {
        TrackItemRenderer::Dispose(piece);
    }
    SUBCASE("out of reach")
    {
        // One frame from 500 m up is enough to drop the piece's shadows; back at the old height
        // they are not there at once.
        camera->transform().SetPosition({-1000, 500, 0});
        Frames(1);
        camera->transform().SetPosition({-1000, 35, 0});
    }
    SUBCASE("another quality")
    {
        // The settings are the same as before, but setting them again still discards what was
        // baked.
        QualityManager::SetQualitySettings(quality);
    }
    CHECK(Seen({-1001, 1, 0}).g == doctest::Approx(sunlit).epsilon(0.02));
}

TEST_CASE_FIXTURE(Pieces, "far pieces become cards one a frame, and show themselves again when near")
{
    camera->transform().SetPose({}, {});
    // The fog starts far behind the pieces, so that their colours reach the picture unchanged.
    Environment::instance()->fogStart = 5000;
    Environment::instance()->fogEnd = 6000;
    Environment::instance()->Apply();
    // The return type is written out because the lambda would otherwise return a copy instead of
    // the renderer in the scene.
    const auto lay = [&](Vector3 place, Color color) -> MeshRenderer&
    {
        MeshRenderer& piece = Add(place, color, {200, 100, 20});
        TrackItemRenderer::Init(piece.object());
        return piece;
    };
    // It is 20 m deep, so its near face is at 500 m. It stays a real piece, while the two at 700 m
    // become cards.
    MeshRenderer& atLimit = lay({0, 0, 510}, {0, 0, 1});
    MeshRenderer& first = lay({-200, 150, 700}, {1, 0, 0});
    MeshRenderer& second = lay({200, 150, 700}, {0, 1, 0});
    Frames(1);
    CHECK(HasCard(first));
    CHECK_FALSE(HasCard(second));
    // Seen draws one more frame, and in this one the second piece gets its card.
    CHECK(Near(Seen({200, 150, 700}), green));
    CHECK(Near(Seen({-200, 150, 700}), red));
    CHECK_FALSE(second.enabled());
    CHECK_FALSE(HasCard(atLimit));

    // Only a new picture shows the new colour.
    first.Properties().SetColor("_Color", {0, 0, 1});
    Shift({0, 0, 1000}, {&atLimit.object(), &first.object(), &second.object(), &camera->object()});
    // The card still has the old picture: a shift moves it together with the camera, so it looks
    // the same from there and is not drawn anew.
    CHECK(Near(Seen({-200, 150, -300}), red));
    // Now the camera alone moves, 100 m to the side. The card is seen from another angle and needs
    // a new picture, which shows the new colour.
    camera->transform().SetPosition({-100, 0, -1000});
    CHECK(Near(Seen({-200, 150, -300}), blue));

    // Only 400 m from the first piece, so the piece itself has to come back and its card must go.
    camera->transform().SetPosition({-200, 150, -700});
    Frames(3);
    CHECK(first.enabled());
    CHECK_FALSE(HasCard(first));
    camera->transform().SetPosition({0, 0, -1000});
    Frames(3);
    // Both pieces are far away again, so it is the setting and not the distance that brings them
    // back and removes the last card.
    quality.imposterSettings.enabled = false;
    QualityManager::SetQualitySettings(quality);
    Frames(3);
    CHECK(second.enabled());
    CHECK_FALSE(FindObject("imposter"));
}

TEST_CASE_FIXTURE(Stage, "a camera that is aligned to a box sees all of it, and no more than it must")
{
    const Bounds box{{5, 2, -3}, {20, 2, 5}};
    // The area is what the box covers when seen from that side: 40 by 4 m from the front and 40 by
    // 10 m from above. For the slanted look it is 0, which means not checked.
    const struct { Vector3 look; Matrix4 place; float area; } cases[] = {
        {Forward, Matrix4(1), 160},
        {-Forward, Matrix4(1), 160},               // half a turn from the one before
        {Forward, Pose({7, 0, 0}, Euler(0, 0, 30)), 160},
        {-Up, Pose({}, Euler(0, 45, 0)), 400},
        {Normalize(Vector3(1, -1, 2)), Matrix4(1), 0},
    };
    camera->orthographicSize = 1;
    for (const auto& c : cases)
    {
        INFO("case ", (&c - cases));
        AlignToBounds::AlignCamera(*camera, c.look, box, 200, c.place);
        // It starts as a single point at the box's centre and grows with each of the eight
        // corners, so it ends as the box's outline in the picture.
        Bounds seen{camera->WorldToViewport(TransformPoint(c.place, box.center)), {}};
        for (int i = 0; i < 8; ++i)
        {
            const Vector3 corner = box.center + box.extents * Vector3(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1);
            seen.Add(camera->WorldToViewport(TransformPoint(c.place, corner)));
        }
        // The outline has to touch all four edges. In depth the nearest corner is at the 200 m
        // that were asked for and the farthest lies on the far plane, so nothing is cut off and
        // nothing wasted.
        CHECK(Distance(seen.Min(), {0, 0, 200}) < 0.01f);
        CHECK(Distance(seen.Max(), {1, 1, camera->farPlane}) < 0.01f);
        if (c.area > 0)
            CHECK(Square(camera->orthographicSize * 2) * camera->Aspect() == doctest::Approx(c.area).epsilon(0.001));
    }
}
