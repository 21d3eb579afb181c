/*
 * Works out how far a list's content must move to bring a child into place, then moves it there at
 * once or with a tween. Both public functions share one helper and differ only in where a child of
 * a row should end up. Every rectangle is first converted to the view's own space, so that edges
 * can be compared directly.
 */
#include "flow/widgets/Scrolling.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/layout/LayoutGroups.h"

namespace
{
// Where a widget would lie in a view if it had that scale.
Rect PlaceInView(const ScrollView& view, const RectTransform& widget, float scale)
{
    const Vector2 pivot = view.transform().PointFromWorld(widget.transform().position());
    const Rect own = widget.rect();
    // The rectangle is measured from the pivot, so scaling grows it around that point: a pivot at
    // 100 with x -20, width 40 and scale 1.5 starts at 70 and is 60 wide.
    return {pivot.x + own.x * scale, pivot.y + own.y * scale, own.width * scale, own.height * scale};
}

Tween ScrollChildIntoView(ScrollView& view, SceneObject* child, float duration, float childScale, bool toMiddle)
{
    RectTransform* content = view.content();
    if (!child || !child->Get<RectTransform>() || !content)
        return {};
    UpdateLayouts();                                   // the rows may have been made in this very frame
    const Rect frame = RectOf(view).rect(), all = PlaceInView(view, *content, 1);
    const Rect item = PlaceInView(view, RectOf(*child), childScale);
    Vector2 way{0, 0};
    if (view.horizontal)
    {
        const float wanted = toMiddle ? frame.Center().x - item.Center().x : frame.x - item.x;
        // Keeps the ends of the list from coming inside the view. With a view from 0 to 100,
        // content from 0 to 300 and an item at 250, the wanted -250 becomes -200. The left limit
        // is applied last, so a row shorter than the view stays at its left edge.
        way.x = std::min(std::max(wanted, frame.XMax() - all.XMax()), frame.x - all.x);
    }
    else if (view.vertical)
        way.y = std::max(std::min(frame.YMax() - item.YMax(), frame.y - all.y), frame.YMax() - all.YMax());
    const Vector2 target = content->anchoredPosition() + way;

    Focus::Set(child);                                 // first: the focus starts a scroll of its own, which this one replaces
    view.StopMoving();
    if (duration > 0)
        return TweenAnchoredPosition(*content, target, duration).Ease(Ease::OutQuad).Unscaled();
    content->SetAnchoredPosition(target);
    return {};
}
}

Tween UIScrollExtensions::ScrollTo(ScrollView& view, SceneObject* child, float duration, float childScale)
{
    return ScrollChildIntoView(view, child, duration, childScale, false);
}

Tween UIScrollExtensions::ScrollToCenter(ScrollView& view, SceneObject* child, float duration, float childScale)
{
    return ScrollChildIntoView(view, child, duration, childScale, true);
}
