#pragma once
// A class binds its widgets by name:
//
//     class UIResultPanel : public Component
//     {
//         Ref<Text>   m_title{this, "title"};
//         Ref<Button> m_next{this, "next"};
//     };
//
// The widget is looked up below the object on which the class is put, when it is put there. One that the layout does
// not have reads as false and can still be written to without harm. On a screen that has no layout yet, it is made.
#include "engine/Object.h"

// Finds the widget below the object that is being made, or makes one there when its screen is a plain one.
// Null when there is none.
Component* FindWidget(std::string_view name, const std::type_info& type, bool (*fits)(const Component&), Component& (*make)(SceneObject&));

template<class T>
T& StandIn()                           // takes what is written to a missing widget
{
    static SceneObject& nowhere = *NewTemplate("missing widget").release();
    static T& widget = nowhere.Add<T>();
    return widget;
}

template<class T>
Ref<T>::Ref(Component*, const char* name)
{
    const auto fits = [](const Component& component) { return dynamic_cast<const T*>(&component) != nullptr; };
    const auto make = [](SceneObject& object) -> Component& { return object.Add<T>(); };
    if (Component* found = FindWidget(name, typeid(T), fits, make))
    {
        *this = Ref(dynamic_cast<T*>(found));
        return;
    }
    m_object = &StandIn<T>();
    m_anchor = m_object->GetAnchor();
    m_anchor->standIn = true;
    Hold();
}
