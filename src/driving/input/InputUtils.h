#pragma once
// Fingers on the world behind the interface, as the garage's camera needs them.
#include "engine/input/Input.h"

class SceneObject;

struct InputUtils
{
    static bool IsHasTouch() { return !Input::Fingers().empty(); }
    static bool IsTouch(FingerPhase phase, bool shouldCheckUi);                // with the check: on a widget

    // Spare
    static bool IsTouch(FingerPhase phase, const SceneObject* target);         // on that widget
    static bool IsPointerOverUIObject();
    static bool IsPointerOverUIObject(const SceneObject* target);              // even if another one covers it
};
