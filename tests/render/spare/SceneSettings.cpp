#include "engine/Time.h"
#include "engine/render/Stage.h"
#include "engine/ui/Graphic.h"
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
    CHECK(fade.alpha() == doctest::Approx(0.05));
    fade.StartFadeOut(0.1f, [&] { told += "out "; });
    for (int i = 0; i < 40; ++i)
        pass(0.04);
    CHECK(fade.alpha() == 0);
    fade.StartFadeIn(0, [&] { told += "at once"; });
    CHECK(told == "out at once");
    RenderCanvases();
    CHECK(Near(ReadScreen().pixels.back(), red));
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
