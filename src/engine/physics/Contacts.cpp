/*
 * Compares Bullet's contacts with those of the step before and tells components what began, lasts
 * or ended. GatherTouches runs after a step: Gather and TouchOf bring m_touches up to date, one
 * entry for each pair of actors, and Report copies the changes into m_news. RaiseContacts later
 * takes that news and calls the components on both sides. Side 0 is the actor with the lower id
 * throughout; normals and impulses are stored as it sees them and turned round for side 1.
 */
#include "engine/Lifecycle.h"
#include "engine/physics/World.h"

// What touches whom

static Collider* TouchedCollider(const PhysicsActor& actor, int index)
{
    // The index names a part only in a compound. Otherwise it may be -1 or a triangle's number,
    // and the first part stands for the whole actor.
    const bool isPart = actor.compound && size_t(index) < actor.parts.size();
    return actor.parts[isPart ? size_t(index) : 0].collider;
}

static Vector3 ImpulseOf(const btManifoldPoint& point)   // on Bullet's first body, in the last step
{
    return FromBullet(point.m_normalWorldOnB * point.m_appliedImpulse +
                      point.m_lateralFrictionDir1 * point.m_appliedImpulseLateral1 +
                      point.m_lateralFrictionDir2 * point.m_appliedImpulseLateral2);
}

PhysicsTouch& PhysicsWorld::TouchOf(PhysicsActor& a, PhysicsActor& b, const btManifoldPoint& point)
{
    // Used as an index below: if a is 7 and b is 3, swapped is 1, so a goes to side 1 and b to
    // side 0, matching the key (3, 7).
    const bool swapped = a.id > b.id;
    PhysicsTouch& touch = m_touches[std::minmax(a.id, b.id)];
    // True only for an entry that was just made. The colliders are therefore those of the first
    // point and stay so while the touch lasts, even if other parts touch later.
    if (touch.isNew && touch.points.empty())
    {
        touch.actors[swapped] = &a;
        touch.actors[!swapped] = &b;
        touch.colliders[swapped] = TouchedCollider(a, point.m_index0);
        touch.colliders[!swapped] = TouchedCollider(b, point.m_index1);
    }
    // The first point of a step throws out those of the step before; further points of the same
    // step add to it.
    if (std::exchange(touch.lastStep, m_step) != m_step)
    {
        touch.points.clear();
        touch.impulse = {};
    }
    return touch;
}

void PhysicsWorld::Gather(const btPersistentManifold& manifold)
{
    PhysicsActor& a = *static_cast<PhysicsActor*>(manifold.getBody0()->getUserPointer());
    PhysicsActor& b = *static_cast<PhysicsActor*>(manifold.getBody1()->getUserPointer());
    const auto known = m_touches.find(std::minmax(a.id, b.id));
    const bool lasts = known != m_touches.end();
    // Sleeping pairs are only marked as seen, or GatherTouches would report an Exit for a box at
    // rest. Their old points and impulse stay.
    if (!a.bullet->isActive() && !b.bullet->isActive())
    {
        if (lasts)                                       // they sleep on
            known->second.lastStep = m_step;
        return;
    }
    // At 5 mm apart a known touch lasts but a new one does not begin, so a trembling contact does
    // not enter and exit over and over.
    const float apart = lasts ? 0.01f : 0;               // metres by which a lasting contact may come off
    const float side = a.id > b.id ? -1.0f : 1.0f;       // Bullet's normals point to its first body, ours to the older one
    for (int i = 0; i < manifold.getNumContacts(); ++i)
    {
        const btManifoldPoint& point = manifold.getContactPoint(i);
        // An impulse counts even across a gap: the bodies did meet in this step and have bounced
        // apart since.
        if (point.getDistance() > apart && point.m_appliedImpulse <= 0)
            continue;
        PhysicsTouch& touch = TouchOf(a, b, point);
        touch.impulse += ImpulseOf(point) * side;
        touch.points.push_back({.point = FromBullet(point.getPositionWorldOnB()),
                                .normal = FromBullet(point.m_normalWorldOnB) * side,
                                .separation = point.getDistance()});
    }
}

static bool IsFelt(const PhysicsTouch& touch)           // who sleeps is not told that nothing happens
{
    const auto& [a, b] = touch.actors;
    return !a->isTrigger && !b->isTrigger && (a->bullet->isActive() || b->bullet->isActive());
}

void PhysicsWorld::GatherTouches()
{
    // Raised before gathering, so a touch that still carries an older number afterwards was not
    // seen in this step and has ended.
    ++m_step;
    btDispatcher& dispatcher = *Bullet()->getDispatcher();
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i)
        Gather(*dispatcher.getManifoldByIndexInternal(i));
    for (auto touch = m_touches.begin(); touch != m_touches.end();)
    {
        const bool ended = touch->second.lastStep != m_step;
        if (ended)
            Report(touch->second, PhysicsNews::Exit);
        else if (std::exchange(touch->second.isNew, false))
            Report(touch->second, PhysicsNews::Enter);
        else if (IsFelt(touch->second))
            Report(touch->second, PhysicsNews::Stay);
        touch = ended ? m_touches.erase(touch) : std::next(touch);
    }
}

// Ends the actor's touches at once, without waiting for a step; with a collider, only those
// recorded with it. Report reads both actors and colliders, so they must still exist when this is
// called.
void PhysicsWorld::EndTouches(const PhysicsActor& actor, const Collider* collider)
{
    for (auto touch = m_touches.begin(); touch != m_touches.end();)
    {
        const PhysicsTouch& known = touch->second;
        const int side = known.actors[0] == &actor ? 0 : 1;
        if (known.actors[side] != &actor || (collider && known.colliders[side] != collider))
        {
            ++touch;
            continue;
        }
        Report(touch->second, PhysicsNews::Exit);
        touch = m_touches.erase(touch);
    }
}

// Copies what the callbacks need, since the touch may be erased right after. The layer and
// velocity are those of this moment. Both colliders must be set. An Exit has no points and no
// impulse.
void PhysicsWorld::Report(const PhysicsTouch& touch, PhysicsNews::Kind kind)
{
    PhysicsNews news{.kind = kind, .isTrigger = touch.actors[0]->isTrigger || touch.actors[1]->isTrigger};
    for (int i = 0; i < 2; ++i)
    {
        const PhysicsActor& actor = *touch.actors[i];
        Collider* collider = touch.colliders[i];
        news.sides[i] = {.object = actor.body ? &actor.body->object() : actor.object,
                         .body = actor.body,
                         .collider = collider,
                         .layer = collider->object().layer(),
                         .velocity = actor.velocity};
    }
    if (kind != PhysicsNews::Exit)
    {
        news.impulse = touch.impulse;
        news.points = touch.points;
    }
    m_news.push_back(std::move(news));
}

// Who hears of it

template<class Callback, class Argument>
static void TellObject(const SceneObject* object, Callback callback, const char* name, Argument& argument)
{
    if (!object)
        return;
    const std::vector<Component*> components = object->components();   // a callback may add and destroy some
    // Checked right before each call, because an earlier callback may have destroyed or disabled
    // the component.
    for (Component* component : components)
        if (!BelongsToDestroyedObject(component) && component->isActiveAndEnabled())
            Lifecycle::Call(*component, callback, name, argument);
}

// The collider's object, and the body's if that is another one.
template<class Callback, class Argument>
static void Tell(const PhysicsNews::Side& side, Callback callback, const char* name, Argument& argument)
{
    const SceneObject* own = side.collider ? &side.collider->object() : nullptr;
    TellObject(own, callback, name, argument);
    // When collider and body sit on one object, it hears the news once. If the collider is gone,
    // the body's object still hears it.
    if (side.object != own)
        TellObject(side.object.get(), callback, name, argument);
}

static void TellTrigger(const PhysicsNews& news, int told)
{
    // The callback takes the other collider by reference, so if that is gone by now nothing is
    // called, not even for an Exit.
    Collider* other = news.sides[1 - told].collider.get();
    if (!other || news.kind == PhysicsNews::Stay)
        return;
    if (news.kind == PhysicsNews::Enter)
        Tell(news.sides[told], &Component::OnTriggerEnter, "OnTriggerEnter", *other);
    else
        Tell(news.sides[told], &Component::OnTriggerExit, "OnTriggerExit", *other);
}

static void TellCollision(const PhysicsNews& news, int told)
{
    const PhysicsNews::Side& us = news.sides[told];
    const PhysicsNews::Side& other = news.sides[1 - told];
    // A copy for this side, so that turning the normals leaves the news as it is for others.
    std::vector<ContactPoint> points = news.points;
    if (told == 1)
        for (ContactPoint& point : points)
            point.normal = -point.normal;
    // Everything is as the told side sees it: if we move at 10 and the other at 4 the same way,
    // relativeVelocity is -6. Mass is 0 for an other without a body.
    const Collision collision{
        .object = other.object,
        .body = other.body,
        .collider = other.collider,
        .layer = other.layer,
        .mass = other.body ? other.body->mass : 0,
        .relativeVelocity = other.velocity - us.velocity,
        .impulse = told == 0 ? news.impulse : -news.impulse,
        .points = points,
    };
    if (news.kind == PhysicsNews::Enter)
        Tell(us, &Component::OnCollisionEnter, "OnCollisionEnter", collision);
    else if (news.kind == PhysicsNews::Stay)
        Tell(us, &Component::OnCollisionStay, "OnCollisionStay", collision);
    else
        Tell(us, &Component::OnCollisionExit, "OnCollisionExit", collision);
}

// Callbacks run here and not inside GatherTouches, where one that led to EndTouches would erase
// entries from the map being walked. Side 0 hears each piece of news before side 1.
void RaiseContacts()
{
    for (const PhysicsNews& news : PhysicsWorld::Get().TakeNews())
        for (int told : {0, 1})
        {
            if (news.isTrigger)
                TellTrigger(news, told);
            else
                TellCollision(news, told);
        }
}
