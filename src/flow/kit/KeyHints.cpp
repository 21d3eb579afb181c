/*
 * Shows what to press in a menu, with caps that follow the device used last. KeyHints keeps one
 * widget for each hint and writes its words; the KeyCaps inside that widget picks the caps from a
 * table. Both watch for themselves whether the focused control takes left and right, because that
 * changes the caps of Choose and Confirm and the word for Confirm. A change of device redraws the
 * caps alone, as the words don't depend on it.
 */
#include "flow/kit/KeyHints.h"
#include "engine/Template.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/text/Text.h"
#include "flow/UIUtils.h"

DESCRIBE_ENUM(MenuKey, Choose, Confirm, Back, PreviousPage, NextPage, TopBar, ConfirmInRace);
DESCRIBE(KeyCaps, FIELD(key));
TEMPLATE_COMPONENT(KeyCaps);
DESCRIBE(KeyHint, FIELD(key), FIELD(text));
DESCRIBE(KeyHints, FIELD(hints));
TEMPLATE_COMPONENT(KeyHints);

namespace
{
// usualText is the word for a hint that brings none of its own. An empty second label hides the
// second cap.
struct MenuKeyInfo
{
    const char* usualText;
    const char* gamepad;
    const char* keyboard;
    const char* secondOnKeyboard = "";
    const char* secondOnGamepad = "";
};

// Indexed by the number of the MenuKey, so a new key needs its row at the same position.
// ConfirmInRace differs from Confirm only in its gamepad button.
constexpr MenuKeyInfo menuKeys[] = {                   // in the order of MenuKey
    {"#kit_key_choose",   "<size=28><sprite name=\"Gamepad/dpad\">",  "<size=28><sprite name=\"arrows\">"},
    {"#kit_key_confirm",  "<size=28><sprite name=\"Gamepad/south\">", "Enter"},
    {"#kit_key_back",     "<size=28><sprite name=\"Gamepad/east\">",  "Esc"},
    {"#kit_key_previous", "LB",                                       "Q"},
    {"#kit_key_next",     "RB",                                       "E"},
    {"#kit_key_top_bar",  "<size=28><sprite name=\"Gamepad/select\">", "Tab"},
    {"#kit_key_confirm",  "<size=28><sprite name=\"Gamepad/select\">", "Enter"},          // the driver's hands use neither
};

// While left and right change what has the focus.
constexpr MenuKeyInfo chooseRow = {"", "<size=28><sprite name=\"Gamepad/dpadUp\">", "<sprite name=\"up\">", "<sprite name=\"down\">",
                                   "<size=28><sprite name=\"Gamepad/dpadDown\">"};
// The usual text of these two rows stays empty because nothing reads it: KeyHints::Set takes its
// words from menuKeys or uses "#kit_key_change".
constexpr MenuKeyInfo changeRow = {"", "<size=28><sprite name=\"Gamepad/dpadLeft\">", "<sprite name=\"left\">", "<sprite name=\"right\">",
                                   "<size=28><sprite name=\"Gamepad/dpadRight\">"};

bool SidesAreTaken()
{
    // With no focus, or a focused object that is no Selectable, the sides count as free.
    const Selectable* focused = Focus::Get() ? Focus::Get()->Get<Selectable>() : nullptr;
    return focused && focused->TakesSides();
}

void ShowKeyCap(SceneObject& cap, std::string_view label)
{
    cap.SetActive(!label.empty());
    if (Text* text = cap.GetInChildren<Text>(true))
        text->SetText(label);
}
}

void KeyCaps::OnEnable()
{
    // Shown at once as well, since the device may have changed before this subscription.
    m_deviceChanged = Focus::DeviceChanged().Subscribe([this](MenuDevice) { Show(); });
    Show();
}

void KeyCaps::SetKey(MenuKey value)
{
    key = value;
    Show();
}

void KeyCaps::LateUpdate()
{
    // Asked every time, but redrawn only when the answer flips.
    if (const bool sides = SidesAreTaken(); sides != std::exchange(m_sidesAreTaken, sides))
        Show();
}

void KeyCaps::Show()
{
    // Only Choose and Confirm have other caps while the sides are taken. On a keyboard Choose then
    // shows up and down, and Confirm shows left and right.
    const MenuKeyInfo& info = m_sidesAreTaken && key == MenuKey::Choose    ? chooseRow
                              : m_sidesAreTaken && key == MenuKey::Confirm ? changeRow
                                                                           : menuKeys[size_t(key)];
    const bool onGamepad = Focus::LastDevice() == MenuDevice::Gamepad;
    ShowKeyCap(*m_first, onGamepad ? info.gamepad : info.keyboard);
    ShowKeyCap(*m_second, onGamepad ? info.secondOnGamepad : info.secondOnKeyboard);
}

void KeyHints::Set(std::vector<KeyHint> value)
{
    hints = std::move(value);
    // Widgets are added but never removed. Going from four hints to two hides the last two, ready
    // for a longer strip.
    while (m_row->children().size() < hints.size())
        NewWidget("keyHint", *m_row);
    for (size_t i = 0; i < m_row->children().size(); ++i)
    {
        SceneObject& shown = *m_row->children()[i];
        shown.SetActive(i < hints.size());
        if (i >= hints.size())
            continue;
        const auto& [key, text] = hints[i];
        shown.GetInChildren<KeyCaps>(true)->SetKey(key);
        // While the sides are taken, Confirm reads as "change" even if the hint has its own text.
        // Otherwise its own text comes first, then the usual word.
        const bool changes = m_sidesAreTaken && key == MenuKey::Confirm;
        UIUtils::SetTextLocTag(*shown.Find("hintText")->Get<Text>(), changes ? "#kit_key_change" : text.empty() ? menuKeys[size_t(key)].usualText : text);
    }
}

void KeyHints::LateUpdate()
{
    // Set takes its argument by value, so it moves a copy back into hints and not hints into
    // itself.
    if (const bool sides = SidesAreTaken(); sides != std::exchange(m_sidesAreTaken, sides))
        Set(hints);
}
