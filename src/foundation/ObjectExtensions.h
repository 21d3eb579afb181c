#pragma once
// What scene objects and components lack for daily use. Searches that the game relies on log what is missing.
#include "engine/Log.h"
#include "engine/Object.h"
#include "foundation/TypeNames.h"

template<class T>
T& GetOrAddComponent(SceneObject& object)
{
    T* component = object.Get<T>();
    return component ? *component : object.Add<T>();
}

template<class T>
T* GetExistingComponent(const SceneObject& object)
{
    T* component = object.Get<T>();
    if (!component)
        LogError(fmt::format("{}: required component not found: {}", object.name, ShortNameOf(typeid(T))));
    return component;
}

template<class T>
T* GetExistingComponent(const SceneObject& object, std::string_view childPath)
{
    const SceneObject* child = object.Find(childPath);
    T* component = child ? child->Get<T>() : nullptr;
    if (!component)
        LogError(fmt::format("{}: required component or child object not found: '{}'.{}", object.name, childPath,
                             ShortNameOf(typeid(T))));
    return component;
}

void ResetPRS(SceneObject& object);                                        // local position, rotation and scale
void AddChildResetPRS(SceneObject& parent, SceneObject& child, Vector3 localPosition = {});
