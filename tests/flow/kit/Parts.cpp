// The parts of the kit in the running game, under a player's keys.
#include "engine/render/Texture.h"
#include "engine/ui/Mask.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/Game.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "flow/kit/Kit.h"
#include "foundation/Numbers.h"
#include "playtester/Widgets.h"

namespace
{
// A running game with helpers to put one part on the screen or open a sample screen, and to read
// the words on it.
struct KitGame : Game
{
    using Game::Game;
    ScreenSample sample;

    // On top of everything else.
    template<class Part>
    Part& Show(const std::string& widget)
    {
        // The part is wrapped in a dimmed layer of its own, which becomes a new child of the root
        // canvas.
        const auto layout = ReadLayout(R"({"style": "dimmed", "children": [)" + widget + "]}", "test");
        // The true also finds a part that is switched off, as the tab bar below is at first.
        return *Instantiate(*layout, &RootCanvas::instance->object()).GetInChildren<Part>(true);
    }

    void Open(std::string_view name)
    {
        // A name that no entry has opens nothing.
        for (const ScreenSampleEntry* entry : ScreenSampleEntry::All())
            if (entry->name == name)
                entry->open(sample);
        Run(1);
    }

    // The name has to exist on the canvas, since the result is used without a check.
    static SceneObject& Widget(const char* name) { return *RootCanvas::instance->object().FindInChildren(name); }
    static std::string Words(const Component& part, const char* name) { return part.object().FindInChildren(name)->Get<Text>()->text(); }
};

// Strings the reported indexes together, so tabs 2, 0 and 2 are heard as "202".
struct TabListener : Component
{
    std::string heard;
    void Hear(int index) { heard += std::to_string(index); }
};

void FillWithNames(ItemList& list, std::vector<std::string> names)
{
    list.Fill<ListRow>(names, [](ListRow& row, const std::string& name) { row.Set(name); });
}
}

// The layout knows the method by its name alone, and this makes Hear reachable under it.
HANDLERS(TabListener, HANDLER(Hear));

TEST_CASE_FIXTURE(KitGame, "a list that is filled again keeps the focus, or gives it to its last row")
{
    auto& list = Show<ItemList>(R"({"style": "itemList", "content/children": [{"style": "listRow"}]})");
    FillWithNames(list, {"a", "b", "c", "d"});
    Run(0.1f);
    list.FocusRow(2);
    // The focus stays with the index, not the name: row 2 was "c" and is now "g".
    FillWithNames(list, {"e", "f", "g", "h", "i"});
    Run(0.1f);
    CHECK(list.focusedIndex() == 2);
    CHECK(Words(*Focus::Get()->Get<ListRow>(), "rowName") == "g");

    // Two rows have no index 2, so the focus moves to the last one, 1, and the surplus rows are
    // gone.
    FillWithNames(list, {"j", "k"});
    Run(0.1f);
    CHECK(list.focusedIndex() == 1);
    CHECK(list.object().GetAllInChildren<ListRow>().size() == 2);
}

TEST_CASE_FIXTURE(KitGame, "a list is never blank")
{
    auto& list = Show<ItemList>(R"({"style": "itemList", "content/children": [{"style": "listRow"}]})");
    // Gives an empty string while no status panel is shown.
    const auto status = [&] { return list.object().GetInChildren<StatusPanel>() ? Words(list, "statusTitle") : ""; };
    list.ShowLoading();
    CHECK(status() == "Loading");
    FillWithNames(list, {"a"});
    CHECK(status() == "");
    // The row from the last fill has to make way for the message, and an empty fill brings a
    // message of its own.
    list.ShowOffline();
    CHECK(status() == "No connection");
    CHECK(!list.object().GetInChildren<ListRow>());
    FillWithNames(list, {});
    CHECK(status() == "Nothing here yet");
}

TEST_CASE_FIXTURE(KitGame, "the sample screen sells what can be paid, and explains what cannot")
{
    Open("UIKitSampleContext.Parts");
    auto& list = *Widget("parts").Get<ItemList>();
    const Text& price = *Widget("buy").FindInChildren("priceAmount")->Get<Text>();
    // This part costs more than the purse holds, so its price has the colour of a loss. Buying
    // opens a dialog, and the Enter that answers it sells nothing: there are still five parts.
    Press("part4");
    CHECK(price.color() == StyleColor("loss"));
    Focus::Set(&Widget("buy"));
    Type("enter");
    REQUIRE(ContextOwner::current()->IsActive<UIModalWindowContext>());
    Type("enter");
    CHECK(list.count() == 5);

    Press("part1");
    CHECK(price.color() == StyleColor("text"));
    Focus::Set(&Widget("buy"));
    Type("enter");
    Type("enter");                                     // while the dialog still slides in
    Run(1);
    CHECK(list.count() == 4);
    // The refused purchase has cost nothing, so the price of 2400 comes off the full 12000, and
    // 9600 are left.
    CHECK(Widget("purse").Get<Text>()->text().ends_with(FormatCash(12000 - 2400)));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(KitGame, "a number counts to its last digit, also in a pause")
{
    auto& number = Show<CountingText>(R"({"style": "value", "CountingText": {}})");
    const Text& text = *number.Get<Text>();
    // The scale of 0 stops game time, so the number has to count by real time.
    Time::SetTimeScale(0);
    // Close to the limit of an int and finer than a float can hold, which would make it 2 000 000
    // 000. The last digit thus shows whether the count ends on the exact value.
    number.Set(1'999'999'999);
    Run(0.1f);
    CHECK(text.text() != "0");
    CHECK(text.text() != FormatCash(1'999'999'999));
    Run(0.4f);
    CHECK(text.text() == FormatCash(1'999'999'999));
    // The time scale is shared, so it goes back to 1 for the tests that follow.
    Time::SetTimeScale(1);
}

TEST_CASE_FIXTURE(KitGame, "a countdown runs by itself and ends once")
{
    auto& countdown = Show<CountdownChip>(R"({"style": "countdown"})");
    // Parts of a second round up, so 0.2 shows one second. Exactly an hour still has its seconds;
    // 3700 s, beyond it, drop the last 40. A time that has passed reads "Ready".
    const std::pair<double, const char*> cases[] = {{0.2, "00:01"}, {252, "04:12"}, {3600, "01:00:00"}, {3700, "1h 1m"}, {-5, "Ready"}};
    for (const auto& c : cases)
    {
        countdown.SetSecondsLeft(c.first);
        CHECK_MESSAGE(Words(countdown, "countdownText").ends_with(c.second), c.first);
    }
    int ends = 0;
    countdown.ended.Add([&] { ++ends; });
    countdown.SetSecondsLeft(2);
    Run(1.9f);
    CHECK(ends == 0);
    // By now 3.9 s have gone by for a countdown of 2, and the end has still been told just once.
    Run(2);
    CHECK(ends == 1);
}

TEST_CASE_FIXTURE(KitGame, "a price is never written over its word")
{
    auto& button = Show<PriceButton>(R"({"style": "priceButton", "size": [400, 80], "label/Text": {"text": "Buy"}})");
    for (const int amount : {5, 1'250'000})
    {
        button.SetPrice(ShownPrice::Coins(amount));
        const auto corners = [&](const char* name) { return RectOf(*button.object().FindInChildren(name)).WorldCorners(); };
        const Text& text = *button.object().FindInChildren("priceAmount")->Get<Text>();
        // Corner 2 is at the right and corner 0 at the left, so the word has to end before the
        // well of the price begins.
        CHECK(corners("label")[2].x <= corners("priceWell")[0].x);
        // The amount is written up to its right edge, so its text starts one text width before
        // that edge, and the icon has to end there.
        CHECK(corners("priceIcon")[2].x <= corners("priceAmount")[2].x - text.PreferredSize().x);
    }
}

TEST_CASE_FIXTURE(KitGame, "tabs tell what the player chose, with any device, and mark only that one")
{
    // The bar starts switched off, so that the tabs, the selection and the listener are in place
    // before it runs.
    auto& bar = Show<TabBar>(R"({"style": "tabBar", "active": false, "TabBar": {"onChange": "Hear"}})");
    const TabListener& listener = bar.object().Add<TabListener>();
    // Gives the words of the marked tab, or "not one" when there are no marks or several.
    const auto marked = [&] { return FindWidgets("tabMark").size() == 1 ? WordsOn(*Shown("tabMark")->parent()) : "not one"; };
    bar.SetTabs({"a", "b", "c"});
    bar.Select(1);
    bar.object().SetActive(true);
    Run(0.5f);
    CHECK(marked() == "b");

    Press("tab2");
    // The tab is already chosen, so this press is not reported. Nor was Select above, which came
    // from code.
    Press("tab2");
    // The key moves on from the last tab to the first, 2 to 0, and the shoulder button below goes
    // back round to 2.
    Type("e");
    CHECK(marked() == "a");
    CHECK(Focus::Get() == Shown("tab0"));
    Pad("leftShoulder");
    CHECK(bar.selected() == 2);
    // Tab 2 no longer exists, so the mark goes to the last one, and the listener hears nothing of
    // it.
    bar.SetTabs({"d", "e"});
    CHECK(marked() == "e");
    CHECK(listener.heard == "202");
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(KitGame, "key hints show the device that was used last")
{
    auto& hints = Show<KeyHints>(R"({"style": "keyHints", "KeyHints": {"hints": [{"key": "NextPage", "text": "#ui_buy"}]}})");
    Pad("dpad/down");
    CHECK(WordsOn(hints.object()) == "RB Buy");
    Type("downArrow");
    CHECK(WordsOn(hints.object()) == "E Buy");
    hints.Set({{MenuKey::Back}});
    CHECK(WordsOn(hints.object()) == "Esc Back");
}

TEST_CASE("a window of any shape has room for a whole screen")
{
    // The room is at least 1920 by 1080, and the longer side grows with the window's shape. 1024 x
    // 768 is scaled by 1.875 to 1920 x 1440, and 1680 x 720 by 1.5 to 2520 x 1080.
    const struct { int width, height; Vector2 room; } cases[] = {
        {1280, 720, {1920, 1080}}, {1024, 768, {1920, 1440}}, {1680, 720, {2520, 1080}}, {600, 800, {1920, 2560}}};
    for (const auto& c : cases)
    {
        INFO(c.width);
        const Game game({.width = c.width, .height = c.height});
        CHECK(glm::distance(RectOf(*RootCanvas::instance).size(), c.room) < 1);
    }
}

TEST_CASE("the graphics card greys a picture, and cuts it out by a mask")
{
    KitGame game({.display = Display::Pictures, .width = 192, .height = 108});
    auto& mask = game.Show<UIMaskEffect>(R"({"anchor": "fill", "Image": {"color": "#0000FF"}, "children": [
        {"name": "red", "anchor": "fill", "Image": {"color": "#FF0000"}, "UIMaskEffect": {}},
        {"name": "stencil", "anchor": [0, 0, 0.5, 1]}]})");
    game.Run(0.5f);                                    // it fades in
    // Pixels lie row by row, 192 to a row, and this reads row 50. A new picture is taken at each
    // call, so changes made in between are seen.
    const auto colorAt = [&](int x) { return game.Look().pixels[size_t(50 * 192 + x)]; };
    const Color32 stripes[] = {{255, 255, 255, 0}, {255, 255, 255, 255}}, red{255, 0, 0}, blue{0, 0, 255};
    // The mask has two texels, clear on the left and opaque on the right. Point filtering keeps
    // the edge between them sharp.
    mask.maskTexture = std::make_shared<Texture>(2, 1, TextureOptions{.filter = TextureFilter::Point}, std::as_bytes(std::span(stripes)));
    mask.maskRectTransform = RectOf(KitGame::Widget("stencil"));
    // The stencil spans x from 0 to 95, so its clear half ends at 47: at 24 the blue behind shows
    // through, at 72 the red stays. Stretched to the full width, the clear half reaches 95 and
    // takes in 72.
    CHECK(colorAt(24) == blue);
    CHECK(colorAt(72) == red);
    mask.maskRectTransform->SetAnchors({0, 0}, {1, 1});
    CHECK(colorAt(72) == blue);

    mask.Get<Image>()->greyed = true;
    // 150 lies in the opaque half, so this is the red picture, now with equal channels; above zero
    // rules out plain black.
    const Color32 grey = colorAt(150);
    CHECK((grey.r == grey.g && grey.g == grey.b && grey.r > 0));
}
