// Keys, buttons and their places on the screen as the player has chosen them, in a race.
#include "driving/CarResetToTrack.h"
#include "driving/input/InputControlManager.h"
#include "driving/input/InputControllerBadges.h"
#include "driving/input/PlayerCarControl.h"
#include "driving/input/UIInputControl.h"
#include "driving/nitro/CarNitro.h"
#include "engine/physics/Physics.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "render/CameraSwitch.h"
#include "settings/SettingsPlayer.h"

namespace
{
// Adds to SettingsPlayer the gestures that rebinding and the button editor need. The inherited
// device decides how rows are pressed, so a case sets it before it walks to the page; the answer
// to the rebinding question can come from another device.
struct Rebinder : SettingsPlayer
{
    // Expects the page with the row to be open. The binding is a row and a slot, as in
    // "steerLeft/second"; the part before the slash, "steerLeft", leads to the row's label, which
    // the panel must repeat as the action it asks about. It does not check that the answer was
    // accepted, so callers look at the row or the panel themselves.
    void Choose(const char* binding, const char* control, bool onGamepad = false)
    {
        Press(binding, device);
        REQUIRE(Shown("rebindingPanel"));
        const std::string row = std::string(binding).substr(0, std::string_view(binding).find('/'));
        CHECK(Words("rebindingPanel/action") == Words(row + "/label"));
        onGamepad ? Pad(control) : Type(control);
        // Gives the panel time to take the answer and close before the next press.
        Run(0.3f);
    }

    // Holds the key for 0.2 seconds, because the steering builds up over time and a mere tap might
    // be over before it is read. The half second after the release lets it return to the middle;
    // otherwise the rest of one key's steering would count for the next. A key bound to the left
    // gives a positive value.
    float SteeringWith(const char* key)
    {
        FeedInput({InputEvent::Kind::Key, KeyboardId, key, {1, 0}});
        Run(0.2f);
        const float steering = FindComponent<OnScreenControlScheme>()->GetSteering();
        FeedInput({InputEvent::Kind::Key, KeyboardId, key, {0, 0}});
        Run(0.5f);
        return steering;
    }

    // Moves in four equal parts with a step of the game between them, so that the drag is seen as
    // a movement and not as a jump. From x = 100 to x = 300 the finger passes 150, 200 and 250.
    // With both ends the same it is a plain touch.
    void Drag(Vector2 from, Vector2 to)
    {
        FeedInput({InputEvent::Kind::FingerDown, 0, {}, from});
        Step();
        for (int i = 1; i <= 4; ++i, Step())
            FeedInput({InputEvent::Kind::FingerMove, 0, {}, from + (to - from) * (float(i) / 4)});
        FeedInput({InputEvent::Kind::FingerUp, 0, {}, to});
        Run(0.1f);
    }
};

// Allows less than one pixel of difference in the centre and in each size, since places that went
// through scaling and saving need not match to the last bit.
bool IsSamePlace(const Rect& a, const Rect& b)
{
    return Distance(a.Center(), b.Center()) < 1 && std::abs(a.width - b.width) < 1 && std::abs(a.height - b.height) < 1;
}
}

TEST_CASE_FIXTURE(Rebinder, "a new key works in the race and shows in the hints, and the old one no longer does")
{
    device = MenuDevice::Keys;
    Walk({"settings", "controlsPage", "keys"});
    Press("steerLeft/second", device);
    Type("enter");                                     // buys time in a free race, so nobody drives with it
    Run(0.3f);
    // The panel is still waiting, so the key was refused; escape then leaves without a choice.
    CHECK(Shown("rebindingPanel"));
    Type("escape");
    Choose("steerLeft/second", "j");
    Shown("handbrake/label")->Get<Text>()->SetText("Horn");        // a new row needs no other list that knows its name
    Choose("handbrake/first", "escape");               // takes the question back, and no more
    CHECK(Words("handbrake/first") == "Space");
    // C was the camera's key, so the camera gets Space in exchange and neither action is left
    // without a key.
    Choose("handbrake/first", "c");
    CHECK(Words("camera/first") == "Space");           // the two have changed places
    // The race is entered by a restarted game, so the keys it uses have come from what was saved.
    Restart();

    Race();
    CHECK(Says("controlsBanner/steering", "J D"));
    CHECK(SteeringWith("j") > 0);
    CHECK(SteeringWith("a") == 0);

    Type("escape");
    Walk({"controls", "keys"});
    Choose("camera/first", "v");
    CHECK(Words("nitro/second") == "Right Shift");
    Choose("nitro/second", "k");
    GoBack(2);
    CHECK(Words("help/camera/keys") == "V");
    CHECK(Words("help/nitro/keys") == "Left Shift K");             // both together are just "Shift"
    Resume();
    const int camera = CameraSwitch::instance->GetCurrentCameraIndex();
    // Space passed from the handbrake to the camera and was then replaced there by V, so it must
    // no longer switch the view. The index is compared before and after, as the first camera may
    // be any.
    Type("space");
    CHECK(CameraSwitch::instance->GetCurrentCameraIndex() == camera);
    Type("v");
    CHECK(CameraSwitch::instance->GetCurrentCameraIndex() != camera);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Rebinder, "a new button of the gamepad works in the race, and outlasts the keys' return to their defaults")
{
    device = MenuDevice::Gamepad;
    Walk({"settings", "controlsPage", "steerByGamepad", "customize"});
    const std::string steering = Words("steerLeft/first");
    Choose("steerLeft/first", "select", true);         // the way out, since any other would be taken
    CHECK_FALSE(Shown("rebindingPanel"));
    CHECK(Words("steerLeft/first") == steering);
    Choose("nitro/first", "buttonEast", true);         // which elsewhere means back
    CHECK(Words("nitro/first") == "B");
    // B belonged to this action, which gets the nitro's former A in exchange.
    CHECK(Words("gearDown/first") == "A");
    GoBack();
    Walk({"keys"});
    Choose("nitro/first", "buttonEast", true);         // here it does
    CHECK_FALSE(Shown("rebindingPanel"));
    Choose("nitro/first", "n");
    // Resets the page of the keys alone; the race below shows that the gamepad still has its B for
    // nitro.
    Press("reset", device);
    CHECK(Words("nitro/first") == "Left Shift");
    GoBack(3);

    Race();
    Run(1);                                            // until the button takes presses
    CarNitro& nitro = *car().racerCar->nitro;
    // Fills the tank, so that whether nitro starts depends on the button and not on the amount.
    nitro.AddNitro(1000, false);
    // The former nitro button comes first: once nitro is active, a press that wrongly started it
    // could not be told from the right one.
    Pad("buttonSouth");
    CHECK_FALSE(nitro.activated());
    Pad("buttonEast");
    CHECK(nitro.activated());

    Pad("start");
    Walk({"controls", "customize"});
    Choose("pause/first", "buttonEast", true);         // which then opens the menu, and doesn't close it at once
    Choose("throttle/first", "buttonSouth", true);
    GoBack(2);
    Resume();
    Click({640, 100});                                 // he takes to the mouse for a moment
    Run(0.1f);
    CHECK(InputControlManager::currentSteeringType() != SteeringType::Gamepad);
    // South has just been made the throttle, and using it is enough to bring the steering back to
    // the gamepad.
    Pad("buttonSouth");
    CHECK(InputControlManager::currentSteeringType() == SteeringType::Gamepad);
    Pad("buttonEast");
    // Time enough for the same press to be taken as "back" as well, which would have closed the
    // menu again.
    Run(0.5f);
    CHECK(IsOpen("UIInGameMenuWindowContext"));
    Walk({"controls", "customize", "nitro/first"});
    // The gamepad goes while the panel waits for one of its buttons. The question can no longer be
    // answered, so the player must land on the controls page with the keys chosen.
    PlugGamepad(false);
    Run(0.1f);
    CHECK(IsOpen("UISettingsMenuControlsContext"));
    CHECK(Shown("steerByKeys/chosen"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Rebinder, "a gamepad that comes or goes in a race is announced, and the player is asked how he steers")
{
    Race();
    PlugGamepad(true);
    Run(0.1f);
    CHECK(Says("connectedBadge", "Gamepad"));
    // The badge leaves by itself, without a press.
    Run(2);
    CHECK_FALSE(Shown("connectedBadge"));
    Pad("buttonSouth");
    CHECK(InputControlManager::currentSteeringType() == SteeringType::Gamepad);
    Resume();

    PlugGamepad(false);
    Run(0.1f);
    CHECK(Shown("disconnectedBadge"));
    // TryPress gives the reason why a press was impossible, so text that isn't empty means the
    // choice is closed to him without a gamepad.
    CHECK(TryPress("steerByGamepad") != "");
    Walk({"steerByKeys", "resume"});
    PlugGamepad(true);                                 // during the count, which ends the pause
    // Waits out the count, so that a question that came late would be seen too.
    Run(3);
    CHECK_FALSE(IsOpen("UISelectSteeringTypeContext"));
    CHECK(errors == 0);
}

// Runs once for each way of handling the editor, each time with a game of its own. The usual place
// is measured before anything is moved and serves twice: the editor must start from it, and the
// reset must lead back to it.
TEST_CASE("a button that is moved and enlarged in the editor stands so in the race, until the defaults return")
{
    for (const MenuDevice device : {MenuDevice::Mouse, MenuDevice::Keys, MenuDevice::Gamepad})
    {
        CAPTURE(int(device));
        Rebinder player;
        // The widget has to be visible at the time of the call, since the result of Shown is used
        // without a test.
        const auto place = [](const char* widget) { return PixelsOf(*Game::Shown(widget)); };
        player.Race();
        const Rect usual = place("buttons/nitro");
        player.Walk({"pauseButton", "controls", "customize"});
        CHECK_FALSE(Game::Shown("workspace/throttle"));    // the car speeds up by itself
        CHECK(IsSamePlace(place("workspace/nitro"), usual));
        if (device == MenuDevice::Mouse)
        {
            player.Drag(usual.Center(), usual.Center() + Vector2(-200, 80));
            // Measured after the first drag, because the handle has moved along with the button.
            const Vector2 corner = place("workspace/nitro/upRight").Center();
            player.Drag(corner, corner + Vector2(60, 60));
        }
        else
        {
            player.Press("workspace/nitro", device);
            for (int i = 0; i < 3; ++i)
                device == MenuDevice::Keys ? player.Type("leftArrow") : player.Pad("dpad/left");
            // Makes the button larger; the arrows before it have only moved it.
            device == MenuDevice::Keys ? player.Type("e") : player.Pad("rightShoulder");
            player.Type("escape");                     // puts it down
        }
        const Rect chosen = place("workspace/nitro");
        // The bounds are loose on purpose: a drag moves the button by 200 pixels, while the length
        // of three steps by key depends on the editor.
        CHECK(chosen.Center().x < usual.Center().x - 50);
        CHECK(chosen.width > usual.width + 10);
        player.Walk({"done", "back"});
        player.Resume();
        CHECK(IsSamePlace(place("buttons/nitro"), chosen));

        player.PlugGamepad(false);
        // After this the place can only come from what was saved.
        player.Restart();
        player.Race();
        CHECK(IsSamePlace(place("buttons/nitro"), chosen));
        player.Walk({"pauseButton", "controls", "customize", "reset", "done", "back"});
        player.Resume();
        CHECK(IsSamePlace(place("buttons/nitro"), usual));
        // Being back in the usual place isn't enough: the profile must also stop counting as
        // customised.
        CHECK_FALSE(InputControlManager::GetCurrentProfile().isUsingCustomFlexControls);
        CHECK(player.errors == 0);
    }
}

TEST_CASE_FIXTURE(Rebinder, "who shifts gears himself is told with what, as he has set it, before the race and in the pause")
{
    Walk({"settings", "controlsPage", "transmission", "keys"});
    // The walk has just switched to manual gears, which is what brings the row for gears into the
    // hints.
    Choose("gearDown/first", "z");
    Restart();
    Race();
    CHECK(Words("controlsBanner/gears/keys") == "E Z");
    Type("escape");
    CHECK(Words("help/gears/keys") == "E Z");
    Walk({"controls", "transmission", "back"});
    // The help is there, so the missing row for gears below is due to the transmission and not to
    // a closed page.
    CHECK(Shown("help/camera"));
    CHECK_FALSE(Shown("help/gears"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Rebinder, "who steers with the mouse is told of the buttons on the screen, until he takes to the keys")
{
    Race();
    const Vector2 left = PixelsOf(*Shown("buttons/leftSteering")).Center();
    // A drag without a distance, which is a touch of the steering button and marks him as one who
    // steers on the screen.
    Drag(left, left);
    Press("pauseButton");
    CHECK(Words("help/steering/keys") == "");          // pictures
    CHECK(Words("help/nitro/keys") == "");
    CHECK(Words("help/throttle/keys") == "Automatic");
    CHECK(Words("help/handbrake/keys") == "Space");    // which has no button there
    CHECK_FALSE(Shown("help/gears"));
    Restart();
    Race();
    CHECK(Words("controlsBanner/steering/keys") == "");
    // One use of a steering key is enough to change the hints from the buttons to the keys.
    SteeringWith("a");
    Press("pauseButton");
    CHECK(Words("help/steering/keys") == "A D");
    CHECK(Words("help/nitro/keys") == "Shift");
    Restart();
    Race();                                            // begun with a click
    CHECK(Words("controlsBanner/steering/keys") == "A D");
    // The group stays in place and is hidden by its transparency, so finding it says nothing about
    // whether he sees it.
    const auto areButtonsSeen = [] { return Shown("buttons")->Get<CanvasGroup>()->alpha > 0; };
    CHECK_FALSE(areButtonsSeen());
    // The buttons can't be seen now, but a touch where one of them lies must still bring them
    // back.
    Drag(left, left);
    CHECK(areButtonsSeen());
    CHECK(Words("controlsBanner/steering/keys") == "");
}

TEST_CASE_FIXTURE(Rebinder, "the nitro button fills with the nitro")
{
    Race();
    CarNitro& nitro = *car().racerCar->nitro;
    // Both amounts are meant to go beyond the ends of the tank, so it is first empty and then full
    // whatever it held before.
    for (const float amount : {-1000.0f, 1000.0f})
    {
        nitro.AddNitro(amount, false);
        Run(0.1f);
        // The comparison turns into 0 or 1, the empty and the full picture.
        CHECK(Shown("buttons/nitro/fill")->Get<Image>()->fillAmount() == doctest::Approx(amount > 0).epsilon(0.05));
    }
}

TEST_CASE_FIXTURE(Rebinder, "a click on the pause button does not reach a driving button behind it")
{
    Race();
    CarNitro& nitro = *car().racerCar->nitro;
    nitro.AddNitro(1000, false);
    SceneObject& button = *Shown("buttons/nitro");
    const Canvas& canvas = *button.GetInParents<Canvas>();
    // Puts the middle of the nitro button under the given pixel and clicks there. The way is the
    // difference of two points in the canvas, because the button's position is not in pixels. The
    // button stays where it was put; the next call measures from there.
    const auto clickNitroAt = [&](Vector2 place)
    {
        const Vector3 way = canvas.FromPixels(place) - canvas.FromPixels(PixelsOf(button).Center());
        button.transform().SetPosition(button.transform().position() + way);
        Click(place);
        Run(0.1f);
        return nitro.activated();
    };
    const Vector2 pause = PixelsOf(*Shown("pauseButton")).Center();
    CHECK_FALSE(clickNitroAt(pause));
    CHECK(IsOpen("UIInGameMenuWindowContext"));
    Resume();
    // The counterpart: away from the pause button the same click does reach the nitro, so the
    // first result wasn't caused by moving the button.
    CHECK(clickNitroAt(pause - Vector2(300, 150)));
}

TEST_CASE_FIXTURE(Rebinder, "who has a throttle pedal and lets go of it may stand on the road, and nobody moves him on")
{
    // Has to be set before the race, as with automatic acceleration the car would drive on by
    // itself.
    InputControlManager::SetControlScheme(AccelerationType::Pedal, BrakeType::Pedal);
    Race();
    Run(4);
    const BaseCar& ownCar = *car().baseCar;
    int moves = 0;
    // Counts how often the car is put back on the track; none is allowed in either round.
    const Subscription moved = ownCar.Get<CarResetToTrack>()->PutBackEvent.Subscribe([&moves] { ++moves; });
    // Once standing and once rolling without throttle. From 8 the speed may drop, but more than
    // 8.5 would mean that something else is pushing the car.
    for (const float speed : {0.0f, 8.0f})             // m/s
    {
        ownCar.cachedRigidbody->SetVelocity(ownCar.state.front * speed);
        Run(12);
        CHECK(ownCar.state.speedMPS <= speed + 0.5f);
    }
    CHECK(moves == 0);
}

TEST_CASE_FIXTURE(Rebinder, "a badge also knows the actions of the interface")
{
    Pad("start");
    InputControlManager::SelectControlProfile(SteeringType::Gamepad);
    // "UI/Prev" is an action of the menus, not of driving. The badge is built from a layout of its
    // own and hung into the open canvas, and one press of the button for that action must raise
    // its event once.
    const auto layout = ReadLayout(R"({"InputControllerActionBadge": {"actionReference": "UI/Prev"}})", "badge");
    int pressed = 0;
    Instantiate(*layout, &ContextOwner::current()->canvas->object()).Get<InputControllerActionBadge>()->activateEvent.Add([&] { ++pressed; });
    Pad("dpad/up");
    CHECK(pressed == 1);
}
