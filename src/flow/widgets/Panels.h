#pragma once
// What frames the screens: backgrounds, and room for notches and narrow windows.
#include "flow/ContextOwner.h"

class UIEmptyPanelContext : public BaseContext
{
};

class UIGradientPanelContext : public BaseContext      // darkens the upper and the lower edge of a scene, where the buttons are
{
};

// A colour that fades from the top of its rectangle to another at the bottom, or from left to right.
class Gradient : public Graphic
{
public:
    Color endColor;
    bool horizontal = false;

    void Draw(Painter& painter) override;
};

// Fills its parent, but for the notches of the screen.
class SafeAreaPanel : public Component
{
public:
    void UpdateRectTransform();
    void UpdateRectTransform(const Rect& area);        // pixels
    static Rect GetSafeArea();

    void Awake() override { UpdateRectTransform(); }
};

class ReferenceCanvasScaler : public Component
{
public:
    Ref<Canvas> canvas;                                // beside it

    void Start() override { canvas = Get<Canvas>(); }
};

// For a screen that is laid out for 16:9 and fills its parent: in a narrower window it shrinks to fit.
class HackAspectRatioScaler : public Component
{
public:
    static constexpr float FOUR_BY_THREE_ASPECT_VALUE = 4.0f / 3, SIXTEEN_BY_NINE_ASPECT_VALUE = 16.0f / 9;
    Vector2 lowerLeftOffset{-152.1952f, 128.6252f}, upperRightOffset{168.8048f, -128.6248f};   // units, at 4:3

    void OnEnable() override { UpdateRect(); }
    void OnRectChanged() override { UpdateRect(); }

private:
    void UpdateRect();

    bool m_inUpdateRect = false;                       // it changes the size that it watches
};
