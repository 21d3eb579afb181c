/*
 * Checks which widget a finger reaches and which calls it gets, in which order. Reporters write
 * each call as a word into one string shared by all of them, and Touched hands this out and
 * empties it, so a check sees only what has come since the last one. The string tells the order of
 * calls across widgets but not which widget got them.
 */
#include "engine/ui/Player.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Button.h"
#include <doctest/doctest.h>

namespace
{
std::string touched;

std::string Touched()
{
    return std::exchange(touched, {});
}

class Reporter : public Component, public IPressable, public IDraggable, public IHoverable
{
public:
    void OnPress(const Touch&) override { touched += "press "; }
    void OnRelease(const Touch&) override { touched += "release "; }
    void OnClick(const Touch&) override { touched += "click "; }
    void OnBeginDrag(const Touch& touch) override { touched += fmt::format("drag from {} ", touch.start.x); }
    void OnDrag(const Touch& touch) override { touched += fmt::format("by {} ", touch.delta.x); }
    void OnEndDrag(const Touch&) override { touched += "dropped "; }
    void OnHover(bool over) override { touched += over ? "over " : "off "; }
};

// The string outlives a test, so whatever is left in it is thrown away before the new reporter is
// used.
Reporter& Report(SceneObject& object)
{
    Reporter& reporter = object.Add<Reporter>();
    Touched();
    return reporter;
}
}

TEST_CASE_FIXTURE(Player, "a press, a click, a drag, and a finger that slides off")
{
    SceneObject& screen = Show(R"({"children": [{"name": "a", "size": [200, 200], "Image": {}}]})");
    Report(*screen.Find("a"));
    const Vector2 middle = PlaceOf(*screen.Find("a"));
    CHECK(middle == Vector2(960, 540));
    Press(middle);
    CHECK(Touched() == "press over ");
    CHECK(IsFingerOnWidget(0));
    Release(middle);
    CHECK(Touched() == "release click ");
    Press(middle);
    Move(middle + Vector2(5, 0));
    CHECK(Touched() == "press ");                       // not far enough
    Move(middle + Vector2(300, 0));
    // The start is where the finger went down, while the delta counts from the move before: 1260 -
    // 965 = 295. The widget ends at 960 + 100, so the finger is off it, and the release after a
    // drag brings no click.
    CHECK(Touched() == "drag from 960 by 295 off ");
    Release(middle + Vector2(300, 0));
    CHECK(Touched() == "dropped release ");
    Press({10, 10});
    CHECK_FALSE(IsFingerOnWidget(0));
    Release({10, 10});
    CHECK(Touched() == "");
}

TEST_CASE_FIXTURE(Player, "the front widget that takes touches is the one under the finger")
{
    // Later children are in front. Group, hidden and label cover the whole screen but must let
    // touches through to what lies behind them.
    SceneObject& screen = Show(R"({"anchor": "fill", "children": [
        {"name": "back", "anchor": "fill", "Image": {}},
        {"name": "front", "size": [400, 400], "Image": {}, "children": [
            {"name": "child", "size": [100, 100], "rotation": 45, "Image": {}}]},
        {"name": "group", "anchor": "fill", "CanvasGroup": {"blocksTouches": false}, "children": [{"name": "through", "anchor": "fill", "Image": {}}]},
        {"name": "hidden", "anchor": "fill", "active": false, "Image": {}},
        {"name": "label", "anchor": "fill", "Text": {"takesTouches": false}},
        {"name": "mask", "anchor": "left", "size": [400, 400], "RectMask": {}, "children": [{"name": "wide", "size": [3000, 100], "Image": {}}]}
    ]})");
    const auto at = [](float x, float y) { return GraphicAt({x, y})->object().name; };
    CHECK(at(960, 540) == "child");
    // Turned by 45 degrees, the square of 100 reaches 70.7 to the right, so 65 is inside. Towards
    // the upper right its edge is only 50 away, and 45,45 lies at 63.6. Without the turn both
    // answers would be the other way round.
    CHECK(at(960 + 65, 540) == "child");                 // the turned corner
    CHECK(at(960 + 45, 540 + 45) == "front");            // beside the turned edge
    // The mask covers x from 0 to 400. Its child is 3000 wide around 200 and would reach to 1700,
    // over the other points as well.
    CHECK(at(100, 540) == "wide");
    CHECK(at(500, 540) == "back");                       // cut off by the mask
    DestroyNow(screen);
    CHECK(GraphicAt({960, 540}) == nullptr);
}

TEST_CASE_FIXTURE(Player, "two fingers press two widgets, and a lock lets both go")
{
    SceneObject& screen = Show(R"({"children": [{"name": "a", "position": [-200, 0], "Image": {}}, {"name": "b", "position": [200, 0], "Image": {}}]})");
    Report(*screen.Find("a"));
    Report(*screen.Find("b"));
    const Vector2 a = PlaceOf(*screen.Find("a")), b = PlaceOf(*screen.Find("b"));
    Press(a);
    Press(b, 1);
    CHECK(Touched() == "press over press ");
    {
        // Each widget gets a release without a click in the next frame. The fingers are still
        // down, but what they do until both copies of the lock are gone is not reported.
        const InterfaceLock lock, second = lock;
        Frame();
        CHECK(Touched() == "release release off ");
        Release(a);
        Tap(a);
        CHECK(Touched() == "");
    }
    Release(b, 1);
    CHECK(Touched() == "over ");                        // the mouse is still there
    Tap(b);
    CHECK(Touched() == "press release click ");
}

TEST_CASE_FIXTURE(Player, "a widget may vanish while it is pressed")
{
    SceneObject& screen = Show(R"({"children": [{"name": "a", "Button": {}, "Image": {}}]})");
    SceneObject& widget = *screen.Find("a");
    // The button is destroyed inside its own click, while the touch is still being handled. The
    // second widget goes between press and release, and its reporter hears nothing more.
    widget.Get<Button>()->clicked.Add([&widget] { DestroyNow(widget); });
    Press(PlaceOf(widget));
    Release({960, 540});
    CHECK(screen.children().empty());
    Tap({960, 540});
    SceneObject& other = Show(R"({"name": "b", "Image": {}})");
    Report(other);
    Press({960, 540});
    DestroyNow(other);
    Release({960, 540});
    CHECK(Touched() == "press ");
}
