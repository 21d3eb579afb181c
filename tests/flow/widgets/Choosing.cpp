// Tabs, toggles and lists.
#include "engine/ui/controls/Slider.h"
#include "flow/widgets/Scrolling.h"
#include "flow/widgets/Switches.h"
#include "flow/widgets/Tabs.h"
#include "flow/widgets/Stage.h"

TEST_CASE_FIXTURE(WidgetStage, "tabs show one page, by the mouse or in turn, and leave the pages inside a page alone")
{
    Open(R"({"anchor": "fill", "children": [
        {"name": "a", "position": [-200, 0], "Image": {}, "Button": {}, "Tab": {"tabContent": "pages/a"}},
        {"name": "b", "Image": {}, "Button": {}, "Tab": {"tabContent": "pages/b"}},
        {"name": "c", "position": [200, 0], "Image": {}, "Button": {}, "Tab": {"tabContent": "pages/c", "checkmark": "c/mark"},
         "children": [{"name": "mark", "Image": {}}]},
        {"name": "pages", "children": [
            {"name": "a", "TabContent": {"content": "pages/a"}, "children": [
                {"name": "inner", "TabContent": {"content": "pages/a/inner"}}]},
            {"name": "b", "TabContent": {"content": "pages/b"}},
            {"name": "c", "TabContent": {"content": "pages/c"}}]}]})");
    const auto shown = [this]
    {
        return std::string(IsShown("pages/a") ? "a" : "") + (IsShown("pages/b") ? "b" : "") + (IsShown("pages/c") ? "c" : "");
    };
    The<TabContent>("pages/a").Select(true);
    CHECK(shown() == "a");
    CHECK(IsShown("pages/a/inner"));
    CHECK_FALSE(IsShown("c/mark"));
    Tap(At("c"));
    CHECK(shown() == "c");
    CHECK(IsShown("c/mark"));
    The<Tab>("a").TurnPage(-1);
    CHECK(shown() == "b");
    The<Button>("c").SetInteractable(false);
    The<Tab>("a").TurnPage(1);
    CHECK(shown() == "a");
}

TEST_CASE_FIXTURE(WidgetStage, "what follows a toggle")
{
    Open(R"({"ToggleGroup": {}, "children": [
        {"name": "hidden", "active": false, "Toggle": {}},
        {"name": "first", "Toggle": {}, "ToggledObjects": {"objectsToActivate": ["on"], "objectsToDeactivate": ["off"]}},
        {"name": "second", "Toggle": {}},
        {"name": "on"}, {"name": "off"},
        {"name": "glow", "CanvasGroup": {}, "ToggleCanvasGroupAlphaSetter": {"sourceToggle": "second"}},
        {"name": "volume", "style": "slider", "SliderValueGuard": {}},
        {"name": "cover", "active": false, "BlockerDisabler": {"disableObjectsOnActivate": ["volume"]}},
        {"name": "never", "AutoDisabler": {}}]})");
    for (const int index : {0, 1, -1, 0, 2})
    {
        INFO(index);
        ToggleGroupUtils::SetOn(The<ToggleGroup>(), index);
        CHECK(ToggleGroupUtils::GetSelectionIndex(The<ToggleGroup>()) == (index == 2 ? -1 : index));
        CHECK(IsShown("on") == (index == 0));
        CHECK(IsShown("off") == (index != 0));
        CHECK(The<CanvasGroup>("glow").alpha == (index == 1 ? 1 : 0));
    }
    CHECK(The<Slider>("volume").value() == 0.05f);
    CHECK_FALSE(IsShown("never"));
    At("cover").SetActive(true);
    CHECK_FALSE(IsShown("volume"));
    At("cover").SetActive(false);
    CHECK(IsShown("volume"));
}

TEST_CASE_FIXTURE(WidgetStage, "the calls of a button can be made later, and given back")
{
    Open(R"json({"TabContent": {}, "children": [{"name": "button", "Button": {"onClick": "Select(true)"}}]})json");
    Button& button = The<Button>("button");
    PersistentMethodList calls(button);
    button.onClick.clear();
    for (const auto& [clear, called] : {std::pair{false, true}, {true, true}, {false, false}})
    {
        The<TabContent>().Deselect();
        calls.InvokeAll(clear);
        CHECK(The<TabContent>().isSelected == called);
    }
    button.onClick = calls.RestoreButtonClickEvent();
    button.Click();
    CHECK(The<TabContent>().isSelected);
}

TEST_CASE_FIXTURE(WidgetStage, "a list scrolls to a child, but not past its ends")
{
    const struct { bool row, toMiddle; int child; float moved; } cases[] = {
        {true, false, 0, 0},  {true, false, 3, 300},  {true, false, 9, 700},  {true, true, 3, 200}, {true, true, 0, 0},
        {false, false, 0, 0}, {false, false, 3, 300}, {false, false, 9, 700}, {true, false, 10, 0}, {true, false, -1, 0},
    };
    for (const auto& c : cases)
        for (const float duration : {0.0f, 0.3f})
        {
            INFO(c.row << c.toMiddle << " child " << c.child << " in " << duration);
            Open(c.row ? R"({"size": [300, 300], "ScrollView": {"horizontal": true, "vertical": false}, "children": [
                             {"name": "content", "anchor": "top left", "size": [1000, 300], "HorizontalLayout": {}}]})"
                       : R"({"size": [300, 300], "ScrollView": {}, "children": [
                             {"name": "content", "anchor": "top left", "size": [300, 1000], "VerticalLayout": {}}]})");
            for (int i = 0; i < 10; ++i)
                RectOf(NewObject("item", &At("content")));
            if (c.toMiddle)
                UIScrollExtensions::ScrollToCenter(The<ScrollView>(), c.child, duration);
            else
                UIScrollExtensions::ScrollTo(The<ScrollView>(), c.child, duration);
            Pass(0.4f);
            const Vector2 position = RectOf(At("content")).anchoredPosition();
            CHECK((c.row ? -position.x : position.y) == doctest::Approx(c.moved));
            DestroyNow(*screen);
        }
}

TEST_CASE_FIXTURE(WidgetStage, "credits drift to their end, and wait while they are held")
{
    Open(R"({"size": [300, 300], "Image": {}, "ScrollView": {}, "ScrollRectMove": {"speed": [0, -0.5]}, "children": [
        {"name": "content", "anchor": "top left", "size": [300, 1300]}]})");
    const RectTransform& content = RectOf(At("content"));
    Pass(0.5f);
    CHECK(content.anchoredPosition().y == doctest::Approx(255).epsilon(0.05));
    Press({960, 540});
    Move({960, 580});
    const float held = content.anchoredPosition().y;
    Pass(0.5f);
    CHECK(content.anchoredPosition().y == held);
    Release({960, 580});
    Pass(3);
    CHECK(content.anchoredPosition().y == doctest::Approx(1000));
}

TEST_CASE_FIXTURE(WidgetStage, "a widget is placed by a corner, whatever its pivot")
{
    Open(R"({"anchor": "fill", "children": [{"name": "box", "pivot": [0.25, 1], "size": [200, 100]}]})");
    RectTransform& box = RectOf(At("box"));
    RectTransformExtensions::SetLeftBottomPosition(box, {10, 20});
    CHECK(RectTransformExtensions::GetScreenRect(box) == Rect{970, 560, 200, 100});
    RectTransformExtensions::SetRightTopPosition(box, {10, 20});
    CHECK(RectTransformExtensions::GetScreenRect(box) == Rect{770, 460, 200, 100});
}
