#pragma once
#include "guidance/screens/TutorHighlightUtils.h"

// Holds a row of toggles still while a lesson is about one of them.
struct ToggleGroupTutorHighlightHelper
{
    static void SetGroupActive(const SceneObject& group, bool active);
    static void PrepareGroup(const SceneObject& group) { SetGroupActive(group, false); }
    static void HideGroupItem(SceneObject& item);
    static void Cleanup(const SceneObject& group, const SceneObject& content);
};
