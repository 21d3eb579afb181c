// Each check of `playtest screens` finds the mistake that it is there for, and a sound screen passes.
#include "engine/Log.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "playtester/ScreenChecks.h"
#include "support/Folder.h"
#include <doctest/doctest.h>
#include <thread>

namespace
{
// The cases below edit a copy of this text by literal search, so spacing and order matter: whoever
// changes it has to adjust the pieces they look for. The sound case also shows that a colour tag
// and "#1" are not taken for raw keys.
const char* const soundLayout = R"({"anchor": "fill", "Image": {}, "children": [
    {"name": "motto", "position": [0, 200], "size": [400, 60], "Text": {"text": "Fuel <color=#ffcc00>#1</color>"}},
    {"name": "buy", "position": [0, 0], "size": [300, 80], "Image": {}, "Button": {}},
    {"name": "close", "position": [0, -200], "size": [300, 80], "Image": {}, "Button": {"onClick": "Close"}}]})";

// The checker opens the sample with nothing but a ScreenSample, so a case reaches it through these
// two globals. Both have to be set before CheckSample runs.
std::string plantedLayout;
void (*plantedDeed)(BaseContext& screen) = nullptr;

class PlantedContext : public BaseContext
{
public:
    void Close() { Exit(); }
    bool IsBlockingGoingBack(bool) override { return true; }       // only its button closes it

private:
    // The layout has no badge, and yet the sound case passes: the question mark makes a widget
    // optional, while a missing motto is reported.
    Ref<Text> m_title{this, "motto"}, m_badge{this, "badge?"};
};

// No layout is kept for this one, so pushing it brings up the complaint that a case waits for.
class UnlaidContext : public BaseContext
{
};

// Claims to have handled the move whatever its direction, so the focus stays where it is and the
// arrows do not lead on to "close".
class ArrowEater : public Selectable
{
    bool OnMove(Vector2) override { return true; }
};

// The two cases that use it first take the Button from "buy", so the ArrowEater added here is what
// holds the focus there.
void TrapFocus(BaseContext& screen)
{
    Focus::Set(&screen.object().Find("buy")->Add<ArrowEater>().object());
}
}

// Makes Close known by name to the layout's onClick. A name that is not listed, such as
// "Purchase", is what the unknown handler case plants.
HANDLERS(PlantedContext, HANDLER(Close));

SCREEN_SAMPLE(PlantedContext, Any)
{
    const auto layout = ReadLayout(plantedLayout, "Planted");
    // Has to come before Push, which looks for the screen's layout under this path.
    KeepLoaded(typeid(SceneObject), "Layouts/flow/PlantedContext", layout);
    PlantedContext& screen = sample.Screens().Push<PlantedContext>();
    // The deed comes last because it works on an open screen: it finds a widget in it, pushes
    // another over it or closes it.
    if (plantedDeed)
        plantedDeed(screen);
}

TEST_CASE("screens finds planted mistakes")
{
    // The first piece of text is replaced by the second, and the third must turn up among the
    // mistakes. So "motto" becomes "titel", the context's Ref<Text> finds no widget of its name,
    // and the report says "has no Text named 'motto'". The deed is for mistakes that a layout
    // alone cannot hold.
    const struct { std::string name, sound, planted, told; void (*deed)(BaseContext&) = nullptr; } cases[] = {
        {"none", "", "", ""},
        {"misspelt widget", R"("motto")", R"("titel")", "has no Text named 'motto'"},
        {"unknown handler", R"("Button": {})", R"("Button": {"onClick": "Purchase"})", "handler 'Purchase'"},
        {"unknown picture", R"("fill", "Image": {})", R"("fill", "Image": {"sprite": "UI/Nowhere"})", "'UI/Nowhere'"},
        {"unknown picture in a text", "Fuel", R"(<sprite name=\"nowhere\">)", "sprite 'nowhere'"},
        {"unknown picture in code", "", "", "UI/Elsewhere", [](BaseContext&) { LoadResource<Sprite>("UI/Elsewhere"); }},
        {"unknown template", R"("name": "buy")", R"("name": "buy", "template": "Layouts/flow/None")", "template 'Layouts/flow/None'"},
        {"number for a name", R"("name": "buy")", R"("name": 7)", "7 is no value for a text"},
        {"number for a template", R"("name": "buy")", R"("name": "buy", "template": 8)", "8 is no value for a text"},
        {"number for children", R"("name": "buy")", R"("name": "buy", "children": 9)", "children must be a list"},
        {"no layout", "", "", "UnlaidContext has no layout", [](BaseContext& screen) { screen.owner->Push<UnlaidContext>(); }},
        {"raw key", "Fuel", "#ui_no_such", "raw #ui_no_such"},
        {"raw argument", "Fuel", "Fuel {0}", "raw {0}"},
        {"text too high", "Fuel", "Fuel for many long races on many long roads in many lands", "'motto' leaves its box"},
        {"text too wide", R"("text": "Fuel)", R"("wraps": false, "text": "Fuel for many long races on roads)", "'motto' leaves its box"},
        {"control off the screen", "[0, 0]", "[900, 0]", "'buy' is off the screen"},
        {"covered control", R"("Close"}})", R"("Close"}}, {"position": [0, -200], "Image": {}})", "'close' is out of reach"},
        {"control under the key hints", R"("Close"}})", R"("Close"}}, {"style": "keyHints", "position": [0, 300]})", "'close' is covered by the key hints"},
        {"arrows that lead nowhere", R"(, "Button": {})", "", "'close' is out of reach", TrapFocus},
        {"focus on something unseen", R"("Button": {})", R"("CanvasGroup": {"alpha": 0})", "no focus is visible", TrapFocus},
        {"no way back", R"({"onClick": "Close"})", "{}", "no way back"},
        {"not opened", "", "", "does not open its screen", [](BaseContext& screen) { screen.Exit(); }},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        plantedLayout = soundLayout;
        // Just the first match is replaced: "[0, 0]" moves "buy" and nothing else. If the text is
        // not found, replace throws std::out_of_range, so a case that no longer fits the layout
        // fails instead of testing the sound one.
        plantedLayout.replace(plantedLayout.find(c.sound), c.sound.size(), c.planted);
        plantedDeed = c.deed;
        // A new game for each case, so that no screen or logged error is carried over into the
        // next.
        Driver game;
        std::string told;
        for (const std::string& mistake : CheckSample(game, *ChooseSamples({"PlantedContext"}).at(0)))
            told += mistake + "\n";
        INFO(told);
        // A planted mistake may bring others with it, so it is enough that the expected one is
        // among them. A case that expects nothing allows no mistake at all.
        CHECK((c.told.empty() ? told.empty() : told.find(c.told) != told.npos));
    }
}

TEST_CASE("an error counts whichever thread has logged it")
{
    Driver game;
    // Joined at once, so that the line is surely logged before the step after which the errors are
    // counted.
    std::thread([] { LogError("The server's mistake"); }).join();
    game.Step();
    CHECK(game.errors == 1);
}

TEST_CASE("screens finds a screen without a sample")
{
    const TemporaryFolder sources;
    // One class of these is to be reported. UIOfferContext gets there through UIWindow, a template
    // and its second base. UIWindow itself has a class derived from it, PlantedContext has its
    // sample above, Card is a mere Component, and Note stands in a comment.
    REQUIRE(WriteFileWhole(sources / "shop/Shop.h", R"(
class UIOfferContext final : public Component, public UIWindow<int> {
class UIWindow : public BaseContext            // only a base
class BaseShelf : public BaseContext
class PlantedContext : public BaseContext
class Card : public Component                  // class Note : public BaseContext
)"));
    CHECK(ScreensWithoutSample(sources.path) == std::vector<std::string>{"UIOfferContext"});
}
