#pragma once
// Kinds of ground: grip, rolling resistance and bumps, and how a tyre sounds and what it throws up there.
// Each is a file in content/Materials/Surfaces, found by its name: "asphalt", "gravel".
#include "engine/Resources.h"
#include "vehicle/Wheel.h"

struct SoundClip;

struct REZOPhysicMaterialProperties
{
    SurfaceType surfaceType = SurfaceType::Asphalt;
    float friction = 1;                      // times the tyre's own
    float drag = 0;                          // of each wheel that ploughs through it: N for each (m/s)²

    // Empty: as usual on such a surface.
    std::optional<float> rollFriction;       // share of the wheel's load
    std::optional<float> bumpMin, bumpMax;   // metres
    std::optional<float> bumpScale;          // metres from bump to bump
};

struct PhysicMaterial                        // for bodies that scrape over it
{
    float friction = 0.6f, bounciness = 0;
};

struct REZOWheelsSoundEffects
{
    std::shared_ptr<const SoundClip> rollSound, skidSound, skidSoundWearout;
    std::string rollSoundEvent, skidSoundEvent;
};

// What wheels throw up. Rates are a second, sizes in metres, times in seconds, angles in degrees.
struct REZOWheelsParticlesData
{
    std::shared_ptr<const SceneObject> particles;
    float emissionRate = 15;
    float minSize = 0.8f, maxSize = 1.6f;
    float minLifeTime = 1, maxLifeTime = 3;
    float minAngularVelocity = 10, maxAngularVelocity = 30;
    float maxStartRotationAngle = 360;
    float velocityScale = 0.05f, inheritVelocity = 0.35f;
    float maxDistance = 0.3f;
    float velocityNormalFactor = 0.4f;
    float splash = 0;                        // m/s upwards for each m/s of the car. Above 0 wheels need not slide for it
    Color color;
    bool colorCustomization = false;
};

struct REZOWheelsBurnoutData : REZOWheelsParticlesData       // spare, see carmodel/spare/WheelBurnout.h
{
    REZOWheelsBurnoutData();
};

struct REZOWheelTiresSparkData : REZOWheelsParticlesData     // spare
{
    REZOWheelTiresSparkData();
};

struct REZOWheelsVisualEffects
{
    Color skidmarkColor{0, 0, 0, 1};
    std::optional<REZOWheelsParticlesData> particleData;

    // Spare
    std::optional<REZOWheelsBurnoutData> burnoutData;
    std::optional<REZOWheelTiresSparkData> wheelTiresSparkData;
};

struct REZOSurfaceTemplate
{
    std::string name;                        // of its file
    std::optional<PhysicMaterial> enginePhysicMaterial;
    REZOPhysicMaterialProperties rezoPhysicMaterial;
    REZOWheelsSoundEffects wheelSfxData;
    REZOWheelsVisualEffects wheelVfxData;
    bool allowMeshSmooth = false;            // wheels feel the curve that its triangles stand for
    bool emitSmoke = false, isTrack = false; // spare

    RezoMaterial* native = nullptr;          // shared by all surfaces of this kind
};

// All kinds there are. Wheels report theirs by its number: Wheel::GetUserData.
struct RezoSurfaceManager
{
    static const std::vector<REZOSurfaceTemplate>& GetAll();
    static int allTemplatesCount() { return int(GetAll().size()); }
    static const REZOSurfaceTemplate* Get(std::string_view name);            // null when there is none
    static const REZOSurfaceTemplate* Get(int index);
    static int IndexOf(const REZOSurfaceTemplate* surface);                  // -1 when there is none

    // Spare
    static std::vector<const REZOSurfaceTemplate*> GetAllForCurrentScene();  // those that some enabled surface is made of
    static void LogMemUsage();                                               // of the meshes that wheels feel
};

// Beside a collider: says what kind of ground it is. Without a known kind it is plain asphalt.
class REZOSurface : public Component
{
public:
    void SetTemplate(std::string_view name);
    const REZOSurfaceTemplate* GetTemplate() const { return RezoSurfaceManager::Get(m_templateIndex); }
    int templateIndex() const { return m_templateIndex; }
    const std::vector<Vector3>& smoothNormals() const { return m_smoothNormals; }   // none: the mesh is as flat as it looks

    void OnEnable() override;

private:
    DESCRIBED;
    std::string m_templateName;
    Fresh<int> m_templateIndex = -1;
    Fresh<std::vector<Vector3>> m_smoothNormals;             // at each point of the collider's mesh
};

// In a scene: how tyres sound and smoke on each kind of surface, for grounds without a template of their own.
class REZOMaterialDataProvider : public Component
{
public:
    struct MaterialData
    {
        SurfaceType surface = SurfaceType::Asphalt;
        bool emitSmoke = true;
        Color smokeColor{0.5f, 0.5f, 0.5f, 1};
        std::shared_ptr<const SoundClip> tyreRollClip, tyreSkidClip;
    };

    static REZOMaterialDataProvider* instance();             // null when the scene has none
    int totalMaterialDataCount() const { return int(m_materialsData.size()); }
    int GetMaterialIndexBySurface(SurfaceType surface) const;          // -1 when there is none
    const MaterialData* GetMaterialDataByIndex(int index) const;       // null when there is none

    void Awake() override;

private:
    DESCRIBED;
    std::vector<MaterialData> m_materialsData;
};
