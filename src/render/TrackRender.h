#pragma once
// How the road pieces of a race are drawn. Each piece reports here as it is laid; before the scene camera looks,
// those that it cannot see are switched off, far ones become cards, and near ones get their shadows.
#include "core/FloatingOrigin.h"
#include "render/Culling.h"
#include "render/Imposters.h"
#include "render/ShadowmapSystem.h"

class TrackRender : public FloatingObject
{
public:
    CullingSystem cullingSystem;
    ImposterSystem imposterSystem;
    ShadowmapSystem shadowmapSystem;

    static TrackRender* instance();                // null outside a race: pieces are then plain objects
    static void CreateInstance();                  // before the first piece is laid
    static void DestroyInstance();

    // Behind the loading picture: what the first views of the race show, and the shadows around its start.
    void Prepare(void (*betweenSteps)());
    void OnPreCull();                              // once a frame by itself; tools that draw few frames call it more often

    void Awake() override;
    void OnDestroy() override;
    void OnChangeWorldOrigin(Vector3 originOffset) override;

private:
    void ChangeQuality(const QualitySettings& quality);

    Subscription m_preCull, m_quality;
};

// Stands on a road piece while the track render knows of it.
class TrackItemRenderer : public Component
{
public:
    Fresh<std::optional<CullingObject>> cullingObject;
    Fresh<std::optional<ShadowmapObject>> shadowmapObject;
    Fresh<std::optional<ImposterObject>> imposterObject;

    static void Init(SceneObject& piece);          // once it lies in its place; it stays hidden until the camera looks
    static void Dispose(SceneObject& piece);

    void OnDestroy() override { Unregister(); }

private:
    void Unregister();

    Ref<TrackRender> m_render;
};
