#pragma once
// Small components with which a scene or a template adjusts how it is drawn.
#include "engine/render/Graphics.h"

class ParticleSystem;

// Fits the near shadows to one object that the camera circles: sharp when it is close, gone when it is far.
class DynamicShadowSettings : public Component
{
public:
    Ref<SceneObject> target;
    float minShadowDistance = 10, maxShadowDistance = 20;      // metres between which they fade

    static DynamicShadowSettings* instance();                  // the first one; null without any
    static void SetTarget(SceneObject* target);
    static void SetDynamicShadows(bool enable);
    static float MaxBoundsSize(const SceneObject* object);     // metres: the longest side of the box around it

    void Awake() override;
    void Start() override;
    void LateUpdate() override;

private:
    float m_boundSize = 0;
    std::optional<float> m_originalStrength;
};

// Light and haze for a scene that needs no Environment.
class SetupRenderSettings : public Component
{
public:
    Color ambientLight;
    float flareStrength = 1, haloStrength = 1;     // of the sun's flare, and of the glow around lamps
    bool fog = false;
    FogMode fogMode = FogMode::Linear;
    Color fogColor;
    float fogDensity = 0, fogStartDistance = 0, fogEndDistance = 0;
    std::shared_ptr<const Material> skybox;
    std::shared_ptr<const Texture> cubemap;        // what shiny things mirror, as DrawSurroundings paints it

    void Apply() const;
    void Capture();                                // the other way round

    void Start() override { Apply(); }
};

// Beside a renderer: when each of its materials is drawn.
class SetRenderQueue : public Component
{
public:
    std::vector<int> queues;

    void Start() override;
};

// Beside a renderer: its shader gets the places of other objects as `mat4 _Object2WorldMatrices[]`.
class TransferMatrixToShader : public Component
{
public:
    std::vector<Ref<SceneObject>> transforms;

    void OnEnable() override;
    void OnDisable() override { m_beforeRender.End(); }

private:
    void Transfer();

    Subscription m_beforeRender;
};

// Plays particles while it is enabled.
class ParticleSystemPlayer : public Component
{
public:
    Ref<ParticleSystem> particleSystem;

    void OnEnable() override;
    void OnDisable() override;
};
