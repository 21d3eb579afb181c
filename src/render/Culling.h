#pragma once
// Switches off whole road pieces that the camera cannot see, with all that stands on them.
#include "engine/Object.h"
#include "engine/Optimizations.h"
#include <functional>

class MeshRenderer;
class ObjectRandomView;

class CullingObject
{
public:
    enum class Mode
    {
        Default,                                   // as its visibility says
        Enable,                                    // each renderer as it was made, not simply on
        Disable,
        Func,                                      // as a function says
    };

    Bounds bounds;                                 // in the world

    CullingObject(const std::vector<MeshRenderer*>& renderers, const std::vector<ObjectRandomView*>& randomObjects);

    bool isVisible() const { return m_isVisible; }
    void SetVisibility(bool visible, bool force);
    void ChangeRenderersStates(Mode mode, const std::function<bool(const MeshRenderer&)>& modeFunc = {});

    // For what stands in for the piece: the piece itself stays off, and the action is told instead. Empty: as before.
    void OverrideVisibilityAction(std::function<void(bool visible)> action);

    float SqrDistanceTo(Vector3 position) const;   // to the nearest point of its box
    float DistanceTo(Vector3 position) const { return std::sqrt(SqrDistanceTo(position)); }
    void CalculateBounds();
    void Dispose();                                // leaves the renderers as it found them

private:
    struct Part
    {
        Ref<MeshRenderer> renderer;
        bool wasEnabled;
    };

    std::vector<Part> m_parts;
    std::vector<Ref<ObjectRandomView>> m_randomObjects;
    Mode m_lastMode = Mode::Default;
    bool m_isVisible = true;
    std::function<void(bool)> m_visibilityAction;
};

class CullingSystem
{
public:
    float forceVisibleDistance = 200;              // metres; nearer pieces stay on, for mirrors and quick turns of the view

    void Register(CullingObject& object);
    void Unregister(CullingObject& object) { std::erase(m_cullingObjects, &object); }
    void UpdateLoop(const Camera& camera, Vector3 cameraPosition);
    void ChangeWorldOrigin(Vector3 originOffset);

    // Until the next update. What stands on a piece is made when it is first seen, and a camera that turns sees many at once.
    void ShowAround(Vector3 position, float distance, void (*betweenPieces)());

private:
    std::vector<CullingObject*> m_cullingObjects;
};
