#pragma once
// How objects wake, sleep and die. For the engine only.
#include "engine/Loop.h"

struct Lifecycle
{
    static void UpdateActive(SceneObject& object);       // wakes or puts to sleep after a change above it or in itself
    static void UpdateLive(Component& component);
    static void Sleep(SceneObject& object);
    static void Destroy(SceneObject& object);
    static void Destroy(Component& component);
    static void Bury(Component& component);
    static void Bury(SceneObject& object);
    static void JoinScene(SceneObject& root, Scene& scene);
    static void JoinCopy(SceneObject& copy, SceneObject* parent);   // made by Instantiate; wakes it
    static void Leave(SceneObject& object);              // its parent or its scene
    static bool IsStandIn(const Object& object) { return object.m_anchor && object.m_anchor->standIn; }   // for a missing widget: stays
    static void Attach(SceneObject& object, Component& component, const ComponentType& type);
    static uint64_t Order(const Component& component) { return component.m_order; }
    static const ComponentType& Type(const Component& component) { return *component.m_type; }
    static void StartIfNew(Component& component);

    template<class... Params, class... Args>
    static void Call(Component& component, void (Component::*callback)(Params...), const char* name, Args&&... args)
    {
        try
        {
            (component.*callback)(args...);
        }
        catch (...)
        {
            LogFailure(component, name);
        }
    }
    static void LogFailure(const Component& component, const char* callback);
};

// The loop's lists of live components.
void JoinLoop(Component& component);
void LeaveLoop(Component& component);
