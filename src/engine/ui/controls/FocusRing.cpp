/*
 * Draws a frame around one control and moves it softly when the control changes. Show keeps a
 * single ring on the screen of that control, and Draw works out the goal from the control's
 * present place each time, so scrolling and layout need no notice. Shapes are kept in pixels of
 * the window and become units just before the border is drawn. What was drawn last is where the
 * next move begins.
 */
#include "engine/ui/controls/FocusRing.h"
#include "engine/Time.h"
#include "engine/ui/Image.h"
#include "engine/ui/Outline.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/controls/Reach.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/layout/LayoutGroups.h"

namespace
{
constexpr float ringWidth = 4, ringGap = 4;            // units
constexpr float ringMoveTime = 0.08f;                  // seconds

SceneObject* ScreenOf(const SceneObject& control)
{
    const Canvas* canvas = control.GetInParents<Canvas>();
    const FocusScope* screen = control.GetInParents<FocusScope>();
    return !canvas ? nullptr : screen ? &screen->object() : &canvas->object();
}

// Of a row that is partly scrolled away, only what can be seen.
Rect SeenPartOf(const SceneObject& control)
{
    Rect seen = PixelsOf(control).value_or(Rect());
    for (const SceneObject* above = control.parent(); above; above = above->parent())
        if (const std::optional<Rect> view = above->Get<ScrollView>() ? PixelsOf(*above) : std::nullopt)
        {
            // The overlap of both: a row from y 90 to 130 in a view from 100 to 300 leaves 100 to
            // 130. With no overlap the size turns negative, which AroundControl takes as nothing
            // to frame.
            const float x = std::max(seen.x, view->x), y = std::max(seen.y, view->y);
            seen = {x, y, std::min(seen.XMax(), view->XMax()) - x, std::min(seen.YMax(), view->YMax()) - y};
        }
    return seen;
}

// The screen itself is left out, since the ring hangs below it and would otherwise fade twice.
float OpacityUpTo(const SceneObject& control, const SceneObject* screen)
{
    float opacity = 1;
    for (const SceneObject* above = &control; above && above != screen; above = above->parent())
        if (const CanvasGroup* group = above->Get<CanvasGroup>(); group && group->enabled())
            opacity *= group->alpha;
    return opacity;
}
}

void FocusRing::Show(SceneObject* control)
{
    static Ref<FocusRing> ring;
    SceneObject* screen = control ? ScreenOf(*control) : nullptr;
    // With null the screen is null too, so this also removes the ring. The reference must be empty
    // right afterwards, as a new ring is made below.
    if (ring && ring->object().parent() != screen)     // it does not fly from one screen to another
        DestroyNow(ring->object());
    if (!screen)
        return;
    if (!ring)
    {
        SceneObject& object = NewObject("focus", screen);
        RectOf(object).Fill();
        object.Add<LayoutElement>().ignored = true;
        ring = object.Add<FocusRing>();
        ring->takesTouches = false;
    }
    // Children added since the last call would otherwise cover it.
    if (screen->children().back() != &ring->object())
        ring->object().SetSiblingIndex(INT_MAX);
    if (ring->m_control == control)
        return;
    ring->m_control = control;
    // A move cut short goes on from where the ring is. A new ring has an empty shape here, and
    // Draw puts it on its goal at once.
    ring->m_from = ring->m_drawn;
    ring->m_leftAt = Time::UnscaledNow();
}

FocusRing::Shape FocusRing::AroundControl(float pixelsPerUnit) const
{
    const Rect seen = SeenPartOf(*m_control);
    if (seen.width <= 0 || seen.height <= 0)
        return {};
    const Image* image = m_control->Get<Image>();
    const float out = (ringGap + ringWidth) * pixelsPerUnit;
    const float corner = (image && image->corner > 0 ? image->corner : 8) * pixelsPerUnit;
    // With 8 pixels outwards, a corner of 8 becomes 16 when round and about 12.7 when cut.
    const float growth = !image || image->cutCorners ? 0.586f : 1;     // 2 - √2 keeps a cut parallel
    return {{seen.x - out, seen.y - out, seen.width + 2 * out, seen.height + 2 * out}, corner + out * growth};
}

void FocusRing::Draw(Painter& painter)
{
    if (!m_control || !m_control->activeInHierarchy())
        return;
    const float scale = painter.PixelsPerUnit();
    const Shape goal = AroundControl(scale);
    // Falls from 1 to 0 and is squared below, so the ring starts fast and lands slowly: after 0.04
    // of 0.08 seconds a quarter of the way is left.
    const float left = m_from.pixels.width > 0 ? 1 - Clamp01(float(Time::UnscaledNow() - m_leftAt) / ringMoveTime) : 0;
    const auto between = [&](float from, float to) { return Lerp(to, from, left * left); };
    const Rect &a = m_from.pixels, &b = goal.pixels;
    m_drawn = {{between(a.x, b.x), between(a.y, b.y), between(a.width, b.width), between(a.height, b.height)},
               between(m_from.corner, goal.corner)};
    if (goal.pixels.width <= 0 || scale <= 0)
        return;

    const Vector2 origin = painter.ToPixels({0, 0});
    const Rect& pixels = m_drawn.pixels;
    const Rect place{(pixels.x - origin.x) / scale, (pixels.y - origin.y) / scale, pixels.width / scale, pixels.height / scale};
    const Image* image = m_control->Get<Image>();
    DrawBorder(painter, RectOutline(painter.Snap(place), m_drawn.corner / scale, !image || image->cutCorners), ringWidth,
               {1, 1, 1, OpacityUpTo(*m_control, object().parent())});
}
