// Copying live objects. The first pass reserves memory for every copy and marks each original that somebody refers to
// with its copy; the second copies the members, and a Ref that meets a mark points to the copy.
#include "engine/Lifecycle.h"
#include "engine/Object.h"
#include "engine/Scene.h"

// The list holds a tree in one fixed order: an object, its components, then each child's subtree.
// Reserve fills it and Copy uses it up by m_used, so both must walk alike; a root with components
// A and B and a child with C takes places 0 to 4.
class Places
{
public:
    explicit Places(const SceneObject& from)
    {
        items.swap(s_spare);              // a fresh block each time would double the cost
        Reserve(from);
    }

    ~Places()                             // removes the marks, after an exception too
    {
        for (size_t i = 0; i < items.size(); ++i)
        {
            if (Anchor* anchor = items[i].from->m_anchor)
            {
                // Below m_used the copy exists and its anchor stays. From m_used on nothing was
                // built, so the reserved holder is given back, and the anchor goes too unless a
                // Ref holds it.
                Anchor* copy = std::exchange(anchor->copy, nullptr);
                if (i >= m_used && --copy->holders == 0)
                    delete copy;
            }
            if (i >= m_used)
                ::operator delete(items[i].memory);
        }
        items.clear();
        items.swap(s_spare);
    }

    SceneObject* Copy(const SceneObject& from)
    {
        void* memory = items[m_used].memory;
        auto* copy = new (memory) SceneObject(from);
        // Counted once the constructor has returned: had it thrown, ~Places would still free this
        // memory.
        ++m_used;
        try
        {
            for (const Component* component : from.m_components)
            {
                Component* made = component->m_type->copy(items[m_used].memory, *component);
                ++m_used;
                made->m_object = copy;
                made->m_type = component->m_type;
                copy->m_components.push_back(made);
            }
            for (const SceneObject* child : from.m_children)
            {
                SceneObject* made = Copy(*child);
                made->m_parent = copy;
                copy->m_children.push_back(made);
            }
        }
        catch (...)
        {
            delete copy;
            throw;
        }
        return copy;
    }

private:
    struct Place
    {
        const Object* from;
        void* memory;
    };

    void Reserve(const Object& from, size_t size)
    {
        char* memory = static_cast<char*>(::operator new(size));
        items.push_back({&from, memory});
        if (Anchor* anchor = from.m_anchor)
        {
            // The memory begins where the whole object begins, but its Object part may lie further
            // in. If that is 16 bytes, the anchor points to memory + 16, before anything is built
            // there.
            const auto offset = reinterpret_cast<const char*>(&from) - static_cast<const char*>(dynamic_cast<const void*>(&from));
            anchor->copy = new Anchor{.object = reinterpret_cast<Object*>(memory + offset), .holders = 1};
        }
    }

    void Reserve(const SceneObject& from)
    {
        Reserve(from, sizeof(SceneObject));
        for (const Component* component : from.m_components)
            Reserve(*component, component->m_type->size);
        for (const SceneObject* child : from.m_children)
            Reserve(*child);
    }

    std::vector<Place> items;
    size_t m_used = 0;                    // these belong to the copy now
    static inline std::vector<Place> s_spare;
};

namespace
{
void CheckCopies(const SceneObject& object)
{
    for (const Component* component : object.components())
        if (!Lifecycle::Type(*component).copy)
            throw std::logic_error("Cannot copy '" + object.name + "': a member of its " + typeid(*component).name() +
                                   " has no copy; wrap it in Fresh<>");
    for (const SceneObject* child : object.children())
        CheckCopies(*child);
}
}

SceneObject& Instantiate(const SceneObject& from, SceneObject* parent)
{
    // The whole tree is checked before memory is reserved, since Copy calls the copy function
    // untested.
    CheckCopies(from);
    SceneObject* copy;
    {
        // The block ends before JoinCopy so that the marks are gone when the copy wakes; a Ref
        // copied by a callback could otherwise still meet them.
        Places places(from);
        copy = places.Copy(from);
    }
    copy->name += "(Clone)";
    Lifecycle::JoinCopy(*copy, parent);
    return *copy;
}
