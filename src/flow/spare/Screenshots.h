#pragma once
// Pictures of what the player sees.
#include "engine/render/Texture.h"
#include "engine/ui/RectTransform.h"
#include <functional>

struct GUIComponentScreenshotUtility
{
    // The part of the screen that a widget covers when this frame is complete, at most `desiredHeight` pixels high.
    // Nothing is called when the widget has gone by then.
    static Task TakeComponentScreenshot(TaskOwner& runner, Ref<RectTransform> component, std::function<void(Picture)> onComplete,
                                        std::optional<int> desiredHeight = {});
};

// Tells a short tap on the scene from a drag, and from a tap on a widget. Ask it once in each frame.
class ScreenshotClickChecker
{
public:
    bool IsClickHappenedThisFrame();

private:
    float m_clicktime = 0;                             // seconds for which the finger has been on the scene
};
