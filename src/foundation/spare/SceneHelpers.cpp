/*
 * Searches the tree below a scene object, copies and restores poses, and fits a widget to the safe
 * area of the screen. Both searches share one recursive walk and differ in the test they hand it.
 * Poses combine a world position and rotation with a local scale, so the size in the world still
 * depends on the parent.
 */
#include "foundation/spare/SceneHelpers.h"
#include "engine/device/Window.h"
#include "engine/input/Input.h"
#include "engine/ui/RectTransform.h"
#include "foundation/TransformUtils.h"
#include <functional>

namespace
{
void Collect(const SceneObject& object, bool recursive, const std::function<bool(const SceneObject&)>& wanted, std::vector<SceneObject*>& found)
{
    for (SceneObject* child : object.children())
    {
        // The starting object is never tested, and a match doesn't end the descent, so matches
        // below a match are found too.
        if (wanted(*child))
            found.push_back(child);
        if (recursive)
            Collect(*child, true, wanted, found);
    }
}
}

std::vector<SceneObject*> FindChildrenWithName(const SceneObject& object, std::string_view name, bool recursive)
{
    std::vector<SceneObject*> found;
    Collect(object, recursive, [name](const SceneObject& child) { return child.name == name; }, found);
    return found;
}

std::vector<SceneObject*> GetAllChildren(const SceneObject& object)
{
    std::vector<SceneObject*> found;
    Collect(object, true, [](const SceneObject&) { return true; }, found);
    return found;
}

std::string GetFullPath(const SceneObject& object)
{
    return object.parent() ? GetFullPath(*object.parent()) + "/" + object.name : object.name;
}

void AlignAs(SceneObject& object, const SceneObject& other)
{
    LinearTransformUtils::CopyFrom(object.transform(), other.transform());
}

void TransformMemento::Store(const Transform& transform)
{
    m_position = transform.position();
    m_rotation = transform.rotation();
    m_scale = transform.localScale();
}

void TransformMemento::Restore(Transform& transform) const
{
    transform.SetPose(m_position, m_rotation);
    transform.SetLocalScale(m_scale);
}

void SafeAreaSupport::Awake()
{
    Fit(SafeArea(), WindowSize());
}

void SafeAreaSupport::Fit(const Rect& safeArea, Vector2 screen)
{
    RectTransform& rect = RectOf(object());
    Vector2 min = rect.anchorMin(), max = rect.anchorMax();
    // Fixing one side also sets the opposite anchor, to the screen's edge; with neither asked for,
    // the axis keeps its anchors. A safe area from 50 to 950 on 1000 pixels gives 0.05 and 0.95.
    if (fixLeft || fixRight)
    {
        min.x = fixLeft ? safeArea.x / screen.x : 0;
        max.x = fixRight ? safeArea.XMax() / screen.x : 1;
    }
    if (fixBottom || fixTop)
    {
        min.y = fixBottom ? safeArea.y / screen.y : 0;
        max.y = fixTop ? safeArea.YMax() / screen.y : 1;
    }
    rect.SetAnchors(min, max);
}

Vector2 GetFirstTouchOrMousePosition()
{
    return Input::PointerPosition();
}
