#pragma once
// The widget that the keyboard and a gamepad act on. Arrows move it to the nearest one in their direction,
// Enter or A presses it, and Escape or B goes back.
#include "engine/Object.h"

class Selectable;

class IFocusable
{
public:
    virtual ~IFocusable() = default;
    virtual void OnFocus(bool focused) = 0;
};

class Focus
{
public:
    static SceneObject* Get();
    static void Set(SceneObject* object);              // null: none; a list scrolls until it is seen
    static void UseKeys(bool use);                     // a race turns them off: there the arrows steer
    static bool BackWasTaken();                        // in this frame, by a BackKey: the screen stays

    // For RunTouches.
    static void Run(bool locked);
    static void PointerWasUsed(SceneObject* pressed);
};

// Whoever holds one gets the back key before the screen does: an open list, a text that is being edited. The latest first.
class BackKey
{
public:
    explicit BackKey(Handler<> onBack);
    BackKey(const BackKey&) = delete;
    ~BackKey();

private:
    friend class Focus;
    Handler<> m_onBack;
};
