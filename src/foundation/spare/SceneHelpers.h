#pragma once
// More of foundation/ObjectExtensions.h: searches below an object, lists of components, and poses to keep or to take over.
#include "engine/Log.h"
#include "engine/Object.h"
#include "foundation/TypeNames.h"

std::vector<SceneObject*> FindChildrenWithName(const SceneObject& object, std::string_view name, bool recursive);
std::vector<SceneObject*> GetAllChildren(const SceneObject& object);       // a child, what is below it, then the next child
std::string GetFullPath(const SceneObject& object);                        // car/body/wheel

void AlignAs(SceneObject& object, const SceneObject& other);               // its place in the world, and its local scale

// How something stood, to put it back there.
class TransformMemento
{
public:
    explicit TransformMemento(const Transform& transform) { Store(transform); }
    void Store(const Transform& transform);
    void Restore(Transform& transform) const;

private:
    Vector3 m_position, m_scale;
    Quaternion m_rotation;
};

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

// A service that exists once keeps itself in a static Ref of its class: instance = InitInstance(*this, instance) when it
// wakes, instance = ReleaseInstance(*this, instance) when it is destroyed. The first one stays.
template<class T>
Ref<T> InitInstance(T& self, const Ref<T>& current)
{
    if (!current)
        return self;
    LogError(fmt::format("Instance already inited for type: {} this MB: {} instance MB: {}", FullNameOf(typeid(T)),
                         self.object().name, current->object().name));
    return current;
}

template<class T>
Ref<T> ReleaseInstance(T& self, const Ref<T>& current)
{
    if (current == &self)
        return nullptr;
    LogError(fmt::format("Instance not this for type: {} this MB: {} instance MB: {}", FullNameOf(typeid(T)),
                         self.object().name, current ? current->object().name : "null"));
    return current;
}
