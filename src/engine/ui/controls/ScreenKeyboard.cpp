/*
 * Builds a keyboard out of layout widgets and writes what is pressed straight into an input field.
 * Open makes the widget under the field's canvas, then AddKeys creates the keys once and ShowKeys
 * letters them, again after a change of case or alphabet. A key holds no character of its own: its
 * handler inserts whatever its label reads at that moment.
 */
#include "engine/ui/controls/ScreenKeyboard.h"
#include "engine/Utf8.h"
#include "engine/input/Input.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/layout/LayoutFile.h"

namespace
{
constexpr size_t keyCount = 48;                        // four rows of twelve

// Both strings hold keyCount characters, key 0 first; with a shorter one at() throws in ShowKeys.
// A character has to fit into one UTF-16 unit, since a key takes just one.
const struct Alphabet
{
    const char* name;
    std::u16string_view small, capitals;
} alphabets[] = {
    {"ABC", u"1234567890-_" u"qwertyuiop()" u"asdfghjkl:'@" u"zxcvbnm,.!?/",
            u"1234567890+=" u"QWERTYUIOP[]" u"ASDFGHJKL;\"#" u"ZXCVBNM%&*$~"},
    {"АБВ", u"1234567890-ё" u"йцукенгшщзхъ" u"фывапролджэ!" u"ячсмитьбю,.?",
            u"1234567890№Ё" u"ЙЦУКЕНГШЩЗХЪ" u"ФЫВАПРОЛДЖЭ:" u"ЯЧСМИТЬБЮ()\""},
};

size_t lastAlphabet = 0;                               // it opens as it was left
}

ScreenKeyboard& ScreenKeyboard::Open(InputField& field)
{
    SceneObject& all = NewWidget("screenKeyboard", field.object().GetInParents<Canvas>()->object());
    ScreenKeyboard& keyboard = all.Add<ScreenKeyboard>();
    keyboard.m_field = field;
    keyboard.m_alphabet = lastAlphabet;
    keyboard.m_preview = all.FindInChildren("preview")->Get<Text>();
    keyboard.m_alphabetName = all.FindInChildren("alphabet")->GetInChildren<Text>();
    all.FindInChildren("newLine")->SetActive(field.multiLine);
    // ShowKeys writes to the labels that AddKeys collects, so this order is fixed.
    keyboard.AddKeys();
    keyboard.ShowKeys();
    return keyboard;
}

void ScreenKeyboard::OnButton(const char* name, Handler<> action)
{
    object().FindInChildren(name)->Get<Button>()->clicked.Add(action);
}

void ScreenKeyboard::AddKeys()
{
    SceneObject& grid = *object().FindInChildren("keys");
    for (size_t i = 0; i < keyCount; ++i)
    {
        SceneObject& key = NewWidget("screenKey", grid, fmt::format("key{}", i));
        key.Get<Button>()->clicked.Add([this, i] { m_field->Insert(m_keys[i]->text()); });
        m_keys.emplace_back(key.GetInChildren<Text>());
    }
    const bool isNumber = m_field->kind == InputKind::Integer || m_field->kind == InputKind::Decimal;
    // A number field begins on key 0, the "1"; others begin on key 48 / 4 = 12, the first letter
    // of the second row.
    grid.children()[isNumber ? 0 : keyCount / 4]->Add<FirstFocus>();
    OnButton("capitals", [this] { m_capitals = !m_capitals; ShowKeys(); });
    OnButton("alphabet", [this] { lastAlphabet = m_alphabet = (m_alphabet + 1) % std::size(alphabets); ShowKeys(); });
    OnButton("space", [this] { m_field->Insert(" "); });
    OnButton("erase", [this] { m_field->EraseBack(); });
    OnButton("newLine", [this] { m_field->Insert("\n"); });
    OnButton("done", [this] { m_field->Enter(); });
}

void ScreenKeyboard::ShowKeys()
{
    const Alphabet& alphabet = alphabets[m_alphabet];
    for (size_t i = 0; i < keyCount; ++i)
        m_keys[i]->SetText(AsUtf8((m_capitals ? alphabet.capitals : alphabet.small).at(i)));
    // The button names where it leads: while alphabet 0 is shown it reads "АБВ".
    m_alphabetName->SetText(alphabets[(m_alphabet + 1) % std::size(alphabets)].name);
}

void ScreenKeyboard::TurnPage(int step)
{
    m_field->StepCursor(step);
}

void ScreenKeyboard::Update()
{
    if (!m_field)
        return;
    if (Input::WasPressed("<Gamepad>/buttonWest"))
        m_field->EraseBack();
    if (Input::WasPressed("<Gamepad>/buttonNorth"))
        m_field->Insert(" ");
    m_preview->SetText(m_field->AroundCursor());
}
