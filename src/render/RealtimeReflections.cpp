/*
 * Draws the surroundings of the scene camera into one or two textures and hands them to the
 * shaders as globals. A quality level reaches ChangeQuality, and Reset then builds the textures
 * and hooks Render to the moment before the scene camera culls. Render turns one private camera up
 * and, if there is a second texture, down. Release undoes what Reset has set up.
 */
#include "render/RealtimeReflections.h"
#include "core/Layers.h"
#include "engine/Template.h"
#include "engine/render/Graphics.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"
#include "render/Render.h"

DESCRIBE(RealtimeReflections, FIELD(nearClipPlane), FIELD(farClipPlane), FIELD(intensity));
TEMPLATE_COMPONENT(RealtimeReflections);

// Never deleted, so no destructor runs for it when the program exits.
static Ref<RealtimeReflections>& liveReflections = *new Ref<RealtimeReflections>;

// An earlier instance goes first, so there is one at most. If the resource cannot be loaded, the
// race simply has none.
void RealtimeReflections::CreateInstance()
{
    DeleteInstance();
    if (const std::shared_ptr<const SceneObject> model = LoadResource<SceneObject>("RealtimeReflections"))
        liveReflections = Instantiate(*model).Get<RealtimeReflections>();
}

// At once: at the end of the frame it would take the pictures of the next race's with it.
void RealtimeReflections::DeleteInstance()
{
    if (liveReflections)
        DestroyNow(liveReflections->object());
}

// A car mirrors its own shadow, not the sunlit road.
static void DrawBlobShadow(Camera& camera)
{
    static const std::shared_ptr<Mesh> quad = Shapes::Plane(2, 2);
    static Material& blob = *new Material("ReflectedBlob");
    // The callback runs for both pictures, but the shadow belongs only in the one that looks down.
    if (camera.transform().forward().y < 0)
        DrawMesh(*quad, {}, blob);
}

void RealtimeReflections::OnEnable()
{
    // It only chooses what is drawn, by a box. The shader bends that into the round picture.
    m_camera = NewObject("reflection_camera", &object()).Add<Camera>();
    // Switched off, because RenderSide draws with it by hand.
    m_camera->SetEnabled(false);
    m_camera->clearMode = ClearMode::Color;
    m_camera->clearColor = {0, 0, 0, 0};
    m_camera->layers = MaskOf(LayerDefault);
    m_camera->orthographicSize = farClipPlane;
    m_camera->nearPlane = 0;
    m_camera->detail = 1;                              // rails and bushes, but trees with their simple crowns
    m_camera->SetReplacementShader("Reflected", sceneryTag);
    m_camera->afterOpaque.push_back(DrawBlobShadow);
    ShaderGlobals().SetFloat("_Global_RealtimeReflectionIntensity", intensity);
    ShaderGlobals().SetFloat("_RR_NearClipPlane", nearClipPlane);
    ShaderGlobals().SetFloat("_RR_FarClipPlane", farClipPlane);
    m_quality = QualityManager::Subscribe(Bind<&RealtimeReflections::ChangeQuality>(this), true);
}

// The quality subscription ends first, so that no change of level can build the textures again
// after Release.
void RealtimeReflections::OnDisable()
{
    m_quality.End();
    Release();
    if (m_camera)
        Destroy(m_camera->object());
}

void RealtimeReflections::ChangeQuality(const QualitySettings& quality)
{
    m_currentSettings = quality.realtimeReflections;
    Reset();
}

// Render must be unhooked before the textures go, as it draws into them. The keywords and globals
// are cleared too, so that shaders do not go on using the dropped pictures.
void RealtimeReflections::Release()
{
    m_preRender.End();
    m_upTexture.reset();
    m_downTexture.reset();
    SetGlobalKeyword("REALTIME_REFLECTIONS_ON", false);
    SetGlobalKeyword("REALTIME_REFLECTIONS_ONLY_UP", false);
    ShaderGlobals().SetTexture("_Global_UpReflectionTex", nullptr);
    ShaderGlobals().SetTexture("_Global_DownReflectionTex", nullptr);
}

void RealtimeReflections::Reset()
{
    Release();
    const int size = m_currentSettings.textureSize;
    // Everything is already released here, so size 0 leaves reflections off.
    if (size <= 0)
        return;
    const TextureOptions options{.filter = TextureFilter::Trilinear, .mipmaps = true};
    m_upTexture = std::make_shared<RenderTexture>(size, size, options, 16);
    if (m_currentSettings.updateMode == ReflectionsUpdateMode::FullUpdate)
        m_downTexture = std::make_shared<RenderTexture>(size, size, options, 16);
    SetGlobalKeyword("REALTIME_REFLECTIONS_ON", true);
    // FullUpdate has both pictures; with the other two modes the lower one is missing, and the
    // shaders are told so.
    SetGlobalKeyword("REALTIME_REFLECTIONS_ONLY_UP", !m_downTexture);
    ShaderGlobals().SetTexture("_Global_UpReflectionTex", m_upTexture);
    ShaderGlobals().SetTexture("_Global_DownReflectionTex", m_downTexture);
    // A scale of 0 would put the far plane at 0, on the near one. With the default fields it stops
    // at 0.5 instead.
    m_camera->farPlane = std::max(nearClipPlane, farClipPlane * m_currentSettings.farClipPlaneScale);
    m_preRender = MainRender::onSceneCameraPreCull.Subscribe(Bind<&RealtimeReflections::Render>(this));
}

void RealtimeReflections::Render()
{
    RenderSide(m_upTexture, Euler(-90, 0, 0));
    if (m_downTexture)
        RenderSide(m_downTexture, Euler(90, 0, 0));
    // The picture stays in use, seen from where the camera stood then, until the next Reset hooks
    // Render up again.
    if (m_currentSettings.updateMode == ReflectionsUpdateMode::OnlyOnce)
        m_preRender.End();
}

void RealtimeReflections::RenderSide(const std::shared_ptr<RenderTexture>& picture, Quaternion rotation)
{
    // The position follows the scene camera but the rotation is fixed to the world, so the picture
    // does not turn with the view.
    m_camera->transform().SetPose(MainRender::sceneCamera()->transform().position(), rotation);
    m_camera->target = picture;
    m_camera->Render();
    // Set only while drawing, so that the camera does not hold on to a picture that Release drops.
    m_camera->target = nullptr;
}
