/*
 * A control counts as focused when its group is fully opaque, or when it has no group.
 */
#include "driving/input/FlexibleInputControl.h"
#include "engine/ui/Graphic.h"

bool FlexibleInputControlEditor::IsFocused() const
{
    const CanvasGroup* group = Get<CanvasGroup>();
    return !group || group->alpha >= 1;
}
