/*
 * Turns the events fed since the last frame into the state that the rest of the program polls.
 * FeedInput only queues; BeginInputFrame first ages the old state, then applies the queue in
 * order, holds back finger events that would hide a phase, leans the tilt and runs the actions
 * last, since they read the result. One InputState holds it all, with devices and controls as two
 * vectors matched by index. Reads go by path: the part before the slash picks the kind of device,
 * the rest names the control, and of several devices of that kind the strongest value wins.
 */
#include "engine/input/Input.h"
#include "engine/Time.h"
#include "engine/input/Actions.h"
#include "engine/input/Controls.h"

namespace
{
// ASCII only, so the bytes of longer UTF-8 characters pass unchanged.
char Lower(char c)
{
    return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}

// "<Keyboard>/Enter" and "<Keyboard>/enter" are the same key.
struct SameText
{
    using is_transparent = void;
    // Must fold case just as the comparison below does, or equal names would land in different
    // buckets. This is the FNV-1a scheme; string_view lets Find look up a name without building a
    // string.
    size_t operator()(std::string_view text) const
    {
        size_t hash = 2166136261u;
        for (const char c : text)
            hash = (hash ^ uint8_t(Lower(c))) * 16777619u;
        return hash;
    }
    bool operator()(std::string_view a, std::string_view b) const
    {
        return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Lower(x) == Lower(y); });
    }
};

using Controls = std::unordered_map<std::string, ControlState, SameText, SameText>;

// An index into devices is also an index into controls, so both must grow and shrink together.
struct InputState
{
    std::vector<InputEvent> fed;
    std::vector<InputDevice> devices{{KeyboardId, DeviceKind::Keyboard, "Keyboard"}, {MouseId, DeviceKind::Mouse, "Mouse"}};
    std::vector<Controls> controls{2};          // one for each device
    // Lets ReadControl skip the lookups. True only when every control began the frame at 0 and
    // none was set since.
    bool areAtRest = true;                      // the controls, since the last frame
    int gamepad = 0;                            // last used
    std::vector<Finger> fingers;
    Vector2 pointer;
    Vector2 scroll;
    std::string text;
    float tilt = 0;                             // to the right, in g, by the arrow keys
    // Before the first press, the time since the last one is endless.
    double lastPress = -INFINITY;
};

InputState& Get()
{
    static InputState state;
    return state;
}

// Indexed by DeviceKind, so the order must be that of the enum.
constexpr std::string_view kindNames[] = {"<Keyboard>", "<Mouse>", "<Gamepad>", "<Touchscreen>", "<Sensor>"};

// Half of an axis: of "leftStick/x" at -0.7, "left" is at 0.7 and "right" at 0.
ControlState Half(const ControlState& axis, bool positive)
{
    const auto side = [&](float value) { return std::max(positive ? value : -value, 0.0f); };
    // For the negative half the extremes change places: an axis with lowest -0.9 and highest 0.1
    // gives "left" a highest of 0.9 and a lowest of 0. Without this a quick flick to the left
    // would go unseen.
    return {side(axis.value), side(axis.before), side(positive ? axis.lowest : axis.highest),
            side(positive ? axis.highest : axis.lowest)};
}

// An exact name goes first, so a control fed under a name like "dpad/left" is taken as it is; only
// then is the name read as half of an axis.
ControlState Find(const Controls& controls, std::string_view name)
{
    if (const auto found = controls.find(name); found != controls.end())
        return found->second;
    struct Direction { std::string_view name, axis; bool positive; };
    static constexpr Direction directions[] = {
        {"/left", "/x", false}, {"/right", "/x", true}, {"/down", "/y", false}, {"/up", "/y", true}};
    for (const Direction& direction : directions)
        if (name.ends_with(direction.name))
        {
            // "leftStick/left" loses "/left" and gains "/x".
            std::string axis(name.substr(0, name.size() - direction.name.size()));
            axis += direction.axis;
            const auto found = controls.find(axis);
            return found == controls.end() ? ControlState() : Half(found->second, direction.positive);
        }
    // Cuts off "Button": "leftTriggerButton" reads the axis "leftTrigger", which pressPoint then
    // turns into a button.
    if (name.ends_with("TriggerButton"))
        return Find(controls, name.substr(0, name.size() - 6));
    return {};
}

// The pointer goes into the vector, so it holds only until a device is added or removed.
InputDevice* FindDevice(int id)
{
    for (InputDevice& device : Get().devices)
        if (device.id == id)
            return &device;
    return nullptr;
}

void SetControl(int id, const std::string& name, float value)
{
    InputState& state = Get();
    const InputDevice* device = FindDevice(id);
    if (!device || !device->enabled)
        return;
    // Only a push past the press point makes this the gamepad in use; a slightly drifting stick
    // doesn't take over.
    if (device->kind == DeviceKind::Gamepad && std::abs(value) >= pressPoint)
        state.gamepad = id;
    // The place of the device in its vector finds its controls; a control comes into being with
    // its first event.
    ControlState& control = state.controls[size_t(device - state.devices.data())][name];
    state.areAtRest = false;
    control.typed |= value >= pressPoint;       // fed again while held: the key repeats
    control.value = value;
    // A key that goes to 1 and back to 0 within a frame leaves value 0 but highest 1, which is how
    // WasPressed still notices it.
    control.lowest = std::min(control.lowest, control.value);
    control.highest = std::max(control.highest, control.value);
}

// Leaves highest alone, so a key held until now counts as released in this frame: highest 1, value
// 0.
void Release(Controls& controls)
{
    for (auto& [name, control] : controls)
        control.value = control.lowest = 0;
}

void AddDevice(const InputEvent& event)
{
    InputState& state = Get();
    if (FindDevice(event.device))
        return;
    // A local copy, as listeners get a reference to it and may change the list meanwhile.
    const InputDevice device{event.device, event.deviceKind, event.control, event.model};
    state.devices.push_back(device);
    state.controls.emplace_back();
    if (device.kind == DeviceKind::Gamepad)
        state.gamepad = device.id;
    // Raised last, when both vectors agree again and a listener can already read the new device.
    CallListeners([&] { Input::DeviceChanged().Raise(device, DeviceChange::Added); });
}

void RemoveDevice(int id)
{
    InputState& state = Get();
    const InputDevice* found = FindDevice(id);
    if (!found)
        return;
    // Copied before the erase, which would leave `found` pointing at something else.
    const InputDevice device = *found;
    const ptrdiff_t index = found - state.devices.data();
    state.devices.erase(state.devices.begin() + index);
    state.controls.erase(state.controls.begin() + index);
    if (state.gamepad == id)
    {
        // Falls back to the last gamepad in the list, or to 0 when there is none.
        state.gamepad = 0;
        for (const InputDevice& other : state.devices)
            if (other.kind == DeviceKind::Gamepad)
                state.gamepad = other.id;
    }
    CallListeners([&] { Input::DeviceChanged().Raise(device, DeviceChange::Removed); });
}

Finger* FindFinger(int id)
{
    for (Finger& finger : Get().fingers)
        if (finger.id == id)
            return &finger;
    return nullptr;
}

// Relies on the three finger kinds standing together in the enum.
bool IsOfFinger(const InputEvent& event)
{
    return event.kind >= InputEvent::Kind::FingerDown && event.kind <= InputEvent::Kind::FingerUp;
}

// Everyone sees each finger at least once as it begins and once as it ends, however quick the tap.
bool MustWait(const InputEvent& event, const std::vector<InputEvent>& waiting)
{
    if (!IsOfFinger(event))
        return false;
    // Once one event of a finger waits, its later ones must too, or they would overtake it. Only
    // finger events get into `waiting`, so `device` is a finger's id here.
    for (const InputEvent& other : waiting)
        if (other.device == event.device)
            return true;
    const Finger* finger = FindFinger(event.device);
    if (!finger)
        return false;
    // Down, up and down again in one frame take three: the first shows Began, the second Ended,
    // and in the third the ended finger is gone and the new one can begin.
    return event.kind == InputEvent::Kind::FingerUp ? finger->phase == FingerPhase::Began : finger->phase == FingerPhase::Ended;
}

void MoveFinger(const InputEvent& event)
{
    InputState& state = Get();
    Finger* finger = FindFinger(event.device);
    // Finger 0 moves the pointer even when it isn't down: that is the mouse hovering.
    if (event.device == 0)
        state.pointer = event.value;
    if (event.kind == InputEvent::Kind::FingerDown && !finger)
        state.fingers.push_back({event.device, FingerPhase::Began, event.value});
    // Also the way out for a finger just added, which is complete already; a move or an up without
    // a down ends here too.
    if (!finger)
        return;
    if (event.kind == InputEvent::Kind::FingerUp)
        finger->phase = FingerPhase::Ended;
    else if (finger->phase != FingerPhase::Began && finger->position != event.value)
        finger->phase = FingerPhase::Moved;
    finger->position = event.value;
}

void Apply(const InputEvent& event)
{
    InputState& state = Get();
    // Key and Axis must stay the first kinds in the enum for this comparison. The absolute value
    // lets a stick pushed left or down count.
    if (event.kind == InputEvent::Kind::FingerDown || (event.kind <= InputEvent::Kind::Axis && std::abs(event.value.x) >= pressPoint))
        state.lastPress = Time::UnscaledNow();
    switch (event.kind)
    {
    case InputEvent::Kind::Key:
    case InputEvent::Kind::Axis: SetControl(event.device, event.control, event.value.x); break;
    case InputEvent::Kind::FingerDown:
    case InputEvent::Kind::FingerMove:
    case InputEvent::Kind::FingerUp: MoveFinger(event); break;
    case InputEvent::Kind::Scroll: state.scroll += event.value; break;
    case InputEvent::Kind::Text: state.text += event.control; break;
    case InputEvent::Kind::DeviceAdded: AddDevice(event); break;
    case InputEvent::Kind::DeviceRemoved: RemoveDevice(event.device); break;
    }
}

void ForgetLastFrame()
{
    InputState& state = Get();
    state.areAtRest = true;
    for (Controls& controls : state.controls)
        for (auto& [name, control] : controls)
        {
            // The current value becomes the starting point of the new frame, and typed, not being
            // listed, falls back to false.
            control = {control.value, control.value, control.value, control.value};
            state.areAtRest &= control.value == 0;
        }
    // Must come before the loop below, which would turn ended fingers into still ones that never
    // leave.
    std::erase_if(state.fingers, [](const Finger& finger) { return finger.phase == FingerPhase::Ended; });
    for (Finger& finger : state.fingers)
        finger.phase = FingerPhase::Still;
    state.scroll = {};
    state.text.clear();
}

void TiltByKeys()
{
    constexpr float leaning = 4, straightening = 6;   // g a second: as quick as wrists
    // Both keys together cancel out and straighten it.
    const float target = Input::Value("<Keyboard>/rightArrow") - Input::Value("<Keyboard>/leftArrow");
    float& tilt = Get().tilt;
    // Leaning left while still tilted right first straightens at the quicker rate: tilt 0.5 and
    // target -1 have a negative product. From level, a full lean takes a quarter of a second.
    const float speed = target * tilt < 0 || target == 0 ? straightening : leaning;
    tilt = MoveTowards(tilt, target, speed * Time::UnscaledDelta());
}
}

ControlState ReadControl(std::string_view path)
{
    const InputState& state = Get();
    const size_t slash = path.find('/');
    ControlState strongest;
    // A path without a slash names no control and reads as 0.
    if (slash == path.npos || state.areAtRest)
        return strongest;
    for (size_t i = 0; i < state.devices.size(); ++i)
    {
        if (!SameText()(path.substr(0, slash), kindNames[int(state.devices[i].kind)]))
            continue;
        const ControlState control = Find(state.controls[i], path.substr(slash + 1));
        strongest.typed |= control.typed;
        using State = ControlState;
        // Each field is picked by size, sign kept: two sticks at -0.8 and 0.3 read -0.8. The
        // fields may thus come from different devices.
        for (float State::*part : {&State::value, &State::before, &State::lowest, &State::highest})
            if (std::abs(control.*part) > std::abs(strongest.*part))
                strongest.*part = control.*part;
    }
    return strongest;
}

std::vector<NewPress> NewPresses()
{
    InputState& state = Get();
    std::vector<NewPress> presses;
    for (size_t i = 0; i < state.devices.size(); ++i)
        for (const auto& [name, control] : state.controls[i])
        {
            const std::string path = fmt::format("{}/{}", kindNames[int(state.devices[i].kind)], name);
            const bool isStick = path.ends_with("Stick/x") || path.ends_with("Stick/y");
            const bool isUpright = path.ends_with('y');
            const std::string stick = path.substr(0, path.size() - 1);
            // A stick axis is reported as the half that was pushed: "leftStick/x" rising from 0 to
            // 0.8 gives "leftStick/right".
            if (control.before < pressPoint && control.highest >= pressPoint)
                presses.push_back({!isStick ? path : stick + (isUpright ? "up" : "right"), control.highest});
            // The value is turned positive, so presses to either side compare alike. A stick
            // thrown from one side to the other in a frame can report both.
            if (control.before > -pressPoint && control.lowest <= -pressPoint)
                presses.push_back({!isStick ? path : stick + (isUpright ? "down" : "left"), -control.lowest});
        }
    return presses;
}

void SwallowPresses()
{
    // With before and highest equal to value, nothing crosses the press point any more. A held key
    // still reads as held.
    for (Controls& controls : Get().controls)
        for (auto& [name, control] : controls)
            control = {control.value, control.value, control.value, control.value};
}

const std::vector<Finger>& Input::Fingers()
{
    return Get().fingers;
}

Vector2 Input::PointerPosition()
{
    const InputState& state = Get();
    // The front finger is the one down longest.
    return state.fingers.empty() ? state.pointer : state.fingers.front().position;
}

Vector2 Input::Scroll()
{
    return Get().scroll;
}

Vector3 Input::Acceleration()
{
    // A sensor's mere presence switches the arrow keys off, even while it reads 0.
    for (const InputDevice& device : Get().devices)
        if (device.kind == DeviceKind::Sensor)
            return {Value("<Sensor>/acceleration/x"), Value("<Sensor>/acceleration/y"), Value("<Sensor>/acceleration/z")};
    const float tilt = Get().tilt;
    // Keeps the length at 1 g: tilt 0.6 gives y -0.8.
    return {tilt, -std::sqrt(1 - tilt * tilt), 0};
}

float Input::Value(std::string_view path)
{
    return ReadControl(path).value;
}

bool Input::WasPressed(std::string_view path)
{
    const ControlState control = ReadControl(path);
    // A key already down when the frame began doesn't count, even if let go and pressed again
    // within it.
    return control.before < pressPoint && control.highest >= pressPoint;
}

bool Input::WasReleased(std::string_view path)
{
    const ControlState control = ReadControl(path);
    // Looks at highest rather than before, so a quick tap is both pressed and released in the same
    // frame.
    return control.highest >= pressPoint && control.value < pressPoint;
}

bool Input::WasTyped(std::string_view path)
{
    return ReadControl(path).typed;
}

bool Input::BackPressed()
{
    return WasPressed("<Keyboard>/escape") || WasPressed("<Gamepad>/buttonEast");
}

bool Input::AnyKeyPressed()
{
    return std::ranges::any_of(NewPresses(), [](const NewPress& press)
    {
        return press.path.starts_with("<Keyboard>") || press.path.starts_with("<Gamepad>");
    });
}

const std::string& Input::TypedText()
{
    return Get().text;
}

double Input::LastPress()
{
    return Get().lastPress;
}

const std::vector<InputDevice>& Input::Devices()
{
    return Get().devices;
}

bool Input::HasGamepad()
{
    return Gamepad() != nullptr;
}

const InputDevice* Input::Gamepad()
{
    // Null when no device has that id. The pointer holds only until the list changes.
    return FindDevice(Get().gamepad);
}

void Input::SetDeviceEnabled(int id, bool enabled)
{
    InputState& state = Get();
    InputDevice* device = FindDevice(id);
    // Setting what is already set raises no signal.
    if (!device || device->enabled == enabled)
        return;
    device->enabled = enabled;
    Release(state.controls[size_t(device - state.devices.data())]);
    const InputDevice copy = *device;            // the list may change while others hear of it
    DeviceChanged().Raise(copy, enabled ? DeviceChange::Enabled : DeviceChange::Disabled);
}

Signal<const InputDevice&, DeviceChange>& Input::DeviceChanged()
{
    static Signal<const InputDevice&, DeviceChange> signal;
    return signal;
}

void FeedInput(InputEvent event)
{
    // Nothing changes until the next BeginInputFrame, so all readers within a frame see the same
    // state.
    Get().fed.push_back(std::move(event));
}

void BeginInputFrame()
{
    ForgetLastFrame();
    std::vector<InputEvent> waiting;
    // The queue is taken out first, so a listener that feeds events during the loop doesn't alter
    // the vector being walked.
    for (InputEvent& event : std::exchange(Get().fed, {}))
        if (MustWait(event, waiting))
            waiting.push_back(std::move(event));
        else
            Apply(event);
    std::vector<InputEvent>& fed = Get().fed;    // a listener may have fed more
    // Those held back go in front, being older than anything fed meanwhile.
    fed.insert(fed.begin(), std::make_move_iterator(waiting.begin()), std::make_move_iterator(waiting.end()));
    TiltByKeys();
    UpdateActions();
}
