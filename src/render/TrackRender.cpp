/*
 * Joins culling, imposters and shadow maps behind one live object and enters each road piece into
 * all three. TrackItemRenderer::Init builds a piece's records inside a component on the piece and
 * hands their addresses to the systems; Unregister takes them out again. OnPreCull, called as the
 * scene camera is about to cull, runs the systems in a fixed order. While no live object exists,
 * Init only removes an earlier component and leaves the piece plain.
 */
#include "render/TrackRender.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"
#include "track/scenery/ObjectRandomView.h"

DESCRIBE(CullingSystem, FIELD(forceVisibleDistance));
DESCRIBE(ImposterSystem, FIELD(imposterMaterial));
DESCRIBE(TrackRender, FIELD(cullingSystem), FIELD(imposterSystem));
TEMPLATE_COMPONENT(TrackRender);

// Never freed, so it can still be asked while other statics are destroyed at exit.
static Ref<TrackRender>& live = *new Ref<TrackRender>;

TrackRender* TrackRender::instance()
{
    return live.get();
}

void TrackRender::CreateInstance()
{
    // The old object goes first, so if the resource cannot be loaded, instance() is null
    // afterwards.
    DestroyInstance();
    if (const std::shared_ptr<const SceneObject> model = LoadResource<SceneObject>("TrackRender"))
        live = Instantiate(*model).Get<TrackRender>();
}

void TrackRender::DestroyInstance()
{
    if (live)
        DestroyNow(live->object());
}

void TrackRender::Awake()
{
    imposterSystem.Init(object());
    shadowmapSystem.Init(object());
    // The systems are initialised before this, because the handler passes the quality straight on
    // to them.
    m_quality = QualityManager::Subscribe(Bind<&TrackRender::ChangeQuality>(this), true);
    m_preCull = MainRender::onSceneCameraPreCull.Subscribe(Bind<&TrackRender::OnPreCull>(this));
}

void TrackRender::OnDestroy()
{
    imposterSystem.Invalidate();
    shadowmapSystem.Release();
}

void TrackRender::ChangeQuality(const QualitySettings& quality)
{
    imposterSystem.ChangeQuality(quality);
    shadowmapSystem.ChangeQuality(quality);
}

void TrackRender::OnChangeWorldOrigin(Vector3 originOffset)
{
    cullingSystem.ChangeWorldOrigin(originOffset);
    shadowmapSystem.ChangeWorldOrigin(originOffset);
    imposterSystem.ChangeWorldOrigin(originOffset);
}

void TrackRender::Prepare(void (*betweenSteps)())
{
    const Camera* camera = MainRender::sceneCamera();
    // OnPreCull uses the scene camera without checking it, so this test must come before the loop
    // below.
    if (GetGraphicsBackend() == GraphicsBackend::None || !camera)
        return;
    shadowmapSystem.PrepareShaders();
    cullingSystem.ShowAround(camera->transform().position(), camera->farPlane, betweenSteps);
    // Runs at least once, so culling and imposters are brought up to date even when no shadow is
    // due. After that it repeats while a piece is still being baked, since each pass takes the
    // shadows only one step further.
    do
    {
        OnPreCull();
        betweenSteps();
    } while (shadowmapSystem.isBaking());
}

void TrackRender::OnPreCull()
{
    const Camera& camera = *MainRender::sceneCamera();
    // Culling goes first: the other two were given each piece's CullingObject and should find it
    // up to date.
    cullingSystem.UpdateLoop(camera, camera.transform().position());
    imposterSystem.UpdateLoop(camera);
    shadowmapSystem.UpdateLoop(camera.transform().position());
}

void TrackItemRenderer::Init(SceneObject& piece)
{
    // A piece may be entered twice; this removes the earlier component and its records first.
    Dispose(piece);
    if (!live)
        return;
    const std::vector<ObjectRandomView*> views = piece.GetAllInChildren<ObjectRandomView>();
    TrackItemRenderer& renderer = piece.Add<TrackItemRenderer>();
    // Kept so that Unregister speaks to the render that holds the records, even if another one is
    // live by then.
    renderer.m_render = live;
    const std::vector<MeshRenderer*> renderers = piece.GetAllInChildren<MeshRenderer>();
    CullingObject& culled = renderer.cullingObject.emplace(renderers, views);
    renderer.imposterObject.emplace().piece = piece;
    live->cullingSystem.Register(culled);
    live->shadowmapSystem.Register({&culled, &renderer.shadowmapObject.emplace(renderers)});
    live->imposterSystem.Register({&culled, &*renderer.imposterObject});
    culled.SetVisibility(false, true);
}

void TrackItemRenderer::Dispose(SceneObject& piece)
{
    TrackItemRenderer* renderer = piece.Get<TrackItemRenderer>();
    if (!renderer)
        return;
    // The systems hold pointers into this component, so they must let go before the records are
    // disposed of and destroyed.
    renderer->Unregister();
    if (renderer->cullingObject)
        renderer->cullingObject->Dispose();
    DestroyNow(*renderer);
}

void TrackItemRenderer::Unregister()
{
    // Emptying m_render makes a second call harmless, such as the one from OnDestroy after
    // Dispose.
    const Ref<TrackRender> render = std::exchange(m_render, {});
    if (!render || !cullingObject)
        return;
    render->cullingSystem.Unregister(*cullingObject);
    // Must be the same two addresses as in Init: nodes are equal only if both pointers are.
    render->shadowmapSystem.Unregister({&*cullingObject, &*shadowmapObject});
    render->imposterSystem.Unregister({&*cullingObject, &*imposterObject});
}
