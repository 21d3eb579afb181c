/*
 * Connects the Ref members of a class with the widgets below its object. With a layout,
 * NewScreenObject copies it and FindWidget searches the copy by name and kind. Without one it
 * makes a plain screen marked by PlainScreen, and FindWidget adds each missing widget there.
 * FinishScreen takes the marker away again, so it must run after the class has been constructed.
 */
#include "engine/ui/layout/Binding.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/ui/Image.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/text/Text.h"
#include <cxxabi.h>

namespace
{
// Marks a screen without a layout. Its widgets come into being as they are bound.
class PlainScreen : public Component
{
public:
    int widgetCount = 0;
};

std::string ClassName(const std::type_info& type)
{
    int status = 0;
    // The demangled name is allocated with malloc, hence std::free as the deleter.
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    const std::string whole = status == 0 ? name.get() : type.name();
    const size_t space = whole.rfind("::");
    // Keeps what follows the last scope: "ui::Panel" becomes "Panel".
    return space == whole.npos ? whole : whole.substr(space + 2);
}

Object* FindBelow(const SceneObject& object, std::string_view name, const WidgetKind& kind)
{
    for (SceneObject* child : object.children())
    {
        // A child with the right name but the wrong kind does not end the search. It goes on below
        // that child, and then through its later siblings.
        if (child->name == name)
            if (Object* found = kind.find(*child))
                return found;
        if (Object* found = FindBelow(*child, name, kind))
            return found;
    }
    return nullptr;
}

Object* MakePlain(SceneObject& screen, std::string_view name, const WidgetKind& kind)
{
    SceneObject* content = screen.FindInChildren("content");
    const std::string style = "plain" + ClassName(kind.type);
    SceneObject& widget = NewWidget(HasStyle(style) ? style : "plainWidget", content ? *content : screen, std::string(name));
    const SceneObject* placeholder = widget.FindInChildren("placeholder");
    if (Text* label = placeholder ? placeholder->Get<Text>() : widget.GetInChildren<Text>(true))
        label->SetText(name);
    Object* found = kind.find(widget);
    // Kinds without make, the abstract ones, give null if the style did not bring such a
    // component.
    return found || !kind.make ? found : kind.make(widget);
}
}

Object* FindWidget(std::string_view name, const WidgetKind& kind)
{
    SceneObject* object = ConstructingOn::Current();
    if (!object)
        return nullptr;
    const bool isOptional = name.ends_with('?');
    // The bool counts as 1 or 0 characters: "stars?" becomes "stars", and "title" stays as it is.
    name.remove_suffix(isOptional);
    if (Object* found = FindBelow(*object, name, kind))
        return found;
    PlainScreen* plain = object->Get<PlainScreen>();
    if (!plain && !isOptional)
        LogError(fmt::format("'{}' has no {} named '{}', which its class binds: add it to the layout, or bind \"{}?\"",
                             object->name, ClassName(kind.type), name, name));
    if (!plain)
        return nullptr;
    ++plain->widgetCount;
    return MakePlain(*object, name, kind);
}

template<>
Graphic& StandIn<Graphic>()
{
    return StandIn<Image>();
}

SceneObject& NewScreenObject(const std::type_info& type, SceneObject& parent)
{
    const std::string name = ClassName(type);
    if (const auto layout = FindLayout(name))
    {
        SceneObject& copy = Instantiate(*layout, &parent);
        copy.name = name;
        return copy;
    }
    SceneObject& screen = NewWidget("plainScreen", parent, name);
    // Has to be there before the class is put on the screen, as its Refs are bound during
    // construction.
    screen.Add<PlainScreen>();
    if (Text* title = screen.GetInChildren<Text>(true))
        title->SetText(name);
    return screen;
}

void FinishScreen(SceneObject& screen, const std::type_info& type)
{
    PlainScreen* plain = screen.Get<PlainScreen>();
    if (!plain)
        return;
    const std::string name = ClassName(type);
    LogOnce(LogLevel::Info, fmt::format("{} has no layout yet: its {} widgets stand on a plain screen. Write content/Layouts/<subsystem>/{}.json",
                                        name, plain->widgetCount, name));
    DestroyNow(*plain);
}
