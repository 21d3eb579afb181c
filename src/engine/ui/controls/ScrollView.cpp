/*
 * Scrolls by changing the anchored position of the content, whose permitted range GetLimits works
 * out anew whenever it is needed. Drags set the position directly and may pass the ends; jumps,
 * pages, the wheel and the focus go through MoveTo, at once or as a tween. LateUpdate measures the
 * speed during a drag and afterwards lets Glide run it down or spring the content back. Velocity
 * and tween must not pull at the same time, so starting one clears the other.
 */
#include "engine/ui/controls/ScrollView.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/ui/controls/ScrollAids.h"

DESCRIBE(ScrollView, BASE(Component), FIELD(horizontal), FIELD(vertical), FIELD(inertia), FIELD(pages), FIELD(showsBar),
         FIELD(barOffset), FIELD(focusMargin));

namespace
{
constexpr float slowing = 0.135f;                          // of the speed is left after a second
constexpr float slowest = 10;                              // units a second; below it stands
constexpr float springTime = 0.1f;                         // seconds back to an end, roughly
constexpr double wheelPause = 0.15;                        // seconds between pages: a touchpad sends many small steps

// The further beyond an end, the less it follows the finger; it never leaves the view.
float Rubber(float beyond, float viewSize)
{
    // In a view of 400 units, 100 beyond the end shows as about 48 and 1000 as about 232; the
    // result approaches 400 without reaching it.
    return (1 - 1 / (std::abs(beyond) * 0.55f / viewSize + 1)) * viewSize * Sign(beyond);
}
}

RectTransform* ScrollView::content() const
{
    // The widget is looked up by name until it is found, then kept. The result is null while the
    // layout has none, which callers must check before GetLimits, MoveTo, MoveBy or Glide, as
    // these do not.
    if (!m_content.HasReference())
        if (SceneObject* found = object().FindInChildren("content"))
            m_content = RectOf(*found);
    return m_content.get();
}

Rect ScrollView::BoundsInView(const RectTransform& rect) const
{
    const std::array<Vector3, 4> corners = rect.WorldCorners();
    // Two opposite corners are enough; the minimum and the absolute difference keep the size
    // positive if a mirrored scale swaps them.
    const Vector2 a = transform().PointFromWorld(corners[0]), b = transform().PointFromWorld(corners[2]);
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

// Where the content may stand so that it covers the view. A short one keeps to the upper left.
ScrollView::Limits ScrollView::GetLimits() const
{
    const RectTransform& moved = *content();
    const Rect view = RectOf(object()).rect(), bounds = BoundsInView(moved);
    const Vector2 position = moved.anchoredPosition();
    // These are the anchored positions at which the left or the upper edges meet. If the content
    // stands at y 150 with its top 150 above the view's, toTop is 0; a content of 1000 in a view
    // of 400 may then go from 0 to 600. An axis that does not scroll keeps min and max at the
    // present position, so clamping leaves it alone.
    const float toLeft = position.x + view.x - bounds.x, toTop = position.y + view.YMax() - bounds.YMax();
    Limits limits{position, position};
    if (horizontal)
        limits = {{toLeft - std::max(bounds.width - view.width, 0.0f), position.y}, {toLeft, position.y}};
    if (vertical)
    {
        limits.min.y = toTop;
        limits.max.y = toTop + std::max(bounds.height - view.height, 0.0f);
    }
    return limits;
}

Vector2 ScrollView::normalizedPosition() const
{
    if (!content())
        return {};
    const Limits limits = GetLimits();
    const Vector2 position = content()->anchoredPosition();
    // Runs from max to min, because the content moves against the view: with limits 0 and 600 a y
    // of 150 gives (150 - 600) / (0 - 600) = 0.75, and 0 is the top, which gives 1. Equal limits
    // would divide by zero.
    const auto part = [](float from, float to, float value) { return from == to ? 1 : (value - from) / (to - from); };
    return {horizontal ? part(limits.max.x, limits.min.x, position.x) : 0, vertical ? part(limits.max.y, limits.min.y, position.y) : 0};
}

void ScrollView::SetNormalizedPosition(Vector2 position)
{
    if (!content())
        return;
    const Limits limits = GetLimits();
    Vector2 to = content()->anchoredPosition();
    if (horizontal)
        to.x = LerpUnclamped(limits.max.x, limits.min.x, position.x);
    if (vertical)
        to.y = LerpUnclamped(limits.max.y, limits.min.y, position.y);
    // Not clamped: a value outside 0 to 1 puts the content beyond its end, and Glide brings it
    // back.
    MoveTo(to, 0);
}

void ScrollView::SetVelocity(Vector2 velocity)
{
    m_velocity = velocity;
    // A running tween would go on overwriting the position that the velocity is to change.
    if (content())
        KillTweens(content()->object());
}

void ScrollView::MoveTo(Vector2 position, float seconds)
{
    KillTweens(content()->object());
    if (seconds > 0)
    {
        // Otherwise Glide would add the old speed to the tween. A move without time keeps the
        // velocity.
        m_velocity = {};
        TweenAnchoredPosition(*content(), position, seconds).Ease(Ease::OutCubic).Unscaled();
    }
    else
        content()->SetAnchoredPosition(position);
}

void ScrollView::ScrollTo(const RectTransform& child, float seconds)
{
    if (!content())
        return;
    const Limits limits = GetLimits();
    // The child moves along with the content: if its middle lies 300 below the view's, the content
    // goes up by 300, or less where a limit stops it.
    const Vector2 way = RectOf(object()).rect().Center() - BoundsInView(child).Center();
    MoveTo(glm::clamp(content()->anchoredPosition() + way, limits.min, limits.max), seconds);
}

void ScrollView::Show(const RectTransform& child, float seconds)
{
    if (!content())
        return;
    if (pages)
    {
        // Climbs from the child to the page that holds it, the direct child of the content.
        // Something outside the content ends as -1, which SetPage ignores.
        const SceneObject* page = &child.object();
        while (page && page->parent() != &content()->object())
            page = page->parent();
        return SetPage(page ? page->SiblingIndex() : -1);
    }
    const Rect view = RectOf(object()).rect(), bounds = BoundsInView(child);
    const auto way = [margin = focusMargin](float from, float to, float viewFrom, float viewTo)
    {
        // With a view from 0 to 400 and a margin of 16, a child from 390 to 430 needs 400 - 430 -
        // 16 = -46, and one that starts at -10 needs 26. A child that fits needs 0. If it is too
        // long for both ends, the left or lower one wins.
        return from - margin < viewFrom ? viewFrom - from + margin : std::min(viewTo - to - margin, 0.0f);
    };
    const Vector2 needed{way(bounds.x, bounds.XMax(), view.x, view.XMax()), way(bounds.y, bounds.YMax(), view.y, view.YMax())};
    const Limits limits = GetLimits();
    MoveTo(glm::clamp(content()->anchoredPosition() + needed, limits.min, limits.max), seconds);
}

bool ScrollView::MoveBy(Vector2 way, float seconds)
{
    const Limits limits = GetLimits();
    const Vector2 before = content()->anchoredPosition(), to = glm::clamp(before + way, limits.min, limits.max);
    // At an end the clamp leaves nothing to do, and false tells the caller that the step was not
    // used.
    if (Distance(to, before) < 0.01f)
        return false;
    MoveTo(to, seconds);
    return true;
}

bool ScrollView::ScrollBy(float views)
{
    const Vector2 size = RectOf(object()).size();
    const float seconds = std::abs(views) < 0.2f ? 0 : 0.1f;   // a stick's small steps come every frame
    // Scrolling down moves the content up, scrolling right moves it left. In a view of 400 units,
    // 0.3 views are 120. A view that scrolls both ways goes vertically here.
    return content() && MoveBy(views * (vertical ? Vector2(0, size.y) : Vector2(-size.x, 0)), seconds);
}

bool ScrollView::Overflows() const
{
    if (!content())
        return false;
    const Limits limits = GetLimits();
    // One unit of tolerance keeps rounding from calling for a bar.
    return Distance(limits.min, limits.max) > 1;
}

int ScrollView::page() const
{
    int nearest = 0;
    float shortest = 1e30f;
    const Vector2 middle = RectOf(object()).rect().Center();
    for (const SceneObject* child : content() ? content()->object().children() : std::vector<SceneObject*>())
    {
        const RectTransform* rect = child->Get<RectTransform>();
        // A hidden child gets the starting distance, which is not shorter, so it cannot win. If
        // there is no candidate the result is 0.
        const float distance = rect && child->activeSelf() ? Distance(BoundsInView(*rect).Center(), middle) : 1e30f;
        if (distance < shortest)
        {
            shortest = distance;
            nearest = child->SiblingIndex();
        }
    }
    return nearest;
}

void ScrollView::SetPage(int index, float seconds)
{
    if (!content() || index < 0 || index >= int(content()->object().children().size()))
        return;
    // Scrolls even if the page stays the same, which is how a drag that turns nothing gets back to
    // its place; the signal is raised just for a change.
    ScrollTo(RectOf(*content()->object().children()[size_t(index)]), seconds);
    if (index != std::exchange(m_page, index))
        pageChanged.Raise(index);
}

void ScrollView::TurnPage(int step)
{
    const int count = content() ? int(content()->object().children().size()) : 0;
    for (int next = m_page + step; next >= 0 && next < count; next += step)
    {
        SceneObject& page = *content()->object().children()[size_t(next)];
        if (!page.activeSelf())
            continue;
        // Takes the focus along when it is inside this view, or it would stay on the page that
        // leaves. A page without controls does not get it.
        if (Focus::Get() && Focus::Get()->GetInParents<ScrollView>() == this && page.GetInChildren<Selectable>())
            Focus::Set(&page);
        return SetPage(next);
    }
}

bool ScrollView::TakesDrag(Vector2 way) const
{
    return std::abs(way.x) > std::abs(way.y) ? horizontal : vertical;
}

void ScrollView::OnBeginDrag(const Touch&)
{
    if (!content())
        return;
    StopMoving();
    m_dragged = true;
    m_dragWay = {};
    // The last position starts here too, so that the first speed measured covers this drag alone.
    m_dragStart = m_lastPosition = content()->anchoredPosition();
}

void ScrollView::OnDrag(const Touch& touch)
{
    if (!content() || !m_dragged)
        return;
    m_dragWay += touch.DeltaIn(RectOf(object())) * Vector2(horizontal, vertical);
    const Limits limits = GetLimits();
    // Always from the start plus the whole way of the finger, not from the present position:
    // otherwise the rubber would act on its own result, and a finger coming back would not find
    // the content where it was.
    const Vector2 wanted = m_dragStart + m_dragWay;
    Vector2 position = glm::clamp(wanted, limits.min, limits.max);
    const Vector2 view = RectOf(object()).size();
    for (int axis = 0; axis < 2; ++axis)
        if (wanted[axis] != position[axis])
            position[axis] += Rubber(wanted[axis] - position[axis], view[axis]);
    content()->SetAnchoredPosition(position);
}

void ScrollView::OnEndDrag(const Touch&)
{
    m_dragged = false;
    if (!inertia)
        m_velocity = {};
    if (!pages || !content())
        return;
    int next = page();                                     // a quick flick turns the page, however short
    // Content moving left or up leads to the next page. The speed must be read before SetPage,
    // whose tween clears it. If the drag already brought another page to the middle, the flick
    // adds none.
    const float flick = horizontal ? -m_velocity.x : m_velocity.y;
    if (next == m_page && std::abs(flick) > 400)
        next += flick > 0 ? 1 : -1;
    SetPage(std::clamp(next, 0, int(content()->object().children().size()) - 1));
}

bool ScrollView::OnWheel(Vector2 steps)
{
    if (!content())
        return false;
    if (pages)
    {
        // Steps within the pause are swallowed, not passed on. The second condition lets a step
        // through if the clock stands earlier than the last turn.
        if (Time::UnscaledNow() - m_pageTurned < wheelPause && Time::UnscaledNow() >= m_pageTurned)
            return true;
        m_pageTurned = Time::UnscaledNow();
        TurnPage(steps.x - steps.y > 0 ? 1 : -1);
        return true;
    }
    if (!vertical && steps.x == 0)
        steps.x = -steps.y;                                // an ordinary wheel also moves what only goes sideways
    constexpr float wheelStep = 120;                       // units
    return MoveBy(Vector2(-steps.x * float(horizontal), -steps.y * float(vertical)) * wheelStep, 0.12f);
}

void ScrollView::LateUpdate()
{
    const float step = Time::UnscaledDelta();
    // The speed below is divided by the step.
    if (!content() || step <= 0)
        return;
    UpdateAids();
    if (m_dragged)
    {
        const Vector2 position = content()->anchoredPosition();
        const Vector2 speed = (position - std::exchange(m_lastPosition, position)) / step;
        // A frame of 0.02 seconds moves the velocity a fifth of the way to the present speed, so a
        // finger that rests before it lets go leaves little to run on.
        m_velocity = Lerp(m_velocity, speed, step * 10);   // the last tenth of a second decides
    }
    else
        Glide(step);
}

void ScrollView::UpdateAids()
{
    const bool overflows = Overflows() && !pages;
    if (overflows && showsBar && !m_bar)
        m_bar = ScrollBar::AddTo(*this);
    if (m_bar)
        m_bar->object().SetActive(overflows && showsBar);

    // The stop sits on the view, not below the content, so it does not count itself as a control
    // here. Once added it is just switched on and off.
    const bool needsStop = overflows && !content()->object().GetInChildren<Selectable>();
    if (needsStop && !Get<Selectable>())
        object().Add<ScrollStop>();
    if (ScrollStop* stop = Get<ScrollStop>())
        stop->SetEnabled(needsStop);
}

void ScrollView::Glide(float step)
{
    const Vector2 before = content()->anchoredPosition();
    Vector2 position = before;
    const Limits limits = GetLimits();
    for (int axis = 0; axis < 2; ++axis)
    {
        const float end = std::clamp(position[axis], limits.min[axis], limits.max[axis]);
        if (end != position[axis])
        {
            position[axis] = SmoothDamp(position[axis], end, m_velocity[axis], springTime, step);
            // Snaps over the last half unit, so the spring does not creep on.
            if (std::abs(position[axis] - end) < 0.5f)
            {
                position[axis] = end;
                m_velocity[axis] = 0;
            }
            continue;
        }
        // The power makes the slowing independent of the frame rate: at 600 units a second and a
        // step of 0.02 the factor is about 0.96, leaving 576 and a move of 11.5 units. This may
        // pass an end; the next frame's spring takes over there.
        m_velocity[axis] *= std::pow(slowing, step);
        if (std::abs(m_velocity[axis]) < slowest)
            m_velocity[axis] = 0;
        position[axis] += m_velocity[axis] * step;
    }
    if (position != before)
        content()->SetAnchoredPosition(position);
}
