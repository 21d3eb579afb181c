#pragma once
// Rigid bodies, colliders, triggers and rays, in the game's own axes.
#include "engine/Object.h"
#include "engine/render/Mesh.h"
#include <span>

struct ContactPoint
{
    Vector3 point, normal;                 // world; the normal points to the object that is told
    float separation = 0;                  // metres, negative when inside
};

struct Collision                           // as the component that is told sees it
{
    SceneObject* object = nullptr;         // the other one
    class RigidBody* body = nullptr;       // null for things that never move
    Collider* collider = nullptr;
    int layer = 0;
    float mass = 0;
    Vector3 relativeVelocity;              // the other's minus ours, before the contact
    Vector3 impulse;                       // of this step, in N s
    std::span<const ContactPoint> points;
};

class Collider : public Component
{
public:
    bool isTrigger = false;                // tells who is inside and pushes nothing
    float friction = 0.6f, bounciness = 0;
    Vector3 center;

    int Id() const { return m_id; }        // never 0
    static Collider* ById(int id);
    Bounds WorldBounds() const;

    void OnEnable() override;              // read the shape's fields; call Changed() after editing them later
    void OnDisable() override;
    void Changed();

private:
    friend struct PhysicsWorld;
    Fresh<int> m_id;
};

class BoxCollider : public Collider { public: Vector3 size{1, 1, 1}; };
class SphereCollider : public Collider { public: float radius = 0.5f; };
class CapsuleCollider : public Collider { public: float radius = 0.5f, height = 2; int axis = 1; };   // axis: 0 x, 1 y, 2 z
class MeshCollider : public Collider { public: std::shared_ptr<const Mesh> mesh; bool convex = false; };

// The origin of its object need not be the centre of mass.
class RigidBody : public Component
{
public:
    float mass = 1;
    float drag = 0, angularDrag = 0.05f;
    bool useGravity = true, isKinematic = false, interpolate = false;
    float maxAngularVelocity = 7;                        // radians a second
    glm::bvec3 freezePosition{false}, freezeRotation{false};

    void SetCenterOfMass(Vector3 local);                 // else worked out from the colliders
    void SetInertia(Vector3 diagonal);
    Vector3 WorldCenterOfMass() const;

    Vector3 velocity() const;                            // of the centre of mass, metres a second
    Vector3 angularVelocity() const;                     // radians a second
    void SetVelocity(Vector3 velocity);
    void SetAngularVelocity(Vector3 velocity);
    Vector3 VelocityAt(Vector3 worldPoint) const;

    void AddImpulse(Vector3 impulse);                    // N s, at the centre of mass
    void AddImpulseAt(Vector3 impulse, Vector3 worldPoint);
    void AddAngularImpulse(Vector3 impulse);
    void AddForce(Vector3 force);                        // N, for this step
    void AddVelocity(Vector3 change);
    void AddExplosion(float impulse, Vector3 center, float radius, float upwards = 0);

    Vector3 position() const;                            // of the physics, not of the interpolated picture
    Quaternion rotation() const;
    void MoveTo(Vector3 position, Quaternion rotation);  // kinematic: sweeps there in the next step, pushing what is in the way
    void Teleport(Vector3 position, Quaternion rotation);
    void Sleep();
    void WakeUp();
    bool IsSleeping() const;

    void OnEnable() override;
    void OnDisable() override;
    void Changed();                                      // after editing the fields above later

private:
    friend struct PhysicsWorld;
    Fresh<int> m_body;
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

RayHit CastRay(const Ray& ray);
void CastRays(std::span<const Ray> rays, std::span<RayHit> hits);       // up to 512 at once, on one thread
RayHit CastSphere(const Ray& ray, float radius);
std::vector<Collider*> OverlapSphere(Vector3 center, float radius, uint32_t layers = 0xFFFFFFFF);

void SetGravity(Vector3 gravity);
void SetLayersCollide(int a, int b, bool collide);       // otherwise they pass through each other unseen
void ShiftWorld(Vector3 offset);                         // moves every body at once: no contacts, no sweeps

// For the frame loop
void StepPhysics();                                      // writes poses back to the transforms
void RaiseContacts();                                    // enter, stay, exit
void InterpolateBodies();                                // between steps, each frame
