/*
 * Keeps coordinates small by moving the world back when the anchor has gone too far from zero.
 * Floating objects enter themselves in a list while enabled. LateUpdate measures the anchor, and
 * DoChangeOrigin passes one offset to the listed objects, the anchor, physics, drawing and sounds,
 * and adds it to the running sum.
 */
#include "core/FloatingOrigin.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "engine/render/Graphics.h"
#include "engine/sound/Sound.h"

DESCRIBE(FloatingOrigin, FIELD(distanceThreshold), FIELD(anchor));
TEMPLATE_COMPONENT(FloatingOrigin);
DESCRIBE(FloatingAnchor, BASE(Component));
TEMPLATE_COMPONENT(FloatingAnchor);

void FloatingObject::OnEnable()
{
    if (FloatingOrigin* origin = FloatingOrigin::instance())
        origin->Register(*this);
}

void FloatingObject::OnDisable()
{
    if (FloatingOrigin* origin = FloatingOrigin::instance())
        origin->Unregister(*this);
}

FloatingOrigin* FloatingOrigin::instance()
{
    static Ref<FloatingOrigin>& origin = *new Ref<FloatingOrigin>;
    // An empty reference is searched for again on the next call, so an origin that appears later
    // is still found.
    if (!origin)
    {
        origin = FindComponent<FloatingOrigin>();
        if (origin && !origin->anchor)
            origin->anchor = FindComponent<FloatingAnchor>();
    }
    return origin.get();
}

Vector3 FloatingOrigin::floatingOffset()
{
    const FloatingOrigin* origin = instance();
    return origin ? origin->m_floatingOffset : Vector3();
}

Vector3 FloatingOrigin::wasOriginChanged()
{
    const FloatingOrigin* origin = instance();
    return origin ? origin->m_wasOriginChanged : Vector3();
}

void FloatingOrigin::Register(FloatingObject& object)
{
    if (object.registerIndex != FloatingObject::InvalidRegisterIndex)
        return;
    object.registerIndex = int(m_objects.size());
    m_objects.Add(&object);
}

void FloatingOrigin::Unregister(FloatingObject& object)
{
    const int index = std::exchange(object.registerIndex, FloatingObject::InvalidRegisterIndex);
    if (index == FloatingObject::InvalidRegisterIndex)
        return;
    // The last object takes the freed slot and must learn its new index. Removing 1 of 4 moves
    // object 3 to slot 1; removing 3 leaves nothing to correct.
    m_objects.RemoveAtSwapBack(index);
    if (index < int(m_objects.size()))
        m_objects[size_t(index)]->registerIndex = index;
}

void FloatingOrigin::LateUpdate()
{
    // Cleared before the early returns, or an old shift would be reported again.
    m_wasOriginChanged = {};
    if (!anchor)
        return;
    for (const FloatingBlocker* blocker : m_blockers)
        if (blocker->IsFloatingBlocked())
            return;
    const Vector3 place = anchor->transform().position();
    // Squares spare the root. At a threshold of 1000, (600, 0, 800) gives exactly 1,000,000 and
    // does not shift yet.
    if (Dot(place, place) > distanceThreshold * distanceThreshold)
        DoChangeOrigin(place);
}

void FloatingOrigin::DoChangeOrigin(Vector3 offset)
{
    m_wasOriginChanged = offset;
    m_floatingOffset += offset;
    // Objects that register during these calls lie beyond count and are not told of this shift;
    // the second test guards against a list that shrinks.
    for (size_t i = 0, count = m_objects.size(); i < count && i < m_objects.size(); ++i)
        m_objects[i]->OnChangeWorldOrigin(offset);
    anchor->transform().SetPosition(anchor->transform().position() - offset);
    ShiftWorld(-offset);                       // every rigid body and collider at once
    ShiftDrawnWorld(-offset);
    ShiftSounds(-offset);
}

void SimpleFloatingObject::OnChangeWorldOrigin(Vector3 originOffset)
{
    transform().SetLocalPosition(transform().localPosition() - originOffset);
}
