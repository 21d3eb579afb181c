/*
 * Tells whether the pointer is over the interface, either over whatever graphic lies there or over
 * one given object.
 */
#include "driving/input/InputUtils.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/controls/Touches.h"

bool InputUtils::IsTouch(FingerPhase phase, const SceneObject* target)
{
    return IsTouch(phase, false) && IsPointerOverUIObject(target);
}

bool InputUtils::IsPointerOverUIObject()
{
    return GraphicAt(Input::PointerPosition()) != nullptr;
}

bool InputUtils::IsPointerOverUIObject(const SceneObject* target)
{
    // A null or inactive target, or one outside a canvas, is never hit.
    const Canvas* canvas = target && target->activeInHierarchy() ? target->GetInParents<Canvas>() : nullptr;
    const RectTransform* rect = target ? target->Get<RectTransform>() : nullptr;
    // Only the target's own rectangle is tested, after pixels are converted to the canvas's units;
    // a graphic lying on top of it does not matter.
    return canvas && rect && rect->ContainsWorldPoint(Vector2(canvas->FromPixels(Input::PointerPosition())));
}
