#pragma once
// How menus move. All of it runs on in a pause, and none of it makes the player wait.
#include "engine/Tween.h"
#include "engine/ui/DrawnPose.h"
#include "engine/ui/Graphic.h"

// Slides and fades its widget in, each time that it is shown.
class Entrance : public DrawnPose
{
public:
    Vector2 from{0, -32};                              // units from its place
    float delay = 0;                                   // seconds
    float stagger = 0;                                 // seconds after the shown sibling before it
    bool pops = false;                                 // it grows in its place instead, like a reward

    void OnEnable() override;

private:
    void Show(float progress);
};

// Beside a Text: a whole number that counts to each new value.
class CountingText : public Component
{
public:
    std::string format = "{0}";                        // "+{0}", or with a sprite before it

    void Set(int value);
    void SetAtOnce(int value);

private:
    void Show(int value);

    int m_from = 0, m_to = 0, m_shown = 0;
};

// A ring with a piece that runs around it for as long as it is shown.
class LoadingRing : public Graphic
{
public:
    void Draw(Painter& painter) override;

protected:
    bool HasChanged() override { return true; }
};

inline constexpr float countingTime = 0.4f;            // seconds in which a number counts or a bar fills
