// Toggles, lists and places.
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/Slider.h"
#include "flow/UIUtils.h"
#include "flow/spare/Buttons.h"
#include "flow/spare/Scrolling.h"
#include "flow/spare/Switches.h"
#include "flow/widgets/Scrolling.h"
#include "flow/widgets/Stage.h"
#include "flow/widgets/Tabs.h"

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
    // The hidden toggle is not counted, so 0 is "first", 1 is "second" and 2 is past the end. An
    // index outside the list clears the selection, and the 0 ahead of the 2 makes sure there is
    // one to clear.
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
    // While the cover is shown the volume is hidden, and it comes back when the cover goes.
    At("cover").SetActive(true);
    CHECK_FALSE(IsShown("volume"));
    At("cover").SetActive(false);
    CHECK(IsShown("volume"));
}

TEST_CASE_FIXTURE(WidgetStage, "the calls of a button can be made later, and given back")
{
    Open(R"json({"TabContent": {}, "children": [{"name": "button", "Button": {"onClick": "Select(true)"}}]})json");
    Button& button = The<Button>("button");
    // The calls are taken over before the button's own list is emptied; the other way round there
    // would be nothing left to keep.
    PersistentMethodList calls(button);
    button.onClick.clear();
    // The first round leaves the calls in the list, the second makes them and then drops them, so
    // the third has none to make.
    for (const auto& [clear, called] : {std::pair{false, true}, {true, true}, {false, false}})
    {
        // Each round starts unselected, so a selection can come only from the calls just made.
        The<TabContent>().Deselect();
        calls.InvokeAll(clear);
        CHECK(The<TabContent>().isSelected == called);
    }
    // The calls can be given back even though the list was cleared above.
    button.onClick = calls.RestoreButtonClickEvent();
    button.Click();
    CHECK(The<TabContent>().isSelected);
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
    // The position is read after the drag, so that the drag itself does not count as drifting.
    // While the pointer is down it has to stay exactly the same.
    const float held = content.anchoredPosition().y;
    Pass(0.5f);
    CHECK(content.anchoredPosition().y == held);
    Release({960, 580});
    Pass(3);
    // Content of 1300 in a window of 300 can move by 1000, and there the drift stops, however much
    // time is left.
    CHECK(content.anchoredPosition().y == doctest::Approx(1000));
}

TEST_CASE_FIXTURE(WidgetStage, "a widget is placed by a corner, whatever its pivot")
{
    Open(R"({"anchor": "fill", "children": [{"name": "box", "pivot": [0.25, 1], "size": [200, 100]}]})");
    RectTransform& box = RectOf(At("box"));
    RectTransformExtensions::SetLeftBottomPosition(box, {10, 20});
    // Positions count from the parent's middle, 960 by 540, so the lower left corner lands on 970
    // by 560. With the upper right corner there instead, the box starts 200 further left and 100
    // lower.
    CHECK(RectTransformExtensions::GetScreenRect(box) == Rect{970, 560, 200, 100});
    RectTransformExtensions::SetRightTopPosition(box, {10, 20});
    CHECK(RectTransformExtensions::GetScreenRect(box) == Rect{770, 460, 200, 100});
}

TEST_CASE_FIXTURE(WidgetStage, "a dropdown finds its option, and of several icons one is lit")
{
    Dropdown& dropdown = *Show(R"({"style": "dropdown"})").Get<Dropdown>();
    dropdown.SetOptions({"30", "60"});
    // The number is looked up by its text, so 60 finds the option "60" at index 1. A value that is
    // not among the options, such as "144", selects the first.
    CHECK(UIUtils::SetDropdownValue(dropdown, 60) == 1);
    UIUtils::SetDropdownValue(dropdown, "144");
    CHECK(dropdown.value() == 0);

    auto& icons = *Show(R"({"IconList": {"icons": ["a", "b"]}, "children": [{"name": "a", "Image": {}}, {"name": "b", "Image": {}}]})").Get<IconList>();
    icons.SetActiveIcon(1);
    CHECK((!icons.icons[0]->enabled() && icons.icons[1]->enabled()));
    // -1 puts out the lit icon, but activeIcon() still names the last one that was lit.
    icons.SetActiveIcon(-1);
    CHECK((!icons.icons[1]->enabled() && icons.activeIcon() == 1));
}
