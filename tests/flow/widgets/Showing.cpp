// Bars, stars, and what moves by itself.
#include "engine/render/TextureHelper.h"
#include "engine/stores/Preferences.h"
#include "flow/widgets/Banners.h"
#include "flow/widgets/Blinkers.h"
#include "flow/widgets/DeviceAids.h"
#include "flow/widgets/Gauges.h"
#include "flow/widgets/Movies.h"
#include "flow/widgets/Screenshots.h"
#include "flow/widgets/Tabs.h"
#include "persistence/UserSettings.h"
#include "flow/widgets/Stage.h"

TEST_CASE_FIXTURE(WidgetStage, "segments show what is done, pending and empty")
{
    Open(R"({"DiscreteProgressBarExt": {"segmentsCount": 5, "barContainer": "row", "progressFull": "Icons/star",
        "progressSecondaryNoGoodActive": "Icons/star", "colorInactive": "#000000", "colorActive": "#010000",
        "colorSecondaryGood": "#020000", "colorSecondaryBad": "#030000", "colorFull": "#040000"},
        "children": [{"name": "row"}]})");
    auto& bar = The<DiscreteProgressBarExt>();
    bar.UpdateSegments();
    const auto shown = [this]
    {
        std::string row;
        for (const Image* segment : screen->GetAllInChildren<Image>())
            row += ".#+-F"[Color32(segment->color()).r];
        return row;
    };
    const struct { float main, secondary; bool bad; std::string row; } cases[] = {
        {0.4f, 0.8f, false, "##++."}, {0.4f, 0.8f, true, "##--."}, {0.6f, 0.2f, false, "###.."},
        {0.5f, 0, false, "##..."},    {1, 0, false, "FFFFF"},      {0, 2, false, "+++++"},
    };
    for (const auto& c : cases)
    {
        bar.SetValueByRatio(c.main);
        bar.SetSecValueByRatio(c.secondary, c.bad);
        CHECK(shown() == c.row);
    }
    bar.SetValueByRatioLastFilled(1, false);
    CHECK(shown() == "####+");
}

TEST_CASE_FIXTURE(WidgetStage, "stars come one after the other and end in their places")
{
    Open(R"({"StarsBar": {"stars": ["a", "b", "c"]}, "children": [{"name": "a"}, {"name": "b", "Image": {}}, {"name": "c"}]})");
    The<StarsBar>().Set(1);
    The<StarsBar>().AnimateNext();
    CHECK(The<Image>("b").color().a == 0);
    CHECK_FALSE(IsShown("c"));
    The<StarsBar>().AnimateNext();
    The<StarsBar>().AnimateNext();
    Pass(1);
    CHECK(The<Image>("b").color().a == 1);
    CHECK(At("b").transform().localScale().x == 1);
    CHECK(At("c").transform().localScale().x == 1);
}

TEST_CASE_FIXTURE(WidgetStage, "the edge of a gauge turns about a point below it")
{
    Open(R"({"pivot": [0, 0], "size": [200, 100], "ImageCustomFill": {}})");
    auto& gauge = The<ImageCustomFill>();
    gauge.sprite = std::make_shared<Sprite>(Sprite{.texture = std::make_shared<Texture>(200, 100), .part = {0, 0, 200, 100}});
    const struct { float fill, bottom, top; } cases[] = {{0, 0, 0}, {0.25f, 50, 0}, {0.5f, 100, 100}, {0.625f, 125, 150}, {2, 200, 200}};
    for (const auto& c : cases)
    {
        gauge.SetFillAmount(c.fill);
        Painter painter;
        gauge.Draw(painter);
        float reach[2] = {};
        for (const UiVertex& vertex : painter.Take().vertices)
            reach[vertex.position.y > 50] = std::max(reach[vertex.position.y > 50], vertex.position.x);
        CHECK(Vector2(reach[0], reach[1]) == Vector2(c.bottom, c.top));
    }
}

TEST_CASE_FIXTURE(WidgetStage, "blinking ends as it was found")
{
    Open(R"({"Image": {"color": "#00FF00"}, "ColorBlinker": {"targetColor": "#FF0000"}, "CanvasGroup": {}, "BlinkAnimator": {}})");
    The<BlinkAnimator>().SetAnimate(true);
    The<ColorBlinker>().StartBlinking();
    Pass(0.6f);
    CHECK(The<Image>().color().g == 1);
    CHECK(The<CanvasGroup>().alpha == doctest::Approx(0.4).epsilon(0.03));
    Pass(0.6f);
    CHECK(The<Image>().color().g == 0);
    The<BlinkAnimator>().SetAnimate(false);
    The<ColorBlinker>().StopBlinking();
    Pass(0.9f);
    CHECK(The<Image>().color().g == 1);
    CHECK(The<CanvasGroup>().alpha == 1);
}

TEST_CASE_FIXTURE(WidgetStage, "the warning light flashes, flickers and stays on")
{
    Open(R"({"active": false, "CheckEngineAnimator": {"canvasGroup": "light", "fadeTime": 1},
        "children": [{"name": "light", "CanvasGroup": {}}]})");
    The<CheckEngineAnimator>().PlaySequence();
    for (const float alpha : {1.0f, 0.0f, 1.0f, 0.5f, 1.0f, 0.5f, 1.0f, 1.0f, 1.0f})
    {
        Pass(1);
        CHECK(The<CanvasGroup>("light").alpha == doctest::Approx(alpha).epsilon(0.05));
    }
}

TEST_CASE_FIXTURE(WidgetStage, "a text that is told to go while it comes goes from where it is")
{
    Open(R"({"Text": {"color": "#FFFFFF00"}, "TextAlphaChanger": {}})");
    The<TextAlphaChanger>().SetVisible(true);
    The<TextAlphaChanger>().SetVisible(false);
    Pass(1);
    CHECK(The<Text>().color().a == 0);
    The<TextAlphaChanger>().SetVisible(true);
    Pass(0.3f);
    The<TextAlphaChanger>().SetVisible(false);
    Pass(0.12f);
    CHECK(The<Text>().color().a == doctest::Approx(0.3).epsilon(0.05));
}

TEST_CASE_FIXTURE(WidgetStage, "a banner slides in, out and in again, and acts after it has faded")
{
    Open(R"json({"TabContent": {}, "position": [100, 0], "Image": {}, "Button": {},
        "GameBannerBase": {"hidePosX": 2000, "stayShowedTime": 2, "onClickEvent": "Select(true)"}})json");
    auto& banner = The<GameBannerBase>();
    const auto x = [this] { return RectOf(*screen).anchoredPosition().x; };
    banner.Show(true, 0.5f);
    Pass(0.4f);
    CHECK(x() == 2000);
    CHECK_FALSE(The<Button>().CanBeUsed());            // or the keys could go to it out there
    Pass(1);
    CHECK(The<Button>().CanBeUsed());
    banner.TryShow();
    CHECK(x() == 100);
    Pass(2.5f);
    CHECK(x() == 2000);
    banner.Show(true, 0);
    Pass(1);
    Tap(*screen);
    CHECK_FALSE(The<TabContent>().isSelected);
    Pass(0.2f);
    CHECK(The<TabContent>().isSelected);
    CHECK(The<CanvasGroup>().alpha == 0);
    CHECK_FALSE(GraphicAt(PlaceOf(*screen)));
}

TEST_CASE_FIXTURE(WidgetStage, "panels take turns, but for one that has nothing to show")
{
    Open(R"({"CanvasGroup": {}, "AnimatedPanelSwitcher": {"panels": ["a", "empty", "b"]}, "children": [
        {"name": "a", "children": [{"name": "offer"}]}, {"name": "empty", "children": [{"name": "offer", "active": false}]},
        {"name": "b", "children": [{"name": "offer"}]}]})");
    Pass(2);
    for (const bool first : {true, false, true})
    {
        CHECK(IsShown("a") == first);
        CHECK(IsShown("b") != first);
        CHECK_FALSE(IsShown("empty"));
        CHECK(The<CanvasGroup>().alpha == 1);
        Pass(3.5f);
    }
}

TEST_CASE_FIXTURE(WidgetStage, "only a short tap on the scene asks for a screenshot")
{
    Open(R"({"Image": {}})");
    const struct { Vector2 place; int frames, clicks; } cases[] = {{{100, 100}, 5, 1}, {{100, 100}, 10, 0}, {{960, 540}, 5, 0}};
    for (const auto& c : cases)
    {
        ScreenshotClickChecker checker;
        int clicks = 0;
        for (int frame = 0; frame < 15; ++frame)
        {
            if (frame == 0 || frame == c.frames)
                FeedInput({.kind = frame == 0 ? Kind::FingerDown : Kind::FingerUp, .device = 0, .value = c.place});
            Frame();
            clicks += checker.IsClickHappenedThisFrame();
        }
        CHECK(clicks == c.clicks);
    }
}

TEST_CASE_FIXTURE(WidgetStage, "the picture of a widget is made smaller, never larger")
{
    Open(R"({"size": [600, 300]})");
    for (const auto& [wanted, height] : {std::pair{200, 200}, {400, 300}})
    {
        Picture taken;
        GUIComponentScreenshotUtility::TakeComponentScreenshot(*canvas, RectOf(*screen), [&](Picture p) { taken = p; }, wanted);
        Frames(4);
        CHECK(taken.height == height);
        CHECK(taken.width == 2 * height);
    }
}

TEST_CASE("pictures keep what they show in another size")
{
    const Color32 black{0, 0, 0}, white{200, 200, 200};
    Picture stripes{4, 2, {black, white, white, white, black, white, white, white}};
    TextureHelper::ResizeByHeightAndApply(stripes, 1);
    CHECK(stripes.pixels == std::vector<Color32>{{100, 100, 100}, white});

    const Picture large = TextureHelper::EnlargedToNextPowerOfTwo({100, 60, std::vector(6000, white)}, true);
    CHECK((large.width == 128 && large.height == 64));
    CHECK(std::ranges::find(large.pixels, white) - large.pixels.begin() == 2 * 128 + 14);
    CHECK(std::ranges::count(large.pixels, white) == 6000);
}

TEST_CASE_FIXTURE(WidgetStage, "the frame counter leaves out the slow frames of the loading")
{
    const bool wasDevBuild = std::exchange(OnlyDevBuildBase::isDevBuild, true);
    UserSettings::showDebugFPS = true;
    Open(R"({"FPSCounter": {"currentFps": "now", "minFps": "least"}, "children": [
        {"name": "now", "Text": {}}, {"name": "least", "Text": {}}]})");
    for (int frame = 0; frame < 19; ++frame)
        Frame(0.1);
    for (int frame = 0; frame < 40; ++frame)
        Frame(1 / 30.5);
    CHECK(The<Text>("now").text() == "30");
    CHECK(The<Text>("least").text() == "30");
    SettingsStore().DeleteAll();
    OnlyDevBuildBase::isDevBuild = wasDevBuild;
}

TEST_CASE_FIXTURE(WidgetStage, "subtitles come in capitals and go again")
{
    Open(R"({"SubtitlesSwitcher": {"lines": ["go, ёжик!"], "subtitlesText": "line"}, "children": [{"name": "line", "Text": {}}]})");
    CHECK_FALSE(IsShown("line"));
    The<SubtitlesSwitcher>().OnSubtitlesEvent(0);
    CHECK(The<Text>("line").text().find("GO, ЁЖИК!") != std::string::npos);
    The<SubtitlesSwitcher>().OnSubtitlesEvent(1);
    CHECK_FALSE(IsShown("line"));
}
