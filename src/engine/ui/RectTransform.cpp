/*
 * Keeps a widget's size and local position in step with its anchors, pivot and parent rectangle.
 * The anchored position is worked out from the local position and not stored, so methods that must
 * keep it read it before they touch a field, then hand it to Changed, which places the widget
 * anew. A new size runs down the tree through UpdateFromParent.
 */
#include "engine/ui/RectTransform.h"

Vector2 RectTransform::AnchorPoint() const
{
    // With a parent 200 wide, its pivot at 0.5 and both anchors at 1, x is (1 - 0.5) * 200 = 100,
    // the parent's right edge.
    return (m_anchorMin + (m_anchorMax - m_anchorMin) * m_pivot - m_parentPivot) * m_parentSize;
}

Vector2 RectTransform::anchoredPosition() const
{
    return Vector2(transform().localPosition()) - AnchorPoint();
}

// Works out size and place again, and tells the children when the size has changed.
void RectTransform::Changed(Vector2 anchoredPosition)
{
    const Vector2 before = m_size;
    m_size = m_sizeDelta + (m_anchorMax - m_anchorMin) * m_parentSize;
    const Vector2 place = AnchorPoint() + anchoredPosition;
    if (place != Vector2(transform().localPosition()))
        transform().SetLocalPosition({place, transform().localPosition().z});
    if (m_size == before)
        return;
    for (SceneObject* child : object().children())
        if (RectTransform* rect = child->Get<RectTransform>())
            rect->UpdateFromParent();
    object().Send(&Component::OnRectChanged);
}

void RectTransform::UpdateFromParent()
{
    // Read while the old parent size and pivot are still remembered; after they are replaced below
    // it would come out shifted.
    const Vector2 position = anchoredPosition();
    const SceneObject* parent = object().parent();
    const RectTransform* above = parent ? parent->Get<RectTransform>() : nullptr;
    m_parentSize = above ? above->m_size : Vector2();
    m_parentPivot = above ? above->m_pivot : Vector2(0.5f, 0.5f);
    Changed(position);
}

void RectTransform::SetAnchors(Vector2 min, Vector2 max)
{
    const Vector2 position = anchoredPosition();
    m_anchorMin = min;
    m_anchorMax = max;
    Changed(position);
}

void RectTransform::SetPivot(Vector2 pivot)
{
    const Vector2 position = anchoredPosition();
    m_pivot = pivot;
    // The size does not depend on the pivot, so Changed returns before its own loop and the
    // children must be told here.
    Changed(position);
    for (SceneObject* child : object().children())       // they stand relative to this pivot
        if (RectTransform* rect = child->Get<RectTransform>())
            rect->UpdateFromParent();
}

void RectTransform::SetSizeDelta(Vector2 sizeDelta)
{
    const Vector2 position = anchoredPosition();
    m_sizeDelta = sizeDelta;
    Changed(position);
}

void RectTransform::SetAnchoredPosition(Vector2 position)
{
    Changed(position);
}

void RectTransform::SetOffsets(Vector2 min, Vector2 max)
{
    m_sizeDelta = max - min;
    // Anchors 0 and 1 with offsets 10 and -10 give a size delta of -20 and, for pivot 0.5,
    // position 0: 10 units stay free on both sides.
    Changed(min + m_sizeDelta * m_pivot);
}

void RectTransform::Fill()
{
    SetAnchors({0, 0}, {1, 1});
    SetOffsets({0, 0}, {0, 0});
}

std::array<Vector3, 4> RectTransform::WorldCorners() const
{
    const Rect r = rect();
    const Transform& t = transform();
    return {t.PointToWorld({r.x, r.y, 0}), t.PointToWorld({r.x, r.YMax(), 0}), t.PointToWorld({r.XMax(), r.YMax(), 0}),
            t.PointToWorld({r.XMax(), r.y, 0})};
}

bool RectTransform::ContainsWorldPoint(Vector2 point) const
{
    // The point gets the pivot's own depth first, so the test runs in world units at that z.
    return rect().Contains(Vector2(transform().PointFromWorld({point, transform().position().z})));
}

RectTransform& RectOf(SceneObject& object)
{
    RectTransform* rect = object.Get<RectTransform>();
    return rect ? *rect : object.Add<RectTransform>();
}
