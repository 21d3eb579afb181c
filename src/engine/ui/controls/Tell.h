#pragma once
#include "engine/ui/layout/Handlers.h"

// Says what the player did to a control: first to the layout's handlers, then to the code that listens.
// A handler may close the screen; then nobody else is told.
template<class... Values>
void Tell(const Component& control, const std::vector<LayoutHandler>& handlers, Signal<Values...>& signal,
          const std::type_identity_t<Values>&... values)
{
    InvokeAll(handlers, control.object());
    if (!BelongsToDestroyedObject(&control))
        signal.Raise(values...);
}
