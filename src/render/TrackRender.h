#pragma once
// How the road pieces of a race are drawn. Each piece reports here as it is laid; before the scene camera looks,
// those that it cannot see are switched off.
#include "core/FloatingOrigin.h"
#include "render/Culling.h"

class TrackRender : public FloatingObject
{
public:
    CullingSystem cullingSystem;

    static TrackRender* instance();                // null outside a race: pieces are then plain objects
    static void CreateInstance();                  // before the first piece is laid
    static void DestroyInstance();

    void Awake() override;
    void OnChangeWorldOrigin(Vector3 originOffset) override { cullingSystem.ChangeWorldOrigin(originOffset); }

private:
    void OnPreCull();

    Subscription m_preCull;
};

// Stands on a road piece while the track render knows of it.
class TrackItemRenderer : public Component
{
public:
    Fresh<std::optional<CullingObject>> cullingObject;

    static void Init(SceneObject& piece);          // once it lies in its place; it stays hidden until the camera looks
    static void Dispose(SceneObject& piece);

    void OnDestroy() override;

private:
    Ref<TrackRender> m_render;
};
