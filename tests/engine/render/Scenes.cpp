/*
 * Builds small scenes on a Stage, renders them and checks pixels, draw counts or camera
 * arithmetic. Stage.Add makes an object from the stage's current box and paint, so tests change
 * those two between calls to get other shapes and materials. Most checks read a picture 32 pixels
 * wide, where (16, 16) is the middle. Callbacks put extra drawing into a render to see that it
 * does not disturb the rest.
 */
#include "engine/render/Stage.h"

TEST_CASE("what a camera sees")
{
    // Objects at x or y 1 and depth 5 show near pixel 21, and those at x -1 near 10. For the
    // colour compare, Near allows a difference of 3 in each channel.
    const struct { const char* name; std::function<void(Stage&)> build; int x, y; Color32 wanted; } cases[] = {
        {"x is right",                [](Stage& s) { s.Add({1, 0, 5}, {1, 0, 0}); }, 21, 16, red},
        {"y is up",                   [](Stage& s) { s.Add({0, 1, 5}, {1, 0, 0}); }, 16, 21, red},
        {"nothing behind it",         [](Stage& s) { s.Add({0, 0, -5}, {1, 0, 0}); }, 16, 16, black},
        {"near in front, made first", [](Stage& s) { s.Add({0, 0, 5}, {1, 0, 0}); s.Add({0, 0, 8}, {0, 1, 0}); }, 16, 16, red},
        {"near in front, made last",  [](Stage& s) { s.Add({0, 0, 8}, {0, 1, 0}); s.Add({0, 0, 5}, {1, 0, 0}); }, 16, 16, red},
        {"faces from inside: none",   [](Stage& s) { s.Add({0, 0, 0}, {1, 0, 0}, {10, 10, 10}); }, 16, 16, black},
        {"another layer",             [](Stage& s) { s.Add({0, 0, 5}, {1, 0, 0}).object().SetLayer(3); s.camera->layers = ~(1u << 3); }, 16, 16, black},
        {"beyond its layer's distance", [](Stage& s) { s.Add({0, 0, 50}, {1, 0, 0}, {9, 9, 9}); s.camera->layerDistance[0] = 20; }, 16, 16, black},
        {"a shader that is missing",  [](Stage& s) { s.paint = std::make_shared<Material>("Missing"); s.Add({0, 0, 5}, {1, 0, 0}); }, 16, 16, {255, 0, 255}},
        {"turned right",              [](Stage& s) { s.Add({5, 0, 0}, {1, 0, 0}); s.camera->transform().SetRotation(Euler(0, 90, 0)); }, 16, 16, red},
        {"a copy with other colours", [](Stage& s)
            {
                MeshRenderer& first = s.Add({-1, 0, 5}, {1, 0, 0});
                SceneObject& copy = Instantiate(first.object());
                copy.transform().SetLocalPosition({1, 0, 5});
                // Colours the copy alone; the material they share must not change, and the pixel
                // at 21 looks at the copy.
                copy.Get<MeshRenderer>()->Properties().SetColor("_Color", {0, 0, 1});
            }, 21, 16, blue},
        {"a material of its own",     [](Stage& s)
            {
                s.paint->SetColor("_Color", {0, 1, 0});
                MeshRenderer& changed = s.Add({-1, 0, 5}, {});
                // The colour that Add puts on the renderer would hide the one in the material, so
                // it is cleared first.
                changed.Properties().Clear();
                // Changes a private copy to red. The second object still uses the shared paint and
                // must stay green.
                changed.OwnMaterial().SetColor("_Color", {1, 0, 0});
                s.Add({1, 0, 5}, {}).Properties().Clear();
            }, 21, 16, green},
    };
    for (const auto& c : cases)
    {
        // A new stage for every case, because the cases change its paint and camera.
        Stage stage;
        c.build(stage);
        const Color32 pixel = stage.At(c.x, c.y);
        INFO(c.name << ": " << ToText(pixel));
        CHECK(Near(pixel, c.wanted));
    }
}

TEST_CASE("equal things are drawn in one call")
{
    Stage stage;
    for (int i = 0; i < 50; ++i)
        stage.Add({float(i % 10) - 5, float(i / 10) - 2, 12}, {1, 0, 0});
    RenderCameras();
    RenderCameras();
    // The boxes differ in place only, so one call with 50 instances is enough. The numbers stay 1
    // and 50 after two renders, so they do not add up.
    CHECK(LastFrame().draws == 1);
    CHECK(LastFrame().instances == 50);
}

TEST_CASE("blended things are drawn from far to near")
{
    Stage stage;
    stage.box = Shapes::Plane(9, 9);
    stage.paint = std::make_shared<Material>("Sprite", RenderQueue::Transparent);
    // The near, half clear plane is made first on purpose. Drawn far to near, half red over blue
    // gives (128, 0, 128); drawn as made, the opaque blue would cover the red.
    stage.Add({0, 0, 5}, {1, 0, 0, 0.5f}).transform().SetLocalRotation(Euler(90, 0, 0));
    stage.Add({0, 0, 8}, {0, 0, 1, 1}).transform().SetLocalRotation(Euler(90, 0, 0));
    CHECK(Near(stage.At(16, 16), {128, 0, 128}));
}

TEST_CASE("points go from the world to the picture and back")
{
    Stage stage;
    stage.camera->transform().SetPose({3, 2, 1}, Euler(10, 50, 0));
    // Both values of orthographicSize must pass the same checks.
    for (const float orthographic : {0.0f, 4.0f})
    {
        stage.camera->orthographicSize = orthographic;
        const Vector3 ahead = stage.camera->transform().PointToWorld({0, 0, 7});
        const Vector3 seen = stage.camera->WorldToViewport(ahead);
        // A point straight ahead lies in the middle, at (0.5, 0.5), and z keeps its distance of 7
        // from the camera.
        CHECK(Distance(seen, {0.5f, 0.5f, 7}) < 1e-4f);
        const Vector3 upperRight = stage.camera->WorldToViewport(stage.camera->transform().PointToWorld({1, 2, 7}));
        CHECK(upperRight.x > 0.5f);
        CHECK(upperRight.y > upperRight.x);
        // A point behind the camera keeps a negative depth, by which callers can tell it from one
        // in front.
        CHECK(stage.camera->WorldToViewport(stage.camera->transform().PointToWorld({0, 0, -2})).z == doctest::Approx(-2));
        CHECK(Distance(stage.camera->ViewportToWorld(upperRight), stage.camera->transform().PointToWorld({1, 2, 7})) < 1e-4f);
    }
}

TEST_CASE("drawing by hand and other cameras fit in between opaque and blended things")
{
    Stage stage;
    Material plain("Plain"), veil("Sprite", RenderQueue::Transparent);
    plain.SetColor("_Color", {0, 1, 0});
    RenderTexture aside(8, 8);
    Camera& mirror = NewObject("mirror").Add<Camera>();
    // Switched off so that it renders only when the callback asks for it.
    mirror.SetEnabled(false);
    mirror.target = std::make_shared<RenderTexture>(8, 8);
    mirror.clearMode = ClearMode::Color;
    mirror.clearColor = {0, 0, 1};
    // Sees no layer, so its picture holds nothing but the blue clear colour.
    mirror.layers = 0;
    stage.camera->afterOpaque.push_back([&](Camera&)
    {
        // Rendering another camera and drawing into another texture both change the target. The
        // two boxes after them must still land in the stage's own picture, with its depth.
        mirror.Render();
        DrawMesh(*stage.box, Pose({}, {}, {9, 9, 0.5f}), plain, 0, nullptr, &aside);
        for (const float x : {-1.0f, 1.0f})
            DrawMesh(*stage.box, Pose({x, 0, 5}, {}), plain);
    });
    stage.Add({-1, 0, 3.5f}, {1, 0, 0}, {0.5f, 0.5f, 0.5f});
    stage.box = Shapes::Plane(9, 9);
    stage.paint = std::make_shared<Material>("Sprite", RenderQueue::Transparent);
    stage.Add({0, 0, 4}, {0, 0, 1, 0.5f}).transform().SetLocalRotation(Euler(90, 0, 0));
    // The callback reads stage.box when the picture is rendered, not when it was added, so the box
    // must be back before At; otherwise it would draw the plane.
    stage.box = Shapes::Box();
    // Green at depth 5 lies behind the half clear blue at 4, so each keeps half. The red box at
    // 3.5 is nearer than the veil and stays pure.
    CHECK(Near(stage.At(21, 16), {0, 128, 128}));  // by hand, below the veil
    CHECK(Near(stage.At(8, 16), red));             // in front of both
    CHECK(Near(aside.Read()[0], green));
    CHECK(Near(mirror.target->Read()[0], blue));
}

TEST_CASE("an interface that is shown between two draws leaves the picture as it is")
{
    Stage stage;
    stage.camera->part = {0.5f, 0, 0.5f, 1};
    stage.Add({0, 0, 8}, {0, 1, 0}, {20, 20, 1});
    // Another material than the first object's keeps the two from being joined into one call, so
    // there are two draws to interrupt.
    stage.Add({0, 0, 5}, {1, 0, 0}).materials = {std::make_shared<Material>("Plain")};
    // Static so that a lambda without captures can count in it; it is set to 0 again because it
    // outlives the test.
    static int shown;
    shown = 0;
    afterDraw = []
    {
        const UiVertex corners[] = {{.position = {0, 0}}, {.position = {64, 0}}, {.position = {0, 64}}};
        const uint32_t triangle[] = {0, 1, 2};
        const UiBatch batch{.clip = {0, 0, 8, 8}, .indexCount = 3};
        DrawUi(corners, triangle, {&batch, 1});
        ++shown;
    };
    RenderCameras();
    // The hook is global, so it is taken off before anything else is drawn.
    afterDraw = nullptr;
    CHECK(shown == 2);
    const std::vector<Color32> pixels = stage.picture->Read();
    // The camera fills columns 16 to 31 only: 8 is outside it, 24 is its middle with the red box,
    // and 18 and 30 show the green one behind.
    for (const auto& [x, wanted] : {std::pair{8, black}, {18, green}, {24, red}, {30, green}})
    {
        INFO(x << ": " << ToText(pixels[size_t(16 * 32 + x)]));
        CHECK(Near(pixels[size_t(16 * 32 + x)], wanted));
    }
}

TEST_CASE("a replacement shader draws only materials with its tag")
{
    Stage stage;
    stage.paint->tags = {"Shiny", "Car"};
    stage.Add({-1, 0, 5}, {1, 0, 0});
    stage.paint = std::make_shared<Material>("Lit");
    stage.Add({1, 0, 5}, {1, 0, 0});
    // Matches the second tag of the first material. The other material has none, so its object is
    // left out and its place stays black.
    stage.camera->RenderWith("Plain", "Car");
    const std::vector<Color32> pixels = stage.picture->Read();
    CHECK(Near(pixels[16 * 32 + 10], red));
    CHECK(Near(pixels[16 * 32 + 21], black));
}

TEST_CASE("a group shows the level that fits its size in the picture")
{
    Stage stage;
    SceneObject& tree = NewObject("tree");
    LodGroup& group = tree.Add<LodGroup>();
    // Levels go from large to small: the first number is the least size at which a level shows,
    // and below the last one, nothing does.
    group.levels = {{0.25f, {stage.Add({0, 0, 0}, {1, 0, 0})}}, {0.02f, {stage.Add({0, 0, 0}, {0, 1, 0})}}};
    // Hangs the renderers under the tree, so that moving it carries them along.
    for (const LodGroup::Level& level : group.levels)
        level.renderers[0]->object().SetParent(&tree);
    // Going back to distance 2 at the end checks that a level that was hidden comes back.
    const struct { float distance; Color32 wanted; } cases[] = {{2, red}, {6, green}, {60, black}, {2, red}};
    for (const auto& c : cases)
    {
        tree.transform().SetPosition({0, 0, c.distance});
        const Color32 pixel = stage.At(16, 16);
        INFO(c.distance << " m: " << ToText(pixel));
        CHECK(Near(pixel, c.wanted));
    }
}

TEST_CASE("without a back end everything but the picture works")
{
    Stage stage;
    // Replaces the back end while the stage is alive. OpenTestScreen asks which one runs, so a
    // later call starts OpenGL again.
    StartGraphics(GraphicsBackend::None);
    stage.Add({0, 0, 5}, {1, 0, 0});
    stage.Add({0, 0, -5}, {1, 0, 0});
    int seen = 0;
    const Subscription subscription = Camera::afterRender.Subscribe([&seen](Camera&) { ++seen; });
    RenderCameras();
    RenderCameras();
    // The camera reports once for each of the two renders, though nothing is drawn. The box at z
    // -5 is still sorted out as unseen.
    CHECK(seen == 2);
    CHECK(LastFrame().culled == 1);
    CHECK(stage.paint->HasProperty("_Color"));
    CHECK(!stage.paint->HasProperty("_Colour"));
}

TEST_CASE("a renderer that was given other materials copies again before it changes one")
{
    const auto first = std::make_shared<const Material>("Plain"), second = std::make_shared<const Material>("Plain");
    MeshRenderer renderer;
    renderer.materials = {first};
    Material* own = &renderer.OwnMaterial();
    // Asking again must return the same copy; a new one each time would lose earlier changes.
    CHECK(own == &renderer.OwnMaterial());
    renderer.materials = {second};
    // The copy made from the first material no longer fits, so this must copy the second. That one
    // stays empty, which shows that the value went into the copy and not into the shared material.
    renderer.OwnMaterial().SetFloat("_Gloss", 1);
    CHECK(second->IsEmpty());
}
