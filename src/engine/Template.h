#pragma once
// Templates: objects that sleep until Instantiate copies them.
//
//     content/Props/Barrier.json:
//     {
//         "name": "barrier", "layer": 21, "position": [0, 0.5, 0], "rotation": [0, 90, 0],
//         "components": [{"type": "Spinner", "speed": 90, "lamp": "left/lamp"}],
//         "children": [
//             {"name": "left", "children": [{"name": "lamp"}]},
//             {"name": "right", "template": "Props/Cone", "position": [2, 0, 0]}
//         ]
//     }
//
// Screens, in content/Layouts, have a shorter form: ui/layout/LayoutFile.h.
//
// A reference is a path below the file's own root; "" is the root. A part made from another template may change the
// fields of that one's components or add some. What a component's fields are called in a file stands next to its code:
//
//     DESCRIBE(Spinner, FIELD(speed), FIELD(lamp));
//     TEMPLATE_COMPONENT(Spinner);
#include "engine/Describe.h"
#include "engine/Object.h"
#include "engine/Resources.h"

struct TemplateComponent
{
    template<class T>
    static TemplateComponent Of(const char* name)
    {
        return TemplateComponent(name, *TypeOf<T>(), [](SceneObject& object) -> void*
        {
            T* present = object.Get<T>();
            return present && typeid(*present) == typeid(T) ? present : &object.Add<T>();
        });
    }

    const char* name;
    const Type& type;
    void* (*getOrAdd)(SceneObject& object);
    const TemplateComponent* before;
    static constinit const TemplateComponent* last;

private:
    TemplateComponent(const char* n, const Type& t, void* (*g)(SceneObject&))
        : name(n), type(t), getOrAdd(g), before(std::exchange(last, this))
    {
    }
};

#define TEMPLATE_COMPONENT(T) static const TemplateComponent templateComponentOf##T = TemplateComponent::Of<T>(#T)

// References and assets as fields of components

template<class T>
inline constexpr ReferenceAccess objectReference{[](void* reference, std::string_view path, SceneObject* root)
{
    SceneObject* object = root && !path.empty() ? root->Find(path) : root;
    auto& ref = *static_cast<Ref<T>*>(reference);
    if constexpr (std::is_same_v<T, SceneObject>)
        ref = object;
    else
        ref = object ? object->Get<T>() : nullptr;
    return ref.HasReference();
}};

template<class T>
inline constexpr ReferenceAccess assetReference{[](void* reference, std::string_view path, SceneObject*)
{
    auto& asset = *static_cast<std::shared_ptr<const T>*>(reference);
    asset = LoadResource<T>(path);
    return asset != nullptr;
}};

template<class T>
struct ContainerType<Ref<T>>
{
    static constexpr Type type{.kind = Kind::Reference, .size = sizeof(Ref<T>), .reference = &objectReference<T>};
};

template<class T>
struct ContainerType<std::shared_ptr<const T>>
{
    static constexpr Type type{.kind = Kind::Reference, .size = sizeof(std::shared_ptr<const T>), .reference = &assetReference<T>};
};
