/*
 * Builds small widget trees from JSON layouts and checks what the engine makes of them: which
 * widgets a class finds, where they stand, how they scroll and what a clip moves. A test shows its
 * layout through the Player fixture, acts on it by touches or direct calls, and then runs frames,
 * since layouts, scrolling and clips move on with these. A frame is 0.02 seconds, so a number of
 * frames stands for a time. Pixels and positions count upwards in y, but the strings of PlacesOf
 * count downwards.
 */
#include "engine/ui/Player.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/ClipPlayer.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"
#include <doctest/doctest.h>

namespace
{
// A ref with a name looks for a widget of that name and of its own type, at any depth; texts and
// row have no name and are filled from the layout, through the DESCRIBE line below.
class Panel : public Component
{
public:
    Ref<Text> title{this, "title"};
    Ref<Button> next{this, "next"};
    Ref<Graphic> back{this, "back"};
    Ref<SceneObject> stars{this, "stars"};
    std::vector<Ref<Text>> texts;
    Ref<SceneObject> row;
};

class UnfinishedScreen : public Panel
{
public:
    Ref<Toggle> sound{this, "sound"};
};

// Local y grows upwards, so a child's upper edge is subtracted from the group's: in a group 100
// high around its middle, YMax is 50, and an upper edge at 42 is written as 8. Inactive and
// ignored children are listed too.
std::string PlacesOf(const SceneObject& group)           // from the group's upper left corner
{
    std::string places;
    const Rect around = group.Get<RectTransform>()->rect();
    for (const SceneObject* child : group.children())
    {
        const RectTransform& rect = *child->Get<RectTransform>();
        const Vector2 corner = Vector2(rect.transform().localPosition()) + Vector2(rect.rect().x, rect.rect().YMax());
        places += fmt::format("{:g},{:g} {:g}x{:g}; ", corner.x - around.x, around.YMax() - corner.y, rect.size().x, rect.size().y);
    }
    return places;
}
}

DESCRIBE(Panel, FIELD(texts), FIELD(row));
TEMPLATE_COMPONENT(Panel);

TEST_CASE_FIXTURE(Player, "a class finds its widgets, and a missing one does no harm")
{
    SceneObject& screen = Show(R"({"children": [
        {"name": "title", "Image": {}}, {"name": "box", "children": [{"name": "title", "style": "title", "Text": {"text": "Won"}}]},
        {"name": "row"}], "Panel": {"texts": ["box/title"], "row": "row"}})");
    const Panel& panel = *screen.Get<Panel>();
    REQUIRE(panel.title);
    CHECK(panel.title->text() == "Won");                 // the image of that name is no text
    CHECK(panel.texts[0] == panel.title);
    CHECK(panel.row == screen.Find("row"));

    CHECK_FALSE(panel.next);
    CHECK_FALSE(panel.stars);
    // An empty ref still gives something to call. Neither a new parent nor destruction of it
    // reaches the screen, which keeps its three children.
    panel.next->SetInteractable(false);
    panel.next->object().SetActive(false);
    panel.stars->SetActive(true);
    panel.back->SetColor({1, 0, 0, 1});
    panel.next->object().SetParent(&screen);
    DestroyNow(*panel.stars);
    Destroy(panel.next->object());
    Frame();
    panel.next->SetInteractable(true);                   // still there to take it
    panel.stars->SetActive(false);
    CHECK(screen.children().size() == 3);
    bool ended = false;
    // Ten frames are 0.2 seconds, twice the length of the tween, so OnEnd is due although the
    // screen has no such graphic.
    TweenAlpha(*panel.back, 0, 0.1f).OnEnd([&ended] { ended = true; });
    Frames(10);
    CHECK(ended);                                        // what waits for it goes on
}

TEST_CASE_FIXTURE(Player, "a screen without a layout gets a plain one")
{
    // The refs of the class, inherited ones included, say which widgets to make; sound becomes a
    // toggle with its own name as its text.
    UnfinishedScreen& screen = NewScreen<UnfinishedScreen>(canvas->object());
    Frame();
    REQUIRE(screen.next);
    REQUIRE(screen.sound);
    CHECK(screen.sound->object().GetInChildren<Text>()->text() == "sound");
    CHECK(log.find("UnfinishedScreen") != std::string::npos);
    int clicks = 0;
    screen.next->clicked.Add([&clicks] { ++clicks; });
    Tap(screen.next->object());
    CHECK(clicks == 1);
    CHECK(screen.stars);
}

TEST_CASE_FIXTURE(Player, "mistakes in a layout are named, and the rest works")
{
    SceneObject& screen = Show(R"({"name": "root", "children": [
        {"name": "a", "style": "buton", "anchor": "lefft"}, {"name": "b", "Imagee": {}, "Image": {"colour": "red", "corner": "wide", "color": "pink"}},
        {"name": "c", "style": "button", "Text/label": {}, "Panel": {"row": "nowhere"}}]})");
    for (const char* expected : {"test: widget 'a': unknown style \"buton\"", "unknown anchor 'lefft'", "widget 'b': unknown component or key 'Imagee'",
                                 "Image has no field 'colour'", "\"wide\" is no value for a number", "unknown colour \"pink\"",
                                 "its style has no child 'Text'", "there is no 'nowhere' that fits"})
        CHECK_MESSAGE(log.find(expected) != std::string::npos, expected);
    CHECK(screen.Find("b")->Get<Graphic>());
    // The first text breaks off; the second is valid JSON, but a list is no layout.
    CHECK_FALSE(ReadLayout("{\"name\": ", "damaged"));
    CHECK_FALSE(ReadLayout("[]", "a list"));
}

TEST_CASE_FIXTURE(Player, "widgets stand where their anchors say")
{
    // The rects are in pixels from the lower left corner of the screen. At the bottom right the
    // pivot is that corner too, so x is 1920 - 20 - 100 = 1800. For top wide the margins give the
    // width, 1920 - 100 - 200 = 1620, and y is 1080 - 80 = 1000.
    const struct { const char* place; Rect on; } cases[] = {
        {R"("anchor": "fill", "margin": 10)", {10, 10, 1900, 1060}},
        {R"("anchor": "bottom right", "position": [-20, 30], "size": [100, 50])", {1800, 30, 100, 50}},
        {R"("anchor": "top wide", "size": [0, 80], "margin": [100, 0, 200, 0])", {100, 1000, 1620, 80}},
        {R"("anchor": [0.25, 0.5], "size": [40, 40], "pivot": [0, 0])", {480, 540, 40, 40}},
    };
    for (const auto& c : cases)
    {
        INFO(c.place);
        const auto corners = Show(fmt::format("{{{}}}", c.place)).Get<RectTransform>()->WorldCorners();
        const Vector2 low = canvas->ToPixels(corners[0]), high = canvas->ToPixels(corners[2]);
        CHECK(Distance(low, {c.on.x, c.on.y}) < 0.01f);
        CHECK(Distance(high, {c.on.XMax(), c.on.YMax()}) < 0.01f);
    }
}

TEST_CASE_FIXTURE(Player, "groups place their children")
{
    // The third child is inactive and takes no room: it stays in the middle, at 95,45 for 10 x 10
    // in 200 x 100. Only the fourth takes spare width, and none takes spare height.
    constexpr const char* children = R"("children": [{"size": [40, 30]}, {"size": [60, 50]}, {"size": [10, 10], "active": false},
        {"size": [20, 20], "LayoutElement": {"flexible": [1, 0]}}, {"name": "free", "size": [5, 5], "LayoutElement": {"ignored": true}}])";
    // Padding is left, bottom, right, top. In the first case the children start at 5, 5 + 40 + 10
    // = 55 and 55 + 60 + 10 = 125; the flexible one gets the rest, 200 - 7 - 125 = 68, and the
    // height is 100 - 6 - 8 = 86. The column needs 30 + 50 + 20 and two gaps of 5, so it starts at
    // 200 - 110 = 90. The grid has room for two cells, 40 + 10 + 40, and the third goes below.
    const struct { const char* group; const char* places; } cases[] = {
        {R"("size": [200, 100], "HorizontalLayout": {"spacing": 10, "padding": [5, 6, 7, 8]})", "5,8 40x86; 55,8 60x86; 95,45 10x10; 125,8 68x86; "},
        {R"("size": [200, 100], "HorizontalLayout": {"stretchAcross": false, "alignAcross": "End"})", "0,70 40x30; 40,50 60x50; 95,45 10x10; 100,80 100x20; "},
        {R"("size": [200, 200], "VerticalLayout": {"align": "End", "spacing": 5})", "0,90 200x30; 0,125 200x50; 95,95 10x10; 0,180 200x20; "},
        {R"("size": [100, 200], "GridLayout": {"cellSize": [40, 20], "spacing": 10})", "0,0 40x20; 50,0 40x20; 45,95 10x10; 0,30 40x20; "},
    };
    for (const auto& c : cases)
    {
        INFO(c.group);
        const std::string places = PlacesOf(Show(fmt::format("{{{}, {}}}", c.group, children)));
        // Leaves out the last entry, the ignored child. The string ends with a separator at size -
        // 2, so a search from size - 3 finds the one before that entry.
        CHECK(places.substr(0, places.rfind("; ", places.size() - 3) + 2) == c.places);
    }
}

TEST_CASE_FIXTURE(Player, "a column grows with its texts, and changes only where something has changed")
{
    // SizeFitter replaces the height of 10 by what the content needs: the text, a gap of 10, and
    // inner with 40 + 60 = 100.
    SceneObject& column = Show(R"({"size": [300, 10], "VerticalLayout": {"spacing": 10}, "SizeFitter": {}, "children": [
        {"name": "text", "Text": {"text": "one", "fontSize": 20}},
        {"name": "inner", "VerticalLayout": {}, "children": [{"size": [10, 40]}, {"size": [10, 60]}]}]})");
    const auto height = [&] { return column.Get<RectTransform>()->size().y; };
    const float before = height();
    CHECK(before > 120);
    column.Find("text")->Get<Text>()->SetText("one\ntwo\nthree");
    Frame();
    CHECK(height() > before + 30);
    DestroyNow(*column.Find("inner"));
    Frame();
    CHECK(height() < before);

    RectTransform& text = *column.Find("text")->Get<RectTransform>();
    text.SetAnchoredPosition({500, 0});                  // a tween may move it
    Frame();
    CHECK(text.anchoredPosition().x == 500);
    // A new first child makes the column place its children again, so text returns to the middle,
    // 300 / 2 = 150, and moves down.
    SceneObject& added = NewObject("added", &column);
    RectOf(added);
    added.SetSiblingIndex(0);
    Frame();
    CHECK(text.anchoredPosition().x == 150);
    CHECK(text.anchoredPosition().y < -100);
}

TEST_CASE_FIXTURE(Player, "a list follows the finger, runs on, gives way at its ends and comes back")
{
    SceneObject& screen = Show(R"({"style": "list", "size": [400, 300]})");
    ScrollView& list = *screen.Get<ScrollView>();
    SceneObject& content = list.content()->object();
    int clicks = 0;
    for (int i = 0; i < 20; ++i)
        NewWidget("button", content, fmt::format("row{}", i)).Get<Button>()->clicked.Add([&clicks] { ++clicks; });
    Frame();
    // Twenty rows of 80 and 19 gaps of 8 make 1752. A normalized y of 1 is the top end of the
    // list, 0 the bottom.
    CHECK(list.content()->size().y == 20 * 88 - 8);
    CHECK(list.normalizedPosition().y == doctest::Approx(1));

    Press({960, 540});
    Move({960, 560});
    Move({960, 580});
    // The content has followed the whole way since the press, 580 - 540, the first step included.
    CHECK(list.content()->anchoredPosition().y == doctest::Approx(40));
    Move({960, 640});
    Release({960, 640});
    CHECK(clicks == 0);                                  // a drag presses no row
    Frames(10);
    CHECK(list.content()->anchoredPosition().y > 110);   // it runs on
    list.SetNormalizedPosition({0, 1});
    // Speed left from the flick would otherwise add to the next drag.
    list.StopMoving();
    Press({960, 600});
    Move({960, 560});
    Move({960, 300});
    // Above the first row there is nothing to show, so the content gives way by less than the 300
    // pixels the finger has gone.
    const float beyond = list.content()->anchoredPosition().y;
    CHECK(beyond < -50);
    CHECK(beyond > -300);
    Release({960, 300});
    Frames(60);
    CHECK(std::abs(list.content()->anchoredPosition().y) < 0.01f);

    list.Show(RectOf(*content.children()[10]));
    Frames(20);
    CHECK(GraphicAt(PlaceOf(*content.children()[10]))->object().name == "row10");
    list.ScrollTo(RectOf(*content.children()[19]), 0);
    CHECK(list.normalizedPosition().y == doctest::Approx(0));
    // The last release was at y 300, below the list, whose lower edge is at 540 - 150 = 390. The
    // pointer has to be over it again before the wheel turns.
    Move({960, 540});
    FeedInput({.kind = Kind::Scroll, .device = MouseId, .value = {0, 1}});
    Frames(20);
    CHECK(list.normalizedPosition().y > 0.05f);
}

TEST_CASE_FIXTURE(Player, "a short flick turns the page")
{
    SceneObject& screen = Show(R"({"size": [400, 300], "Image": {}, "ScrollView": {"horizontal": true, "vertical": false, "pages": true}, "children": [
        {"name": "content", "anchor": "left", "size": [1200, 300], "HorizontalLayout": {}, "children": [{"size": [400, 10]}, {"size": [400, 10]}, {"size": [400, 10]}]}]})");
    ScrollView& pages = *screen.Get<ScrollView>();
    // Both drags go 100 pixels, a quarter of a page. In 3 frames, 0.06 seconds, the speed turns
    // the page; over 60 frames, 1.2 seconds, it does not.
    Drag({1000, 540}, {900, 540}, 3);
    Frames(30);
    CHECK(pages.page() == 1);
    CHECK(pages.content()->anchoredPosition().x == doctest::Approx(-400));
    Drag({900, 540}, {1000, 540}, 60);                   // slowly, and not far enough
    Frames(30);
    CHECK(pages.page() == 1);
}

TEST_CASE_FIXTURE(Player, "a clip moves widgets, loops and reports its events")
{
    SceneObject& screen = Show(R"({"children": [{"name": "a", "Image": {}}], "ClipPlayer": {"clips": [
        {"name": "in", "tracks": [{"target": "a", "property": "x", "keys": [[0, 0], [1, 100]]},
                                  {"target": "a", "property": "alpha", "keys": [[0.5, 0], [1, 1]]}],
         "events": [{"time": 0.5, "call": "half"}, {"time": 1, "call": "end"}]},
        {"name": "blink", "loop": true, "length": 0.2, "tracks": [{"target": "a", "property": "scale", "keys": [[0, 1], [0.2, 2]]}]}]}})");
    ClipPlayer& player = *screen.Get<ClipPlayer>();
    const SceneObject& a = *screen.Find("a");
    std::string events;
    player.happened.Add([&events](const std::string& name) { events += name + " "; });
    player.ended.Add([&events] { events += "ended "; });
    CHECK_FALSE(player.Play("out"));
    REQUIRE(player.Play("in"));
    // 38 frames are 0.76 seconds: x is at 76 of 100, and alpha, whose keys start at 0.5, at (0.76
    // - 0.5) / 0.5 = 0.52.
    Frames(38);
    CHECK(a.Get<RectTransform>()->anchoredPosition().x == doctest::Approx(76));
    CHECK(a.Get<Graphic>()->color().a == doctest::Approx(0.52));
    CHECK(events == "half ");
    // Now 1.16 seconds have passed, more than the clip's length of 1. The event at its very end
    // still comes, and before ended.
    Frames(20);
    CHECK(events == "half end ended ");
    CHECK_FALSE(player.IsPlaying());
    player.Play("blink");
    Frames(25);                                          // half a second: twice around and a half
    CHECK(a.transform().localScale().x == doctest::Approx(1.5));
    player.Sample("in", 0.25f);
    CHECK(a.Get<RectTransform>()->anchoredPosition().x == doctest::Approx(25));
}
