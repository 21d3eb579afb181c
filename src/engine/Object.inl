// The templates of Object.h.

enum ComponentCallback : uint8_t
{
    HasUpdate = 1,
    HasLateUpdate = 2,
    HasFixedUpdate = 4,
    HasStart = 8,
};

struct ComponentType
{
    const std::type_info* id;
    size_t size;
    Component* (*copy)(void* place, const Component& from);   // null when it cannot be copied
    uint8_t callbacks;                                        // which ones it overrides
};

// An override names another class, or is private and cannot be named here at all: only then is it called each frame.
template<class T> concept InheritsUpdate = std::is_same_v<decltype(&T::Update), void (Component::*)()>;
template<class T> concept InheritsLateUpdate = std::is_same_v<decltype(&T::LateUpdate), void (Component::*)()>;
template<class T> concept InheritsFixedUpdate = std::is_same_v<decltype(&T::FixedUpdate), void (Component::*)()>;
template<class T> concept InheritsStart = std::is_same_v<decltype(&T::Start), void (Component::*)()>;

template<class T>
constexpr auto CopyFunction() -> Component* (*)(void*, const Component&)
{
    if constexpr (std::is_copy_constructible_v<T>)
        return [](void* place, const Component& from) -> Component* { return new (place) T(static_cast<const T&>(from)); };
    else
        return nullptr;
}

template<class T>
const ComponentType& ComponentTypeOf()
{
    static const ComponentType type{
        .id = &typeid(T),
        .size = sizeof(T),
        .copy = CopyFunction<T>(),
        .callbacks = uint8_t((InheritsUpdate<T> ? 0 : HasUpdate) | (InheritsLateUpdate<T> ? 0 : HasLateUpdate) |
                             (InheritsFixedUpdate<T> ? 0 : HasFixedUpdate) | (InheritsStart<T> ? 0 : HasStart)),
    };
    return type;
}

inline Transform& Component::transform() const
{
    return m_object->transform();
}

template<class T>
T* Component::Get() const
{
    return m_object->Get<T>();
}

template<class T>
T& SceneObject::Add()
{
    static_assert(std::is_base_of_v<Component, T>);
    static_assert(alignof(T) <= alignof(std::max_align_t));
    ConstructingOn constructing(*this);
    T* component = new T;
    Attach(component, ComponentTypeOf<T>());
    return *component;
}

template<class T>
T* SceneObject::Get() const
{
    if constexpr (std::is_base_of_v<Component, T>)
        for (Component* component : m_components)
            if (component->m_type->id == &typeid(T))
                return static_cast<T*>(component);
    if constexpr (!std::is_final_v<T>)                 // such a search takes long where there is none
        for (Component* component : m_components)
            if (T* found = dynamic_cast<T*>(component))
                return found;
    return nullptr;
}

template<class T>
std::vector<T*> SceneObject::GetAll() const
{
    std::vector<T*> found;
    for (Component* component : m_components)
        if (T* match = dynamic_cast<T*>(component))
            found.push_back(match);
    return found;
}

template<class T>
T* SceneObject::GetInChildren(bool alsoInactive) const
{
    if (!alsoInactive && !m_active)
        return nullptr;
    if (T* found = Get<T>())
        return found;
    for (SceneObject* child : m_children)
        if (T* found = child->GetInChildren<T>(alsoInactive))
            return found;
    return nullptr;
}

template<class T>
std::vector<T*> SceneObject::GetAllInChildren(bool alsoInactive) const
{
    std::vector<T*> found;
    if (!alsoInactive && !m_active)
        return found;
    found = GetAll<T>();
    for (SceneObject* child : m_children)
    {
        const std::vector<T*> below = child->GetAllInChildren<T>(alsoInactive);
        found.insert(found.end(), below.begin(), below.end());
    }
    return found;
}

template<class T>
T* SceneObject::GetInParents() const
{
    for (const SceneObject* object = this; object; object = object->m_parent)
        if (T* found = object->Get<T>())
            return found;
    return nullptr;
}

template<class Interface, class... Params, class... Args>
void SceneObject::Send(void (Interface::*method)(Params...), Args&&... args) const
{
    const std::vector<Component*> components = m_components;   // a receiver may add or destroy some
    for (Component* component : components)
        if (!BelongsToDestroyedObject(component))
            if (Interface* receiver = dynamic_cast<Interface*>(component))
                (receiver->*method)(args...);
}

template<class T>
T& Instantiate(const T& component, SceneObject* parent)
{
    static_assert(std::is_base_of_v<Component, T>);
    const std::vector<Component*>& originals = component.object().components();
    SceneObject& copy = Instantiate(component.object(), parent);
    for (size_t i = 0; i < originals.size(); ++i)
        if (originals[i] == &component)
            return static_cast<T&>(*copy.components()[i]);
    throw std::logic_error("A component that its object does not have");
}
