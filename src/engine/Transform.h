#pragma once
#include "engine/Math.h"
#include <cstdint>

class SceneObject;

// Where a scene object is: relative to its parent as stored, in the world on demand.
class Transform
{
public:
    explicit Transform(SceneObject& object) : m_object(object) {}
    Transform(SceneObject& object, const Transform& from);

    Vector3    localPosition() const { return m_position; }
    Quaternion localRotation() const { return m_rotation; }
    Vector3    localScale() const { return m_scale; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalScale(Vector3 scale);
    void SetLocalPose(Vector3 position, Quaternion rotation);

    Vector3    position() const { return Vector3(ToWorld()[3]); }
    Quaternion rotation() const;
    Vector3    right() const { return rotation() * Right; }
    Vector3    up() const { return rotation() * Up; }
    Vector3    forward() const { return rotation() * Forward; }
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetPose(Vector3 position, Quaternion rotation);

    const Matrix4& ToWorld() const;
    Vector3 PointToWorld(Vector3 local) const { return TransformPoint(ToWorld(), local); }
    Vector3 PointFromWorld(Vector3 world) const { return TransformPoint(InverseOf(ToWorld()), world); }
    Vector3 DirectionToWorld(Vector3 local) const { return rotation() * local; }     // keeps the length
    Vector3 DirectionFromWorld(Vector3 world) const { return Inverse(rotation()) * world; }

    // Grows whenever any object moves. Who follows objects need not look at them while it stands still.
    static uint32_t Moves() { return s_moves; }
    uint32_t lastMove() const { return m_lastMove; }  // as long as it stays the same, so does what ToWorld has answered
    // For things that hardly ever move, so that nobody has to look at hundreds of them because a car does.
    static uint32_t CountedMoves() { return s_countedMoves; }
    void CountMoves() { m_isCounted = true; }

private:
    friend class SceneObject;
    void Moved();                        // this and everything below has to be worked out again
    const Transform* Parent() const;

    SceneObject& m_object;
    Vector3    m_position;
    Quaternion m_rotation;
    Vector3    m_scale{1, 1, 1};
    mutable Matrix4 m_toWorld;
    mutable bool m_moved = true;
    bool m_isCounted = false;
    uint32_t m_lastMove = 0;
    static inline uint32_t s_moves = 0, s_countedMoves = 0;
};
