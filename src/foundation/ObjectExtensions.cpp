/*
 * Gives a scene object a neutral local pose; a child is attached first, then reset and placed
 * within its parent.
 */
#include "foundation/ObjectExtensions.h"

void ResetPRS(SceneObject& object)
{
    object.transform().SetLocalPose({}, {});
    object.transform().SetLocalScale({1, 1, 1});
}

void AddChildResetPRS(SceneObject& parent, SceneObject& child, Vector3 localPosition)
{
    child.SetParent(&parent, false);
    ResetPRS(child);
    child.transform().SetLocalPosition(localPosition);
}
