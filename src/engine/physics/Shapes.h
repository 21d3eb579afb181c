#pragma once
// Collision shapes as Bullet wants them. For the files of this folder only.
#include "engine/physics/Physics.h"
#include <btBulletCollisionCommon.h>

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {q.w(), q.x(), q.y(), q.z()}; }

// A collider in the simulation.
struct PhysicsPart
{
    Collider* collider = nullptr;
    int layer = 0;
    std::shared_ptr<btCollisionShape> shape;   // scaled; its user index is the layer
    btTransform place;                         // on the object that carries the body
    float volume = 0;                          // m³, for the body's weight
};

// Empty when the collider has no shape: a mesh collider without a mesh, or a size of zero.
std::optional<PhysicsPart> MakePart(Collider& collider, const SceneObject& carrier, bool belowBody);

// The corners of one triangle of a mesh shape, in the shape's axes.
std::array<Vector3, 3> TriangleOf(const btCollisionShape& meshShape, int triangle);

// How its triangles meet, for Bullet too.
const btTriangleInfoMap& EdgesOf(btCollisionShape& meshShape);
