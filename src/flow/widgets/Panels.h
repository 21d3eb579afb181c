#pragma once
// Backgrounds of screens.
#include "flow/ContextOwner.h"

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
