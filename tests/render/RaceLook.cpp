// What the better quality levels add to the picture, and the small components beside them.
#include "engine/render/Stage.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Effects.h"
#include "render/Flare.h"
#include "render/Frame.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"
#include "render/QualityRemoteEditor.h"
#include "render/RaceCamera.h"
#include "render/RealtimeReflections.h"
#include "render/Render.h"
#include "render/RoadEffects.h"
#include "render/spare/QualityEditorServer.h"
#include <thread>

namespace
{
// A stage that draws to the screen under the race's renderer, with quality settings that a test
// can change and a time that moves only when it is told to. A change to quality has no effect
// until Apply is called.
struct Look : Stage
{
    QualitySettings quality{.lodBias = 1, .carDynamicShadow = {.enabled = false}};
    FakeClocks clocks;

    Look()
    {
        Time::UseClocks(&clocks);
        // Without a target the camera draws to the screen, which is where Pixel reads from.
        camera->target = nullptr;
        NewObject("render").Add<MainRender>();
        Apply();
    }
    // The clocks belong to the fixture while Time is global, so it has to let go of them before
    // they are destroyed.
    ~Look() { Time::UseClocks(nullptr); }

    void Apply() const { QualityManager::SetQualitySettings(quality); }

    void Pass(double seconds)
    {
        // The order matters: the clock moves first, then the frame takes over the new time, and
        // only then do the tasks run with it.
        clocks.Advance(seconds);
        Time::BeginFrame();
        RunTasks();
    }

    static Color32 Pixel(int x, int y)
    {
        // Each call draws a new frame first, so two calls in one expression are two frames. The
        // rows are 64 pixels long: (32, 32) is entry 2080.
        DrawFrame();
        return ReadScreen().pixels[size_t(y * 64 + x)];
    }
};
}

TEST_CASE_FIXTURE(Look, "paint mirrors what stands around the camera, as often as the level says")
{
    const auto scenery = std::make_shared<Material>("Lit");
    scenery->tags = {sceneryTag};
    MeshRenderer& tree = Add({0, 0, 0}, {0, 1, 0}, {8, 8, 8});
    tree.materials = {scenery};
    MeshRenderer& car = Add({0, 0, 4}, {0, 0, 0}, {2, 2, 0.01f});
    car.materials = {std::make_shared<Material>("Paint")};
    // The plate counts as a mirror of the green tree when green is clearly above red; a plain grey
    // has both the same.
    const auto isMirrored = [] { return Pixel(32, 32).g > Pixel(32, 32).r + 12; };

    // HalfUpdate shows a tree above the camera but not one below it, while FullUpdate shows both.
    // OnlyOnce keeps its first picture even after the tree has gone.
    const struct { ReflectionsUpdateMode mode; Vector3 tree; bool isSeen, staysWhenGone; } cases[] = {
        {ReflectionsUpdateMode::FullUpdate, {15, 15, -15}, true, false},
        {ReflectionsUpdateMode::FullUpdate, {-15, -15, -15}, true, false},
        {ReflectionsUpdateMode::HalfUpdate, {-15, 15, -15}, true, false},
        {ReflectionsUpdateMode::HalfUpdate, {15, -15, -15}, false, false},
        {ReflectionsUpdateMode::OnlyOnce, {15, 15, -15}, true, true},
    };
    RealtimeReflections::CreateInstance();
    for (const auto& c : cases)
    {
        INFO("case ", (&c - cases));
        quality.realtimeReflections.updateMode = c.mode;
        Apply();
        tree.transform().SetPosition(c.tree);
        // A mirror's normal halves the angle between the directions to the eye and to the object.
        // This is that sum with its sign turned round, so the side of the plate that faces the
        // camera throws the tree's picture straight at it.
        car.transform().SetRotation(LookRotation(Forward - Normalize(c.tree)));
        CHECK(isMirrored() == c.isSeen);
        // The tree moves to the other side, where the plate no longer points, so only a reflection
        // that is not renewed can still show it.
        tree.transform().SetPosition(c.tree * Vector3(-1, 1, 1));
        CHECK(isMirrored() == c.staysWhenGone);
    }
    RealtimeReflections::DeleteInstance();
    CHECK_FALSE(isMirrored());
}

TEST_CASE_FIXTURE(Look, "the sun flares while it is seen, and not behind a wall or behind the camera")
{
    Light().sun = {1.2f, 1, 0.8f};
    Light().skyTop = Light().skyHorizon = {0.3f, 0.3f, 0.3f};
    camera->clearMode = ClearMode::Sky;
    camera->fieldOfView = 20;
    Add({0, -1.2f, 5}, {0, 0, 0}, {9, 2.2f, 0.1f});                // black below the horizon
    MeshRenderer& wall = Add({0, 0, 9}, {0.8f, 0.8f, 0.8f}, {9, 9, 0.1f});
    SceneObject& lens = Instantiate(*LoadResource<SceneObject>("Prefabs/Race/Lens"));
    // The cases build on each other, because all of them use the same lens: the flare has to go
    // out within one frame and come back after it was switched off.
    const struct { const char* name; float sunAhead; bool isOn, hasWall, flares; } cases[] = {
        {"in view", 1, true, false, true},         {"hidden in the next frame", 1, true, true, false},
        {"behind", -1, true, false, false},        {"switched off", 1, false, false, false},
        {"switched on again", 1, true, false, true},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // This is the way the light travels, so -z means a sun in front of the camera, and the
        // small y puts it just above the horizon. Times -1 it is behind.
        Light().sunDirection = Vector3(0, -0.03f, -1) * c.sunAhead;
        wall.SetEnabled(c.hasWall);
        quality.sunLensFlare.enabled = c.isOn;
        Apply();
        // The pixel lies on the black board, so any red in it comes from the flare and not from
        // the sky.
        CHECK((Pixel(32, 24).r > 10) == c.flares);
    }
    wall.SetEnabled(true);
    // The wall has one even colour and fills the picture, so a darker corner can only come from
    // the lens. Once that is destroyed, corner and middle must match again, and the extra image of
    // the scene is given up.
    CHECK(Pixel(1, 62).r < Pixel(32, 40).r - 30);
    DestroyNow(lens);
    CHECK(Near(Pixel(1, 62), Pixel(32, 40)));
    CHECK_FALSE(MainRender::sceneImage());
}

TEST_CASE_FIXTURE(Look, "a lamp glows from its first frame on, and only to where it shines")
{
    // One entry stands for two lamps: the offset of 2 is mirrored in x, which lights the columns
    // 16 and 48 and leaves the middle black.
    const CompoundFlareData pair{LoadResource<Material>("Materials/Flare"),
                                 {{.nearSize = 1, .offset = {2, 0}, .directional = true, .xAxisSymmetry = true}}};
    Flare& flare = NewObject("lamps").Add<Flare>();
    // Half a turn points the lamps at the camera. Without it, further down, they shine away from
    // it and must not be seen, as the flare is directional.
    flare.transform().SetPose({0, 0, 7}, Euler(0, 180, 0));
    flare.SetFlareData(std::make_shared<FlareData>(pair));
    flare.Start();
    CHECK(Pixel(16, 32).r > 100);
    CHECK(Pixel(48, 32).r > 100);
    CHECK(Pixel(32, 32).r == 0);
    flare.SetEnabled(false);
    CHECK(Pixel(16, 32).r == 0);
    flare.SetEnabled(true);
    flare.transform().SetRotation({});
    CHECK(Pixel(16, 32).r == 0);
}

TEST_CASE_FIXTURE(Look, "a shift of the world neither blurs the road nor leaves sparks behind")
{
    RoadBlur& blur = camera->object().Add<RoadBlur>();
    ParticleSystem& sparks = NewObject("sparks").Add<ParticleSystem>();
    // At 1005, so that a shift by 1000 leaves it at 5; sparks that missed the shift would stay far
    // away.
    sparks.Emit(Particle{.position = {0, 0, 1005}});
    const auto drive = [&](float speed)
    {
        for (int i = 0; i < 16; ++i)
        {
            // Time has to pass before the camera moves, as the step is worked out from the frame's
            // own duration: 0.4 m at 20 m/s.
            Pass(0.02);
            camera->transform().SetPosition(camera->transform().position() + Forward * (speed * Time::Delta()));
            DrawFrame();
            blur.LateUpdate();
        }
        return ShaderGlobals().GetVector("_RoadBlurFactors");
    };
    // Driving backwards does not blur at all, and 20 m/s forwards gives a factor of 0.5.
    CHECK(drive(-20).x == 0);
    CHECK(drive(20).x == doctest::Approx(0.5).epsilon(0.01));

    camera->transform().SetPosition(camera->transform().position() - Forward * 1000.0f);
    // The renderer is told of the same jump that the camera made. Otherwise 1000 m within 0.02 s
    // would pass for a speed of 50000 m/s and smear the whole picture.
    ShiftDrawnWorld(Forward * -1000.0f);
    Pass(0.02);
    DrawFrame();
    CHECK(Length(camera->velocity()) < 0.1f);
    CHECK(sparks.WorldBounds().center.z == doctest::Approx(5));
}

TEST_CASE_FIXTURE(Look, "a lamp's spot lies down on the road, if there is one")
{
    for (const float depth : {3.0f, 30.0f})
    {
        SceneObject& road = NewObject("road");
        road.SetLayer(LayerRoad);
        // The box is 1 m thick, so with its centre half a metre lower its surface lies exactly at
        // -depth.
        road.transform().SetPosition({0, -depth - 0.5f, 0});
        road.Add<BoxCollider>().size = {50, 1, 50};
        ProjectingLightQuad& lamp = NewObject("lamp").Add<ProjectingLightQuad>();
        lamp.lightQuad = NewObject("spot", &lamp.object());
        lamp.lightQuad->transform().SetLocalPosition({4, 0, 0});
        lamp.transform().SetRotation(Euler(0, 180, 0));
        lamp.Start();
        // Half a turn takes the spot from x = 4 to -4. At 3 m it drops onto the road; at 30 m no
        // road is found and it keeps the lamp's height. The 10 only separates these two cases and
        // is not the lamp's reach.
        CHECK(Distance(lamp.lightQuad->transform().position(), {-4, depth < 10 ? -depth : 0, 0}) < 0.01f);
        // Otherwise the road at 3 m would still be found by the next lamp.
        DestroyNow(road);
    }
}

TEST_CASE_FIXTURE(Look, "a level scales how far a camera sees, always from what it saw at first")
{
    EquipRaceCamera(*camera);
    const float far = camera->farPlane, traffic = camera->layerDistance[LayerTraffic];
    REQUIRE(traffic > 0);
    quality.cameraLayerCullingSettings.farClipPlaneScale = 0.5f;
    Apply();
    // Applied twice on purpose: scaling what is there now would leave a quarter, while scaling the
    // first value stays at half. A layer distance of 0 stays 0.
    Apply();
    CHECK(camera->farPlane == far / 2);
    CHECK(camera->layerDistance[LayerTraffic] == traffic / 2);
    CHECK(camera->layerDistance[LayerCars] == 0);
}

TEST_CASE_FIXTURE(Stage, "a camera with a picture of its own can mirror it")
{
    Add({2, 0, 5}, {1, 0, 0});
    Add({2, 0, 5}, {0, 1, 0}, {0.9f, 0.9f, 0.9f});                 // shows if the faces of the other are turned over
    // Mirroring x moves the box from the right to the left of the picture, and it also reverses
    // the order in which the corners of each face run.
    camera->projection = Pose({}, {}, {-1, 1, 1}) * camera->ProjectionMatrix();
    CHECK(Near(At(5, 16), red));
}

TEST_CASE_FIXTURE(Look, "an editor's settings come into force one after the other, unless they are out of range")
{
    std::vector<QualitySettings> told;
    // The false keeps the listener from being called for the settings already in force, so told
    // counts only what the editor sends.
    const Subscription listening = QualityManager::Subscribe([&told](const QualitySettings& now) { told.push_back(now); }, false);
    QualityRemoteEditor::Server editor;
    QualityRemoteEditor::Client game;
    // The messages come over a connection, so this polls for at least five seconds in the worst
    // case and then ends the test. Nothing arrives unless RecieveUpdate is called.
    const auto receiveUntil = [&](auto isThere)
    {
        for (int i = 0; i < 5000 && !isThere(); ++i)
        {
            game.RecieveUpdate();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        REQUIRE(isThere());
    };
    // Port 0 lets the system choose a free one, so the real number can only be asked for after the
    // start.
    editor.Start(0);
    const int port = editor.port();
    game.Start(editor.ipAddress(), port);
    receiveUntil([&] { return game.isConnected(); });
    editor.Send({.lodBias = 3, .mainRender = {.antiAliasing = AntiAliasing::MSAA4X}});
    // This size is out of range, so the whole message is dropped: of the six sent, five arrive,
    // and told[1] is already the one after it.
    editor.Send({.shadowmapBakery = {.depthMapSize = 100000}});
    for (int i = 0; i < 4; ++i)                    // more than is read at once
        editor.Send({.lodBias = 1.5f});
    receiveUntil([&] { return told.size() >= 5; });
    CHECK(told[0].mainRender.antiAliasing == AntiAliasing::MSAA4X);
    CHECK(told[1].lodBias == 1.5f);

    editor.Stop();
    receiveUntil([&] { return !game.isConnected(); });
    // The same port again, because the game is not started a second time: it has to find its way
    // back to the address it knows.
    editor.Start(port);
    receiveUntil([&] { return game.isConnected(); });
    editor.Send(quality);
    receiveUntil([&] { return told.size() == 6; });
}
