#pragma once
// Tells the player what to press: his keys, or the buttons of his gamepad.
#include "engine/ui/text/Text.h"

// The keys of one action, side by side. Its first child is the cap that the others are copied from.
class ActionKeys : public Component
{
public:
    std::string action;                                // "Car/Nitro"

    void OnEnable() override;
    void OnDisable() override { m_schemeChanged.End(); }
    void Update() override;

private:
    void Fill();

    Subscription m_schemeChanged;
    bool m_namesButtons = false;                       // of the screen
};
