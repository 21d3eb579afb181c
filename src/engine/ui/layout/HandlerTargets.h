#pragma once
#include "engine/ui/layout/Handlers.h"

// Whom the widget's handler would call, without calling. Null: nobody has the method.
Component* FindHandlerTarget(const LayoutHandler& handler, const SceneObject& widget);
