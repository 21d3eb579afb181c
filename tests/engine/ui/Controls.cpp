/*
 * Plays the user on controls built from short JSON layouts: the cases tap, drag, press keys and
 * type through the Player fixture, then check values, focus and the calls that came of it.
 * Handlers and listeners append words to one shared string, and Happened returns and empties it,
 * so a check sees the order of calls since the last reading. Nothing empties it between cases, so
 * a case has to read what it caused before it ends. Shop supplies the methods that layouts call by
 * name.
 */
#include "engine/ui/Player.h"
#include "engine/device/Clipboard.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include <doctest/doctest.h>

namespace
{
std::string happened;

std::string Happened()
{
    return std::exchange(happened, {});
}

// Text in a layout arrives as the method's own parameter type: OpenTab(3) brings the number 3,
// Show(golf) the string golf.
class Shop : public Component                            // has what the layouts below call
{
private:
    DESCRIBED;
    void Close() { happened += "close "; }
    void OpenTab(int index) { happened += fmt::format("tab {} ", index); }
    void Show(const std::string& car) { happened += "show " + car + " "; }
};
}

HANDLERS(Shop, HANDLER(Close), HANDLER(OpenTab), HANDLER(Show));

TEST_CASE_FIXTURE(Player, "a button calls the layout's handlers, then the code's; a click can be intercepted and given back")
{
    // The raw string needs the json delimiter because the layout itself contains )" after
    // OpenTab(3), which would end a plain raw string.
    SceneObject& screen = Show(R"json({"children": [
        {"name": "a", "style": "button", "Button": {"onClick": ["OpenTab(3)", "Show(golf)"]}},
        {"name": "b", "position": [0, 200], "style": "button", "Button": {"onClick": "Nothing"}}]})json");
    // Added after the layout is shown, so the handlers have to be found later than that.
    screen.Add<Shop>();
    Button& button = *screen.Find("a")->Get<Button>();
    button.clicked.Add([] { happened += "code "; });
    Tap(button.object());
    CHECK(Happened() == "tab 3 show golf code ");

    button.Intercept([] { happened += "instead "; });
    Tap(button.object());
    // Runs what the interceptor held back, the layout's handlers and the code's listener, although
    // the button is still intercepted. After GiveBack an ordinary click does the same, hence the
    // two equal runs in the check.
    button.CallHandlers();
    button.GiveBack();
    button.Click();
    CHECK(Happened() == "instead tab 3 show golf code tab 3 show golf code ");

    SceneObject& copy = Instantiate(screen, &canvas->object());
    copy.Find("a")->Get<Button>()->Click();              // the copy calls its own screen
    // The word "code" is missing because a listener added in code doesn't go along with the copy.
    CHECK(Happened() == "tab 3 show golf ");
    DestroyNow(copy);

    button.SetInteractable(false);
    Tap(PlaceOf(button.object()));
    CHECK(Happened() == "");
    screen.Find("b")->Get<Button>()->Click();
    CHECK(log.find("'Nothing'") != std::string::npos);
}

TEST_CASE_FIXTURE(Player, "a disabled button looks and acts like one, and a coloured one keeps its colour")
{
    Button& button = *Show(R"({"style": "button", "anchor": "top left", "Image": {"color": "#FF0000"}})").Get<Button>();
    const Vector2 middle = PlaceOf(button.object());
    Graphic& graphic = *button.Get<Graphic>();
    const Color red = graphic.color();
    Press(PlaceOf(button.object()));
    CHECK(graphic.color() != red);
    CHECK(button.transform().localScale().x < 1);
    CHECK(Distance(PlaceOf(button.object()), middle) < 0.01f);   // it shrinks on the spot
    Release(PlaceOf(button.object()));
    // The pointer leaves and 20 frames pass, time enough for colour and scale to return exactly to
    // where they began.
    Move({0, 0});
    Frames(20);
    CHECK(graphic.color() == red);
    CHECK(button.transform().localScale().x == 1);
    graphic.SetColor({0, 1, 0, 1});                      // by the game, meanwhile
    button.SetInteractable(false);
    // Disabling fades the group and leaves the graphic's colour alone, so a colour set by the game
    // survives it.
    CHECK(button.Get<CanvasGroup>()->alpha < 1);
    button.SetInteractable(true);
    CHECK(button.Get<CanvasGroup>()->alpha == 1);
    CHECK(graphic.color() == Color{0, 1, 0, 1});
}

TEST_CASE_FIXTURE(Player, "one toggle of a group is on")
{
    SceneObject& screen = Show(R"({"ToggleGroup": {}, "VerticalLayout": {}, "size": [400, 300], "children": [
        {"name": "a", "style": "toggle", "Toggle": {"isOn": true}}, {"name": "b", "style": "toggle"}, {"name": "c", "style": "toggle"}]})");
    const ToggleGroup& group = *screen.Get<ToggleGroup>();
    const auto selected = [&] { return group.Selected() ? group.Selected()->object().name : "none"; };
    for (Toggle* toggle : group.Toggles())
        toggle->changed.Add([toggle](bool on) { happened += toggle->object().name + (on ? "+" : "-"); });
    CHECK(selected() == "a");
    Tap(*screen.Find("b"));
    CHECK(selected() == "b");
    CHECK(Happened() == "a-b+");
    Tap(*screen.Find("b"));                              // the last one stays
    CHECK(selected() == "b");
    // Goes past the rule that the last one stays on, and still reports it. The check below also
    // shows that the second tap on b reported nothing.
    screen.Get<ToggleGroup>()->SetAllOff();
    CHECK(selected() == "none");
    CHECK(Happened() == "b-");
}

TEST_CASE_FIXTURE(Player, "a slider follows a finger and the arrow keys")
{
    SceneObject& screen = Show(R"({"name": "s", "style": "slider", "size": [400, 60], "Slider": {"min": 10, "max": 20, "wholeNumbers": true, "value": 12}})");
    Slider& slider = *screen.Get<Slider>();
    CHECK(slider.value() == 12);
    // The slider is 400 wide around 960, so 100 right of the middle is about three quarters of the
    // way: near 17.5, which whole numbers turn into 18.
    Tap({960 + 100, 540});
    CHECK(slider.value() == 18);
    // The finger ends far beyond the left end, and the value is held at the minimum.
    Drag({960, 540}, {960 - 900, 540});
    CHECK(slider.value() == 10);
    CHECK(screen.FindInChildren("fill")->Get<RectTransform>()->size().x == 0);
    Type("rightArrow");
    CHECK(slider.value() == 11);
    slider.SetRange(15, 30);
    CHECK(slider.value() == 15);
}

TEST_CASE_FIXTURE(Player, "a dropdown opens in front, and closes by a choice, a press beside it and the back key")
{
    SceneObject& screen = Show(R"({"style": "dropdown", "anchor": "bottom", "position": [0, 20], "Dropdown": {"options": ["Low", "Middle", "High"], "value": 1}})");
    Dropdown& dropdown = *screen.Get<Dropdown>();
    dropdown.changed.Add([](int value) { happened += std::to_string(value); });
    Tap(screen);
    Frame();
    REQUIRE(dropdown.IsOpen());
    // The list hangs below the canvas and not below the dropdown, which lets it lie in front of
    // the other widgets.
    const SceneObject* content = canvas->object().Find("Dropdown List/dropdownList/content");
    REQUIRE(content->children().size() == 3);
    for (const SceneObject* row : content->children())
        CHECK(PlaceOf(*row).y > 92);                     // above the widget: there is no room below
    Tap(*content->children()[2]);
    CHECK(Happened() == "2");
    CHECK(screen.Find("label")->Get<Text>()->text() == "High");

    Tap(screen);
    Tap({10, 1000});
    CHECK_FALSE(dropdown.IsOpen());
    Tap(screen);
    // The key stays down for a frame, so that the test can see the list claim it. Once the key is
    // released, the claim is gone.
    Hold("escape");
    Frame();
    CHECK(Focus::BackWasTaken());
    CHECK_FALSE(dropdown.IsOpen());
    LetGo("escape");
    Frame();
    CHECK_FALSE(Focus::BackWasTaken());
    CHECK(Happened() == "");
    Tap(screen);
    // The list opens with High, row 2, chosen above, so one step up is row 1.
    Type("upArrow");                                     // the chosen row has the focus
    Type("enter");
    CHECK(Happened() == "1");
}

TEST_CASE_FIXTURE(Player, "text is edited by character, with selection and clipboard")
{
    SceneObject& screen = Show(R"({"style": "inputField", "InputField": {"text": "Жук"}})");
    InputField& field = *screen.Get<InputField>();
    field.submitted.Add([](const std::string& text) { happened += text; });
    const auto withShift = [&](const char* key) { Hold("leftShift"); Type(key); LetGo("leftShift"); Frame(); };
    const auto withControl = [&](const char* key) { Hold("leftCtrl"); Type(key); LetGo("leftCtrl"); Frame(); };
    Tap(screen);
    Type("end");
    Type("backspace");
    // These take two, three and four bytes in UTF-8, and the keys below have to step over or
    // delete them whole.
    Write("é€😀");
    CHECK(field.text() == "Жуé€😀");
    Type("leftArrow");
    Type("delete");
    withShift("home");
    CHECK(field.SelectedText() == "Жуé€");
    withControl("c");
    Type("home");
    withControl("v");
    CHECK(field.text() == "Жуé€Жуé€");
    // \xFF never occurs in UTF-8, and \xC3 begins a character whose second byte is missing.
    SetClipboardText("a\nb\xFF\xC3");                    // no line breaks, no broken characters
    withControl("a");
    withControl("v");
    CHECK(field.text() == "ab");
    Type("enter");
    CHECK(Happened() == "ab");
    CHECK_FALSE(field.IsEditing());

    field.characterLimit = 3;
    field.kind = InputKind::Decimal;
    field.SetText(field.text());                         // not his own any more, so he replaces it
    Tap(screen);
    // The kind refuses x, and the limit of 3 characters refuses 5.
    Write("1x.25");
    CHECK(field.text() == "1.2");
    Type("escape");                                      // takes it all back
    CHECK(field.text() == "ab");
}

TEST_CASE_FIXTURE(Player, "a click puts the cursor between the nearest two letters")
{
    SceneObject& screen = Show(R"({"style": "inputField", "size": [400, 80], "InputField": {"text": "Жé€😀w"}})");
    const InputField& field = *screen.Get<InputField>();
    Tap(screen);
    std::vector<size_t> places;
    for (float x = -180; x <= 100; x += 2)
    {
        Tap(PlaceOf(screen) + Vector2(x, 0));
        Hold("leftShift");
        Type("home");
        LetGo("leftShift");
        Frame();
        // The selection runs from the cursor back to the start, so its length in bytes is the
        // cursor's place. Letters of 2, 2, 3, 4 and 1 bytes allow 0, 2, 4, 7, 11 and 12.
        places.push_back(field.SelectedText().size());
    }
    CHECK(std::ranges::is_sorted(places));
    // unique drops equal neighbours only, which is enough once the places are sorted.
    places.erase(std::ranges::unique(places).begin(), places.end());
    CHECK(fmt::format("{}", fmt::join(places, " ")) == "0 2 4 7 11 12");
}

TEST_CASE_FIXTURE(Player, "who types on a framed field sees his letters, and a field of numbers leaves the others alone")
{
    SceneObject& screen = Show(R"({"anchor": "fill", "children": [
        {"name": "field", "style": "inputField", "anchor": "top left", "InputField": {"text": "Guest 7"}, "FirstFocus": {}},
        {"name": "other", "style": "button", "anchor": "bottom left"}]})");
    InputField& field = *screen.GetInChildren<InputField>();
    // Puts the focus on the field without starting to edit. The first letter accepted then starts
    // the editing and replaces 12.
    const auto framed = [&](InputKind kind) -> InputField&
    {
        field.StopEditing();
        field.kind = kind;
        field.SetText("12");
        Focus::Set(&field.object());
        Frame();
        return field;
    };
    framed(InputKind::Any);
    Write("Ж");
    Write("q");                                          // turns pages elsewhere
    CHECK(field.text() == "Жq");
    framed(InputKind::Any);
    // Before editing has begun, backspace clears the whole text and not just one letter.
    Type("backspace");
    CHECK(field.text().empty());
    framed(InputKind::Integer);
    // A letter that the kind refuses doesn't start the editing either; the digit after it does.
    Write("w");
    CHECK_FALSE(field.IsEditing());
    Write("3");
    CHECK(field.text() == "3");
    framed(InputKind::Any);
    Focus::Set(screen.Find("other"));
    Write("!");
    CHECK(field.text() == "12");
}

TEST_CASE_FIXTURE(Player, "the focus moves to the nearest widget that can be reached")
{
    SceneObject& screen = Show(R"({"anchor": "fill", "children": [
        {"name": "a", "style": "button", "anchor": "top left", "position": [100, -100], "Button": {"onClick": "Close"}},
        {"name": "b", "style": "button", "anchor": "top left", "position": [600, -140]},
        {"name": "c", "style": "button", "anchor": "top left", "position": [100, -500]},
        {"name": "off", "style": "button", "anchor": "top left", "position": [100, -300], "Button": {"interactable": false}},
        {"name": "covered", "style": "button", "anchor": "top left", "position": [1200, -100]},
        {"name": "cover", "style": "panel", "anchor": "top right", "size": [800, 400]}]})");
    screen.Add<Shop>();
    const auto focused = [] { return Focus::Get() ? Focus::Get()->name : "none"; };
    CHECK(focused() == "a");
    // The second rightArrow stays on b, since the next button lies under the panel. downArrow
    // passes over the nearer button called off, which is not interactable, and reaches c.
    const struct { const char* key; const char* then; } moves[] = {
        {"rightArrow", "b"}, {"rightArrow", "b"}, {"leftArrow", "a"}, {"downArrow", "c"}, {"upArrow", "a"}};
    for (const auto& move : moves)
    {
        Type(move.key);
        CHECK(focused() == move.then);
    }
    Type("enter");
    CHECK(Happened() == "close ");
    Move(PlaceOf(*screen.Find("c")));
    CHECK(focused() == "c");
    Tap({5, 5});
    CHECK(focused() == "c");
    // With this on the screen, an arrow key leaves no widget in focus.
    screen.Add<NoFocus>();
    Type("downArrow");
    CHECK(focused() == "none");
}
