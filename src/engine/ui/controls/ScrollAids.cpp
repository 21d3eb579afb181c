/*
 * Gives a scrolling view a bar to drag and a stop for the focus. Neither keeps a scroll position:
 * they ask the view for it and tell the view to move. Track and Thumb work out the bar from the
 * view's present state, for drawing and dragging alike. Draw remembers the thumb it painted, and
 * HasChanged compares with that.
 */
#include "engine/ui/controls/ScrollAids.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Outline.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/layout/LayoutGroups.h"

namespace
{
constexpr float barWidth = 6, barGrip = 14, shortestThumb = 48;    // units; the grip is what the pointer can take
constexpr float arrowScroll = 0.3f;                                // of the view
}

ScrollBar& ScrollBar::AddTo(ScrollView& view)
{
    SceneObject& object = NewObject("scrollBar", &view.object());
    object.Add<LayoutElement>().ignored = true;
    RectTransform& rect = RectOf(object);
    // With an offset of 16 the grip lies 9 to 23 units outside the edge.
    const float near = view.barOffset - barGrip / 2, far = view.barOffset + barGrip / 2, end = 12;
    if (view.vertical)
    {
        rect.SetAnchors({1, 0}, {1, 1});
        rect.SetOffsets({near, end}, {far, -end});
    }
    else
    {
        rect.SetAnchors({0, 0}, {1, 0});
        rect.SetOffsets({end, -far}, {-end, -near});
    }
    if (RectMask* mask = view.Get<RectMask>())         // nothing scrolls out on that side, so it may show more there
    {
        float& side = view.vertical ? mask->padding.z : mask->padding.y;
        side = std::min(side, -far);
    }
    ScrollBar& bar = object.Add<ScrollBar>();
    bar.m_view = view;
    return bar;
}

Rect ScrollBar::Track() const
{
    const Rect all = rectTransform().rect();
    constexpr float inset = (barGrip - barWidth) / 2;
    return m_view->vertical ? Rect{all.x + inset, all.y, barWidth, all.height} : Rect{all.x, all.y + inset, all.width, barWidth};
}

Rect ScrollBar::Thumb() const
{
    Rect thumb = Track();
    const int axis = m_view->vertical ? 1 : 0;
    float &start = axis ? thumb.y : thumb.x, &length = axis ? thumb.height : thumb.width;
    const float whole = m_view->content() ? m_view->content()->size()[axis] : 0;
    // A view of 400 units on a content of 1600 and a track of 376 gives a thumb of 94; a content
    // of 8000 would give 18.8, so it becomes 48.
    const float seen = std::max(shortestThumb, length * RectOf(*m_view).size()[axis] / std::max(whole, 1.0f));
    // Clamped because the content may stand beyond its ends during a drag.
    start += std::max(length - seen, 0.0f) * Clamp01(m_view->normalizedPosition()[axis]);
    length = std::min(length, seen);
    return thumb;
}

void ScrollBar::Draw(Painter& painter)
{
    m_drawnThumb = Thumb();
    FillOutline(painter, RectOutline(Track(), 2), {1, 1, 1, 0.1f});
    FillOutline(painter, RectOutline(m_drawnThumb, 2), {1, 1, 1, 0.55f});
}

void ScrollBar::OnDrag(const Touch& touch)
{
    const Rect track = Track(), thumb = Thumb();
    const Vector2 size(thumb.width, thumb.height), room = Vector2(track.width, track.height) - size;
    const Vector2 along = touch.In(rectTransform()) - Vector2(track.x, track.y) - size / 2.0f;
    // The thumb's middle goes to the finger. Across the bar the room is 0, and the lower bound of
    // 1 keeps that division finite.
    m_view->SetNormalizedPosition(glm::clamp(along / glm::max(room, Vector2(1, 1)), Vector2(0, 0), Vector2(1, 1)));
}

bool ScrollStop::OnMove(Vector2 way)
{
    ScrollView& view = *Get<ScrollView>();
    // Down (0, -1) and right (1, 0) both give +0.3. At the end this returns false, so the arrow
    // does not count as meant for the view.
    return view.TakesDrag(way) && view.ScrollBy((way.x - way.y) * arrowScroll);
}
