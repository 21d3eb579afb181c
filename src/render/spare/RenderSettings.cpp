/*
 * Small components that write to the shared scene light, to global shader values or to the
 * renderer beside them. DynamicShadowSettings refits shadow size and strength every frame, while
 * SetupRenderSettings copies a whole set of values to the light or back. The others act on Start,
 * when enabled, or before a camera draws. Since Light() is shared, the last to write a value wins.
 */
#include "render/spare/RenderSettings.h"
#include "engine/Template.h"
#include "engine/render/Effects.h"

DESCRIBE_ENUM(FogMode, None, Linear, Exponential);
DESCRIBE(DynamicShadowSettings, FIELD(target), FIELD(minShadowDistance), FIELD(maxShadowDistance));
TEMPLATE_COMPONENT(DynamicShadowSettings);
DESCRIBE(SetupRenderSettings, FIELD(ambientLight), FIELD(flareStrength), FIELD(haloStrength), FIELD(fog), FIELD(fogMode),
         FIELD(fogColor), FIELD(fogDensity), FIELD(fogStartDistance), FIELD(fogEndDistance), FIELD(skybox), FIELD(cubemap));
TEMPLATE_COMPONENT(SetupRenderSettings);
DESCRIBE(SetRenderQueue, FIELD(queues));
TEMPLATE_COMPONENT(SetRenderQueue);
DESCRIBE(TransferMatrixToShader, FIELD(transforms));
TEMPLATE_COMPONENT(TransferMatrixToShader);
DESCRIBE(ParticleSystemPlayer, FIELD(particleSystem));
TEMPLATE_COMPONENT(ParticleSystemPlayer);

static Ref<DynamicShadowSettings>& liveShadowSettings = *new Ref<DynamicShadowSettings>;

DynamicShadowSettings* DynamicShadowSettings::instance()
{
    return liveShadowSettings.get();
}

void DynamicShadowSettings::Awake()
{
    // The first to wake stays the instance; the static setters do not reach later ones.
    if (!liveShadowSettings)
        liveShadowSettings = this;
}

void DynamicShadowSettings::Start()
{
    m_boundSize = MaxBoundsSize(target.get());
    // A value that SetDynamicShadows has already stored is kept, because the light's strength may
    // be 0 by now.
    m_originalStrength = m_originalStrength.value_or(Light().shadowStrength);
}

void DynamicShadowSettings::LateUpdate()
{
    const Camera* camera = Camera::Main();
    if (!camera || !target)
        return;
    // The size is added so that the shadows reach past the target. With the default distances, a
    // camera 8 m from a target of size 4 gives 12: the shadow size becomes 24 and the strength 0.8
    // of the original.
    const float distance = Distance(camera->transform().position(), target->transform().position()) + m_boundSize;
    Light().shadowSize = distance * 2;
    Light().shadowStrength = Lerp(*m_originalStrength, 0, InverseLerp(minShadowDistance, maxShadowDistance, distance));
}

float DynamicShadowSettings::MaxBoundsSize(const SceneObject* object)
{
    // Extents are half sizes, so extents of 1, 0.5 and 2 give 4. No object, or no box around it,
    // gives 0.
    const std::optional<Bounds> box = object ? WorldBoundsOf(object->GetAllInChildren<MeshRenderer>()) : std::nullopt;
    return box ? 2 * std::max({box->extents.x, box->extents.y, box->extents.z}) : 0;
}

void DynamicShadowSettings::SetTarget(SceneObject* target)
{
    if (!instance())
        return;
    instance()->target = target;
    // The size is measured only here and in Start, so a target that grows later must be set again.
    instance()->m_boundSize = MaxBoundsSize(target);
}

void DynamicShadowSettings::SetDynamicShadows(bool enable)
{
    DynamicShadowSettings* settings = instance();
    if (!settings)
        return;
    // This may run before Start, so the strength is saved here before it is first set to 0.
    settings->m_originalStrength = settings->m_originalStrength.value_or(Light().shadowStrength);
    Light().shadowStrength = enable ? *settings->m_originalStrength : 0;
    // LateUpdate would write the strength again in the next frame, so the component is switched
    // off along with the shadows.
    settings->SetEnabled(enable);
}

// SetupRenderSettings

void SetupRenderSettings::Apply() const
{
    SceneLight& light = Light();
    light.sky = light.ground = ambientLight;
    // The fog switch overrides the mode: without it the light gets None, whatever fogMode says.
    light.fogMode = fog ? fogMode : FogMode::None;
    light.fog = fogColor;
    light.fogDensity = fogDensity;
    light.fogStart = fogStartDistance;
    light.fogEnd = fogEndDistance;
    light.skyMaterial = skybox;
    light.reflection = cubemap;
    ShaderGlobals().SetFloat("_Global_FlareBrightness", flareStrength);
    ShaderGlobals().SetFloat("_Global_HaloStrength", haloStrength);
}

void SetupRenderSettings::Capture()
{
    const SceneLight& light = Light();
    // A global that nobody has set yet counts as 1, the default of both strengths.
    const auto strength = [](const char* name) { return ShaderGlobals().Find(name) ? ShaderGlobals().GetFloat(name) : 1; };
    // Sky alone is enough for a light set by Apply, which gives sky and ground the same colour.
    ambientLight = light.sky;
    fog = light.fogMode != FogMode::None;
    fogMode = light.fogMode;
    fogColor = light.fog;
    fogDensity = light.fogDensity;
    fogStartDistance = light.fogStart;
    fogEndDistance = light.fogEnd;
    skybox = light.skyMaterial;
    cubemap = light.reflection;
    flareStrength = strength("_Global_FlareBrightness");
    haloStrength = strength("_Global_HaloStrength");
}

// The small ones

void SetRenderQueue::Start()
{
    MeshRenderer* renderer = Get<MeshRenderer>();
    // Stops at the shorter of the two lists, so surplus queues or materials are left alone.
    for (size_t i = 0; renderer && i < std::min(queues.size(), renderer->materials.size()); ++i)
        if (renderer->materials[i])
            renderer->OwnMaterial(int(i)).renderQueue = queues[i];
}

void TransferMatrixToShader::OnEnable()
{
    // Sent anew before each camera draws, so the shader gets the places the objects have at that
    // moment.
    m_beforeRender = Camera::beforeRender.Subscribe([this](Camera&) { Transfer(); });
}

void TransferMatrixToShader::Transfer()
{
    MeshRenderer* renderer = Get<MeshRenderer>();
    std::vector<Vector4> columns;
    // Each object takes four columns, so the third one fills 8 to 11. A missing object is replaced
    // by this one's own matrix, which keeps the numbering of those after it.
    for (const Ref<SceneObject>& other : transforms)
        for (int i = 0; i < 4; ++i)
            columns.push_back((other ? other->transform() : transform()).ToWorld()[i]);
    for (size_t slot = 0; renderer && slot < renderer->materials.size(); ++slot)
        renderer->Properties(int(slot)).SetVectors("_Object2WorldMatrices", columns);
}

void ParticleSystemPlayer::OnEnable()
{
    // Particles that already play are not started again.
    if (particleSystem && !particleSystem->IsPlaying())
        particleSystem->Play();
}

void ParticleSystemPlayer::OnDisable()
{
    if (particleSystem)
        particleSystem->Stop();
}
