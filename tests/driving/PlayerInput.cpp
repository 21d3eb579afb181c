// From keys, fingers and gamepads to the player's car.
#include "core/Service.h"
#include "driving/TestRace.h"
#include "driving/input/ControlsSetup.h"
#include "driving/input/PlayerCarControl.h"
#include "driving/input/SteeringSmoother.h"
#include "driving/input/UIInputControl.h"
#include "engine/stores/Preferences.h"
#include "flow/GameManager.h"
#include "persistence/Persistence.h"
#include <doctest/doctest.h>

using Fed = InputEvent::Kind;

namespace
{
// Fed devices are told apart by their id. The tests also use the next number for a second gamepad,
// and 70 for a second keyboard.
constexpr int padId = 55;

// The player's car on a wide road, and everything he can hold in his hands.
struct PlayerOnRoad : TestRace
{
    PlayerCar* player = nullptr;
    PlayerCarControl* control = nullptr;
    std::set<std::string> touched;                     // controls to let go at the end

    explicit PlayerOnRoad(float speed = 25) : TestRace(2000)
    {
        // Room beside the road for turns and slaloms. It lies a millimetre lower, so that it does
        // not share a surface with the road.
        MakeGround(800, 2400, 60, {0, -0.001f, 1000});
        player = &AddRacer<PlayerCar>(0, 100, speed);
        SceneObject& input = NewObject("input");
        input.Add<SaveDataProxy>();
        input.Add<HardwareManager>();
        input.Add<InputControlManager>();
        NewScreen<UIInputControl>(NewObject("controls").Add<Canvas>().object());
        control = &input.Add<PlayerCarControl>();      // after the schemes, as in the game's own loop
        control->SetPlayerCar(player);
    }
    // Keys, devices and stores outlive the fixture, so they are put back here. The releases need
    // an input frame to be taken up, and that must come before the scenes go. The stores are
    // emptied last, so that the next test finds no saved settings and counts as a first start.
    ~PlayerOnRoad()
    {
        for (const std::string& key : touched)
            FeedInput({Fed::Key, KeyboardId, key, {}});
        FeedInput({Fed::DeviceRemoved, padId});
        BeginInputFrame();
        UnloadAllScenes();
        ProfileStore().DeleteAll();
        SettingsStore().DeleteAll();
    }

    // Lets go of all keys used so far, presses the named ones and drives on. An empty string
    // therefore means hands off. A key that is named again gets its release and its press before
    // the same input frame.
    void Hold(const std::string& keys, float seconds)  // only these, with a space between
    {
        for (const std::string& key : touched)
            FeedInput({Fed::Key, KeyboardId, key, {}});
        std::istringstream words(keys);
        // Each word is one key. It is noted once it has been fed, so that a later call or the
        // destructor can release it.
        for (std::string key; words >> key; touched.insert(key))
            FeedInput({Fed::Key, KeyboardId, key, {1, 0}});
        Drive(seconds);
    }
    // An axis keeps its value until the next call, also through Hold, which only deals with keys.
    void Move(const char* axis, float value) { FeedInput({Fed::Axis, padId, axis, {value, 0}}); }
    void Drive(float seconds)
    {
        // Rounded, because a quotient just below a whole number would otherwise lose a step. The
        // input frame comes before the step, so that the step sees what was fed.
        for (int i = 0; i < int(seconds / Time::FixedStep + 0.5f); ++i)
        {
            BeginInputFrame();
            Step();
        }
    }

    Car& car() { return *player->baseCar->car; }
    // Degrees from the direction of the road: 0 is straight along z, and to the right is positive.
    float Heading() { return std::atan2(car().transform().forward().x, car().transform().forward().z) * RadToDeg; }
    // Positive when the car moves to the right of where its nose points, as it does when the tail
    // slides out in a left turn.
    float SideSlip()                                   // degrees between nose and course
    {
        const Transform& place = car().transform();
        return std::atan2(Dot(car().velocity(), place.right()), Dot(car().velocity(), place.forward())) * RadToDeg;
    }
};
}

TEST_CASE("buttons turn the steering smoothly")
{
    // Left is positive. A held button adds 0.07 per step: 14 steps make 0.98, and the fifteenth
    // stops at 1. The other button drops what was there and starts from zero, so 0.5 turns into
    // -0.07 and not 0.43. Without a button, or with both, the wheel returns by 0.14 per step: 0.3
    // goes to 0.02 after two steps and then to 0, without swinging past it.
    const struct { const char* name; float from; bool left, right; int steps; float to; } cases[] = {
        {"full lock after 15 steps", 0, true, false, 15, 1},
        {"nearly there after 14", 0, true, false, 14, 0.98f},
        {"the other side begins at once", 0.5f, false, true, 1, -0.07f},
        {"returns twice as fast", 0.3f, false, false, 2, 0.02f},
        {"and stops in the middle", 0.3f, false, false, 3, 0},
        {"both are none", -0.3f, true, true, 1, -0.16f},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        float steering = c.from;
        for (int i = 0; i < c.steps; ++i)
            steering = SteerByButtons(steering, c.left, c.right, 0.07f);
        CHECK(steering == doctest::Approx(c.to).epsilon(0.001));
    }
}

TEST_CASE("a foot needs time for a pedal, and there is one foot")
{
    // The throttle gains 0.05 per step, so 20 steps fill it. The foot spends one step on leaving
    // the throttle before the brake begins, hence two steps of braking after three. Letting go
    // empties the throttle in a single step, even from 0.6. With both keys held, neither pedal
    // gets far.
    const struct { const char* name; Pedals from; bool acceleration, brake; int steps; Pedals to; } cases[] = {
        {"full throttle after 20 steps", {}, true, false, 20, {1, 0}},
        {"half after 10", {}, true, false, 10, {0.5f, 0}},
        {"throttle is gone as the brake is pressed", {1, 0}, false, true, 1, {0, 0}},
        {"then it brakes", {1, 0}, false, true, 3, {0, 2 * GlobalParams::instance().input.brakePerFrame}},
        {"both, throttle first", {1, 0}, true, true, 5, {0.05f, 0}},
        {"both, brake first", {0, 0.5f}, true, true, 5, {0, 0}},
        {"none", {0.6f, 0}, false, false, 1, {0, 0}},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        Pedals pedals = c.from;
        for (int i = 0; i < c.steps; ++i)
            pedals.Step(c.acceleration, c.brake);
        CHECK(pedals.acceleration == doctest::Approx(c.to.acceleration).epsilon(0.001));
        CHECK(pedals.brake == doctest::Approx(c.to.brake).epsilon(0.001));
    }
}

TEST_CASE("linearity")
{
    // Blends between the plain value at 1 and its square, with the sign kept, at 0. Halfway, -0.5
    // gives -(0.25 + 0.125) = -0.375. Values outside that range count as its nearest end: 7 as 1,
    // and -3 as 0.
    const struct { float steering, linearity, result; } cases[] = {
        {0.5f, 1, 0.5f}, {0.5f, 0, 0.25f}, {-0.5f, 0, -0.25f}, {-0.5f, 0.5f, -0.375f}, {0.5f, 7, 0.5f}, {0.5f, -3, 0.25f}};
    for (const auto& c : cases)
        CHECK(Linearize(c.steering, c.linearity) == doctest::Approx(c.result));
}

TEST_CASE("what a driver holds reaches the car")
{
    PlayerOnRoad road;
    // The order matters, since all cases share one road. In the first the throttle has not been
    // touched and the car drives by itself. Once "w" has been used the pedal is the player's, so
    // "d" alone gives no throttle. The brake wins over the throttle, by keys and by triggers, but
    // the handbrake leaves it alone. A trigger passes on how far it is pulled, while a key goes to
    // the full value.
    const struct { const char* name; SteeringType type; const char* keys; std::map<const char*, float> axes; float steer, accel, brake, handbrake; } cases[] = {
        {"nothing: it drives by itself", SteeringType::Buttons, "", {}, 0, 1, 0, 0},
        {"a brake", SteeringType::Buttons, "s", {}, 0, 0, 1, 0},
        {"keys", SteeringType::Buttons, "w a", {}, 1, 1, 0, 0},
        {"a foot that has left the pedal", SteeringType::Buttons, "d", {}, -1, 0, 0, 0},
        {"brake before throttle", SteeringType::Buttons, "w s", {}, 0, 0, 1, 0},
        {"a handbrake turn", SteeringType::Buttons, "w a space", {}, 1, 1, 0, 1},
        {"tilted by arrow keys", SteeringType::DeviceTilt, "w leftArrow", {}, 1, 1, 0, 0},
        {"keys instead of a gamepad", SteeringType::Gamepad, "upArrow rightArrow", {}, -1, 1, 0, 0},
        {"a stick held out", SteeringType::Gamepad, "", {{"leftStick/x", -1.0f}}, 0.7f, 0, 0, 0},
        {"a trigger at half travel stays there", SteeringType::Gamepad, "", {{"rightTrigger", 0.5f}}, 0, 0.5f, 0, 0},
        {"both triggers: it brakes", SteeringType::Gamepad, "", {{"rightTrigger", 1.0f}, {"leftTrigger", 0.3f}}, 0, 0, 0.3f, 0},
        {"a gamepad's handbrake", SteeringType::Gamepad, "", {{"rightTrigger", 1.0f}, {"buttonWest", 1.0f}}, 0, 1, 0, 1},
    };
    // Plugged in and taken up before the cases begin, so that there is a device behind the gamepad
    // profile when it is chosen.
    FeedInput({Fed::DeviceAdded, padId, "A gamepad"});
    road.Drive(0.1f);
    // Sits where the values can be changed on their way to the car, but only notes them and leaves
    // them as they are.
    struct Watcher : ICarControlModifier
    {
        float steering = 0, acceleration = 0, brake = 0, handbrake = 0;
        void PlayerCarControlModify(IControlScheme&, float& s, float& a, float& b, float& h, bool&) override
        {
            steering = s, acceleration = a, brake = b, handbrake = h;
        }
    } watcher;
    PlayerCarControl::SetCarControlModifier(&watcher);
    for (const auto& c : cases)
    {
        INFO(c.name);
        InputControlManager::SelectControlProfile(c.type);
        // The axes would keep their values from the case before. For the keys, Hold sees to that
        // itself.
        for (const char* axis : {"leftStick/x", "rightTrigger", "leftTrigger", "buttonWest"})
            road.Move(axis, 0);
        for (const auto& [axis, value] : c.axes)
            road.Move(axis, value);
        // Long enough for keys to reach full steering and full pedal, so the table can hold end
        // values and not points on the way.
        road.Hold(c.keys, 0.7f);
        CHECK(watcher.steering == doctest::Approx(c.steer).epsilon(0.001));
        CHECK(watcher.acceleration == doctest::Approx(c.accel).epsilon(0.001));
        CHECK(watcher.brake == doctest::Approx(c.brake).epsilon(0.001));
        CHECK(watcher.handbrake == doctest::Approx(c.handbrake).epsilon(0.001));
    }
    // The control holds a pointer to a local object, which goes before the road does. It must be
    // taken back while both exist.
    PlayerCarControl::SetCarControlModifier(nullptr);
}

TEST_CASE("a key that went down under a dialog was not meant for the car")
{
    PlayerOnRoad road;
    GameManager& game = NewObject("game").Add<GameManager>();
    // Compares with exactly 1, so half a throttle would not count.
    const auto accelerates = [&] { return road.car().accelerate() == 1; };
    road.Drive(1);
    REQUIRE(accelerates());                            // by itself
    game.SetGamePause(true, 0.01f);
    road.Hold("w", 3);
    game.SetGamePause(false);
    // The key is still held when the pause ends, and that must not turn the old press into a new
    // one.
    road.Hold("w", 0.5f);
    CHECK(accelerates());
    road.Hold("", 1);
    // With the key up the car still drives by itself, so the press under the dialog has not handed
    // the pedal over to the player. Full throttle while the key was down could not have shown
    // this.
    CHECK(accelerates());
    road.Hold("w", 0.5f);
    road.Hold("", 1);
    CHECK_FALSE(accelerates());                        // this one was: from now on the pedal is his
}

TEST_CASE("the brake key bites within a quarter of a second")
{
    PlayerOnRoad road(40);
    // Starts with the foot on the throttle, so the time that it takes to change pedals is part of
    // what is measured.
    road.Hold("w", 0.5f);
    road.Hold("s", 0.26f);
    const float early = road.car().longAccel();
    road.Drive(0.4f);
    CHECK(road.car().longAccel() < -7);                // m/s²
    // Both values are negative, so smaller means harder braking: if the car later slows with 8
    // m/s², it must have reached more than 7.2 after 0.26 seconds. The check before makes sure
    // that the later value is real braking and not something near zero.
    CHECK(early < 0.9f * road.car().longAccel());
}

TEST_CASE("nitro is asked for, but never while braking")
{
    // Shift alone is enough, as the car then drives by itself. Foot brake and handbrake both
    // prevent the nitro, and so does a profile that has it switched off.
    const struct { std::string keys; bool inProfile; bool burns; } cases[] = {
        {"w leftShift", true, true}, {"leftShift", true, true}, {"w", true, false}, {"s leftShift", true, false},
        {"w space leftShift", true, false}, {"w leftShift", false, false}};
    for (const auto& c : cases)
    {
        INFO(c.keys);
        // Built anew for each case, because nitro once lit burns on after the key is released and
        // would spill over into the next one.
        PlayerOnRoad road;
        CarNitro& nitro = *road.player->racerCar->nitro;
        // A full store, so that if nothing burns it is not for want of nitro.
        nitro.SetNitroCurrent(nitro.nitroMax());
        road.Drive(0.1f);
        InputControlManager::SetNitroActive(c.inProfile, true);
        road.Hold(c.keys, 0.2f);
        CHECK(nitro.activated() == c.burns);
        road.Hold("", 0.2f);
        CHECK(nitro.activated() == c.burns);           // letting go does not switch it off
    }
}

TEST_CASE("gears are the player's when he wants them")
{
    PlayerOnRoad road(5);
    road.Drive(0.1f);
    std::string heard;
    const Subscription up = road.control->GearUpEvent.Subscribe([&heard](int gear) { heard += fmt::format("+{}", gear); });
    const Subscription down = road.control->GearDownEvent.Subscribe([&heard](int gear) { heard += fmt::format("-{}", gear); });
    // Taps a key some times and returns what the events told: "+2" is a change up into second
    // gear, "-1" one down into first. The list is cleared first, so each call speaks for itself.
    const auto shift = [&](const char* key, int times)
    {
        heard.clear();
        for (int i = 0; i < times; ++i)
        {
            road.Hold(key, 0.1f);
            road.Hold("", 0.1f);
        }
        return heard;
    };
    CHECK(shift("e", 1) == "");                        // automatic
    // The profile is changed as a copy and has no effect until it is handed back.
    InputControlProfile profile = InputControlManager::GetCurrentProfile();
    profile.transmissionType = TransmissionType::Manual;
    InputControlManager::SetupProfile(profile, true);
    // The automatic may have chosen any gear by now, so the count starts from a known one.
    road.car().SetGear(1);
    const int top = road.car().numGears();
    CHECK(shift("e", 1) == "+2");
    CHECK(shift("q", 1) == "-1");
    // Starts in first gear again, and nine taps are meant to be more than the gearbox has gears.
    CHECK(shift("e", 9).ends_with(fmt::format("+{}", top)));   // once: there is no higher one
    CHECK(road.car().gear() == top);
}

TEST_CASE("a slalom is quick and calm, with keys and with a stick")
{
    const struct { float speed; bool stick; } cases[] = {{17, false}, {33, false}, {50, false}, {17, true}, {33, true}, {50, true}};   // m/s
    for (const auto& c : cases)
    {
        INFO("speed ", c.speed, c.stick ? " with a stick" : " with keys");
        if (c.stick)
            FeedInput({Fed::DeviceAdded, padId, "A gamepad"});
        // The gamepad must be known before the road is built, because the schemes look at what is
        // there when they start.
        BeginInputFrame();
        PlayerOnRoad road(c.speed);
        // One set of movements for both ways to drive. The axes are fed in either case, but
        // without the stick no gamepad was plugged in and the keys have to do the work. With the
        // stick, the empty string keeps the keys out of it.
        const auto steer = [&](int side, float seconds)
        {
            road.Move("rightTrigger", 1);
            road.Move("leftStick/x", float(side));
            road.Hold(c.stick ? "" : side < 0 ? "w a" : side > 0 ? "w d" : "w", seconds);
        };
        steer(0, 1);
        // Half a swing to begin with. The full ones that follow then go to both sides of the
        // starting line and do not drift off to one.
        steer(-1, 0.5f);
        float most = 0, slip = 0;
        for (const int side : {1, -1, 1, -1, 1, -1})
            for (int step = 0; step < 10; ++step)
            {
                // Steers in short pieces to look at slip and grip ten times per swing, so that a
                // brief slide is not missed.
                steer(side, 0.1f);
                slip = std::max(slip, std::abs(road.SideSlip()));
                most = std::max(most, std::abs(road.car().sideAccel()));
            }
        CHECK(most > 8);                               // m/s²: nearly all the grip there is
        CHECK(slip < 8);
        steer(0, 1);                                   // lets go: straight on, without swinging
        // Measured after a second with the wheel let go. In the half second that follows, the nose
        // may wander by less than half a degree.
        const float heading = road.Heading();
        steer(0, 0.5f);
        CHECK(std::abs(road.Heading() - heading) < 0.5f);
        CHECK(std::abs(road.SideSlip()) < 0.5f);
    }
}

TEST_CASE("a handbrake turn begins, lasts and ends as the player wants")
{
    PlayerOnRoad road(22);
    road.Hold("w", 0.5f);
    road.Hold("w a", 0.3f);
    // The handbrake is pulled for half a second only. After that, throttle and steering have to
    // keep the slide going for two seconds.
    road.Hold("w a space", 0.5f);
    for (int i = 0; i < 20; ++i)
    {
        road.Hold("w a", 0.1f);
        // Looked at after each tenth of a second: below 15 degrees the slide would be dying, above
        // 35 the car would be on its way to a spin.
        CHECK(road.SideSlip() > 15);
        CHECK(road.SideSlip() < 35);
    }
    // More than 60 degrees to the left. The speed is checked too, since a car that has nearly
    // stopped could turn that far as well; it came in at 22 m/s, about 79 km/h.
    CHECK(road.Heading() < -60);
    CHECK(road.car().speedKMH() > 50);
    road.Hold("w", 1);
    CHECK(std::abs(road.SideSlip()) < 3);
}

TEST_CASE("the first start takes what is there")
{
    // The gamepad of the first round is removed when its road is destroyed, so the second round
    // really has none.
    for (const bool hasGamepad : {true, false})
    {
        if (hasGamepad)
            FeedInput({Fed::DeviceAdded, padId, "A gamepad"});
        BeginInputFrame();
        PlayerOnRoad road;
        road.Drive(0.1f);
        CHECK(InputControlManager::currentSteeringType() == (hasGamepad ? SteeringType::Gamepad : SteeringType::Buttons));
        // Neither start chooses this type by itself, so finding it later shows that it came from
        // what was saved.
        InputControlManager::SelectControlProfile(SteeringType::DeviceTilt);
        Service<SaveDataProxy>().WriteSoon();
        road.Drive(0.1f);
        // A second manager stands for the next start: it has to find the saved choice and not look
        // at the devices again.
        NewObject("next start").Add<InputControlManager>();
        road.Drive(0.1f);
        CHECK(InputControlManager::currentSteeringType() == SteeringType::DeviceTilt);
    }
}

TEST_CASE("devices come and go during a drive")
{
    PlayerOnRoad road;
    road.Drive(0.1f);
    std::string heard;
    const Subscription subscription = InputControlManager::GamepadConnectionChangedEvent.Subscribe([&heard](const InputDevice&, bool connected)
    {
        heard += connected ? "+" : "-";
    });
    FeedInput({Fed::DeviceAdded, padId, "A gamepad"});
    road.Drive(0.1f);
    InputControlManager::SelectControlProfile(SteeringType::Gamepad);
    road.Move("rightTrigger", 1);
    road.Move("leftStick/x", 1);
    road.Drive(1);
    CHECK(road.Heading() > 10);

    // Comes and goes before a single input frame has passed. Both changes must still be reported,
    // and the gamepad in use must stay in use.
    FeedInput({Fed::DeviceAdded, padId + 1, "Another"});
    FeedInput({Fed::DeviceRemoved, padId + 1});
    road.Drive(0.1f);
    CHECK(InputControlManager::currentSteeringType() == SteeringType::Gamepad);

    FeedInput({Fed::DeviceRemoved, padId});
    road.Drive(1);
    // When the gamepad in use is gone, the buttons take over by themselves, so the player is not
    // left without steering.
    CHECK(InputControlManager::currentSteeringType() == SteeringType::Buttons);
    // The first gamepad, the second, then the second and the first again on their way out.
    CHECK(heard == "++--");
    const float heading = road.Heading();
    road.Hold("w a", 1);
    CHECK(road.Heading() < heading - 10);
    // The other keyboard leaves while the first stays, and the first must go on working.
    FeedInput({Fed::DeviceAdded, 70, "A second keyboard", {}, DeviceKind::Keyboard});
    FeedInput({Fed::DeviceRemoved, 70});
    road.Hold("w d", 1.5f);
    // Half a second more to the right than to the left before, so the nose ends up to the right of
    // where it was.
    CHECK(road.Heading() > heading);
}

TEST_CASE("touch zones")
{
    // The test has its own clocks, so the result does not hang on how fast it runs.
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    SceneObject& screen = NewObject("screen");
    screen.Add<Canvas>().Fit();
    TouchZonesController& controller = screen.Add<TouchZonesController>();
    std::string heard;
    Subscriptions subscriptions;
    // Makes a zone that writes its letter and a sign to heard: + for down, - for up, ! for a
    // click. The order is set before Refresh, so that it is in force when the zone is set up.
    const auto addZone = [&](char name, Vector2 place, int order) -> TouchZone&
    {
        SceneObject& object = NewObject(std::string(1, name), &screen);
        RectOf(object).SetAnchoredPosition(place);
        TouchZone& zone = object.Add<TouchZone>();
        zone.sortOrder = order;
        zone.Refresh();
        // Copied into each handler, because the parameter name is gone by the time a finger comes.
        // The string it points to lives until the end of the test.
        struct Listener { std::string* heard; char name; } listener{&heard, name};
        subscriptions += zone.OnDownEvent.Subscribe([listener] { (*listener.heard += listener.name) += '+'; });
        subscriptions += zone.OnUpEvent.Subscribe([listener] { (*listener.heard += listener.name) += '-'; });
        subscriptions += zone.OnClickEvent.Subscribe([listener] { (*listener.heard += listener.name) += '!'; });
        return zone;
    };
    // The back zone reaches from -50 to 50 and the front one from 0 to 100. At 20 both are under
    // the finger, and the lower order wins.
    TouchZone& back = addZone('b', {0, 0}, 2);         // 100 units wide; the front one covers its right half
    TouchZone& front = addZone('f', {50, 0}, 1);
    const Canvas& canvas = *screen.Get<Canvas>();
    // Feeds one finger event and plays one frame: two fixed updates and one update. As nothing is
    // doubled in heard, an event is told once however many fixed updates there are. Only the
    // sounds of this frame are returned.
    const auto frame = [&](Fed kind, float x) -> std::string
    {
        heard.clear();
        FeedInput({kind, 0, {}, canvas.ToPixels({x, 0, 0})});
        BeginInputFrame();
        controller.FixedUpdate();
        controller.FixedUpdate();
        controller.Update();
        return heard;
    };
    CHECK(frame(Fed::FingerDown, -20) == "b+");
    CHECK(frame(Fed::FingerUp, -20) == "b-b!");        // a tap clicks where the finger was
    CHECK(frame(Fed::FingerDown, 20) == "f+");         // only the first of two
    CHECK(frame(Fed::FingerMove, -20) == "f-b+");      // slides over, without a click
    // From here on the front zone may hold on to a finger that leaves it. Before, the same way to
    // -20 handed the finger over to the back zone.
    front.allowCaptureFinger = true;
    CHECK(frame(Fed::FingerMove, 70) == "f+b-");
    CHECK(frame(Fed::FingerMove, -20) == "");          // keeps it outside
    CHECK(front.isPressed());
    // Let go outside the zone that holds it: it comes up, but this is no click.
    CHECK(frame(Fed::FingerUp, -20) == "f-");
    CHECK(frame(Fed::FingerDown, -20) == "b+");
    // Switching a zone off while it is held releases it at once. The finger that is still down no
    // longer reaches it, neither when it moves nor when it lifts.
    back.SetTouchable(false);
    CHECK_FALSE(back.isPressed());
    CHECK(frame(Fed::FingerMove, -21) == "");
    CHECK(frame(Fed::FingerUp, -21) == "");
    BeginInputFrame();
    UnloadAllScenes();
    FreeDestroyed();
    Time::UseClocks(nullptr);
}

TEST_CASE("no driving button stays lit when a pause cuts off the press")
{
    PlayerOnRoad road;
    road.Drive(0.1f);
    SceneObject& controls = DependencyInjector::Resolve<UIInputControl>()->object();
    const Canvas& canvas = *controls.GetInParents<Canvas>();
    int pressed = 0;
    for (SimpleTouchJoystick* button : controls.GetAllInChildren<SimpleTouchJoystick>())
    {
        INFO(button->object().name);
        const Image& image = *button->targetImage;
        // Noted before the press, as the look that the button must have again at the end.
        const Color dark = image.color();
        const RectTransform& place = RectOf(button->object());
        // Presses the middle of the button, taken from its own rectangle through the world to
        // pixels, so the test does not depend on the layout.
        button->touchZone().ProcessInput(0, true, canvas.ToPixels(place.transform().PointToWorld({place.rect().Center(), 0})));
        CHECK(button->isPressed());
        CHECK((image.color() != dark || button->touchableSprite));     // the nitro has another picture instead
        ++pressed;
        // Hides the controls while the finger is down. No release is ever sent, so the button has
        // to let go by itself.
        controls.SetActive(false);
        controls.SetActive(true);
        CHECK_FALSE(button->isPressed());
        CHECK(image.color() == dark);
    }
    // If no buttons were found, the loop would pass without having checked anything.
    CHECK(pressed >= 3);
}

TEST_CASE("hands on the steering wheel follow the wheels smoothly")
{
    SteeringSmoother smoother;
    // Starts the smoother at zero, so that the next update is a jump of 0.3.
    smoother.UpdateValue(0, 0.02f);
    smoother.UpdateValue(0.3f, 0.02f);
    // One update takes 10 times 0.02, a fifth, of the way to 0.3, which makes 0.06. Of that, 0.55
    // shows at time 0, so the hands are at 0.033.
    CHECK(smoother.GetSmoothSteer(0) == doctest::Approx(0.3f * 10 * 0.02f * 0.55f));
    // Two seconds of the same input, after which the hands have caught up.
    for (int i = 0; i < 100; ++i)
        smoother.UpdateValue(0.3f, 0.02f);
    CHECK(smoother.GetSmoothSteer(0) == doctest::Approx(0.3f).epsilon(0.01));
}

TEST_CASE("an assistent without values for a steering type leaves it to the usual one")
{
    using Setup = ControlsSetup::Setup;
    const auto help = [](SteeringType mode, float value) -> Setup
    {
        // The same parameter stands twice in the list, and the later one counts: a result of 9
        // would mean that the first had won.
        return {mode, {{{ParamFloat::TailCare, 9}, {ParamFloat::TailCare, value}}}, std::vector<ControlsSetup::IntPair>()};
    };
    ControlsSetup setup;
    // The first assistent has values for buttons and an entry without lists for tilting. The
    // second is the one to fall back on. The third is missing altogether.
    setup.assistents = {{SteeringAssistentType::QuillonRun1, {help(SteeringType::Buttons, 1), {SteeringType::DeviceTilt, {}, {}}}},
                        {SteeringAssistentType::QuillonRun2, {help(SteeringType::Gamepad, 2), help(SteeringType::DeviceTilt, 3)}}};
    // The order matters, since the value stays in the simulator. In the last case neither the
    // assistent nor the usual one has anything for buttons, so the 2 of the case before must still
    // be there.
    const struct { SteeringAssistentType assistent; SteeringType mode; float value; } cases[] = {
        {SteeringAssistentType::QuillonRun1, SteeringType::Buttons, 1},
        {SteeringAssistentType::QuillonRun1, SteeringType::Gamepad, 2},
        {SteeringAssistentType::QuillonRun1, SteeringType::DeviceTilt, 3},     // its own lacks a list
        {SteeringAssistentType::QuillonRun3, SteeringType::Gamepad, 2},
        {SteeringAssistentType::QuillonRun3, SteeringType::Buttons, 2},        // nobody has any: as before
    };
    for (const auto& c : cases)
    {
        setup.ApplyValues(c.assistent, c.mode);
        CHECK(Simulator::GetParamFloat(ParamFloat::TailCare) == c.value);
    }
    // The game's own setup, not the one built above: each assistent must be listed exactly once,
    // neither missing nor double.
    for (const SteeringAssistentType assistent : {SteeringAssistentType::QuillonRun1, SteeringAssistentType::QuillonRun2, SteeringAssistentType::QuillonRun3})
        CHECK(std::ranges::count(ControlsSetup::instance().assistents, assistent, &ControlsSetup::Assistent::assistentType) == 1);
    UnloadAllScenes();
    FreeDestroyed();
}
