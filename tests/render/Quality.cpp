// Which level a machine gets, and what a level does to the picture.
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/render/Stage.h"
#include "engine/stores/Preferences.h"
#include "render/Frame.h"
#include "render/MainRender.h"
#include "render/QualityDatabase.h"
#include "render/QualityManager.h"
#include <SDL2/SDL.h>

namespace
{
// Leaves the engine as other tests expect it.
struct Machine : Stage
{
    // The tables have to be there before a level can be detected. With no target the camera draws
    // to the window, which is what ReadScreen reads. Saved levels are dropped so that each case
    // begins without a choice.
    Machine()
    {
        REQUIRE(LoadTables());
        camera->target = nullptr;
        Forget();
    }
    ~Machine()
    {
        QualityManager::SetQualitySettings({.lodBias = 1, .carDynamicShadow = {.enabled = false}});
        Forget();
    }

    static void Forget()
    {
        SettingsStore().Delete("QualitySettingsLevel");
        SettingsStore().Delete("QualitySettingsAuto");
    }

    // Adds the render on the first call only, so a case can draw several times with different
    // settings.
    static void Draw(MainRenderSettings settings)
    {
        if (!FindComponent<MainRender>())
            NewObject("render").Add<MainRender>();
        QualityManager::SetQualitySettings({.mainRender = settings, .carDynamicShadow = {.enabled = false}});
        DrawFrame();
    }

    // Draws a frame first and then takes the pixel in the middle, which is 32 * 64 + 32 = 2080 in
    // a window of 64 by 64.
    static Color32 Middle()
    {
        DrawFrame();
        const Picture screen = ReadScreen();
        return screen.pixels[size_t(screen.height / 2 * screen.width + screen.width / 2)];
    }
};
}

TEST_CASE_FIXTURE(Machine, "graphics chips get a level that suits them")
{
    QualityDatabase database = *LoadResource<QualityDatabase>("QualityDatabase");
    database.Init();
    // The numbers are ids of levels, not their places in the list, so the table holds even if a
    // level is put in between.
    const struct { int id; std::vector<const char*> chips; } cases[] = {
        {0, {"NVIDIA GeForce RTX 3060/PCIe/SSE2", "NVIDIA GeForce GTX 1060 6GB/PCIe/SSE2", "Mesa Intel(R) Arc(tm) A770 Graphics (DG2)",
             "zink Vulkan 1.4(NVIDIA GeForce RTX 4060 (NVK AD107) (MESA_NVK))", "Mesa Intel(R) Arc(tm) B580 Graphics (BMG G21)",
             "AMD Radeon RX 6700 XT (navi22, LLVM 15.0.6, DRM 3.49, 6.1.0-13-amd64)", "Apple M1 (G13G B1)",
             "AMD Radeon RX 9070 XT (radeonsi, gfx1201, LLVM 19.1.7, DRM 3.61, 6.14.0)",
             "Radeon RX 580 Series (polaris10, LLVM 15.0.6, DRM 3.49, 6.1.0)"}},
        {1, {"Mesa Intel(R) UHD Graphics 620 (KBL GT2)", "Mesa Intel(R) Graphics (ADL GT2)", "Mesa Intel(R) Xe Graphics (TGL GT2)",
             "Mesa Intel(R) Iris(R) Plus Graphics 655 (CFL GT3)", "Mesa Intel(R) Arc(tm) Graphics (MTL)", "Mesa Intel(R) Graphics (RPL-P)",
             "Mesa Intel(R) HD Graphics 4000 (IVB GT2)", "AMD Radeon Graphics (radeonsi, renoir, LLVM 15.0.6, DRM 3.49, 6.1.0)",
             "AMD Radeon Vega 8 Graphics (raven, LLVM 15.0.6, DRM 3.49, 6.1.0)", "AMD Custom GPU 0405 (radeonsi, vangogh, LLVM 17.0.6)",
             "AMD Radeon 780M (radeonsi, gfx1103_r1, LLVM 17.0.6, DRM 3.57, 6.8.0)", "GeForce GT 1030/PCIe/SSE2"}},
        {2, {"A chip of next year", "NV137", "SVGA3D; build: RELEASE;  LLVM;", "virgl (AMD Radeon RX 580 Series)", "V3D 4.2",
             "Mali-G52 r1 (Panfrost)", "Mesa Intel(R) UHD Graphics 600 (GLK 2)", "Mesa Intel(R) Graphics (ADL-N)"}},
        {3, {"llvmpipe (LLVM 15.0.6, 256 bits)"}},
        {4, {"softpipe"}},
    };
    // Without a level that was added later a chip would get the next one below it, or else the last.
    const auto knownId = [&](int level)
    {
        constexpr int lastId = 4;
        while (level < database.GetLevelsCount() && database.GetLevelId(level) > lastId)
            ++level;
        while (!database.IsValidLevel(level) || database.GetLevelId(level) > lastId)
            --level;
        return database.GetLevelId(level);
    };
    for (const auto& [id, chips] : cases)
        for (const char* chip : chips)
            for (const auto& [width, height] : {std::pair(1024, 768), {1920, 1080}, {2560, 1440}, {3840, 2160}})
            {
                // The size of the screen changes only which of several matching rows is taken, so
                // each of these chips has to keep its level from the smallest screen to the
                // largest.
                const QualityInfo info = database.GetQualityInfo(chip, width, height);
                INFO(chip, " at ", width, info.gpuInfos.empty() ? ", unknown: see performanceFactor in QualityDatabase.json" : "");
                CHECK(knownId(info.detectedLevel) == id);
            }
}

TEST_CASE_FIXTURE(Machine, "the name of a chip is matched word by word, and the screen chooses among several rows")
{
    QualityDatabase database;
    REQUIRE(FromPlainJson(R"({"m_qualityLevels": [{"gflops": 100}, {"gflops": 40}, {"gflops": 0}],
        "m_pixelsFactorPairs": [{"pixels": 300, "performanceFactor": 0.75},
                                {"pixels": 200, "performanceFactor": 0.5}]})", database));
    // This replaces the rows that all tests share, which is why the tables are loaded again at the
    // end.
    TableOf<QualityMetaVask>().Fill({{{1}, "Mali G7", 10}, {{2}, "Mali G76", 200}, {{3}, "Tiny", 50}});
    database.Init();
    // Mali-G76 matches two rows, 10 and 200. With 300 pixels the factor is 0.75, which rounds to
    // the second row; with 299 it is 0.5, which rounds to the first. The level is the first whose
    // gflops are reached: 50 misses 100 but reaches 40, so it is level 1.
    const struct { const char* name; int pixels; bool lowestTier; float gflops; int level; } cases[] = {
        {"Mali-G72", 300, false, 10, 2},
        {"Mali-G76", 300, false, 200, 0},
        {"Mali-G76", 299, false, 10, 2},           // half way goes to the even row
        {"Tiny One", 1, false, 50, 1},
        {"TINY", 1, false, 70.71f, 1},             // unknown
        {"TINY", 1, true, 25, 2},
    };
    for (const auto& c : cases)
    {
        INFO(c.name, " ", c.pixels);
        database.isLowestTier = c.lowestTier;
        const QualityInfo info = database.GetQualityInfo(c.name, c.pixels, 1);
        CHECK(info.gflops == doctest::Approx(c.gflops).epsilon(0.001));
        CHECK(info.detectedLevel == c.level);
    }
    CHECK(database.GetQualityInfo("Mali-G76", 300, 1).ToString() ==
          "[QUALITY] GPU = 'Mali-G76', Manual Detection, Levels = Current 0/Detected 0 (200gflops), "
          "Entries[2]: Mali G7 (10gflops), Mali G76 (200gflops), ");
    LoadTables();
}

TEST_CASE("a chosen level stays the same one when a better one is added")
{
    QualityDatabase database;
    REQUIRE(FromPlainJson(R"({"m_qualityLevels": [{"id": 2}, {"id": 0}, {"id": 1}]})", database));
    // The ids 2, 0, 1 stand at places 0, 1, 2. So id 0 is found at place 1, and an id that is not
    // in the list gives -1.
    CHECK(database.FindLevel(0) == 1);
    CHECK(database.GetLevelId(1) == 0);
    CHECK(database.FindLevel(3) == -1);
}

TEST_CASE_FIXTURE(Machine, "the player's level is kept as long as it exists")
{
    constexpr int detected = -1;
    // The first row is a choice of the player and stays. In the second the level was set
    // automatically, so it is detected anew, and in the last two the saved level does not exist.
    const struct { int saved, automatic, level; } cases[] = {
        {0, -1, 0}, {0, 1, detected}, {99, -1, detected}, {-7, -1, detected}};
    for (const auto& c : cases)
    {
        INFO(c.saved, " ", c.automatic);
        // Both values have to be stored before the manager is added, as it takes up the saved
        // level when it is made.
        SettingsStore().SetInt("QualitySettingsLevel", c.saved);
        SettingsStore().SetInt("QualitySettingsAuto", c.automatic);
        NewObject("quality").Add<QualityManager>();
        // The detected level depends on the machine that runs the test, so it is compared with the
        // detection and not with a number.
        if (c.level == detected)
            CHECK(QualityManager::GetCurrentSavedLevel() == QualityManager::GetAutodetectedLevel());
        else
            CHECK(SettingsStore().GetInt("QualitySettingsLevel") == c.level);
        CHECK(QualityManager::IsCurrentLevelAutoDetected() == (c.level == detected));
    }

    int told = 0;
    const Subscription listening = QualityManager::Subscribe([&told](const QualitySettings&) { ++told; }, true);
    // Neither the level already in use nor one past the last may count as a change: a single
    // notice has come in all, and the level still passes as detected.
    QualityManager::SetQualitySettingsLevel(QualityManager::GetCurrentSavedLevel(), false, false);
    QualityManager::SetQualitySettingsLevel(QualityManager::GetLevelsCount(), false, false);
    CHECK(told == 1);
    CHECK(QualityManager::IsCurrentLevelAutoDetected());
    // The setter takes a place in the list, so the id 4 has to be looked up first.
    QualityManager::SetQualitySettingsLevel(LoadResource<QualityDatabase>("QualityDatabase")->FindLevel(4), false, false);
    CHECK(QualityManager::GetResolutionScale() < 100);
    CHECK(Light().shadowLayers == 0);
}

TEST_CASE_FIXTURE(Machine, "the scene goes through an image only where the level asks for one")
{
    // The tilt makes the edges run across the pixels. Upright edges could look the same with and
    // without smoothing.
    Add({0, 0, 3}, {1, 0, 0}).transform().SetLocalRotation(Euler(0, 0, 20));
    const auto softPixels = []
    {
        // Counts pixels that are neither background nor full red, which only smoothed edges
        // produce.
        return std::ranges::count_if(ReadScreen().pixels, [](Color32 pixel) { return pixel.r > 20 && pixel.r < 235; });
    };
    Draw({});
    CHECK_FALSE(MainRender::sceneImage());
    CHECK(softPixels() == 0);

    Draw({.antiAliasing = AntiAliasing::MSAA8X});  // more than some cards have
    CHECK(softPixels() > 20);
    CHECK(Camera::Main() == camera);

    Draw({.resolutionScale = 40});
    // 40 percent of 64 is 25.6, and the fraction is cut off.
    CHECK(MainRender::sceneImage()->width() == 25);
    CHECK(Near(Middle(), red));
}

TEST_CASE_FIXTURE(Machine, "while the game's time stands still, a scene is drawn only for another view")
{
    Add({0, 0, 3}, {1, 0, 0});
    Draw({});
    CHECK(MainRender::DrawScene());
    Time::SetTimeScale(0);
    CHECK(Near(Middle(), red));
    // DrawScene tells whether it has drawn. Time stands and the view is the same, so the earlier
    // picture is shown again.
    CHECK_FALSE(MainRender::DrawScene());
    // So small a move counts as none. Otherwise a camera that is settling would have the scene
    // drawn again and again during a pause.
    camera->transform().SetPosition({0, 1e-6f, 0});    // it swings to rest
    CHECK_FALSE(MainRender::DrawScene());
    CHECK(Near(Middle(), red));
    camera->transform().SetLocalRotation(Euler(0, 180, 0));
    // Middle draws a frame, and the turned camera makes it a new one. The call after it finds the
    // view unchanged and draws nothing.
    CHECK_FALSE(Near(Middle(), red));
    CHECK_FALSE(MainRender::DrawScene());
    Time::SetTimeScale(1);
    CHECK(MainRender::DrawScene());
}

TEST_CASE_FIXTURE(Machine, "a paused scene stands still and costs nothing, until its window changes or its camera goes")
{
    MeshRenderer& box = Add({0, 0, 3}, {1, 0, 0});
    Camera& preview = NewObject("preview").Add<Camera>();
    preview.target = picture;
    Draw({});
    // The counters are connected after the first Draw, so that frame is not among the numbers
    // below.
    int scenes = 0, all = 0;
    const Subscription ofScene = MainRender::onSceneCameraPreCull.Subscribe([&scenes] { ++scenes; });
    const Subscription ofAll = Camera::afterRender.Subscribe([&all](Camera&) { ++all; });

    MainRender::Pause(false);
    CHECK(Near(Middle(), red));
    box.Properties().SetColor("_Color", {0, 1, 0});
    CHECK(Near(Middle(), red));
    CHECK(scenes == 1);
    // Two frames have passed: the preview camera drew in both and the scene only in the first,
    // which makes 2 + 1 = 3.
    CHECK(all == 3);                               // cameras with a picture of their own go on
    CHECK(Camera::Main() == camera);

    // The kept image no longer fits the new window, so the scene is drawn once more and now shows
    // the green that was set during the pause.
    SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 48, 32);
    ReadWindowEvents();
    CHECK(Near(Middle(), green));
    CHECK(MainRender::sceneImage()->width() == 48);
    SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 64, 64);
    ReadWindowEvents();

    // The preview camera draws into the same picture that takes the screenshot, and would
    // otherwise mix its own view into it.
    preview.SetEnabled(false);
    box.Properties().SetColor("_Color", {0, 0, 1});
    MainRender::RenderScreenshot(picture);
    CHECK(Near(picture->Read()[16 * 32 + 16], blue));
    // One for the first paused frame, one for the changed window and one for the screenshot.
    CHECK(scenes == 3);
    CHECK(Camera::Main() == camera);

    // Without its camera the scene could not be drawn again, so the next frame ends the pause, and
    // a new one does not take hold.
    DestroyNow(camera->object());
    DrawFrame();
    CHECK_FALSE(MainRender::isPaused);
    MainRender::Pause(false);
    CHECK_FALSE(MainRender::isPaused);
}
