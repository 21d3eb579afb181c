#pragma once
// A class binds its widgets by name:
//
//     class UIResultPanel : public Component
//     {
//         Ref<Text>        m_title{this, "title"};
//         Ref<Button>      m_next{this, "next"};
//         Ref<SceneObject> m_stars{this, "stars?"};
//     };
//
// The widget is looked up below the object on which the class is put, when it is put there. One that the layout does
// not have is an error in the log, unless its name ends in "?"; it reads as false and can still be written to without harm.
// On a screen that has no layout yet, it is made.
#include "engine/Object.h"

class Graphic;

struct WidgetKind
{
    const std::type_info& type;
    Object* (*find)(SceneObject& object);          // null: this one is of another kind
    Object* (*make)(SceneObject& object);          // null: cannot be made by itself
};

// Finds the widget below the object that is being made, or makes one there when its screen is a plain one.
// Null when there is none.
Object* FindWidget(std::string_view name, const WidgetKind& kind);

// Takes what is written to a missing widget.
template<class T>
T& StandIn()
{
    static SceneObject& nowhere = *NewTemplate("missing widget").release();
    nowhere.GetAnchor()->standIn = true;
    if constexpr (std::is_same_v<T, SceneObject>)
        return nowhere;
    else
    {
        static T& widget = nowhere.Add<T>();
        return widget;
    }
}
template<> Graphic& StandIn<Graphic>();

template<class T>
constexpr WidgetKind KindOfWidget()
{
    if constexpr (std::is_same_v<T, SceneObject>)
        return {typeid(T), [](SceneObject& object) -> Object* { return &object; }, [](SceneObject& object) -> Object* { return &object; }};
    else if constexpr (std::is_abstract_v<T>)
        return {typeid(T), [](SceneObject& object) -> Object* { return dynamic_cast<Object*>(object.Get<T>()); }, nullptr};
    else
        return {typeid(T), [](SceneObject& object) -> Object* { return object.Get<T>(); },
                [](SceneObject& object) -> Object* { return &object.Add<T>(); }};
}

template<class T>
Ref<T>::Ref(Component*, const char* name)
{
    if (Object* found = FindWidget(name, KindOfWidget<T>()))
    {
        *this = Ref(dynamic_cast<T*>(found));
        return;
    }
    m_object = &StandIn<T>();
    m_anchor = m_object->GetAnchor();
    m_anchor->standIn = true;
    Hold();
}

// The screen of a class: its layout is content/Layouts/<subsystem>/<class>.json. Without one it gets a plain screen made from the
// widgets that the class binds, and the log says so.
SceneObject& NewScreenObject(const std::type_info& type, SceneObject& parent);
void FinishScreen(SceneObject& screen, const std::type_info& type);

template<class T>
T& NewScreen(SceneObject& parent)
{
    SceneObject& screen = NewScreenObject(typeid(T), parent);
    T* component = screen.Get<T>();                // the layout may have it already
    if (!component)
        component = &screen.Add<T>();
    FinishScreen(screen, typeid(T));
    return *component;
}
