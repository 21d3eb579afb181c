/*
 * Refits the canvas to the window in each Update, along the axis with the smaller scale.
 */
#include "flow/kit/CanvasScaleSmartSwitcher.h"
#include "engine/Template.h"
#include "engine/device/Window.h"
#include "engine/ui/Graphic.h"

DESCRIBE(CanvasScaleSmartSwitcher, STORED_AS("CanvasScaleSmartSwitcher"));
TEMPLATE_COMPONENT(CanvasScaleSmartSwitcher);

void CanvasScaleSmartSwitcher::Update()
{
    Canvas* canvas = Get<Canvas>();
    if (!canvas)
        return;
    const Vector2 scale = WindowSize() / canvas->referenceSize;
    // A 1600 by 900 window over an 800 by 600 reference gives 2 and 1.5, so match is 1.
    canvas->match = scale.x < scale.y ? 0 : 1;
    canvas->Fit();
}
