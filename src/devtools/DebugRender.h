#pragma once
// Shows the meshes that cars really drive on and hit.
#include "engine/Object.h"

class Material;
class CollisionMeshRenderer;

class DebugRender : public Component
{
public:
    enum ColViewLayer : int { None = 0, Default = 1, Road = 2, ALL = INT_MAX };

    static inline Ref<DebugRender> Instance;
    std::shared_ptr<const Material> colViewMaterial;

    void SetVisibleColliders(int layerMask);
    bool CheckVisible(const CollisionMeshRenderer& renderer) const;
    void Register(CollisionMeshRenderer& renderer);
    void UnRegister(const CollisionMeshRenderer& renderer);

private:
    void Awake() override;
    void Update() override;

    int m_visibleLayers = None;
    std::vector<Ref<CollisionMeshRenderer>> m_renderers;
};

// Beside a MeshCollider. While a layer is shown, the DebugRender gives each collider one.
class CollisionMeshRenderer : public Component
{
public:
    int viewLayer() const { return m_layer; }
    void SetViewLayer(int layer);
    void SetVisible(bool visible);
    bool isVisible() const { return bool(m_view); }

private:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

    int m_layer = DebugRender::Default;
    Ref<SceneObject> m_view;
};
