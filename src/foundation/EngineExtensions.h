#pragma once
// Small helpers on lists of components, curves, the pointer and kinds of log lines. Those on one object are in ObjectExtensions.h.
#include "engine/AnimationCurve.h"
#include "engine/Object.h"
#include <optional>

// Lists of Refs or pointers; a component that is gone is passed over.

template<class List>
typename List::value_type GetFirstInactiveOrNull(const List& components)
{
    for (const auto& component : components)
        if (component && !component->object().activeSelf())
            return component;
    return nullptr;
}

template<class List>
void SetAllObjectsActive(const List& components, bool active)
{
    for (const auto& component : components)
        if (component)
            component->object().SetActive(active);
}

template<class List>
void SetAllParentsTo(const List& components, SceneObject* parent)          // they keep their local poses
{
    for (const auto& component : components)
        if (component)
            component->object().SetParent(parent, false);
}

Vector2 GetFirstTouchOrMousePosition();                                    // pixels
float GetLastKeyTime(const AnimationCurve& curve);                         // throws without keys

struct CurveExtensions
{
    static AnimationCurve MoveValues(AnimationCurve curve, float delta);   // its keys lose their slopes
};

enum class LogType : int { Error, Assert, Warning, Log, Exception };

bool IsPassedThrough(LogType base, std::optional<LogType> other);          // the other one is at most as severe
