/*
 * Decides which controls the focus can go to and which comes next in a direction. Places are
 * compared in pixels of the window, so controls on different canvases can be measured against each
 * other. NextInDirection sorts by distance and NearestTo looks for the shortest, and both ask
 * ReachOf whether a control can be had. ReachOf tests what lies in front at one point and tells
 * what is covered from what has merely been scrolled away.
 */
#include "engine/ui/controls/Reach.h"
#include "engine/device/Window.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Selectable.h"

namespace
{
// The outer object counts as within itself, and null lies nowhere.
bool LiesWithin(const SceneObject* widget, const SceneObject& outer)
{
    while (widget && widget != &outer)
        widget = widget->parent();
    return widget != nullptr;
}

// Begins at the parent, so that a list is not taken for the one around itself.
ScrollView* ListAround(const SceneObject& widget)
{
    return widget.parent() ? widget.parent()->GetInParents<ScrollView>() : nullptr;
}

// The place of the canvas, then the index at each level down to the widget. Vectors compare from
// the front, so {0, 2, 1} lies before {0, 1, 5}, and a child before its parent, whose order is the
// shorter beginning of its own.
std::vector<int> DrawingOrder(const SceneObject& widget)
{
    std::vector<int> order;
    const SceneObject* step = &widget;
    for (; step->parent() && !step->Get<Canvas>(); step = step->parent())
        order.push_back(step->SiblingIndex());
    const std::vector<Canvas*> canvases = Canvas::All();
    order.push_back(int(std::ranges::find(canvases, step->Get<Canvas>()) - canvases.begin()));
    std::ranges::reverse(order);
    return order;
}

bool LetsTouchesThrough(const SceneObject& widget)
{
    for (const SceneObject* above = &widget; above; above = above->parent())
        if (const CanvasGroup* group = above->Get<CanvasGroup>(); group && group->enabled())
            if (!group->blocksTouches || group->ignoresParents)
                return !group->blocksTouches;
    return false;
}

Vector2 Inside(const Rect& rect, Vector2 point)        // the nearest point that lies a pixel inside
{
    return glm::min(glm::max(point, Vector2(rect.x + 1, rect.y + 1)), Vector2(rect.XMax() - 1, rect.YMax() - 1));
}

bool IsInWindow(Vector2 pixels)
{
    const Vector2 size = WindowSize();                 // 0 while no window is open: then there is no outside
    return size == Vector2() || Rect{0, 0, size.x, size.y}.Contains(pixels);
}

// In pixels, from the middle of the first one's edge; a way to the side counts three times, along a row ten times, and of two
// equally near the one more in line wins. None when it does not lie in that direction.
std::optional<float> DistanceAlong(const Rect& from, const Rect& to, Vector2 way)
{
    const Vector2 half(from.width / 2, from.height / 2), between = to.Center() - from.Center();
    // The other middle must be more than a quarter of this one's size away: from a control 100
    // wide, more than 25 to the side.
    if (Dot(between, way) <= Dot(half, glm::abs(way)) / 2)
        return std::nullopt;
    const Vector2 edge = from.Center() + way * half;
    const Vector2 gap = Inside(to, edge) - edge;
    const auto aside = [&](Vector2 line) { return Length(line - way * Dot(line, way)); };
    // From a control at 0 to 100 across and 0 to 40 high, going right: one at 120 across and 60
    // high has a gap of 21 by 41 and costs about 432, while one in the same row at 300 costs 201
    // and wins.
    return std::max(Dot(gap, way), 0.0f) + (way.x != 0 ? 10.0f : 3.0f) * aside(gap) + 0.01f * aside(between);
}
}

std::optional<Rect> PixelsOf(const SceneObject& widget)
{
    const Canvas* canvas = widget.GetInParents<Canvas>();
    const RectTransform* rect = widget.Get<RectTransform>();
    // A canvas that draws into a target has no place in the window.
    if (!canvas || canvas->target || !rect)
        return std::nullopt;
    const std::array<Vector3, 4> corners = rect->WorldCorners();
    const Vector2 a = canvas->ToPixels(corners[0]), b = canvas->ToPixels(corners[2]);
    // Sorted, so that the size is not negative even where a widget is mirrored.
    return Rect{std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

bool IsInFront(const SceneObject& a, const SceneObject& b)
{
    return DrawingOrder(a) > DrawingOrder(b);
}

bool IsUnderAnotherScreen(const SceneObject& widget)
{
    const std::optional<Rect> place = PixelsOf(widget);
    // Where the widget has no place in the window, the middle of the window stands for it.
    const Graphic* front = GraphicAt(place && IsInWindow(place->Center()) ? place->Center() : WindowSize() / 2.0f);
    const FocusScope* screen = widget.GetInParents<FocusScope>();
    return front && front->object().GetInParents<FocusScope>() != screen && IsInFront(front->object(), widget);
}

Reach ReachOf(const Selectable& control)
{
    const SceneObject& widget = control.object();
    if (widget.GetInParents<NoFocus>() || !control.CanBeUsed() || LetsTouchesThrough(widget))
        return Reach::None;
    const std::optional<Rect> place = PixelsOf(widget);
    if (!place)
        return Reach::None;

    Vector2 point = place->Center();
    const SceneObject* hiddenBy = nullptr;             // the outermost list from which it has scrolled away
    // From the inner list outwards, the point is drawn into each view. A row whose middle is at y
    // 370, in a view from 100 to 300, is tested at 299, just inside the edge behind which it lies.
    for (const ScrollView* list = ListAround(widget); list; list = ListAround(list->object()))
        if (const std::optional<Rect> view = PixelsOf(list->object()); view && !view->Contains(point))
        {
            point = Inside(*view, point);
            hiddenBy = &list->object();
        }
    // No graphic can be looked up there, so just another screen in front rules the control out.
    if (!IsInWindow(point) || place->width * place->height == 0)
        return IsUnderAnotherScreen(widget) ? Reach::None : Reach::OutOfSight;

    const Graphic* graphic = GraphicAt(point);
    const SceneObject* front = graphic ? &graphic->object() : nullptr;
    // Not scrolled away: the foremost graphic must belong to the control, or something covers its
    // middle.
    if (!hiddenBy)
        return LiesWithin(front, widget) ? Reach::InSight : Reach::None;
    // Scrolled away: it can still be brought in unless something from outside the list covers the
    // list at that edge.
    return !front || LiesWithin(front, *hiddenBy) || IsInFront(*hiddenBy, *front) ? Reach::OutOfSight : Reach::None;
}

// A list is left only at its end, and entered only where it is in sight. The top bar lies above the others, never beside them.
Selectable* NextInDirection(const SceneObject& from, Vector2 way)
{
    const std::optional<Rect> start = PixelsOf(from);
    const ScrollView* list = ListAround(from);
    // Lists that do not scroll this way do not hold the focus: down leaves a row that scrolls
    // sideways and stays within the upright list around it.
    while (list && !list->TakesDrag(way))
        list = ListAround(list->object());

    struct Candidate { Selectable* control; bool leavesList; float distance; };
    std::vector<Candidate> candidates;
    // If the start has no place there are no candidates, and the answer is null.
    for (Selectable* control : Selectable::All())
        if (const std::optional<Rect> place = PixelsOf(control->object()); place && start && &control->object() != &from)
            if (const std::optional<float> distance = DistanceAlong(*start, *place, way))
                candidates.push_back({control, !list || !LiesWithin(&control->object(), list->object()), *distance});
    const auto isInTopBar = [](const SceneObject& widget) { return widget.GetInParents<TopBar>() != nullptr; };
    if (way.x != 0)
        std::erase_if(candidates, [&](const Candidate& c) { return isInTopBar(c.control->object()) != isInTopBar(from); });
    // Those in the same list come first, however near another control lies outside it.
    std::ranges::stable_sort(candidates, {}, [](const Candidate& c) { return std::pair(c.leavesList, c.distance); });
    // ReachOf looks up graphics, so it is asked in order of preference and just until one fits.
    // Within the list a row out of sight will do. The comparison relies on Reach rising from None
    // over OutOfSight to InSight.
    for (const Candidate& candidate : candidates)
        if (ReachOf(*candidate.control) >= (candidate.leavesList ? Reach::InSight : Reach::OutOfSight))
            return candidate.control;
    return nullptr;
}

Selectable* NearestTo(Vector2 pixels, const std::vector<Selectable*>& controls)
{
    Selectable* nearest = nullptr;
    float shortest = INFINITY;
    for (Selectable* control : controls)
    {
        const std::optional<Rect> place = PixelsOf(control->object());
        const float distance = place ? Distance(Inside(*place, pixels), pixels) : INFINITY;
        // The distance is compared first and spares most calls of ReachOf. Controls without a
        // place have an infinite distance and drop out; of two equally near the earlier stays.
        if (distance < shortest && ReachOf(*control) == Reach::InSight)
        {
            nearest = control;
            shortest = distance;
        }
    }
    return nearest;
}
