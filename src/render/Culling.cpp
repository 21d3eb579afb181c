/*
 * Keeps a world box for each piece and turns its renderers on or off as a whole. The system tests
 * the boxes against the distance and the view, and SetVisibility passes a change on either to the
 * renderers and random views or, if one is set, to the action that stands in for them. The system
 * holds plain pointers, so an object must be unregistered before it goes.
 */
#include "render/Culling.h"
#include "engine/render/MeshRenderer.h"
#include "track/scenery/ObjectRandomView.h"

CullingObject::CullingObject(const std::vector<MeshRenderer*>& renderers, const std::vector<ObjectRandomView*>& randomObjects)
    : m_randomObjects(randomObjects.begin(), randomObjects.end())
{
    // The state is noted before CalculateBounds, which ends by switching renderers.
    for (MeshRenderer* renderer : renderers)
        m_parts.push_back({renderer, renderer->enabled()});
    CalculateBounds();
}

void CullingObject::CalculateBounds()
{
    std::optional<Bounds> all;
    const auto add = [&all](const Bounds& box)
    {
        // The first box is copied, not added to an empty one, which would stretch the result to
        // the world's origin.
        if (!all)
            all = box;
        all->Add(box);
    };
    for (const Part& part : m_parts)
        if (part.renderer)
            add(part.renderer->WorldBounds());
    for (const Ref<ObjectRandomView>& view : m_randomObjects)
        if (Bounds box; view && view->GetBounds(box))
            add(box);
    bounds = all.value_or(Bounds());
    ChangeRenderersStates(Mode::Default);
}

void CullingObject::ChangeRenderersStates(Mode mode, const std::function<bool(const MeshRenderer&)>& modeFunc)
{
    // Default is settled here, so m_lastMode then holds what was really applied. While an action
    // is set, Default means off.
    if (mode == Mode::Default)
        mode = m_isVisible && !m_visibilityAction ? Mode::Enable : Mode::Disable;
    if (mode == m_lastMode || (mode == Mode::Func && !modeFunc))
        return;
    for (const Part& part : m_parts)
        if (part.renderer)
            part.renderer->SetEnabled(mode == Mode::Func ? modeFunc(*part.renderer) : mode == Mode::Enable && part.wasEnabled);
    m_lastMode = mode;
}

void CullingObject::SetVisibility(bool visible, bool force)
{
    if (visible == m_isVisible && !force)
        return;
    m_isVisible = visible;
    if (m_visibilityAction)
        return m_visibilityAction(visible);
    ChangeRenderersStates(Mode::Default);
    for (const Ref<ObjectRandomView>& view : m_randomObjects)
        if (view)
            view->SetVisible(visible, force);
}

void CullingObject::OverrideVisibilityAction(std::function<void(bool)> action)
{
    // What showed until now is hidden by its own means first, then the new means is told the old
    // visibility. Both calls are forced, since the value may not change.
    const bool visible = m_isVisible;
    SetVisibility(false, true);
    m_visibilityAction = std::move(action);
    SetVisibility(visible, true);
}

float CullingObject::SqrDistanceTo(Vector3 position) const
{
    // With extents of 10, a point 25 along x and 5 along z from the center leaves (15, 0, 0), so
    // 225. Inside the box it is 0.
    const Vector3 outside = glm::max(glm::abs(position - bounds.center) - bounds.extents, Vector3());
    return Dot(outside, outside);
}

void CullingObject::Dispose()
{
    ChangeRenderersStates(Mode::Enable);
    m_parts.clear();
    m_randomObjects.clear();
}

void CullingSystem::Register(CullingObject& object)
{
    if (std::ranges::find(m_cullingObjects, &object) == m_cullingObjects.end())
        m_cullingObjects.push_back(&object);
}

void CullingSystem::UpdateLoop(const Camera& camera, Vector3 cameraPosition)
{
    FrustumPlanes planes;
    Optimizations::CalculateFrustumPlanes(planes, camera);
    for (CullingObject* object : m_cullingObjects)
    {
        const bool isNear = object->SqrDistanceTo(cameraPosition) < Square(forceVisibleDistance);
        object->SetVisibility(isNear || Optimizations::Touches(planes, object->bounds), false);
    }
}

void CullingSystem::ShowAround(Vector3 position, float distance, void (*betweenPieces)())
{
    for (CullingObject* object : m_cullingObjects)
        if (object->SqrDistanceTo(position) < Square(distance))
        {
            object->SetVisibility(true, false);
            betweenPieces();
        }
}

void CullingSystem::ChangeWorldOrigin(Vector3 originOffset)
{
    // The boxes are kept in world coordinates and do not follow their renderers by themselves.
    for (CullingObject* object : m_cullingObjects)
        object->bounds.center -= originOffset;
}
