#pragma once
// Methods that a layout may call by name. In the class's .cpp:
//
//     HANDLERS(UIShop, HANDLER(Close), HANDLER(SelectTab));
//
// The layout of a button then says "onClick": "Close" or "onClick": "SelectTab(3)". The method may take one number,
// text or bool; a class with DESCRIBED may list private ones.
#include "engine/Describe.h"
#include "engine/Object.h"
#include <charconv>

struct HandlerEntry
{
    const char* name;
    void (*call)(Component& target, std::string_view argument);
};

struct HandlerTable
{
    const HandlerEntry* entries;
    size_t count;
    bool (*fits)(const Component& component);
};

// One call that a layout wrote down.
struct LayoutHandler
{
    std::string call;                // "Close" or "SelectTab(3)"
    Ref<Component> target;           // null: the nearest one above the widget that has the method

    std::string_view Method() const { return std::string_view(call).substr(0, call.find('(')); }
    bool Invoke(const SceneObject& widget) const;                            // false, and logged, when nobody has the method
};
void InvokeAll(const std::vector<LayoutHandler>& handlers, const SceneObject& widget);
bool CallHandler(Component& target, std::string_view method, std::string_view argument = {});   // false: it has none of that name

bool RegisterHandlers(HandlerTable table);

template<class T>
T ArgumentAs(std::string_view text)
{
    if constexpr (std::is_same_v<T, bool>)
        return text == "true";
    else if constexpr (std::is_arithmetic_v<T>)
    {
        T number{};
        std::from_chars(text.data(), text.data() + text.size(), number);
        return number;
    }
    else
        return T(text);
}

template<auto Method, class Self, class Result>
void CallWith(Self& self, std::string_view, Result (Self::*)()) { (self.*Method)(); }
template<auto Method, class Self, class Result, class Argument>
void CallWith(Self& self, std::string_view text, Result (Self::*)(Argument)) { (self.*Method)(ArgumentAs<std::decay_t<Argument>>(text)); }

template<class T> struct HandlersOf;

#define HANDLERS(T, ...)                                                                              \
    template<> struct Fields<HandlersOf<T>>                                                           \
    {                                                                                                 \
        using Self = T;                                                                               \
        static constexpr HandlerEntry list[] = {__VA_ARGS__};                                         \
        static inline const bool registered = RegisterHandlers(                                       \
            {list, std::size(list), [](const Component& c) { return dynamic_cast<const T*>(&c) != nullptr; }}); \
    }

#define HANDLER(method)                                                                               \
    HandlerEntry{#method, [](Component& target, std::string_view argument)                            \
    { CallWith<&Self::method>(dynamic_cast<Self&>(target), argument, &Self::method); }}
