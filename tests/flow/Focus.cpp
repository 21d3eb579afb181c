// Where keys and gamepad act while screens come and go.
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"
#include "flow/GameUI.h"
#include "flow/NavigationHistoryManager.h"
#include "flow/UIModalWindowContext.h"
#include "engine/ui/Player.h"
#include <doctest/doctest.h>
#include <list>

namespace
{
// Order and fullness are plain fields that Make sets once the context exists, so one class can
// stand for a top bar, a modal window or a full screen.
struct MenuPanel : BaseContext
{
    ContextPreferredOrder order = ContextPreferredOrder::Default;
    bool isFull = false;

    ContextPreferredOrder preferredDisplayOrder() const override { return order; }
    bool shouldPauseMainRender() const override { return isFull; }
};

// Adds up the steps, so an unheard key leaves 0 and one page forward leaves 1.
struct CountedTabs : Component, IPageTurner
{
    int tab = 0;
    void TurnPage(int step) override { tab += step; }
};

// Builds screens from layout text and works them with fed input. What the focus reports is
// gathered in pressed as widget names, each followed by a space and refused ones led by an
// exclamation mark. Pressed() hands the text over and empties it, so a check sees what came since
// the last one.
struct Menus : Player
{
    static constexpr int gamepad = 77;
    ContextOwner screens{canvas->object().Add<RootCanvas>()};
    // A list, because Make hands out pointers to its elements as screen types, and a growing
    // vector would move them.
    std::list<ScreenClass> classes;
    std::string pressed;
    Subscription heard = Focus::Acted().Subscribe([this](MenuAction action, SceneObject* widget)
    {
        if (action == MenuAction::Pressed || action == MenuAction::Refused)
            pressed += (action == MenuAction::Refused ? "!" : "") + widget->name + " ";
    });

    Menus()
    {
        NewObject("navigation").Add<NavigationHistoryManager>();
        ContextOwner::SetCurrent(&screens);
        FeedInput({.kind = Kind::DeviceAdded, .device = gamepad, .control = "pad"});
    }
    ~Menus()
    {
        // The body of the destructor runs before the members go, so the screens are cleared while
        // their classes and the canvas still exist.
        screens.ClearAll();
        FeedInput({.kind = Kind::DeviceRemoved, .device = gamepad});
    }

    ScreenType Make(const std::string& children, ContextPreferredOrder order = {}, bool isFull = false)
    {
        // Static, so that the lambda can read it without a capture. The next Make overwrites it,
        // which is why the screen is built at once by Preload: a later build would get another
        // screen's layout.
        static std::string layout;
        layout = R"({"anchor": "fill", "children": [)" + children + "]}";
        const ScreenType type = &classes.emplace_back(typeid(MenuPanel), [](SceneObject& parent) -> BaseContext&
        {
            return Instantiate(*ReadLayout(layout, "test"), &parent).Add<MenuPanel>();
        });
        screens.Preload(type);
        auto& panel = static_cast<MenuPanel&>(*screens.GetContextByType(type));
        panel.order = order;
        panel.isFull = isFull;
        return type;
    }

    // The text in more is pasted in behind the position, so it has to begin with a comma to
    // continue the JSON object.
    static std::string At(const char* name, int x, int y, const char* more = "")
    {
        return fmt::format(R"({{"name": "{}", "style": "button", "position": [{}, {}] {}}})", name, x, y, more);
    }

    void ShowHub()                                     // three contexts that are one screen to the player
    {
        screens.Push(Make(At("coins", 0, 480, R"(, "TopBar": {})"), ContextPreferredOrder::AlwaysOnTop));
        screens.Push(Make(At("paint", -400, 0) + "," + At("start", 0, 0, R"(, "FirstFocus": {})") + "," + At("sell", 500, 0)));
        screens.Push(Make(At("map", 0, -400)));
        screens.MakeCurrentSetupUnescapable();
        Frame();
    }

    SceneObject& Widget(const char* name) { return *canvas->object().FindInChildren(name); }
    std::string Focused() const { return Focus::Get() ? Focus::Get()->name : "none"; }
    std::string Pressed() { return std::exchange(pressed, ""); }
    // Value 1 and then 0, with a frame after each, make one whole stroke; without the 0 the button
    // would stay held through the following steps.
    void Pad(const char* button)
    {
        if (std::string_view(button) == "buttonSouth")
            LookAtFocus();
        for (const float value : {1.0f, 0.0f})
        {
            FeedInput({.kind = Kind::Key, .device = gamepad, .control = button, .value = {value, 0}});
            Frame();
        }
    }
};
}

TEST_CASE_FIXTURE(Menus, "contexts side by side are one screen with one ring")
{
    ShowHub();
    CHECK(Focused() == "start");
    // Arrows go by place, with coins at height 480, start at 0 and map at -400. Tab leaves map for
    // the top bar, and a second Tab returns to map, not to start with its FirstFocus.
    const struct { const char* key; const char* then; } moves[] = {
        {"downArrow", "map"}, {"tab", "coins"}, {"tab", "map"}, {"upArrow", "start"}, {"upArrow", "coins"}, {"downArrow", "start"}};
    for (const auto& move : moves)
    {
        Type(move.key);
        CHECK(Focused() == move.then);
        // Counted over the whole canvas: a ring left behind in the context that the focus came
        // from would make it 2.
        CHECK(std::ranges::count(canvas->object().GetAllInChildren<Graphic>(), "focus", [](Graphic* g) { return g->object().name; }) == 1);
    }
    Pad("select");
    CHECK(Focused() == "coins");
    CHECK(Focus::LastDevice() == MenuDevice::Gamepad);
    // Moving the mouse over a button is enough to take the focus, without a click.
    Move(PlaceOf(Widget("sell")));
    CHECK(Focused() == "sell");
    CHECK(Focus::LastDevice() == MenuDevice::Mouse);

    // With sell at 500, start is 500 away and paint, which comes first in the layout, 900. The tap
    // on the disabled button still counts as refused, hence the exclamation mark.
    Widget("sell").Get<Button>()->SetInteractable(false);
    Tap(Widget("sell"));
    CHECK(Focused() == "start");                       // the nearest, not the first
    CHECK(Pressed() == "!sell ");
}

TEST_CASE_FIXTURE(Menus, "the top bar lies above the other controls, and beside none")
{
    // The bar's button stands 1200 to the right of both kits, yet Right stays on either kit and
    // Left stays on coins. Up from kit and Down from coins do cross over.
    screens.Push(Make(At("coins", 600, 480, R"(, "TopBar": {})"), ContextPreferredOrder::AlwaysOnTop));
    screens.Push(Make(At("kit", -600, 100) + "," + At("nextKit", -600, -100)));
    Frame();
    const struct { const char* key; const char* then; } moves[] = {
        {"rightArrow", "kit"}, {"downArrow", "nextKit"}, {"rightArrow", "nextKit"}, {"upArrow", "kit"}, {"upArrow", "coins"},
        {"leftArrow", "coins"}, {"downArrow", "kit"}};
    for (const auto& move : moves)
    {
        Type(move.key);
        CHECK(Focused() == move.then);
    }
}

TEST_CASE_FIXTURE(Menus, "what opens or is uncovered takes no press at first, and what was there all the time always does")
{
    // Gives the player 0.4 s and one more frame, after which a newly opened or uncovered screen is
    // expected to take presses.
    const auto look = [this]
    {
        Frame(0.4);
        Frame();
    };
    ShowHub();
    look();
    isHasty = true;
    // One press each by mouse, keyboard and gamepad. A name given three times means that all three
    // got through, an empty string that all were held back.
    const auto pressAll = [&]
    {
        Tap(Widget("start"));
        Type("enter");
        Pad("buttonSouth");
        return Pressed();
    };
    CHECK(pressAll() == "start start start ");

    // The new button lies at 0, 0, exactly over start, so a tap meant for start lands on it. That
    // is the mistake which the waiting time prevents.
    screens.Push(Make(At("yes", 0, 0), ContextPreferredOrder::ModalWindow));
    Frame();
    CHECK(pressAll() == "");
    look();
    CHECK(pressAll() == "yes yes yes ");
    screens.Pop();
    Frame();
    CHECK(pressAll() == "");
    Type("leftArrow");                                 // at once, as ever
    CHECK(Focused() == "paint");
    Type("rightArrow");
    look();
    CHECK(pressAll() == "start start start ");

    // It lies exactly over sell and away from start. After it is hidden, start takes presses at
    // once, while sell, just uncovered, has to wait.
    const ScreenType notice = Make(At("notice", 500, 0));              // it covers only what lies under it
    screens.Push(notice);
    Frame();
    screens.Hide(notice);
    CHECK(pressAll() == "start start start ");
    Tap(Widget("sell"));
    CHECK(Pressed() == "");

    for (const char* name : {"start", "paint"})
        Widget(name).Get<Button>()->isCostly = true;
    Frame(0.8);
    Frame();
    // A costly button takes the first of three quick presses and drops the two that follow.
    CHECK(pressAll() == "start ");
    // An ignored press starts the wait anew: the five rounds last 3 s in total and nothing gets
    // through, although a pause of 0.8 s without presses is enough before and after this loop.
    for (int i = 0; i < 5; ++i)
    {
        Frame(0.6);                                    // he presses on, because nothing happens
        CHECK(pressAll() == "");
    }
    Type("leftArrow");
    Type("enter");
    CHECK(Pressed() == "paint ");                      // whoever moves has looked
    Type("rightArrow");
    Frame(0.8);
    Frame();
    CHECK(pressAll() == "start ");

    screens.Push(Make(At("no", 0, 0), ContextPreferredOrder::ModalWindow));
    // The frame is longer than the 0.4 s of look, and still the tap is dropped: time that passes
    // while the screen opens does not count as time to look at it.
    Frame(0.5);                                        // so long does it take to come, and the second click of two waits meanwhile
    Tap(Widget("no"));
    CHECK(Pressed() == "");
}

TEST_CASE_FIXTURE(Menus, "what comes on top takes the keys, and gives them back")
{
    ShowHub();
    CountedTabs& tabs = Widget("paint").Add<CountedTabs>();
    Type("leftArrow");
    // Doctest runs the body again with a fresh fixture for each subcase, so one cover at a time
    // lies over the hub. Where it has no button, expected stays empty: Enter must reach nobody,
    // and not fall through to paint.
    std::optional<InterfaceLock> lock;
    std::string expected;
    SUBCASE("a full screen without a background") { screens.Push(Make(At("buy", 600, 200), {}, true)); expected = "buy "; }
    SUBCASE("a background") { screens.Push(Make(R"({"anchor": "fill", "Image": {}},)" + At("buy", 600, 200))); expected = "buy "; }
    SUBCASE("a screen alone") { screens.HideStackAndPush(Make(At("buy", 600, 200))); expected = "buy "; }
    SUBCASE("a window without buttons") { screens.Push(Make("", ContextPreferredOrder::ModalWindow)); }
    SUBCASE("a lock") { lock = GameUI::LockWithUI(); }
    // The arrows try to walk off into the hub, the letter tries to turn its page, and Enter shows
    // who has the focus after that.
    for (const char* key : {"leftArrow", "downArrow", "e", "enter"})
        Type(key);
    CHECK(Pressed() == expected);
    CHECK(tabs.tab == 0);

    // Ends whichever cover the subcase made. The focus has to be back on paint, where Left had put
    // it, and not on start, although start has FirstFocus.
    lock ? lock.reset() : screens.Pop();
    Type("enter");
    Pad("rightShoulder");
    CHECK(Pressed() == "paint ");
    CHECK(tabs.tab == 1);
}

TEST_CASE_FIXTURE(Menus, "a button that is off while its press is worked on keeps the focus")
{
    ShowHub();
    Button& start = *Widget("start").Get<Button>();
    std::optional<InterfaceLock> lock;
    // Stands for a press that sets off some work: in the middle of the event the button goes off
    // and the interface is locked. Elsewhere a disabled button loses the focus to its neighbour
    // when tapped; here the player must find himself on the same button when the work is done.
    const Subscription pressing = Focus::Acted().Subscribe([&](MenuAction action, SceneObject*)
    {
        if (action != MenuAction::Pressed)
            return;
        start.SetInteractable(false);
        lock = GameUI::Lock();
    });
    SUBCASE("by a key") { Type("enter"); }
    SUBCASE("by the mouse") { Tap(Widget("start")); }
    Frames(3);
    CHECK(Focused() == "start");
    start.SetInteractable(true);
    lock.reset();
    Frames(3);
    CHECK(Focused() == "start");
}

TEST_CASE_FIXTURE(Menus, "a dialog over a race takes Enter; the race's own buttons never do")
{
    // NoFocus keeps Enter away from this button. Of the three strokes the first finds nothing, the
    // second presses the dialog's ok and closes it, and the third finds nothing again, so ok is
    // heard once.
    screens.Push(Make(At("pause", 0, 400, R"(, "NoFocus": {})")));
    Type("enter");
    UIModalWindowContext::ShowLocalized("Fuel", "Buy some?", "Buy", "No");
    Type("enter");
    Type("enter");
    CHECK(Pressed() == "ok ");
}

TEST_CASE_FIXTURE(Menus, "a held arrow runs down a list to its end before it leaves it")
{
    screens.Push(Make(R"({"name": "list", "style": "list", "size": [400, 300]},)" + At("below", 0, -200)));
    for (int i = 0; i < 20; ++i)
        NewWidget("button", Widget("content"), std::to_string(i));
    Focus::Set(&Widget("0"));
    Frames(2);
    CHECK(Widget("scrollBar").activeSelf());
    Hold("downArrow");
    // The limit of 200 frames lets a list that does not move on fail the check instead of hanging
    // the test.
    for (int frame = 0; frame < 200 && Focused() != "19"; ++frame)
        Frame();
    LetGo("downArrow");
    Frames(12);
    CHECK(Focused() == "19");
    // The list stands in the middle of the screen, at 540, and half its height of 300 is 150, so
    // the last button must have been scrolled into the visible part.
    CHECK(std::abs(PlaceOf(Widget("19")).y - 540) < 150);
    Type("downArrow");
    CHECK(Focused() == "below");
}

TEST_CASE_FIXTURE(Menus, "a long text scrolls by keys, pages turn whole, and a long dropdown opens at its choice")
{
    SUBCASE("text")
    {
        screens.Push(Make(R"({"name": "rules", "style": "longText", "size": [400, 200]},)" + At("close", 0, -200)));
        // Twenty line breaks make 21 lines, more than the view can hold. Its position runs from 1
        // at the top to 0 at the end, so a value under 0.9 shows that the page went down.
        Widget("text").Get<Text>()->SetText("a" + std::string(20, '\n') + "z");
        Frames(3);
        const ScrollView& view = *Widget("rules").Get<ScrollView>();
        Type("pageDown");
        Frames(8);
        CHECK(view.normalizedPosition().y < 0.9f);
        Type("upArrow");
        CHECK(Focused() == "rules");
        // One long stroke does two things in order: it scrolls the text to its end, and then it
        // moves the focus on to close.
        Hold("downArrow");
        Frames(120);
        LetGo("downArrow");
        CHECK(view.normalizedPosition().y == doctest::Approx(0));
        CHECK(Focused() == "close");
    }
    SUBCASE("pages")
    {
        // Content 1200 wide in a view of 400 makes three pages. A turn of the wheel and a stroke
        // of the key must each stop with the next page's middle at 960, the middle of the screen,
        // and not between two pages.
        screens.Push(Make(R"({"size": [400, 200], "Image": {}, "ScrollView": {"pages": true, "horizontal": true, "vertical": false},
            "children": [{"name": "content", "anchor": "left", "size": [1200, 200], "HorizontalLayout": {}, "children": [
                {"size": [400, 200]}, {"name": "second", "size": [400, 200]}, {"name": "third", "size": [400, 200]}]}]})"));
        Move({960, 540});
        FeedInput({.kind = Kind::Scroll, .value = {0, -1}});
        Frames(20);
        CHECK(PlaceOf(Widget("second")).x == doctest::Approx(960));
        Type("e");
        Frames(20);
        CHECK(PlaceOf(Widget("third")).x == doctest::Approx(960));
    }
    SUBCASE("dropdown")
    {
        screens.Push(Make(R"({"name": "sizes", "style": "dropdown"})"));
        Dropdown& sizes = *Widget("sizes").Get<Dropdown>();
        sizes.SetOptions(std::vector<std::string>(60, "size"));
        sizes.SetValue(40);
        Frame();
        Tap(Widget("sizes"));
        // Asks what is drawn at the place of the focused option. It is option 40 itself only if
        // the opened list has scrolled there; otherwise something else or nothing would lie at
        // that point.
        CHECK(GraphicAt(PlaceOf(*Focus::Get()))->object().SiblingIndex() == 40);
    }
}

TEST_CASE_FIXTURE(Menus, "a gamepad writes in both alphabets")
{
    screens.Push(Make(R"({"name": "name", "style": "inputField"})"));
    const InputField& field = *Widget("name").Get<InputField>();
    // The first stroke begins the writing and the second writes q. After a step to the right
    // another letter is written, West deletes it and North adds the space.
    for (const char* button : {"buttonSouth", "buttonSouth", "dpad/right", "buttonSouth", "buttonWest", "buttonNorth"})
        Pad(button);
    CHECK(field.text() == "q ");
    // The first two keys switch the letters and their case, so that key12 writes a Cyrillic
    // capital. The last one ends the writing and gives the focus back to the field.
    for (const char* key : {"alphabet", "capitals", "key12", "done"})
    {
        Focus::Set(&Widget(key));
        Pad("buttonSouth");
    }
    CHECK(field.text() == "q Й");
    CHECK_FALSE(field.IsEditing());
    CHECK(Focused() == "name");
    CHECK(log == "");
}

TEST_CASE_FIXTURE(Menus, "a text of several lines wraps, and the cursor goes up and down in it")
{
    screens.Push(Make(R"({"name": "report", "style": "textArea", "size": [260, 200]})"));
    const InputField& field = *Widget("report").Get<InputField>();
    Type("enter");                                     // begins, and is no new line yet
    Write("one");
    Type("enter");
    Write("wheels wheels wheels");
    // The drawn text holds the breaks made by wrapping; the field's own text, checked at the end,
    // holds just the one that was typed.
    CHECK(Widget("text").Get<Text>()->text() == "one\nwheels wheels\nwheels");
    // The cursor stands at the end of the third drawn line, so two strokes lead to the first one.
    // That line is shorter, so the cursor stops at its end and the mark is written behind "one".
    Type("upArrow");
    Type("upArrow");
    Write("!");
    Type("escape");
    CHECK(field.text() == "one!\nwheels wheels wheels");
    CHECK_FALSE(field.IsEditing());
}
