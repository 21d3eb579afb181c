#pragma once
// Fingers, keys, gamepads and sensors as they are now. The mouse is a finger. What they mean is in Actions.h.
#include "engine/Math.h"
#include "engine/Signal.h"
#include <string>
#include <vector>

enum class FingerPhase : uint8_t { Began, Moved, Still, Ended, Canceled };

struct Finger
{
    int id = 0;                        // the lowest free one: the mouse and a first finger are 0, a second finger is 1
    FingerPhase phase = FingerPhase::Began;
    Vector2 position;                  // pixels from the lower left; of an ended one, where it was last
};

enum class DeviceKind : uint8_t { Keyboard, Mouse, Gamepad, Touch, Sensor };
enum class DeviceChange : uint8_t
{
    Added, Removed, Disconnected, Reconnected, Enabled, Disabled, UsageChanged, ConfigurationChanged,
};

struct InputDevice
{
    int id = 0;
    DeviceKind kind = DeviceKind::Keyboard;
    std::string name;                  // as its maker calls it
    std::string model;                 // "Xbox", "DualShock" or empty: decides what its buttons are called
    bool enabled = true;
};
inline constexpr int KeyboardId = 1, MouseId = 2;          // these two are always there

// Controls are named by paths: "<Keyboard>/a", "<Gamepad>/leftStick/x", "<Mouse>/rightButton". A key is named after its
// place on an English keyboard, so that W A S D lie together on every one; DisplayName in Actions.h says what is printed on it.
// A stick also has halves, "<Gamepad>/leftStick/left"; "<Gamepad>" means whichever is used.
class Input
{
public:
    static const std::vector<Finger>& Fingers();
    static Vector2 PointerPosition();                      // of the first finger, else of the mouse
    static Vector2 Scroll();                               // of the wheel in this frame
    static Vector3 Acceleration();                         // g, device axes; the arrow keys tilt it where there is no sensor

    static float Value(std::string_view path);             // -1 to 1, 0 when there is no such control now
    static bool WasPressed(std::string_view path);         // in this frame
    static bool WasReleased(std::string_view path);
    static bool WasTyped(std::string_view path);           // pressed, or repeated while held: for text fields
    static bool BackPressed();                             // Escape, or B on a gamepad, in this frame
    static bool AnyKeyPressed();                           // or a gamepad's button or stick, in this frame; not the mouse
    static const std::string& TypedText();                 // UTF-8, in this frame
    static double LastPress();                             // of anything, also a stick: unscaled time

    static const std::vector<InputDevice>& Devices();
    static bool HasGamepad();
    static const InputDevice* Gamepad();                   // the one last used, null without one
    static void SetDeviceEnabled(int id, bool enabled);    // a disabled one is silent
    static Signal<const InputDevice&, DeviceChange>& DeviceChanged();
};

// What happens to the program's window and devices in a frame, in order. The window feeds it; tests and replays can too.
struct InputEvent
{
    enum class Kind : uint8_t { Key, Axis, FingerDown, FingerMove, FingerUp, Scroll, Text, DeviceAdded, DeviceRemoved } kind;
    int device = KeyboardId;                               // or finger
    std::string control;                                   // without the device: "leftStick/x"; typed text; a new device's name
    Vector2 value;                                         // x: 1 while pressed, an axis from -1 to 1; a position in pixels
    DeviceKind deviceKind = DeviceKind::Gamepad;           // of a new device
    std::string model;
};
void FeedInput(InputEvent event);
void BeginInputFrame();                                    // for the frame loop: what was fed becomes what is
