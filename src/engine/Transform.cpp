/*
 * Stores each pose relative to the parent and works out the world matrix only when asked. The
 * setters end in Moved, which marks this transform and everything below it; the next ToWorld
 * rebuilds the matrix from the parent's and takes the mark away.
 */
#include "engine/Transform.h"
#include "engine/Object.h"

Transform::Transform(SceneObject& object, const Transform& from)
    : m_object(object), m_position(from.m_position), m_rotation(from.m_rotation), m_scale(from.m_scale)
{
}

const Transform* Transform::Parent() const
{
    const SceneObject* parent = m_object.parent();
    return parent ? &parent->transform() : nullptr;
}

void Transform::Moved()
{
    // Holds because ToWorld brings the parent up to date before it clears its own mark: nothing
    // unmarked stands below a marked transform.
    if (m_moved)                         // then so has everything below
        return;
    m_moved = true;
    m_lastMove = ++s_moves;
    s_countedMoves += m_isCounted;
    for (SceneObject* child : m_object.children())
        child->transform().Moved();
}

void Transform::SetLocalPosition(Vector3 position)
{
    m_position = position;
    Moved();
}

void Transform::SetLocalRotation(Quaternion rotation)
{
    m_rotation = rotation;
    Moved();
}

void Transform::SetLocalScale(Vector3 scale)
{
    m_scale = scale;
    Moved();
}

void Transform::SetLocalPose(Vector3 position, Quaternion rotation)
{
    m_position = position;
    m_rotation = rotation;
    Moved();
}

const Matrix4& Transform::ToWorld() const
{
    if (m_moved)
    {
        m_toWorld = Pose(m_position, m_rotation, m_scale);
        if (const Transform* parent = Parent())
            m_toWorld = parent->ToWorld() * m_toWorld;
        m_moved = false;
    }
    return m_toWorld;
}

Quaternion Transform::rotation() const
{
    // Multiplied up the chain instead of taken from the matrix, where the scale is mixed in.
    const Transform* parent = Parent();
    return parent ? parent->rotation() * m_rotation : m_rotation;
}

void Transform::SetPosition(Vector3 position)
{
    const Transform* parent = Parent();
    SetLocalPosition(parent ? parent->PointFromWorld(position) : position);
}

void Transform::SetRotation(Quaternion rotation)
{
    const Transform* parent = Parent();
    // Chosen so that the parent's rotation times the local one gives the rotation asked for.
    SetLocalRotation(parent ? Inverse(parent->rotation()) * rotation : rotation);
}

void Transform::SetPose(Vector3 position, Quaternion rotation)
{
    SetPosition(position);
    SetRotation(rotation);
}
