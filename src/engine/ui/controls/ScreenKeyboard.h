#pragma once
#include "engine/ui/controls/Focus.h"

class InputField;
class Text;

// Keys on the screen, with which a gamepad writes into a field. X erases, Y is a space, the shoulder buttons move the cursor.
class ScreenKeyboard : public Component, public IPageTurner
{
public:
    static ScreenKeyboard& Open(InputField& field);    // the field destroys it when its editing ends

    void Update() override;
    void TurnPage(int step) override;

private:
    void AddKeys();
    void ShowKeys();
    void OnButton(const char* name, Handler<> action);

    Ref<InputField> m_field;
    Ref<Text> m_preview, m_alphabetName;
    std::vector<Ref<Text>> m_keys;
    size_t m_alphabet = 0;
    bool m_capitals = false;
};
