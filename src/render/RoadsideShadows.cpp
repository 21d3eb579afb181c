/*
 * Draws the shadows of roadside objects into one map seen from above and publishes it through
 * global shader values. Before the main camera culls, Follow checks whether the map is still near
 * enough and fresh enough, and Draw makes it anew if not. A change of quality only forgets the old
 * map and notes the new size; the next culling of the main camera then draws again.
 */
#include "render/RoadsideShadows.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "render/QualityManager.h"
#include "render/Render.h"
#include "track/scenery/Environment.h"

DESCRIBE(RoadsideShadows, BASE(Component));
TEMPLATE_COMPONENT(RoadsideShadows);

constexpr float mapWidth = 200;                // metres

void RoadsideShadows::OnEnable()
{
    if (GetGraphicsBackend() == GraphicsBackend::None)
        return;
    m_quality = QualityManager::Subscribe([this](const QualitySettings& settings)
    {
        Forget();
        m_mapSize = settings.shadowmapBakery.enabled ? settings.shadowmapBakery.depthMapSize : 0;
    }, true);
    m_beforeCull = Camera::beforeCull.Subscribe([this](Camera& camera)
    {
        if (m_mapSize > 0 && &camera == Camera::Main())
            Follow(camera);
    });
}

void RoadsideShadows::OnDisable()
{
    m_quality.End();
    m_beforeCull.End();
    Forget();
}

void RoadsideShadows::Forget()
{
    SetGlobalKeyword("ROADSIDE_SHADOWS", false);
    ShaderGlobals().SetTexture("_RoadsideShadows", nullptr);
    if (Ref<Camera> camera = std::exchange(m_camera, {}))
        Destroy(camera->object());
}

void RoadsideShadows::Follow(const Camera& viewer)
{
    constexpr float ahead = 62, slack = 14;    // metres
    constexpr double oldest = 1;               // seconds: the road may be laid while the camera waits
    const Vector3 forward = viewer.transform().forward();
    // The map is 200 m wide, so when just drawn it reaches from 38 m behind the viewer to 162 m
    // before him. The height is dropped before normalizing, or looking down would shorten the
    // lead.
    const Vector3 wanted = viewer.transform().position() + Normalize(Vector3(forward.x, 0, forward.z)) * ahead;
    if (!m_camera || Distance(wanted, m_middle) > slack || Time::UnscaledNow() > m_drawnAt + oldest)
        Draw(wanted);
}

void RoadsideShadows::Draw(Vector3 middle)
{
    const Environment* environment = Environment::instance();
    if (!environment)
        return;
    if (!m_camera)
    {
        Camera& camera = NewObject("shadow camera", &object()).Add<Camera>();
        camera.SetEnabled(false);
        camera.orthographicSize = mapWidth / 2;
        camera.farPlane = mapWidth;
        camera.clearMode = ClearMode::Color;
        camera.target = std::make_shared<RenderTexture>(m_mapSize, m_mapSize, TextureOptions{}, 16);
        m_camera = camera;
    }
    m_middle = middle;
    m_drawnAt = Time::UnscaledNow();

    // The map moves by whole pixels, or the edges of shadows would jump each time.
    const float pixel = mapWidth / float(m_mapSize);
    const Vector3 sun = environment->LimitedSunDirection();
    // How far a shadow shifts sideways for each metre it falls: a sun of (0.5, -1, 0) gives (0.5,
    // 0, 0). Rounding is done where the ray through the middle meets height zero, so the pixel
    // grid stays put when the road climbs or falls.
    const Vector3 slant = Vector3(sun.x, 0, sun.z) / -sun.y, fromZero = slant * middle.y;
    const Vector3 place = glm::round((middle + fromZero) / pixel) * pixel - fromZero;
    ShaderGlobals().SetVector("_RoadsideShadowPlace", {place.x, middle.y, place.z, 1 / mapWidth});
    ShaderGlobals().SetVector("_RoadsideShadowSun", Vector4(slant, Clamp01(environment->shadowStrength)));

    constexpr float detail = 2.5f;             // from so far above, bushes would be left out
    const float usualDetail = std::exchange(LodGroup::detail, detail);
    m_camera->transform().SetPose(middle + Up * (mapWidth / 2), Euler(90, 0, 0));
    // The target must not be bound for reading while it is drawn into.
    ShaderGlobals().SetTexture("_RoadsideShadows", nullptr);
    m_camera->RenderWith("RoadsideShadow", roadsideCasterTag);
    LodGroup::detail = usualDetail;
    ShaderGlobals().SetTexture("_RoadsideShadows", m_camera->target);
    SetGlobalKeyword("ROADSIDE_SHADOWS", true);
}
