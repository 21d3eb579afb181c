/*
 * Feeds made-up input events and checks what the action layer makes of them: phases and values,
 * rebinding, saved overrides and the names of controls. Driver plugs in a pad, installs a fake
 * clock and enables a small action map; its Frame returns as short text what the actions report
 * during that frame. Fed events take effect at the next BeginInputFrame, so the tests set controls
 * first, then run a frame, then compare. Devices and held keys are global and outlive a test, so
 * they must be put back.
 */
#include "engine/input/Actions.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include <doctest/doctest.h>

using Fed = InputEvent::Kind;

namespace
{
// The tests address bindings by their place in these lists, so inserting one shifts the numbers
// they use. A composite counts as a binding of its own: in Steering, 0 is the first 1DAxis and 1
// is <Keyboard>/a.
constexpr std::string_view carActions = R"({"name": "Race", "maps": [{"name": "Car", "actions": [
    {"name": "Nitro", "bindings": [
        {"path": "<Keyboard>/leftShift", "groups": "Keyboard&Mouse"},
        {"path": "<Gamepad>/buttonSouth", "groups": "Gamepad", "id": "south"}]},
    {"name": "Camera", "bindings": [{"path": "<Gamepad>/buttonNorth", "groups": "Gamepad"}]},
    {"name": "Throttle", "type": "PassThrough", "bindings": [{"path": "<Gamepad>/rightTrigger", "deadZone": 0.2}]},
    {"name": "Steering", "type": "Value", "bindings": [
        {"composite": "1DAxis", "scale": -1},
        {"part": "negative", "path": "<Keyboard>/a"}, {"part": "negative", "path": "<Keyboard>/leftArrow"},
        {"part": "positive", "path": "<Keyboard>/d"},
        {"composite": "1DAxis"},
        {"part": "negative", "path": "<Gamepad>/leftStick/left"}, {"part": "positive", "path": "<Gamepad>/leftStick/right"}]}]}]})";

constexpr int pad = 77;

struct Driver
{
    FakeClocks clocks;
    InputActions actions{carActions};
    std::string heard;
    // Declared last and so destroyed first: the handlers write to heard and must be gone before it
    // is.
    Subscriptions subscriptions;

    Driver()
    {
        Time::UseClocks(&clocks);
        FeedInput({Fed::DeviceAdded, pad, "A gamepad"});
        for (const char* name : {"Car/Nitro", "Car/Camera", "Car/Throttle", "Car/Steering"})
            subscriptions += actions.Find(name)->Changed().Subscribe([this](const InputAction& action, ActionPhase phase)
            {
                // The number of the phase picks its letter, so "spc" has to follow the order of
                // the enum. Nitro in phase 1 with value 1 becomes "Np1 ".
                heard += fmt::format("{}{}{:.3g} ", action.Name()[0], "spc"[int(phase)], action.Value());
            });
        actions.Map("Car").Enable();
        Frame();
    }
    // Releases the keys that a test may leave down; one that holds another key has to release it
    // itself. The clocks are a member, so Time must let go of them before they are destroyed.
    ~Driver()
    {
        FeedInput({Fed::DeviceRemoved, pad});
        for (const char* key : {"a", "d", "leftArrow", "leftShift"})
            Set(key, 0, KeyboardId);
        BeginInputFrame();
        Time::UseClocks(nullptr);
    }

    static void Set(const char* control, float value, int device = pad) { FeedInput({Fed::Axis, device, control, {value, 0}}); }

    // Clears first, so anything reported between two frames is dropped and the text holds this
    // frame alone. The clock moves before Time and input begin their frame, so both see the new
    // time.
    std::string Frame(double seconds = 0.02)
    {
        heard.clear();
        clocks.Advance(seconds);
        Time::BeginFrame();
        BeginInputFrame();
        return heard;
    }
};
}

TEST_CASE("actions follow keys, buttons and sticks")
{
    Driver driver;
    driver.Set("buttonSouth", 1);
    CHECK(driver.Frame() == "Ns1 Np1 ");
    CHECK(driver.actions.Find("Car/Nitro")->WasPerformed());
    driver.Set("leftShift", 1, KeyboardId);                 // one is held already
    CHECK(driver.Frame() == "");
    driver.Set("buttonSouth", 0);
    CHECK(driver.Frame() == "");
    driver.Set("leftShift", 0, KeyboardId);
    CHECK(driver.Frame() == "Nc0 ");

    driver.Set("rightTrigger", 0.1f);
    CHECK(driver.Frame() == "");
    driver.Set("rightTrigger", 0.6f);
    // What lies beyond the dead zone is stretched over the full range: (0.6 - 0.2) / (1 - 0.2) =
    // 0.5. A PassThrough action reports only "p", even when it returns to 0.
    CHECK(driver.Frame() == "Tp0.5 ");
    driver.Set("rightTrigger", 0);
    CHECK(driver.Frame() == "Tp0 ");

    driver.Set("a", 1, KeyboardId);
    driver.Set("leftArrow", 1, KeyboardId);
    // The keyboard axis has a scale of -1, so its negative part gives -1 * -1 = 1.
    CHECK(driver.Frame() == "Ss1 Sp1 ");                    // two keys do not steer twice as hard
    driver.Set("d", 1, KeyboardId);
    // Both parts are held now and add up to 0, which ends the action although three keys are down.
    CHECK(driver.Frame() == "Sc0 ");
    driver.Set("leftStick/x", -0.25f);
    // The keys still cancel each other out, so the second composite, the one for the stick,
    // decides.
    CHECK(driver.Frame() == "Ss-0.25 Sp-0.25 ");

    driver.Set("buttonNorth", 1);
    driver.Frame();
    // Camera is held by its button and Steering by the stick. After Enable the Value action picks
    // up the current position at once, while the button action stays silent.
    driver.actions.Map("Car").Disable();
    driver.actions.Map("Car").Enable();
    CHECK(driver.Frame() == "Ss-0.25 Sp-0.25 ");            // the button must be let go before it counts again
}

TEST_CASE("the player chooses a new button, and it survives a restart")
{
    Driver driver;
    InputAction& nitro = *driver.actions.Find("Car/Nitro");
    // The action is off while a new control is chosen; the callback turns it on again, whether the
    // choice was made or cancelled.
    nitro.Disable();
    std::optional<bool> chosen;
    const auto finished = [&](bool done)
    {
        chosen = done;
        nitro.Enable();
    };
    // Keeps the tap on leftShift below from being taken as the answer.
    const Rebinding::Options options{.excluded = {"<Keyboard>", "<Mouse>"}};
    {
        // Binding 1 is the one for the gamepad. The block ends this rebinding before the next one
        // starts on the same action.
        Rebinding cancelled(nitro, 1, options, finished);
        driver.Set("escape", 1, KeyboardId);
        driver.Frame();
        CHECK(chosen == false);
        CHECK(!Input::BackPressed());                       // that Escape was for the rebinding alone
        driver.Set("escape", 0, KeyboardId);
        driver.Frame();
    }
    nitro.Disable();
    chosen.reset();
    Rebinding rebinding(nitro, 1, options, finished);
    driver.Set("leftShift", 1, KeyboardId);
    driver.Set("leftShift", 0, KeyboardId);
    driver.Set("leftStick/y", 0.6f);                        // the thumb brushes the stick,
    CHECK(driver.Frame() == "");
    driver.Set("buttonNorth", 1);                           // then hits the button
    CHECK(driver.Frame() == "");                            // which does not change the camera meanwhile
    CHECK(!chosen);
    // The choice is not settled in the frame of the press. A further 0.1 s is enough, and the
    // stronger buttonNorth at 1 wins over the stick at 0.6.
    driver.Frame(0.1);
    CHECK(chosen == true);
    CHECK(!rebinding.IsRunning());
    CHECK(nitro.Bindings()[1].EffectivePath() == "<Gamepad>/buttonNorth");
    // The button is still down from the choice, so the action that was just enabled must not fire
    // yet.
    CHECK(driver.Frame() == "");
    driver.Set("buttonNorth", 0);
    driver.Frame();
    driver.Set("buttonNorth", 1);
    // Rebinding does not take the button away from Camera, so one press now reports both actions.
    CHECK(driver.Frame() == "Cs1 Cp1 Ns1 Np1 ");

    const std::string saved = driver.actions.OverridesToJson();
    InputActions restarted(carActions);
    REQUIRE(restarted.LoadOverrides(saved));
    CHECK(restarted.Find("Car/Nitro")->Bindings()[1].EffectivePath() == "<Gamepad>/buttonNorth");
    // Half of the text is no complete JSON. It is refused as a whole, and the overrides loaded
    // before stay in force.
    CHECK(!restarted.LoadOverrides(saved.substr(0, saved.size() / 2)));
    CHECK(restarted.Find("Car/Nitro")->Bindings()[1].EffectivePath() == "<Gamepad>/buttonNorth");
    REQUIRE(restarted.LoadOverrides(""));
    CHECK(restarted.Find("Car/Nitro")->Bindings()[1].EffectivePath() == "<Gamepad>/buttonSouth");
}

TEST_CASE("a key that the player has chosen does nothing else when a new version has another use for it")
{
    InputActions before(carActions);
    before.Find("Car/Nitro")->SetOverride(0, "<Keyboard>/h");
    const char* left = "<Keyboard>/leftShift";
    // doctest runs the test once for each subcase. This one adds nothing, so only Nitro has been
    // changed.
    SUBCASE("the new action gets the old key") {}
    SUBCASE("or what that one was chosen for had before")
    {
        before.Find("Car/Steering")->SetOverride(1, left);
        left = "<Keyboard>/a";
    }
    std::string withHorn(carActions);
    // In the new version both Horn and the player's Nitro want <Keyboard>/h.
    withHorn.insert(withHorn.find("{\"name\": \"Nitro\""), R"({"name": "Horn", "bindings": [{"path": "<Keyboard>/h"}]}, )");
    InputActions after(withHorn);
    REQUIRE(after.LoadOverrides(before.OverridesToJson()));
    CHECK(after.Find("Car/Nitro")->Bindings()[0].EffectivePath() == "<Keyboard>/h");
    // Horn gets what the owner of its key gave up: Nitro moved from leftShift to h, so Horn gets
    // leftShift. If the player had put Steering on leftShift, that is taken too, and the search
    // goes on to <Keyboard>/a, which Steering gave up.
    CHECK(after.Find("Car/Horn")->Bindings()[0].EffectivePath() == left);
    REQUIRE(after.LoadOverrides(""));
    CHECK(after.Find("Car/Horn")->Bindings()[0].EffectivePath() == "<Keyboard>/h");
}

TEST_CASE("the game's own actions drive a car by keys and by gamepad")
{
    const std::shared_ptr<const TextAsset> text = LoadResource<TextAsset>("InputSystem/GameRaceInputAction");
    REQUIRE(text);
    // Serves to feed the devices here; its own actions listen too, but nobody looks at them.
    Driver driver;
    InputActions race(text->text);
    race.Map("Car").Enable();
    const struct { const char* control; int device; float moved; const char* action; float value; } cases[] = {
        {"a", KeyboardId, 1, "Car/Steering", -1},
        {"rightArrow", KeyboardId, 1, "Car/Steering", 1},
        {"leftStick/x", pad, -0.4f, "Car/Steering", -0.4f},
        {"rightTrigger", pad, 0.3f, "Car/Throttle", 0.3f},
        {"downArrow", KeyboardId, 1, "Car/Brake", 1},
        {"buttonSouth", pad, 1, "Car/Nitro", 1},
    };
    for (const auto& c : cases)
    {
        INFO(c.control);
        driver.Set(c.control, c.moved, c.device);
        driver.Frame();
        // Compared exactly, so a dead zone or scale in the game's file that changed these values
        // would fail here.
        CHECK(race.Find(c.action)->Value() == c.value);
        driver.Set(c.control, 0, c.device);
        driver.Frame();
        CHECK(race.Find(c.action)->Value() == 0);
    }
}

TEST_CASE("keys and buttons are called what is printed on them")
{
    // The device type decides the name: on this pad buttonSouth is "Cross".
    FeedInput({Fed::DeviceAdded, pad, "Wireless Controller", {}, DeviceKind::Gamepad, "DualShock"});
    BeginInputFrame();
    const struct { const char* path; const char* name; } cases[] = {
        {"<Keyboard>/a", "A"},
        {"<Keyboard>/leftShift", "Left Shift"},
        {"<Keyboard>/0", "0"},
        {"<Gamepad>/buttonSouth", "Cross"},
        {"<Gamepad>/leftStick/up", "Left Stick Up"},
        {"nonsense", ""},
    };
    for (const auto& c : cases)
        CHECK(DisplayName(c.path) == c.name);
    FeedInput({Fed::DeviceRemoved, pad});
    BeginInputFrame();
}
