#pragma once
// The simulation behind Physics.h. For the files of this folder only.
#include "engine/physics/Shapes.h"
#include <btBulletDynamicsCommon.h>
#include <map>

struct PhysicsPose   // of the object, not of the centre of mass
{
    Vector3 position;
    Quaternion rotation;

    bool operator==(const PhysicsPose&) const = default;
};

// What the simulation moves as one: a body with its colliders, a collider without a body, or a trigger.
struct PhysicsActor
{
    int id = 0;                                    // in order of creation
    SceneObject* object = nullptr;
    RigidBody* body = nullptr;                     // of a trigger: the one that carries it; null: never moves by itself
    bool isTrigger = false;
    std::vector<Collider*> colliders;
    bool changed = true;                           // has to be put together again

    std::vector<PhysicsPart> parts;
    uint32_t layers = 0;                           // of all parts
    std::unique_ptr<btCompoundShape> compound;     // of a body: its parts around the centre of mass
    std::unique_ptr<btCollisionObject> bullet;     // null until it is first put together

    Matrix4 seen;                                  // where the object was when it last agreed with the simulation
    uint32_t seenMove = 0;                         // its last one by then
    PhysicsPose now, before;                          // after the last step and the one before it
    std::optional<PhysicsPose> target;                // of MoveTo
    Vector3 centerOfMass;
    Vector3 inertia;                               // for a mass of 1 kg
    bool isKinematic = false;
    Vector3 velocity;                              // when the step began
    btVector3 motion{0, 0, 0};                     // of the centre of mass in this step, metres

    void See() { seen = object->transform().ToWorld(), seenMove = object->transform().lastMove(); }
    btRigidBody* Body() const { return isTrigger || !body ? nullptr : static_cast<btRigidBody*>(bullet.get()); }
    bool IsPushed() const { return Body() && !isKinematic; }
    bool PassesThrough(const PhysicsActor& other) const { return Body() && !body->touchesFixed() && !other.body && !other.isTrigger; }
    btTransform PlaceOf(size_t part) const         // in the world
    {
        const btTransform& place = bullet->getWorldTransform();
        return compound ? place * compound->getChildTransform(int(part)) : place;
    }
};

struct PhysicsTouch   // two actors in contact
{
    PhysicsActor* actors[2] = {};                  // the older one first
    Collider* colliders[2] = {};
    std::vector<ContactPoint> points;              // normals point to the first
    Vector3 impulse;                               // on the first
    int lastStep = 0;
    bool isNew = true;
};

struct PhysicsNews    // waits for RaiseContacts; by then some may have been destroyed
{
    enum Kind { Enter, Stay, Exit } kind;
    bool isTrigger;
    struct Side
    {
        Ref<SceneObject> object;
        Ref<RigidBody> body;
        Ref<Collider> collider;
        int layer = 0;
        Vector3 velocity;
    } sides[2];
    Vector3 impulse;                               // on the first
    std::vector<ContactPoint> points;
};

struct PhysicsSimulation;   // Bullet's own objects

// Bullet calls it for each new contact point: friction, bounce and the joints of meshes. In Joints.cpp.
bool ShapeContact(btManifoldPoint& point, const btCollisionObjectWrapper* a, int partA, int indexA,
                  const btCollisionObjectWrapper* b, int partB, int indexB);

// And this for each that will act in the next step. In Impacts.cpp.
bool LevelContact(btManifoldPoint& point, void* a, void* b);

struct PhysicsWorld
{
    static PhysicsWorld& Get();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Change(Collider& collider);
    void Add(RigidBody& body);
    void Remove(RigidBody& body);
    void Change(RigidBody& body);
    Collider* ColliderById(int id) const;
    PhysicsActor* ActorOf(const RigidBody& body);  // where its object is now; null while the body is disabled
    PhysicsActor* ActorOf(const Collider& collider);

    void Follow();                                 // takes in all that was added, changed or moved
    void Step();
    void Shift(Vector3 offset);
    void ShowBodies(float fraction);               // 0: as before the last step, 1: as after it
    void ShowBetweenSteps();                       // as the time is now
    std::vector<PhysicsNews> TakeNews() { return std::exchange(m_news, {}); }
    btDiscreteDynamicsWorld* Bullet() const;       // null while the world is empty

    void SetLayersCollide(int a, int b, bool collide);
    bool LayersCollide(uint32_t a, uint32_t b) const;   // any of these with any of those

    Vector3 gravity{0, -9.81f, 0};

private:
    PhysicsWorld();
    PhysicsActor& NewActor(SceneObject& object, RigidBody* body);
    void Remove(PhysicsActor& actor);
    void FindHome(Collider& collider);
    void FindHomes();
    void FindChanged();                            // what tells nobody: layers and isKinematic
    void Build(PhysicsActor& actor);
    void BuildBody(PhysicsActor& actor);
    void BuildFixed(PhysicsActor& actor);
    void TakeOut(PhysicsActor& actor);
    void Follow(PhysicsActor& actor);
    void Place(PhysicsActor& actor, const PhysicsPose& pose);
    void WakeAround(const PhysicsActor& actor);
    void TakeFields(PhysicsActor& actor);
    void Prepare(PhysicsActor& actor);
    void Show(PhysicsActor& actor, const PhysicsPose& pose);
    bool StopAtImpacts();                          // true if there were any
    void WriteBack(PhysicsActor& actor);
    void GatherTouches();
    void Gather(const btPersistentManifold& manifold);
    PhysicsTouch& TouchOf(PhysicsActor& a, PhysicsActor& b, const btManifoldPoint& point);
    void EndTouches(const PhysicsActor& actor, const Collider* collider);   // null: with any of its colliders
    void Report(const PhysicsTouch& touch, PhysicsNews::Kind kind);

    std::map<int, Collider*> m_colliders;
    std::vector<Collider*> m_homeless;             // belong to no actor yet
    std::vector<std::unique_ptr<PhysicsActor>> m_actors;   // by id
    std::vector<PhysicsActor*> m_movers;           // of these the few with a body, by id too
    std::unique_ptr<PhysicsSimulation> m_simulation;
    std::map<std::pair<int, int>, PhysicsTouch> m_touches;
    std::vector<PhysicsNews> m_news;
    std::array<uint32_t, 32> m_layers;             // which ones each layer collides with
    int m_lastId = 0, m_step = 0;
    uint32_t m_seenMoves = 0, m_seenCountedMoves = 0, m_seenLayerChanges = 0;
    double m_stepTime = 0;                         // seconds
    bool m_anyChanged = false, m_anyImpact = false;
};
