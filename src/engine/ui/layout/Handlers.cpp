/*
 * Calls methods by the name that a layout gives them. Tables of handlers are registered first;
 * Invoke then splits the call into method and argument, finds a component that has the method and
 * runs its entry. InvokeAll does this for a whole list and stops calling once the widget is
 * destroyed.
 */
#include "engine/ui/layout/Handlers.h"
#include "engine/Log.h"
#include "engine/ui/layout/HandlerTargets.h"

DESCRIBE(LayoutHandler, FIELD(call));

static std::vector<HandlerTable>& Tables()
{
    // Made at the first call, so other files can register while their statics are being
    // initialized, in whatever order that happens.
    static std::vector<HandlerTable> tables;
    return tables;
}

bool RegisterHandlers(HandlerTable table)
{
    Tables().push_back(table);
    return true;
}

static const HandlerEntry* FindHandler(const Component& target, std::string_view method)
{
    // The first match in order of registration wins. The name alone is not enough, as different
    // classes may have methods of the same name.
    for (const HandlerTable& table : Tables())
        for (size_t i = 0; i < table.count; ++i)
            if (table.entries[i].name == method && table.fits(target))
                return &table.entries[i];
    return nullptr;
}

bool CallHandler(Component& target, std::string_view method, std::string_view argument)
{
    const HandlerEntry* handler = FindHandler(target, method);
    if (handler)
        handler->call(target, argument);
    return handler != nullptr;
}

Component* FindHandlerTarget(const LayoutHandler& handler, const SceneObject& widget)
{
    // A given target is the only candidate; if it lacks the method, the parents are not searched.
    if (handler.target)
        return FindHandler(*handler.target, handler.Method()) ? handler.target.get() : nullptr;
    // Starts with the widget's own components and climbs, so the nearest one with the method is
    // called.
    for (const SceneObject* object = &widget; object; object = object->parent())
        for (Component* component : object->components())
            if (FindHandler(*component, handler.Method()))
                return component;
    return nullptr;
}

bool LayoutHandler::Invoke(const SceneObject& widget) const
{
    const size_t open = call.find('(');
    // In "Open(shop)" the brackets are at 4 and 9, which gives 4 characters from 5 on: "shop".
    // Without a bracket the argument is empty.
    const std::string_view argument =
        open == call.npos ? std::string_view() : std::string_view(call).substr(open + 1, call.rfind(')') - open - 1);
    if (Component* found = FindHandlerTarget(*this, widget))
        return CallHandler(*found, Method(), argument);
    LogOnce(LogLevel::Error, fmt::format("Nobody above the widget '{}' has the handler '{}'", widget.name, Method()));
    return false;
}

void InvokeAll(const std::vector<LayoutHandler>& handlers, const SceneObject& widget)
{
    for (const LayoutHandler& handler : std::vector(handlers))           // one may change the list
        if (!BelongsToDestroyedObject(&widget))
            handler.Invoke(widget);
}
