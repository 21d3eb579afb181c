#pragma once
#include "engine/ui/Image.h"

// A part of a ring, for dials: from fillStart on, as far as the fill amount says. It runs along the widget's edge.
class Arc : public Image
{
public:
    float width = 8;                                   // units; it and the style stay as the layout says

    void Draw(Painter& painter) override;

protected:
    bool HasChanged() override { return false; }
};
