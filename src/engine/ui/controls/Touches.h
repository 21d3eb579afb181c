#pragma once
// Which widget a finger is on, and what it does there. A component takes part by deriving from one of these interfaces;
// it hears of fingers on its own object and on everything below that takes no such touches itself.
#include "engine/Object.h"

class Canvas;
class Graphic;
class RectTransform;

struct Touch
{
    int finger = 0;
    Vector2 position, start;               // pixels from the lower left; where it is and where it went down
    Vector2 delta;                         // pixels since the last frame
    const Canvas* canvas = nullptr;

    Vector2 In(const RectTransform& rect) const;         // the position in that rectangle's coordinates
    Vector2 DeltaIn(const RectTransform& rect) const;
};

class IPressable
{
public:
    virtual ~IPressable() = default;
    virtual void OnPress(const Touch&) {}
    virtual void OnRelease(const Touch&) {}              // always follows a press, also when the finger slid off
    virtual void OnClick(const Touch&) {}                // released where it was pressed
};

class IDraggable
{
public:
    virtual ~IDraggable() = default;
    virtual bool TakesDrag(Vector2) const { return true; }   // first direction; else the next one above is asked
    virtual void OnBeginDrag(const Touch&) {}
    virtual void OnDrag(const Touch&) {}
    virtual void OnEndDrag(const Touch&) {}
};

class IHoverable                                         // by a mouse
{
public:
    virtual ~IHoverable() = default;
    virtual void OnHover(bool over) = 0;
};

class IWheelable
{
public:
    virtual ~IWheelable() = default;
    virtual bool OnWheel(Vector2 steps) = 0;             // false: the next one above may have it
};

void RunTouches();                                       // for the frame loop, right after the input
Graphic* GraphicAt(Vector2 pixels);                      // the front one that takes touches there
bool TakesTouchesAt(SceneObject& widget, Vector2 pixels);   // it or something below it, were it shown and in front
bool IsFingerOnWidget(int finger);                       // since it went down: then it means nothing to the game behind
void SetDragThreshold(float pixels);                     // a finger that moved less is still a click

// While anyone holds one, nothing can be touched or pressed, back does nothing, and what was pressed is let go.
// That goes for dialogs too: let go of it before asking the player.
class InterfaceLock
{
public:
    enum class Sign : uint8_t { None, Waiting };         // whether the player is told to wait

    explicit InterfaceLock(Sign sign = Sign::None) : m_sign(sign) { ++s_holders[int(m_sign)]; }
    InterfaceLock(const InterfaceLock& other) : InterfaceLock(other.m_sign) {}
    InterfaceLock& operator=(InterfaceLock other) { std::swap(m_sign, other.m_sign); return *this; }
    ~InterfaceLock() { --s_holders[int(m_sign)]; }

    static bool IsLocked() { return s_holders[int(Sign::None)] > 0 || ShowsSign(); }
    static bool ShowsSign() { return s_holders[int(Sign::Waiting)] > 0; }

private:
    Sign m_sign;
    static inline int s_holders[2] = {};                 // by sign
};
