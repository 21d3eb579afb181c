/*
 * Shows collision meshes by giving each MeshCollider a helper component, which owns a child object
 * with a MeshRenderer for as long as its layer is in the visible mask. Helpers enter the
 * DebugRender's list when enabled and leave it when disabled. A new mask is applied through that
 * list, while a helper whose layer changes asks the DebugRender about itself.
 */
#include "devtools/DebugRender.h"
#include "core/Layers.h"
#include "engine/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshRenderer.h"

void DebugRender::Awake()
{
    Instance = this;
    colViewMaterial = std::make_shared<Material>("CollisionView", RenderQueue::Transparent);
}

void DebugRender::Update()
{
    if (m_visibleLayers == None)
        return;
    // Only colliders without a helper get one, so repeating this each frame adds no second. The
    // helper starts on Default, which is why its layer is set right after.
    for (MeshCollider* collider : FindComponents<MeshCollider>())      // the road is laid while the race goes on
        if (!collider->Get<CollisionMeshRenderer>())
            collider->object().Add<CollisionMeshRenderer>().SetViewLayer(collider->object().layer() == LayerRoad ? Road : Default);
}

void DebugRender::SetVisibleColliders(int layerMask)
{
    m_visibleLayers = layerMask;
    for (const Ref<CollisionMeshRenderer>& renderer : m_renderers)
        renderer->SetVisible(CheckVisible(*renderer));
}

bool DebugRender::CheckVisible(const CollisionMeshRenderer& renderer) const
{
    // Layers are bits: a mask of 3 shows Default (1) and Road (2), a mask of 1 gives 2 & 1 = 0 for
    // the road and hides it.
    return (renderer.viewLayer() & m_visibleLayers) != 0;
}

void DebugRender::Register(CollisionMeshRenderer& renderer)
{
    m_renderers.emplace_back(renderer);
    renderer.SetVisible(CheckVisible(renderer));
}

void DebugRender::UnRegister(const CollisionMeshRenderer& renderer)
{
    // Refs that have become empty are swept out on the same pass.
    std::erase_if(m_renderers, [&](const Ref<CollisionMeshRenderer>& listed) { return !listed || listed.get() == &renderer; });
}

void CollisionMeshRenderer::OnEnable()
{
    if (DebugRender::Instance)
        DebugRender::Instance->Register(*this);
}

void CollisionMeshRenderer::OnDisable()
{
    if (DebugRender::Instance)
        DebugRender::Instance->UnRegister(*this);
    SetVisible(false);
}

void CollisionMeshRenderer::SetViewLayer(int layer)
{
    m_layer = layer;
    if (DebugRender::Instance && object().activeInHierarchy())
        SetVisible(DebugRender::Instance->CheckVisible(*this));
}

void CollisionMeshRenderer::SetVisible(bool visible)
{
    // m_view is emptied before the object is destroyed, so isVisible() is false at once and a
    // later call can build a new view.
    if (!visible && m_view)
        Destroy(*std::exchange(m_view, {}));
    if (!visible || m_view)
        return;
    m_view = NewObject("collision view", &object());
    MeshRenderer& renderer = m_view->Add<MeshRenderer>();
    renderer.materials = {DebugRender::Instance->colViewMaterial};
    renderer.castsShadow = false;
    // Gives the new view its mesh now instead of at the next frame's Update.
    Update();
}

// A piece of road that is laid again is bent anew.
void CollisionMeshRenderer::Update()
{
    if (const MeshCollider* collider = m_view ? Get<MeshCollider>() : nullptr)
        m_view->Get<MeshRenderer>()->mesh = collider->mesh;
}
