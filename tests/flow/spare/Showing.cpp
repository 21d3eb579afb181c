// Bars, fades, and what moves by itself.
#include "engine/ui/controls/Button.h"
#include "flow/spare/Blinkers.h"
#include "flow/spare/Fades.h"
#include "flow/spare/Gauges.h"
#include "flow/spare/Panels.h"
#include "flow/spare/Screenshots.h"
#include "flow/widgets/Stage.h"

TEST_CASE_FIXTURE(WidgetStage, "segments show what is done, pending and empty")
{
    Open(R"({"DiscreteProgressBarExt": {"segmentsCount": 5, "barContainer": "row", "progressFull": "Icons/star",
        "progressSecondaryNoGoodActive": "Icons/star", "colorInactive": "#000000", "colorActive": "#010000",
        "colorSecondaryGood": "#020000", "colorSecondaryBad": "#030000", "colorFull": "#040000"},
        "children": [{"name": "row"}]})");
    auto& bar = The<DiscreteProgressBarExt>();
    bar.UpdateSegments();
    // The colours in the layout differ only in their red byte, 0 to 4, and that byte picks the
    // letter: "." inactive, "#" active, "+" secondary good, "-" secondary bad, "F" full.
    const auto shown = [this]
    {
        std::string row;
        for (const Image* segment : screen->GetAllInChildren<Image>())
            row += ".#+-F"[Color32(segment->color()).r];
        return row;
    };
    // With five segments, 0.4 fills two and 0.8 reaches to the fourth, hence "##++.". A secondary
    // value below the main one shows nothing, half a segment is not filled, and a secondary value
    // of 2 stops at the fifth.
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
    // Even at a ratio of 1 the last segment is held back here: four are active, the fifth is shown
    // as secondary and the full colour is not used.
    bar.SetValueByRatioLastFilled(1, false);
    CHECK(shown() == "####+");
}

TEST_CASE_FIXTURE(WidgetStage, "the edge of a gauge turns about a point below it")
{
    Open(R"({"pivot": [0, 0], "size": [200, 100], "ImageCustomFill": {}})");
    auto& gauge = The<ImageCustomFill>();
    gauge.sprite = std::make_shared<Sprite>(Sprite{.texture = std::make_shared<Texture>(200, 100), .part = {0, 0, 200, 100}});
    // The edge runs through a point 100 below the middle of the bottom side. At 0.625 it meets the
    // bottom at 125, 25 right of the middle, and the top, twice as far from that point, at 150. At
    // 0.25 the same line gives 50 and 0. A fill above 1 counts as full.
    const struct { float fill, bottom, top; } cases[] = {{0, 0, 0}, {0.25f, 50, 0}, {0.5f, 100, 100}, {0.625f, 125, 150}, {2, 200, 200}};
    for (const auto& c : cases)
    {
        gauge.SetFillAmount(c.fill);
        Painter painter;
        gauge.Draw(painter);
        float reach[2] = {};
        // The vertex furthest to the right in the lower and in the upper half tells where the edge
        // meets the bottom and the top. Both start at 0, so a gauge that draws nothing reads as 0,
        // 0.
        for (const UiVertex& vertex : painter.Take().vertices)
            reach[vertex.position.y > 50] = std::max(reach[vertex.position.y > 50], vertex.position.x);
        CHECK(Vector2(reach[0], reach[1]) == Vector2(c.bottom, c.top));
    }
}

TEST_CASE_FIXTURE(WidgetStage, "a button blinks and ends in its own colour")
{
    Open(R"({"Image": {"color": "#00FF00"}, "ColorBlinker": {"targetColor": "#FF0000"}})");
    The<ColorBlinker>().StartBlinking();
    Pass(0.6f);
    // Green is 1 in the button's own colour and 0 in the target, so this one channel tells them
    // apart.
    CHECK(The<Image>().color().g == 1);
    Pass(0.6f);
    CHECK(The<Image>().color().g == 0);
    // The stop comes while the target colour shows, so the own colour still has to be brought
    // back.
    The<ColorBlinker>().StopBlinking();
    Pass(0.9f);
    CHECK(The<Image>().color().g == 1);
}

TEST_CASE_FIXTURE(WidgetStage, "the warning light flashes, flickers and stays on")
{
    Open(R"({"active": false, "CheckEngineAnimator": {"canvasGroup": "light", "fadeTime": 1},
        "children": [{"name": "light", "CanvasGroup": {}}]})");
    The<CheckEngineAnimator>().PlaySequence();
    // One look a second, as long as a fade: a full flash, two dips to half, then steady light. The
    // epsilon of doctest is scaled by 1 plus the value, so an expected 0 still allows 0.05.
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
    // No frame has passed since the text was told to come, so its alpha is still 0 and it has to
    // end there.
    The<TextAlphaChanger>().SetVisible(false);
    Pass(1);
    CHECK(The<Text>().color().a == 0);
    The<TextAlphaChanger>().SetVisible(true);
    Pass(0.3f);
    // This turn comes in the middle of the fade in; 0.12 s later alpha is about 0.3, on its way
    // down.
    The<TextAlphaChanger>().SetVisible(false);
    Pass(0.12f);
    CHECK(The<Text>().color().a == doctest::Approx(0.3).epsilon(0.05));
}

TEST_CASE_FIXTURE(WidgetStage, "panels take turns, but for one that has nothing to show")
{
    Open(R"({"CanvasGroup": {}, "AnimatedPanelSwitcher": {"panels": ["a", "empty", "b"]}, "children": [
        {"name": "a", "children": [{"name": "offer"}]}, {"name": "empty", "children": [{"name": "offer", "active": false}]},
        {"name": "b", "children": [{"name": "offer"}]}]})");
    // The panel "empty" is active itself; it is passed over because its one child is inactive. The
    // looks then fall at 2, 5.5 and 9 s, between two changes, when alpha is back at 1.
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
    // A finger lifted after 5 frames makes a click, after 10 it was held too long. The third tap
    // is as short as the first but lands on the image, so it does not count as one on the scene.
    const struct { Vector2 place; int frames, clicks; } cases[] = {{{100, 100}, 5, 1}, {{100, 100}, 10, 0}, {{960, 540}, 5, 0}};
    for (const auto& c : cases)
    {
        ScreenshotClickChecker checker;
        int clicks = 0;
        // Going on to 15 frames passes both release times and adds up all clicks, so one that is
        // reported twice fails too.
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
    // A wanted height of 200 is met, while 400 is more than the widget's 300 and stays at 300. The
    // width follows from 600 to 300, twice the height.
    for (const auto& [wanted, height] : {std::pair{200, 200}, {400, 300}})
    {
        Picture taken;
        GUIComponentScreenshotUtility::TakeComponentScreenshot(*canvas, RectOf(*screen), [&](Picture p) { taken = p; }, wanted);
        // The picture comes through the callback, which writes to a local; the frames have to run
        // while that local is alive.
        Frames(4);
        CHECK(taken.height == height);
        CHECK(taken.width == 2 * height);
    }
}

TEST_CASE_FIXTURE(WidgetStage, "a button fades in a pause, and cannot be pressed meanwhile")
{
    SceneObject& button = Show(R"({"style": "button", "UIFader": {}})");
    const Text& label = *button.GetInChildren<Text>();
    // At a time scale of 0 game time stands still, so the fade must go by a clock that the pause
    // does not stop.
    Time::SetTimeScale(0);
    UIFaderExt::SetVisibleWithFade(button, false, 0.2f);
    // The button is shut at once, while its alpha is still 1.
    CHECK_FALSE(button.Get<Button>()->interactable());
    for (const float alpha : {1.0f, 0.75f, 0.5f, 0.25f, 0.0f, 0.0f})
    {
        // A frame lasts 0.051 s, yet alpha has to fall by exact quarters. Going straight by the
        // time it would be 1 - 0.051 / 0.2 = 0.745, which Approx refuses, so the fade moves in
        // steps.
        CHECK(label.color().a == doctest::Approx(alpha));
        Frame(0.051);
    }
    UIFaderExt::SetVisibleWithFade(button, false, 1);
    UIFaderExt::SetVisibleWithFade(button, true, 0);   // ends the one before
    // If the fade of 1 s were still running, it would have lowered alpha again by now.
    Pass(0.3f);
    CHECK(label.color().a == 1);
    CHECK(button.Get<Image>()->takesTouches);
    // The time scale is shared by the whole program; left at 0 it would stop the tests that
    // follow.
    Time::SetTimeScale(1);
}

TEST_CASE_FIXTURE(WidgetStage, "a reward counts up")
{
    Text &coins = *Show(R"({"Text": {}})").Get<Text>(), &bonus = *Show(R"({"Text": {}})").Get<Text>();
    int ends = 0;
    UIAnimationExt::CreateCountUpCoroutine(coins, coins, bonus, 500, 15, "+{0} %", [&] { ++ends; }, 1);
    CHECK(bonus.text() == "+15 %");
    Pass(0.5f);
    // Half of the second has passed, so about 250 of the 500 are counted. The tolerance is about
    // 12.5, and a frame of 0.02 s is worth 10.
    CHECK(std::stoi(coins.text()) == doctest::Approx(250).epsilon(0.05));
    Pass(0.6f);
    CHECK(coins.text() == "500");
    // Without a bonus text and with no duration the final number is there as soon as the call
    // returns.
    UIAnimationExt::CreateCountUpCoroutine(coins, coins, nullptr, 70, 0, "", [&] { ++ends; }, 0);
    CHECK(coins.text() == "70");
    // Two counts were started, but no frame has run since the second, and just one end has been
    // reported.
    CHECK(ends == 1);
}

TEST_CASE_FIXTURE(WidgetStage, "a screen fits narrow windows and notches")
{
    // The height stays 1080, so a width of 1440 is 0.75 of the 1920 in the layout; a wider window
    // keeps the scale at 1. The left offset grows with what is missing: 0.25 gives twice the
    // offset of 0.125.
    const struct { Vector2 window; float scale, left; } cases[] = {
        {{1440, 1080}, 0.75f, -152.1952f}, {{1680, 1080}, 0.875f, -76.0976f}, {{2160, 1080}, 1, 0},
    };
    SceneObject& window = Show(R"({"size": [1920, 1080], "children": [{"anchor": "fill", "HackAspectRatioScaler": {}}]})");
    SceneObject& screen = *window.children()[0];
    for (const auto& c : cases)
    {
        // No frame runs between the new size and the checks, so the scaler has to answer the
        // resize itself.
        RectOf(window).SetSize(c.window);
        CHECK(screen.transform().localScale().x == doctest::Approx(c.scale));
        CHECK(RectOf(screen).offsetMin().x == doctest::Approx(c.left).epsilon(0.001));
    }

    SceneObject& safe = Show(R"({"anchor": "fill", "SafeAreaPanel": {}})");
    // The area leaves 96 free at the side and 54 of the height, and the panel must take exactly
    // what remains.
    safe.Get<SafeAreaPanel>()->UpdateRectTransform({96, 0, 1824, 1026});
    CHECK(RectOf(safe).size().x == doctest::Approx(1824));
    CHECK(RectOf(safe).size().y == doctest::Approx(1026));
}
