/*
 * Copies, resets and scales placements, and carries points and vectors from one object's space to
 * another's by way of world space. The functions for widgets look for a RectTransform first and
 * change nothing when it is missing. Those that return a bool report this with false.
 */
#include "foundation/TransformUtils.h"
#include "engine/ui/RectTransform.h"

void LinearTransformUtils::CopyFrom(Transform& transform, const Transform& other)
{
    transform.SetPose(other.position(), other.rotation());
    transform.SetLocalScale(other.localScale());
}

bool LinearTransformUtils::CopyRectTransformFrom(SceneObject& target, const SceneObject& source, bool copyLocals)
{
    RectTransform* to = target.Get<RectTransform>();
    const RectTransform* from = source.Get<RectTransform>();
    if (!to || !from)
        return false;
    target.transform().SetPose(source.transform().position(), source.transform().rotation());
    to->SetAnchors(from->anchorMin(), from->anchorMax());
    to->SetPivot(from->pivot());
    to->SetOffsets(from->offsetMin(), from->offsetMax());      // and with them its size
    if (copyLocals)
    {
        // The local position replaces what the world pose gave, which matters when the parents
        // differ; the rotation stays the world one.
        target.transform().SetLocalScale(source.transform().localScale());
        target.transform().SetLocalPosition(source.transform().localPosition());
    }
    return true;
}

void LinearTransformUtils::ResetRectTransform(SceneObject& widget)
{
    RectTransform* rect = widget.Get<RectTransform>();
    if (!rect)
        return;
    const Vector2 middle(0.5f, 0.5f);
    rect->SetAnchors(middle, middle);
    rect->SetPivot(middle);
    rect->SetAnchoredPosition({0, 0});
    // Read after the anchored position is set, so the new x and y are kept and only the depth is
    // cleared.
    const Vector3 place = widget.transform().localPosition();
    widget.transform().SetLocalPosition({place.x, place.y, 0});
}

bool LinearTransformUtils::ScaleRectBy(SceneObject& target, const SceneObject& source, float scaleOffsetX, float scaleOffsetY)
{
    const auto hasArea = [](const RectTransform* rect) { return rect && rect->size().x > 0 && rect->size().y > 0; };
    const RectTransform *to = target.Get<RectTransform>(), *from = source.Get<RectTransform>();
    if (!hasArea(to) || !hasArea(from))
        return false;
    // The offsets count on both sides: 100 by 50 with 10 and 5 onto 60 by 30 gives (120, 60) /
    // (60, 30), a scale of 2 each way. It replaces the old scale.
    const Vector2 scale = (from->size() + 2.0f * Vector2(scaleOffsetX, scaleOffsetY)) / to->size();
    target.transform().SetLocalScale({scale.x, scale.y, 1});   // without depth, no pointer could be traced back into it
    return true;
}

Vector3 LinearTransformUtils::LocalToLocalPoint(const Transform& from, const Transform& to, Vector3 point)
{
    return to.PointFromWorld(from.PointToWorld(point));
}

Vector2 LinearTransformUtils::LocalToLocalPoint(const Transform& from, const Transform& to, Vector2 point)
{
    // The flat point starts at depth 0, and the depth it ends up with is dropped.
    return Vector2(LocalToLocalPoint(from, to, Vector3(point, 0)));
}

Vector3 LinearTransformUtils::LocalToLocalVector(const Transform& from, const Transform& to, Vector3 vector)
{
    return TransformDirection(InverseOf(to.ToWorld()), TransformDirection(from.ToWorld(), vector));
}

float LinearTransformUtils::ToScaledNegSpace(float x, float r, float k)
{
    // Written as a negation so that NaN is refused too. With 0 <= x <= r - 1, r is at least 1, so
    // neither divisor can be 0.
    if (!(x >= 0 && x <= r - 1 && k >= 0))
        throw std::logic_error("Cannot perform a transformation!");
    return x / r * (2 * k + r) / r - k / (2 * k + r);
}
