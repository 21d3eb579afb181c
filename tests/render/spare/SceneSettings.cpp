/*
 * Runs a fade, shadow settings and camera matrices in a small scene and compares their results
 * with numbers or pixels. The fade gets its time from fake clocks, the shadows from a direct
 * LateUpdate, the matrices from a rendered camera.
 */
#include "engine/Time.h"
#include "engine/render/Stage.h"
#include "engine/ui/Graphic.h"
#include "render/spare/CameraMatrixManager.h"
#include "render/spare/RenderSettings.h"
#include "render/spare/ScreenFadeEffect.h"

TEST_CASE_FIXTURE(Stage, "a fade survives a long frame, and a second one takes over from the first")
{
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    const auto pass = [&clocks](double seconds)
    {
        clocks.Advance(seconds);
        Time::BeginFrame();
        RunTasks();
    };
    ScreenFadeEffect& fade = NewObject("fade").Add<ScreenFadeEffect>();
    fade.fadeColor = {1, 0, 0};
    std::string told;
    fade.StartFadeIn(1, [&] { told += "in "; });
    pass(0.5);
    // Half of the one-second fade has gone by in a single frame, yet alpha moves by 0.05 and not
    // by 0.5.
    CHECK(fade.alpha() == doctest::Approx(0.05));
    fade.StartFadeOut(0.1f, [&] { told += "out "; });
    for (int i = 0; i < 40; ++i)
        pass(0.04);
    // 1.6 s is longer than both fades, so a first fade still alive would have told "in " by now.
    CHECK(fade.alpha() == 0);
    fade.StartFadeIn(0, [&] { told += "at once"; });
    CHECK(told == "out at once");
    RenderCanvases();
    CHECK(Near(ReadScreen().pixels.back(), red));
    // The clocks are a local variable, so Time must let go of them before the test returns.
    Time::UseClocks(nullptr);
}

TEST_CASE_FIXTURE(Stage, "near shadows follow the distance to what the camera circles")
{
    camera->target = nullptr;
    Light().shadowStrength = 1;
    DynamicShadowSettings& shadows = NewObject("shadows").Add<DynamicShadowSettings>();
    shadows.Start();
    DynamicShadowSettings::SetTarget(&Add({0, 0, 10}, {}, {4, 1, 2}).object());
    shadows.LateUpdate();
    CHECK(Light().shadowSize == doctest::Approx(28));
    CHECK(Light().shadowStrength == doctest::Approx(0.6));
}

TEST_CASE_FIXTURE(Stage, "shaders learn where each camera sees a point")
{
    NewObject("matrices").Add<CameraMatrixManager>().Start();
    camera->transform().SetPose({1, 2, 3}, Euler(10, 30, 0));
    camera->Render();
    const Vector4 point(4, 1, 20, 1);
    // Dot products with the rows give clip coordinates, row 3 the w. After division, -1 to 1
    // becomes 0 to 1: 0.5 turns into 0.75.
    const auto row = [](int index) { return ShaderGlobals().GetVector(CameraMatrixManager::PropertyName + std::to_string(index)); };
    const float w = glm::dot(row(3), point);
    const Vector3 expected = camera->WorldToViewport(Vector3(point));
    CHECK(glm::dot(row(0), point) / w / 2 + 0.5f == doctest::Approx(expected.x));
    CHECK(glm::dot(row(1), point) / w / 2 + 0.5f == doctest::Approx(expected.y));
    SetGlobalKeyword("GLOBAL_MATRIX_VP_ON", false);
}
