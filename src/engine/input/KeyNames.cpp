/*
 * Translates between SDL's scancodes, the key names used in control paths, and the labels shown to
 * the player. KeyName gives a scancode its path name, by arithmetic for runs of keys and from a
 * table for the rest, and KeyCalled searches it backwards. DisplayName builds on both: a key is
 * labelled by the current keyboard layout, a gamepad button by the model last used, and whatever
 * neither knows by spacing out its path name.
 */
#include "engine/input/KeyNames.h"
#include "engine/Utf8.h"
#include "engine/input/Actions.h"
#include "engine/input/Input.h"
#include <SDL_keyboard.h>

namespace
{
// Several codes may share a name, as the two for "escape" do; KeyCalled then returns the lowest
// code.
struct Key
{
    SDL_Scancode code;
    std::string_view name;
};

// Letters, digits and function keys are named after what stands on them.
constexpr Key keys[] = {
    {SDL_SCANCODE_SPACE, "space"}, {SDL_SCANCODE_RETURN, "enter"}, {SDL_SCANCODE_TAB, "tab"},
    {SDL_SCANCODE_ESCAPE, "escape"}, {SDL_SCANCODE_AC_BACK, "escape"},
    {SDL_SCANCODE_BACKSPACE, "backspace"}, {SDL_SCANCODE_DELETE, "delete"}, {SDL_SCANCODE_INSERT, "insert"},
    {SDL_SCANCODE_LEFT, "leftArrow"}, {SDL_SCANCODE_RIGHT, "rightArrow"}, {SDL_SCANCODE_UP, "upArrow"}, {SDL_SCANCODE_DOWN, "downArrow"},
    {SDL_SCANCODE_HOME, "home"}, {SDL_SCANCODE_END, "end"}, {SDL_SCANCODE_PAGEUP, "pageUp"}, {SDL_SCANCODE_PAGEDOWN, "pageDown"},
    {SDL_SCANCODE_LSHIFT, "leftShift"}, {SDL_SCANCODE_RSHIFT, "rightShift"},
    {SDL_SCANCODE_LCTRL, "leftCtrl"}, {SDL_SCANCODE_RCTRL, "rightCtrl"},
    {SDL_SCANCODE_LALT, "leftAlt"}, {SDL_SCANCODE_RALT, "rightAlt"},
    {SDL_SCANCODE_LGUI, "leftMeta"}, {SDL_SCANCODE_RGUI, "rightMeta"},
    {SDL_SCANCODE_CAPSLOCK, "capsLock"}, {SDL_SCANCODE_PAUSE, "pause"}, {SDL_SCANCODE_PRINTSCREEN, "printScreen"},
    {SDL_SCANCODE_MINUS, "minus"}, {SDL_SCANCODE_EQUALS, "equals"}, {SDL_SCANCODE_COMMA, "comma"}, {SDL_SCANCODE_PERIOD, "period"},
    {SDL_SCANCODE_SLASH, "slash"}, {SDL_SCANCODE_SEMICOLON, "semicolon"}, {SDL_SCANCODE_APOSTROPHE, "quote"},
    {SDL_SCANCODE_LEFTBRACKET, "leftBracket"}, {SDL_SCANCODE_RIGHTBRACKET, "rightBracket"},
    {SDL_SCANCODE_BACKSLASH, "backslash"}, {SDL_SCANCODE_GRAVE, "backquote"}, {SDL_SCANCODE_NONUSBACKSLASH, "oem1"},
    {SDL_SCANCODE_KP_PLUS, "numpadPlus"}, {SDL_SCANCODE_KP_MINUS, "numpadMinus"}, {SDL_SCANCODE_KP_MULTIPLY, "numpadMultiply"},
    {SDL_SCANCODE_KP_DIVIDE, "numpadDivide"}, {SDL_SCANCODE_KP_ENTER, "numpadEnter"}, {SDL_SCANCODE_KP_PERIOD, "numpadPeriod"},
    {SDL_SCANCODE_KP_0, "numpad0"},
};

// One button as a path names it, then its neutral label and those of the two known models.
struct Button
{
    std::string_view control, name, xbox, dualShock;
};

constexpr Button buttons[] = {
    {"buttonSouth", "Lower Button", "A", "Cross"},
    {"buttonEast", "Right Button", "B", "Circle"},
    {"buttonWest", "Left Button", "X", "Square"},
    {"buttonNorth", "Upper Button", "Y", "Triangle"},
    {"leftShoulder", "Left Shoulder", "LB", "L1"},
    {"rightShoulder", "Right Shoulder", "RB", "R1"},
    {"leftTrigger", "Left Trigger", "LT", "L2"},
    {"rightTrigger", "Right Trigger", "RT", "R2"},
    {"leftStickPress", "Left Stick Press", "LS", "L3"},
    {"rightStickPress", "Right Stick Press", "RS", "R3"},
    {"start", "Start", "Menu", "Options"},
    {"select", "Select", "View", "Share"},
    {"systemButton", "System Button", "Xbox", "PS"},
    {"dpad", "D-Pad", "D-Pad", "D-Pad"},
};

// The label follows the gamepad last used, so it can change while the program runs. Without a
// gamepad, or with another model, the neutral name is taken.
std::string ButtonName(std::string_view control)
{
    const InputDevice* gamepad = Input::Gamepad();
    const std::string_view model = gamepad ? std::string_view(gamepad->model) : std::string_view();
    for (const Button& button : buttons)
        if (control == button.control)
            return std::string(model == "Xbox" ? button.xbox : model == "DualShock" ? button.dualShock : button.name);
    // Empty tells DisplayName to space out the path instead, as for "leftStick/up".
    return {};
}

// SDL leaves letters beyond a to z small.
std::string LetterInCapitals(const std::string& key)
{
    // Only a name of a single character is raised, counted in UTF-8: "ц" is two bytes but one
    // character and becomes "Ц", while "Left Shift" stays as it is.
    return FirstCharacter(key).bytes == key.size() ? InCapitals(key) : key;
}

// "leftStick/up" becomes "Left Stick Up".
std::string Spaced(std::string_view name)
{
    std::string words;
    for (const char c : name)
    {
        // A capital that already begins a word gets no second space before it.
        const bool starts = words.empty() || words.back() == ' ';
        if (c == '/' || (c >= 'A' && c <= 'Z' && !starts))
            words += ' ';
        // Asked afresh, because a space may just have been added: in "leftStick/up" the slash
        // becomes a space and so the u is raised.
        if (c != '/')
            words += words.empty() || words.back() == ' ' ? char(std::toupper(c)) : c;
    }
    return words;
}
}

// The ranges below rely on SDL numbering those keys in a row. A key with no name here gives an
// empty string.
std::string KeyName(SDL_Scancode key)
{
    if (key >= SDL_SCANCODE_A && key <= SDL_SCANCODE_Z)
        return std::string(1, char('a' + key - SDL_SCANCODE_A));
    // SDL puts 0 after 9, so the remainder turns the tenth key into "0".
    if (key >= SDL_SCANCODE_1 && key <= SDL_SCANCODE_0)
        return std::to_string((key - SDL_SCANCODE_1 + 1) % 10);
    if (key >= SDL_SCANCODE_F1 && key <= SDL_SCANCODE_F12)
        return "f" + std::to_string(key - SDL_SCANCODE_F1 + 1);
    if (key >= SDL_SCANCODE_KP_1 && key <= SDL_SCANCODE_KP_9)
        return "numpad" + std::to_string(key - SDL_SCANCODE_KP_1 + 1);
    for (const Key& known : keys)
        if (known.code == key)
            return std::string(known.name);
    return {};
}

// Tries every code and builds a name for each, which suits labels better than work done each
// frame. Upper and lower case must match, unlike in reading a control.
SDL_Scancode KeyCalled(std::string_view name)
{
    // An empty name must find nothing, though KeyName returns just that for each key it doesn't
    // know.
    for (int key = SDL_SCANCODE_A; key < SDL_NUM_SCANCODES; ++key)
        if (!name.empty() && KeyName(SDL_Scancode(key)) == name)
            return SDL_Scancode(key);
    return SDL_SCANCODE_UNKNOWN;
}

std::string DisplayName(std::string_view path)
{
    const size_t slash = path.find('/');
    // A bare device such as "<Gamepad>" has no control to name.
    if (slash == path.npos)
        return {};
    const std::string_view control = path.substr(slash + 1);
    if (path.starts_with("<Keyboard>"))
        if (const SDL_Scancode key = KeyCalled(control); key != SDL_SCANCODE_UNKNOWN)
        {
            // Goes through the layout in use: "<Keyboard>/q" is a place on the keyboard, and on a
            // French layout its label is "A".
            const std::string printed = SDL_GetKeyName(SDL_GetKeyFromScancode(key));
            return printed.empty() ? SDL_GetScancodeName(key) : LetterInCapitals(printed);   // without a window no layout is known
        }
    if (path.starts_with("<Gamepad>"))
        if (const std::string name = ButtonName(control); !name.empty())
            return name;
    // Also reached by keys and buttons not found above: "<Mouse>/rightButton" becomes "Right
    // Button".
    return Spaced(control);
}
