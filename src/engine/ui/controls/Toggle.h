#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/Handlers.h"

class ToggleGroup;

// On or off. The layout's image "checkmark" below it shows which.
class Toggle : public Selectable
{
public:
    bool hasSides = false;                                 // it shows two options side by side, and the left one is on
    std::vector<LayoutHandler> onChange;                   // from the layout
    Signal<bool> changed;

    bool isOn() const { return m_isOn; }
    void SetOn(bool on) { Set(on, true); }
    void SetOnQuietly(bool on) { Set(on, false); }         // tells nobody
    ToggleGroup* group() const;                            // the nearest one above

    void Awake() override;
    void OnClick(const Touch&) override;
    void OnSubmit() override;
    bool OnMove(Vector2 way) override;
    bool TakesSides() const override { return hasSides; }

private:
    void Set(bool on, bool tell);
    void Flip();
    void Show(float seconds);

    bool m_isOn = false;
    Ref<Image> m_checkmark{this, "checkmark?"};
};

// Of all toggles below it one is on at most; the player cannot switch off the last one.
class ToggleGroup : public Component
{
public:
    bool mayBeAllOff = false;

    std::vector<Toggle*> Toggles() const { return object().GetAllInChildren<Toggle>(true); }
    Toggle* Selected() const;
    void SetAllOff();
    void TurnedOn(const Toggle& toggle);                   // switches the others off
};
