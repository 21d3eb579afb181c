/*
 * Translates SDL events into InputEvents and hands them to FeedInput. FeedWindowInput picks a
 * handler by event type. The mouse and touch screens share the list of fingers, so a held left
 * button arrives as a finger too. Gamepad axes are looked up in the list of open gamepads, which
 * OpenGamepadAt fills and CloseGamepad empties. Pointer positions are given in pixels with y
 * growing upwards, while SDL counts y from the top. Both lists belong to the whole file and have
 * no lock.
 */
#include "engine/input/WindowInput.h"
#include "engine/Log.h"
#include "engine/input/Input.h"
#include "engine/input/KeyNames.h"
#include <SDL.h>

namespace
{
using Fed = InputEvent::Kind;

// Added to SDL's joystick instance id, so instance 2 becomes device 18. Adding, removing, axes and
// buttons must all use the same sum, or events would reach a different device.
constexpr int firstGamepadId = 16;
constexpr SDL_FingerID mouseFinger = -1;

struct Stick
{
    std::string name;
    // The last position before the dead zone, y already pointing up. SDL reports one axis at a
    // time, so the other has to be remembered here.
    Vector2 raw;
};

struct OpenGamepad
{
    SDL_GameController* device;
    int id;
    Stick left{"leftStick", {}}, right{"rightStick", {}};
};

std::vector<OpenGamepad> gamepads;
std::vector<SDL_FingerID> fingers;       // the place in the list is the finger's number; 0: free

constexpr SDL_FingerID noFinger = 0;

// A finger keeps its number until it lifts, and a new one takes the lowest free place. If fingers
// 0 and 1 are down and 0 lifts, the other stays 1 and the next to come down is 0.
int NumberOf(SDL_FingerID finger)
{
    finger = finger == mouseFinger ? mouseFinger : finger + 1;       // SDL may count from 0
    const auto known = std::ranges::find(fingers, finger);
    if (known != fingers.end())
        return int(known - fingers.begin());
    const auto free = std::ranges::find(fingers, noFinger);
    if (free == fingers.end())
    {
        fingers.push_back(finger);
        return int(fingers.size()) - 1;
    }
    *free = finger;
    return int(free - fingers.begin());
}

void FeedFinger(Fed kind, SDL_FingerID finger, Vector2 position)
{
    const int number = NumberOf(finger);
    FeedInput({kind, number, {}, position});
    // The place is freed after the event is fed, so that FingerUp still carries the number that
    // FingerDown had.
    if (kind == Fed::FingerUp)
        fingers[size_t(number)] = noFinger;
}

void FeedMouseButton(const SDL_MouseButtonEvent& event, Vector2 position)
{
    const bool pressed = event.state == SDL_PRESSED;
    static constexpr const char* names[] = {"", "leftButton", "middleButton", "rightButton", "backButton", "forwardButton"};
    // SDL counts buttons from 1, so the empty name only fills place 0. Buttons from 6 on have no
    // name and feed nothing.
    if (event.button < std::size(names))
        FeedInput({Fed::Key, MouseId, names[event.button], {pressed, 0}});
    if (event.button == SDL_BUTTON_LEFT)
        FeedFinger(pressed ? Fed::FingerDown : Fed::FingerUp, mouseFinger, position);
}

// With the left button down this drags the mouse's finger. Otherwise the mouse hovers as finger 0,
// but only while every place is free, since 0 might belong to a finger on the screen.
void FeedMouseMotion(Vector2 position)
{
    if (std::ranges::find(fingers, mouseFinger) != fingers.end())
        FeedFinger(Fed::FingerMove, mouseFinger, position);
    else if (std::ranges::count(fingers, noFinger) == std::ssize(fingers))
        FeedInput({Fed::FingerMove, 0, {}, position});              // hovers
}

void FeedTouch(const SDL_TouchFingerEvent& event, Vector2 windowSize)
{
    if (SDL_GetTouchDeviceType(event.touchId) != SDL_TOUCH_DEVICE_DIRECT)
        return;                                                      // a touch pad moves the mouse already
    const bool moves = event.type == SDL_FINGERMOTION;
    // SDL gives touches as 0 to 1 from the top: in a window 1000 high, 0.25 becomes 750 from the
    // bottom.
    FeedFinger(moves ? Fed::FingerMove : event.type == SDL_FINGERDOWN ? Fed::FingerDown : Fed::FingerUp, event.fingerId, Vector2(event.x, 1 - event.y) * windowSize);
}

const char* Model(SDL_GameController* device)
{
    switch (SDL_GameControllerGetType(device))
    {
    case SDL_CONTROLLER_TYPE_XBOX360:
    case SDL_CONTROLLER_TYPE_XBOXONE: return "Xbox";
    case SDL_CONTROLLER_TYPE_PS3:
    case SDL_CONTROLLER_TYPE_PS4:
    case SDL_CONTROLLER_TYPE_PS5: return "DualShock";
    default: return "";
    }
}

void OpenGamepadAt(int index)
{
    SDL_GameController* device = SDL_GameControllerOpen(index);
    if (!device)
        return LogWarning(fmt::format("Cannot use a gamepad: {}", SDL_GetError()));
    // The index is good only for opening; later events name the gamepad by its instance id.
    const int id = firstGamepadId + SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(device));
    for (const OpenGamepad& gamepad : gamepads)
        if (gamepad.id == id)
            return SDL_GameControllerClose(device);                  // known already; this only takes back the count
    gamepads.push_back({device, id});
    const char* name = SDL_GameControllerName(device);
    FeedInput({Fed::DeviceAdded, id, name ? name : "Gamepad", {}, DeviceKind::Gamepad, Model(device)});
}

// Serves both unplugging and StopGamepads. An unknown id is ignored, which covers devices that
// could not be opened.
void CloseGamepad(int id)
{
    const auto found = std::ranges::find(gamepads, id, &OpenGamepad::id);
    if (found == gamepads.end())
        return;
    SDL_GameControllerClose(found->device);
    gamepads.erase(found);
    FeedInput({Fed::DeviceRemoved, id});
}

// Worn sticks never rest at 0 nor reach 1.
float WithoutDeadZone(float value, float inner, float outer)
{
    return std::clamp((value - inner) / (outer - inner), 0.0f, 1.0f);
}

// The dead zone works on the length, not on each axis, so the direction stays true: a length of
// 0.525 becomes (0.525 - 0.125) / 0.8 = 0.5. Both axes are fed although one moved, because the new
// length changes both.
void FeedStick(int id, const Stick& stick)
{
    const Vector2 value = Normalize(stick.raw) * WithoutDeadZone(Length(stick.raw), 0.125f, 0.925f);
    FeedInput({Fed::Axis, id, stick.name + "/x", {value.x, 0}});
    FeedInput({Fed::Axis, id, stick.name + "/y", {value.y, 0}});
}

void FeedAxis(const SDL_ControllerAxisEvent& event)
{
    const int id = firstGamepadId + event.which;
    const auto gamepad = std::ranges::find(gamepads, id, &OpenGamepad::id);
    if (gamepad == gamepads.end())
        return;
    // SDL's range is -32768 to 32767, so the lowest value would come out slightly below -1.
    const float value = std::max(float(event.value) / 32767, -1.0f);
    const float trigger = WithoutDeadZone(value, 0.04f, 0.98f);
    switch (event.axis)
    {
    case SDL_CONTROLLER_AXIS_LEFTX: gamepad->left.raw.x = value; return FeedStick(id, gamepad->left);
    // SDL's sticks count downwards as positive; here up is positive.
    case SDL_CONTROLLER_AXIS_LEFTY: gamepad->left.raw.y = -value; return FeedStick(id, gamepad->left);
    case SDL_CONTROLLER_AXIS_RIGHTX: gamepad->right.raw.x = value; return FeedStick(id, gamepad->right);
    case SDL_CONTROLLER_AXIS_RIGHTY: gamepad->right.raw.y = -value; return FeedStick(id, gamepad->right);
    case SDL_CONTROLLER_AXIS_TRIGGERLEFT: return FeedInput({Fed::Axis, id, "leftTrigger", {trigger, 0}});
    case SDL_CONTROLLER_AXIS_TRIGGERRIGHT: return FeedInput({Fed::Axis, id, "rightTrigger", {trigger, 0}});
    }
}

void FeedButton(const SDL_ControllerButtonEvent& event)
{
    // Indexed by SDL's button number, so the order must stay that of SDL_GameControllerButton.
    // Buttons beyond the list are dropped.
    static constexpr const char* names[] = {
        "buttonSouth", "buttonEast", "buttonWest", "buttonNorth", "select", "systemButton", "start", "leftStickPress",
        "rightStickPress", "leftShoulder", "rightShoulder", "dpad/up", "dpad/down", "dpad/left", "dpad/right"};
    if (event.button < std::size(names))
        FeedInput({Fed::Key, firstGamepadId + event.which, names[event.button], {event.state == SDL_PRESSED, 0}});
}

void FeedKey(const SDL_KeyboardEvent& event)
{
    // The scancode is the key's place on the keyboard, whatever letter the layout puts there.
    // Repeats of a held key are fed as further presses.
    const std::string name = KeyName(event.keysym.scancode);
    if (!name.empty())
        FeedInput({Fed::Key, KeyboardId, name, {event.state == SDL_PRESSED, 0}});
}
}

void StartGamepads()
{
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
        LogWarning(fmt::format("Gamepads will not work: {}", SDL_GetError()));
}

void StopGamepads()
{
    // Gamepads must be closed while SDL's subsystem still runs. Each call removes the last entry,
    // so the loop ends, and a DeviceRemoved goes out for each.
    while (!gamepads.empty())
        CloseGamepad(gamepads.back().id);
    if (SDL_WasInit(SDL_INIT_GAMECONTROLLER))
        SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

void FeedWindowInput(const SDL_Event& event, Vector2 windowSize, float pixelsPerPoint)
{
    const auto pixels = [&](int x, int y)
    {
        // Mouse positions come in points from the top. With 2 pixels per point and a height of
        // 600, y = 10 becomes 600 - 1 - 20 = 579.
        return Vector2(float(x) * pixelsPerPoint, windowSize.y - 1 - float(y) * pixelsPerPoint);
    };
    switch (event.type)
    {
    case SDL_KEYDOWN:
    case SDL_KEYUP: return FeedKey(event.key);
    case SDL_TEXTINPUT: return FeedInput({Fed::Text, KeyboardId, event.text.text});
    case SDL_MOUSEMOTION: return FeedMouseMotion(pixels(event.motion.x, event.motion.y));
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: return FeedMouseButton(event.button, pixels(event.button.x, event.button.y));
    case SDL_MOUSEWHEEL: return FeedInput({Fed::Scroll, MouseId, {}, {event.wheel.preciseX, event.wheel.preciseY}});
    case SDL_FINGERDOWN:
    case SDL_FINGERUP:
    case SDL_FINGERMOTION: return FeedTouch(event.tfinger, windowSize);
    // SDL means different things by `which`: a device index when one is added, an instance id when
    // one is removed.
    case SDL_CONTROLLERDEVICEADDED: return OpenGamepadAt(event.cdevice.which);
    case SDL_CONTROLLERDEVICEREMOVED: return CloseGamepad(firstGamepadId + event.cdevice.which);
    case SDL_CONTROLLERAXISMOTION: return FeedAxis(event.caxis);
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP: return FeedButton(event.cbutton);
    }
}
