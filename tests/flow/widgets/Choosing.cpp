// Tabs and lists.
#include "flow/widgets/Scrolling.h"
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
    // The letters of all open pages are joined, so two pages open at once, or none, fail the
    // comparison as well.
    const auto shown = [this]
    {
        return std::string(IsShown("pages/a") ? "a" : "") + (IsShown("pages/b") ? "b" : "") + (IsShown("pages/c") ? "c" : "");
    };
    The<TabContent>("pages/a").Select(true);
    CHECK(shown() == "a");
    // The inner page is no neighbour of a, b and c; choosing among those must not close it.
    CHECK(IsShown("pages/a/inner"));
    CHECK_FALSE(IsShown("c/mark"));
    Tap(At("c"));
    CHECK(shown() == "c");
    CHECK(IsShown("c/mark"));
    // The step counts from the open page, not from the tab it is called on: one back from c is b,
    // though the call goes to a.
    The<Tab>("a").TurnPage(-1);
    CHECK(shown() == "b");
    The<Button>("c").SetInteractable(false);
    // From b the next tab would be c, but its button is off, so the turn skips it and wraps round
    // to a.
    The<Tab>("a").TurnPage(1);
    CHECK(shown() == "a");
}

TEST_CASE_FIXTURE(WidgetStage, "a list scrolls to a child, but not past its ends")
{
    // Ten items of 100 are seen through a view of 300, so the content can move by 700 at most:
    // child 9 begins at 900 but stops there. For the middle, child 3 has its centre at 350, less
    // half the view makes 200, and child 0 would need -100 and stays at 0. Children 10 and -1 do
    // not exist and move nothing.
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
            // Longer than the 0.3 s of the slow scroll, so both durations must have arrived at the
            // same place.
            Pass(0.4f);
            // Scrolling on moves a row to the left, into negative x, but a column up, into
            // positive y.
            const Vector2 position = RectOf(At("content")).anchoredPosition();
            CHECK((c.row ? -position.x : position.y) == doctest::Approx(c.moved));
            // Each round opens its own layout; the old one must not stay on the stage beside it.
            DestroyNow(*screen);
        }
}
