#pragma once
// More of foundation/ObjectExtensions.h: searches below an object, single coordinates, lists of components, and poses to keep
// or to take over.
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

inline Vector3 WithAxis(Vector3 v, int axis, float value)
{
    v[axis] = value;
    return v;
}

// One coordinate of the place in the world
inline void SetX(Transform& t, float value) { t.SetPosition(WithAxis(t.position(), 0, value)); }
inline void SetY(Transform& t, float value) { t.SetPosition(WithAxis(t.position(), 1, value)); }
inline void SetZ(Transform& t, float value) { t.SetPosition(WithAxis(t.position(), 2, value)); }
inline void ShiftX(Transform& t, float offset) { SetX(t, t.position().x + offset); }
inline void ShiftY(Transform& t, float offset) { SetY(t, t.position().y + offset); }
inline void ShiftZ(Transform& t, float offset) { SetZ(t, t.position().z + offset); }

// And of the place in the parent
inline void SetLocalX(Transform& t, float value) { t.SetLocalPosition(WithAxis(t.localPosition(), 0, value)); }
inline void SetLocalY(Transform& t, float value) { t.SetLocalPosition(WithAxis(t.localPosition(), 1, value)); }
inline void SetLocalZ(Transform& t, float value) { t.SetLocalPosition(WithAxis(t.localPosition(), 2, value)); }
inline void ShiftLocalX(Transform& t, float offset) { SetLocalX(t, t.localPosition().x + offset); }
inline void ShiftLocalY(Transform& t, float offset) { SetLocalY(t, t.localPosition().y + offset); }
inline void ShiftLocalZ(Transform& t, float offset) { SetLocalZ(t, t.localPosition().z + offset); }

struct MatrixExtenstions
{
    static Vector3 ExtractPosition(const Matrix4& m) { return Vector3(m[3]); }
    static Quaternion ExtractRotation(const Matrix4& m) { return LookRotation(Vector3(m[2]), Vector3(m[1])); }
    static Vector3 ExtractScale(const Matrix4& m) { return {glm::length(m[0]), glm::length(m[1]), glm::length(m[2])}; }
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

Vector2 GetFirstTouchOrMousePosition();                                    // pixels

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
