#pragma once
// Which controls take keys, and where they lie to each other. Nothing here knows which one has the focus.
#include "engine/Object.h"
#include <optional>

class Selectable;

enum class Reach : uint8_t
{
    None,                              // disabled, covered, or for the pointer only
    OutOfSight,                        // scrolled away, or still sliding in
    InSight,                           // a click on its middle would press it
};
Reach ReachOf(const Selectable& control);

bool IsUnderAnotherScreen(const SceneObject& widget);
bool IsInFront(const SceneObject& a, const SceneObject& b);       // drawn later
std::optional<Rect> PixelsOf(const SceneObject& widget);          // none when it is not on the window's canvases

Selectable* NextInDirection(const SceneObject& from, Vector2 way);
Selectable* NearestTo(Vector2 pixels, const std::vector<Selectable*>& controls);      // of those in sight
