#pragma once
#include "engine/Object.h"

// In a player's build it switches the objects of these components off.
class DeactivateInRelease : public Component
{
public:
    std::vector<Ref<Component>> mbArray, goArray;

    void Awake() override;
};

// Marks its object with a ring of 3 m for two seconds.
class DebugCircleDrawer : public Component
{
public:
    bool isDrawing = false;

    void Draw(Color color);

private:
    void Update() override;

    Color m_color;
    float m_secondsShown = 0;
};

struct DebugGUIPrintAttribute {};
class TestCompression : public Component {};
class TimedEventDebugPanel : public Component {};
class AppTrackingTransparencyManager : public Component {};            // a phone's question; no desktop asks it
