#pragma once
#include "engine/ui/Graphic.h"

// Everything below its object is drawn inside its rectangle only. A turned one cuts by the upright rectangle around it.
class RectMask : public Component
{
public:
    Vector4 padding;                                          // units further in: left, bottom, right, top
    Rect ClipRect() const;                                    // in its own rectangle's coordinates
};

// The alpha of the texture, laid over the rectangle, multiplies everything below its object.
// Of several around each other only the innermost counts.
class TextureMask : public Component
{
public:
    std::shared_ptr<const Texture> texture;
};

// The same for the graphic beside it only, with the texture laid over another widget's rectangle, which may move.
class UIMaskEffect : public Component
{
public:
    Ref<RectTransform> maskRectTransform;
    std::shared_ptr<const Texture> maskTexture;
};
