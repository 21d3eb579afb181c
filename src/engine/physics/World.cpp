/*
 * Keeps a Bullet simulation in step with the scene and writes the simulated poses back. New
 * colliders wait in m_homeless until FindHomes gives them to an actor, either that of the nearest
 * body above them or one of their own, and builds what has changed. Step follows objects the game
 * has moved, prepares the bodies, runs Bullet once and writes the results to the transforms;
 * ShowBodies blends the last two poses between steps. An actor's seen matrix tells the game's
 * moves from the simulation's own. The simulation exists only while there are actors.
 */
#include "engine/physics/World.h"
#include "engine/Time.h"
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>

namespace
{
PhysicsActor& ActorOf(const btCollisionObject& object)
{
    // BuildFixed and BuildBody set the pointer when they make the Bullet object, so it is there
    // before the object enters the world.
    return *static_cast<PhysicsActor*>(object.getUserPointer());
}

// Asked of every actor several times a step.
bool IsWhereLastSeen(const PhysicsActor& actor)
{
    const Transform& transform = actor.object->transform();
    // The number is cheap to compare. When it differs the matrices decide, so an object moved and
    // put back counts as unmoved.
    return transform.lastMove() == actor.seenMove || transform.ToWorld() == actor.seen;
}

// Bullet asks before it takes up a pair of overlapping boxes. A pair once taken stays while the
// boxes overlap, so when an answer changes the actor has to be taken out and put back, as Build
// does.
struct PairFilter : btOverlapFilterCallback
{
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override
    {
        const PhysicsActor& first = ActorOf(*static_cast<btCollisionObject*>(a->m_clientObject));
        const PhysicsActor& second = ActorOf(*static_cast<btCollisionObject*>(b->m_clientObject));
        // A body's triggers carry the same body pointer, so they don't sense the body they belong
        // to.
        if (first.body == second.body || (first.isTrigger && second.isTrigger))   // null for both: neither ever moves
            return false;
        // Asked both ways, since one may let the other through without the reverse being so.
        if (first.PassesThrough(second) || second.PassesThrough(first))
            return false;
        const bool sensed = first.isTrigger || second.isTrigger;
        // Between two solid actors at least one must be pushed; with a trigger it doesn't matter.
        // The masks hold the layers of all parts, so this is the coarse test and PartsCollide the
        // fine one.
        return (sensed || first.IsPushed() || second.IsPushed()) &&
               PhysicsWorld::Get().LayersCollide(first.layers, second.layers);
    }
};

// The parts of a body may stand on different layers.
bool PartsCollide(const btCollisionShape* a, const btCollisionShape* b)
{
    // Bullet's default index is -1, and a shape that was given no layer collides with everything
    // here. Layer 3 becomes the mask 8.
    const int first = a->getUserIndex(), second = b->getUserIndex();
    return first < 0 || second < 0 || PhysicsWorld::Get().LayersCollide(1u << first, 1u << second);
}
}

// Without what Bullet does in vain in each step.
struct DynamicsWorld : btDiscreteDynamicsWorld
{
    using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;

    void createPredictiveContacts(btScalar) override {}                // StopAtImpacts is there for whoever is fast
    void saveKinematicState(btScalar step) override                    // of bodies only: hundreds of other things stand around
    {
        // Bullet derives a kinematic body's speed from the way between its last pose and the one
        // Prepare has just set.
        for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i)
            if (btRigidBody& body = *m_nonStaticRigidBodies[i]; body.isKinematicObject() && body.getActivationState() != ISLAND_SLEEPING)
                body.saveKinematicState(step);
    }
};

// Made anew when the first thing enters an empty world: nothing that happened before can then change a race.
struct PhysicsSimulation
{
    // The order matters: the dispatcher and the world keep pointers to members above them, which
    // must be made earlier and destroyed later.
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    DynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
    PairFilter filter;

    PhysicsSimulation()
    {
        broadphase.getOverlappingPairCache()->setOverlapFilterCallback(&filter);
        broadphase.setVelocityPrediction(1);                          // a box in the tree lasts for some steps of its way
        // Bullet then refreshes the boxes of active objects only. Whoever moves a sleeping or
        // fixed one must call updateSingleAabb, as Place and Shift do.
        world.setForceUpdateAllAabbs(false);
        world.setGravity({0, 0, 0});                                  // Prepare does it, body by body
        world.getSolverInfo().m_restitutionVelocityThreshold = 0.5f;  // m/s; below it nothing bounces, so things come to rest
    }
};

PhysicsWorld& PhysicsWorld::Get()
{
    static PhysicsWorld& world = *new PhysicsWorld;   // never destroyed: static objects may outlive it
    return world;
}

PhysicsWorld::PhysicsWorld()
{
    // Every layer collides with every other until SetLayersCollide clears a bit.
    m_layers.fill(0xFFFFFFFF);
    // These callbacks are globals of Bullet, not settings of one simulation, so they outlast the
    // simulations that come and go.
    gContactAddedCallback = ShapeContact;
    gContactProcessedCallback = LevelContact;
    gCompoundChildShapePairCallback = PartsCollide;
    gCompoundCompoundChildShapePairCallback = PartsCollide;
}

btDiscreteDynamicsWorld* PhysicsWorld::Bullet() const
{
    // Null while the world is empty, so callers need an actor or a test first.
    return m_simulation ? &m_simulation->world : nullptr;
}

void PhysicsWorld::SetLayersCollide(int a, int b, bool collide)
{
    // Both rows are set to keep the table symmetric: for 2 and 5, bit 5 of row 2 and bit 2 of row
    // 5. A row outside the table throws.
    const auto set = [&](int row, int layer)
    {
        uint32_t& layers = m_layers.at(size_t(row));
        layers = collide ? layers | (1u << layer) : layers & ~(1u << layer);
    };
    set(a, b);
    set(b, a);
    // Pairs Bullet already holds were let in under the old table; building the actors anew makes
    // it ask again.
    for (const auto& actor : m_actors)
        actor->changed = true;
    m_anyChanged = true;
}

bool PhysicsWorld::LayersCollide(uint32_t a, uint32_t b) const
{
    // a &= a - 1 drops the lowest set bit, so for 1010 in binary it looks at row 1, then row 3. An
    // empty mask collides with nothing.
    for (; a != 0; a &= a - 1)
        if (m_layers[size_t(std::countr_zero(a))] & b)
            return true;
    return false;
}

// Who is in the world

void PhysicsWorld::Add(Collider& collider)
{
    // Ids only count up and are shared with the actors. The collider is merely queued here;
    // FindHome looks for its body later.
    collider.m_id = ++m_lastId;
    m_colliders[collider.m_id] = &collider;
    m_homeless.push_back(&collider);
}

void PhysicsWorld::Remove(Collider& collider)
{
    // It may still be waiting for a home, in which case there is no actor to clean up.
    std::erase(m_homeless, &collider);
    m_colliders.erase(collider.m_id);
    PhysicsActor* actor = std::exchange(collider.m_actor.value, nullptr);
    if (!actor)
        return;
    std::erase(actor->colliders, &collider);
    EndTouches(*actor, &collider);
    // An actor for a trigger or a fixed thing lives only for its colliders. A body's own actor
    // stays even without any.
    if (actor->colliders.empty() && (actor->isTrigger || !actor->body))
        return Remove(*actor);
    Build(*actor);   // at once: nothing may point to the collider any more
}

void PhysicsWorld::Change(Collider& collider)
{
    // A collider without an actor is still waiting, and FindHome will read its present values
    // anyway.
    if (!collider.m_actor)
        return;
    Remove(collider);
    // Remove has dropped it from the map; it comes back under its old id, so ids held elsewhere
    // stay good.
    m_colliders[collider.m_id] = &collider;
    m_homeless.push_back(&collider);
}

void PhysicsWorld::Add(RigidBody& body)
{
    PhysicsActor& actor = NewActor(body.object(), &body);
    // Set before the next FindHomes, because FindHome passes over bodies without an actor.
    body.m_actor = &actor;
    // Colliders that already have an actor look for a home again, since this body may now be the
    // nearest above them.
    for (Collider* collider : body.object().GetAllInChildren<Collider>())
        Change(*collider);
}

void PhysicsWorld::Remove(RigidBody& body)
{
    PhysicsActor* actor = std::exchange(body.m_actor.value, nullptr);
    if (!actor)
        return;
    const std::vector<std::unique_ptr<PhysicsActor>>& all = m_actors;
    // The colliders are all freed first and the actors removed after, so no collider is left
    // pointing to an actor that is gone.
    for (size_t i = all.size(); i-- > 0;)   // its triggers too
        if (all[i]->body == &body)
            for (Collider* collider : std::exchange(all[i]->colliders, {}))
            {
                collider->m_actor = nullptr;
                m_homeless.push_back(collider);
            }
    // Back in the order they were added, so the order of the new actors doesn't depend on how the
    // old ones held them.
    std::ranges::sort(m_homeless, {}, [](const Collider* collider) { return collider->Id(); });
    // Backwards, because Remove erases from the very list this runs over.
    for (size_t i = all.size(); i-- > 0;)
        if (all[i]->body == &body)
            Remove(*all[i]);
}

void PhysicsWorld::Change(RigidBody& body)
{
    if (!body.m_actor)
        return;
    // Only marked: several changes before the next FindHomes cost one build.
    body.m_actor.value->changed = true;
    m_anyChanged = true;
}

PhysicsActor& PhysicsWorld::NewActor(SceneObject& object, RigidBody* body)
{
    if (!m_simulation)
        m_simulation = std::make_unique<PhysicsSimulation>();
    m_actors.push_back(std::make_unique<PhysicsActor>());
    PhysicsActor& actor = *m_actors.back();
    actor.id = ++m_lastId;
    actor.object = &object;
    actor.body = body;
    // A body's triggers are movers too. Other objects have their moves counted apart, so that
    // Follow can leave them out while that count stands still.
    if (body)
        m_movers.push_back(&actor);
    else
        object.transform().CountMoves();
    m_anyChanged = true;
    return actor;
}

void PhysicsWorld::Remove(PhysicsActor& actor)
{
    EndTouches(actor, nullptr);
    // Before the actor is erased, since Bullet still points to its object and shape. The reference
    // is dead after the erase below.
    TakeOut(actor);
    std::erase(m_movers, &actor);
    std::erase_if(m_actors, [&](const auto& other) { return other.get() == &actor; });
    // The next actor gets a fresh simulation from NewActor.
    if (m_actors.empty())
        m_simulation = nullptr;
}

Collider* PhysicsWorld::ColliderById(int id) const
{
    const auto found = m_colliders.find(id);
    return found == m_colliders.end() ? nullptr : found->second;
}

PhysicsActor* PhysicsWorld::ActorOf(const RigidBody& body)
{
    if (!body.m_actor)
        return nullptr;
    // Only this actor is brought up to date, which is cheaper than the full Follow used for a
    // collider.
    FindHomes();
    Follow(*body.m_actor.value);
    return body.m_actor;
}

PhysicsActor* PhysicsWorld::ActorOf(const Collider& collider)
{
    Follow();
    return collider.m_actor;
}

// Putting things together

// About the centre of mass, the diagonal only, since a body's inertia is kept along its own axes.
static Vector3 InertiaOf(const PhysicsPart& part, const btTransform& place, float mass)
{
    btVector3 own;
    part.shape->calculateLocalInertia(mass, own);
    // Turns the part's inertia into the body's axes: rotation times diagonal times transposed
    // rotation.
    const btMatrix3x3 turned = place.getBasis().scaled(own) * place.getBasis().transpose();
    const btVector3& p = place.getOrigin();
    // The parallel axis theorem: half a unit of mass at (2, 0, 0) adds (0, 2, 2). The place must
    // already be relative to the centre of mass.
    const btVector3 away(p.y() * p.y() + p.z() * p.z(), p.x() * p.x() + p.z() * p.z(), p.x() * p.x() + p.y() * p.y());
    return FromBullet(btVector3(turned[0][0], turned[1][1], turned[2][2]) + away * mass);
}

void PhysicsWorld::FindHome(Collider& collider)
{
    RigidBody* body = nullptr;
    // Starts at the collider's own object and goes up, so the nearest body wins. One that isn't in
    // the world is passed over.
    for (SceneObject* object = &collider.object(); object && !body; object = object->parent())
        if (RigidBody* found = object->Get<RigidBody>(); found && found->m_actor)
            body = found;
    // A trigger never joins the body's actor; it gets its own, which only notes the body.
    PhysicsActor& actor = body && !collider.isTrigger ? *body->m_actor : NewActor(collider.object(), body);
    actor.isTrigger = collider.isTrigger;
    actor.colliders.push_back(&collider);
    actor.changed = true;
    m_anyChanged = true;
    collider.m_actor = &actor;
}

void PhysicsWorld::FindHomes()
{
    // Homes first, builds after: a body that gains ten colliders is built once, not ten times.
    if (!m_homeless.empty())
        for (Collider* collider : std::exchange(m_homeless, {}))
            FindHome(*collider);
    if (!std::exchange(m_anyChanged, false))
        return;
    for (const auto& actor : m_actors)
        if (actor->changed)
            Build(*actor);
}

void PhysicsWorld::TakeOut(PhysicsActor& actor)
{
    // Nothing to do for an actor without a shape or one that was never put in.
    if (!actor.bullet || !actor.bullet->getBroadphaseHandle())
        return;
    // Before the removal, so that whatever sleeps on it wakes and can fall.
    WakeAround(actor);
    if (btRigidBody* body = actor.Body())
        Bullet()->removeRigidBody(body);
    else
        Bullet()->removeCollisionObject(actor.bullet.get());
}

void PhysicsWorld::Build(PhysicsActor& actor)
{
    // First of all, while the old shapes still exist: WakeAround reads them, and Bullet must let
    // go of them before parts is cleared.
    TakeOut(actor);
    actor.changed = false;
    actor.parts.clear();
    actor.layers = 0;
    // Colliders without a shape are left out. The last argument is true only for a solid body, so
    // a trigger on a body keeps its triangle mesh.
    for (Collider* collider : actor.colliders)
        if (std::optional<PhysicsPart> part = MakePart(*collider, *actor.object, actor.body && !actor.isTrigger))
        {
            actor.layers |= 1u << part->layer;
            actor.parts.push_back(std::move(*part));
        }
    if (actor.body && !actor.isTrigger)
        BuildBody(actor);
    else
        BuildFixed(actor);
}

void PhysicsWorld::BuildFixed(PhysicsActor& actor)
{
    // Without a Bullet object Follow passes the actor by, until a change brings it here again.
    if (actor.parts.empty())
    {
        actor.bullet = nullptr;
        return;
    }
    if (!actor.bullet)
    {
        actor.bullet = std::make_unique<btCollisionObject>();
        actor.bullet->setUserPointer(&actor);
        actor.bullet->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK |
                                        (actor.isTrigger ? btCollisionObject::CF_NO_CONTACT_RESPONSE : 0));
        actor.bullet->setActivationState(actor.isTrigger ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);   // a trigger sees who sleeps
    }
    // One part is enough, since FindHome makes a separate actor for each trigger and each collider
    // without a body.
    actor.bullet->setCollisionShape(actor.parts[0].shape.get());
    const Transform& transform = actor.object->transform();
    // Before it is added, so that its first box in the tree is at the right place.
    Place(actor, {transform.position(), transform.rotation()});
    Bullet()->addCollisionObject(actor.bullet.get());
    WakeAround(actor);
}

void PhysicsWorld::BuildBody(PhysicsActor& actor)
{
    const RigidBody& body = *actor.body;
    Vector3 center;
    float volume = 0;
    for (const PhysicsPart& part : actor.parts)
    {
        // The mean of the places weighted by volume: 1 at x 0 and 3 at x 4 give x 3.
        center += FromBullet(part.place.getOrigin()) * part.volume;
        volume += part.volume;
    }
    // A centre set on the component wins; without any volume it is the object's origin.
    actor.centerOfMass = body.m_centerOfMass ? *body.m_centerOfMass : volume > 0 ? center / volume : Vector3{};

    auto compound = std::make_unique<btCompoundShape>(actor.parts.size() > 1, int(actor.parts.size()));     // with a tree
    // Bullet takes an inertia of zero as one that can't be turned, so a body without parts gets 1.
    Vector3 inertia = actor.parts.empty() ? Vector3{1, 1, 1} : Vector3{};
    for (const PhysicsPart& part : actor.parts)
    {
        btTransform place = part.place;
        // The origin of a Bullet body is its centre of mass, so the parts move the other way.
        place.setOrigin(place.getOrigin() - ToBullet(actor.centerOfMass));
        compound->addChildShape(place, part.shape.get());
        // The shares add up to a mass of 1; TakeFields multiplies by the real mass.
        inertia += InertiaOf(part, place, part.volume / volume);
    }
    actor.inertia = inertia;
    actor.isKinematic = body.isKinematic;

    // Otherwise the simulated pose stays, because the transform may be showing a blend from
    // ShowBodies.
    if (const Transform& transform = actor.object->transform(); !actor.bullet || transform.ToWorld() != actor.seen)
        actor.now = {transform.position(), transform.rotation()};      // new, or put elsewhere since the last step
    // The Bullet body is kept from build to build, and with it its speed. The mass of 1 lasts only
    // until TakeFields.
    if (!actor.bullet)
    {
        auto bullet = std::make_unique<btRigidBody>(1.0f, nullptr, compound.get());
        bullet->setUserPointer(&actor);
        bullet->setFlags(BT_DISABLE_WORLD_GRAVITY);     // and no gyroscopic forces: only pushes change a spin
        bullet->setSleepingThresholds(0.1f, 0.1f);      // m/s and radians a second
        actor.bullet = std::move(bullet);
    }
    // Bullet gets the new shape before the assignment below frees the old one.
    actor.bullet->setCollisionShape(compound.get());
    actor.compound = std::move(compound);
    TakeFields(actor);
    // After TakeFields, since setMassProps with 0 marks the body as static. This overwrites the
    // flag; with it, addRigidBody would leave a kinematic body out of the list that
    // saveKinematicState walks.
    actor.bullet->setCollisionFlags(btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK |
                                    (actor.isKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0));
    Place(actor, actor.now);
    Bullet()->addRigidBody(actor.Body());
    actor.bullet->activate(true);
}

// Mass, inertia and frozen axes as the component has them now.
void PhysicsWorld::TakeFields(PhysicsActor& actor)
{
    const RigidBody& body = *actor.body;
    btRigidBody& bullet = *actor.Body();
    if (actor.isKinematic)
        return bullet.setMassProps(0, {0, 0, 0});
    // Bullet takes a mass of 0 for something that never moves, hence the lower limit.
    const float mass = std::max(body.mass, 1e-3f);
    // An inertia set on the component is used as it is; the computed one is for a mass of 1 and is
    // scaled.
    bullet.setMassProps(mass, ToBullet(body.m_inertia ? *body.m_inertia : actor.inertia * mass));
    // A frozen axis gets the factor 0, a free one 1: only y frozen gives (1, 0, 1).
    bullet.setLinearFactor(ToBullet(1.0f - Vector3(body.freezePosition)));
    bullet.setAngularFactor(ToBullet(1.0f - Vector3(body.freezeRotation)));
    // setMassProps changes the inertia along the body's axes only; the one in world axes has to be
    // derived again.
    bullet.updateInertiaTensor();
}

// Following what the game does to the objects

void PhysicsWorld::Place(PhysicsActor& actor, const PhysicsPose& pose)
{
    btTransform place(ToBullet(pose.rotation), ToBullet(pose.position));
    // A body's pose is moved on to its centre of mass; anything else is placed by its only part,
    // so parts must not be empty.
    place *= actor.Body() ? btTransform(btQuaternion::getIdentity(), ToBullet(actor.centerOfMass)) : actor.parts[0].place;
    actor.bullet->setWorldTransform(place);
    actor.bullet->setInterpolationWorldTransform(place);   // so nothing sweeps from the old place
    if (btRigidBody* body = actor.Body())
        body->updateInertiaTensor();
    // Both poses are the same, so ShowBodies has nothing to blend across the jump, and an earlier
    // target is dropped.
    actor.now = actor.before = pose;
    actor.target.reset();
    actor.See();
    if (actor.bullet->getBroadphaseHandle())
        Bullet()->updateSingleAabb(actor.bullet.get());
}

static bool SameScale(const Matrix4& a, const Matrix4& b)
{
    // Lengths of the columns don't change when an object turns or moves, so only a new scale leads
    // to a build.
    for (int column = 0; column < 3; ++column)
        if (std::abs(glm::length(Vector3(a[column])) - glm::length(Vector3(b[column]))) > 1e-3f)
            return false;
    return true;
}

void PhysicsWorld::Follow(PhysicsActor& actor)
{
    if (!actor.bullet || IsWhereLastSeen(actor))
        return;
    const Transform& transform = actor.object->transform();
    // Shapes have the scale worked into them, so a new one needs new shapes.
    if (!SameScale(transform.ToWorld(), actor.seen))
        return Build(actor);
    // Once at the old place for those who lose their support, and once more at the new one for
    // those it lands on.
    if (!actor.isTrigger)
        WakeAround(actor);
    Place(actor, {transform.position(), transform.rotation()});
    if (!actor.isTrigger)
        WakeAround(actor);
}

void PhysicsWorld::Follow()
{
    FindHomes();
    // No transform has moved at all since the last time, which is the quick way out.
    if (m_seenMoves == Transform::Moves())
        return;
    // exchange gives back the old count and stores the new one. If they are equal, no fixed object
    // has moved and the movers alone are looked at.
    if (std::exchange(m_seenCountedMoves, Transform::CountedMoves()) == Transform::CountedMoves())
        for (PhysicsActor* actor : m_movers)
            Follow(*actor);
    else
        for (const auto& actor : m_actors)
            Follow(*actor);
    m_seenMoves = Transform::Moves();
}

// Bodies that sleep on something must notice when it goes or comes.
void PhysicsWorld::WakeAround(const PhysicsActor& actor)
{
    struct Waker : btBroadphaseAabbCallback
    {
        bool process(const btBroadphaseProxy* proxy) override
        {
            // True goes on to the next box, so everybody within reach is asked.
            if (PhysicsActor& near = ::ActorOf(*static_cast<btCollisionObject*>(proxy->m_clientObject)); near.IsPushed())
                near.bullet->activate();
            return true;
        }
    } waker;
    if (actor.isTrigger)
        return;
    btVector3 low, high;
    actor.bullet->getCollisionShape()->getAabb(actor.bullet->getWorldTransform(), low, high);
    // Things at rest may have a small gap between them, so the box is widened by 0.1 on each side.
    const btVector3 reach(0.1f, 0.1f, 0.1f);
    m_simulation->broadphase.aabbTest(low - reach, high + reach, waker);
}

// Bodies that were changed are built afterwards: before, they would take the shift for a move of their own.
void PhysicsWorld::Shift(Vector3 offset)
{
    for (const auto& actor : m_actors)
    {
        if (!actor->bullet)
            continue;
        // With x 1000 seen and an offset of -1000, an object now at 0.004 has come along, while
        // one at 5 was moved by the game.
        Matrix4 expected = actor->seen;
        expected[3] += Vector4(offset, 0);
        const Matrix4& actual = actor->object->transform().ToWorld();
        constexpr float rounding = 0.01f;            // metres; ours and the game's sums differ a little far from the origin
        if (Distance(Vector3(actual[3]), Vector3(expected[3])) > rounding)
            continue;                                // it stayed, or went elsewhere: Follow sees to it
        // Takes the shifted matrix as seen. Follow would otherwise place the actor anew, dropping
        // its target and waking what lies around it.
        actor->See();
        for (PhysicsPose* pose : {&actor->now, &actor->before})
            pose->position += offset;
        if (actor->target)
            actor->target->position += offset;
        btTransform place = actor->bullet->getWorldTransform();
        place.setOrigin(place.getOrigin() + ToBullet(offset));
        actor->bullet->setWorldTransform(place);
        // Shifted as well, or Bullet would take the offset for a distance travelled and give a
        // kinematic body a huge speed.
        place = actor->bullet->getInterpolationWorldTransform();
        place.setOrigin(place.getOrigin() + ToBullet(offset));
        actor->bullet->setInterpolationWorldTransform(place);
        if (actor->bullet->getBroadphaseHandle())
            Bullet()->updateSingleAabb(actor->bullet.get());
    }
}

// One step

static btTransform CenterPose(const PhysicsActor& actor, const PhysicsPose& pose)
{
    // From the object's origin to the centre of mass, which is what Bullet moves; WriteBack goes
    // the other way.
    return btTransform(ToBullet(pose.rotation), ToBullet(pose.position + pose.rotation * actor.centerOfMass));
}

static Vector3 SpinUpTo(btRigidBody& body, float most)
{
    return ClampLength(FromBullet(body.getAngularVelocity()), most);
}

void PhysicsWorld::Prepare(PhysicsActor& actor)
{
    constexpr float step = Time::FixedStep;
    btRigidBody& bullet = *actor.Body();
    const RigidBody& body = *actor.body;
    if (actor.isKinematic)
    {
        // Without a target a kinematic body stays where it is.
        if (!actor.target)
            return;
        bullet.setWorldTransform(CenterPose(actor, *actor.target));   // Bullet works out the speed
        bullet.activate(true);
        return;
    }
    // Each step, so changed fields need no call to Change. It comes before the test for sleep, so
    // a sleeper has them when it wakes.
    TakeFields(actor);
    if (!bullet.isActive())
        return;
    Vector3 velocity = FromBullet(bullet.getLinearVelocity());
    if (body.useGravity)
        velocity += gravity * step;
    // Never below 0: were the step 0.02 s, a drag of 60 would give -0.2 and throw the body
    // backwards.
    velocity *= std::max(0.0f, 1 - body.drag * step);
    // Takes out what gravity has just added along a frozen axis.
    velocity *= FromBullet(bullet.getLinearFactor());
    bullet.setLinearVelocity(ToBullet(velocity));
    const Vector3 spin = SpinUpTo(bullet, body.maxAngularVelocity) * std::max(0.0f, 1 - body.angularDrag * step);
    bullet.setAngularVelocity(ToBullet(spin) * bullet.getAngularFactor());
    if (actor.target)                                // start so that its own motion ends there
    {
        // Goes back from the target by one step of the present speed: at 10 m/s and 0.02 s it
        // starts 0.2 m short. Only a contact can then keep it from arriving.
        btTransform start;
        btTransformUtil::integrateTransform(CenterPose(actor, *actor.target), -bullet.getLinearVelocity(),
                                            -bullet.getAngularVelocity(), step, start);
        bullet.setCenterOfMassTransform(start);
    }
}

void PhysicsWorld::WriteBack(PhysicsActor& actor)
{
    btRigidBody& bullet = *actor.Body();
    // Also for those that didn't move, so the blend between the two poses stands still.
    actor.before = actor.now;
    const bool moved = actor.isKinematic ? actor.target.has_value() : bullet.isActive();
    if (!moved)
        return;
    // Contacts may have added spin during the step, so the limit is applied again.
    if (!actor.isKinematic)
        bullet.setAngularVelocity(ToBullet(SpinUpTo(bullet, actor.body->maxAngularVelocity)));
    if (actor.target && actor.isKinematic)
        actor.now = *actor.target;                   // exactly
    else
    {
        actor.now.rotation = FromBullet(bullet.getWorldTransform().getRotation());
        // The centre is turned with the body before it is taken off, which undoes CenterPose.
        actor.now.position = FromBullet(bullet.getWorldTransform().getOrigin()) - actor.now.rotation * actor.centerOfMass;
    }
    // A target holds for one step.
    actor.target.reset();
    Show(actor, actor.now);
}

void PhysicsWorld::Show(PhysicsActor& actor, const PhysicsPose& pose)
{
    actor.object->transform().SetPose(pose.position, pose.rotation);
    // Right after the pose, so that Follow doesn't take the simulation's own move for one of the
    // game's.
    actor.See();
}

void PhysicsWorld::FindChanged()
{
    // Nobody reports a change of this field, so it is compared with the value the actor was built
    // with.
    for (PhysicsActor* actor : m_movers)
        if (actor->Body() && actor->isKinematic != actor->body->isKinematic)
            actor->changed = m_anyChanged = true;
    // The parts are searched only if some object has changed its layer since the last time.
    if (std::exchange(m_seenLayerChanges, SceneObject::LayerChanges()) == SceneObject::LayerChanges())
        return;
    const auto onOtherLayer = [](const PhysicsPart& part) { return part.collider->object().layer() != part.layer; };
    for (const auto& actor : m_actors)
        if (std::ranges::any_of(actor->parts, onOtherLayer))
            actor->changed = m_anyChanged = true;
}

void PhysicsWorld::Step()
{
    // Before Follow, which builds what is marked here.
    FindChanged();
    Follow();
    if (!m_simulation)
        return;
    for (PhysicsActor* actor : m_movers)
        if (actor->Body())
            Prepare(*actor);
    for (PhysicsActor* actor : m_movers)
    {
        // Taken after Prepare, so it includes gravity and drag but not yet what the contacts do.
        actor->velocity = actor->Body() ? FromBullet(actor->Body()->getLinearVelocity()) : Vector3{};
        // The start is stored negative and the end added after the step: -3 + 5 leaves a motion of
        // 2.
        actor->motion = actor->bullet ? -actor->bullet->getWorldTransform().getOrigin() : btVector3(0, 0, 0);
    }
    // Usually a contact grows by a corner a step. After an impact one corner would take the whole blow and spin the car.
    m_simulation->configuration.setConvexConvexMultipointIterations(m_anyImpact ? 6 : 0, 4);
    // With 0 substeps Bullet makes exactly one step of the given length and keeps no time over for
    // later.
    m_simulation->world.stepSimulation(Time::FixedStep, 0);
    for (PhysicsActor* actor : m_movers)
        if (actor->bullet)
            actor->motion += actor->bullet->getWorldTransform().getOrigin();
    // Before WriteBack, which reads the poses from Bullet. The answer also decides how many
    // contact points the next step gathers.
    m_anyImpact = StopAtImpacts();
    for (PhysicsActor* actor : m_movers)
        if (actor->Body())
            WriteBack(*actor);
    GatherTouches();
    m_stepTime = Time::Now();
}

void PhysicsWorld::ShowBetweenSteps()
{
    // Half a step after the last one this is 0.5. A late frame stops at 1, so nothing is shown
    // ahead of the simulation.
    ShowBodies(Clamp01(float(Time::Now() - m_stepTime) / Time::FixedStep));
}

void PhysicsWorld::ShowBodies(float fraction)
{
    for (PhysicsActor* actor : m_movers)
    {
        if (!actor->Body() || !actor->body->interpolate || !IsWhereLastSeen(*actor))
            continue;                                // moved by the game since: Follow sees to it
        // At 1 the pose is taken as it is, without the rounding of a blend. The simulated pose
        // itself is never changed here.
        const PhysicsPose pose = fraction == 1 ? actor->now
            : PhysicsPose{Lerp(actor->before.position, actor->now.position, fraction),
                          Slerp(actor->before.rotation, actor->now.rotation, fraction)};
        const Transform& transform = actor->object->transform();
        // A body at rest leaves its transform untouched.
        if (pose.position != transform.position() || pose.rotation != transform.rotation())
            Show(*actor, pose);
    }
}
