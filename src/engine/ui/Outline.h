#pragma once
// Shapes with smooth edges: every edge fades over one pixel, so it looks clean at any angle and place.
#include "engine/ui/Painter.h"

using Outline = std::vector<Vector2>;                        // clockwise, x right, y up

Outline RectOutline(const Rect& rect, float corner = 0, bool cutCorners = true);   // corners cut at 45 degrees or rounded
Outline CutAtLine(const Outline& outline, Vector2 point, Vector2 inward);          // what lies on that side
Outline CutSector(const Outline& outline, Vector2 center, float from, float sweep);   // degrees clockwise from the top

struct OutlineTexture                                        // what fills a shape
{
    const Texture* texture = nullptr;
    Rect place, uv;                                          // the part uv lies over the place
    UiShading shading = UiShading::Picture;
    Material* material = nullptr;
    Color topTint, bottomTint;                               // multiply the colour at the place's upper and lower edge
};

// Of shapes that are convex, or can be seen whole from their first point.
void FillOutline(Painter& painter, const Outline& outline, Color color, const OutlineTexture& texture = {});
void DrawBorder(Painter& painter, const Outline& outline, float width, Color color);   // inside of it
void DrawShadow(Painter& painter, const Outline& outline, float width, Color color);   // around it

void DrawLine(Painter& painter, std::span<const Vector2> points, float width, Color color, bool closed = false);
