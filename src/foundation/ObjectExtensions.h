#pragma once
// What scene objects and components lack for daily use. Searches that the game relies on log what is missing.
#include "engine/Object.h"
#include "foundation/Console.h"
#include <functional>

// A service that exists once keeps itself in a static Ref of its class: instance = InitInstance(*this, instance) when it
// wakes, instance = ReleaseInstance(*this, instance) when it is destroyed. The first one stays.
template<class T>
Ref<T> InitInstance(T& self, const Ref<T>& current)
{
    if (!current)
        return self;
    Trace::LogErrorFormat("Instance already inited for type: {} this MB: {} instance MB: {}", FullNameOf(typeid(T)), self.object().name,
                          current->object().name);
    return current;
}

template<class T>
Ref<T> ReleaseInstance(T& self, const Ref<T>& current)
{
    if (current == &self)
        return nullptr;
    Trace::LogErrorFormat("Instance not this for type: {} this MB: {} instance MB: {}", FullNameOf(typeid(T)), self.object().name,
                          current ? current->object().name : "null");
    return current;
}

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
        Trace::LogErrorFormat("{}: required component not found: {}", object.name, ShortNameOf(typeid(T)));
    return component;
}

template<class T>
T* GetExistingComponent(const SceneObject& object, std::string_view childPath)
{
    const SceneObject* child = object.Find(childPath);
    T* component = child ? child->Get<T>() : nullptr;
    if (!component)
        Trace::LogErrorFormat("{}: required component or child object not found: '{}'.{}", object.name, childPath, ShortNameOf(typeid(T)));
    return component;
}

std::vector<SceneObject*> FindChildrenWithName(const SceneObject& object, std::string_view name, bool recursive);
std::vector<SceneObject*> GetAllChildren(const SceneObject& object);       // a child, what is below it, then the next child
std::string GetFullPath(const SceneObject& object);                        // car/body/wheel

void ResetPRS(SceneObject& object);                                        // local position, rotation and scale
void AddChildResetPRS(SceneObject& parent, SceneObject& child, Vector3 localPosition = {});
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

// Keeps a widget out of the notches of a screen, on the sides that are asked for.
class SafeAreaSupport : public Component
{
public:
    bool fixLeft = false, fixRight = false, fixTop = false, fixBottom = false;

    void Fit(const Rect& safeArea, Vector2 screen);                        // pixels

private:
    void Awake() override;
};
