#include "flow/widgets/Panels.h"
#include "engine/Template.h"
#include "engine/device/Window.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"

DESCRIBE(Gradient, BASE(Graphic), FIELD(endColor), FIELD(horizontal));
TEMPLATE_COMPONENT(Gradient);
DESCRIBE(SafeAreaPanel, STORED_AS("SafeAreaPanel"));
TEMPLATE_COMPONENT(SafeAreaPanel);
DESCRIBE(ReferenceCanvasScaler, STORED_AS("ReferenceCanvasScaler"));
TEMPLATE_COMPONENT(ReferenceCanvasScaler);
DESCRIBE(HackAspectRatioScaler, FIELD(lowerLeftOffset), FIELD(upperRightOffset));
TEMPLATE_COMPONENT(HackAspectRatioScaler);

void Gradient::Draw(Painter& painter)
{
    const Rect place = rectTransform().rect();
    const UiVertex corners[] = {
        {{place.x, place.y}, {}, horizontal ? color() : endColor},
        {{place.x, place.YMax()}, {}, color()},
        {{place.XMax(), place.YMax()}, {}, horizontal ? endColor : color()},
        {{place.XMax(), place.y}, {}, endColor},
    };
    constexpr uint32_t indices[] = {0, 1, 2, 0, 2, 3};
    painter.AddTriangles(nullptr, corners, indices);
}

Rect SafeAreaPanel::GetSafeArea()
{
    return SafeArea();
}

void SafeAreaPanel::UpdateRectTransform()
{
    UpdateRectTransform(GetSafeArea());
}

void SafeAreaPanel::UpdateRectTransform(const Rect& area)
{
    const Vector2 screen = WindowSize();
    if (screen.x > 0 && screen.y > 0)
        RectOf(*this).SetAnchors(Vector2(area.x, area.y) / screen, Vector2(area.XMax(), area.YMax()) / screen);
}

void HackAspectRatioScaler::UpdateRect()
{
    const RectTransform* parent = object().parent() ? object().parent()->Get<RectTransform>() : nullptr;
    if (m_inUpdateRect || !isActiveAndEnabled() || !parent || parent->size().x == 0 || parent->size().y == 0)
        return;
    const float aspect = parent->size().x / parent->size().y;
    const float scale = Clamp01(aspect / SIXTEEN_BY_NINE_ASPECT_VALUE);
    const float narrow = InverseLerp(SIXTEEN_BY_NINE_ASPECT_VALUE, FOUR_BY_THREE_ASPECT_VALUE, aspect);
    m_inUpdateRect = true;
    transform().SetLocalScale({scale, scale, 1});
    RectOf(*this).SetOffsets(lowerLeftOffset * narrow, upperRightOffset * narrow);
    m_inUpdateRect = false;
}

SCREEN_SAMPLE(UIEmptyPanelContext, Alone)
{
    sample.Screens().HideStackAndPush<UIEmptyPanelContext>();
}

SCREEN_SAMPLE(UIGradientPanelContext, Alone)
{
    sample.Screens().HideStackAndPush<UIGradientPanelContext>();
}
