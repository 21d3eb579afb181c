#pragma once
// Roads are longer than floats are exact. Once the anchor, which follows the player, is more than a kilometre out,
// the whole world moves back so that the anchor stands at the origin again.
#include "engine/Object.h"
#include "foundation/FastList.h"

class FloatingAnchor : public Component        // on an object that no floating object moves
{
};

struct FloatingBlocker                         // holds a shift off while it says so
{
    virtual ~FloatingBlocker() = default;
    virtual bool IsFloatingBlocked() const = 0;
};

// Moves itself when the world shifts. Registered while it is enabled; an override calls these two.
class FloatingObject : public Component
{
public:
    static constexpr int InvalidRegisterIndex = -1;
    int registerIndex = InvalidRegisterIndex;

    FloatingObject() = default;
    FloatingObject(const FloatingObject& other) : Component(other) {}          // a copy registers by itself

    // Subtract it from every world position. Ask the physics nothing here: it would take the move for a jump, and set
    // the body to where its picture is, up to a step back.
    virtual void OnChangeWorldOrigin(Vector3 originOffset) = 0;
    void OnEnable() override;
    void OnDisable() override;
};

class FloatingOrigin : public Component
{
public:
    float distanceThreshold = 1000;            // metres
    Ref<FloatingAnchor> anchor;

    static FloatingOrigin* instance();         // null outside races
    static Vector3 floatingOffset();           // the sum of all shifts: world position + offset is where it "really" is
    static Vector3 wasOriginChanged();         // this frame's shift, zero in most frames

    void Register(FloatingObject& object);
    void Unregister(FloatingObject& object);
    void RegisterBlocker(FloatingBlocker& blocker) { m_blockers.AddOnce(&blocker); }
    void UnregisterBlocker(FloatingBlocker& blocker) { m_blockers.RemoveSwapBack(&blocker); }
    void DoChangeOrigin(Vector3 offset);

    void LateUpdate() override;                // after everything else has moved

private:
    FastList<FloatingObject*> m_objects;
    FastList<FloatingBlocker*> m_blockers;
    Vector3 m_wasOriginChanged, m_floatingOffset;
};

class SimpleFloatingObject : public FloatingObject
{
public:
    void OnChangeWorldOrigin(Vector3 originOffset) override;
};
