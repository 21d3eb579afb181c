/*
 * Runs the life of scene objects and their components, from joining a parent or scene to waking,
 * sleeping, moving and dying. Changes of activity flow down the tree through
 * Lifecycle::UpdateActive, which has UpdateLive call Awake, OnEnable or OnDisable on the
 * components. Death has two stages: Lifecycle::Destroy runs the last callbacks, unlinks the object
 * and empties its Refs at once, while the memory waits in the shared graveyard until
 * FreeDestroyed. Until then BelongsToDestroyedObject recognises addresses inside it, so that late
 * calls on dead objects are ignored.
 */
#include "engine/Object.h"
#include "engine/Lifecycle.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include <cxxabi.h>
#include <map>

namespace
{
std::string NameOf(const std::type_info& type)
{
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    return status == 0 ? name.get() : type.name();
}

// Destroyed objects keep their memory until the frame ends: their own callback may still be running.
struct Graveyard
{
    // Held as Refs, so what dies earlier in the frame reads as null when its turn comes.
    std::vector<Ref<Object>> condemned;                  // by Destroy
    std::vector<std::unique_ptr<Object>> buried;
    std::map<const char*, const char*> places;           // begin and end of each
    uint64_t created = 0;
};

// Never destroyed: static objects may outlive this file's.
Graveyard& graveyard = *new Graveyard;

void Bury(Object& object, size_t size)
{
    // The cast to void* gives the start of the whole object, wherever its Object base lies; size
    // counts from there.
    const char* begin = static_cast<const char*>(dynamic_cast<void*>(&object));
    graveyard.places.emplace(begin, begin + size);
    graveyard.buried.emplace_back(&object);
}
}

void ThrowEmptyRef(const std::type_info& type)
{
    throw std::logic_error("Use of an empty reference to a " + NameOf(type));
}

bool BelongsToDestroyedObject(const void* address)
{
    if (graveyard.places.empty())
        return false;
    // The last place that begins at or before the address is the only candidate. With places 100
    // to 140 and 200 to 260, address 210 is inside the second, while 150 is past the end of the
    // first.
    const auto next = graveyard.places.upper_bound(static_cast<const char*>(address));
    return next != graveyard.places.begin() && address < std::prev(next)->second;
}

// Object

Object::Object(const Object& other)
{
    if (other.m_anchor && other.m_anchor->copy)
        m_anchor = other.m_anchor->copy;                 // made by Instantiate for this very object
}

Object::~Object()
{
    Forget();
}

Anchor* Object::GetAnchor()
{
    if (!m_anchor)
        m_anchor = new Anchor{.object = this, .holders = 1};
    return m_anchor;
}

void Object::Forget()
{
    // Destroy gets here before the destructor does; the exchange lets the second call find nothing
    // to do.
    Anchor* anchor = std::exchange(m_anchor, nullptr);
    if (!anchor)
        return;
    anchor->object = nullptr;
    if (--anchor->holders == 0)
        delete anchor;
}

// Component

void Component::SetEnabled(bool enabled)
{
    m_enabled = enabled;
    Lifecycle::UpdateLive(*this);
}

// SceneObject

SceneObject::SceneObject(std::string objectName, SceneObject* parent) : name(std::move(objectName)), m_parent(parent)
{
    if (!parent)
        return;
    parent->m_children.push_back(this);
    m_active = parent->m_active;
}

SceneObject::SceneObject(const SceneObject& other)
    : Object(other), name(other.name), tag(other.tag), m_transform(*this, other.m_transform), m_layer(other.m_layer),
      m_activeSelf(other.m_activeSelf)
{
    // Only room is made here. Parent, scene and active state keep their defaults, so the copy
    // sleeps until JoinCopy links it.
    m_children.reserve(other.m_children.size());
    m_components.reserve(other.m_components.size());
}

SceneObject::~SceneObject()
{
    for (Component* component : m_components)
        delete component;
    for (SceneObject* child : m_children)
        delete child;
}

void SceneObject::SetActive(bool active)
{
    m_activeSelf = active;
    Lifecycle::UpdateActive(*this);
}

void SceneObject::SetLayer(int layer, bool children)
{
    m_layer = uint8_t(layer);
    ++s_layerChanges;
    if (children)
        for (SceneObject* child : m_children)
            child->SetLayer(layer, true);
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPose)
{
    if (parent == m_parent || Lifecycle::IsStandIn(*this))
        return;
    // Checked before anything changes, so a throw leaves the tree as it was.
    for (const SceneObject* above = parent; above; above = above->m_parent)
        if (above == this)
            throw std::logic_error("An object cannot be put below itself: " + name);
    // Pose and scene are read before Leave, which cuts the link to the parent they depend on.
    const Vector3 position = m_transform.position();
    const Quaternion rotation = m_transform.rotation();
    Scene* scene = this->scene();
    Lifecycle::Leave(*this);
    m_parent = parent;
    if (parent)
        parent->m_children.push_back(this);
    else if (scene)
        Lifecycle::JoinScene(*this, *scene);
    m_transform.Moved();
    if (keepWorldPose)
        m_transform.SetPose(position, rotation);
    Lifecycle::UpdateActive(*this);
    Send(&Component::OnParentChanged);
}

int SceneObject::SiblingIndex() const
{
    if (!m_parent)
        return 0;
    const auto& siblings = m_parent->m_children;
    return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index)
{
    if (!m_parent)
        return;
    auto& siblings = m_parent->m_children;
    siblings.erase(siblings.begin() + SiblingIndex());
    // Clamped after the erase, when the list is one shorter: with 4 siblings, index 9 becomes 3,
    // the last place.
    siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), this);
}

Scene* SceneObject::scene() const
{
    const SceneObject* root = this;
    while (root->m_parent)
        root = root->m_parent;
    return root->m_scene;
}

SceneObject* SceneObject::Find(std::string_view path) const
{
    // Only the first child with a matching name is followed: a second "body" is not searched when
    // the first has no "wheel".
    const size_t end = path.find('/');
    for (SceneObject* child : m_children)
        if (child->name == path.substr(0, end))
            return end == path.npos ? child : child->Find(path.substr(end + 1));
    return nullptr;
}

SceneObject* SceneObject::FindInChildren(std::string_view wanted) const
{
    for (SceneObject* child : m_children)
    {
        if (child->name == wanted)
            return child;
        if (SceneObject* found = child->FindInChildren(wanted))
            return found;
    }
    return nullptr;
}

SceneObject* SceneObject::FindInChildrenByTag(std::string_view wanted) const
{
    for (SceneObject* child : m_children)
    {
        if (child->tag == wanted)
            return child;
        if (SceneObject* found = child->FindInChildrenByTag(wanted))
            return found;
    }
    return nullptr;
}

void SceneObject::Attach(Component* component, const ComponentType& type)
{
    // Listed first, since Awake may run inside Lifecycle::Attach and look for this component on
    // its object.
    m_components.push_back(component);
    Lifecycle::Attach(*this, *component, type);
}

SceneObject& NewObject(std::string name, SceneObject* parent)
{
    auto* object = new SceneObject(std::move(name), parent);
    if (!parent)
    {
        Lifecycle::JoinScene(*object, ActiveScene());
        Lifecycle::UpdateActive(*object);
    }
    return *object;
}

Template NewTemplate(std::string name)
{
    return Template(new SceneObject(std::move(name), nullptr));
}

void TemplateDeleter::operator()(SceneObject* object) const
{
    delete object;
}

// Waking and sleeping

void Lifecycle::LogFailure(const Component& component, const char* callback)
{
    std::string reason = "unknown exception";
    try
    {
        // Rethrows the exception being handled to learn its type, so this may be called only while
        // a catch block is running; elsewhere the bare throw ends the program.
        throw;
    }
    catch (const std::exception& error)
    {
        reason = error.what();
    }
    catch (...)
    {
    }
    LogError("Exception in " + NameOf(typeid(component)) + "::" + callback + " of '" + component.object().name + "': " + reason);
}

void Lifecycle::Attach(SceneObject& object, Component& component, const ComponentType& type)
{
    component.m_object = &object;
    component.m_type = &type;
    component.m_order = ++graveyard.created;
    UpdateLive(component);
}

void Lifecycle::UpdateLive(Component& component)
{
    if (!component.m_object || BelongsToDestroyedObject(&component))
        return;
    const bool active = component.m_object->m_active;
    if (active && !component.m_awake)
    {
        // Flags are set before their callbacks, so a SetEnabled or SetActive inside one comes back
        // here without calling it again. Awake runs for a disabled component too, as long as its
        // object is active.
        component.m_awake = true;
        Call(component, &Component::Awake, "Awake");
    }
    const bool live = component.m_object->m_active && component.m_enabled;   // Awake may have changed both
    if (live == component.m_live || !component.m_awake)
        return;
    component.m_live = live;
    if (live)
    {
        JoinLoop(component);
        Call(component, &Component::OnEnable, "OnEnable");
    }
    else
    {
        LeaveLoop(component);
        Call(component, &Component::OnDisable, "OnDisable");
    }
}

void Lifecycle::StartIfNew(Component& component)
{
    if (component.m_started || !component.m_live)
        return;
    component.m_started = true;
    Call(component, &Component::Start, "Start");
}

void Lifecycle::UpdateActive(SceneObject& object)
{
    const bool above = object.m_parent ? object.m_parent->m_active : object.m_scene != nullptr;
    const bool active = object.m_activeSelf && above;
    // The objects below depend on this state, so when it stays the same the walk can stop here.
    if (active == object.m_active)
        return;
    object.m_active = active;
    for (size_t i = 0; i < object.m_components.size(); ++i)   // callbacks may add more
    {
        UpdateLive(*object.m_components[i]);
        // Tasks stop when the object goes inactive, not when a component alone is disabled. The
        // flag is read again because a callback may have changed it.
        if (!object.m_active)
            object.m_components[i]->StopTasks();
    }
    for (size_t i = 0; i < object.m_children.size(); ++i)
        UpdateActive(*object.m_children[i]);
}

void Lifecycle::JoinScene(SceneObject& root, Scene& scene)
{
    root.m_scene = &scene;
    scene.m_roots.push_back(&root);
}

void Lifecycle::JoinCopy(SceneObject& copy, SceneObject* parent)
{
    // Copied components start with order 0, so they get new numbers, an object's own before its
    // children's, and all before UpdateActive lets them join the loop.
    const auto count = [](const auto& self, SceneObject& object) -> void
    {
        for (Component* component : object.m_components)
            component->m_order = ++graveyard.created;
        for (SceneObject* child : object.m_children)
            self(self, *child);
    };
    count(count, copy);
    copy.m_parent = parent;
    if (parent)
        parent->m_children.push_back(&copy);
    else
        JoinScene(copy, ActiveScene());
    UpdateActive(copy);
}

void Lifecycle::Leave(SceneObject& object)
{
    if (object.m_parent)
        std::erase(object.m_parent->m_children, &object);
    else if (object.m_scene)
        std::erase(object.m_scene->m_roots, &object);
    object.m_parent = nullptr;
    object.m_scene = nullptr;
}

// Dying

void Lifecycle::Bury(Component& component)
{
    if (component.m_awake)
        Call(component, &Component::OnDestroy, "OnDestroy");
    component.StopTasks();
}

void Lifecycle::Bury(SceneObject& object)
{
    for (size_t i = 0; i < object.m_components.size(); ++i)
        Bury(*object.m_components[i]);
    for (size_t i = 0; i < object.m_children.size(); ++i)
        Bury(*object.m_children[i]);
}

void Lifecycle::Sleep(SceneObject& object)
{
    object.m_activeSelf = false;
    UpdateActive(object);
}

namespace
{
// Notes each part by itself, as components and children are separate allocations. forget is passed
// in because Object::Forget is private and this function is no friend.
void KeepMemory(SceneObject& object, void (*forget)(Object&))
{
    const auto note = [forget](Object& part, size_t size)
    {
        const char* begin = static_cast<const char*>(dynamic_cast<void*>(&part));
        graveyard.places.emplace(begin, begin + size);
        forget(part);
    };
    note(object, sizeof(SceneObject));
    for (Component* component : object.components())
        note(*component, Lifecycle::Type(*component).size);
    for (SceneObject* child : object.children())
        KeepMemory(*child, forget);
}
}

void Lifecycle::Destroy(SceneObject& object)
{
    if (BelongsToDestroyedObject(&object) || IsStandIn(object))
        return;
    // The order matters: OnDisable and OnDestroy still see the parent, the scene and working Refs;
    // only then is the object unlinked and its Refs emptied. The root alone is buried, because its
    // destructor deletes the rest.
    Sleep(object);
    Bury(object);
    Leave(object);
    KeepMemory(object, [](Object& part) { part.Forget(); });
    graveyard.buried.emplace_back(&object);
}

void Lifecycle::Destroy(Component& component)
{
    if (BelongsToDestroyedObject(&component) || IsStandIn(component))
        return;
    component.SetEnabled(false);
    Bury(component);
    // Taken off the list before burial, or the object's destructor would delete it a second time.
    std::erase(component.m_object->m_components, &component);
    component.Forget();
    ::Bury(component, component.m_type->size);
}

void DestroyNow(SceneObject& object)
{
    Lifecycle::Destroy(object);
}

void DestroyNow(Component& component)
{
    Lifecycle::Destroy(component);
}

void Destroy(SceneObject& object)
{
    graveyard.condemned.emplace_back(&object);
}

void Destroy(Component& component)
{
    graveyard.condemned.emplace_back(&component);
}

void FreeDestroyed()
{
    while (!graveyard.condemned.empty() || !graveyard.buried.empty())   // a destructor may destroy more
    {
        // Swapped out first, as callbacks may condemn more; those go into the fresh list and wait
        // for the next round. A Ref emptied meanwhile fails both casts and is skipped.
        for (const Ref<Object>& object : std::exchange(graveyard.condemned, {}))
        {
            if (auto* whole = dynamic_cast<SceneObject*>(object.get()))
                DestroyNow(*whole);
            else if (auto* part = dynamic_cast<Component*>(object.get()))
                DestroyNow(*part);
        }
        // The places are cleared after the destructors, which may still ask about dead objects.
        std::exchange(graveyard.buried, {}).clear();
        graveyard.places.clear();
    }
}
