/*
 * Draws a rectangle that blends between two colours, and registers a sample screen for the
 * gradient panel.
 */
#include "flow/widgets/Panels.h"
#include "engine/Template.h"
#include "flow/ScreenSample.h"

DESCRIBE(Gradient, BASE(Graphic), FIELD(endColor), FIELD(horizontal));
TEMPLATE_COMPONENT(Gradient);

void Gradient::Draw(Painter& painter)
{
    const Rect place = rectTransform().rect();
    // The corners run lower left, upper left, upper right, lower right, and the blend comes from
    // their colours alone. The lower right one has endColor and the upper left one color() in both
    // directions; only the other two depend on `horizontal`.
    const UiVertex corners[] = {
        {{place.x, place.y}, {}, horizontal ? color() : endColor},
        {{place.x, place.YMax()}, {}, color()},
        {{place.XMax(), place.YMax()}, {}, horizontal ? endColor : color()},
        {{place.XMax(), place.y}, {}, endColor},
    };
    constexpr uint32_t indices[] = {0, 1, 2, 0, 2, 3};
    painter.AddTriangles(nullptr, corners, indices);
}

SCREEN_SAMPLE(UIGradientPanelContext, Alone)
{
    sample.Screens().HideStackAndPush<UIGradientPanelContext>();
}
