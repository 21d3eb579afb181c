#pragma once
// What to press in a menu, on the device that the player used last.
#include "engine/ui/layout/Binding.h"

enum class MenuKey : uint8_t { Choose, Confirm, Back, PreviousPage, NextPage, TopBar, ConfirmInRace };

// The one or two caps of a key.
class KeyCaps : public Component
{
public:
    MenuKey key = MenuKey::Confirm;

    void SetKey(MenuKey value);

    void OnEnable() override;
    void LateUpdate() override;

private:
    void Show();

    Ref<SceneObject> m_first{this, "firstCap"}, m_second{this, "secondCap"};
    bool m_sidesAreTaken = false;                      // by the control that has the focus
    Subscription m_deviceChanged;
};

struct KeyHint
{
    MenuKey key = MenuKey::Confirm;
    std::string text;                                  // a key of a text; empty: the usual word for it
};

// The strip along the lower edge of a screen.
class KeyHints : public Component
{
public:
    std::vector<KeyHint> hints{{MenuKey::Choose}, {MenuKey::Confirm}, {MenuKey::Back}};

    void Set(std::vector<KeyHint> value);

    void Awake() override { Set(hints); }
    void LateUpdate() override;

private:
    Ref<SceneObject> m_row{this, "hintRow"};
    bool m_sidesAreTaken = false;
};
