// Stars, and what moves by itself.
#include "engine/render/TextureHelper.h"
#include "engine/stores/Preferences.h"
#include "flow/widgets/Banners.h"
#include "flow/widgets/DeviceAids.h"
#include "flow/widgets/Gauges.h"
#include "flow/widgets/Tabs.h"
#include "persistence/UserSettings.h"
#include "flow/widgets/Stage.h"

TEST_CASE_FIXTURE(WidgetStage, "stars come one after the other and end in their places")
{
    Open(R"({"StarsBar": {"stars": ["a", "b", "c"]}, "children": [{"name": "a"}, {"name": "b", "Image": {}}, {"name": "c"}]})");
    The<StarsBar>().Set(1);
    The<StarsBar>().AnimateNext();
    // The star that comes next is active but still clear, while the one after it is hidden
    // altogether.
    CHECK(The<Image>("b").color().a == 0);
    CHECK_FALSE(IsShown("c"));
    The<StarsBar>().AnimateNext();
    // One call more than there are stars: b and c took the two before, the second of them while b
    // was still on its way. The extra call must do nothing.
    The<StarsBar>().AnimateNext();
    Pass(1);
    CHECK(The<Image>("b").color().a == 1);
    CHECK(At("b").transform().localScale().x == 1);
    CHECK(At("c").transform().localScale().x == 1);
}

TEST_CASE_FIXTURE(WidgetStage, "blinking ends as it was found")
{
    Open(R"({"CanvasGroup": {}, "BlinkAnimator": {}})");
    The<BlinkAnimator>().SetAnimate(true);
    Pass(0.6f);
    CHECK(The<CanvasGroup>().alpha == doctest::Approx(0.4).epsilon(0.03));
    // The stop comes at an alpha of about 0.4, and the check after it is exact, so the end must be
    // 1 and not merely close to it.
    The<BlinkAnimator>().SetAnimate(false);
    Pass(0.9f);
    CHECK(The<CanvasGroup>().alpha == 1);
}

TEST_CASE_FIXTURE(WidgetStage, "a banner slides in, out and in again, and acts after it has faded")
{
    // The TabContent is there as a witness: the click event calls its Select, so isSelected tells
    // when the banner has acted.
    Open(R"json({"TabContent": {}, "position": [100, 0], "Image": {}, "Button": {},
        "GameBannerBase": {"hidePosX": 2000, "stayShowedTime": 2, "onClickEvent": "Select(true)"}})json");
    auto& banner = The<GameBannerBase>();
    const auto x = [this] { return RectOf(*screen).anchoredPosition().x; };
    banner.Show(true, 0.5f);
    Pass(0.4f);
    // The delay of 0.5 s is not over, so the banner still waits at hidePosX.
    CHECK(x() == 2000);
    CHECK_FALSE(The<Button>().CanBeUsed());            // or the keys could go to it out there
    Pass(1);
    CHECK(The<Button>().CanBeUsed());
    // The banner is already out, so this must not send it back to the start of its slide.
    banner.TryShow();
    CHECK(x() == 100);
    Pass(2.5f);
    CHECK(x() == 2000);
    banner.Show(true, 0);
    Pass(1);
    Tap(*screen);
    // The tap alone does not act. The event comes once the banner has faded, and then nothing at
    // its place may catch a touch.
    CHECK_FALSE(The<TabContent>().isSelected);
    Pass(0.2f);
    CHECK(The<TabContent>().isSelected);
    CHECK(The<CanvasGroup>().alpha == 0);
    CHECK_FALSE(GraphicAt(PlaceOf(*screen)));
}

TEST_CASE_FIXTURE(WidgetStage, "a banner that comes unasked takes no press before it has stood still for a second")
{
    Open(R"({"Banner": {}, "children": [{"name": "buy", "Image": {}, "Button": {}}]})");
    const auto& buy = The<Button>("buy");
    TweenAnchoredX(RectOf(*screen), 100, 2);
    Pass(2.5f);
    // The slide takes 2 s, so at 2.5 s the banner has stood for half a second and at 3.2 s for 1.2
    // s.
    CHECK(buy.IsTooNew());
    Pass(0.7f);
    CHECK_FALSE(buy.IsTooNew());
    Pass(5);
    CHECK_FALSE(buy.IsTooNew());
}

TEST_CASE("pictures keep what they show in another size")
{
    const Color32 black{0, 0, 0}, white{200, 200, 200};
    Picture stripes{4, 2, {black, white, white, white, black, white, white, white}};
    // Half the height halves the width too, so each new pixel is the mean of a block of 2 by 2:
    // two of 0 and two of 200 make 100.
    TextureHelper::ResizeByHeightAndApply(stripes, 1);
    CHECK(stripes.pixels == std::vector<Color32>{{100, 100, 100}, white});

    const Picture large = TextureHelper::EnlargedToNextPowerOfTwo({100, 60, std::vector(6000, white)}, true);
    CHECK((large.width == 128 && large.height == 64));
    // The picture is centred, not stretched: (64 - 60) / 2 = 2 empty rows above and (128 - 100) /
    // 2 = 14 empty pixels to the left. All 6000 pixels are still there.
    CHECK(std::ranges::find(large.pixels, white) - large.pixels.begin() == 2 * 128 + 14);
    CHECK(std::ranges::count(large.pixels, white) == 6000);
}

TEST_CASE_FIXTURE(WidgetStage, "the frame counter leaves out the slow frames of the loading")
{
    const bool wasDevBuild = std::exchange(OnlyDevBuildBase::isDevBuild, true);
    UserSettings::showDebugFPS = true;
    Open(R"({"FPSCounter": {"currentFps": "now", "minFps": "least"}, "children": [
        {"name": "now", "Text": {}}, {"name": "least", "Text": {}}]})");
    // These frames run at 10 a second. If they counted, the lowest rate would read 10 and not 30,
    // which is 30.5 cut to a whole number.
    for (int frame = 0; frame < 19; ++frame)
        Frame(0.1);
    for (int frame = 0; frame < 40; ++frame)
        Frame(1 / 30.5);
    CHECK(The<Text>("now").text() == "30");
    CHECK(The<Text>("least").text() == "30");
    // The setting and the build flag outlive this test, so both are put back.
    SettingsStore().DeleteAll();
    OnlyDevBuildBase::isDevBuild = wasDevBuild;
}
