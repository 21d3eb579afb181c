#pragma once
// Everything in the world is a SceneObject, and what it can do are its components.
//
//     class Spinner : public Component
//     {
//         void Update() override { transform().SetLocalRotation(Euler(0, 90 * float(Time::Now()), 0)); }
//     };
//
//     SceneObject& wheel = NewObject("wheel");
//     wheel.Add<Spinner>();
//     SceneObject& copy = Instantiate(wheel, &car);
#include "engine/Ref.h"
#include "engine/Signal.h"
#include "engine/Task.h"
#include "engine/Transform.h"
#include <cstddef>
#include <memory>
#include <stdexcept>
#include <string>
#include <typeinfo>
#include <vector>

class Scene;
class SceneObject;
struct ComponentType;
struct Collision;   // engine/physics/Physics.h
class Collider;

// A scene object, a component or a data asset: what a Ref can watch.
class Object
{
public:
    Object() = default;
    Object(const Object& other);
    Object& operator=(const Object&) { return *this; }
    virtual ~Object();

    Anchor* GetAnchor();

private:
    friend class Places;
    friend struct Lifecycle;
    void Forget();   // from now on every Ref to it reads as null

    Anchor* m_anchor = nullptr;
};

// Callbacks are called only where a class overrides them. One that throws is logged, and the game goes on.
class Component : public Object, public TaskOwner
{
public:
    Component() = default;
    Component(const Component& other) : Object(other), TaskOwner(other), m_enabled(other.m_enabled) {}

    SceneObject& object() const { return *m_object; }
    Transform& transform() const;
    template<class T> T* Get() const;                     // a component beside this one
    bool enabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    bool isActiveAndEnabled() const { return m_live; }

    virtual void Awake() {}                               // once, when first active; references are right by then
    virtual void OnEnable() {}
    virtual void Start() {}                               // once, before its first update
    virtual void FixedUpdate() {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}                           // only if it was ever awake

    virtual void OnCollisionEnter(const Collision&) {}
    virtual void OnCollisionStay(const Collision&) {}
    virtual void OnCollisionExit(const Collision&) {}
    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerExit(Collider&) {}
    virtual void OnApplicationPause(bool) {}
    virtual void OnApplicationFocus(bool) {}
    virtual void OnApplicationQuit() {}
    virtual void OnRectChanged() {}                       // of a widget: its size
    virtual void OnParentChanged() {}

private:
    friend class SceneObject;
    friend class Places;
    friend struct Lifecycle;

    SceneObject* m_object = nullptr;
    const ComponentType* m_type = nullptr;
    uint64_t m_order = 0;                                 // of creation
    bool m_enabled = true;
    bool m_awake = false;
    bool m_live = false;                                  // between OnEnable and OnDisable
    bool m_started = false;
};

class SceneObject : public Object
{
public:
    std::string name;
    std::string tag;

    // Without a parent it stands in the active scene. A template stands in none and sleeps until it is copied.
    SceneObject(std::string name, SceneObject* parent);
    ~SceneObject() override;

    Transform& transform() { return m_transform; }
    const Transform& transform() const { return m_transform; }

    bool activeSelf() const { return m_activeSelf; }
    bool activeInHierarchy() const { return m_active; }
    void SetActive(bool active);
    int layer() const { return m_layer; }                 // 0 to 31
    void SetLayer(int layer, bool children = false);
    static uint32_t LayerChanges() { return s_layerChanges; }   // of all objects so far

    SceneObject* parent() const { return m_parent; }
    const std::vector<SceneObject*>& children() const { return m_children; }
    void SetParent(SceneObject* parent, bool keepWorldPose = true);
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    Scene* scene() const;

    template<class T> T& Add();
    template<class T> T* Get() const;                     // T may be a base class or an interface
    template<class T> std::vector<T*> GetAll() const;
    template<class T> T* GetInChildren(bool alsoInactive = false) const;   // itself first, then depth first
    template<class T> std::vector<T*> GetAllInChildren(bool alsoInactive = false) const;
    template<class T> T* GetInParents() const;            // itself first
    const std::vector<Component*>& components() const { return m_components; }

    SceneObject* Find(std::string_view path) const;       // "body/wheel", children of children
    SceneObject* FindInChildren(std::string_view name) const;        // depth first, inactive ones too
    SceneObject* FindInChildrenByTag(std::string_view tag) const;

    // Calls every component that has the interface: car.Send(&ISpawned::OnSpawn, place).
    template<class Interface, class... Params, class... Args>
    void Send(void (Interface::*method)(Params...), Args&&... args) const;

private:
    friend class Scene;
    friend class Places;
    friend struct Lifecycle;
    SceneObject(const SceneObject& other);                // Instantiate is the way to copy
    void Attach(Component* component, const ComponentType& type);

    Transform m_transform{*this};
    SceneObject* m_parent = nullptr;
    Scene* m_scene = nullptr;                             // only of a root
    std::vector<SceneObject*> m_children;
    std::vector<Component*> m_components;
    uint8_t m_layer = 0;
    static inline uint32_t s_layerChanges = 0;
    bool m_activeSelf = true;
    bool m_active = false;                                // in the hierarchy
};

SceneObject& NewObject(std::string name, SceneObject* parent = nullptr);

// While a component is constructed, its members may ask which object it will stand on (widgets bind that way).
class ConstructingOn
{
public:
    explicit ConstructingOn(SceneObject& object) : m_before(std::exchange(s_object, &object)) {}
    ~ConstructingOn() { s_object = m_before; }
    static SceneObject* Current() { return s_object; }

private:
    SceneObject* m_before;
    static inline SceneObject* s_object = nullptr;
};

// Copies a live object or a template: the subtree, its components' members, and references inside it point into the copy.
// Awake and OnEnable have run when it returns, if the copy is active.
SceneObject& Instantiate(const SceneObject& from, SceneObject* parent = nullptr);
template<class T> T& Instantiate(const T& component, SceneObject* parent = nullptr);   // its object; returns the copy's component

void Destroy(SceneObject& object);                        // at the end of this frame
void Destroy(Component& component);
void DestroyNow(SceneObject& object);                     // reads as null from here on; the memory stays until the frame ends
void DestroyNow(Component& component);
void FreeDestroyed();                                     // for the frame loop: acts on Destroy and frees memory

// Makes an object that sleeps in no scene, to be copied with Instantiate. It is destroyed with its owner.
struct TemplateDeleter { void operator()(SceneObject* object) const; };
using Template = std::unique_ptr<SceneObject, TemplateDeleter>;
Template NewTemplate(std::string name);

#include "engine/Object.inl"
