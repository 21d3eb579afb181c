/*
 * Follows input from its source to the state that Input reports, partly from SDL with a virtual
 * joystick and pushed events, partly from events fed directly. Frame first reads the window
 * events, then begins the input frame, which makes them the current state. Some changes need a
 * second frame to show, and the tests run one where that is so.
 */
#include "engine/device/Window.h"
#include "engine/input/Actions.h"
#include "engine/input/Input.h"
#include <SDL.h>
#include <doctest/doctest.h>

using Fed = InputEvent::Kind;

namespace
{
void Frame()
{
    // Has to come first, so that what SDL has queued belongs to the frame that begins next.
    ReadWindowEvents();
    BeginInputFrame();
}
}

TEST_CASE("a gamepad is plugged in, used and pulled out")
{
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");   // a window without a display never has the focus
    REQUIRE(OpenWindow({.width = 64, .height = 64, .offscreen = true}));
    Frame();
    std::string changes;
    const auto note = [&changes](const InputDevice& device, DeviceChange change)
    {
        if (device.kind == DeviceKind::Gamepad)
            changes += change == DeviceChange::Added ? "+" : "-";
    };
    // Subscribed after the first Frame, so devices that were there from the start are not noted.
    const Subscription changed = Input::DeviceChanged().Subscribe(note);

    const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
    REQUIRE(index >= 0);
    SDL_Joystick* pad = SDL_JoystickOpen(index);
    Frame();
    CHECK(changes == "+");
    CHECK(Input::HasGamepad());

    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTX, -32768);
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTY, 2000);      // a worn stick
    SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_B, 1);
    Frame();
    Frame();                                                              // SDL reads the pad as it reads events
    CHECK(Input::Value("<Gamepad>/leftStick/left") == doctest::Approx(1).epsilon(0.01));
    CHECK(Input::Value("<Gamepad>/leftStick/right") == 0);
    // 2000 of 32767 is about 0.06, which has to stay near rest.
    CHECK(std::abs(Input::Value("<Gamepad>/leftStick/y")) < 0.1f);
    CHECK(Input::Value("<Gamepad>/buttonEast") == 1);

    SDL_JoystickClose(pad);
    SDL_JoystickDetachVirtual(index);
    Frame();
    Frame();
    CHECK(changes == "+-");
    CHECK(!Input::HasGamepad());
    CHECK(Input::Value("<Gamepad>/leftStick/left") == 0);
    CloseWindow();
    BeginInputFrame();
}

TEST_CASE("a tap within one frame is seen to begin and to end")
{
    FeedInput({Fed::FingerDown, 0, {}, {10, 20}});
    FeedInput({Fed::FingerUp, 0, {}, {10, 20}});
    FeedInput({Fed::FingerDown, 0, {}, {30, 20}});
    FeedInput({Fed::Key, KeyboardId, "space", {1, 0}});
    FeedInput({Fed::Key, KeyboardId, "space", {0, 0}});
    // A finger goes through one change per frame: down, up and down again take frames 0 to 2, and
    // frame 3 finds it still. The key differs, as its press and release both show in frame 0.
    const FingerPhase phases[] = {FingerPhase::Began, FingerPhase::Ended, FingerPhase::Began, FingerPhase::Still};
    const float places[] = {10, 10, 30, 30};
    for (int frame = 0; frame < 4; ++frame)
    {
        INFO(frame);
        BeginInputFrame();
        REQUIRE(Input::Fingers().size() == 1);
        CHECK(Input::Fingers()[0].phase == phases[frame]);
        CHECK(Input::PointerPosition().x == places[frame]);
        // The capital S is deliberate: paths match without regard to case.
        CHECK(Input::WasPressed("<Keyboard>/Space") == (frame == 0));
        CHECK(Input::WasReleased("<Keyboard>/space") == (frame == 0));
    }
    FeedInput({Fed::FingerUp, 0, {}, {30, 20}});
    BeginInputFrame();
    // The first frame shows the finger as ended, the second drops it.
    BeginInputFrame();
    CHECK(Input::Fingers().empty());
}

TEST_CASE("the mouse is a finger, measured from the lower left")
{
    REQUIRE(OpenWindow({.width = 200, .height = 100, .offscreen = true}));
    SDL_Event event{};
    event.type = SDL_MOUSEBUTTONDOWN;
    event.button.state = SDL_PRESSED;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.x = 150;
    event.button.y = 9;
    SDL_PushEvent(&event);
    Frame();
    REQUIRE(Input::Fingers().size() == 1);
    // SDL counts rows from the top, 0 to 99 here, so row 9 becomes 99 - 9 = 90.
    CHECK(Input::Fingers()[0].position == Vector2(150, 90));
    event.type = SDL_MOUSEBUTTONUP;
    event.button.state = SDL_RELEASED;
    SDL_PushEvent(&event);
    Frame();
    Frame();
    CHECK(Input::Fingers().empty());
    CloseWindow();
}
