/*
 * Turns the input of one frame into what a menu understands. Read first lets the waiting time run
 * on, because it decides whether the driving keys count, and then asks for direction, buttons,
 * scrolling and device. Direction remembers what is held and when it repeats, so Read should run
 * once a frame. After AwaitRest the named keys are ignored until they have been quiet for long
 * enough.
 */
#include "engine/ui/controls/MenuKeys.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/controls/Touches.h"

namespace
{
constexpr double firstRepeat = 0.4, nextRepeat = 0.12;     // seconds

constexpr struct { Vector2 way; const char* controls[3]; } directions[] = {
    {{0, 1}, {"<Keyboard>/upArrow", "<Gamepad>/dpad/up", "<Gamepad>/leftStick/up"}},
    {{0, -1}, {"<Keyboard>/downArrow", "<Gamepad>/dpad/down", "<Gamepad>/leftStick/down"}},
    {{-1, 0}, {"<Keyboard>/leftArrow", "<Gamepad>/dpad/left", "<Gamepad>/leftStick/left"}},
    {{1, 0}, {"<Keyboard>/rightArrow", "<Gamepad>/dpad/right", "<Gamepad>/leftStick/right"}},
};
// The gap between the two values keeps a stick that sinks a little from counting as let go.
constexpr float held = 0.35f;          // less than it takes to press

bool WasAnyPressed(std::initializer_list<const char*> controls)
{
    return std::ranges::any_of(controls, [](const char* control) { return Input::WasPressed(control); });
}

// The gamepad is asked first and wins when both are used in the same frame.
std::optional<MenuDevice> DeviceUsed()
{
    if (WasAnyPressed({"<Gamepad>/buttonSouth", "<Gamepad>/buttonEast", "<Gamepad>/buttonWest", "<Gamepad>/buttonNorth",
                       "<Gamepad>/start", "<Gamepad>/select", "<Gamepad>/leftShoulder", "<Gamepad>/rightShoulder",
                       "<Gamepad>/rightTrigger", "<Gamepad>/dpad/up", "<Gamepad>/dpad/down", "<Gamepad>/dpad/left",
                       "<Gamepad>/dpad/right", "<Gamepad>/leftStick/up", "<Gamepad>/leftStick/down",
                       "<Gamepad>/leftStick/left", "<Gamepad>/leftStick/right"}))
        return MenuDevice::Gamepad;
    if (!Input::TypedText().empty() ||
        WasAnyPressed({"<Keyboard>/enter", "<Keyboard>/numpadEnter", "<Keyboard>/space", "<Keyboard>/escape", "<Keyboard>/tab",
                       "<Keyboard>/q", "<Keyboard>/e", "<Keyboard>/upArrow", "<Keyboard>/downArrow", "<Keyboard>/leftArrow",
                       "<Keyboard>/rightArrow"}))
        return MenuDevice::Keys;
    return std::nullopt;
}

float ScrollAsked()
{
    constexpr float page = 0.8f, stickSpeed = 2, deadZone = 0.25f;     // heights of a view, and those a second
    // Turned round, since a stick pushed up gives a positive value and scrolling counts downwards.
    const float stick = -Input::Value("<Gamepad>/rightStick/y");
    // The stick gives a speed: fully pushed, a frame of 0.02 seconds scrolls 0.04 of a view. A
    // page key gives one jump that leaves a fifth of the old view to be seen.
    if (std::abs(stick) > deadZone)
        return stick * stickSpeed * Time::UnscaledDelta();
    return page * float(Input::WasTyped("<Keyboard>/pageDown") - Input::WasTyped("<Keyboard>/pageUp"));
}
}

MenuKeys MenuKeyReader::Read()
{
    NoteRest();
    return {
        .way = Direction(),
        .submit = IsAnyPressed({"<Keyboard>/enter", "<Keyboard>/numpadEnter", "<Keyboard>/space", "<Gamepad>/buttonSouth"}),
        .topBar = IsAnyPressed({"<Keyboard>/tab", "<Gamepad>/select"}),
        .pageStep = IsAnyPressed({"<Keyboard>/e", "<Gamepad>/rightShoulder"}) -
                    IsAnyPressed({"<Keyboard>/q", "<Gamepad>/leftShoulder"}),
        .scroll = ScrollAsked(),
        .device = DeviceUsed(),
    };
}

void MenuKeyReader::AwaitRest(std::vector<std::string> drivingKeys, float firstLook, float quiet)
{
    m_drivingKeys = std::move(drivingKeys);
    m_restIn = m_firstLook = firstLook;
    m_quiet = quiet;
}

bool MenuKeyReader::Counts(std::string_view control) const
{
    return !IsAwaitingRest() || std::ranges::count(m_drivingKeys, control) == 0;
}

bool MenuKeyReader::IsAnyPressed(std::initializer_list<const char*> controls) const
{
    return std::ranges::any_of(controls, [this](const char* control) { return Input::WasPressed(control) && Counts(control); });
}

void MenuKeyReader::NoteRest()
{
    if (!IsAwaitingRest())
        return;
    // Unscaled, so the wait also ends while the game stands still.
    m_restIn -= Time::UnscaledDelta();
    // While the interface is locked the full first wait begins again. Otherwise a press only
    // lengthens a short rest: with a quiet time of 0.5, a remaining 0.2 becomes 0.5 and 0.8 stays.
    if (InterfaceLock::IsLocked())
        m_restIn = m_firstLook;                        // the result is yet to come
    else if (std::ranges::any_of(m_drivingKeys, [](const std::string& key) { return Input::WasPressed(key); }))
        m_restIn = std::max(m_restIn, m_quiet);
}

Vector2 MenuKeyReader::Direction()
{
    const double now = Time::UnscaledNow();
    bool isStillHeld = false;
    for (const auto& direction : directions)
        for (const char* control : direction.controls)
        {
            if (!Counts(control))
                continue;
            // A stick near its threshold can be pressed again and again without being let go. For
            // the direction already held that is no new step; arrows and the cross may be tapped
            // as fast as one likes.
            const bool wobbles = m_held == direction.way && std::strstr(control, "Stick");
            if (Input::WasPressed(control) && !wobbles)
            {
                m_repeatAt = now + firstRepeat;
                // The first step comes at once. Held on, the next follow after 0.4, 0.52 and 0.64
                // seconds.
                return m_held = direction.way;
            }
            isStillHeld |= m_held == direction.way && Input::Value(control) > held;
        }
    if (!isStillHeld)
        m_held = {};
    // After StopRepeating the time is infinite, so a held key stays silent until a new press sets
    // it.
    if (!isStillHeld || now < m_repeatAt)
        return {};
    // Counted from now, not from the time that was due, so a slow frame gives one step and not
    // several at once.
    m_repeatAt = now + nextRepeat;
    return m_held;
}
