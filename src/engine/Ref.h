#pragma once
#include <cstdint>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>

class Component;
class Object;

// What a Ref holds on to when its object dies. One for each object that was ever referred to.
struct Anchor
{
    Object* object = nullptr;
    Anchor* copy = nullptr;     // set while Instantiate copies the object
    uint32_t holders = 0;
    bool standIn = false;       // for a widget that its screen does not have
};

[[noreturn]] void ThrowEmptyRef(const std::type_info& type);

// Watches an object that may vanish: false once it is destroyed. `->` on an empty Ref throws, which ends
// the callback or task, logged, and the game goes on. 16 bytes, main thread only. It works for interfaces too.
//
// A Ref that is copied by Instantiate and points into the template points to the same place in the copy,
// wherever it stands: in a member, a list, a map or an optional.
template<class T>
class Ref
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}

    template<class U>
        requires std::is_convertible_v<U*, T*>
    Ref(U* object) : m_object(object), m_anchor(object ? object->GetAnchor() : nullptr)
    {
        Hold();
    }

    template<class U>
        requires std::is_convertible_v<U*, T*>
    Ref(U& object) : Ref(&object)
    {
    }

    // Binds the widget of that name on the owner's screen: Ref<Text> m_badge{this, "badge"}; see engine/ui/layout/Binding.h.
    Ref(Component* owner, const char* widget);

    Ref(const Ref& other) : m_object(other.m_object), m_anchor(other.m_anchor)
    {
        if (m_anchor && m_anchor->copy)   // Instantiate is copying what this points to
        {
            const auto place = reinterpret_cast<const char*>(m_object) - reinterpret_cast<const char*>(m_anchor->object);
            m_object = reinterpret_cast<T*>(reinterpret_cast<char*>(m_anchor->copy->object) + place);
            m_anchor = m_anchor->copy;
        }
        Hold();
    }

    Ref(Ref&& other) noexcept
        : m_object(std::exchange(other.m_object, nullptr)), m_anchor(std::exchange(other.m_anchor, nullptr))
    {
    }

    Ref& operator=(Ref other) noexcept
    {
        std::swap(m_object, other.m_object);
        std::swap(m_anchor, other.m_anchor);
        return *this;
    }

    ~Ref()
    {
        if (m_anchor && --m_anchor->holders == 0)
            delete m_anchor;
    }

    T* get() const { return *this ? m_object : nullptr; }
    explicit operator bool() const { return m_anchor && m_anchor->object && !m_anchor->standIn; }
    bool HasReference() const { return m_anchor != nullptr; }   // was set, even if the object is gone
    bool IsGone() const { return m_anchor && !m_anchor->object; }

    T* operator->() const
    {
        if (!m_anchor || !m_anchor->object)
            ThrowEmptyRef(typeid(T));
        return m_object;
    }
    T& operator*() const { return *operator->(); }

    bool operator==(const Ref& other) const { return get() == other.get(); }
    bool operator==(const T* other) const { return get() == other; }

private:
    void Hold()
    {
        if (m_anchor)
            ++m_anchor->holders;
    }

    T* m_object = nullptr;
    Anchor* m_anchor = nullptr;
};

// A member that starts anew in every copy of its component: caches, owned things, "already done" flags.
template<class T>
struct Fresh : T
{
    using T::T;
    using T::operator=;
    Fresh() = default;
    Fresh(T value) : T(std::move(value)) {}
    Fresh(const Fresh&) : T() {}
    Fresh& operator=(const Fresh&) = delete;       // say whether you mean its content or a fresh one
};

template<class T>
    requires std::is_scalar_v<T>
struct Fresh<T>
{
    T value{}, start{};

    Fresh(T v = {}) : value(v), start(v) {}
    Fresh(const Fresh& other) : value(other.start), start(other.start) {}
    Fresh& operator=(const Fresh& other) { return *this = other.value; }
    Fresh& operator=(T v)
    {
        value = v;
        return *this;
    }
    operator T() const { return value; }
    T operator->() const
        requires std::is_pointer_v<T>
    {
        return value;
    }
};
