#pragma once
// Tells the player what to press: his keys, or the buttons of his gamepad.
#include "engine/ui/text/Text.h"

// The keys of one action, side by side, or one key for each of two. Its first child is the cap that the others are copied from.
class ActionKeys : public Component
{
public:
    std::string action;                                // "Car/Nitro"
    std::string opposite;                              // "Car/GearDown" beside "Car/GearUp"; usually empty

    void OnEnable() override;
    void OnDisable() override { m_schemeChanged.End(); }
    void Update() override;

private:
    void Fill();

    Subscription m_schemeChanged;
    bool m_namesButtons = false;                       // of the screen
};

// The list of what to press in a race. It tells how to shift gears only to who does so himself.
class ControlsBanner : public Component
{
public:
    void OnEnable() override;
    void OnDisable() override { m_schemeChanged.End(); }

private:
    Ref<SceneObject> m_gears{this, "gears"};
    Subscription m_schemeChanged;
};
