#pragma once
// Rigid bodies, colliders, triggers and rays, in the game's own axes.
#include "engine/Object.h"
#include <optional>
#include <span>

class Mesh;                                // engine/render/Mesh.h
class RigidBody;
struct PhysicsActor;

struct ContactPoint
{
    Vector3 point, normal;                 // world; the normal points to the object that is told
    float separation = 0;                  // metres, negative when inside
};

// As the component that is told sees it. One for each pair of bodies, however many colliders they touch with.
// The references are empty only in an exit, when the other one was destroyed.
struct Collision
{
    Ref<SceneObject> object;               // the other one: its body's object, or its collider's if it has no body
    Ref<RigidBody> body;                   // empty for things that never move
    Ref<Collider> collider;                // the first one touched
    int layer = 0;                         // of that collider's object
    float mass = 0;
    Vector3 relativeVelocity;              // the other's minus ours, before the contact
    Vector3 impulse;                       // what pushed us in this step, in N s
    std::span<const ContactPoint> points;  // none in an exit
};

// Below a RigidBody it is part of that body. It follows its object wherever the game moves it; only a collider
// that moves within its body needs Changed(). Its shape is read when the simulation next needs it, so set the
// fields right after Add().
class Collider : public Component
{
public:
    bool isTrigger = false;                // tells who is inside and pushes nothing; sees no other triggers
    float friction = 0.6f, bounciness = 0;
    Vector3 center;

    int Id() const { return m_id; }        // never 0
    static Collider* ById(int id);
    Bounds WorldBounds() const;

    void Changed();                        // after editing the fields later
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct PhysicsWorld;
    Fresh<int> m_id;
    Fresh<PhysicsActor*> m_actor;
};

class BoxCollider : public Collider { public: Vector3 size{1, 1, 1}; };
class SphereCollider : public Collider { public: float radius = 0.5f; };
class CapsuleCollider : public Collider { public: float radius = 0.5f, height = 2; int axis = 1; };   // axis: 0 x, 1 y, 2 z
class MeshCollider : public Collider
{
public:
    std::shared_ptr<const Mesh> mesh;      // only its front faces are solid
    bool convex = false;                   // its hull; below a RigidBody always
};

// The origin of its object need not be the centre of mass. Each step reads the fields anew. An object that the game
// moves by its Transform takes its body along, at once and without a push.
class RigidBody : public Component
{
public:
    float mass = 1;
    float drag = 0, angularDrag = 0.05f;
    bool useGravity = true, isKinematic = false, interpolate = false;
    bool staysLevel = false;                             // what hits it from the side turns and shoves it, but does not tip it over
    float maxAngularVelocity = 7;                        // radians a second
    glm::bvec3 freezePosition{false}, freezeRotation{false};

    void SetCenterOfMass(Vector3 local);                 // else worked out from the colliders
    void SetInertia(Vector3 diagonal);
    Vector3 CenterOfMass() const;                        // in the object's own axes
    Vector3 Inertia() const;                             // kg m² about the object's axes
    Vector3 WorldCenterOfMass() const;

    // Off, it passes through colliders without a body, and costs far less: for what is known to keep to a way of its own.
    void SetTouchesFixed(bool touches);
    bool touchesFixed() const { return m_touchesFixed; }

    Vector3 velocity() const;                            // of the centre of mass, metres a second
    Vector3 angularVelocity() const;                     // radians a second
    void SetVelocity(Vector3 velocity);
    void SetAngularVelocity(Vector3 velocity);
    Vector3 VelocityAt(Vector3 worldPoint) const;

    void AddImpulse(Vector3 impulse);                    // N s, at the centre of mass
    void AddImpulseAt(Vector3 impulse, Vector3 worldPoint);
    void AddAngularImpulse(Vector3 impulse);
    void AddVelocity(Vector3 change);
    // Weaker with the distance, nothing beyond the radius. It pushes as if it stood `upwards` metres lower.
    void AddExplosion(float impulse, Vector3 center, float radius, float upwards = 0);

    Vector3 position() const;                            // of the physics, not of the interpolated picture
    Quaternion rotation() const;
    void MoveTo(Vector3 position, Quaternion rotation);  // is there after the next step, and pushes what is in the way
    void Sleep();
    bool IsSleeping() const;

    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct PhysicsWorld;
    std::optional<Vector3> m_centerOfMass, m_inertia;
    bool m_touchesFixed = true;
    Fresh<PhysicsActor*> m_actor;
};

struct RayHit
{
    Vector3 point, normal;
    float distance = 0;
    int collider = 0;                                    // 0: nothing was hit
    int triangle = -1;                                   // of a mesh collider
    Vector3 barycentric;
};

struct Ray
{
    Vector3 origin, direction;                           // direction of length 1
    float distance = 1000;
    uint32_t layers = 0xFFFFFFFF;
};

// Rays see neither triggers, nor the back of a mesh, nor a collider in which they start.
RayHit CastRay(const Ray& ray);
void CastRays(std::span<const Ray> rays, std::span<RayHit> hits);       // up to 512 at once, on one thread
RayHit CastSphere(const Ray& ray, float radius);

void SetGravity(Vector3 gravity);
void SetLayersCollide(int a, int b, bool collide);       // otherwise they pass through each other unseen

// When all objects have been moved by the same offset: takes the simulation along, contacts and all, and sweeps nothing.
// An object that stayed where it was stays.
void ShiftWorld(Vector3 offset);

// For the frame loop
void EndInterpolation();                                 // first in each fixed step: objects stand where their bodies are
void StepPhysics();                                      // writes poses back to the transforms
void RaiseContacts();                                    // enter, stay, exit
void InterpolateBodies();                                // each frame after the fixed steps
