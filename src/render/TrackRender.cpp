#include "render/TrackRender.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "render/MainRender.h"
#include "track/scenery/ObjectRandomView.h"

DESCRIBE(CullingSystem, FIELD(forceVisibleDistance));
DESCRIBE(TrackRender, FIELD(cullingSystem));
TEMPLATE_COMPONENT(TrackRender);

static Ref<TrackRender>& live = *new Ref<TrackRender>;

TrackRender* TrackRender::instance()
{
    return live.get();
}

void TrackRender::CreateInstance()
{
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
    m_preCull = MainRender::onSceneCameraPreCull.Subscribe(Bind<&TrackRender::OnPreCull>(this));
}

void TrackRender::OnPreCull()
{
    const Camera& camera = *MainRender::sceneCamera();
    cullingSystem.UpdateLoop(camera, camera.transform().position());
}

void TrackItemRenderer::Init(SceneObject& piece)
{
    Dispose(piece);
    if (!live)
        return;
    const std::vector<ObjectRandomView*> views = piece.GetAllInChildren<ObjectRandomView>();
    TrackItemRenderer& renderer = piece.Add<TrackItemRenderer>();
    renderer.m_render = live;
    CullingObject& culled = renderer.cullingObject.emplace(piece.GetAllInChildren<MeshRenderer>(), views);
    live->cullingSystem.Register(culled);
    culled.SetVisibility(false, true);
}

void TrackItemRenderer::Dispose(SceneObject& piece)
{
    TrackItemRenderer* renderer = piece.Get<TrackItemRenderer>();
    if (!renderer)
        return;
    if (renderer->cullingObject)
        renderer->cullingObject->Dispose();
    DestroyNow(*renderer);
}

void TrackItemRenderer::OnDestroy()
{
    if (m_render && cullingObject)
        m_render->cullingSystem.Unregister(*cullingObject);
}
